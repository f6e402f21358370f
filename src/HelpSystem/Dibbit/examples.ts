/** The program of each help text's "Try it". Same for every language: the blocks bring their own words. */
import { i18n } from '../../i18n';
import { type BlockSpec, block } from '../programs';
import { aNumber, filledList, filledTable, myBlocks } from '../shapedBlocks';

/**
 * One object stands in many scripts, so changing it in place would change every example that names
 * it. Scripts that begin with another event, or with a definition, leave it out.
 */
const start = block('dibbit_events_when_started');
/**
 * A number fills the block's own field, as in drive(3). A block goes inside instead, as in
 * drive(item(1)), which drives as far as the list says. No unit is given here, so the block's own
 * unit counts; creep has to name millimetres for that reason.
 */
const drive = (steps: number | BlockSpec, DIRECTION = 'fwd') =>
  block('dibbit_drivetrain_drive_for', { AMOUNT: steps, DIRECTION });
/** Too short to hop over a line without seeing it. */
const creep = block('dibbit_drivetrain_drive_for', { AMOUNT: 10, UNITS: 'mm' });
/**
 * Takes a block as well as a number: the random example puts one from 1 to 360 here. Right is the
 * default, and 'left' has to be said.
 */
const turn = (degrees: number | BlockSpec, TURNDIRECTION = 'right') =>
  block('dibbit_drivetrain_turn_for', { AMOUNT: degrees, TURNDIRECTION });
/**
 * Names no distance, so a wait has to follow it. After that the examples use stop or, after a
 * crash, a new drive backwards.
 */
const go = block('dibbit_drivetrain_drive');
/**
 * Also ends the turn block that is given no degrees.
 */
const stop = block('dibbit_drivetrain_stop_driving');
/**
 * The parameter is in capitals because its name becomes the field's name in the block. Renaming it
 * here would fill a field of another name. The same holds for the helpers below that pass their
 * parameters on in this short form.
 */
const driveUntil = (OBSTACLES: string) => block('dibbit_drivetrain_drive_until', { OBSTACLES });
/**
 * Turns to a direction, not by an amount: heading(90) and then heading(180) is a quarter turn
 * more, not a half. Where the heading is first set to 0 after turn(45), heading(0) leads back to
 * that slanted direction, not to the one at the start.
 */
const heading = (HEADING: number) => block('dibbit_drivetrain_turn_to_heading', { HEADING });
/**
 * Holds for the drives after it, until it is set again. Its example drives the same two steps at
 * 20 and at 100, so that only the speed differs.
 */
const speed = (VELOCITY: number) => block('dibbit_drivetrain_set_drive_velocity', { VELOCITY });
const play = (SOUND = 'honk') => block('dibbit_sounds_play_sound', { SOUND });
const act = (ACT: string) => block('dibbit_act_act', { ACT });
/**
 * 'off' is passed like a colour. To blink, a loop needs a wait after each of the two: without the
 * last one, the next round would light up again at once and the dark would not be seen.
 */
const glow = (COLOR: string) => block('dibbit_looks_set_led_color', { COLOR });
/**
 * A text for people has to come through t() first, since nothing here translates it. A number from
 * a block is printed with two decimals unless wholeNumbers stands earlier in the script.
 */
const print = (DATA: string | BlockSpec) => block('dibbit_console_print', { DATA });
/** Leaves what comes next in the same line. */
const printOn = (DATA: string) =>
  block('dibbit_console_print', { DATA, andsetcursortonextrow_mutator: 'false' });
/**
 * Needed between two printOn blocks, which would otherwise write into one line.
 */
const nextRow = block('dibbit_console_next_row');
/** Without this, Dibbit prints two decimals. */
const wholeNumbers = block('dibbit_console_set_print_precision', { PRECISION: '0' });

/**
 * Takes fractions too: blinking uses 0.5. In loops that print, it also keeps the lines from
 * rushing past.
 */
const wait = (DURATION: number) => block('dibbit_control_wait', { DURATION });
/**
 * Holds up its own script only. In the example that sets a boolean, this script waits for the
 * variable while a second one, begun by a button, sets it to true.
 */
const waitUntil = (CONDITION: BlockSpec) => block('dibbit_control_wait_until', { CONDITION });
/**
 * The blocks after the count become the loop's body in the order given: repeat(4, drive(2),
 * turn(90)) holds two blocks and runs them four times.
 */
const repeat = (TIMES: number, ...SUBSTACK: BlockSpec[]) =>
  block('dibbit_control_repeat', { TIMES, SUBSTACK });
