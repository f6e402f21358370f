/** The example projects of the workcell's arm, and their pictures. */
import {
  anyValue,
  block,
  controlBlocks,
  noteWriter,
  number,
  only,
  printer,
  program,
  translatedVariable,
} from './blocks.mjs';
import { amber, blue, box, disc, framed, green, ink, line, paper, red, trail, words } from './pictures.mjs';

/**
 * Slots come last and hold the blocks inside another block. The while loop is the one that needs
 * them here, and passes an empty object for its fields to get that far.
 */
const torra = (type, fields = {}, values = {}, slots = {}) =>
  block(`torra_${type}`, { fields, values, slots });
/**
 * Adds the field that says which arm is meant, so callers leave it out. Their own fields are
 * spread after it and would win over it. There is no way to pass slots here.
 */
const arm = (type, fields = {}, values = {}) =>
  block(`wendal_${type}`, { fields: { ARM: 'arm', ...fields }, values });
/**
 * Takes the block's type first and gives back a function of x, y and z, as the three blocks made
 * with it share their inputs and their unit. A coordinate may also be a block, as the height of
 * the stack is.
 */
const placed = (type) => (x, y, z) =>
  arm(type, { UNITS: 'mm' }, { X: number(x), Y: number(y), Z: number(z) });

const started = torra('events_when_started');
/**
 * Goes to a place counted from the arm's origin, wherever the arm is now. Pick and place goes to a
 * height of 60 this way, then down by 50 to 10, where it switches the magnet, and up to 60 again.
 */
const moveTo = placed('arm_move_to_position');
/**
 * Moves on from where the arm is, so a mistake in one step shifts those after it. The sides of the
 * pen's square, 60, 60, -60 and -60, add up to nothing, which closes the figure at its first
 * corner.
 */
const moveBy = placed('arm_move_for');
/**
 * Asks about a move without making it. The loop must ask for the same step that it then takes, or
 * the answer says nothing about the move; hence its note speaks of both 20s.
 */
const canMoveBy = placed('sensing_arm_reach_inc');
/**
 * Engaging lifts a disk and releasing lays it down, so it belongs between the way down and the way
 * up.
 */
const magnet = (isOn) => arm('arm_set_magnet', { SET_MAGNET: isOn ? 'ENGAGED' : 'RELEASED' });
/**
 * The parameters bear the names of the block's fields, so that they can be put in as they are. A
 * colour is given even with the pattern 'off', because the pattern is set for that colour.
 */
const light = (SET_COLOR, SET_LIGHT_PATTERN) =>
  block('wendal_looks_signalTower_set_light', {
    fields: { TOWER: 'signal_tower', SET_COLOR, SET_LIGHT_PATTERN },
  });
const { repeat } = controlBlocks('torra');
const print = printer('wendal_console_print');
/**
 * The blocks of these examples come from several families: loops and variables begin with torra,
 * the arm and console with wendal, and notes with sarvik. The prefix is part of a block's type and
 * cannot be swapped.
 */
const note = noteWriter('sarvik_other_comment');

/**
 * The whole value goes into the blocks and into program(), but the monitor's list takes only its
 * shown part.
 */
const height = translatedVariable('height');
/**
 * As the height of moveTo, this is read anew in each round: the disks are laid down at 10, 20 and
 * 30. The variable grows by 10 only after the magnet has let go, and the arm crosses over at 80,
 * above the stack.
 */
const getHeight = torra('variables_variable', { VARIABLE: height });

/**
 * Each example has blocks; python is optional, and one without it is left out of the Python list.
 * The two are written separately, so a changed number, and a note that mentions it, must be
 * changed in both by hand.
 */
