/** The example projects of the construction kit, each as blocks and as the Python that a teacher would write for it. */
import {
  anyValue,
  block,
  controlBlocks,
  noteWriter,
  number,
  printer,
  program,
  translatedVariable,
} from './blocks.mjs';

/**
 * Prefixes the block type with `pello_` and gathers the three parts into the object that `block`
 * takes. Each part defaults to an empty object, so a block without inputs, such as `started`,
 * needs only its type. An argument before the one you need has to be filled with `{}`, as `face`
 * and `speed` do for their fields.
 */
const pello = (type, fields = {}, values = {}, slots = {}) =>
  block(`pello_${type}`, { fields, values, slots });

/**
 * Built once when the module loads and then reused as the first block of a script in each example
 * below.
 */
const started = pello('events_when_started');
/**
 * Passes `mm` through `number`, which here receives plain numbers as well as a block: the spiral
 * example hands in its variable block so that the distance grows. Keep both uses working when
 * changing this helper. The direction is a field, so going backwards is `drive(80, 'rev')` with a
 * positive distance.
 */
const drive = (mm, DIRECTION = 'fwd') =>
  pello('drivetrain_drive_for', { DIRECTION, UNITS: 'mm' }, { AMOUNT: number(mm) });
const driveUntil = (OBSTACLES) => pello('drivetrain_drive_until', { DIRECTION: 'fwd', OBSTACLES });
/**
 * The amount is relative to where the robot points now, unlike the heading in `face`. Four turns
 * of 90 close the square, since 4 × 90 = 360.
 */
const turn = (TURNDIRECTION, degrees) =>
  pello('drivetrain_turn_for', { TURNDIRECTION }, { AMOUNT: number(degrees) });
/**
 * Takes an absolute heading, so the compass example can pass 0, 90, 180 and 270 without undoing
 * the turn before.
 */
const face = (heading) => pello('drivetrain_turn_to_heading', {}, { HEADING: number(heading) });
/**
 * The setting stays in force for the drives that follow. That is why the press example sets 100
 * before its 300 mm run and puts 50 back afterwards.
 */
const speed = (percent) => pello('drivetrain_set_drive_velocity', {}, { VELOCITY: number(percent) });
/**
 * The degrees are a target position and not an amount to add. In the arm example the base goes to
 * 90 and later to 0, which brings it back to where it began.
 */
const spinTo = (MOTOR, degrees) =>
  pello('motion_spin_to_position', { MOTOR, UNITS: 'deg' }, { AMOUNT: number(degrees) });
const magnet = (ACTION) => pello('magnet_energize', { MAGNET: 'magnet', ACTION });
/**
 * `'off'` travels through the same field as the colours, so switching the light off needs no
 * separate block.
 */
const light = (COLOR) => pello('looks_set_bumper_color', { BUMPER: 'bumper', COLOR });
/**
 * A condition and not a step: it is handed to `waitUntil`. The Python version of the same example
 * polls the bumper in a loop with a wait of 5 ms.
 */
const pressed = pello('sensing_bumper', { BUMPER: 'bumper' });
const sees = (COLORS) => pello('sensing_eye_detect', { COLORS });

/**
 * These builders are tied to the `pello` prefix. `repeat` takes its count and then the blocks one
 * by one, while `ifElse` takes its two branches as arrays.
 */
const { wait, waitUntil, repeat, ifElse } = controlBlocks('pello');
const print = printer('pello_console_print');
const note = noteWriter('pello_other_comment');

/**
 * The same object has to go into the variable list of `program`, into each `VARIABLE` field and
 * into `watch`, so that they all speak of one variable. `pelloExamples` reads its `shown` property
 * for the monitor.
 */
const side = translatedVariable('side');
/**
 * The second argument makes this a broadcast message instead of a plain variable. Sender and
 * receiver both use this object, which is what ties the two scripts of the blink example together.
 */
const blink = translatedVariable('blink', 'broadcast');

/**
 * Keyed by the `build` name of an example, and the key is also written out as `deviceClass`. The
 * ports in `device` count from 1 and those in the Python lines from 0, so both must change
 * together: the arm's ports 1, 3 and 4 appear as 0, 2 and 3 in `Motor("Motor", 0)`,
 * `Magnet("Magnet", 2)` and `Motor("Motor", 3)`.
 */
