/** The Python module of the Pello construction kit. It has no C++. */
import { apiClass, method, robotApi } from '../define';
import { command, kind, question, reading } from '../pythonRows';
import { CALL, type RobotApi } from '../types';

/** The module names no enumerations: it has one word for each constant, whatever it is used for. */
const enums = [
  kind('Direction', 'A direction to drive or spin in.', 'FORWARD REVERSE'),
  kind('Side', 'A side to turn to.', 'LEFT RIGHT'),
  kind('LengthUnit', 'A unit of distance.', 'MM INCHES'),
  kind('AngleUnit', 'A unit of rotation.', 'DEGREES TURNS'),
  kind('TimeUnit', 'A unit of time.', 'SECONDS MSEC'),
  kind('Percent', 'A part of the most that is possible, from 0 to 100.', 'PERCENT'),
  kind('StopMode', 'A way to stop.', 'BRAKE COAST HOLD'),
  kind('Obstacle', 'Something to drive until.', 'OBJECT CRASH'),
  kind('BumperColor', "A colour of the bumper's light.", 'GREEN RED OFF'),
  kind('SeenColor', 'A colour that the eye can tell.', 'RED GREEN BLUE NONE'),
  kind('PrintColor', 'A colour of printed text.', 'BLACK RED GREEN BLUE'),
  kind('Switch', 'The state of a light.', 'ON OFF'),
  kind('Reach', 'How far the eye looks.', 'NEAR FAR'),
  kind('MagnetAction', 'What a magnet does.', 'BOOST DROP'),
  kind('Axis', 'An axis of the brain.', 'XAXIS YAXIS ZAXIS'),
];

/**
 * A required parameter. drive_until writes its own, because there the direction is optional and
 * comes last.
 */
const direction = 'direction: Direction = FORWARD';
/**
 * Optional and without an example. It mostly ends a list, but in drive_until the direction follows
 * it.
 */
const waits = 'wait?: boolean';
/**
 * A function because the name changes from command to command. With velocity it gives two
 * parameters: velocity with the example 50, and an optional units with the example PERCENT.
 */
const percent = (name: string) => `${name}: number = 50, units?: Percent = PERCENT`;
/**
 * Works like percent, but the example varies too: angle with position and 0 gives "position:
 * number = 0" and then the optional unit.
 */
const angle = (name: string, example: number) => `${name}: number = ${example}, units?: AngleUnit = DEGREES`;
/**
 * Shared by the timeouts and by wait, so that they all take a time and an optional unit.
 */
const seconds = 'time: number = 1, units?: TimeUnit = SECONDS';
/**
 * One text is one constructor, so this is a single constructor with two parameters and not two
 * constructors. apiClass maps the list into a new one, which lets three classes share it.
 */
const onPort = ['name: text, port: count'];

/**
 * Called once for the drivetrain and once for the inertial sensor, so each class gets rows of its
 * own. Heading starts over after a full turn while rotation counts on: after one and a quarter
 * turns clockwise from zero, the heading is 90 and the rotation 450.
 */
const gyroReadings = () => [
  reading('get_heading', 'Where the robot looks: from 0 up to 360 degrees, clockwise.'),
  reading('get_rotation', 'How far the robot has turned, in degrees, counting on through whole turns.'),
  reading('get_yaw', 'How far the robot is turned sideways, in degrees.'),
  reading('get_roll', 'How far the robot leans to the side, in degrees.'),
  reading('get_pitch', 'How far the robot leans forward, in degrees.'),
  question('get_crashed', 'True once after the robot has bumped into something.'),
];

/**
 * The device class, smartdrive, differs from the Python name Drivetrain, so neither can be derived
 * from the other. turn_to_heading goes the short way round, whereas turn_to_rotation heads for a
 * value that may lie several turns off. Speeds take percent as a parameter of its own, while
 * headings and rotations have degrees fixed in their type and take no unit.
 */
