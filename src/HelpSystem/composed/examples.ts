/** Examples in a line's own blocks: written once for the common blocks, and made by rule for all others. */
import { appState } from '../../AppInfo';
import type { Blockly } from '../../BlockEditor/BlockEditorAccess';
import { commonTypeOf } from '../../BlockEditor/Blocks/aliases';
import { i18n } from '../../i18n';
import { robotFor } from '../../lines';
import { type BlockSpec, block, type Palette } from '../programs';
import { aNumber, myBlocks, pictureOf } from '../shapedBlocks';
import { companyOf } from './company';

export type ExampleKind = 'statement' | 'hat' | 'value' | 'question';
export interface Example {
  kind: ExampleKind;
  scripts: BlockSpec[][];
}

/** The few blocks that examples are made of, under the line's names. */
function vocabulary(palette: Palette) {
  const types = [...palette.entries.keys()];
  const own = (common: string, args?: BlockSpec['args']) =>
    block(types.find((type) => commonTypeOf(type) === common) ?? common, args);
  const printer =
    types.find((type) => /(screen|looks|console)_print(_virtual)?$/.test(type)) ?? 'console_print';
  const { startHat } = robotFor(appState.getAppState());
  return {
    own,
    // A competition robot brings its own blocks to the playground.
    start: types.includes(startHat) ? block(startHat) : own('events_when_started'),
    print: (DATA: string | BlockSpec) => block(printer, { DATA }),
  };
}

/** Blocks that show nothing when they stand alone, by their common name. */
function writtenExamples(palette: Palette): Record<string, BlockSpec[][]> {
  const { own, start, print } = vocabulary(palette);
  const [hello, yes, now] = [
    print(i18n.t('Hello!')),
    print(i18n.t('help.example.yes')),
    print(i18n.t('help.example.now')),
  ];
  const wait = own('control_wait', { DURATION: 1 });
  const number = own('data_variable');
  const zero = own('data_setvariableto', { VALUE: 0 });
  const count = [own('data_changevariableby', { VALUE: 1 }), print(number)];
  const numberIs = (COMPARISON: string, NUM2: number) =>
    own('operator_comparison', { NUM1: number, COMPARISON, NUM2 });
  const dice = own('mibo_operator_random', { FROM: 1, TO: 6 });
  const roll = own('data_setvariableto', { VALUE: dice });
  const when = (CONDITION: BlockSpec, ...SUBSTACK: BlockSpec[]) => own('control_if', { CONDITION, SUBSTACK });
  const forever = (...SUBSTACK: BlockSpec[]) => own('control_forever', { SUBSTACK });
  const counting = [[start, zero, own('control_repeat', { TIMES: 3, SUBSTACK: count })]];
  const message = (send: string) => [
    [start, own(send), hello],
    [own('events_when_broadcasted'), wait, now],
  ];
  const truth = [[start, own('data_boolean_setvariableto'), when(own('data_bool_variable'), yes)]];
  const { plain, sized, size, loud, isLoud, definition, call } = myBlocks();
  const myBlock = [
    [definition(plain), hello, wait],
    [start, call(plain), call(plain)],
  ];
  return {
    events_when_started: [[start, hello]],
    events_when_broadcasted: message('events_broadcast'),
    events_broadcast: message('events_broadcast'),
    events_broadcast_and_wait: message('events_broadcast_and_wait'),
    control_wait: [[start, hello, wait, now]],
    control_repeat: counting,
    control_forever: [[start, forever(hello, wait)]],
    control_if: [[start, roll, when(numberIs('>', 3), yes)]],
    control_if_else: [
      [
        start,
        roll,
        own('control_if_else', { CONDITION: numberIs('>', 3), SUBSTACK: [yes], SUBSTACK2: [print(number)] }),
      ],
    ],
    control_if_elseif_else: [
      [
        start,
        roll,
        own('control_if_elseif_else', {
          CONDITION1: numberIs('>', 4),
          SUBSTACK1: [yes],
          CONDITION2: numberIs('>', 2),
          SUBSTACK2: [hello],
          SUBSTACK_ELSE: [print(number)],
        }),
      ],
    ],
    control_wait_until: [
      [start, own('control_wait_until', { CONDITION: numberIs('>', 3) }), now],
      [start, forever(...count, wait)],
    ],
    control_repeat_until: [
      [start, zero, own('control_repeat_until', { CONDITION: numberIs('>', 3), SUBSTACK: count })],
    ],
    control_while: [[start, zero, own('control_while', { CONDITION: numberIs('<', 3), SUBSTACK: count })]],
    control_break: [[start, zero, forever(...count, when(numberIs('>', 3), own('control_break')))]],
    control_stop_project: [[start, forever(...count, when(numberIs('>', 3), own('control_stop_project')))]],
    operator_math: [[start, print(own('operator_math', { NUM1: 2, NUM2: 3 }))]],
    operator_comparison: [[start, roll, when(numberIs('>', 3), yes)]],
    operator_logic: [
      [
        start,
        roll,
        when(own('operator_logic', { OPERAND1: numberIs('>', 1), OPERAND2: numberIs('<', 6) }), yes),
      ],
    ],
    operator_not: [[start, roll, when(own('operator_not', { OPERAND: numberIs('>', 3) }), yes)]],
    data_variable: counting,
    data_setvariableto: counting,
    data_changevariableby: counting,
    data_bool_variable: truth,
    data_boolean_setvariableto: truth,
    procedures_definition: myBlock,
    procedures_call: myBlock,
    argument_reporter_string_number: [
      [definition(sized, { size }), print(size)],
      [start, call(sized, { size: aNumber(3) })],
    ],
    argument_reporter_boolean: [
      [definition(loud, { loud: isLoud }), when(isLoud, yes)],
      [start, call(loud, { loud: numberIs('<', 3) })],
    ],
    mixed_definition: [
      [block('mixed_definition'), hello],
      [start, block('mixed_multiline_command', { MULTILINE_INPUT: 'my_function()' })],
    ],
  };
}

