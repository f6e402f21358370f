/** The example projects of Kelda, Torra and Mibo: the same lessons on a robot with two wheels, a claw and a bumper. */
import { block, controlBlocks, myBlock, number, only, printer, program, variable } from './blocks.mjs';
import { amber, blue, box, disc, framed, green, ink, line, paper, red, trail, words } from './pictures.mjs';

const device = (deviceType, deviceClass, name, port, setting = {}) => ({
  port,
  name,
  customName: deviceType !== 'Drivetrain',
  deviceType,
  deviceClass,
  setting,
  triportSourcePort: 22,
});

/** Wheel travel, track width and wheelbase in millimetres, and the bumper's port. */
const builds = { kelda: [319.19, 295, 130, 1], torra: [259.34, 230, 110, 1], mibo: [200, 173, 76, 8] };

/** The second generation of Mibo has a sensor in its brain that knows the heading. All others need one on a port. */
const gyroOf = (name, generation) => {
  if (name !== 'mibo') return ['inertial', 3];
  return generation === 'First' ? ['smart', 3] : ['integrated', 0];
};

function devicesOf(name, generation) {
  const [wheelSize, width, wheelbase, bumperPort] = builds[name].map(String);
  const gear = name === 'kelda' ? { gear: 'ratio18_1' } : {};
  const units = { unit: 'mm', wheelbaseUnit: 'mm', gearRatio: '1:1', reversed: 'false', ...gear };
  const wheels = (gyroType, gyroPort) =>
    device('Drivetrain', 'smartdrive', 'Drivetrain', [1, 6, gyroPort], {
      type: '2-motor',
      gyroType,
      wheelSize,
      width,
      wheelbase,
      ...units,
    });
  return {
    wheels: wheels('none', 0),
    wheelsWithGyro: wheels(...gyroOf(name, generation)),
    claw: device('Motor', 'motor', 'claw', [4], { reversed: 'false', fwd: 'close', rev: 'open', ...gear }),
    bumper: device('Bumper', 'bumper', 'front', [Number(bumperPort)]),
  };
}

/** These blocks are too wide for two scripts side by side. */
const underEachOther = (workspace) => workspace.replace('x="420" y="40"', 'x="40" y="240"');