const drivetrain = apiClass(
  '|Drivetrain',
  'Two motors that drive the robot.',
  {
    category: 'drivetrain',
    deviceClass: 'smartdrive',
    instance: '|drivetrain',
    constructors: ['name: text, left_port: count, right_port: count, gear_ratio: number'],
  },
  [
    command('drive', direction, 'Drives until another command tells the drivetrain otherwise.'),
    command(
      'drive_for',
      `${direction}, distance: number = 100, units?: LengthUnit = MM, ${waits}`,
      'Drives this far.',
    ),
    command(
      'drive_until',
      `obstacle: Obstacle = OBJECT, ${waits}, direction?: Direction = FORWARD`,
      'Drives until it crashes or sees an object.',
    ),
    command('turn', 'direction: Side = RIGHT', 'Turns until another command tells the drivetrain otherwise.'),
    command('turn_for', `direction: Side = RIGHT, ${angle('angle', 90)}, ${waits}`, 'Turns by this angle.'),
    command(
      'turn_to_heading',
      `heading: number<degrees> = 90, ${waits}`,
      'Turns the short way to face this heading.',
    ),
    command(
      'turn_to_rotation',
      `rotation: number<degrees> = 90, ${waits}`,
      'Turns until the rotation has this value.',
    ),
    command('stop', '', 'Stops the wheels.'),
    command('set_drive_velocity', percent('velocity'), 'Sets how fast the robot drives from now on.'),
    command('set_turn_velocity', percent('velocity'), 'Sets how fast the robot turns from now on.'),
    command(
      'set_stopping',
      'mode: StopMode = BRAKE',
      'Sets whether the wheels brake, coast or hold when they stop.',
    ),
    command('set_timeout', seconds, 'Gives up a move that takes longer than this.'),
    command(
      'set_heading',
      'heading: number<degrees> = 0',
      'Gives the direction in which the robot looks this heading.',
    ),
    command(
      'set_rotation',
      'rotation: number<degrees> = 0',
      'Gives the direction in which the robot looks this rotation.',
    ),
    question('is_stopped', 'True when the robot stands still.'),
    question('is_moving', 'True while the robot drives or turns.'),
    reading('get_velocity', 'How fast the robot moves, in percent.'),
    reading('get_current', 'How hard the wheels work, in percent.'),
    ...gyroReadings(),
  ],
);

/**
 * The lists are put together from the shared texts: spin_for ends up with direction, amount, units
 * and wait, of which the last two are optional. spin_to_position has no direction, since the
 * target settles it. set_position moves nothing; it only renames the present place, which is why
 * its example is 0 and not 90.
 */
const motor = apiClass(
  '|Motor',
  'One motor.',
  { category: 'motion', deviceClass: 'motor', instance: '|motor_1', constructors: onPort },
  [
    command('spin', direction, 'Spins until another command tells the motor otherwise.'),
    command('spin_for', `${direction}, ${angle('amount', 90)}, ${waits}`, 'Spins by this amount.'),
    command('spin_to_position', `${angle('position', 90)}, ${waits}`, 'Spins to this position.'),
    command('stop', '', 'Stops the motor.'),
    command('set_position', angle('position', 0), 'Gives the place where the motor is this position.'),
    command('set_velocity', percent('velocity'), 'Sets how fast the motor spins from now on.'),
    command(
      'set_stopping',
      'mode: StopMode = BRAKE',
      'Sets whether the motor brakes, coasts or holds when it stops.',
    ),
    command('set_max_torque', percent('torque'), 'Sets how hard the motor may push.'),
    command('set_timeout', seconds, 'Gives up a move that takes longer than this.'),
    question('is_stopped', 'True when the motor has finished its move.'),
    question('is_moving', 'True while the motor spins.'),
    reading('get_position', 'Where the motor is.', 'units?: AngleUnit = DEGREES'),
    reading('get_velocity', 'How fast the motor spins, in percent.'),
    reading('get_current', 'How hard the motor works, in percent.'),
  ],
);

/**
 * Turning the light off has no command of its own: OFF is one of the constants of BumperColor, so
 * set_color does it.
 */
const bumper = apiClass(
  '|LEDBumper',
  'A button with a light in it.',
  { category: 'sensing', deviceClass: 'bumper', instance: '|bumper', constructors: onPort },
  [
    command('set_color', 'color: BumperColor = GREEN', 'Lights the bumper, or turns its light off.'),
    command('set_brightness', percent('brightness'), 'Sets how bright the bumper shines.'),
    question('is_pressed', 'True while the bumper is pressed.'),
  ],
);

/**
 * Picking up and letting go are one command, told apart by its argument. The argument is required,
 * and BOOST is merely its example.
 */
const magnet = apiClass(
  '|Magnet',
  'An electromagnet.',
  { category: 'motion', deviceClass: 'magnet', instance: '|magnet', constructors: onPort },
  [command('energize', 'action: MagnetAction = BOOST', 'BOOST picks a disk up, DROP lets it go.')],
);

/**
 * Its constructor takes only a port, and an optional one, so it cannot share onPort. get_color is
 * written with method because it returns a SeenColor and not a plain reading. Its leading bar
 * matters: without one, method would give the function a C++ spelling as well. NONE is a possible
 * answer, so a program has to expect it.
 */
