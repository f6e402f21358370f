/** The example projects of the playgrounds. Each solves its scene. */
import { anyValue, block, controlBlocks, noteWriter, number, printer, program } from './blocks.mjs';

const started = block('pg_events_when_started');
/**
 * The amount stays positive and `direction` says which way. The unit is last because only the
 * doorbell example changes it, with `drive(1, 'rev', 'steps')`.
 */
const drive = (amount, direction = 'fwd', UNITS = 'mm') =>
  block('pg_drivetrain_drive_for', {
    fields: { DIRECTION: direction, UNITS },
    values: { AMOUNT: number(amount) },
  });
/**
 * A relative turn. The star relies on this: five turns of 144 degrees make 720, two whole turns,
 * so the robot ends with the heading it started with.
 */
const turn = (side, degrees) =>
  block('pg_drivetrain_turn_for', { fields: { TURNDIRECTION: side }, values: { AMOUNT: number(degrees) } });
/**
 * An absolute heading, whatever way the robot points before. The golden star uses it to aim the
 * first line at 162 and later to face 180 for the way back to the middle.
 */
const face = (degrees) => block('pg_drivetrain_turn_to_heading', { values: { HEADING: number(degrees) } });
/**
 * An array of two blocks, drive velocity first and then turn velocity, so it must be spread into a
 * script with `...fullSpeed`.
 */
const fullSpeed = ['drive', 'turn'].map((kind) =>
  block(`pg_drivetrain_set_${kind}_velocity`, {
    fields: { UNITS: 'pct' },
    values: { VELOCITY: number(100) },
  }),
);
/**
 * The pen has to be down before a drive leaves a line. The star lowers it only once the robot has
 * reached the first tip, and lifts it again before returning to the middle.
 */
const pen = (POSITION) => block('pg_looks_move_pen', { fields: { POSITION } });
const penColor = (COLOR) => block('pg_looks_set_pen_color', { fields: { COLOR } });
const penWidth = (WIDTH) => block('pg_looks_set_pen_width', { fields: { WIDTH } });
/**
 * The colour is a value and not a field, so it is written as a shadow block in markup. Callers
 * pass eight hex digits after the `#`, as in `#FFD23FFF`.
 */
const fill = (color) =>
  block('pg_looks_fill_color_plus', {
    values: { COLOR: `<shadow type="pg_colour"><field name="COLOR">${color}</field></shadow>` },
  });
/**
 * The scripts pair `boost` at the pick-up point with `drop` at home, so each round starts with an
 * empty magnet.
 */
const magnet = (ACTION) => block('pg_magnet_set_magnet_state', { fields: { ACTION } });
const play = (SOUND) => block('pg_sounds_play_sound', { fields: { SOUND } });
/**
 * The same factory as for the construction kit, here tied to the `pg` prefix. `repeatUntil` and
 * `ifElse` take a condition first, such as `floorIs` or `isOpen`.
 */
const { repeat, repeatUntil, forever, ifElse, waitUntil } = controlBlocks('pg');
/**
 * This type and the one for `note` don't start with `pg`, so they can't be built from the prefix
 * that the other blocks here share.
 */
const print = printer('kelda_looks_print_virtual');
const note = noteWriter('sarvik_other_comment');

/**
 * Gives a condition that reads the `downeye` sensor. The maze ends its loop with it and the island
 * script waits for it at the edge.
 */
const floorIs = (COLORS) => block('pg_sensing_optical_color', { fields: { OPTICAL: 'downeye', COLORS } });
/**
 * Builds the sensor name from the side, so `right` reads `rightdistance` and `front` reads
 * `frontdistance`. The way counts as open only above 150 mm: a reading of 300 is open, while 120
 * and exactly 150 are not. Both operands go through `anyValue`, one as a block and one as a plain
 * number.
 */
const isOpen = (side) =>
  block('pg_operator_comparison', {
    fields: { COMPARISON: '>' },
    values: {
      NUM1: anyValue(
        block('pg_sensing_distance_distance', { fields: { DISTANCE: `${side}distance`, UNITS: 'mm' } }),
      ),
      NUM2: anyValue(150),
    },
  });
const goTo = (OBJECT) => block('pg_drivetrain_go_to_object', { fields: { OBJECT } });
/**
 * The counts of `pickup` and `drop` belong together. The base example collects in a loop of 2 and
 * drops in a loop of 2, and its note asks for both to be changed.
 */
const minerals = (ACTION) => block('pg_actions_interact_with_minerals', { fields: { ACTION } });