function lessons(name) {
  const of = (type, fields = {}, values = {}, slots = {}) =>
    block(`${name}_${type}`, { fields, values, slots });
  const started = of('events_when_started');
  const drive = (DIRECTION, mm) =>
    of('drivetrain_drive_for', { DIRECTION, UNITS: 'mm' }, { AMOUNT: number(mm) });
  const turn = (degrees) =>
    of('drivetrain_turn_for', { TURNDIRECTION: 'right' }, { AMOUNT: number(degrees) });
  const claw = (DIRECTION) =>
    of('motion_spin_for', { MOTOR: 'claw', DIRECTION, UNITS: 'deg' }, { AMOUNT: number(90) });
  const { repeat } = controlBlocks(name);
  const print = printer(`${name}_screen_print`);
  const change = (VARIABLE, by) => of('variables_change_variable', { VARIABLE }, { VALUE: number(by) });
  const get = (VARIABLE) => of('variables_variable', { VARIABLE });
  const [side, presses] = [variable('side'), variable('presses')];
  const face = (heading) => of('drivetrain_turn_to_heading', {}, { HEADING: number(heading) });
  const triangle = myBlock('triangle', 'size');
  const competition = {
    name: 'Ready for a match',
    description:
      'A claw robot with one part for driving by itself and one for the driver. Fill in your own plan.',
    picture: 'match',
    categories: ['templates', 'events'],
    devices: ['wheels', 'claw'],
    blocks: underEachOther(
      program([], [of('events_when_autonomous'), drive('fwd', 300)], [of('events_when_driver')]),
    ),
    template: 'competition',
    python: [],
    cpp: [],
  };
  return [
    {
      name: 'Claw robot',
      description: 'The wheels, the claw and the bumper are set up. The program is yours to write.',
      picture: 'template',
      categories: ['templates'],
      devices: ['wheels', 'claw', 'bumper'],
      blocks: program([], [started, drive('fwd', 200)]),
      python: ['drivetrain.drive_for(FORWARD, 200, MM)'],
      cpp: ['Drivetrain.driveFor(forward, 200, mm);'],
    },
    ...(name === 'kelda' ? [competition] : []),
    {
      name: 'There and back',
      description: 'The robot drives out, turns round and comes home. Check its ports under “Devices” first.',
      picture: 'back',
      categories: ['drivetrain'],
      devices: ['wheels'],
      blocks: program([], [started, drive('fwd', 400), turn(180), drive('fwd', 400)]),
    },
    {
      name: 'Round the square',
      description: 'One side and one corner, four times. What would make a triangle?',
      picture: 'square',
      categories: ['control', 'drivetrain'],
      devices: ['wheels'],
      blocks: program([], [started, repeat(4, drive('fwd', 300), turn(90))]),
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
      name: 'Fetch with the claw',
      description: 'The claw closes round a ball, and the robot brings it back. Begin with the claw open.',
      picture: 'claw',
      categories: ['drivetrain', 'motion'],
      devices: ['wheels', 'claw'],
      blocks: program([], [started, drive('fwd', 300), claw('fwd'), drive('rev', 300), claw('rev')]),
      python: [
        'drivetrain.drive_for(FORWARD, 300, MM)',
        'claw.spin_for(FORWARD, 90, DEGREES)',
        'drivetrain.drive_for(REVERSE, 300, MM)',
        'claw.spin_for(REVERSE, 90, DEGREES)',
      ],
      cpp: [
        'Drivetrain.driveFor(forward, 300, mm);',
        'claw.spinFor(forward, 90, degrees);',
        'Drivetrain.driveFor(reverse, 300, mm);',
        'claw.spinFor(reverse, 90, degrees);',
      ],
    },
    {
      name: 'Stop at the wall',
      description: 'The robot drives until its bumper is pressed, then backs away.',
      picture: 'wall',
      categories: ['sensing', 'control', 'drivetrain'],
      devices: ['wheels', 'bumper'],
      blocks: program(
        [],
        [
          started,
          of('drivetrain_drive', { DIRECTION: 'fwd' }),
          of(
            'control_wait_until',
            {},
            { CONDITION: only(of('sensing_pressing_bumper', { BUMPER: 'front' })) },
          ),
          drive('rev', 100),
        ],
      ),
      python: [
        'drivetrain.drive(FORWARD)',
        'while not front.pressing():',
        '    wait(20, MSEC)',
        'drivetrain.drive_for(REVERSE, 100, MM)',
      ],
      cpp: [
        'Drivetrain.drive(forward);',
        'while (!front.pressing()) {',
        '  wait(20, msec);',
        '}',
        'Drivetrain.driveFor(reverse, 100, mm);',
      ],
    },
    {
      name: 'A growing spiral',
      description: 'A variable makes each side a little longer than the one before.',
      picture: 'spiral',
      categories: ['variables', 'control', 'drivetrain'],
      devices: ['wheels'],
      blocks: program([side], [started, repeat(8, change(side, 50), drive('fwd', get(side)), turn(90))]),
    },
    {
      name: 'Count the presses',
      description: 'Each press on the bumper counts one more, and the brain shows the number.',
      picture: 'count',
      categories: ['events', 'variables', 'looks'],
      devices: ['bumper'],
      blocks: underEachOther(
        program(
          [presses],
          [started, print('Press the bumper')],
          [
            of('events_when_bumper', { BUMPER: 'front', EVENTTYPE: 'pressed' }),
            change(presses, 1),
            print(get(presses)),
          ],
        ),
      ),
    },
    {
      name: 'Like a compass',
      description:
        'A sensor knows which way the robot looks. The robot faces right, back, left and ahead again.',
      picture: 'compass',
      categories: ['sensing', 'drivetrain'],
      devices: ['wheelsWithGyro'],
      blocks: program([], [started, ...[90, 180, 270, 0].map(face)]),
    },
    {
      name: 'Two triangles',
      description: 'Teach the robot a triangle once, then use it in two sizes.',
      picture: 'triangles',
      categories: ['myblocks', 'drivetrain'],
      devices: ['wheels'],
      blocks: underEachOther(
        program(
          [],
          [started, triangle.call(200), triangle.call(400)],
          [triangle.definition, repeat(3, drive('fwd', triangle.input), turn(120))],
        ),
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
  const contents = {
    blocks: (_, { blocks }) => ({ workspace: blocks }),
    python: (source, { python }) => ({ textContent: `${[source.trimEnd(), ...python].join('\n')}\n` }),
    cpp: (source, { cpp, cppFunction }) => ({
      textContent: source
        .replace('  \n}', `${(cpp.length > 0 ? cpp : ['']).map((each) => `  ${each}\n`).join('')}}`)
        .replace('int main()', [...(cppFunction ? [...cppFunction, ''] : []), 'int main()'].join('\n')),
    }),
  };
  function exampleOf(lesson, kind) {
    const isText = kind !== 'blocks';
    const empty = standard(isText && lesson.template ? `${kind}_${lesson.template}` : kind);
    const robot = (generation) => ({
      rerozIonfig: lesson.devices.map((each) => devicesOf(name, generation)[each]),
    });
    return {
      ...lesson,
      picture: `brain-${lesson.picture}`,
      categories: lesson.categories.map((each) => (isText && each === 'myblocks' ? 'functions' : each)),
      // Both generations of Mibo run blocks and C++.
      generations: name === 'mibo' && kind !== 'python' && { First: robot('First'), Second: robot('Second') },
      file: { ...empty, ...robot('Second'), ...contents[kind](empty.textContent, lesson) },
    };
  }
  const listOf = (kind) =>
    lessons(name)
      .filter((lesson) => lesson[kind])
      .map((lesson) => exampleOf(lesson, kind));
  return { blocks: listOf('blocks'), python: listOf('python'), cpp: listOf('cpp') };
}

/** From above; it looks up at 0 degrees. */
const robot = (x, y, turn = 0, front = '') =>
  `<g transform="translate(${x} ${y}) rotate(${turn})">${front}${box(-36, -20, 12, 42, 5, ink)}${box(24, -20, 12, 42, 5, ink)}
<rect x="-25" y="-28" width="50" height="56" rx="6" fill="${paper}" stroke="${ink}" stroke-width="4"/>${box(-15, -16, 30, 22, 4, blue)}${disc(0, 17, 4, green)}</g>`;
const bumper = box(-16, -38, 32, 10, 4, red);

const openClaw = line('M-10 -28L-28 -56L-22 -86M10 -28L28 -56L22 -86', ink, 7);

export const controllerPictures = framed({
  'brain-template': ['drivetrain', robot(130, 100, 90, openClaw)],
  'brain-match': [
    'events',
    line('M232 160V40', ink, 5),
    `<path d="M232 40L286 60L232 80Z" fill="${red}"/>`,
    robot(90, 110, 90, openClaw),
  ],
  'brain-compass': [
    'sensing',
    line('M160 52V22M150 32L160 22L170 32M160 148V178M150 168L160 178L170 168', blue, 5),
    line('M214 100H244M234 90L244 100L234 110M106 100H76M86 90L76 100L86 110', blue, 5),
    robot(160, 100),
  ],
  'brain-triangles': [
    'myblocks',
    trail('M110 165V30L230 98Z'),
    trail('M110 165V95L172 130', green),
    robot(62, 135),
  ],
  'brain-back': [
    'drivetrain',
    trail('M120 80H240Q270 100 240 120H120'),
    line('M134 110L122 120L134 130', blue, 5),
    robot(70, 100, 90),
  ],
  'brain-square': [
    'drivetrain',
    trail('M110 45H220V155H110Z'),
    line('M158 35L170 45L158 55M172 145L160 155L172 165', blue, 5),
    robot(110, 104),
  ],
  'brain-claw': ['looks', disc(205, 100, 17, amber), robot(130, 100, 90, openClaw)],
  'brain-wall': ['sensing', box(232, 24, 18, 152, 4, ink), trail('M50 100H150'), robot(193, 100, 90, bumper)],
  'brain-spiral': ['variables', trail('M160 100V80H190V120H130V55H220V150H100V70'), robot(100, 52)],
  'brain-count': ['events', robot(100, 108, 0, bumper), words(215, 114, '1 2 3', 40)],
});
