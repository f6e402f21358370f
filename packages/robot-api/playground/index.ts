/** The libraries of the virtual robots, which exist in Python only. A robot has the classes of its devices. */
import { apiClass, field, method, robotApi } from '../define';
import { programBasics } from '../programs';
import { command, constants, kind } from '../pythonRows';
import type { ApiClass, ApiMember, RobotApi } from '../types';

/**
 * The first text of each row is the type that parameter lists further down name, such as mode:
 * BrakeType, so a rename has to be made in both places. Constants stand alone in a program unless
 * the row ends with false. ObjectSizeType is such a row: its NONE and MEDIUM are also in Color and
 * PenWidth, whose constants do stand alone. That is also why set_light has the default
 * LedStateType.ON, but energize plain BOOST. TimeUnits is missing here because programBasics
 * brings it.
 */
const enums = [
  constants('DirectionType', 'Which way to drive or spin.', 'FORWARD REVERSE'),
  constants('TurnType', 'Which way to turn.', 'LEFT RIGHT'),
  constants('DistanceUnits', 'Units of length.', 'MM INCHES STEPS'),
  constants('RotationUnits', 'Units of angle.', 'DEGREES TURNS'),
  constants('VelocityUnits', 'Units of speed.', 'PERCENT RPM DPS VOLT'),
  constants('CurrentUnits', 'Units of current.', 'AMP'),
  constants('BrakeType', 'How a motion ends.', 'BRAKE COAST HOLD'),
  constants('Color', 'Colours by name.', 'NONE RED GREEN BLUE YELLOW ORANGE PURPLE CYAN WHITE BLACK'),
  constants('Axis', 'X runs to the east, Y to the north.', 'X Y'),
  constants('Until', 'What ends a drive.', 'OBJECT CRASH'),
  constants('PenPosition', 'Whether the pen draws.', 'UP DOWN'),
  constants('PenWidth', 'How wide the pen draws.', 'EXTRA_THIN THIN MEDIUM WIDE EXTRA_WIDE'),
  constants('MagnetState', 'Whether the magnet holds.', 'BOOST DROP'),
  constants('Sound', "The robot's sounds.", 'HONK DOORBELL CRASH CHIME TADA'),
  constants('GameObject', 'What there is in Dustrun.', 'MINERALS ENEMY BASE OBSTACLE HAZARD DUSTRUN'),
  constants('LedStateType', 'Whether a lamp shines.', 'ON OFF', false),
  constants('ObjectSizeType', 'How large an object looks.', 'NONE SMALL MEDIUM LARGE', false),
  constants(
    'GameElements',
    'What the camera can tell apart.',
    'MOBILE_GOAL RED_RING BLUE_RING BEAM BLUE_PIN RED_PIN ORANGE_PIN BLUE_BLOCK RED_BLOCK',
    false,
  ),
  // Commands that take only some of these.
  kind('PrintColor', 'What the console prints in.', 'RED GREEN BLUE YELLOW ORANGE PURPLE CYAN WHITE BLACK'),
  kind('PenColor', 'What the pen draws in.', 'BLACK RED GREEN BLUE'),
  kind('Channel', 'What light is mixed from.', 'RED GREEN BLUE'),
  kind('Target', 'What the robot drives to.', 'MINERALS ENEMY BASE'),
  kind('Surroundings', 'What the robot sees and smells.', 'MINERALS ENEMY BASE OBSTACLE HAZARD'),
  kind('ShaftUnits', 'Units of speed.', 'RPM DPS'),
  kind('PercentUnits', 'Percent.', 'PERCENT'),
  kind('MotorCurrentUnits', 'Units of current.', 'AMP PERCENT'),
];

/**
 * The bar parts the two spellings of a name, C++ before it and Python after it. With nothing
 * before the bar, membersOf finds the row for Python only. The parameter list comes before the
 * help here, while reading in pythonRows takes them the other way round. All are strings, so the
 * compiler does not notice a swap.
 */
const number = (name: string, list: string, help: string) => method(`|${name}`, list, 'number', help);
/**
 * Takes its texts in the same order as number, and differs only in the boolean that the method
 * returns.
 */
