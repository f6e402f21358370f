/** The example projects of Kelda, Torra and Mibo: the same lessons on a robot with two wheels, a claw and a bumper. */
import {
  anyValue,
  block,
  controlBlocks,
  myBlock,
  noteWriter,
  number,
  printer,
  program,
  translated,
  translatedVariable,
} from './blocks.mjs';
import {
  amber,
  blue,
  box,
  disc,
  framed,
  green,
  ink,
  line,
  paper,
  red,
  wheeledRobot as robot,
  trail,
  words,
} from './pictures.mjs';

/**
 * Compared with the type of a device, not with its name, so Kelda's `Controller1` counts as well.
 */
const lockedNames = ['Drivetrain', 'Controller'];

/**
 * `port` is a list even for a single port, and the controller gives an empty one. Only devices
 * whose type is not locked are marked as having a name of their own.
 */
const device = (deviceType, deviceClass, name, port, setting = {}) => ({
  port,
  name,
  customName: !lockedNames.includes(deviceType),
  deviceType,
  deviceClass,
  setting,
  triportSourcePort: 22,
});

/** Wheel travel, track width and wheelbase in millimetres, and the bumper's port. */
const builds = { kelda: [319.19, 295, 130, 1], torra: [259.34, 230, 110, 1], mibo: [200, 173, 76, 8] };

/**
 * What the devices are called. These names stand in programs, which know only the letters A to Z: languages with other letters
 * keep the English ones.
 */
const called = Object.fromEntries(
  ['claw', 'front', 'ahead', 'eye'].map((name) => [name, translated(`device.name.${name}`)]),
);

/** The buttons that close and open the claw. */
const clawButtons = {
  kelda: ['ButtonR1', 'ButtonR2'],
  torra: ['ButtonR1', 'ButtonR2'],
  mibo: ['ButtonRUp', 'ButtonRDown'],
};

/**
 * Builds the whole set for one robot, new on each call. A lesson lists the keys it needs, and
 * `exampleOf` takes just those.
 */
function devicesOf(name) {
  // The settings hold their measures as text, so all four become strings: Kelda's wheel travel is
  // '319.19'. The bumper's port is turned back into a number where it is used.
  const [wheelSize, width, wheelbase, bumperPort] = builds[name].map(String);
  // Spread into the wheels and the claw. For the other two robots it adds no key, rather than one
  // with an undefined value.
  const gear = name === 'kelda' ? { gear: 'ratio18_1' } : {};
  const units = { unit: 'mm', wheelbaseUnit: 'mm', gearRatio: '1:1', reversed: 'false', ...gear };
  // Forward closes and reverse opens. `claw('fwd')` in the lessons and their Python and C++ texts
  // rely on this, so the two labels cannot be swapped alone.
  const claw = { reversed: 'false', fwd: translated('claw.close'), rev: translated('claw.open'), ...gear };
  /** The left stick drives. */
  const handheld = (setting = {}) =>
    device('Controller', 'controller', name === 'kelda' ? 'Controller1' : 'Controller', [], {
      drive: 'arcadel',
      ...setting,
    });
  // These keys are the words in the `devices` lists of the lessons. With `controller`, only the
  // stick is set up and the lesson's own scripts move the claw; `controllerWithClaw` also names
  // the claw in its settings, so the match template needs no script for it.
  return {
    wheels: device('Drivetrain', 'smartdrive', 'Drivetrain', [1, 6, 0], {
      type: '2-motor',
      gyroType: 'none',
      wheelSize,
      width,
      wheelbase,
      ...units,
    }),
    claw: device('Motor', 'motor', called.claw, [4], claw),
    bumper: device('Bumper', 'bumper', called.front, [Number(bumperPort)]),
    distance: device('Distance', 'distance', called.ahead, [2]),
    eye: device('Optical', 'optical', called.eye, [5]),
    controller: handheld(),
    controllerWithClaw: handheld({ left: called.claw }),
  };
}

/**
 * A lesson appears in a kind's list when it has that kind's key, `blocks`, `python` or `cpp`. The
 * texts are lists of lines, which `contents` joins. They repeat the distances and angles of the
 * blocks, so a change to one has to be made in the others.
 */
