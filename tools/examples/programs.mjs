/** The example projects of the Dibbit robot, each as a teacher would show it. */
import {
  anyValue,
  block,
  controlBlocks,
  mutation,
  myBlock,
  noteWriter,
  number,
  printer,
  program,
  translated,
  translatedVariable,
  wholeNumber,
} from './blocks.mjs';

/**
 * One value heads a stack in each of the examples, so nothing may alter it in place for the sake
 * of a single one.
 */
const started = block('dibbit_events_when_started');

/**
 * The amount is in steps, and a direction is needed only for the way back, as in drive(1, 'rev').
 * In the dance, that undoes the drive(1) before it, so each round ends where it began. The steps
 * may be a plain number or a block: the list example passes the item that it has just looked up.
 */
const drive = (steps, direction = 'fwd') =>
  block('dibbit_drivetrain_drive_for', {
    fields: { DIRECTION: direction, UNITS: 'step' },
    values: { AMOUNT: number(steps) },
  });
/**
 * Same block as drive, but measured in millimetres and always forwards. The flower hands it the
 * input of its own block instead of a number, so the length is known only when the program runs.
 */
const driveMillimetres = (amount) =>
  block('dibbit_drivetrain_drive_for', {
    fields: { DIRECTION: 'fwd', UNITS: 'mm' },
    values: { AMOUNT: number(amount) },
  });
/**
 * Turns by an angle from where the robot faces now, so a closed figure needs 360 degrees in all: 4
 * × 90 for the square, 3 × 120 for a triangle, and 6 × 60 between the triangles of the flower. In
 * the dance, 45 left, 90 right and 45 left cancel out, so the robot faces the same way after each
 * round.
 */
const turn = (side, degrees) =>
  block('dibbit_drivetrain_turn_for', {
    fields: { TURNDIRECTION: side },
    values: { AMOUNT: number(degrees) },
  });
/**
 * Names no distance, so the stack goes on while the robot drives. The examples follow it with
 * waitUntil and then stopDriving; without the wait between them, the stop would come at once.
 */
const driveOn = block('dibbit_drivetrain_drive', { fields: { DIRECTION: 'fwd' } });
/**
 * Holds up the stack until the event, unlike driveOn. The race relies on this: the next block
 * reads the timer, which gives the time to the wall only if the robot has already got there.
 */
const driveUntil = (event) =>
  block('dibbit_drivetrain_drive_until', { fields: { DIRECTION: 'fwd', OBSTACLES: event } });
/**
 * Ends what driveOn began. After a bump it comes before the sound and the way back, so the robot
 * no longer pushes against the wall while it honks.
 */
const stopDriving = block('dibbit_drivetrain_stop_driving');

const act = (emotion) => block('dibbit_act_act', { fields: { ACT: emotion } });
/**
 * Switching off goes through the same field as a colour: light('off'). A colour is not taken back
 * by itself, so stacks that should end dark say so.
 */
const light = (color) => block('dibbit_looks_set_led_color', { fields: { COLOR: color } });
const play = (sound) => block('dibbit_sounds_play_sound', { fields: { SOUND: sound } });

/**
 * A question for the robot and not an answer: waitUntil takes the block itself, which is asked
 * while the program runs.
 */
const crashed = block('dibbit_sensing_crash');
const sees = (color) => block('dibbit_sensing_eye_detect', { fields: { COLORS: color } });

/**
 * The oracle compares random(1, 2) with 1, so a wider range makes a happy answer rarer. That is
 * what its note invites the visitor to find out.
 */
const random = (from, to) =>
  block('dibbit_operator_random', { values: { FROM: number(from), TO: number(to) } });
/**
 * Either side may be a plain value or another block, as in equal(random(1, 2), 1). The sign is
 * fixed; another comparison needs a helper or a parameter of its own.
 */
const equal = (one, other) =>
  block('dibbit_operator_comparison', {
    fields: { COMPARISON: '==' },
    values: { NUM1: anyValue(one), NUM2: anyValue(other) },
  });

/**
 * The name becomes part of the blocks' types, so these belong to this robot. Loops take their body
 * as further arguments, while ifElse takes two arrays, since it has to know where one branch ends
 * and the other begins.
 */