/** The same run with Kelda's blocks or with Mibo's. */
function highGoal(line, hat, intake) {
  // Puts the prefix from `line` before the type and passes `parts` on whole, so one body serves
  // both sets of blocks.
  const own = (type, parts) => block(`${line}_${type}`, parts);
  const forward = (amount) =>
    own('drivetrain_drive_for', {
      fields: { DIRECTION: 'fwd', UNITS: 'mm' },
      values: { AMOUNT: number(amount) },
    });
  // The degrees are relative and positive; `DIRECTION` carries the sign. The arm is raised with
  // `fwd` and 300, and the intake lets go with `rev` and 90.
  const spin = (MOTOR, DIRECTION, degrees) =>
    own('motion_spin_for', {
      fields: { MOTOR, DIRECTION, UNITS: 'deg' },
      values: { AMOUNT: number(degrees) },
    });
  // The order matters. The intake must already be spinning during the 450 mm drive to take the
  // element, and the arm must be up before the 1500 mm drive to the goal. Spinning the intake
  // backwards comes last, because it releases the element. `highGoalInPython` follows the same
  // steps with the same numbers, so change both together.
  return program(
    [],
    [
      block(`${hat}_events_when_started`),
      noteWriter(`${line}_other_comment`)('Change how far the arm turns.'),
      own('motion_spin', { fields: { MOTOR: intake, DIRECTION: 'fwd' } }),
      forward(450),
      own('motion_stop_motor', { fields: { MOTOR: intake } }),
      spin('armmotor', 'fwd', 300),
      forward(1500),
      spin(intake, 'rev', 90),
    ],
  );
}

/**
 * Only the name of the intake varies. It is the Python spelling, such as `intake_motor_group`,
 * where the blocks use `intakemotorgroup`.
 */
const highGoalInPython = (intake) => `def main():
    # The intake takes a game element while the arm is down.
    ${intake}.spin(FORWARD)
    drivetrain.drive_for(FORWARD, 450, MM)
    ${intake}.stop()

    # With the arm up, it goes into the high goal: 5 points.
    arm_motor.spin_for(FORWARD, 300, DEGREES)
    drivetrain.drive_for(FORWARD, 1500, MM)
    ${intake}.spin_for(REVERSE, 90, DEGREES)


lumora_thread(main)
`;

/**
 * The texts that all the high goal entries share. Each entry spreads this and adds its own
 * picture, scene and program.
 */
const highGoalExample = {
  name: 'Into the high goal',
  description: 'Take a game element, lift it and score five points.',
  categories: ['drivetrain'],
};

/**
 * For programs with a single script and no variables. The doorbell example calls `program` itself
 * because it needs a second script that starts when the eye detects something.
 */
const script = (...blocks) => program([], [started, ...blocks]);

/**
 * In the star, tips lie 800 from the middle, so a side is 2 × 800 × cos 18° ≈ 1522 and the first
 * heading is 180 - 18 = 162. The rosette turns 360 / 18 = 20 degrees at each corner and 360 / 6 =
 * 60 between colours, so it closes. The camera program turns by the offset from 160 divided by
 * 4.5, so a block at 205 gives 10 degrees right, and it measures again four times to settle. Its
 * entry must stay last, because `kelda` takes it by position.
 */