const examples = [
  {
    name: 'First moves',
    place: 1,
    description: 'The arm visits three places and comes back. Change the numbers and watch where it goes.',
    picture: 'moves',
    categories: ['arm'],
    blocks: program(
      [],
      [
        started,
        note('Change one number.'),
        moveTo(200, 0, 100),
        moveTo(150, 120, 60),
        moveTo(150, -120, 160),
        moveTo(120, 0, 100),
      ],
    ),
    python: `arm.move_to(200, 0, 100)
arm.move_to(150, 120, 60)
arm.move_to(150, -120, 160)
arm.move_to(120, 0, 100)`,
  },
  {
    name: 'Pick and place',
    place: 2,
    description:
      'The magnet lifts a disk and puts it down somewhere else. Find your own two places with “Teach”.',
    picture: 'pick',
    categories: ['magnet', 'arm'],
    blocks: program(
      [],
      [
        started,
        note('Change the 80 of the second place. What happens?'),
        ...[moveTo(160, -80, 60), moveBy(0, 0, -50), magnet(true), moveBy(0, 0, 50)],
        ...[moveTo(160, 80, 60), moveBy(0, 0, -50), magnet(false), moveBy(0, 0, 50)],
      ],
    ),
    python: `def visit(x, y, magnet_on):
    arm.move_to(x, y, 60)
    arm.move_inc(0, 0, -50)
    arm.set_end_effector_magnet(magnet_on)
    arm.move_inc(0, 0, 50)


visit(160, -80, True)
visit(160, 80, False)`,
  },
  {
    name: 'The pen draws a square',
    place: 3,
    description:
      'Put the pen on the arm and a sheet under it. With the pen, the arm moves in straight lines.',
    picture: 'square',
    categories: ['arm'],
    blocks: program(
      [],
      [
        started,
        note('Change each 60 to 40. What happens?'),
        arm('arm_set_end_effector', { END_EFFECTOR: 'PEN' }),
        ...[moveTo(140, -30, 0), moveBy(60, 0, 0), moveBy(0, 60, 0), moveBy(-60, 0, 0), moveBy(0, -60, 0)],
        moveBy(0, 0, 50),
      ],
    ),
    python: `side = 60

arm.set_end_effector_type(PEN)
arm.move_to(140, -30, 0)
for x, y in [(side, 0), (0, side), (-side, 0), (0, -side)]:
    arm.move_inc(x, y, 0)
arm.move_inc(0, 0, 50)`,
  },
  {
    name: 'Stack three disks',
    description:
      'Lay a new disk on the same spot each time. A variable remembers how high the stack has grown.',
    picture: 'stack',
    categories: ['variables', 'magnet', 'control'],
    watch: [height.shown],
    blocks: program(
      [height],
      [
        started,
        note('Change the 3 to 2. What happens?'),
        torra('variables_set_variable', { VARIABLE: height }, { VALUE: anyValue(10) }),
        repeat(
          3,
          ...[moveTo(160, -80, 80), moveTo(160, -80, 10), magnet(true), moveTo(160, -80, 80)],
          ...[moveTo(160, 80, 80), moveTo(160, 80, getHeight), magnet(false), moveTo(160, 80, 80)],
          torra('variables_change_variable', { VARIABLE: height }, { VALUE: number(10) }),
        ),
      ],
    ),
  },
  {
    name: 'How far can it reach?',
    description: 'The arm asks before each step whether it can go on, and prints how far it has come.',
    picture: 'reach',
    categories: ['sensing', 'control'],
    blocks: program(
      [],
      [
        started,
        note('Change both 20s to 5. What happens?'),
        torra(
          'control_while',
          {},
          { CONDITION: only(canMoveBy(20, 0, 0)) },
          { SUBSTACK: [moveBy(20, 0, 0)] },
        ),
        block('wendal_console_set_print_precision_virtual', { fields: { PRECISION: '0' } }),
        print(arm('sensing_arm_position', { AXIS: 'xaxis', UNITS: 'mm' })),
      ],
    ),
    python: `while arm.can_arm_reach_inc(20, 0, 0):
    arm.move_inc(20, 0, 0)

brain.print(arm.get_x(), precision=0)
brain.new_line()`,
  },
  {
    name: 'A safe workcell',
    description: 'The tower blinks yellow while the arm works. Its button stops the arm at once.',
    picture: 'tower',
    categories: ['control', 'sensing'],
    blocks: program(
      [],
      [
        started,
        note('Change both yellows to another colour.'),
        light('yellow', 'blinking'),
        repeat(3, moveTo(150, 120, 100), moveTo(150, -120, 100)),
        light('yellow', 'off'),
      ],
      [
        block('wendal_events_when_signalTower_bumper_pressed', { fields: { TOWER: 'signal_tower' } }),
        arm('arm_set_control_stop'),
      ],
    ),
  },
];

/** Its generated lines are filled in when a project is opened. */
const region = ['#region', '#endregion']
  .map((mark) => `${mark} Pelmora Generated Robot Configuration\n`)
  .join('');