const asks = (name: string, list: string, help: string) => method(`|${name}`, list, 'boolean', help);
/**
 * The second text is put into a sentence, so it has to be a clause without a capital or a full
 * stop: 'it is free again' becomes 'Runs the function when it is free again.' The one parameter is
 * the callback, and registering it returns nothing.
 */
const on = (name: string, when: string) =>
  command(name, 'callback: callback', `Runs the function when ${when}.`);
/**
 * Returns a marked copy and leaves the given row as it was. Many of the marked rows are second
 * names for something that is listed too, as pressed is for on_pressed and object_distance for
 * get_distance. The row stays in its class, so code that looks members up still finds it. For an
 * instance called gps, playgroundApi takes the mark off again.
 */
const unlisted = (member: ApiMember): ApiMember => ({ ...member, isUnlisted: true });

/**
 * This and the next constants are pieces of parameter lists, joined by a comma and a blank. For
 * drive_for they give 'direction: DirectionType = FORWARD, distance: number = 200, units?:
 * DistanceUnits = MM, wait?: boolean'. A change to a piece reaches every row that uses it.
 */
const way = 'direction: DirectionType = FORWARD';
/**
 * Turns take LEFT or RIGHT, from a type of their own, so that FORWARD cannot be given to them.
 */
const side = 'direction: TurnType = RIGHT';
/**
 * The question mark makes the unit optional. In a joined list it has to come after the parameters
 * that are required, as Python wants it.
 */
const length = 'units?: DistanceUnits = MM';
/**
 * Serves both as the end of a longer list, as in turn_for, and as the whole list of a reading such
 * as heading, whose unit then says what the result is counted in.
 */
const angle = 'units?: RotationUnits = DEGREES';
/**
 * VelocityUnits also has RPM, DPS and VOLT. Where only percent makes sense, as for torque or the
 * lamp's power, the rows use the next constant instead.
 */
const speed = 'units?: VelocityUnits = PERCENT';
/**
 * PercentUnits has the single value PERCENT, so the parameter can be written out but changes
 * nothing.
 */
const percent = 'units?: PercentUnits = PERCENT';
/**
 * Stands last in the lists of moves that have an end, such as drive_for or spin_to_position. The
 * commands that run until another command, drive, turn and spin, do not have it.
 */
const waits = 'wait?: boolean';
/**
 * Three constants describe a parameter called thing, each with the type that fits its commands.
 * This one allows the whole of GameObject, including DUSTRUN, which the other two types leave out.
 */
const object = 'thing: GameObject = MINERALS';
/**
 * Only MINERALS, ENEMY and BASE can be driven to, so OBSTACLE and HAZARD are not offered to go_to,
 * turn_to and drive_to.
 */
const target = 'thing: Target = MINERALS';
/**
 * Adds OBSTACLE and HAZARD to what can be driven to, since the robot can see and smell these as
 * well.
 */
const sensed = 'thing: Surroundings = MINERALS';
/**
 * Four parameters in one piece, shared by set_pen_color_rgb and fill. The scales differ: the three
 * colours go from 0 to 255, the opacity from 0 to 100, so 100 is fully opaque but a colour part of
 * 100 is less than half.
 */
const color = 'red: number = 255, green: number = 200, blue: number = 0, opacity?: number<percent> = 100';

/**
 * Spread into both the drivetrain and the motor, after their own rows. The help therefore has to
 * be true of wheels as well as of a single motor, and a row added here turns up in both classes.
 */
const mover = [
  command('stop', '', 'Stops the motion.'),
  command('set_stopping', 'mode: BrakeType = BRAKE', 'With COAST it rolls on for a moment after a stop.'),
  command(
    'set_timeout',
    'time: number = 5, units: TimeUnits = SECONDS',
    'Gives up a move that takes longer.',
  ),
  number('velocity', speed, 'How fast it moves now.'),
  asks('is_done', '', 'Whether the last move has ended.'),
];

/**
 * Heading and rotation are two counts. The heading stays within one turn, the rotation counts on:
 * after 450 degrees to the right from 0 the heading is 90 and the rotation 450. The two turning
 * commands differ accordingly. With both counts at 350, turn_to_heading(10) turns 20 degrees to
 * the right, while turn_to_rotation(10) turns 340 degrees back. Each count has its own command to
 * set it.
 */
