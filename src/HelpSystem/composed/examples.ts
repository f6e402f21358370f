/** Examples in a line's own blocks: written once for the common blocks, and made by rule for all others. */
import { appState } from '../../AppInfo';
import type { Blockly } from '../../BlockEditor/BlockEditorAccess';
import { commonTypeOf } from '../../BlockEditor/Blocks/aliases';
import { i18n } from '../../i18n';
import { robotFor } from '../../lines';
import { type BlockSpec, block, type Palette } from '../programs';
import { aNumber, myBlocks, pictureOf } from '../shapedBlocks';
import { companyOf } from './company';

/**
 * The kind also picks the heading's sentence, since the page looks up `help.example.` plus this
 * word. A new kind needs a text under that key.
 */
export type ExampleKind = 'statement' | 'hat' | 'value' | 'question';
/**
 * Each inner array is one script from its hat downwards; several scripts run beside each other in
 * one program.
 */
export interface Example {
  kind: ExampleKind;
  scripts: BlockSpec[][];
}

/** The few blocks that examples are made of, under the line's names. */
function vocabulary(palette: Palette) {
  // A Map keeps the order of insertion, so where several types fit, each search below takes the
  // one the palette has first.
  const types = [...palette.entries.keys()];
  // Falls back to the common name itself where the palette has no such block. The table of written
  // examples is built whole for each lookup, so it must not fail over a block that this robot
  // lacks.
  const own = (common: string, args?: BlockSpec['args']) =>
    block(types.find((type) => commonTypeOf(type) === common) ?? common, args);
  // The console shows what is printed again and again one below the other.
  const printer =
    types.find((type) => /console_print$/.test(type)) ??
    types.find((type) => /(screen|looks)_print(_virtual)?$/.test(type)) ??
    'console_print';
  // Compared by beginning, so a name ending in `set_print_precision_virtual` is found too. The
  // printer's own prefix is kept: a screen's printer never gets the console's precision block.
  const precision = types.find((type) =>
    type.startsWith(printer.replace(/print(_virtual)?$/, 'set_print_precision')),
  );
  const { startHat } = robotFor(appState.getAppState());
  return {
    own,
    // A competition robot brings its own blocks to the playground.
    start: types.includes(startHat) ? block(startHat) : own('events_when_started'),
    print: (DATA: string | BlockSpec) => block(printer, { DATA, andsetcursortonextrow_mutator: 'true' }),
    /** Until a program says otherwise, numbers are printed as whole ones. */
    withDecimals: precision ? [block(precision, { PRECISION: 2 })] : [],
  };
}

/** Readings that are mostly less than 1, or have decimals that matter. Pello's currents are in percent. */
const isFraction =
  /operator_round$|acceleration|torque|object_velocity$|^(?!pello_).*current|battery_voltage$/;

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
  // Adds first and prints then. From 0, three rounds print 1, 2, 3; a loop that ends at "> 3"
  // prints 4 as well, and one that goes on while "< 3" stops after 3.
  const count = [own('data_changevariableby', { VALUE: 1 }), print(number)];
  const numberIs = (COMPARISON: string, NUM2: number) =>
    own('operator_comparison', { NUM1: number, COMPARISON, NUM2 });
  // Of the numbers 1 to 6, "> 3" is true for half. In the example with three branches, 5 and 6
  // take the first, 3 and 4 the second, 1 and 2 the last, so every branch has its turn.
  const dice = own('mibo_operator_random', { FROM: 1, TO: 6 });
  const roll = own('data_setvariableto', { VALUE: dice });
  // The examples that replace an item write to this same place, so the print shows the new 5.
  const first = own('data_itemoflist', { INDEX: 1 });
  const corner = own('data_itemof2dlist', { ROW: 1, COLUMN: 1 });
  const when = (CONDITION: BlockSpec, ...SUBSTACK: BlockSpec[]) => own('control_if', { CONDITION, SUBSTACK });
  const forever = (...SUBSTACK: BlockSpec[]) => own('control_forever', { SUBSTACK });
  const counting = [[start, zero, own('control_repeat', { TIMES: 3, SUBSTACK: count })]];
  // The roll must come before the decision that reads it. One roll might miss the branch to be
  // shown, so it is repeated, with a wait that leaves time to read.
  const rolling = (decide: BlockSpec) => [[start, forever(roll, decide, wait)]];
  // The receiver waits a second before it prints, so the order of the two prints tells whether the
  // sender waited for it.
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
  // Keys are common names, so one entry serves the blocks of all lines that share it. An entry
  // here wins over the rules in `byRule`.
  return {
    events_when_started: [[start, hello]],
    events_when_broadcasted: message('events_broadcast'),
    events_broadcast: message('events_broadcast'),
    events_broadcast_and_wait: message('events_broadcast_and_wait'),
    control_wait: [[start, hello, wait, now]],
    control_repeat: counting,
    control_forever: [[start, forever(hello, wait)]],
    control_if: rolling(when(numberIs('>', 3), yes)),
    control_if_else: rolling(
      own('control_if_else', { CONDITION: numberIs('>', 3), SUBSTACK: [yes], SUBSTACK2: [print(number)] }),
    ),
    control_if_elseif_else: rolling(
      own('control_if_elseif_else', {
        CONDITION1: numberIs('>', 4),
        SUBSTACK1: [yes],
        CONDITION2: numberIs('>', 2),
        SUBSTACK2: [hello],
        SUBSTACK_ELSE: [print(number)],
      }),
    ),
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
    operator_comparison: rolling(when(numberIs('>', 3), yes)),
    operator_logic: rolling(
      when(own('operator_logic', { OPERAND1: numberIs('>', 1), OPERAND2: numberIs('<', 6) }), yes),
    ),
    operator_not: rolling(when(own('operator_not', { OPERAND: numberIs('>', 3) }), yes)),
    data_variable: counting,
    data_setvariableto: counting,
    data_changevariableby: counting,
    data_setlistto: [[start, pictureOf(own('data_setlistto').type), print(first)]],
    data_replaceitemoflist: [[start, own('data_replaceitemoflist', { INDEX: 1, ITEM: 5 }), print(first)]],
    data_set2darrayto: [[start, pictureOf(own('data_set2darrayto').type), print(corner)]],
    data_replaceitemof2dlist: [
      [start, own('data_replaceitemof2dlist', { ROW: 1, COLUMN: 1, VALUE: 5 }), print(corner)],
    ],
    data_bool_variable: truth,
    data_boolean_setvariableto: truth,
    other_comment: [[start, own('other_comment'), hello]],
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
  // Without a match the name sought below begins with "undefined". The palette has no such block,
  // and the steps come back unchanged.
  const [motion] = /^[a-z]+_motion_/.exec(subject) ?? [];
  const [up, down] = [`${motion}takeoff`, `${motion}land`];
  if (!entries.has(up)) return steps;
  // For the take-off or the landing itself the steps are dropped, because the pair already
  // contains the subject; otherwise it would stand there twice.
  return [block(up), ...([up, down].includes(subject) ? [] : steps), block(down)];
}