/**
 * What stands behind it is reached only through a break, so the break example alone puts a block
 * there: act('sad'), after the crash has ended the loop.
 */
const forever = (...SUBSTACK: BlockSpec[]) => block('dibbit_control_forever', { SUBSTACK });
/**
 * Inside forever, the examples with near put a wait(1) after the sound, in this same body.
 * Otherwise the sound would be asked for again on every round while the thing stays near.
 */
const when = (CONDITION: BlockSpec, ...SUBSTACK: BlockSpec[]) =>
  block('dibbit_control_if', { CONDITION, SUBSTACK });
/**
 * Takes one block for each branch and wraps it in a list; a longer branch needs the block written
 * out. The lamp examples need the second branch, as the light would keep its last colour without
 * it.
 */
const either = (CONDITION: BlockSpec, yes: BlockSpec, no: BlockSpec) =>
  block('dibbit_control_if_else', { CONDITION, SUBSTACK: [yes], SUBSTACK2: [no] });

/**
 * A condition to ask inside a script. A script that begins with a press uses
 * dibbit_events_when_button, with the same names for BUTTONS.
 */
const button = (BUTTONS: string) => block('dibbit_sensing_brain_button_pressed', { BUTTONS });
/**
 * In the break example it is asked once after each drive(1), not during the step.
 */
const crashed = block('dibbit_sensing_crash');
/**
 * The loops with creep ask this only between two steps, so the step has to stay short. "Repeat
 * until" takes it as it is, "while" takes it inside a "not"; both end at the line.
 */
const lineFound = block('dibbit_sensing_line_detecting');
/**
 * Besides loops and conditions, it serves as the yes-or-no value handed to a block of one's own,
 * in the call of loud.
 */
const near = block('dibbit_sensing_near_object');
/**
 * With two colours the order decides: the example asks for red first and turns left, then for
 * green and turns right, and drives on when it sees neither.
 */
const sees = (COLORS: string) => block('dibbit_sensing_eye_detect', { COLORS });
/**
 * The unit is fixed because the examples compare with plain numbers: 100 in one, 50 and 150 in the
 * other, all millimetres.
 */
const distance = block('dibbit_sensing_distance', { UNITS: 'mm' });
const timer = block('dibbit_sensing_timer_value');
/**
 * Its example waits before the reset, so that the printed time leaves out that wait(2) and counts
 * only up to the press.
 */
const resetTimer = block('dibbit_sensing_reset_timer');
/**
 * Reads the heading; the helper named heading turns the robot to one.
 */
const facing = block('dibbit_sensing_drive_heading');
/**
 * Reads from left to right: compare(distance, '<', 100) is true at 99 and false at 100.
 */
const compare = (NUM1: BlockSpec, COMPARISON: string, NUM2: number | string) =>
  block('dibbit_operator_comparison', { NUM1, COMPARISON, NUM2 });

/**
 * Neither this nor the two below names a variable. They work together only as long as their blocks
 * start out with the same one.
 */
const number = block('dibbit_variables_variable');
const setNumber = (VALUE: number) => block('dibbit_variables_set_variable', { VALUE });
/**
 * Adds to the value. From setNumber(1), six rounds of drive(number) and changeNumber(1) drive 1,
 * 2, 3, 4, 5 and 6 steps, a spiral, and leave 7 in the variable.
 */
const changeNumber = (VALUE: number) => block('dibbit_variables_change_variable', { VALUE });
const truth = block('dibbit_variables_boolean_variable');
/**
 * Takes the words 'true' and 'false' as text, not as booleans.
 */
const setTruth = (VALUE: string) => block('dibbit_variables_set_boolean_variable', { VALUE });
/**
 * The examples count places from 1: item(1) is the first.
 */
const item = (INDEX: number) => block('dibbit_variables_item_of_array', { INDEX });
/**
 * The place comes first, then the value: after setItem(2, 5), drive(item(2)) drives 5 steps.
 */
const setItem = (INDEX: number, ITEM: number) => block('dibbit_variables_set_item_of_array', { INDEX, ITEM });
/**
 * Has to fill at least three places, because an example reads item(3) after it.
 */
const setList = filledList('dibbit_variables_set_array_to');
/**
 * The example that sets an item of the table writes to row 1, column 1 and then prints this, so
 * both have to name the same place.
 */
const corner = block('dibbit_variables_item_of_2d_array', { ROW: 1, COLUMN: 1 });
const setTable = filledTable('dibbit_variables_set_2d_array_to');