const drivetrain = [
  command('drive', way, 'Drives until another command or Stop.'),
  command('drive_for', `${way}, distance: number = 200, ${length}, ${waits}`, 'Drives this far.'),
  command('drive_until', `${way}, event: Until = OBJECT, ${waits}`, 'Drives until something is in the way.'),
  command('turn', side, 'Turns until another command or Stop.'),
  command('turn_for', `${side}, angle: number = 90, ${angle}, ${waits}`, 'Turns this far on the spot.'),
  command(
    'turn_to_heading',
    `heading: number = 90, ${angle}, ${waits}`,
    'Turns the shorter way to this heading.',
  ),
  command(
    'turn_to_rotation',
    `rotation: number = 90, ${angle}, ${waits}`,
    'Turns until the rotation is this.',
  ),
  command('set_drive_velocity', `velocity: number = 50, ${speed}`, 'Sets how fast it drives.'),
  command('set_turn_velocity', `velocity: number = 50, ${speed}`, 'Sets how fast it turns.'),
  command('set_heading', `heading: number = 0, ${angle}`, 'Calls the way that it faces now by this heading.'),
  command('set_rotation', `rotation: number = 0, ${angle}`, 'Counts the rotation on from this value.'),
  number('heading', angle, 'Where it faces, from 0 to 360 degrees clockwise.'),
  number('rotation', angle, 'How far it has turned in all.'),
  asks('is_moving', '', 'Whether it drives or turns.'),
  ...mover,
];

/**
 * Kept apart from the drivetrain's rows because only a robot that also has the ai device gets
 * them; playgroundApi appends them then. drive_to does not turn, so it reaches the thing only if
 * the robot faces it already. turn_to followed by drive_to does in two steps what go_to does in
 * one.
 */
const towardsObjects = [
  command(
    'go_to',
    `${target}, ${waits}`,
    'Turns to the nearest one that the robot knows of, and drives there.',
  ),
  command('turn_to', `${target}, ${angle}, ${waits}`, 'Turns to the nearest one that the robot knows of.'),
  command('drive_to', `${target}, ${waits}`, 'Drives straight on for as far as the nearest one is away.'),
];

/**
 * One list for two types of device, electromagnet and magnet. Their classes differ in name and
 * help, but a row added here appears in both.
 */
const magnet = [
  command('energize', 'state: MagnetState = BOOST', 'Picks up what lies in front of the robot, or drops it.'),
];

