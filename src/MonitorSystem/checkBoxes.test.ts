// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { switchLine } from '../../tests/switchLine';
import type { AppStateRecord } from '../AppInfo';

/** The sensing blocks of the open project's robot whose check box would show nothing. */
async function findDeadBoxes(state: Partial<AppStateRecord>): Promise<string[]> {
  // These modules are imported inside the function because imports at the top would run before the
  // test has called switchLine.
  const { appState } = await import('../AppInfo');
  await appState.setAppState(state);
  const { everyVariant, paletteTypes } = await import('../../tests/blocks/everyBlock');
  const { BlockEditor } = await import('../BlockEditor/BlockEditorAccess');
  const robot = (await import('../lines')).robotFor(appState.getAppState());
  const set = await robot.blocks!();
  set.create();
  const monitor = await robot.monitor!();
  const rows = monitor.getSensorValues();
  const workspace = new BlockEditor.Workspace();
  // One block is made for each variant of each type, since the key can depend on the chosen field
  // values as well as on the type. No events are fired while they are built.
  const boxes = BlockEditor.Events.withoutEvents(() =>
    paletteTypes(set.toolbox()).flatMap((type) => everyVariant(workspace, type)),
  ).filter((block) => block.checkboxInFlyout);
  // Without any boxes the list of dead ones would be empty as well, and the test would pass
  // without having checked anything.
  expect(boxes.length).toBeGreaterThan(5);
  const dead = boxes.filter((block) => {
    // Fields without a name, such as plain labels, hold no choice and would all share one key in
    // the record.
    const fields = [...block.getFields()].filter(({ name }) => name);
    const values = Object.fromEntries(fields.map((field) => [field.name, field.getValue()]));
    // A block without a key is looked up under the empty text. A label that still contains
    // "monitor." is taken for a translation key that has no words.
    const row = rows[monitor.getKey(block.type, values) ?? ''];
    return !row || row.label.includes('monitor.');
  });
  return dead.map((block) => `${block.type}: ${block}`);
}

const virtual = { targetMode: 'Virtual' } as const;

test.each([
  ['dibbit', {}],
  ['pello', {}],
  ['kelda', virtual],
  ['mibo', { targetGen: 'Second', ...virtual }],
] as const)('every check box in the palette of %s %j has a row with words', async (line, state) => {
  switchLine(line);
  // Has to come after the line is chosen and before findDeadBoxes asks for the robot's blocks and
  // rows.
  if (line === 'pello') await (await import('../../tests/robots/configured')).configureRobot('Pello');
  expect(await findDeadBoxes(state)).toEqual([]);
});

test("so has every one in the palettes of the playgrounds' robots", async () => {
  switchLine('lumora');
  const { VirtualRCManager, virtualModels } = await import('@pelmora/robot-config');
  // The model goes to the robot manager as well as into the app's state, and it serves as the
  // message that names the failing robot.
  for (const robotModel of virtualModels) {
    VirtualRCManager.setCurrentModel(robotModel);
    expect(await findDeadBoxes({ robotModel, ...virtual }), robotModel).toEqual([]);
  }
});