const eye = apiClass(
  '|Eye',
  'Sees objects and their colour.',
  { category: 'sensing', deviceClass: 'eye', instance: '|eye', constructors: ['port?: count'] },
  [
    command('set_light', 'mode: Switch = ON', "Turns the eye's light ON or OFF."),
    command('set_light_power', percent('power'), "Sets how bright the eye's light shines."),
    command('set_range', 'distance: Reach = FAR', 'Sets whether the eye looks NEAR or FAR.'),
    question('is_object_detected', 'True when something is in front of the eye.'),
    question('is_color_detected', 'True when the eye sees this colour.', 'color: SeenColor = RED'),
    method('|get_color', '', 'SeenColor', 'The colour that the eye sees: RED, GREEN, BLUE or NONE.'),
    reading('get_distance', 'How far away the object in front of the eye is.', 'units?: LengthUnit = MM'),
    reading('get_hue', 'The colour that the eye sees, in degrees: 0 is red, 120 green, 240 blue.'),
    reading('get_brightness', 'How much light the eye sees, in percent.'),
  ],
);

/**
 * The sensor is part of the brain, so there is no constructor and no device class. set_heading and
 * set_rotation are written out here and in the drivetrain; a change to one pair does not reach the
 * other.
 */
const inertial = apiClass(
  '|Inertial',
  "The brain's motion sensor.",
  { category: 'sensing', instance: '|inertial' },
  [
    command('calibrate', '', 'Sets the sensor to zero. Keep the robot still.'),
    command('reset_heading', '', 'The direction the robot looks now gets heading 0.'),
    command(
      'set_heading',
      'heading: number<degrees> = 0',
      'Gives the direction in which the robot looks this heading.',
    ),
    command(
      'set_rotation',
      'rotation: number<degrees> = 0',
      'Gives the direction in which the robot looks this rotation.',
    ),
    reading('get_acceleration', 'The push along an axis; 1 is as strong as gravity.', 'axis: Axis = XAXIS'),
    ...gyroReadings(),
  ],
);

/**
 * The two times differ in unit: time answers in seconds unless told otherwise, while event takes
 * milliseconds and no unit, so its example 1000 is one second.
 */
const timer = apiClass('|Timer', 'A stopwatch.', { category: 'sensing', instance: '|timer' }, [
  reading(
    'time',
    'The time since the program started, or since the timer was reset.',
    'units?: TimeUnit = SECONDS',
  ),
  command('reset', '', 'Starts the timer again at 0.'),
  command(
    'event',
    'callback: callback, time: number<milliseconds> = 1000',
    'Runs the function when the timer reaches these milliseconds.',
  ),
]);

/**
 * In print, precision follows a parameter that takes any number of values, so in Python it has to
 * be given by name. The quotes belong to the example Hello and are kept; they also let an example
 * contain a comma without being split.
 */
const printing = apiClass(
  '|Console',
  'Where the program prints.',
  { category: 'console', instance: '|console' },
  [
    command(
      'print',
      '...values: any = "Hello", precision?: count',
      'Prints the values, numbers with so many decimals.',
    ),
    command('next_row', '', 'Goes on in the next row.'),
    command('clear', '', 'Empties the console.'),
    command('set_print_color', 'color: PrintColor = RED', 'Prints in this colour from now on.'),
  ],
);

/**
 * The first command takes its name from the constant CALL in the types and not from a text of its
 * own. Functions have to be registered with it before a broadcast can start them. The two
 * broadcasts differ only in whether the sender waits.
 */
const message = apiClass(
  '|Event',
  'A message that starts functions.',
  { category: 'events', instance: '|my_event' },
  [
    command(CALL, 'callback: callback', 'Runs the function whenever the message is sent.'),
    command('broadcast', '', 'Sends the message and goes on at once.'),
    command('broadcast_and_wait', '', 'Sends the message and waits until its functions have ended.'),
  ],
);

/**
 * Given to each function that stands outside a class, which has no class to take a category from.
 * method copies it into the row, so one object can serve them all.
 */
const control = { category: 'control' };

/**
 * There is a single part, so nothing is replaced by a later one. Every class used in a program
 * must be in this list, since declaring it above is not enough. The bar before each function's
 * name keeps it Python only, and all three return void.
 */
export const pelloApi: RobotApi = robotApi(['pello'], {
  enums,
  classes: [drivetrain, motor, magnet, bumper, eye, inertial, timer, printing, message],
  members: [
    method('|wait', seconds, 'void', 'Waits for the given time.', control),
    method(
      '|start_thread',
      'function: callback',
      'void',
      'Runs the function beside the rest of the program.',
      control,
    ),
    method('|stop_program', '', 'void', 'Ends the program and stops the robot.', control),
  ],
});