/**
 * Four turns of 90 make 360, so the robot ends as it began, facing the same way. The timer
 * examples use it as something that takes a while. It is built on loading, so it has to stand
 * below repeat, drive and turn.
 */
const square = repeat(4, drive(2), turn(90));

/** By block type, the scripts of the program. Made anew for each drawing, in the language of the moment. */
export function makeExamples(): Record<string, BlockSpec[][]> {
  // Translated words belong inside this function. The constants above are made once, on loading,
  // and would keep the language of that moment.
  const { t } = i18n;
  // A definition and its calls have to use the same object from this one call, and size and isLoud
  // are the parameters as seen inside the bodies. Thus call(sized) with 1 and then 3 drives two
  // squares, with sides of 1 and 3 steps.
  const { plain, sized, size, loud, isLoud, definition, call } = myBlocks();
  return {
    procedures_definition: [
      [definition(plain), square],
      [start, call(plain)],
    ],
    procedures_call: [
      [start, call(plain), drive(3), call(plain)],
      [definition(plain), square],
    ],
    argument_reporter_string_number: [
      [definition(sized, { size }), repeat(4, drive(size), turn(90))],
      [start, call(sized, { size: aNumber(1) }), call(sized, { size: aNumber(3) })],
    ],
    argument_reporter_boolean: [
      [definition(loud, { loud: isLoud }), square, when(isLoud, play())],
      [start, call(loud, { loud: near })],
    ],

    dibbit_drivetrain_drive_for: [[start, drive(3), drive(3, 'rev')]],
    dibbit_drivetrain_turn_for: [[start, square]],
    dibbit_drivetrain_drive_until: [[start, driveUntil('crash'), play()]],
    dibbit_drivetrain_drive: [[start, go, wait(2), stop]],
    dibbit_drivetrain_turn: [[start, block('dibbit_drivetrain_turn'), wait(3), stop]],
    dibbit_drivetrain_stop_driving: [[start, go, waitUntil(button('movePressed')), stop]],
    dibbit_drivetrain_turn_to_heading: [[start, heading(90), heading(180), heading(0)]],
    dibbit_drivetrain_set_drive_heading: [
      [start, turn(45), block('dibbit_drivetrain_set_drive_heading', { HEADING: 0 }), turn(120), heading(0)],
    ],
    dibbit_drivetrain_set_drive_velocity: [[start, speed(20), drive(2), speed(100), drive(2)]],
    dibbit_drivetrain_set_turn_velocity: [
      [start, block('dibbit_drivetrain_set_turn_velocity', { VELOCITY: 20 }), turn(360)],
    ],
    dibbit_drivetrain_set_drive_timeout: [
      [start, block('dibbit_drivetrain_set_drive_timeout', { TIMEOUT: 2 }), drive(10), act('sad')],
    ],

    dibbit_act_act: [[start, waitUntil(button('soundPressed')), act('happy')]],
    dibbit_sounds_play_sound: [[start, play(), wait(1), play()]],
    dibbit_looks_set_led_color: [[start, forever(glow('blue'), wait(0.5), glow('off'), wait(0.5))]],

    dibbit_sensing_brain_button_pressed: [[start, waitUntil(button('movePressed')), drive(2)]],
    dibbit_sensing_crash: [[start, go, waitUntil(crashed), drive(1, 'rev')]],
    dibbit_sensing_line_detecting: [[start, go, waitUntil(lineFound), stop]],
    dibbit_sensing_near_object: [[start, forever(when(near, play(), wait(1)))]],
    dibbit_sensing_eye_detect: [[start, waitUntil(sees('green')), drive(3)]],
    dibbit_sensing_distance: [[start, go, waitUntil(compare(distance, '<', 100)), stop]],
    dibbit_sensing_eye_brightness: [
      [
        start,
        forever(either(compare(block('dibbit_sensing_eye_brightness'), '<', 20), glow('blue'), glow('off'))),
      ],
    ],
    dibbit_sensing_hue: [[start, wholeNumbers, forever(print(block('dibbit_sensing_hue')), wait(1))]],
    dibbit_sensing_eye_set_light_on: [
      [start, block('dibbit_sensing_eye_set_light_on', { MODE: 'on' }), drive(3)],
    ],
    dibbit_sensing_eye_set_light_power: [
      [start, block('dibbit_sensing_eye_set_light_power', { POWER: 50 }), drive(3)],
    ],
    dibbit_sensing_drive_is_done: [
      [start, go, wait(2), stop, waitUntil(block('dibbit_sensing_drive_is_done')), play('doorbell')],
    ],
    dibbit_sensing_drive_is_moving: [
      [start, forever(either(block('dibbit_sensing_drive_is_moving'), glow('blue'), glow('off')))],
      [start, square],
    ],
    dibbit_sensing_drive_heading: [[start, wholeNumbers, turn(90), print(facing)]],
    dibbit_sensing_drive_velocity: [
      [start, wholeNumbers, go, wait(1), print(block('dibbit_sensing_drive_velocity')), stop],
    ],
    dibbit_sensing_acceleration: [[start, forever(print(block('dibbit_sensing_acceleration')), wait(1))]],
    dibbit_sensing_timer_value: [[start, square, print(timer)]],
    dibbit_sensing_reset_timer: [
      [start, wait(2), resetTimer, waitUntil(button('soundPressed')), print(timer)],
    ],

    dibbit_console_print: [[start, print(t('Hello!'))]],
    dibbit_console_next_row: [
      [start, printOn(t('Drive, robot, drive,')), nextRow, printOn(t('I am glad you are alive!'))],
    ],
    dibbit_console_clear: [
      [
        start,
        wholeNumbers,
        setNumber(1),
        repeat(10, block('dibbit_console_clear'), print(number), changeNumber(1), wait(1)),
      ],
    ],
    dibbit_console_set_font_color: [
      [start, block('dibbit_console_set_font_color', { COLOR: 'red' }), print(t('Look out!'))],
    ],
    dibbit_console_set_print_precision: [[start, square, wholeNumbers, print(timer)]],

    dibbit_events_when_started: [[start, drive(1)]],
    dibbit_events_when_button: [[block('dibbit_events_when_button', { BUTTONS: 'soundPressed' }), play()]],
    dibbit_events_when_timer: [[block('dibbit_events_when_timer', { AMOUNT: 5 }), play('doorbell')]],
    dibbit_events_when_broadcasted: [
      [start, drive(2), block('dibbit_events_broadcast')],
      [block('dibbit_events_when_broadcasted'), act('happy')],
    ],
    dibbit_events_broadcast: [
      [start, block('dibbit_events_broadcast'), drive(3)],
      [block('dibbit_events_when_broadcasted'), glow('purple'), play('doorbell')],
    ],
    dibbit_events_broadcast_and_wait: [
      [start, block('dibbit_events_broadcast_and_wait'), drive(3, 'rev')],
      [block('dibbit_events_when_broadcasted'), act('crazy')],
    ],

    dibbit_control_wait: [[start, play(), wait(1), play()]],
    dibbit_control_repeat: [[start, square]],
    dibbit_control_forever: [[start, forever(glow('green'), wait(1), glow('off'), wait(1))]],
    dibbit_control_if: [[start, forever(when(near, play(), wait(1)))]],
    dibbit_control_if_else: [[start, forever(either(near, glow('purple'), glow('green')))]],
    dibbit_control_if_elseif_else: [
      [
        start,
        forever(
          block('dibbit_control_if_elseif_else', {
            CONDITION1: sees('red'),
            SUBSTACK1: [turn(90, 'left')],
            CONDITION2: sees('green'),
            SUBSTACK2: [turn(90)],
            SUBSTACK_ELSE: [drive(1)],
          }),
        ),
      ],
    ],
    dibbit_control_wait_until: [[start, waitUntil(button('movePressed')), drive(3)]],
    dibbit_control_repeat_until: [
      [start, block('dibbit_control_repeat_until', { CONDITION: lineFound, SUBSTACK: [creep] })],
    ],
    dibbit_control_while: [
      [start, block('dibbit_control_while', { CONDITION: near, SUBSTACK: [play(), wait(1)] }), drive(3)],
    ],
    dibbit_control_break: [
      [start, forever(drive(1), when(crashed, block('dibbit_control_break'))), act('sad')],
    ],
    dibbit_control_stop_project: [
      [start, forever(square)],
      [block('dibbit_events_when_button', { BUTTONS: 'soundPressed' }), block('dibbit_control_stop_project')],
    ],

    dibbit_operator_math: [[start, drive(block('dibbit_operator_math', { NUM1: 2, NUM2: 3 }))]],
    dibbit_operator_random: [[start, turn(block('dibbit_operator_random', { FROM: 1, TO: 360 })), drive(2)]],
    dibbit_operator_comparison: [[start, go, waitUntil(compare(distance, '<', 100)), stop]],
    dibbit_operator_range: [
      [
        start,
        forever(
          either(
            block('dibbit_operator_range', { NUM1: 50, NUM2: distance, NUM3: 150 }),
            glow('green'),
            glow('off'),
          ),
        ),
      ],
    ],
    dibbit_operator_logic: [
      [
        start,
        waitUntil(
          block('dibbit_operator_logic', {
            OPERAND1: button('leftPressed'),
            CHECK: 'or',
            OPERAND2: button('rightPressed'),
          }),
        ),
        play(),
      ],
    ],
    dibbit_operator_not: [
      [
        start,
        block('dibbit_control_while', {
          CONDITION: block('dibbit_operator_not', { OPERAND: lineFound }),
          SUBSTACK: [creep],
        }),
      ],
    ],
    // In a text the number keeps its digits. Printed alone, it would have two.
    dibbit_operator_round: [
      [
        start,
        square,
        print(
          block('dibbit_operator_join', {
            STRING1: t('Seconds: '),
            STRING2: block('dibbit_operator_round', { NUM: timer, DECIMAL: 1 }),
          }),
        ),
      ],
    ],
    dibbit_operator_remainder: [
      [start, wholeNumbers, print(block('dibbit_operator_remainder', { NUM1: 10, NUM2: 3 }))],
    ],
    dibbit_operator_function: [
      [start, wholeNumbers, print(block('dibbit_operator_function', { OPERATOR: 'sqrt', NUM: 9 }))],
    ],
    dibbit_operator_join: [
      [start, square, print(block('dibbit_operator_join', { STRING1: t('Seconds: '), STRING2: timer }))],
    ],
    dibbit_operator_find: [[start, print(block('dibbit_operator_find', { INDEX: 1, STRING: 'Dibbit' }))]],
    dibbit_operator_length: [
      [start, wholeNumbers, print(block('dibbit_operator_length', { STRING: 'Dibbit' }))],
    ],
    dibbit_operator_contains: [
      [start, when(block('dibbit_operator_contains', { STRING1: 'Dibbit', STRING2: 'D' }), act('happy'))],
    ],
    dibbit_operator_convert: [
      [
        start,
        wholeNumbers,
        print(
          block('dibbit_operator_math', {
            NUM1: block('dibbit_operator_convert', { VALUE: '5', TYPE: 'NUMBER' }),
            NUM2: 1,
          }),
        ),
      ],
    ],

    dibbit_variables_variable: [
      [
        start,
        wholeNumbers,
        setNumber(0),
        repeat(3, driveUntil('crash'), turn(180), changeNumber(1)),
        print(number),
      ],
    ],
    dibbit_variables_set_variable: [[start, setNumber(2), drive(number), drive(number, 'rev')]],
    dibbit_variables_change_variable: [
      [start, setNumber(1), repeat(6, drive(number), turn(90), changeNumber(1))],
    ],
    dibbit_variables_boolean_variable: [[start, setTruth('true'), when(truth, drive(2))]],
    dibbit_variables_set_boolean_variable: [
      [start, setTruth('false'), waitUntil(truth), drive(3)],
      [block('dibbit_events_when_button', { BUTTONS: 'soundPressed' }), setTruth('true')],
    ],
    dibbit_variables_item_of_array: [[start, setList, drive(item(1)), turn(90), drive(item(2))]],
    dibbit_variables_set_item_of_array: [[start, setItem(2, 5), drive(item(2))]],
    dibbit_variables_size_of_array: [[start, wholeNumbers, print(block('dibbit_variables_size_of_array'))]],
    dibbit_variables_set_array_to: [[start, setList, drive(item(3))]],
    dibbit_variables_item_of_2d_array: [[start, wholeNumbers, print(corner)]],
    dibbit_variables_set_item_of_2d_array: [
      [
        start,
        wholeNumbers,
        block('dibbit_variables_set_item_of_2d_array', { ROW: 1, COLUMN: 1, VALUE: 1 }),
        print(corner),
      ],
    ],
    dibbit_variables_set_2d_array_to: [[start, wholeNumbers, setTable, print(corner)]],
    dibbit_variables_length_of_2d_array: [
      [start, wholeNumbers, print(block('dibbit_variables_length_of_2d_array', { DIRECTION: 'rows' }))],
    ],

    dibbit_other_comment: [[start, block('dibbit_other_comment'), square]],
  };
}
