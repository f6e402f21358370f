// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { everyVariant, paletteTypes } from '../../tests/blocks/everyBlock';
import { configureRobot } from '../../tests/robots/configured';
import { BlockEditor } from '../BlockEditor/BlockEditorAccess';
import { dibbitBlocks } from '../BlockEditor/Blocks/Dibbit/Dibbit_Blocks';
import { pelloBlocks } from '../BlockEditor/Blocks/Pello/Pello_Blocks';
import { followDibbitValues } from './dibbitLink';
import { followPelloValues } from './pelloLink';

test.each([
  ['Dibbit', dibbitBlocks, followDibbitValues],
  ['Pello', pelloBlocks, followPelloValues],
] as const)('every check box in the palette of %s has a row with words', async (line, set, follow) => {
  if (line === 'Pello') await configureRobot(line);
  set.create();
  const monitor = follow();
  const rows = monitor.getSensorValues();
  const workspace = new BlockEditor.Workspace();
  const boxes = BlockEditor.Events.withoutEvents(() =>
    paletteTypes(set.toolbox()).flatMap((type) => everyVariant(workspace, type)),
  ).filter((block) => block.checkboxInFlyout);
  const dead = boxes.filter((block) => {
    const fields = [...block.getFields()].filter(({ name }) => name);
    const values = Object.fromEntries(fields.map((field) => [field.name, field.getValue()]));
    const row = rows[monitor.getKey(block.type, values) ?? ''];
    return !row || row.label.includes('monitor.');
  });
  expect(dead.map(String)).toEqual([]);
  expect(boxes.length).toBeGreaterThan(5);
});