const { repeat, forever, ifElse, waitUntil, wait } = controlBlocks('dibbit');
const print = printer('dibbit_console_print');
const note = noteWriter('dibbit_other_comment');
/**
 * Takes any value and not only a number, because the race stores a block, the timer's value, where
 * the lap counter stores a plain 0.
 */
const set = (name, value) =>
  block('dibbit_variables_set_variable', { fields: { VARIABLE: name }, values: { VALUE: anyValue(value) } });
/**
 * Adds to what the variable holds, so set has to come first. Three rounds of change(laps, 1) after
 * set(laps, 0) end at 3.
 */
const change = (name, value) =>
  block('dibbit_variables_change_variable', { fields: { VARIABLE: name }, values: { VALUE: number(value) } });
/**
 * Gives a block that looks the variable up each time it runs. That is why item(read(place)) finds
 * another number in each round of the loop.
 */
const read = (name) => block('dibbit_variables_variable', { fields: { VARIABLE: name } });

/**
 * An example that uses one of these variables also names it in the first list given to program(),
 * and for the monitor in watch or watchLists. All places share this one value, so they cannot
 * drift apart in name.
 */
const laps = translatedVariable('laps');
const time = translatedVariable('time');
const place = translatedVariable('place');
const path = translatedVariable('path', 'list', 4);
/**
 * The sending block and the hat of the second stack hold this same message, which is all that ties
 * the two stacks together.
 */
const cheer = translatedVariable('cheer', 'broadcast');

/**
 * The mutation tells the block how many inputs it has, so its count must match the values.
 * setList(3, 1, 2, 1) gives items: 4 and the inputs VALUE0 to VALUE3. The list is always path.
 */
const setList = (...items) =>
  block('dibbit_variables_set_array_to', {
    mutation: mutation({ items: items.length }),
    fields: { LIST: path },
    values: Object.fromEntries(items.map((item, index) => [`VALUE${index}`, wholeNumber(item)])),
  });
/**
 * Places count from 1, although the inputs of setList count from 0: item 1 is what VALUE0 holds.
 * The example reads places 1 to 4 and raises place after each turn, so it ends at 5 without
 * reading there. A longer or shorter list needs another number of rounds.
 */
const item = (index) =>
  block('dibbit_variables_item_of_array', { fields: { LIST: path }, values: { INDEX: wholeNumber(index) } });

/**
 * Three parts of one block are used: the definition heads its own stack, call(150) runs it, and
 * input stands for the 150 inside. Each call drives three sides of 150 mm and three turns of 120
 * degrees, so the robot is back where it started, ready for the next petal.
 */
const triangle = myBlock('triangle', 'size', translated);

