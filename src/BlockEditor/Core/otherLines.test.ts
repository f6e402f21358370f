// @vitest-environment jsdom
import { BlockEditorWorkspaceController } from '@pelmora/blockeditor-component';
import { beforeEach, expect, test } from 'vitest';
import { createHost, stubWorkspacePage } from '../../../tests/blocks/workspacePage';
import { BlockEditor } from '../BlockEditorAccess';
import * as checks from '../BlockEditorController';

/** Blocks of other lines, with the one field that the checks look at. */
const types: Record<string, string> = {
  mibo_events_when_started: 'NONE',
  mibo_sensing_inertial_calibrate: 'NONE',
  mibo_sensing_pressing_controller: 'BUTTON',
  mibo_sensing_heading_of_gyro: 'GYRO',
  pg_sensing_distance_found: 'DISTANCE',
  pg_magnet_set_magnet_state: 'ACTION',
  pg_sensing_bumper: 'BUMPER',
};
// Registered when the module loads, before any test shows a program that uses these types.
for (const [type, field] of Object.entries(types)) {
  BlockEditor.Blocks[type] = {
    // A method and not an arrow function, because the library calls it with the new block as this.
    init() {
      // Only 'first' is offered, yet the tests load values such as 'ButtonR3' and count on the
      // field keeping them.
      const options: [string, string][] = [['first', 'first']];
      this.jsonInit({
        message0: `${type} %1`,
        args0: [{ type: 'field_dropdown', name: field, options }],
        style: 'sensing_blocks',
        extensions: [type.includes('events') ? 'shape_hat' : 'shape_statement'],
      });
    },
  };
}

let controller: BlockEditorWorkspaceController;
/**
 * Each block stands alone, 100 units below the one before, and gets its id from its place: b0, b1
 * and so on. Sorting by position therefore gives the order of the arguments, which the expected
 * lists rely on.
 */
const show = (...blocks: [type: string, value?: string][]) =>
  controller.showProgram(
    BlockEditor.Xml.textToProgram(
      `<xml>${blocks
        .map(
          ([type, value = 'first'], index) =>
            `<block type="${type}" id="b${index}" y="${index * 100}"><field name="${types[type]}">${value}</field></block>`,
        )
        .join('')}</xml>`,
    ),
  );
/**
 * Covers top blocks only, which is enough because show never joins blocks.
 */
const disabled = () =>
  (checks.getMainWorkspace()?.getTopBlocks(true) ?? []).filter((block) => block.disabled).map(({ id }) => id);

beforeEach(() => {
  stubWorkspacePage();
  controller = new BlockEditorWorkspaceController('media/', 1, false);
  controller.injectBlockEditor(createHost(), false);
  // The checks look for the main workspace themselves and take no controller, so this one has to
  // be made known to them.
  checks.addMainController(controller);
});

test('the first Mibo generation runs neither newer blocks nor newer hardware', () => {
  show(
    ['mibo_sensing_inertial_calibrate'],
    ['mibo_sensing_pressing_controller', 'ButtonR3'],
    ['mibo_sensing_pressing_controller', 'ButtonEUp'],
    ['mibo_sensing_heading_of_gyro', 'BrainInertial'],
  );
  expect(checks.hasMiboGen2Blocks()).toBe(true);
  // Comes before the call with 'First', while nothing is disabled yet, to show that the second
  // generation leaves the blocks alone.
  expect(checks.disableMiboGen2Blocks('Second')).toBe(false);
  expect(disabled()).toEqual([]);
  expect(checks.disableMiboGen2Blocks('First')).toBe(true);
  // b2 has the same type as b1 and stays on, since its button is one the first generation has too.
  expect(disabled()).toEqual(['b0', 'b1', 'b3']);
});

test('the first Mibo generation runs the first three scripts that are switched on', () => {
  show(...Array.from({ length: 6 }, (): [string] => ['mibo_events_when_started']));
  // With b1 off, the three places go to b0, b2 and b3, so b3 must be missing from the disabled
  // list.
  checks.getMainWorkspace()?.getBlockById('b1')?.setEnabled(false);
  expect(checks.disableWhenStarteds('First')).toBe(true);
  expect(disabled()).toEqual(['b1', 'b4', 'b5']);
  expect(checks.hasMultipleWhenStarteds(3, false)).toBe(false);
});

test('a playground says once what its robot cannot do', () => {
  show(
    ['pg_magnet_set_magnet_state', 'boost'],
    ['pg_magnet_set_magnet_state', 'boost'],
    ['pg_magnet_set_magnet_state', 'drop'],
    ['pg_sensing_bumper', 'left'],
    ['pg_sensing_distance_found', 'rightdistance'],
  );
  expect(checks.hasNonBrickwindPlusBlocks()).toBe(true);
  // Four blocks are disabled but three entries come back: the two 'boost' blocks share one.
  expect(checks.disableNonBrickwindPlusBlocks()).toHaveLength(3);
  expect(disabled()).toEqual(['b0', 'b1', 'b2', 'b3']);
  // By now b4 is the only block still on. Once it is off as well, the second call has nothing left
  // to report.
  expect(checks.disableBrickwindPlusBlocks()).toHaveLength(1);
  expect(checks.disableBrickwindPlusBlocks()).toEqual([]);
  expect(checks.hasBrickwindPlusBlocks()).toBe(false);
});
