/** Smart motors, and the drivetrains that are made of them. */
import { apiClass } from '../define';
import type { ApiClass, ApiMember } from '../types';
import { command, device, question, reading, SMART_PORT, WAIT } from './members';

/**
 * Describes motors, motor groups, drivetrains and pneumatics as lists of members. Parameter lists
 * are plain text, so pieces that recur are kept as constants and joined with commas. `motors` is
 * the entry point: its two settings decide which constructors, measurements and gyros appear, and
 * `motorMembers` and `driven` fill in what the classes share. `headingMembers` serves the smart
 * drivetrain here and the gyro, inertial and GPS sensors elsewhere.
 */
export const DIRECTION = 'direction: directionType';
const VELOCITY_UNITS = 'units: percentUnits|velocityUnits';
/**
 * Expands to 'velocity: number = 50, units: percentUnits|velocityUnits', so a speed can be given
 * in percent or in a unit of speed.
 */
const VELOCITY = `velocity: number = 50, ${VELOCITY_UNITS}`;
/**
 * Joined with others, as in `spinFor`: 'direction: directionType, angle: number = 90, units:
 * rotationUnits, wait?: boolean'. The units must stay right behind the angle they belong to.
 */
const ANGLE = 'angle: number = 90, units: rotationUnits';

/**
 * Exported because the plain motors on 3-wire ports list this same object.
 */
export const spin = command('spin', DIRECTION, 'Spins the motor until it is stopped.');
/**
 * A second entry with the name 'spin', told apart by its parameters alone. It is kept separate
 * from `spin` so that the plain 3-wire motors can take one without the other.
 */
export const spinAtVoltage = command(
  'spin',
  `${DIRECTION}, voltage: number = 10, units: voltageUnits`,
  'Spins the motor with the given voltage.',
);
export const stop = command('stop', '', 'Stops the motor.');
/**
 * Reaches motors, groups and drivetrains alike through `driven`.
 */
export const setStopping = command(
  'setStopping',
  'mode: brakeType',
  'Chooses whether to brake, coast or hold.',
);

/** What a motor and a drivetrain both have. Only the larger motors measure more than their current. */
const driven = (what: string, measuresAll: boolean): ApiMember[] => [
  setStopping,
  command('setTimeout', 'time: number = 1, units: timeUnits', 'Sets how long a move may take at most.'),
  ...[
    question('isDone', `Whether the ${what} has finished its move.`),
    reading('velocity', VELOCITY_UNITS, `How fast the ${what} is going.`),
    reading('current', 'units: currentUnits|percentUnits', `The current that the ${what} draws.`),
    ...(measuresAll
      ? [
          reading('power', 'units: powerUnits', `The power that the ${what} gives.`),
          reading('torque', 'units: torqueUnits', `How hard the ${what} is turning.`),
          reading(
            'efficiency',
            'units: percentUnits',
            `How much of its power the ${what} turns into movement.`,
          ),
          reading('temperature', 'units: percentUnits', `How hot the ${what} is, as a part of its limit.`),
        ]
      : []),
  ].map(sensing),
];

/**
 * Gives back a copy, so a shared member keeps its own category. The category comes after the
 * spread because the later value wins. `driven` stands above this line yet may use it, since it
 * runs only when `motors` is called, after the module has loaded.
 */
const sensing = (member: ApiMember): ApiMember => ({ ...member, category: 'sensing' });

/**
 * Motor and motor group get the same list. Ten members are named here and `driven` adds five, or
 * nine when `measuresAll` is true, which makes 15 or 19.
 */
const motorMembers = (measuresAll: boolean): ApiMember[] => [
  spin,
  spinAtVoltage,
  command('spinFor', `${DIRECTION}, ${ANGLE}, ${WAIT}`, 'Spins the motor by an angle.'),
  command('spinToPosition', `${ANGLE}, ${WAIT}`, 'Spins the motor to a position.'),
  stop,
  command(
    'setPosition',
    'position: number = 0, units: rotationUnits',
    'Says at which position the motor is now.',
  ),
  command('setVelocity', VELOCITY, 'Sets how fast the motor spins from now on.'),
  command('setMaxTorque', 'torque: number = 50, units: percentUnits', 'Limits how hard the motor may turn.'),
  ...driven('motor', measuresAll),
  sensing(question('isSpinning', 'Whether the motor is still on its way.')),
  sensing(reading('position', 'units: rotationUnits', 'How far the motor has spun.')),
];

/** What knows which way the robot points: a gyro, an inertial sensor, a GPS sensor, and a drivetrain that has one. */
export const headingMembers = (): ApiMember[] => [
  command('setHeading', 'heading: number = 0, units: rotationUnits', 'Says which heading the robot has now.'),
  command(
    'setRotation',
    'rotation: number = 0, units: rotationUnits',
    'Says how far the robot has turned by now.',
  ),
  sensing(
    reading('heading', 'units?: rotationUnits', 'Which way the robot points, from 0 to 359.99 degrees.'),
  ),
  sensing(
    reading('rotation', 'units?: rotationUnits', 'How far the robot has turned in all; right counts up.'),
  ),
];