/** The first category is the one that the example is for. */
export const examples = [
  {
    name: 'Drive a square',
    place: 1,
    picture: 'square',
    categories: ['drivetrain'],
    description:
      'The robot drives along the four sides of a square. Change the steps to make the square bigger.',
    program: program(
      [],
      [started, note('Change the number of steps.'), repeat(4, drive(3), turn('right', 90)), act('happy')],
    ),
  },
  {
    name: 'Out of the maze',
    place: 2,
    picture: 'maze',
    categories: ['drivetrain'],
    description:
      'Lead the robot to the star, one step after the other. Tape a maze of your own on the floor and change the blocks.',
    program: program(
      [],
      [
        started,
        note('Change one turn.'),
        drive(1),
        turn('right', 90),
        drive(1),
        turn('right', 90),
        drive(1),
        turn('left', 90),
        drive(2),
        turn('left', 90),
        drive(1),
        turn('left', 90),
        drive(1),
        turn('right', 90),
        drive(1),
        act('happy'),
      ],
    ),
  },
  {
    name: 'Robot dance',
    place: 3,
    picture: 'dance',
    categories: ['looks', 'drivetrain'],
    description: 'The same moves three times, with lights and a honk. Add moves of your own and dance along.',
    program: program(
      [],
      [
        started,
        note('Change the number of times.'),
        repeat(
          3,
          light('purple'),
          turn('left', 45),
          turn('right', 90),
          turn('left', 45),
          light('green'),
          play('honk'),
          drive(1),
          drive(1, 'rev'),
        ),
        act('crazy'),
        light('off'),
      ],
    ),
  },
  {
    name: 'Traffic light',
    picture: 'trafficLight',
    categories: ['looks', 'sensing'],
    description:
      'Show the robot a green card and it drives, show it a red card and it stops. Who plays the traffic light?',
    program: program(
      [],
      [
        started,
        note('Change red to blue.'),
        forever(
          waitUntil(sees('green')),
          light('green'),
          driveOn,
          waitUntil(sees('red')),
          stopDriving,
          light('off'),
        ),
      ],
    ),
  },
  {
    name: 'Bump and turn',
    picture: 'crash',
    categories: ['events', 'sensing'],
    description:
      'The robot drives until it bumps into something. Then it goes back a little and tries another way.',
    program: program(
      [],
      [
        started,
        note('Change the degrees.'),
        forever(driveOn, waitUntil(crashed), stopDriving, play('crash'), drive(1, 'rev'), turn('right', 120)),
      ],
    ),
  },
  {
    name: 'Send a message',
    picture: 'broadcast',
    categories: ['events', 'looks'],
    description:
      'One stack of blocks drives, the other one cheers. A message tells the second stack when to begin.',
    program: program(
      [cheer],
      [
        started,
        repeat(
          2,
          drive(3),
          block('dibbit_events_broadcast_and_wait', { fields: { BROADCAST_OPTION: cheer } }),
          turn('right', 180),
        ),
      ],
      [
        block('dibbit_events_when_broadcasted', { fields: { BROADCAST_OPTION: cheer } }),
        note('Change the colour of this light.'),
        light('purple'),
        play('doorbell'),
        wait(1),
        light('off'),
      ],
    ),
  },
  {
    name: 'Ask the robot',
    picture: 'oracle',
    categories: ['events', 'looks'],
    description:
      'Ask a question and press the ↑ button on the robot. A happy robot means yes, a sad one means no.',
    program: program(
      [],
      [started, light('purple'), play('doorbell')],
      [
        block('dibbit_events_when_button', { fields: { BUTTONS: 'movePressed' } }),
        note('Change the 2 to 3. What happens?'),
        ifElse(equal(random(1, 2), 1), [light('green'), act('happy')], [light('blue'), act('sad')]),
        light('purple'),
      ],
    ),
  },
  {
    name: 'Race against the clock',
    picture: 'timer',
    categories: ['sensing', 'variables'],
    description:
      'How many seconds does the robot need to get to the wall? Guess first, then read the console.',
    program: program(
      [time],
      [
        started,
        note('Change the sound at the end.'),
        block('dibbit_sensing_reset_timer'),
        driveUntil('object'),
        set(time, block('dibbit_sensing_timer_value')),
        print(translated('Seconds to the wall:')),
        print(read(time)),
        play('doorbell'),
      ],
    ),
  },
  {
    name: 'Count the laps',
    picture: 'counter',
    categories: ['variables', 'drivetrain'],
    description:
      'A variable counts the laps that the robot has driven. Open the monitor and watch the number grow.',
    watch: [laps],
    program: program(
      [laps],
      [
        started,
        note('Change the 3. What happens?'),
        set(laps, 0),
        repeat(3, repeat(4, drive(2), turn('right', 90)), change(laps, 1), play('honk')),
      ],
    ),
  },
  {
    name: 'Follow a list',
    picture: 'list',
    categories: ['variables', 'drivetrain'],
    description:
      'The list says how far the robot drives before each turn. Change its numbers to draw another path.',
    watchLists: [path],
    program: program(
      [place, path],
      [
        started,
        note('Change one number of the list.'),
        setList(3, 1, 2, 1),
        set(place, 1),
        repeat(4, drive(item(read(place))), turn('right', 90), change(place, 1)),
      ],
    ),
  },
  {
    name: 'Flower of triangles',
    picture: 'flower',
    categories: ['myblocks', 'drivetrain'],
    description:
      'A block from “My Blocks” drives one triangle, and six of them make a flower. Tape a pen to the robot to see it.',
    program: program(
      [],
      [started, repeat(6, triangle.call(150), turn('right', 60)), act('happy')],
      [
        triangle.definition,
        note('Change the 150. What happens?'),
        repeat(3, driveMillimetres(triangle.input), turn('right', 120)),
      ],
    ),
  },
];
