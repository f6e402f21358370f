/** The Python of the drone's blocks. */
import { words } from '@pelmora/basics';
import { LAST_TAG } from '@pelmora/robot-api/flenn';
import { i18n } from '../../../../i18n';
import { projectImageSlotSystem, projectSoundSlotSystem } from '../../../../ProjectMedia/projectSlots';
import { BlockEditor } from '../../../BlockEditorAccess';
import { directionAngles } from '../../../Blocks/CameraRobots/options';
import { andWait as wait } from '../../common';
import { defineGenerators, field, input, type Slot, statement, upperCase, value } from '../../rows';
import {
  controllerAndTimerRows,
  factors,
  lines,
  playNoteRow,
  screenRows,
  sightingRows,
} from '../CameraRobots/twins';

/**
 * `mm` becomes the constant `MM`, which also stands in when the field gives no unit.
 */
const UNITS = field((units) => units.toUpperCase() || 'MM');
/**
 * Named like the placeholder, so that rows can pass it in short form.
 */
const DIRECTION = upperCase;
/**
 * Fills `{angle}` from the field `DIRECTION`. A direction that the table lacks gives 0, and the
 * result is text because it goes straight into the program.
 */
const angle = field((direction) => `${directionAngles[direction] ?? 0}`, 'DIRECTION');

/** A flight with its unit and its switch; `inputs` are the numbers that it reads. */
const flight = (type: string, call: string, inputs: string, more = {}) =>
  statement(`motion_${type}`, `drone.${call}, units={UNITS}{wait})`, {
    ...more,
    ...factors(...words(inputs)),
    UNITS,
    wait,
  });

/**
 * The calls given to `flight` leave their parenthesis open, since `flight` adds the unit and the
 * switch before closing it: the first row becomes `drone.take_off(climb_to={HEIGHT},
 * units={UNITS}{wait})`. The switch brings its own leading comma, so templates put `{wait}` right
 * behind the last argument. Landing has no argument before it, which is why that row removes the
 * comma. `move_for` takes its angle from a named direction and `move_at_for` from a number, yet
 * both end in the same Python method.
 */
const motionRows = () => [
  flight('takeoff', 'take_off(climb_to={HEIGHT}', 'HEIGHT'),
  flight('climb_for', 'climb_for(direction={DIRECTION}, distance={DISTANCE}', 'DISTANCE', { DIRECTION }),
  flight('climb_to_altitude', 'climb_to(z={DISTANCE}', 'DISTANCE'),
  flight('move_for', 'move_for(angle={angle}, distance={DISTANCE}', 'DISTANCE', { angle }),
  flight('move_at_for', 'move_for(angle={DEGREES}, distance={DISTANCE}', 'DEGREES DISTANCE'),
  flight('move_to', 'move_to(x={X}, y={Y}, z={Z}', 'X Y Z'),
  statement('motion_land', 'drone.land({wait})', { wait: (block) => wait(block).replace(', ', '') }),
  statement('motion_hover', 'drone.hover()'),
  statement('motion_climb', 'drone.climb({DIRECTION})', { DIRECTION }),
  statement('motion_move', 'drone.move_at({angle})', { angle }),
  statement('motion_move_at', 'drone.move_at({DISTANCE})'),
  statement('motion_turn', 'drone.turn({DIRECTION})', { DIRECTION }),
  statement('motion_turn_for', 'drone.turn_for({DIRECTION}, {DEGREES}{wait})', {
    DIRECTION,
    ...factors('DEGREES'),
    wait,
  }),
  statement('motion_turn_to_heading', 'drone.turn_to(heading={HEADING}{wait})', {
    ...factors('HEADING'),
    wait,
  }),
  statement(
    'motion_move_with_controller',
    lines(
      '# Move with controller',
      'drone.move_with_vectors(',
      '  forward=controller.axis4.position(),',
      '  rightward=controller.axis3.position(),',
      '  upward=controller.axis1.position(),',
      '  rotation=controller.axis2.position()',
      ')',
    ),
  ),
  statement('motion_set_steering', 'drone.set_steering({POV})', { POV: upperCase }),
  statement('motion_set_movement', 'drone.set_movement({MOVEMENT})', { MOVEMENT: upperCase }),
  ...['climb', 'move', 'turn'].map((motion) =>
    statement(`motion_set_${motion}_velocity`, `drone.set_${motion}_velocity({PERCENT})`),
  ),
  statement('motion_set_max_z_height', 'drone.set_max_z_height({Z_HEIGHT}, {UNITS})', {
    ...factors('Z_HEIGHT'),
    UNITS,
  }),
  statement('motion_set_xyz_position', 'drone.set_xyz_position({AXIS}={VALUE}, units={UNITS})', {
    ...factors('VALUE'),
    UNITS,
  }),
  value('motion_flight_state', 'drone.get_flight_state() == {STATE}', 'RELATIONAL'),
  value('motion_position', 'drone.get_{AXIS}_position({UNITS})', 'FUNCTION_CALL', { UNITS }),
  value('motion_get_max_z_height', 'drone.get_max_z_height({UNITS})', 'FUNCTION_CALL', { UNITS }),
  ...words('safe_mode climb_active move_active turn_active hovering taking_off landing landed').map(
    (question) => value(`motion_${question}`, `drone.is_${question}()`),
  ),
  statement('module_module_object', 'drone.module.{ACTION}_payload()'),
];

