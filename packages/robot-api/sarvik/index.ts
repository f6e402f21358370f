/** The Python library of the camera robot. */
import {
  attitude,
  controller,
  GET_DATA_HELP,
  numbered,
  programStop,
  screen,
  sharedClasses,
  sharedEnums,
  sound,
  waits,
} from '../cameraRobots/shared';
import { apiClass, method, robotApi } from '../define';
import { programBasics, threads } from '../programs';
import { command, constants, kind, part, question, reading } from '../pythonRows';
import type { ApiMember, RobotApi } from '../types';

/**
 * Moves a single row into another category than its class has: Robot is in motion, but its battery
 * level, name and has_ questions belong with the sensors. It returns a copy. Since it takes just
 * one parameter, it can be handed to map directly, and the index that map also passes is ignored.
 */
const sensing = (member: ApiMember): ApiMember => ({ ...member, category: 'sensing' });
/**
 * Builds the class of one part of the robot and works out its instance from the name: Kicker gives
 * '|robot.kicker'. The Robot class lowers the same names for its fields, so path and field agree.
 * This works for names of one word, because nothing puts an underscore between two. Screen and
 * Sound do not come through here; their shared builders are given the path as text.
 */
const ofRobot = (name: string, help: string, category: string, members: ApiMember[]) =>
  apiClass(`|${name}`, help, { category, instance: `|robot.${name.toLowerCase()}` }, members);
/**
 * Shared by turn and turn_for. turn_to does without it, because there the heading decides which
 * way is shorter. No unit follows, unlike in the playground's rows: angles here are typed
 * number<degrees>, so the unit is fixed.
 */
const side = 'direction: TurnType = RIGHT';

/**
 * The first rows make a field for each of eight parts, with the class name as its type, so a name
 * added there needs a class of that name in the list below. Angles run clockwise from straight
 * ahead: 90 is right, 180 is backwards. The has_ questions are made from the names of things,
 * where the underscore stays in the method but becomes a blank in the help: orange_barrel gives
 * has_orange_barrel and 'True when the orange barrel is in the kicker.' The inner list exists so
 * that sensing is applied to just those rows and not to the motions before them.
 */
const robot = apiClass('|Robot', 'The robot.', { category: 'motion', instance: '|robot' }, [
  ...['Kicker', 'Led', 'Emoji', 'Screen', 'Sound', 'Vision', 'Inertial', 'Link'].map((name) =>
    part(name.toLowerCase(), name, 'A part of the robot.'),
  ),
  command(
    'move_for',
    `distance: number<millimetres> = 100, angle: number<degrees> = 0, ${waits}`,
    'Moves so many millimetres. The angle 0 is forward, 90 is right.',
  ),
  command('move_at', 'angle: number<degrees> = 0', 'Moves at this angle until it is told otherwise.'),
  command(
    'move_with_vectors',
    'forward: number<percent> = 50, rightward: number<percent> = 0, rotation: number<percent> = 0',
    'Moves and turns at once, each in percent.',
  ),
  command('turn', side, 'Turns until it is told otherwise.'),
  command('turn_for', `${side}, angle: number<degrees> = 90, ${waits}`, 'Turns by this angle.'),
  command('turn_to', `heading: number<degrees> = 90, ${waits}`, 'Turns the short way to face this heading.'),
  command('stop_all_movement', '', 'Stops moving and turning.'),
  command('set_move_velocity', 'percent: number<percent> = 50', 'Sets how fast the robot moves from now on.'),
  command('set_turn_velocity', 'percent: number<percent> = 50', 'Sets how fast the robot turns from now on.'),
  command(
    'set_xy_position',
    'x: number<millimetres> = 0, y: number<millimetres> = 0',
    'The place where the robot is now gets this position.',
  ),
  reading('get_x_position', 'How far to the right of its start the robot is, in millimetres.'),
  reading('get_y_position', 'How far ahead of its start the robot is, in millimetres.'),
  question('is_move_active', 'True while the robot moves.'),
  question('is_turn_active', 'True while the robot turns.'),
  question('is_stopped', 'True when the robot stands still.'),
  ...[
    reading('get_battery_level', 'How full the battery is, in percent.'),
    method('|get_name', '', 'text', "The robot's name."),
    ...['ball', 'barrel', 'orange_barrel', 'blue_barrel'].map((thing) =>
      question(`has_${thing}`, `True when the ${thing.replace('_', ' ')} is in the kicker.`),
    ),
  ].map(sensing),
  programStop,
]);

/**
 * Two sorts of classes stand here. The robot's parts have an instance and no constructor, as a
 * program finds them ready under robot. Colordesc and Codedesc are the reverse: a program makes
 * them, they have no members, and they serve as arguments for get_data. In that method's parameter
 * the bars part the four types it takes, unlike the bar in a name, which parts two spellings. A
 * Codedesc is built from Colordesc objects, so the colours have to be made first.
 */