/** A robot that flies moves only between its take-off and its landing. */
function airborne(subject: string, steps: BlockSpec[], { entries }: Palette): BlockSpec[] {
  const [motion] = /^[a-z]+_motion_/.exec(subject) ?? [];
  const [up, down] = [`${motion}takeoff`, `${motion}land`];
  if (!entries.has(up)) return steps;
  return [block(up), ...([up, down].includes(subject) ? [] : steps), block(down)];
}

function byRule(subject: Blockly.Block, palette: Palette): Example {
  const { own, start, print } = vocabulary(palette);
  const spec = pictureOf(subject.type);
  const { before, after } = companyOf(subject.type, palette);
  if (subject.isHatBlock()) return { kind: 'hat', scripts: [[spec, print(i18n.t('help.example.now'))]] };
  if (subject.outputConnection?.getCheck()?.[0] === 'Boolean') {
    const asking = own('control_if', { CONDITION: spec, SUBSTACK: [print(i18n.t('help.example.yes'))] });
    return { kind: 'question', scripts: [[start, ...before, asking]] };
  }
  if (subject.outputConnection) return { kind: 'value', scripts: [[start, ...before, print(spec)]] };
  const slots = subject.inputList.filter(({ name }) => name.startsWith('SUBSTACK'));
  const inside = Object.fromEntries(slots.map(({ name }) => [name, [print(i18n.t('Hello!'))]]));
  const steps = [...before, block(spec.type, { ...spec.args, ...inside }), ...after];
  return { kind: 'statement', scripts: [[start, ...airborne(spec.type, steps, palette)]] };
}

export function exampleOf(subject: Blockly.Block, palette: Palette): Example {
  const scripts = writtenExamples(palette)[commonTypeOf(subject.type)];
  return scripts ? { kind: 'statement', scripts } : byRule(subject, palette);
}
