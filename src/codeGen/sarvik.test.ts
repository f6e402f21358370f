// @vitest-environment jsdom
import { sarvikApi } from '@pelmora/robot-api/sarvik';
import { beforeAll, expect, test, vi } from 'vitest';
import {
  faultsOfEveryBlock,
  faultsOfExamples,
  field,
  number,
  openBlock,
} from '../../tests/blocks/cameraRobots';
import { blockSet } from '../BlockEditor/Blocks/Sarvik/Sarvik_Blocks';

import { genSarvikCode } from './sarvik';

// Checks the camera robot's Python, both for faults in whole programs and for the exact lines that
// single blocks give. The product line is stubbed in a hoisted call so that it is set before the
// imports are evaluated, and the blocks are created before a test opens one.
vi.hoisted(() => vi.stubEnv('VITE_PRODUCT_LINE', 'sarvik'));
beforeAll(() => blockSet.create());

function codeOf(type: string, content = ''): string {
  openBlock(type, content);
  return genSarvikCode();
}

test('every block, with every choice, is sound Python', async () => {
  expect(await faultsOfEveryBlock('sarvik', blockSet.toolbox(), genSarvikCode, sarvikApi)).toEqual([]);
});

/**
 * Puts the message in the shadow block's number field, which takes words as well: Hello comes out
 * quoted, while 5 becomes str(5).
 */
const typed = (message: string) =>
  `<value name="MESSAGE"><shadow type="math_number_string"><field name="NUM">${message}</field></shadow></value>`;

// Three inches become 3 * 25.4, left becomes 270, and the "don't wait" choice turns into
// wait=False. The LED field counts from zero, so 5 gives LED6. Only the named line is compared,
// not the rest of the program.
test('the camera robot gets millimetres, angles and lights by number, and messages as words', () => {
  const cases = [
    [
      'motion_move_direction_for',
      field('DIRECTION', 'left') +
        field('UNITS', 'in') +
        field('anddontwait_mutator', 'true') +
        number('DISTANCE', 3),
      'robot.move_for(3 * 25.4, 270, wait=False)',
    ],
    ['led_set_led_color', field('LED', '5') + field('COLORS', 'off'), 'robot.led.off(LED6)'],
    ['screen_set_font', field('SIZE', '12') + field('FONT', 'PROP'), 'set_font(PROP20)'],
    ['macro_turn_until', field('OBJECTNAME', 'BLUE_BARREL'), '# Turn left until blue barrel is detected'],
    ['message_send_message', typed('Hello'), 'robot.link.send("Hello")'],
    ['message_send_message', typed('5'), 'robot.link.send(str(5))'],
    ['control_stop_project', '', 'brain = robot'],
  ];
  for (const [type, content, line] of cases) expect(codeOf(`sarvik_${type}`, content)).toContain(line);
});

test('every example, as blocks or as Python, is a sound program', async () => {
  expect(await faultsOfExamples('Sarvik', genSarvikCode, sarvikApi)).toEqual([]);
});