export const lumora = [
  {
    name: 'Drawing Squares',
    place: 1,
    description: 'Put the pen down and drive four equal sides.',
    categories: ['drivetrain', 'looks', 'control'],
    picture: 'square',
    scene: 'OpenGrid',
    blocks: script(
      note('Change the colour of the pen.'),
      penColor('blue'),
      penWidth('medium'),
      pen('down'),
      repeat(4, drive(400), turn('right', 90)),
    ),
  },
  {
    name: 'Bring the disks home',
    place: 2,
    description: 'The magnet carries three disks to the middle.',
    categories: ['magnet', 'control'],
    picture: 'disks',
    scene: 'OpenGrid',
    blocks: script(
      note('Change the sound at the end.'),
      ...fullSpeed,
      repeat(3, drive(700), magnet('boost'), drive(700, 'rev'), magnet('drop'), turn('left', 90)),
      play('tada'),
    ),
  },
  {
    name: 'A golden star',
    description: 'Draw a star in one line and fill its middle with colour.',
    categories: ['looks', 'control'],
    picture: 'star',
    scene: 'DrawfieldPlus',
    blocks: script(
      note('Change the colour in the middle of the star.'),
      ...[...fullSpeed, drive(800), face(162), penColor('red'), penWidth('medium'), pen('down')],
      repeat(5, drive(1522), turn('right', 144)),
      ...[pen('up'), face(180), drive(800), fill('#FFD23FFF')],
      repeat(5, drive(450, 'rev'), fill('#FF9429FF'), drive(450), turn('right', 72)),
    ),
  },
  {
    name: 'Follow the wall',
    description: 'Keep the wall on your right, and the maze lets you out.',
    categories: ['sensing', 'control'],
    picture: 'maze',
    scene: 'BrickwindPlus',
    sensors: ['frontdistanceObjectDistanceInMM', 'rightdistanceObjectDistanceInMM'],
    blocks: script(
      // The robot stops at red, also at its own line.
      note('Change blue to green.'),
      ...[...fullSpeed, penColor('blue'), pen('down')],
      repeatUntil(
        floorIs('red'),
        ifElse(
          isOpen('right'),
          [turn('right', 90), drive(250)],
          [ifElse(isOpen('front'), [drive(250)], [turn('left', 90)])],
        ),
      ),
    ),
  },
  {
    name: 'Sweep the island',
    description: 'Push the castle into the sea, and turn back at the red edge.',
    categories: ['sensing', 'drivetrain'],
    picture: 'island',
    scene: 'KeepsmashPlus',
    blocks: script(
      note('Change how far the robot backs away.'),
      ...fullSpeed,
      // It takes a slice of the island at a time, from the middle outwards, until nothing stands there any more.
      forever(
        block('pg_drivetrain_drive', { fields: { DIRECTION: 'fwd' } }),
        waitUntil(floorIs('red')),
        drive(1000, 'rev'),
        turn('right', 35),
      ),
    ),
  },
  {
    name: 'Minerals for the base',
    description: 'Smell out minerals and bring them home for points.',
    categories: ['Dustrun', 'control'],
    picture: 'minerals',
    scene: 'Dustrun',
    sensors: ['dustrunBattery'],
    blocks: script(
      note('Change each 2 to 3. What happens?'),
      ...fullSpeed,
      repeat(2, goTo('minerals'), minerals('pickup')),
      goTo('base'),
      repeat(2, minerals('drop')),
    ),
  },
  {
    name: 'Visit every station',
    description: 'Drive up to each station and print what it has measured.',
    categories: ['sensing', 'control'],
    picture: 'stations',
    scene: 'Stationfield',
    blocks: script(
      note('Change left to right, and right to left.'),
      ...[...fullSpeed, turn('left', 90)],
      repeat(
        3,
        drive(650),
        block('pg_sensing_data_sensor_collect_data'),
        print(
          block('pg_sensing_data_sensor_data_point', {
            values: { VALUE: number(block('pg_sensing_data_sensor_data_count')) },
          }),
        ),
        drive(650, 'rev'),
        turn('right', 90),
      ),
    ),
  },
  {
    name: 'Ring the doorbell',
    place: 3,
    description: 'Dibbit drives up to the house, and its eye rings the bell.',
    categories: ['events', 'sensing'],
    picture: 'doorbell',
    scene: 'VirtualDibbit',
    blocks: program(
      [],
      [
        started,
        drive(1, 'rev', 'steps'),
        block('pg_drivetrain_drive_until', { fields: { DIRECTION: 'fwd', OBSTACLES: 'object' } }),
      ],
      [
        block('pg_events_optical_detect_object', { fields: { OPTICAL: 'fronteye', OPTIONS: 'detects' } }),
        note('Change the sound at the end.'),
        play('doorbell'),
        block('pg_control_stop_project'),
      ],
    ),
  },
  {
    name: 'Samples for the lab',
    description: 'Pello fetches all three rock samples on Mars.',
    categories: ['magnet', 'drivetrain'],
    picture: 'samples',
    scene: 'PelloMars',
    blocks: script(
      note('Change the drive speed.'),
      ...[...fullSpeed, drive(850), magnet('boost'), drive(850, 'rev'), magnet('drop'), turn('right', 90)],
      repeat(2, drive(450), magnet('boost'), drive(450, 'rev'), magnet('drop'), turn('right', 180)),
    ),
  },
  {
    ...highGoalExample,
    picture: 'highGoal',
    scene: 'RENDAL26',
    blocks: highGoal('kelda', 'kelda', 'intakemotorgroup'),
  },

  {
    name: 'Drawing Circles',
    place: 1,
    description: 'A loop in a loop draws a rosette in many colours.',
    categories: ['drivetrain', 'functions'],
    picture: 'circles',
    scene: 'DrawfieldPlus',
    python: `COLORS = [(229, 50, 55), (255, 148, 41), (255, 210, 63), (35, 170, 75), (40, 100, 235), (155, 93, 229)]


def circle(corners, side):
    for _ in range(corners):
        drivetrain.drive_for(FORWARD, side, MM)
        drivetrain.turn_for(RIGHT, 360 / corners, DEGREES)


def main():
    drivetrain.set_drive_velocity(100, PERCENT)
    drivetrain.set_turn_velocity(100, PERCENT)
    pen.set_pen_width(MEDIUM)
    pen.move(DOWN)
    for red, green, blue in COLORS:
        pen.set_pen_color_rgb(red, green, blue, 100)
        circle(18, 140)
        drivetrain.turn_for(RIGHT, 360 / len(COLORS), DEGREES)


lumora_thread(main)
`,
  },
  {
    name: 'Follow the wall',
    description: 'Keep the wall on your right, and the maze lets you out.',
    categories: ['sensing', 'control'],
    picture: 'maze',
    scene: 'BrickwindPlus',
    python: `CELL = 250


def main():
    drivetrain.set_drive_velocity(100, PERCENT)
    drivetrain.set_turn_velocity(100, PERCENT)
    pen.move(DOWN)
    steps = 0
    # A red mat lies before the way out.
    while not down_eye.detect(RED):
        if right_distance.get_distance(MM) > CELL / 2:
            drivetrain.turn_for(RIGHT, 90, DEGREES)
        while front_distance.get_distance(MM) < CELL / 2:
            drivetrain.turn_for(LEFT, 90, DEGREES)
        drivetrain.drive_for(FORWARD, CELL, MM)
        steps += 1
    print("Out after", steps, "steps")


lumora_thread(main)
`,
  },
  {
    name: 'Find a blue block',
    description: 'The camera looks for a blue block, and the robot takes it to the blue goal.',
    categories: ['sensing', 'functions'],
    picture: 'camera',
    scene: 'RENDAL26',
    python: `def blue_blocks():
    return [each for each in ai_vision.take_snapshot(AiVision.ALL_AIOBJS) if each.id == GameElements.BLUE_BLOCK]


def drive_to(x, y):
    east, north = x - gps.x_position(MM), y - gps.y_position(MM)
    drivetrain.turn_to_heading(math.degrees(math.atan2(east, north)), DEGREES)
    drivetrain.drive_for(FORWARD, math.hypot(east, north), MM)


def main():
    while not blue_blocks():
        drivetrain.turn_for(LEFT, 20, DEGREES)
    # The middle of the picture is at 160, and the largest block comes first.
    for _ in range(4):
        drivetrain.turn_for(RIGHT, (blue_blocks()[0].centerX - 160) / 4.5, DEGREES)

    intake_motor_group.spin(FORWARD)
    drivetrain.drive_for(FORWARD, front_distance.get_distance(MM), MM)
    intake_motor_group.stop()

    drive_to(0, -150)
    drive_to(0, 500)
    drive_to(750, 900)
    intake_motor_group.spin_for(REVERSE, 90, DEGREES)


lumora_thread(main)
`,
  },
];

/**
 * The last entry is the same object as in `lumora` and not a copy, so a change made to it shows in
 * both lists. Appending an example to `lumora` would change what appears here.
 */
export const kelda = [
  {
    ...highGoalExample,
    picture: 'highGoal',
    scene: 'RENDAL26',
    blocks: highGoal('kelda', 'kelda', 'intakemotorgroup'),
  },
  {
    ...highGoalExample,
    picture: 'highGoal',
    scene: 'RENDAL26',
    python: highGoalInPython('intake_motor_group'),
  },
  lumora.at(-1),
];

/**
 * The same run as in `kelda` with another block prefix, scene and picture. The intake is a single
 * motor here, so its name is `intakemotor` in the blocks and `intake_motor` in Python.
 */
export const mibo = [
  {
    ...highGoalExample,
    picture: 'highGoalMibo',
    scene: 'MINSTER26',
    blocks: highGoal('mibo', 'mibo', 'intakemotor'),
  },
  {
    ...highGoalExample,
    picture: 'highGoalMibo',
    scene: 'MINSTER26',
    python: highGoalInPython('intake_motor'),
  },
];