function lessons(name) {
  // Unlike its namesake in cameraRobots.mjs, this one wraps nothing: the values must already have
  // gone through `number` or `anyValue`, or be left out.
  const of = (type, fields = {}, values = {}, slots = {}) =>
    block(`${name}_${type}`, { fields, values, slots });
  const started = of('events_when_started');
  // `mm` is usually a plain number, but in the triangle lesson it is the input of the block being
  // defined.
  const drive = (DIRECTION, mm) =>
    of('drivetrain_drive_for', { DIRECTION, UNITS: 'mm' }, { AMOUNT: number(mm) });
  const turn = (degrees, TURNDIRECTION = 'right') =>
    of('drivetrain_turn_for', { TURNDIRECTION }, { AMOUNT: number(degrees) });
  // Closing and opening are both a spin of 90 degrees, so one undoes the other. The claw is not
  // measured first: a lesson that starts with `fwd` counts on an open claw.
  const claw = (DIRECTION) =>
    of('motion_spin_for', { MOTOR: called.claw, DIRECTION, UNITS: 'deg' }, { AMOUNT: number(90) });
  const { repeat, waitUntil, ifElse } = controlBlocks(name);
  // The lessons place their notes by hand, next to the block that the words are about.
  const note = noteWriter(`${name}_other_comment`);
  const print = printer(`${name}_screen_print`);
  // Adds `by` to the variable. The variable itself is handed over, not its name, and `program`
  // must get the same one in its first list, as the counting lesson does with `presses`.
  const change = (VARIABLE, by) => of('variables_change_variable', { VARIABLE }, { VALUE: number(by) });
  const get = (VARIABLE) => of('variables_variable', { VARIABLE });
  const presses = translatedVariable('presses');
  // Gives three things: `definition` heads the script that teaches the block, `input` stands for
  // the size inside it, and `call` runs it with a size. The Python and C++ texts write the same
  // function out by hand.
  const triangle = myBlock('triangle', 'size', translated);
  // The order of the pair matters: the closing button comes first.
  const [close, open] = clawButtons[name];
  // Only Kelda's block says which controller is meant, and that name has to equal the one
  // `devicesOf` gives the device. For the others the spread of `false` adds no field.
  const onButton = (BUTTON) =>
    of('events_when_controller_button', {
      ...(name === 'kelda' && { CONTROLLER: 'Controller1' }),
      BUTTON,
      EVENTTYPE: 'pressed',
    });
  // True below 200 millimetres. The text versions of the lesson use the opposite test, waiting
  // while the distance is more than 200.
  const isNear = of(
    'operator_comparison',
    { COMPARISON: '<' },
    {
      NUM1: anyValue(of('sensing_distance_object_distance', { DISTANCE: called.ahead, UNITS: 'mm' })),
      NUM2: anyValue(200),
    },
  );
  /** Turns, lets the ball go and turns back. */
  const put = (side, back) => [turn(90, side), claw('rev'), turn(90, back)];
  // Stands apart because only Kelda's list takes it in. The empty `python` and `cpp` lists are
  // there on purpose: an empty list still counts as true, so the lesson appears in both text
  // languages, where `template` picks a ready project and no lines are added.
  const competition = {
    name: 'Ready for a match',
    description:
      'A claw robot with one part for driving by itself and one for the driver. Fill in your own plan.',
    picture: 'match',
    categories: ['templates', 'events'],
    devices: ['wheels', 'claw', 'controllerWithClaw'],
    // Without a match only the driver's part runs, and nothing there moves by itself.
    blocks: program(
      [],
      [started],
      [
        of('events_when_autonomous'),
        note('No match yet? Put this under “when started”.'),
        note('Change the distance.'),
        drive('fwd', 300),
      ],
      [of('events_when_driver')],
    ),
    template: 'competition',
    python: [],
    cpp: [],
  };
  // `place` is set by hand here, not by position, so lessons can be moved freely. Device names in
  // the texts come from `called`, so that a program and its devices agree in each language. A turn
  // is the outer angle of the shape: 4 times 90 for the square, 3 times 120 for the triangle.
  return [
    {
      name: 'Claw robot',
      description: 'The wheels, the claw and the bumper are set up. The program is yours to write.',
      picture: 'template',
      categories: ['templates'],
      devices: ['wheels', 'claw', 'bumper'],
      blocks: program([], [started, note('Change the distance.'), drive('fwd', 200)]),
      python: ['drivetrain.drive_for(FORWARD, 200, MM)'],
      cpp: ['Drivetrain.driveFor(forward, 200, mm);'],
    },
    ...(name === 'kelda' ? [competition] : []),
    {
      name: 'Round the square',
      place: 1,
      description: 'One side and one corner, four times. What would make a triangle?',
      picture: 'square',
      categories: ['control', 'drivetrain'],
      devices: ['wheels'],
      blocks: program([], [started, note('Change the distance.'), repeat(4, drive('fwd', 300), turn(90))]),
      python: [
        'for side in range(4):',
        '    drivetrain.drive_for(FORWARD, 300, MM)',
        '    drivetrain.turn_for(RIGHT, 90, DEGREES)',
      ],
      cpp: [
        'for (int side = 0; side < 4; side++) {',
        '  Drivetrain.driveFor(forward, 300, mm);',
        '  Drivetrain.turnFor(right, 90, degrees);',
        '}',
      ],
    },
    {
      name: 'Drive with the controller',
      place: 3,
      description: 'The left stick drives. Two buttons under your right hand close and open the claw.',
      picture: 'drive',
      categories: ['events', 'motion'],
      devices: ['wheels', 'claw', 'controller'],
      blocks: program(
        [],
        [started, print(translated('Drive with the left stick'))],
        [onButton(close), note('Change the button.'), claw('fwd')],
        [onButton(open), claw('rev')],
      ),
    },
    {
      name: 'Stop before the wall',
      description: 'The distance sensor looks ahead, and the robot stops before it touches anything.',
      picture: 'distance',
      categories: ['sensing', 'control', 'drivetrain'],
      devices: ['wheels', 'distance'],
      blocks: program(
        [],
        [
          started,
          note('Change the 200. What happens?'),
          of('drivetrain_drive', { DIRECTION: 'fwd' }),
          waitUntil(isNear),
          of('motion_stop_driving'),
        ],
      ),
      python: [
        'drivetrain.drive(FORWARD)',
        `while ${called.ahead}.object_distance(MM) > 200:`,
        '    wait(20, MSEC)',
        'drivetrain.stop()',
      ],
      cpp: [
        'Drivetrain.drive(forward);',
        `while (${called.ahead}.objectDistance(mm) > 200) {`,
        '  wait(20, msec);',
        '}',
        'Drivetrain.stop();',
      ],
    },
    {
      name: 'Sort by colour',
      description:
        'Hold a ball in the open claw. The robot looks at it, and puts red ones to the left and others to the right.',
      picture: 'sort',
      categories: ['sensing', 'control', 'motion'],
      devices: ['wheels', 'claw', 'eye'],
      blocks: program(
        [],
        [
          started,
          note('Change red to another colour.'),
          repeat(
            3,
            waitUntil(of('sensing_optical_found_object', { OPTICAL: called.eye })),
            claw('fwd'),
            ifElse(
              of('sensing_optical_detect', { OPTICAL: called.eye, COLORS: 'red' }),
              put('left', 'right'),
              put('right', 'left'),
            ),
          ),
        ],
      ),
    },
    {
      name: 'Fetch with the claw',
      place: 2,
      description: 'The claw closes round a ball, and the robot brings it back. Begin with the claw open.',
      picture: 'claw',
      categories: ['drivetrain', 'motion'],
      devices: ['wheels', 'claw'],
      blocks: program(
        [],
        [
          started,
          note('Change both distances.'),
          drive('fwd', 300),
          claw('fwd'),
          drive('rev', 300),
          claw('rev'),
        ],
      ),
      python: [
        'drivetrain.drive_for(FORWARD, 300, MM)',
        `${called.claw}.spin_for(FORWARD, 90, DEGREES)`,
        'drivetrain.drive_for(REVERSE, 300, MM)',
        `${called.claw}.spin_for(REVERSE, 90, DEGREES)`,
      ],
      cpp: [
        'Drivetrain.driveFor(forward, 300, mm);',
        `${called.claw}.spinFor(forward, 90, degrees);`,
        'Drivetrain.driveFor(reverse, 300, mm);',
        `${called.claw}.spinFor(reverse, 90, degrees);`,
      ],
    },
    {
      name: 'Touch the wall',
      description: 'The robot drives until its bumper is pressed, then backs away.',
      picture: 'wall',
      categories: ['sensing', 'control', 'drivetrain'],
      devices: ['wheels', 'bumper'],
      blocks: program(
        [],
        [
          started,
          note('Change the distance.'),
          of('drivetrain_drive', { DIRECTION: 'fwd' }),
          waitUntil(of('sensing_pressing_bumper', { BUMPER: called.front })),
          drive('rev', 100),
        ],
      ),
      python: [
        'drivetrain.drive(FORWARD)',
        `while not ${called.front}.pressing():`,
        '    wait(20, MSEC)',
        'drivetrain.drive_for(REVERSE, 100, MM)',
      ],
      cpp: [
        'Drivetrain.drive(forward);',
        `while (!${called.front}.pressing()) {`,
        '  wait(20, msec);',
        '}',
        'Drivetrain.driveFor(reverse, 100, mm);',
      ],
    },
    {
      name: 'Count the presses',
      description: 'Each press on the bumper counts one more, and the brain shows the number.',
      picture: 'count',
      categories: ['events', 'variables', 'looks'],
      devices: ['bumper'],
      blocks: program(
        [presses],
        [started, print(translated('Press the bumper'))],
        [
          of('events_when_bumper', { BUMPER: called.front, EVENTTYPE: 'pressed' }),
          note('Change the 1 to 10. What happens?'),
          change(presses, 1),
          print(get(presses)),
        ],
      ),
    },
    {
      name: 'Two triangles',
      description: 'Teach the robot a triangle once, then use it in two sizes.',
      picture: 'triangles',
      categories: ['myblocks', 'drivetrain'],
      devices: ['wheels'],
      blocks: program(
        [],
        [started, triangle.call(200), triangle.call(400)],
        [
          triangle.definition,
          note('Change the 400. What happens?'),
          repeat(3, drive('fwd', triangle.input), turn(120)),
        ],
      ),
      python: [
        'def triangle(size):',
        '    for side in range(3):',
        '        drivetrain.drive_for(FORWARD, size, MM)',
        '        drivetrain.turn_for(RIGHT, 120, DEGREES)',
        '',
        '',
        'triangle(200)',
        'triangle(400)',
      ],
      cppFunction: [
        'void triangle(double size) {',
        '  for (int side = 0; side < 3; side++) {',
        '    Drivetrain.driveFor(forward, size, mm);',
        '    Drivetrain.turnFor(right, 120, degrees);',
        '  }',
        '}',
      ],
      cpp: ['triangle(200);', 'triangle(400);'],
    },
  ];
}