const builds = {
  trundle: {
    device: { name: 'Trundle', port: [1, 2, 3, 4], setting: {} },
    declarations: [
      'drivetrain = Drivetrain("Drivetrain", 0, 3, 1)',
      'bumper = LEDBumper("LEDBumper", 1)',
      'magnet = Magnet("Magnet", 2)',
      'eye = Eye()',
    ],
  },
  arm: {
    device: { name: 'Robot Arm', port: [1, 3, 4], setting: { ledPower: '100' } },
    declarations: [
      'arm = Motor("Motor", 0)',
      'magnet = Magnet("Magnet", 2)',
      'base = Motor("Motor", 3)',
      'eye = Eye()',
    ],
  },
};

/**
 * Each entry tells the same run twice, so a number changed in `blocks` must change in `python`
 * too, and the `note` must still name a value that is there. In the spiral the side starts at 40
 * and grows by 30 after each of six corners, so it prints 40, 70, 100, 130, 160 and 190. The
 * blinking script takes 3 × (0.5 + 0.5) = 3 seconds of waiting. An entry without `build` uses
 * Trundle.
 */
const examples = [
  {
    name: 'Trundle drives a square',
    place: 1,
    picture: 'square',
    categories: ['drivetrain'],
    description:
      'Trundle drives along the four sides of a square. Change the distance to make the square bigger.',
    blocks: program([], [started, note('Change the distance.'), repeat(4, drive(200), turn('right', 90))]),
    python: `def main():
    for corner in range(4):
        drivetrain.drive_for(FORWARD, 200, MM)
        drivetrain.turn_for(RIGHT, 90)`,
  },
  {
    name: 'North, east, south, west',
    picture: 'compass',
    categories: ['drivetrain', 'sensing'],
    description: 'Trundle faces each point of the compass and drives a little way out and back.',
    blocks: program(
      [],
      [
        started,
        note('Change one heading.'),
        ...[0, 90, 180, 270].flatMap((heading) => [face(heading), drive(80), drive(80, 'rev')]),
      ],
    ),
    python: `def main():
    for heading in [0, 90, 180, 270]:
        drivetrain.turn_to_heading(heading)
        drivetrain.drive_for(FORWARD, 80, MM)
        drivetrain.drive_for(REVERSE, 80, MM)`,
  },
  {
    name: 'Fetch a disk',
    place: 2,
    picture: 'fetch',
    categories: ['magnet', 'drivetrain'],
    description:
      'Put a disk 25 cm in front of Trundle. It picks the disk up with its magnet and brings it home.',
    blocks: program(
      [],
      [
        started,
        note('Change both distances.'),
        drive(250),
        magnet('boost'),
        wait(1),
        turn('left', 180),
        drive(250),
        magnet('drop'),
      ],
    ),
    python: `def main():
    drivetrain.drive_for(FORWARD, 250, MM)
    magnet.energize(BOOST)
    wait(1, SECONDS)
    drivetrain.turn_for(LEFT, 180)
    drivetrain.drive_for(FORWARD, 250, MM)
    magnet.energize(DROP)`,
  },
  {
    name: 'Press to go',
    place: 3,
    picture: 'press',
    categories: ['sensing', 'looks'],
    description: 'The bumper shines red until you press it. Then it turns green, and Trundle races off.',
    blocks: program(
      [],
      [
        started,
        note('Change the 100. What happens?'),
        light('red'),
        waitUntil(pressed),
        light('green'),
        speed(100),
        drive(300),
        speed(50),
        light('off'),
      ],
    ),
    python: `def main():
    bumper.set_color(RED)
    while not bumper.is_pressed():
        wait(5, MSEC)
    bumper.set_color(GREEN)
    drivetrain.set_drive_velocity(100, PERCENT)
    drivetrain.drive_for(FORWARD, 300, MM)
    drivetrain.set_drive_velocity(50, PERCENT)
    bumper.set_color(OFF)`,
  },
  {
    name: 'Green means right',
    picture: 'colors',
    categories: ['sensing', 'drivetrain'],
    description: 'Trundle drives up to a coloured block. At a green one it turns right, at any other left.',
    blocks: program(
      [],
      [
        started,
        note('Change green to red.'),
        driveUntil('object'),
        wait(0.5),
        ifElse(sees('green'), [turn('right', 90)], [turn('left', 90)]),
        drive(150),
      ],
    ),
    python: `def main():
    drivetrain.drive_until(OBJECT)
    wait(0.5, SECONDS)
    if eye.is_color_detected(GREEN):
        drivetrain.turn_for(RIGHT, 90)
    else:
        drivetrain.turn_for(LEFT, 90)
    drivetrain.drive_for(FORWARD, 150, MM)`,
  },
  {
    name: 'Blink while driving',
    picture: 'blink',
    categories: ['events', 'looks'],
    description:
      'A message starts a second script, so Trundle does two things at once: it drives and it blinks.',
    blocks: program(
      [blink],
      [started, pello('events_broadcast', { BROADCAST_OPTION: blink }), drive(400)],
      [
        pello('events_when_broadcasted', { BROADCAST_OPTION: blink }),
        note('Change the 3. What happens?'),
        repeat(3, wait(0.5), light('green'), wait(0.5), light('off')),
      ],
    ),
    python: `def flash():
    for count in range(3):
        wait(0.5, SECONDS)
        bumper.set_color(GREEN)
        wait(0.5, SECONDS)
        bumper.set_color(OFF)


blink = Event()
blink(flash)


def main():
    blink.broadcast()
    drivetrain.drive_for(FORWARD, 400, MM)`,
  },
  {
    name: 'A growing spiral',
    picture: 'spiral',
    categories: ['variables', 'drivetrain'],
    description:
      'A variable remembers how long the side is. It grows at each corner, and the console shows it.',
    watch: [side],
    blocks: program(
      [side],
      [
        started,
        note('Change the 30. What happens?'),
        pello('console_set_print_precision', { PRECISION: '0' }),
        pello('variables_set_variable', { VARIABLE: side }, { VALUE: anyValue(40) }),
        repeat(
          6,
          print(pello('variables_variable', { VARIABLE: side })),
          drive(pello('variables_variable', { VARIABLE: side })),
          turn('left', 90),
          pello('variables_change_variable', { VARIABLE: side }, { VALUE: number(30) }),
        ),
      ],
    ),
    python: `def main():
    side = 40
    for corner in range(6):
        print(side)
        drivetrain.drive_for(FORWARD, side, MM)
        drivetrain.turn_for(LEFT, 90)
        side = side + 30`,
  },
  {
    name: 'The arm moves a disk',
    picture: 'arm',
    build: 'arm',
    categories: ['arm', 'magnet'],
    description: 'Start with the magnet on a disk. The Robot Arm lifts it, swings round and puts it down.',
    blocks: program(
      [],
      [
        ...[
          started,
          note('Change the 90. What happens?'),
          magnet('boost'),
          spinTo('arm', 120),
          spinTo('base', 90),
          spinTo('arm', 0),
        ],
        ...[magnet('drop'), spinTo('arm', 120), spinTo('base', 0), spinTo('arm', 0)],
      ],
    ),
    python: `def swing_to(position):
    arm.spin_to_position(120)
    base.spin_to_position(position)
    arm.spin_to_position(0)


def main():
    magnet.energize(BOOST)
    swing_to(90)
    magnet.energize(DROP)
    swing_to(0)`,
  },
];