/** By the type of device: its class, the toolbox's category, and its members. */
const devices: Record<string, [name: string, category: string, help: string, members: ApiMember[]]> = {
  drivetrain: ['Drivetrain', 'drivetrain', "The robot's wheels.", drivetrain],
  motor: [
    'Motor',
    'motion',
    'A motor that lifts or gathers.',
    [
      command(
        'spin',
        `${way}, velocity?: number, units?: VelocityUnits`,
        'Spins until another command or Stop.',
      ),
      command('spin_for', `${way}, angle: number = 90, ${angle}, ${waits}`, 'Spins this far.'),
      command(
        'spin_to_position',
        `angle: number = 90, ${angle}, ${waits}`,
        'Spins until its position is this.',
      ),
      command('set_velocity', `velocity: number = 50, ${speed}`, 'Sets how fast it spins.'),
      command('set_position', `position: number = 0, ${angle}`, 'Counts the position on from this value.'),
      command(
        'set_max_torque',
        `torque: number = 50, ${percent}`,
        'A weak motor cannot keep up a high speed.',
      ),
      number('position', angle, 'How far it has spun.'),
      number('current', 'units?: MotorCurrentUnits = AMP', 'The current that it draws.'),
      asks('is_spinning', '', 'Whether it spins.'),
      ...mover,
    ],
  ],
  pen: [
    'Pen',
    'looks',
    'Draws on the floor under the middle of the robot.',
    [
      command('move', 'position: PenPosition = DOWN', 'While it is down, the pen draws.'),
      command('set_pen_width', 'width: PenWidth = MEDIUM', 'Sets how wide it draws.'),
      command('set_pen_color', 'color: PenColor = RED', 'Draws in BLACK, RED, GREEN or BLUE.'),
      command(
        'set_pen_color_rgb',
        color,
        'Mixes a colour from parts of 0 to 255; the opacity is in percent.',
      ),
      command('fill', color, 'Colours the area that the robot stands in.'),
    ],
  ],
  electromagnet: ['Electromagnet', 'magnet', 'Carries one disk.', magnet],
  magnet: ['Magnet', 'magnet', 'Carries one thing.', magnet],
  bumper: [
    'Bumper',
    'sensing',
    'Feels when the robot runs into something.',
    [
      asks('pressing', '', 'Whether it touches something.'),
      on('on_pressed', 'it touches something'),
      on('on_released', 'it is free again'),
      unlisted(on('pressed', 'it touches something')),
      unlisted(on('released', 'it is free again')),
    ],
  ],
  distance: [
    'Distance',
    'sensing',
    'Measures the way to the next thing, up to 3000 mm.',
    [
      asks('found_object', '', 'Whether something is within its reach.'),
      number('get_distance', length, 'How far the next thing is.'),
      number('object_velocity', '', 'How fast the thing comes nearer, in metres a second.'),
      method('|object_size', '', 'ObjectSizeType', 'How large the thing looks.'),
      unlisted(asks('is_object_detected', '', 'Whether something is within its reach.')),
      unlisted(number('object_distance', length, 'How far the next thing is.')),
    ],
  ],
  optical: [
    'Optical',
    'sensing',
    'An eye that sees colours.',
    [
      asks('near_object', '', 'Whether a thing is right in front of it.'),
      asks('detect', 'color: Color = RED', 'Whether it sees this colour.'),
      asks(
        'detect_between',
        'one: text = "#000000", other: text = "#808080"',
        'Whether its colour lies between the two.',
      ),
      method('|color', '', 'Color', 'The colour that it sees.'),
      number('rgb_value_of', 'channel: Channel = RED', 'How much RED, GREEN or BLUE it sees, from 0 to 255.'),
      number('brightness', percent, 'How bright it is there, in percent.'),
      number('hue', '', 'The colour as an angle on the colour wheel.'),
      command(
        'set_light',
        'state: LedStateType = LedStateType.ON',
        'With its lamp on, things look brighter.',
      ),
      command('set_light_power', `power: number = 50, ${percent}`, 'Sets how bright its lamp is.'),
      on('object_detected', 'a thing comes near'),
      on('object_lost', 'the thing is gone'),
      unlisted(asks('is_near_object', '', 'Whether a thing is right in front of it.')),
    ],
  ],
  location: [
    'Location',
    'sensing',
    'Knows where the robot is. The middle of the playground is 0, 0.',
    [
      number('position', `axis: Axis = X, ${length}`, 'Where the robot is along this axis.'),
      number('position_angle', angle, 'Where the robot faces, clockwise from north.'),
      unlisted(number('x_position', length, 'How far east the robot is.')),
      unlisted(number('y_position', length, 'How far north the robot is.')),
      unlisted(number('heading', angle, 'Where the robot faces, clockwise from north.')),
    ],
  ],
  rotation: [
    'Rotation',
    'sensing',
    "Counts the turns of the arm's shaft.",
    [
      command('set_position', `position: number = 0, ${angle}`, 'Counts the position on from this value.'),
      number('position', angle, 'How far the shaft has turned.'),
      number('angle', angle, 'Its angle, from 0 to 360 degrees.'),
      number('velocity', 'units?: ShaftUnits = RPM', 'How fast the shaft turns.'),
    ],
  ],
  aivision: [
    'AiVision',
    'ai_vision',
    'A camera that knows the game elements. Its picture is 320 by 240 dots.',
    [
      method(
        '|take_snapshot',
        'kind?: Snapshot = AiVision.ALL_AIOBJS',
        'AiObject[]',
        'What it sees now, the largest first.',
      ),
      field('|ALL_AIOBJS', 'Snapshot', 'Every kind of game element.', { isStatic: true }),
      field('|NO_OBJECTS', 'AiObject[]', 'A snapshot of nothing.', { isStatic: true }),
    ],
  ],
  datasensor: [
    'DataSensor',
    'sensing',
    'Collects the measurements of the stations.',
    [
      command('collect_data', '', 'Takes one measurement from the station that is near.'),
      asks('is_station_connected', '', 'Whether a station is near enough.'),
      number('station_type', '', 'The number of that station, or 0.'),
      number('data_count', '', 'How many measurements have been collected.'),
      field('|data_point', 'number[]', 'The measurements so far.'),
    ],
  ],
  ai: [
    'Dustrun',
    'actions',
    "The Dustrun robot's own actions and senses.",
    [
      command('pickup', object, 'Stores minerals that lie beside the robot.'),
      command('drop', object, 'Puts stored minerals down. In the base they bring experience.'),
      command('use', object, 'Charges the battery with minerals.'),
      command(
        'absorb_radiation',
        'thing: GameObject = ENEMY',
        'Weakens an enemy that is near, and charges the battery.',
      ),
      command(
        'standby',
        'battery: number<percent> = 50',
        'Lets the days pass until the battery is down to this.',
      ),
      asks('sees', sensed, 'Whether one is in front of the robot, within 1000 mm.'),
      asks('smells', sensed, 'Whether one is anywhere within 800 mm.'),
      number('smell_direction', sensed, 'How far to turn right to face the nearest one that it smells.'),
      number('angle', sensed, 'How far to turn right to face the nearest one that it sees, or the base.'),
      number('get_distance', `${sensed}, ${length}`, 'How far the nearest one is that it sees, or the base.'),
      number('location', `${object}, axis: Axis = X, ${length}`, 'Where that one is.'),
      number('battery', '', "The battery's charge, in percent."),
      number('minerals_stored', '', 'How many minerals it carries.'),
      number('storage_capacity', '', 'How many minerals it can carry.'),
      number('level', '', "The robot's level."),
      number('exp', '', "The robot's experience."),
      asks('under_attack', '', 'Whether an enemy drains the battery.'),
      number('enemy_level', '', 'The level of the nearest enemy in sight.'),
      number('enemy_radiation', '', 'How much radiation that enemy has left.'),
      on('on_under_attack', 'an enemy attacks'),
      on('on_level_up', 'the robot reaches the next level'),
    ],
  ],
};

