/** The Python of the camera robot's blocks. */
import { MM_PER_INCH } from '@pelmora/basics';
import { BlockEditor } from '../../../BlockEditorAccess';
import {
  convertDirection,
  convertDistanceUnit,
  degreeFromDirection,
} from '../../../Blocks/Sarvik/Sarvik_Helpers';
import { andWait as wait } from '../../common';
import {
  type Block,
  defineGenerators,
  field,
  fieldOf,
  hat,
  input,
  type Slot,
  statement,
  upperCase,
  value,
} from '../../rows';
import {
  controllerAndTimerRows,
  factors,
  lines,
  playNoteRow,
  screenRows,
  seen,
  sightingRows,
} from '../CameraRobots/twins';
import { randomWithFraction, text } from '../values';

/**
 * The field's name is fixed, so slots called `angle`, `side` or `direction` all read DIRECTION.
 */
const direction = field((stored) => convertDirection(stored.toUpperCase()), 'DIRECTION');
/**
 * The conversion to degrees starts from the converted direction, not from the word stored in the
 * field.
 */
const angle: Slot = (...slot) => degreeFromDirection(direction(...slot));
/**
 * `name` is the field that holds the unit: UNITS in the moves, but DISTANCE in the position
 * reporter. The comparison is made after conversion, so it depends on the helper's spelling
 * `INCHES` and not on how the block stores the unit.
 */
const isInches = (block: Block, name: string) =>
  convertDistanceUnit(fieldOf(block, name).toUpperCase()) === 'INCHES';
/**
 * Inches are turned into millimetres by a factor written into the program: 5 inches become `5 * `
 * and the value of MM_PER_INCH. The MULTIPLICATIVE order keeps a nested sum together under that
 * factor. The slot's own name is ignored.
 */
const distance: Slot = (block, _, generator) =>
  input('MULTIPLICATIVE')(block, 'DISTANCE', generator) +
  (isInches(block, 'UNITS') ? ` * ${MM_PER_INCH}` : '');

/**
 * In the position reporter the field names are crossed: UNITS completes the method's name, so `X`
 * gives `robot.get_x_position()`, and DISTANCE holds the unit. For inches the result is divided,
 * and the order must then change to MULTIPLICATIVE. If it stayed FUNCTION_CALL, a surrounding
 * block could put the division beside another operator without brackets and change the result.
 */
const motionRows = () => [
  statement('motion_move_direction', 'robot.move_at({angle})', { angle }),
  statement('motion_move_at_angle', 'robot.move_at({ANGLE})'),
  statement('motion_move_direction_for', 'robot.move_for({distance}, {angle}{wait})', {
    angle,
    distance,
    wait,
  }),
  statement('motion_move_at_angle_for', 'robot.move_for({distance}, {ANGLE}{wait})', {
    ...factors('ANGLE'),
    distance,
    wait,
  }),
  statement('motion_turn_direction', 'robot.turn({direction})', { direction }),
  statement('motion_turn_direction_for', 'robot.turn_for({direction}, {DISTANCE}{wait})', {
    direction,
    ...factors('DISTANCE'),
    wait,
  }),
  statement('motion_turn_to_heading', 'robot.turn_to({HEADING}{wait})', { ...factors('HEADING'), wait }),
  statement(
    'motion_move_with_controller',
    lines(
      '# Move with controller',
      'robot.move_with_vectors(',
      '  controller.axis1.position() * 1.5,',
      '  0,',
      '  controller.axis2.position() * 0.7,',
      ')',
    ),
  ),
  statement('motion_stop_all_movement', 'robot.stop_all_movement()'),
  statement('motion_set_move_velocity', 'robot.set_move_velocity({VELOCITY})'),
  statement('motion_set_turn_velocity', 'robot.set_turn_velocity({VELOCITY})'),
  statement('motion_set_robot_position', 'robot.set_xy_position({X}, {Y})', factors('X', 'Y')),
  value(
    'motion_robot_position',
    (read, block) =>
      `robot.get_${read('UNITS').toLowerCase()}_position()${isInches(block, 'DISTANCE') ? ` / ${MM_PER_INCH}` : ''}`,
    (block) => (isInches(block, 'DISTANCE') ? 'MULTIPLICATIVE' : 'FUNCTION_CALL'),
  ),
  ...['move_active', 'turn_active', 'stopped'].map((state) =>
    value(`motion_robot_is_${state}`, `robot.is_${state}()`),
  ),
];