/** What the generated region of a Python project holds above its devices. */
const header = `#region Pelmora Generated Robot Configuration
import math
import random
from pello import *


# Timer initialization
timer = Timer()

# Console initialization
console = Console()

# Inertial initialization
inertial = Inertial()
`;
/**
 * Repeats the title from the first line of `header`, so the two have to be changed together. The
 * device declarations stand between them.
 */
const end = '#endregion Pelmora Generated Robot Configuration';

/**
 * Gives the same examples in the same order as two lists, one of block projects and one of Python
 * projects.
 */
export function pelloExamples() {
  // `content` receives the example and the declarations of its build, and returns the part of the
  // file that differs between the two modes.
  const as = (content) =>
    examples.map(({ build = 'trundle', ...example }) => {
      // `build` is taken out of the example by the destructuring above, so it doesn't reach the
      // result. A name that `builds` lacks throws here.
      const { device, declarations } = builds[build];
      // The spread copies only the top level, so the `port` array and the `setting` object are
      // shared by all examples of one build.
      const rerozIonfig = [{ ...device, customName: false, deviceType: device.name, deviceClass: build }];
      // `picture` comes after the spread so that it replaces the short name: `square` becomes
      // `pello-square`, a key of `pelloPictures`. The `blocks`, `python` and `watch` of the
      // example stay on the entry beside `file`.
      return {
        ...example,
        picture: `pello-${example.picture}`,
        file: { rerozIonfig, ...content(example, declarations) },
      };
    });
  // `header` ends in a line break, so joining with another leaves one blank line before the
  // declarations. The empty strings give two blank lines around the program and a line break at
  // the end.
  return {
    blocks: as(({ blocks, watch = [] }) => ({
      mode: 'Blocks',
      workspace: blocks,
      monitorList: { sensorList: [], variableList: watch.map(({ shown }) => shown), complexVarList: [] },
    })),
    python: as(({ python }, declarations) => ({
      mode: 'Text',
      textLanguage: 'python',
      textContent: [header, ...declarations, end, '', '', python, '', '', 'start_thread(main)', ''].join(
        '\n',
      ),
    })),
  };
}