/** What looks once at the controller's sticks has to look again and again, here until a button is pressed. */
function steered(move: BlockSpec, palette: Palette): BlockSpec | undefined {
  const button = [...palette.entries.keys()].find((type) => type.endsWith('_controller_pressing'));
  // Undefined means "not such a block", and the caller then uses the move as it is.
  if (!button || !move.type.endsWith('_move_with_controller')) return;
  const { own } = vocabulary(palette);
  return own('control_repeat_until', { CONDITION: block(button), SUBSTACK: [move] });
}

function byRule(subject: Blockly.Block, palette: Palette): Example | undefined {
  const { own, start, print, withDecimals } = vocabulary(palette);
  const spec = pictureOf(subject.type);
  // The first gyro that can be calibrated may not be the first that can be read.
  const GYRO = subject.getFieldValue('GYRO');
  const company = companyOf(subject.type, palette, ({ type, args }) =>
    print(block(type, GYRO ? { ...args, GYRO } : args)),
  );
  // Undefined is not the same as an empty company: a block without a row gets empty lists and is
  // still shown alone.
  if (!company) return;
  const { args, before, after, meanwhile } = company;
  // Only hats and questions below use this second script.
  const beside = meanwhile.length > 0 ? [[start, ...airborne(subject.type, meanwhile, palette)]] : [];
  // Driving on finds nothing for a robot whose only eye looks down.
  if (beside.length > 0 && subject.getFieldValue('OPTICAL')?.startsWith('down')) return;
  if (subject.isHatBlock())
    return { kind: 'hat', scripts: [[spec, print(i18n.t('help.example.now'))], ...beside] };
  // Has to come before the test for values, since a question has an output too. An output without
  // a check counts as a value.
  if (subject.outputConnection?.getCheck()?.[0] === 'Boolean') {
    // Asked once, at the start, it would mostly be answered with no.
    const yes = [print(i18n.t('help.example.yes')), own('control_wait', { DURATION: 1 })];
    // The wait is inside the branch, so after a no the question is asked again at once.
    const asking = own('control_if', { CONDITION: spec, SUBSTACK: yes });
    // What comes before is repeated as well, so that each question sees, for instance, a fresh
    // snapshot.
    const again = own('control_forever', { SUBSTACK: [...before, asking] });
    return { kind: 'question', scripts: [[start, again], ...beside] };
  }
  if (subject.outputConnection) {
    // Without decimals a reading such as 0.33 would show as 0. The list is empty where the palette
    // cannot set the precision.
    const precisely = isFraction.test(subject.type) ? withDecimals : [];
    return { kind: 'value', scripts: [[start, ...before, ...precisely, print(spec)]] };
  }
  const slots = subject.inputList.filter(({ name }) => name.startsWith('SUBSTACK'));
  const inside = Object.fromEntries(slots.map(({ name }) => [name, [print(i18n.t('Hello!'))]]));
  // Later entries win: the company's arguments replace the palette's, as with a precision of 2,
  // and the filled branches come last.
  const whole = block(spec.type, { ...spec.args, ...args, ...inside });
  // Only the move goes into the loop. A stop in `after` follows it and runs once the button is
  // pressed.
  const steps = [...before, steered(whole, palette) ?? whole, ...after];
  return { kind: 'statement', scripts: [[start, ...airborne(spec.type, steps, palette)]] };
}

/** Nothing for a block that shows nothing in any small program. */
export function exampleOf(subject: Blockly.Block, palette: Palette): Example | undefined {
  const scripts = writtenExamples(palette)[commonTypeOf(subject.type)];
  // Written examples count as statements even where the subject is a value, such as
  // `operator_math`.
  return scripts ? { kind: 'statement', scripts } : byRule(subject, palette);
}
