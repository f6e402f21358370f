// @vitest-environment jsdom
import { flennApi } from '@pelmora/robot-api/flenn';
import { beforeAll, expect, test, vi } from 'vitest';
import {
  faultsOfEveryBlock,
  faultsOfExamples,
  field,
  number,
  openBlock,
} from '../../tests/blocks/cameraRobots';
import { blockSet } from '../BlockEditor/Blocks/Flenn/Flenn_Blocks';
import { projectImageSlotSystem } from '../ProjectMedia/projectSlots';
import { genFlennCode } from './flenn';

// Checks the drone's Python by generating it from blocks and passing it to the shared judges,
// where an empty list means no faults. The product line is stubbed in a hoisted call because the
// imports would otherwise be evaluated first, and the blocks must be created before a test opens
// one.
vi.hoisted(() => vi.stubEnv('VITE_PRODUCT_LINE', 'flenn'));
beforeAll(() => blockSet.create());

function codeOf(type: string, content: string): string {
  openBlock(type, content);
  return genFlennCode();
}

test('every block, with every choice, is sound Python', async () => {
  expect(await faultsOfEveryBlock('flenn', blockSet.toolbox(), genFlennCode, flennApi)).toEqual([]);
});

// Slot image2 is named CAT, so that name must show both in the header's assignment and in the call
// that uses it. Tag 3 becomes TAG3, while 2.5 is refused.
test("the drone's program uses the project's names, and a tag must be typed in", () => {
  projectImageSlotSystem.updateSlotCache('image2', undefined, 'CAT');
  const code = codeOf('flenn_screen_show_image_file', field('IMAGE', 'image2'));
  expect(code).toContain('CAT = "src/images/image2.png"');
  expect(code).toContain('controller.screen.show_file(CAT, x=0, y=0)');
  expect(codeOf('flenn_macro_turn_to', number('AprilTagID', 3))).toContain('(FORWARD_CAMERA, TAG3)');
  expect(() => codeOf('flenn_macro_turn_to', number('AprilTagID', 2.5))).toThrow('whole number');
});

test('every example, as blocks or as Python, is a sound program', async () => {
  expect(await faultsOfExamples('Flenn', genFlennCode, flennApi)).toEqual([]);
});