/**
 * Given to timer_event as its own category, because the Brain class around it is in the category
 * sound. Rows without such an option have only their class's category to go by.
 */
const events = { category: 'events' };

/**
 * These classes belong to every robot, whatever its devices. They hang together by text: the
 * Brain's field screen has the type Screen, and that class names its instance brain.screen; the
 * same goes for the timer. Renaming a field means changing the type's instance too. The timer's
 * unlisted event does the same as the Brain's timer_event, but has no default for the
 * milliseconds.
 */
const brain: ApiClass[] = [
  apiClass('|Brain', "The robot's computer.", { category: 'sound', instance: '|brain' }, [
    field('|screen', 'Screen', 'Prints into the console.'),
    field('|timer', 'Timer', 'Counts the time since the start.'),
    command('play_sound', 'sound: Sound = HONK', 'Plays a sound.'),
    method(
      '|timer_event',
      'callback: callback, milliseconds: number<milliseconds> = 1000',
      'void',
      'Runs the function at that time.',
      events,
    ),
    unlisted(command('program_stop', '', 'Ends the program.')),
  ]),
  apiClass('|Screen', 'Prints into the console.', { category: 'console', instance: '|brain.screen' }, [
    command('print', '...values: any = "Hello", precision?: count', 'Prints, and stays in the row.'),
    command('next_row', '', 'Goes on in a new row.'),
    command('clear_screen', '', 'Empties the console.'),
    command('set_print_color', 'color: PrintColor = RED', 'Prints in this colour from now on.'),
    unlisted(command('set_cursor', 'row: count, column: count', 'Starts a new row, unless it is the first.')),
  ]),
  apiClass('|Timer', 'Counts the time since the start.', { category: 'sensing', instance: '|brain.timer' }, [
    number('time', 'units: TimeUnits = SECONDS', 'The time since the start, or since it was cleared.'),
    command('clear', '', 'Counts from 0 again.'),
    unlisted(
      command(
        'event',
        'callback: callback, milliseconds: number<milliseconds>',
        'Runs the function at that time.',
      ),
    ),
  ]),
];