/**
 * The block becomes a loop that looks every 20 ms while the robot turns, and ends only when
 * something is seen. The bearing is relative to the robot, so it is added to the current heading:
 * at heading 90 a bearing of -10 gives a turn to 80. The first object in the data is the one used.
 * The loop keeps its data in `vision_data`, the same name that the get-data block assigns.
 */
const macroRow = () =>
  statement(
    'macro_turn_until',
    lines(
      '',
      '# Turn {side} until {target} is detected',
      'robot.turn({direction})',
      'while True:',
      '  vision_data = robot.vision.get_data({object})',
      '',
      '  if vision_data[0].exists:',
      '    # Turn to the object by adding your current heading and the vision bearing offset',
      '    robot.turn_to(robot.inertial.get_heading() + vision_data[0].bearing)',
      '    break',
      '  wait(20, MSEC)',
      '',
    ),
    {
      direction,
      // `side` and `target` only word the comment in the program, while `object` goes into the
      // call. Both of the latter read OBJECTNAME: `AprilTag ID 3` gives the object `TAG3` and the
      // target `AprilTag ID 3`. Other names stay as they are in the call and are put in small
      // letters in the comment, with the first underscore as a space.
      side: (...slot) => direction(...slot).toLowerCase(),
      object: field((name) => name.replace('AprilTag ID ', 'TAG'), 'OBJECTNAME'),
      target: field(
        (name) => (name.includes('AprilTag') ? name : name.toLowerCase().replace('_', ' ')),
        'OBJECTNAME',
      ),
    },
  );

/**
 * The LED field counts from 0 but the program's names count from 1: `0` gives `LED1`, `5` gives
 * `LED6`, and `6` stands for `ALL_LEDS`. The colour is compared after it is put in capitals, and
 * `OFF` picks a different call, one that takes no colour.
 */
const bodyRows = () => [
  statement('kicker_action', 'robot.kicker.kick({ACTION})'),
  statement('kicker_place_object', 'robot.kicker.place()'),
  statement(
    'led_set_led_color',
    (read) =>
      read('COLORS') === 'OFF' ? 'robot.led.off({LED}){comment}' : 'robot.led.on({LED}, {COLORS}){comment}',
    { LED: field((led) => (led === '6' ? 'ALL_LEDS' : `LED${Number(led) + 1}`)), COLORS: upperCase },
  ),
  statement('emoji_show', 'robot.emoji.show({EMOJI}, LOOK_{DIRECTION}){comment}', {
    EMOJI: upperCase,
    DIRECTION: upperCase,
  }),
  statement('emoji_hide', 'robot.emoji.hide(){comment}'),
  statement('emoji_act', 'robot.emoji.act({ACT}){comment}', { ACT: upperCase }),
  statement('sounds_play_sound', 'robot.sound.play({SOUND}{wait}){comment}', { wait }),
  statement('sounds_play_sound_file', 'robot.sound.play_file({SOUND}{wait}){comment}', { wait }),
  playNoteRow('robot.sound'),
  statement('sounds_stop_sound', 'robot.sound.stop(){comment}'),
  value('sounds_is_active', 'robot.sound.is_active()'),
  statement('screen_show_image_file', 'robot.screen.show_file({IMAGE}, x=0, y=0){comment}'),
  value('robot_battery_level', 'robot.get_battery_level()', 'MEMBER'),
  value('robot_get_name', 'robot.get_name()', 'MEMBER'),
  value('controller_is_connected', 'controller.is_connected()'),
  value('logic_random', randomWithFraction),
];