/** The number becomes part of a constant's name, so it must be known before the program runs. */
const tag: Slot = (block, _, generator) => {
  // What comes back is program text, not a number, so it may just as well be a variable's name or
  // a sum. The slot reads its own fixed input and ignores the name it is handed.
  const code = input('MULTIPLICATIVE')(block, 'AprilTagID', generator);
  // Only plain digits pass: `7` does, while `2 + 1`, `3.0`, `-1` and a variable do not. Zero is
  // accepted, and so is the last tag itself. Anything else stops the generation with a message
  // that names the limit.
  if (!/^\d+$/.test(code) || Number(code) > LAST_TAG)
    throw new Error(i18n.t('cameraRobots.tagMustBeTyped', { last: LAST_TAG }));
  // Going through a number drops leading zeros, so `007` gives `TAG7`.
  return `TAG${Number(code)}`;
};

/**
 * Turning to a tag starts a turn without an end and then looks at the camera every 20
 * milliseconds. The bearing is read only once the first sighting exists, and the drone hovers as
 * soon as it lies strictly between -20 and 20; until then the loop goes on. It stores its
 * sightings in `vision_data`, the variable that the block for taking data assigns too, so the
 * earlier data is gone afterwards.
 */
const sensingRows = () => [
  statement(
    'macro_turn_to',
    lines(
      '',
      '# Turn to AprilTag ID with forward camera',
      'drone.turn({DIRECTION})',
      'while True:',
      '  vision_data = drone.vision.get_data(FORWARD_CAMERA, {tag})',
      '  if vision_data[0].exists:',
      '    if -20 < vision_data[0].bearing < 20:',
      '      drone.hover()',
      '      break',
      '  wait(20, MSEC)',
      '',
    ),
    { DIRECTION, tag },
  ),
  statement('camera_take_picture', 'drone.camera.take_picture({CAMERA}){comment}'),
  statement('camera_recording', 'drone.camera.{ACTION}_recording({CAMERA}){comment}'),
  statement('camera_show', 'drone.camera.show({CAMERA}){comment}'),
  statement('vision_get_data', 'vision_data = drone.vision.get_data({CAMERA}, {SIGNATURE}){comment}'),
  ...sightingRows({
    pick: ['vision_set_vision_object', 'INDEX'],
    exists: 'vision_object_exists',
    count: 'vision_object_count',
    isKind: ['vision_object_type', 'SIGNATURE'],
    isTag: ['vision_apriltag_id', 'ID'],
  }),
  value('battery_get_battery_level', 'drone.get_battery_level()', 'MEMBER'),
  value('range_distance', 'drone.range.get_distance({DIRECTION}, {UNITS})', 'MEMBER', { DIRECTION, UNITS }),
  value('inertial_get_heading', 'drone.inertial.get_heading()'),
  value('inertial_orientation', 'drone.inertial.get_{AXIS}()'),
];

/**
 * These rows address the controller in the pilot's hands, not the drone. Image and sound files are
 * stored in the block as slots and looked up while the code is generated, so the program carries
 * the display name that the slot has at that moment. Images are placed at 0, 0.
 */
const handheldRows = () => [
  statement('screen_show_image_file', 'controller.screen.show_file({IMAGE}, x=0, y=0){comment}', {
    IMAGE: field((slot) => projectImageSlotSystem.getDisplayName(slot)),
  }),
  statement('screen_wait_for_render', 'controller.screen.wait_for_render(){comment}'),
  statement('screen_set_text_fill_color', 'controller.screen.set_text_fill_color({COLOR}){comment}', {
    COLOR: upperCase,
  }),
  statement('sounds_play', 'controller.sound.play({SOUND}{wait}){comment}', { wait }),
  statement('sounds_play_file', 'controller.sound.play_file({SOUND}{wait}){comment}', {
    SOUND: field((slot) => projectSoundSlotSystem.getDisplayName(slot)),
    wait,
  }),
  playNoteRow('controller.sound'),
  statement('sounds_stop', 'controller.sound.stop(){comment}'),
  value('sounds_active', 'controller.sound.is_active()'),
  statement('sounds_set_mic_mute', 'controller.sound.mute_microphone(){comment}'),
  value('sounds_mic_muted', 'controller.sound.is_microphone_muted()'),
  statement('sounds_set_headset_volume', 'controller.sound.set_headset_volume({VOLUME}){comment}'),
  value('sound_headset_volume', 'controller.sound.get_headset_volume()'),
];

/**
 * The rows name their blocks without `flenn_`, which is handed over once for all of them; a new
 * row has to leave it out as well.
 */
export function defineFlennBlocksToPython(): void {
  // The shared screen rows know these four blocks by general names, and this says which block type
  // each one is here.
  const types = {
    nextRow: 'screen_next_row',
    clear: 'screen_clear_screen',
    row: 'screen_get_row',
    column: 'screen_get_column',
  };
  // The groups are functions, so their rows are built at this call and not when the module loads.
  defineGenerators(
    BlockEditor.Python,
    [
      ...motionRows(),
      ...sensingRows(),
      ...handheldRows(),
      ...screenRows({ owner: 'controller', named: true, types }),
      ...controllerAndTimerRows(),
    ],
    'flenn_',
  );
}