const classes = [
  robot,
  ofRobot('Kicker', 'The kicker at the front.', 'motion', [
    command('kick', 'force: KickType = MEDIUM', 'Kicks what is in the kicker.'),
    command('place', '', 'Puts what is in the kicker down gently.'),
  ]),
  ofRobot('Led', 'The six lights.', 'looks', [
    command('on', 'led: LedType = ALL_LEDS, color: Color = GREEN', 'Lets a light shine.'),
    command('off', 'led: LedType = ALL_LEDS', 'Switches a light off.'),
  ]),
  ofRobot('Emoji', "The robot's face.", 'looks', [
    command('show', 'emoji: EmojiType = HAPPY, look?: LookType', 'Shows a face on the screen.'),
    command('hide', '', 'Takes the face off the screen.'),
    command('act', 'emoji: EmojiType = HAPPY', 'Acts a feeling out, with face, lights, sound and moves.'),
  ]),
  screen('robot.screen', []),
  sound('robot.sound'),
  ofRobot('Vision', 'The camera.', 'sensing', [
    method(
      '|get_data',
      'kind: Detection|Colordesc|Codedesc|Tag = SPORTS_BALL',
      'VisionObject[]',
      GET_DATA_HELP,
    ),
    command('show', '', 'Shows on the screen what the camera finds.'),
    command('hide', '', "Takes the camera's findings off the screen."),
  ]),
  ofRobot('Inertial', 'The motion sensor.', 'sensing', [
    ...attitude(),
    reading('get_rotation', 'How far the robot has turned, in degrees, counting on through whole turns.'),
    reading(
      'get_acceleration',
      'The push along an axis; 1 is as strong as gravity.',
      'axis: AxisType = XAXIS',
    ),
    reading('get_turn_rate', 'Degrees a second around an axis.', 'axis: AxisType = ZAXIS'),
    command('reset_heading', '', 'The direction the robot looks now gets heading 0.'),
    command('reset_rotation', '', 'Starts the rotation again at 0.'),
    command('set_crash_sensitivity', 'sensitivity: Sensitivity = NORMAL', 'Sets how small a bump counts.'),
    command('crashed', 'callback: callback', 'Runs the function whenever the robot bumps into something.'),
  ]),
  ofRobot('Link', 'Messages to and from another robot.', 'events', [
    command(
      'send',
      'message: text = "Hello", number?: number',
      'Sends a message, with a number if you like.',
    ),
    method('|receive', '', 'text', 'Waits for the next message and answers it.'),
    reading('get_number', 'The number that came with the last message.'),
    question('is_connected', 'True while another robot is linked.'),
    question('is_message_available', 'True when a message waits.'),
  ]),
  ...controller(['up', 'down', 'left', 'right', 'stick'], 2, [
    question('is_connected', 'True while the controller is linked to the robot.'),
  ]),
  apiClass(
    '|Colordesc',
    'A colour that the camera was taught.',
    {
      constructors: ['id: count, red: number, green: number, blue: number, hue: number, saturation: number'],
    },
    [],
  ),
  apiClass('|Codedesc', 'Colours side by side.', { constructors: ['id: count, ...colors: Colordesc'] }, []),
  ...sharedClasses,
];

/**
 * Made once, when the module loads, since the robot's parts are fixed; playgroundApi has to be a
 * function because devices vary. The waiting, messages and threads come from the first two groups
 * of rows. Defaults in the rows above, such as MEDIUM, SPORTS_BALL or XAXIS, are constants from
 * these enums, repeated as text, so a renamed constant has to be changed there as well. ALL_LEDS
 * is joined to the numbered lights by a blank, because constants splits its text at blanks. The
 * picture and sound slots are kinds, as the library has no name for their type.
 */
export const sarvikApi: RobotApi = robotApi(['orvane'], programBasics, threads, {
  classes,
  enums: [
    ...sharedEnums,
    constants('KickType', 'How hard a kick is.', 'SOFT MEDIUM HARD'),
    constants(
      'LedType',
      'A light, counted from the front left around the back.',
      `${numbered('LED', 1, 6)} ALL_LEDS`,
    ),
    constants('EmojiType', 'A face.', 'HAPPY SAD SILLY ANGRY EXCITED SURPRISED SLEEPY LOVING'),
    constants('LookType', 'Where a face looks.', 'LOOK_FORWARD LOOK_LEFT LOOK_RIGHT'),
    constants('SoundType', 'A built-in sound.', 'SUCCESS FAULT HONK DOORBELL CRASH DETECTED'),
    constants('AxisType', 'Forward, rightward and downward.', 'XAXIS YAXIS ZAXIS'),
    constants('Sensitivity', 'How small a bump counts.', 'LOW NORMAL HIGH'),
    constants(
      'Detection',
      'Something to look for.',
      'SPORTS_BALL ORANGE_BARREL BLUE_BARREL SARVIK_ROBOT ALL_TAGS ALL_VISION',
    ),
    kind('UserImages', "One of the robot's picture slots.", numbered('IMAGE', 1, 10)),
    kind('UserSounds', "One of the robot's sound slots.", numbered('SOUND', 1, 10)),
  ],
});