/**
 * Heading and rotation each give a reporter and a reset. The orientation row puts its AXIS field
 * into the method's name exactly as stored, whereas the acceleration and turn rate rows put it in
 * capitals to form a constant such as `XAXIS`.
 */
const inertialRows = () => [
  ...['heading', 'rotation'].flatMap((name) => [
    value(`inertial_get_${name}`, `robot.inertial.get_${name}()`),
    statement(`inertial_reset_${name}`, `robot.inertial.reset_${name}(){comment}`),
  ]),
  ...['acceleration', 'turn_rate'].map((name) =>
    value(`inertial_${name}`, `robot.inertial.get_${name}({AXIS}AXIS)`, 'FUNCTION_CALL', { AXIS: upperCase }),
  ),
  value('inertial_orientation', 'robot.inertial.get_{AXIS}()'),
  hat('inertial_when_crashed', { name: 'robot_crashed', event: 'robot.inertial.crashed' }),
  statement('inertial_set_crash_sensitivity', 'robot.inertial.set_crash_sensitivity({SENSITIVITY}){comment}'),
];

/**
 * DISPLAY and OBJECTNAME become parts of method names, so the values stored in those fields must
 * match the robot's Python names. PROPERTY needs a table for one value only: `tagID` is read as
 * `id`, and others pass unchanged.
 */
const visionRows = () => [
  statement('aivision_show_hide_aivision', 'robot.vision.{DISPLAY}(){comment}'),
  statement('aivision_get_data', 'vision_data = robot.vision.get_data({SIGNATURE}){comment}'),
  value('aivision_robot_has_object', 'robot.has_{OBJECTNAME}()'),
  value('aivision_object', '{seen}.{PROPERTY}', 'MEMBER', { seen, PROPERTY: field({ tagID: 'id' }) }),
  ...sightingRows({
    pick: ['aivision_set_object_index', 'VALUE'],
    exists: 'aivision_object_exists',
    count: 'aivision_object_count',
    isKind: ['aivision_game_element_is', 'OBJECTNAME'],
    isTag: ['aivision_detected_apriltag_is', 'VALUE'],
  }),
];

/**
 * Receiving and reading are separate. The get blocks store what arrived in `message_name` and
 * `message_number`, and the last two reporters merely read those variables, so reading twice gives
 * the same message. The number is fetched only by the block with data; after a plain get,
 * `message_number` keeps its earlier value.
 */
const messageRows = () => {
  const receive = 'message_name = robot.link.receive(){comment}';
  // Being listed, the message is turned into words where it is not words already. DATA is not
  // listed, so it goes in as it was generated, or as 0 when empty.
  const MESSAGE = text('""');
  return [
    statement('message_send_message', 'robot.link.send({MESSAGE}){comment}', { MESSAGE }),
    statement('message_send_message_with_data', 'robot.link.send({MESSAGE}, {DATA}){comment}', {
      MESSAGE,
    }),
    statement('message_get_message', receive),
    statement(
      'message_get_message_with_data',
      `${receive}\nmessage_number = robot.link.get_number(){comment}`,
    ),
    value('message_is_connected', 'robot.link.is_connected()'),
    value('message_is_message_available', 'robot.link.is_message_available()'),
    value('message_get_name', 'message_name', 'ATOMIC'),
    value('message_get_number', 'message_number', 'ATOMIC'),
  ];
};

export function defineSarvikBlocksToPython(): void {
  // These types have no prefix, like those of the other rows, since `sarvik_` is added to the
  // whole list on registration.
  const types = {
    nextRow: 'screen_cursor_next_row',
    clear: 'screen_clear_all_rows',
    row: 'screen_cursor_row_position',
    column: 'screen_cursor_column_position',
  };
  defineGenerators(
    BlockEditor.Python,
    [
      ...motionRows(),
      macroRow(),
      ...bodyRows(),
      ...inertialRows(),
      ...visionRows(),
      ...messageRows(),
      ...screenRows({ owner: 'robot', named: false, types }),
      ...controllerAndTimerRows(),
    ],
    'sarvik_',
  );
}