/**
 * Either side may be a single motor or a group. Kept apart from `MEASURES` because the smart
 * drivetrain's constructor puts its gyro between the two.
 */
const SIDES = 'left: motor|motor_group, right: motor|motor_group';
/**
 * The one `units` covers the three lengths before it; the gear ratio follows because it has no
 * unit.
 */
const MEASURES =
  'wheelTravel: number, trackWidth: number, wheelBase: number, units: distanceUnits, gearRatio: number';

/**
 * `gyros` is pasted into the constructor's text as a type, so it must be C++ class names joined by
 * `|`, such as 'inertial|gps|gyro'.
 */
interface Motors {
  /** Whether they take a gear cartridge, and measure power, torque, efficiency and temperature. */
  areLarge: boolean;
  /** The classes that can steer a drivetrain. */
  gyros: string;
}

/**
 * With `areLarge` true, the motor gains a second constructor with a gear cartridge, and the
 * members name `powerUnits`, `torqueUnits` and `gearSetting`; those enums are in `motorUnits`,
 * which has to be listed along with these classes. The drivetrain and the smart drivetrain share
 * the device class 'smartdrive' and the same instance names. As the latter has `drivetrain` as its
 * base, its own list holds only the moves and readings that need a heading.
 */
export const motors = ({ areLarge, gyros }: Motors): ApiClass[] => [
  apiClass(
    'motor|Motor',
    'A smart motor.',
    device(
      'motor',
      'Motor1|motor_1',
      'motion',
      `${SMART_PORT}, reverse?: boolean`,
      ...(areLarge ? [`${SMART_PORT}, gears: gearSetting, reverse?: boolean`] : []),
    ),
    motorMembers(areLarge),
  ),
  apiClass(
    'motor_group|MotorGroup',
    'Two motors that move as one.',
    device('motor_group', 'MotorGroup1|motor_group_1', 'motion', 'first: motor, second: motor'),
    motorMembers(areLarge),
  ),
  apiClass(
    'drivetrain|DriveTrain',
    'The wheels of the robot, with a motor or a group on each side.',
    device('smartdrive', 'Drivetrain|drivetrain', 'drivetrain', `${SIDES}, ${MEASURES}`),
    [
      command('drive', DIRECTION, 'Drives until the drivetrain is stopped.'),
      command(
        'driveFor',
        `${DIRECTION}, distance: number = 200, units: distanceUnits, ${WAIT}`,
        'Drives a distance.',
      ),
      command('turn', 'direction: turnType', 'Turns until the drivetrain is stopped.'),
      command('turnFor', `direction: turnType, ${ANGLE}, ${WAIT}`, 'Turns by an angle.'),
      command('stop', '', 'Stops driving.'),
      command('setDriveVelocity', VELOCITY, 'Sets how fast the robot drives from now on.'),
      command('setTurnVelocity', VELOCITY, 'Sets how fast the robot turns from now on.'),
      ...driven('drivetrain', areLarge),
      sensing(question('isMoving', 'Whether the drivetrain is still on its way.')),
    ],
  ),
  apiClass(
    'smartdrive|SmartDrive',
    'A drivetrain with a gyro, which knows its heading.',
    {
      ...device('smartdrive', 'Drivetrain|drivetrain', 'drivetrain', `${SIDES}, gyro: ${gyros}, ${MEASURES}`),
      base: 'drivetrain',
    },
    [
      command('turnToHeading', `${ANGLE}, ${WAIT}`, 'Turns the shorter way to a heading.'),
      command('turnToRotation', `${ANGLE}, ${WAIT}`, 'Turns until the robot has turned that far in all.'),
      ...headingMembers(),
    ],
  ),
];

/**
 * The type comes from `cylinders(count)`, so a controller that lists `pneumatic` needs that enum
 * too.
 */
const CYLINDER = 'cylinder: cylinderType';

/**
 * The pump commands take no cylinder: one pump serves the whole device, while `extend` and
 * `retract` each name the cylinder they move.
 */
export const pneumatic = apiClass(
  'pneumatic|Pneumatic',
  'Cylinders that air pushes out and in.',
  device('pneumatic', 'Pneumatic1|pneumatic_1', 'motion', SMART_PORT),
  [
    command('extend', CYLINDER, 'Pushes a cylinder out.'),
    command('retract', CYLINDER, 'Pulls a cylinder in.'),
    command('pumpOn', '', 'Starts the air pump.'),
    command('pumpOff', '', 'Stops the air pump.'),
  ],
);