/**
 * The prefix leads from an example to its drawing: 'moves' becomes 'wendal-moves', a key of
 * wendalPictures. The entries of file come last and so add to the common ones or replace them.
 */
const record = (example, file) => ({
  ...example,
  picture: `wendal-${example.picture}`,
  file: { platform: 'Torra', hardwareTarget: 'arm', rerozIonfig: [], ...file },
});

/**
 * The same examples serve both lists: all six as blocks, and the four with python also as text.
 * The text begins with the region's two marks, then an empty line, then the code. An example
 * without watch gets an empty list of variables.
 */
export const wendalExamples = {
  blocks: examples.map((example) =>
    record(example, {
      mode: 'Blocks',
      workspace: example.blocks,
      monitorList: { sensorList: [], variableList: example.watch ?? [], complexVarList: [] },
    }),
  ),
  python: examples
    .filter(({ python }) => python)
    .map((example) =>
      record(example, {
        mode: 'Text',
        textLanguage: 'python',
        textContent: `${region}\n${example.python}\n`,
      }),
    ),
};

/** The arm from the side, on its table, with its elbow and its wrist at these points. The tool ends 30 below the wrist. */
const armAt = ([elbowX, elbowY], [x, y], tool = box(x - 13, y + 18, 26, 12, 4, ink)) => {
  // Runs from the shoulder over the elbow to the wrist and is drawn twice: 16 wide in ink, then 8
  // wide in paper, which leaves an outline of 4 on each side. Only the first has the extra 16
  // downwards, so the piece that holds the tool stays dark. The joints come later to cover the
  // bends.
  const limbs = `M66 128L${elbowX} ${elbowY}L${x} ${y}`;
  return [
    line('M24 174H296', ink, 5),
    box(40, 150, 52, 22, 6, ink),
    box(53, 122, 26, 34, 6, blue),
    line(`${limbs}v16`, ink, 16),
    line(limbs, paper, 8),
    disc(66, 128, 11, blue),
    disc(elbowX, elbowY, 11, blue),
    disc(x, y, 8, blue),
    tool,
  ].join('');
};
/**
 * x is the middle and y the upper edge. A held disk sits 1 below the tool: with the wrist at 80
 * the tool ends at 110 and the disk begins at 111. Stacked ones are 11 apart, 160 and 149, so a
 * gap of 1 shows between them.
 */
const disk = (x, y, color) => box(x - 20, y, 40, 10, 4, color);

/**
 * Each key must be the prefixed picture name of an example. Shapes are listed from back to front,
 * so what is meant to lie behind the arm comes before armAt. The tower's lamps are counted upwards
 * from the lowest: green at 106, amber at 80 and red at 54.
 */
export const wendalPictures = framed({
  'wendal-moves': [
    'drivetrain',
    trail('M190 118L262 52L270 140Z'),
    ...[disc(262, 52, 8, amber), disc(270, 140, 8, green)],
    armAt([108, 48], [190, 82]),
  ],
  'wendal-pick': [
    'events',
    trail('M214 104Q262 84 264 146'),
    box(240, 165, 48, 6, 3, green),
    armAt([104, 44], [182, 70]),
    disk(182, 101, red),
  ],
  'wendal-square': [
    'looks',
    `<path d="M150 168L180 122H300L278 168Z" fill="${paper}"/>`,
    line('M204 132H272L260 158H188Z', red, 4),
    armAt([120, 44], [204, 88], line('M204 104V130', red, 7)),
  ],
  'wendal-stack': [
    'variables',
    disk(232, 160, blue),
    disk(232, 149, green),
    armAt([132, 44], [232, 80]),
    disk(232, 111, red),
  ],
  'wendal-reach': [
    'sensing',
    trail('M268 28Q312 96 284 160'),
    words(196, 156, '? mm', 26),
    armAt([156, 84], [256, 72]),
  ],
  'wendal-tower': [
    'myblocks',
    box(254, 128, 12, 44, 3, ink),
    ...[green, amber, red].map((color, at) => box(244, 106 - at * 26, 32, 24, 5, color)),
    box(250, 42, 20, 10, 4, ink),
    line('M232 92H218M288 92H302M234 76L223 68M286 76L297 68', amber, 5),
    armAt([96, 50], [168, 88]),
  ],
});