/** `standard` answers the line's default project of a kind: a text example is written into that. */
export function controllerExamples(name, standard) {
  // Each function gets the default text and the lesson, and answers the part of the file that
  // differs. Python lines go after the default text, with one line end at the close. C++ lines go
  // where the default has a line of two spaces before a closing brace, each indented by two; with
  // no lines, that place is written back as it was. A `cppFunction` goes above `int main()`, with
  // an empty line between.
  const contents = {
    blocks: (_, { blocks }) => ({ workspace: blocks }),
    python: (source, { python }) => ({ textContent: `${[source.trimEnd(), ...python].join('\n')}\n` }),
    cpp: (source, { cpp, cppFunction }) => ({
      textContent: source
        .replace('  \n}', `${(cpp.length > 0 ? cpp : ['']).map((each) => `  ${each}\n`).join('')}}`)
        .replace('int main()', [...(cppFunction ? [...cppFunction, ''] : []), 'int main()'].join('\n')),
    }),
  };
  // Makes one entry of the list: the lesson with a file in the wanted kind. `kind` is `blocks`,
  // `python` or `cpp`, and is also the key into `contents`.
  function exampleOf(lesson, kind) {
    const isText = kind !== 'blocks';
    // Only text kinds have a template: the match gives `cpp_competition`, while its blocks start
    // from plain `blocks` and bring their own scripts.
    const empty = standard(isText && lesson.template ? `${kind}_${lesson.template}` : kind);
    const devices = devicesOf(name);
    // The order of the spreads decides. The lesson comes first, so that its short picture and
    // category names are replaced: `square` becomes `brain-square`, and `myblocks` becomes
    // `functions` in text. In the file, the default project comes first, then the lesson's devices
    // in the order it lists them, then its program.
    return {
      ...lesson,
      picture: `brain-${lesson.picture}`,
      categories: lesson.categories.map((each) => (isText && each === 'myblocks' ? 'functions' : each)),
      // Both generations of Mibo run blocks and C++.
      hasGenerations: name === 'mibo' && kind !== 'python',
      file: {
        ...empty,
        rerozIonfig: lesson.devices.map((each) => devices[each]),
        ...contents[kind](empty.textContent, lesson),
      },
    };
  }
  // Calls `lessons` again for each kind, so the lists share no lesson objects. The filter drops
  // lessons without the kind, such as the sorting one in Python, but keeps an empty list.
  const listOf = (kind) =>
    lessons(name)
      .filter((lesson) => lesson[kind])
      .map((lesson) => exampleOf(lesson, kind));
  return { blocks: listOf('blocks'), python: listOf('python'), cpp: listOf('cpp') };
}