/**
 * Stays out of the list of enums because its one value is a static field of AiVision, a class that
 * only robots with that camera have. The value is written with its class in front, exactly as the
 * default of take_snapshot is, and the two texts have to stay alike.
 */
const snapshot = kind('Snapshot', 'What the camera looks for.', 'AiVision.ALL_AIOBJS');
/**
 * Has neither an instance nor a constructor, since a program gets these objects from take_snapshot
 * and does not make them. The help of the six numbers comes from their names: the replacement puts
 * a blank before the X or Y, so centerX reads 'Its center X in the picture, in dots.' and width
 * stays as it is. Only the first such letter is replaced, which is enough for names with one.
 */
const aiObject = apiClass('|AiObject', "A game element in the camera's picture.", { category: 'ai_vision' }, [
  field('|id', 'GameElements', 'What it is.'),
  ...['width', 'height', 'centerX', 'centerY', 'originX', 'originY'].map((name) =>
    field(`|${name}`, 'number', `Its ${name.replace(/[XY]/, ' $&')} in the picture, in dots.`),
  ),
]);

/**
 * Functions at the top level have no class whose category they could take, so they carry this one
 * themselves.
 */
const control = { category: 'control' };
/**
 * What a program can call without an object, besides what programBasics adds, such as wait.
 * brain_inertial has no class of its own: its type is Drivetrain, so findClass leads from it to
 * the drivetrain's rows, and its heading is the drivetrain's heading.
 */
const members = [
  field('|brain_inertial', 'Drivetrain', "The robot's own gyro, which is that of its drivetrain.", {
    isUnlisted: true,
  }),
  method(
    '|lumora_thread',
    'callback: callback',
    'void',
    'Runs the function beside the rest of the program.',
    control,
  ),
  method('|stop_project', '', 'void', 'Stops the robot and ends the program.', control),
];

/** The library of a robot with these devices. Without any it has the classes of all. */
export function playgroundApi(
  module = 'pelmora_lumora',
  own?: readonly { type: string; pyName: string }[],
): RobotApi {
  // No list and an empty list mean opposite things. When own is undefined, each type counts as
  // present; when it is an empty array, none does, and only the brain's classes are left.
  const has = (type: string) => !own || own.some((device) => device.type === type);
  // Goes through the table of devices and not through own. The classes therefore come in the
  // table's order, two devices of one type give a single class, and a type that the table does not
  // know is passed over without an error.
  const classes = Object.entries(devices)
    .filter(([type]) => has(type))
    .map(([type, [name, category, help, rows]]) => {
      // The instance is called what the robot's first device of this type is called: a pen with
      // the pyName marker gives '|marker', and a second pen's name is not used. Without own the
      // type itself serves, which gives '|pen'. The name gps below can only come from a pyName,
      // since the table has no such type.
      const instance = `|${own?.find((device) => device.type === type)?.pyName ?? type}`;
      // The table's key is kept as deviceClass, so the class can be traced back to its type of
      // device even when the instance has another name. All device classes get the same
      // constructor, with a name and a port.
      const options = { category, instance, deviceClass: type, constructors: ['name: text, port: count'] };
      // A competition robot's GPS is also asked as the real one is.
      const offered = instance === '|gps' ? rows.map((row) => ({ ...row, isUnlisted: false })) : rows;
      // Both devices are needed: the drivetrain to move, and ai for the objects to move to. A call
      // without own passes both tests, so the full library has these commands too.
      const more = type === 'drivetrain' && has('ai') ? towardsObjects : [];
      // Spreading makes a new array for each call. The tables above are shared by all robots, and
      // appending to them directly would let one robot's commands show up in the next one's
      // library.
      return apiClass(`|${name}`, help, options, [...offered, ...more]);
    });
  // The snapshot kind and the AiObject class are added together with AiVision, because
  // take_snapshot names both in its parameter and its result. The other enums are passed whole,
  // even if the robot lacks the device that uses them; a robot without a pen still has PenColor.
  return robotApi([module], programBasics, {
    enums: has('aivision') ? [...enums, snapshot] : enums,
    classes: [...brain, ...classes, ...(has('aivision') ? [aiObject] : [])],
    members,
  });
}