/**
 * Drawn round the robot's centre and handed to `robot` as its last argument. The far edge is 38
 * units out; in `brain-wall` the wall starts 39 units from the robot's x.
 */
const bumper = box(-16, -38, 32, 10, 4, red);

/**
 * Two mirrored arms, which begin 28 units out and reach 86. Things to be gripped or avoided in the
 * pictures need that much room.
 */
const openClaw = line('M-10 -28L-28 -56L-22 -86M10 -28L28 -56L22 -86', ink, 7);

/**
 * The keys are `brain-` and the `picture` of a lesson, as `exampleOf` puts them together, so a new
 * lesson needs an entry here. All three robots share these pictures. As in the other lists, later
 * shapes cover earlier ones, which is why the trails come before the robot.
 */
export const controllerPictures = framed({
  'brain-template': ['drivetrain', robot(130, 100, 90, openClaw)],
  'brain-match': [
    'events',
    line('M232 160V40', ink, 5),
    `<path d="M232 40L286 60L232 80Z" fill="${red}"/>`,
    robot(90, 110, 90, openClaw),
  ],
  'brain-triangles': [
    'myblocks',
    trail('M110 165V30L230 98Z'),
    trail('M110 165V95L172 130', green),
    robot(62, 135),
  ],
  'brain-square': [
    'drivetrain',
    trail('M110 45H220V155H110Z'),
    line('M158 35L170 45L158 55M172 145L160 155L172 165', blue, 5),
    robot(110, 104),
  ],
  'brain-claw': ['looks', disc(205, 100, 17, amber), robot(130, 100, 90, openClaw)],
  'brain-wall': ['sensing', box(232, 24, 18, 152, 4, ink), trail('M50 100H150'), robot(193, 100, 90, bumper)],
  'brain-drive': [
    'events',
    `<rect x="190" y="62" width="96" height="76" rx="30" fill="${paper}" stroke="${ink}" stroke-width="4"/>`,
    disc(218, 100, 13, blue) + disc(262, 88, 7, red) + disc(262, 112, 7, amber),
    robot(64, 100, 90, openClaw),
  ],
  'brain-distance': [
    'sensing',
    box(262, 24, 18, 152, 4, ink),
    line('M168 100H250M178 90L168 100L178 110M240 90L250 100L240 110', red, 4),
    robot(110, 100, 90),
  ],
  'brain-sort': [
    'looks',
    disc(70, 100, 17, red),
    disc(250, 100, 17, blue),
    robot(160, 122, 0, openClaw),
    disc(160, 44, 15, red),
  ],
  'brain-count': ['events', robot(100, 108, 0, bumper), words(215, 114, '1 2 3', 40)],
});
