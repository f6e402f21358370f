// @vitest-environment jsdom
import {
  AIVisionModelValues,
  defaultAIVisionSettings,
  GyroTypes,
  VirtualRCManager,
} from '@pelmora/robot-config';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { openProgram } from '../../../../tests/judges/openProgram';
import { addDevice, emptyRobot } from '../../../../tests/robots/configured';
import { type AppStateRecord, appState } from '../../../AppInfo';
import { setUpGenerators as setUpKelda } from '../../../codeGen/kelda';
import { setUpGenerators as setUpMibo } from '../../../codeGen/mibo';
import { setUpGenerators as setUpTorra } from '../../../codeGen/torra';
import { InvalidDeviceError } from '../../../codeGenErrors';
import { BlockEditor, setTargetLang } from '../../BlockEditorAccess';
import { blockSet as kelda } from '../../Blocks/Kelda';
import { blockSet as mibo } from '../../Blocks/Mibo';
import { blockSet as torra } from '../../Blocks/Torra';
import { getDrivetrain, getMagnet, getPrintTarget } from './devices';

const { CPP, Python } = BlockEditor;
/**
 * Both usual values are read while the module loads, before a test can change them.
 */
const usual = appState.getAppState();
const usualModel = VirtualRCManager.getCurrentModel();

// App state, the current model and the generators outlive a single test, so what one test sets
// would otherwise change the text that the next one expects.
afterEach(async () => {
  vi.restoreAllMocks();
  await appState.setAppState(usual);
  VirtualRCManager.setCurrentModel(usualModel);
  // The test that counts block ids switches this on, and the exact texts elsewhere would not match
  // with ids in them.
  Python.SHOW_BLOCK_IDS = false;
});

/**
 * The keys are the prefixes of block types; `name` is the form that the robot helpers and
 * `addDevices` compare with.
 */
const lines = {
  kelda: { name: 'Kelda', set: kelda, setUp: setUpKelda },
  torra: { name: 'Torra', set: torra, setUp: setUpTorra },
  mibo: { name: 'Mibo', set: mibo, setUp: setUpMibo },
} as const;

/**
 * Everything from the first underscore on is cut, so `kelda_motion_spin` gives kelda, and a bare
 * `torra` stays as it is. A `wendal_` block finds no entry and falls back to Torra. The `s` flag
 * lets the cut run past a line break inside a field value.
 */
const lineOf = (block: string) => lines[block.replace(/_.*/s, '') as keyof typeof lines] ?? lines.torra;

/**
 * The overrides follow the defaults so that they win. The model decides which game elements the
 * camera knows: RED_CUBE is written with ClassroomElements but refused with Shovelry.
 */
const aiVision = (model: number) => ({
  config: JSON.stringify({
    ...defaultAIVisionSettings(),
    tags: true,
    AIObjects: true,
    aiModelDropDownValue: model,
  }),
});

/** A robot whose devices are named after their ports. */
function addDevices(line: string): void {
  addDevice('Motor', [1]);
  // The drivetrain needs some gyro here, because the table reads its heading and that is refused
  // without one.
  addDevice('Drivetrain', [2, 3, 4], {
    setting: { gyroType: line === 'Mibo' ? GyroTypes.smart : GyroTypes.inertial },
  });
  addDevice('Optical', [5]);
  // The explicit name shows how it is carried over: C++ gets `EyeA_objectIndex`, while Python
  // lowers it to `eyea_index` and keeps `EyeA` for the device itself.
  addDevice('AIVision', [6], { name: 'EyeA', setting: aiVision(AIVisionModelValues.ClassroomElements) });
  // Only Kelda's controller is numbered. The expected texts for Mibo say `Controller` with no
  // number.
  addDevice('Controller', [], line === 'Kelda' ? { name: 'Controller1' } : {});
  if (line === 'Mibo') {
    addDevice('TouchLED', [7]);
    addDevice('Color', [8]);
  } else {
    addDevice('Inertial', [7]);
    addDevice('GPS', [8]);
    // These three take lettered ports, so port 1 makes ServoA, and the encoder on 3 and 4 is
    // EncoderC, after its first port. They do not clash with the motor on port 1.
    addDevice('Servo', [1]);
    addDevice('ObjectSensor', [2]);
    addDevice('Encoder', [3, 4]);
  }
  // Reversing the second cylinder only lets the table show both cases: extending cylinder1 stays
  // `extend`, and extending cylinder2 becomes `retract`.
  if (line !== 'Kelda') addDevice('Pneumatic', [9], { setting: { cylinder2_reversed: 'true' } });
  if (line === 'Torra') addDevice('Arm', [10]);
  if (line === 'Kelda') addDevice('RoboticArm', [11, 12, 13, 14, 5, 6, 7, 8], { name: 'Crane' });
}

/**
 * Its empty sockets write `0 + 0`, which shows where a template asks for parentheses: Python's
 * `set_speed((0 + 0))` has them, C++'s `setSpeed(0 + 0)` does not.
 */
const sum = '<block type="operator_math"><field name="MATH">+</field></block>';
/**
 * `gone` asks for a device that the robot lacks, so it throws when it is written. Plugged into a
 * block whose own device is missing too, it shows which of the two errors comes first.
 */
const plugged: Record<string, string> = {
  sum,
  truth: '<block type="bool_input"/>',
  red: '<block type="mibo_sensing_color_value"><field name="COLOR">red</field></block>',
  gone: '<block type="kelda_sensing_gps_heading"><field name="GPS">Gone</field></block>',
};

/** A block in short: its type, then "FIELD=value" or "INPUT:number" or "INPUT:a name of `plugged`", with "|" between. */
function xmlOf(short: string): string {
  // The first part is the type, and a short without any "|" is a block with its default fields and
  // empty sockets.
  const [type, ...parts] = short.split('|');
  const inside = parts.map((part) => {
    // The first sign after a name splits the part, and the `s` flag lets the value hold a line
    // break, as the sound name does. The text goes into the XML unescaped, so a value with `<` or
    // `&` would break it.
    const [, name, sign, text = ''] = /(\w+)([=:])(.*)/s.exec(part) ?? [];
    if (sign === '=') return `<field name="${name}">${text}</field>`;
    const number = `<block type="math_number"><field name="NUM">${text}</field></block>`;
    // Text that is no key of `plugged` is taken for a number, so `AMOUNT:90` plugs in 90 and
    // `AMOUNT:sum` plugs in the addition.
    return `<value name="${name}">${plugged[text] ?? number}</value>`;
  });
  // The fixed id is how `written` finds the block again, and it is what the test of block ids
  // looks for.
  return `<xml><block type="${type}" id="it">${inside.join('')}</block></xml>`;
}

/**
 * The short needs only its prefix here, so a test that writes several blocks can pass `torra` or
 * `kelda_`. Passing another `devices` replaces the full robot, for instance with one that has
 * nothing.
 */
async function start(short: string, state: Partial<AppStateRecord> = {}, devices = addDevices) {
  const { name, set, setUp } = lineOf(short);
  // The state comes first so that a generation or a virtual target already holds while the robot,
  // the blocks and the generators are set up.
  await appState.setAppState(state);
  await emptyRobot(name);
  devices(name);
  set.create();
  setUp();
}

/** What one block writes; for a hat, the line that attaches its handler. */
function written(short: string, generator: typeof CPP | typeof Python): string {
  const workspace = openProgram(xmlOf(short));
  const block = workspace.getBlockById('it')!;
  // The target is set on each call because one test often writes the same block in both languages.
  setTargetLang(generator.language.name);
  // The line that attaches a handler appears only in a whole program, so that is generated and the
  // first match is taken, such as `Brain.buttonLeft.pressed(on_buttonLeft_pressed)`. Without a
  // match the result is an empty string, which fails the comparison instead of crashing.
  if (block.isHatBlock()) return /[\w.]+\(on_\w+\)/.exec(generator.workspaceToCode(workspace))?.[0] ?? '';
  // `workspaceToCode` initialises the generator by itself, but `blockToCode` does not.
  generator.init(workspace);
  const code = generator.blockToCode(block);
  // A block with a value returns its code together with an order, a statement returns a string.
  // Only the last line break goes, so texts of several lines, such as the calibration loop, stay
  // whole.
  return Array.isArray(code) ? code[0] : code.replace(/\n$/, '');
}

/**
 * Both switches are ordinary fields of the block. This one turns C++'s last argument into `false`
 * and makes Python add `wait=False`.
 */
const noWait = 'anddontwait_mutator=true';
/**
 * It adds a second statement after the print, `newLine()` in C++ and `next_row()` in Python.
 */
const nextRow = 'andsetcursortonextrow_mutator=true';

// Each row holds a short, the exact C++ text and the exact Python text; without the third, Python
// has to refuse the block. What a short leaves out shows the defaults: an empty number socket
// writes 0, and a device field settles on the robot's device. Inches reach the arm as millimetres
// through a factor in the text, so X:1 gives `1 * 25.4`, and a plugged sum is put in parentheses
// first, `(0 + 0) * 25.4`.
test.each<[block: string, cpp: string, python?: string]>([
  ['wendal_arm_set_move_speed|SPEED:sum', 'Arm10.setSpeed(0 + 0);', 'arm10.set_speed((0 + 0))'],
  [
    'kelda_drivetrain_drive_for|DIRECTION=rev|AMOUNT:sum|UNITS=in',
    'Drivetrain.driveFor(reverse, (0 + 0), inches, true);',
    'drivetrain.drive_for(REVERSE, (0 + 0), INCHES)',
  ],
  [
    `torra_drivetrain_turn_for|TURNDIRECTION=right|AMOUNT:90|${noWait}`,
    'Drivetrain.turnFor(right, 90, degrees, false);',
    'drivetrain.turn_for(RIGHT, 90, DEGREES, wait=False)',
  ],
  ['kelda_motion_set_motor_timeout', 'Motor1.setTimeout(0, sec);', 'motor_1.set_timeout(0, SECONDS)'],
  ['mibo_motion_set_motor_timeout', 'Motor1.setTimeout(0, seconds);', 'motor_1.set_timeout(0, SECONDS)'],
  [
    'mibo_motion_spin_for|AMOUNT:2|UNITS=rev',
    'Motor1.spinFor(forward, 2, turns, true);',
    'motor_1.spin_for(FORWARD, 2, TURNS)',
  ],
  [
    'kelda_motion_spin_servo|DEGS:30',
    'ServoA.setPosition(30 - 50.0, degrees);',
    'servo_a.set_position(30 - 50.0, DEGREES)',
  ],
  ['torra_sensing_drive_heading', 'Drivetrain.heading()', 'drivetrain.heading()'],
  ['mibo_sensing_drive_heading', 'Drivetrain.heading(degrees)', 'drivetrain.heading()'],
  ['kelda_sensing_torque_of_motor|UNITS=InLb', 'Motor1.torque(InLb)', 'motor_1.torque(TorqueUnits.INLB)'],
  [
    'wendal_pneumatics_cylinder|STATE=extend',
    'Pneumatic9.extend(cylinder1);',
    'pneumatic_9.extend(CYLINDER1)',
  ],
  [
    'mibo_motion_pneumatics_cylinder|CYLINDER=cylinder2|STATE=extend',
    'Pneumatic9.retract(cylinder2);',
    'pneumatic_9.retract(CYLINDER2)',
  ],
  [
    'kelda_sensing_calibrate_gyro',
    'Inertial7.startCalibration();\nwhile (Inertial7.isCalibrating()) { task::sleep(50); }',
    'inertial_7.calibrate()\nwhile inertial_7.is_calibrating():\n    sleep(50)',
  ],
  [
    'mibo_sensing_set_gyro_heading|GYRO=BrainInertial',
    'BrainInertial.setHeading(0, degrees);',
    'brain_inertial.set_heading(0, DEGREES)',
  ],
  [
    'torra_sensing_object_sensor_set_threshold|VALUE:40',
    'ObjectSensorB.setDetectionThreshold(40);',
    'object_sensor_b.set_threshold(40,PERCENT)',
  ],
  ['kelda_sensing_position_of_shaft_encoder', 'EncoderC.rotation(degrees)', 'encoder_c.position(DEGREES)'],
  [
    'kelda_sensing_gps_set_location|X:1|Y:2|DEGREES:3',
    'GPS8.setLocation(1, 2, mm, 3, degrees);',
    'gps_8.set_location(1, 2, MM, 3, DEGREES)',
  ],
  ['torra_sensing_gps_position|POSITION=Y|UNITS=in', 'GPS8.yPosition(inches)', 'gps_8.y_position(INCHES)'],
  ['kelda_sensing_gps_gyro_rate|AXIS=Z|UNIT=rpm', 'GPS8.gyroRate(zaxis, rpm)', 'gps_8.gyro_rate(ZAXIS, RPM)'],
  [
    'kelda_sensing_pressing_controller|BUTTON=ButtonL1',
    'Controller1.ButtonL1.pressing()',
    'controller_1.buttonL1.pressing()',
  ],
  [
    'torra_sensing_controller_is_enabled|isEnabled=false',
    'RemoteControlCodeEnabled = false;',
    'remote_control_code_enabled = False',
  ],
  ['mibo_sensing_optical_detect|COLORS=cyan', 'Optical5.color() == cyan', 'optical_5.color() == Color.CYAN'],
  [
    'mibo_operator_color_detects_color|color=red',
    'Color8.detects(red)',
    'color_8.is_near_object() and color_8.color() == Color.RED',
  ],
  [
    'mibo_operator_color_detects_color|color=none',
    'Color8.detects(colorType::none)',
    'not color_8.is_near_object()',
  ],
  [
    'mibo_looks_set_touchled_color',
    'TouchLED7.setColor(colorType::none);',
    'touchled_7.set_color(Color.BLACK)',
  ],
  ['mibo_looks_set_touchled_color|COLOR:red', 'TouchLED7.setColor(red);', 'touchled_7.set_color(Color.RED)'],

  [
    'kelda_sensing_aivision_snapshot|SIGNATURE=AprilTags',
    'EyeA.takeSnapshot(aivision::ALL_TAGS);',
    'eyea_objects = EyeA.take_snapshot(AiVision.ALL_TAGS)',
  ],
  [
    'mibo_aivision_get_data|SIGNATURE=Forgotten',
    '// No AI Vision Sensor signature selected',
    '# No AI Vision Sensor signature selected',
  ],
  ['mibo_aivision_set_object_index', 'EyeA_objectIndex = static_cast<int>(0) - 1;', 'eyea_index = 0 - 1'],
  [
    'torra_sensing_aivision_object|PROPERTY=tagID',
    'EyeA.objects[EyeA_objectIndex].id',
    'seen_value(eyea_objects, eyea_index, "id")',
  ],
  [
    'kelda_sensing_aivision_game_element_is|OBJECTNAME=RED_CUBE',
    'EyeA.objects[EyeA_objectIndex].id == redCube',
    'seen_value(eyea_objects, eyea_index, "id", None) == ClassroomElements.RED_CUBE',
  ],

  [
    'wendal_arm_move_to_position|X:1|Z:sum|UNITS=in',
    'Arm10.moveTo(1 * 25.4, 0 * 25.4, (0 + 0) * 25.4, true);',
    'arm10.move_to(1 * 25.4, 0 * 25.4, (0 + 0) * 25.4)',
  ],
  [
    `wendal_arm_move_end_effector_orientation_to|AXIS=roll|DISTANCE:30|${noWait}`,
    'Arm10.moveEndEffectorTo(0, 30, 0, false);',
    'arm10.move_end_effector_to(arm10.get_yaw(), 30, arm10.get_pitch(), wait=False)',
  ],
  [
    'wendal_sensing_end_effector_reach_inc|AXIS=pitch|DISTANCE:10',
    'Arm10.canEndEffectorReachInc(0, 0, 10)',
    'arm10.can_end_effector_reach_inc(0, 0, 10)',
  ],
  ['wendal_sensing_arm_position|AXIS=yaxis|UNITS=in', 'Arm10.getY() / 25.4', 'arm10.get_y() / 25.4'],
  ['kelda_arm_set_mastering|J1:1|J2:2|J3:3|J4:4', 'Crane.setMasteringValues(1,2,3,4);'],
  ['kelda_arm_set_tool|TOOL=marker', 'Crane.setToolTipOffset(1.05, 0.0, -1.0);'],
  ['kelda_arm_set_joint_move_speed|SPEED=normal', 'Crane.setJointMoveSpeed(50.0);'],

  [
    `torra_screen_print|DATA:3|${nextRow}`,
    'Brain.Screen.print("%.*f", Screen_precision, static_cast<double>(3));\nBrain.Screen.newLine();',
    'brain.screen.print(3, precision=screen_precision)\nbrain.screen.next_row()',
  ],
  [
    'kelda_controller_set_print_precision|PRECISION=2',
    'Controller1_precision = 2;',
    'controller_1_precision = 2',
  ],
  ['torra_looks_next_row|TARGET=Console', 'printf("\\n");', 'print()'],
  [
    'mibo_screen_draw_rectangle|X:sum|Y:2|WIDTH:3|HEIGHT:4',
    'Brain.Screen.drawRectangle(0 + 0, 2, 3, 4);',
    'brain.screen.draw_rectangle(int(0 + 0), 2, 3, 4)',
  ],
  [
    'kelda_screen_set_font|FONT=PROP|SIZE=12',
    'Brain.Screen.setFont(fontType::prop20);',
    'brain.screen.set_font(FontType.PROP20)',
  ],
  [
    'kelda_sounds_play_sound|SOUND=a"\\\nb',
    'playPelmoraSound("a\\"\\\\\\nb");',
    'play_pelmora_sound("a\\"\\\\\\nb")',
  ],

  [
    'mibo_events_when_brain_button|BUTTON=Up',
    'Brain.buttonLeft.pressed(on_buttonLeft_pressed)',
    'brain.buttonLeft.pressed(on_buttonLeft_pressed)',
  ],
  [
    'mibo_events_buttonpressed',
    'Controller.ButtonEUp.pressed(on_ControllerButtonEUpPressed)',
    'controller.buttonEUp.pressed(on_ControllerButtonEUpPressed)',
  ],
  [
    'kelda_event_optical_detect_object|OPTIONS=loses',
    'Optical5.objectLost(on_Optical5_loses_an_object)',
    'optical_5.object_lost(on_optical_5_loses_object)',
  ],
  [
    'wendal_events_when_control_stopped',
    'Arm10.controlStopped(on_Arm10_controlStopped)',
    'arm10.control_stopped(on_arm10_control_stopped)',
  ],
])('%s', async (block, cpp, python) => {
  // One start serves both languages, as `written` opens a fresh program for each.
  await start(block);
  expect(written(block, CPP)).toBe(cpp);
  if (python) expect(written(block, Python)).toBe(python);
  else expect(() => written(block, Python)).toThrow('cannot be written in python');
});

describe('a block whose device is missing', () => {
  // The message names both getters because these blocks accept either kind of device. Mibo words
  // the same failure differently, as its row below shows.
  const gyroGetters = 'Value is empty, or is not valid for any of the device getters: getGyro,getInertial';

  // The third column is filled only where Python words its refusal differently; otherwise the C++
  // message counts for both. The two rows with `gone` prove that the block's own device is looked
  // up before the plugged value is written, since its message is the one that arrives.
  test.each<[block: string, cpp: string, python?: string]>([
    ['kelda_motion_spin', 'invalid motor/motor group option'],
    ['kelda_motion_spin_for|AMOUNT:gone', 'invalid motor/motor group option'],
    ['kelda_drivetrain_turn_to_heading|HEADING:gone', 'no drivetrain configured'],
    ['torra_sensing_heading_of_gyro', gyroGetters],
    ['kelda_sensing_set_gyro_heading|GYRO=Gone', gyroGetters],
    ['mibo_sensing_set_gyro_heading|GYRO=Gone', 'invalid gyro option'],
    ['kelda_sensing_distance_found_object', 'invalid distance option', 'invalid distance sensor option'],
    ['torra_sensing_set_digital_out', 'invalid digital out option', 'digital out option'],
    ['mibo_events_when_touchled', 'invalid touchled option', 'invalid led option'],
    ['mibo_events_when_controller_axis', 'invalid controller option'],
    ['mibo_sensing_controller_is_enabled', 'invalid controller option', 'no controller configured'],
    ['kelda_sensing_controller_is_enabled', 'no controller configured'],
    ['kelda_controller_print', 'invalid controller option'],
    ['wendal_arm_set_move_speed', 'invalid arm option'],
    ['wendal_looks_signalTower_set_light', 'invalid signal tower option'],
  ])('%s is refused', async (block, cpp, python = cpp) => {
    // The empty function leaves the robot without any device.
    await start(block, {}, () => {});
    // An error object makes the whole message count, where a string would be satisfied by a part
    // of it.
    expect(() => written(block, CPP)).toThrow(new InvalidDeviceError(cpp));
    expect(() => written(block, Python)).toThrow(new InvalidDeviceError(python));
  });

  test('a drivetrain without a gyro turns by an angle, but to no heading', async () => {
    await start('torra', {}, () =>
      addDevice('Drivetrain', [1, 2], { setting: { gyroType: GyroTypes.none } }),
    );
    // Turning by an angle needs no heading, so this one must still be written.
    expect(written('torra_drivetrain_turn_for', CPP)).toContain('turnFor');
    expect(() => written('torra_sensing_drive_heading', Python)).toThrow(
      'drivetrain configured without gyro',
    );
  });

  test('so is an element that the camera no longer knows', async () => {
    // The camera is there but has another model, so the stored element is what fails, not the
    // device.
    await start('kelda', {}, () =>
      addDevice('AIVision', [1], { setting: aiVision(AIVisionModelValues.Shovelry) }),
    );
    // The short stops after the sign, so each check below adds its own element.
    const block = 'kelda_sensing_aivision_game_element_is|OBJECTNAME=';
    expect(written(`${block}RED_BLOCK`, Python)).toContain('GameElementsShovelry.RED_BLOCK');
    // Only the class of the error is checked here, not its message.
    expect(() => written(`${block}RED_CUBE`, CPP)).toThrow(InvalidDeviceError);
  });

  test('the first Mibo has arrows that point up and down, and no inertial sensor', async () => {
    await start('mibo', { targetGen: 'First' });
    // The same field value gives `buttonLeft` in the big table, which runs without a generation
    // set.
    expect(written('mibo_sensing_brain_button_pressed|BUTTON=Up', CPP)).toBe('Brain.buttonUp.pressing()');
    // The usual Mibo devices are all present, so the refusal comes from the generation and not
    // from an empty robot.
    expect(() => written('mibo_sensing_inertial_calibrate', CPP)).toThrow('invalid gyro option');
  });

  test("Torra's controller needs no configuration: the program declares it", async () => {
    await start('torra', {}, () => {});
    // `written` would return just the line that attaches the handler, and this test needs the
    // declaration too, so it opens the program itself.
    const workspace = openProgram(xmlOf('torra_events_when_controller_button|BUTTON=ButtonA'));
    // The pattern also fixes the order, with the declaration before the first use. The `s` flag
    // lets it span the lines in between.
    expect(CPP.workspaceToCode(workspace)).toMatch(
      /controller Controller = controller\(primary\);.*Controller\.ButtonA\.pressed/s,
    );
  });
});

describe('on a virtual robot', () => {
  // The names come from the model and not from a configuration: a stored `armmotor` is written as
  // `arm_motor`, and `other` settles on a general name such as `optical` or `gps`. Colours differ
  // by model as well, with `RED.value` on one and plain `RED` on another.
  test.each([
    ['halvard23', 'kelda_motion_spin|MOTOR=armmotor', 'arm_motor.spin(FORWARD)'],
    ['halvard23', 'kelda_sensing_drive_heading', 'drivetrain.heading(DEGREES)'],
    ['halvard23', 'kelda_sensing_optical_detect|OPTICAL=frontoptical', 'front_optical.color() == RED.value'],
    ['halvard23', 'kelda_sensing_optical_hue|OPTICAL=other', 'optical.hue()'],
    [
      'halvard23',
      'kelda_sensing_distance_found_object|DISTANCE=DistanceLeft',
      'left_distance.is_object_detected()',
    ],
    ['halvard23', 'kelda_sensing_gps_position|GPS=other', 'gps.x_position(MM)'],
    ['minster24', 'mibo_sensing_optical_detect|OPTICAL=optical', 'optical.color() == RED'],
    ['lumora', 'torra_motion_stop_motor', 'fork_motor_group.stop()'],
  ])('%s: %s needs no configuration', async (model, block, python) => {
    // The model is set twice because `robotModel` reads the app state, while the manager keeps a
    // current model of its own.
    VirtualRCManager.setCurrentModel(model);
    await start(block, { targetMode: 'Virtual', robotModel: model }, () => {});
    // Only Python is written, as `isForVirtualRobot` is false for C++.
    expect(written(block, Python)).toBe(python);
  });

  // Here the usual devices are configured, yet `Motor1` is refused: a name from the configuration
  // does not count on a virtual robot. The distance message shows the stored name in lower case.
  test.each([
    ['mibo_motion_spin|MOTOR=Motor1', 'incorrect motor name: Motor1'],
    ['kelda_sensing_distance_found_object|DISTANCE=Far', 'incorrect distance name: far'],
    ['kelda_motion_spin_servo|SERVO=Gone', 'invalid servo option'],
  ])('%s is refused', async (block, message) => {
    await start(block, { targetMode: 'Virtual' });
    expect(() => written(block, Python)).toThrow(message);
  });
});

// The count is the number of Python lines that end in the block's id. Clearing a row writes two
// such lines, while 0 marks rows whose line is not among their `commented` ones.
test.each([
  ['kelda_screen_clear_row', 2],
  ['kelda_motion_spin', 1],
  ['kelda_drivetrain_drive', 0],
  ['mibo_drivetrain_drive', 1],
  ['mibo_motion_pneumatics_cylinder', 0],
  ['torra_motion_spin', 0],
])('%s names its block in %i lines when asked to', async (block, count) => {
  await start(block);
  Python.SHOW_BLOCK_IDS = true;
  // The `m` flag lets `$` match at the end of each line and `g` collects them all. `match` gives
  // null when nothing is found, which the empty array turns into a count of 0.
  expect(written(block, Python).match(/\) {2}# "it"$/gm) ?? []).toHaveLength(count);
});

test('print targets, drivetrains and magnets are named only while the robot has them', async () => {
  await start('kelda_');
  // Any block with a field that accepts plain text would do. The getters read the stored name from
  // it, so names that no drop-down would offer can be tried.
  const block = openProgram(xmlOf('math_number_string')).getBlockById('it')!;
  // The place is built by hand, so the getters run on their own, without a row or a template.
  const named = (get: typeof getMagnet, stored: string) => {
    block.setFieldValue(stored, 'NUM');
    return get({ block, line: 'kelda', generator: Python, isPython: true }, 'NUM');
  };
  expect(['Brain', 'Controller1'].map((each) => named(getPrintTarget, each))).toEqual([
    'brain',
    'controller_1',
  ]);
  // This getter keeps the capital even for Python, although the written programs say `drivetrain`.
  expect(named(getDrivetrain, 'Drivetrain')).toBe('Drivetrain');
  // Controller2 was never added, whereas the Motor1 in the next two checks exists but is the wrong
  // kind of device. Both must be refused.
  expect(() => named(getPrintTarget, 'Controller2')).toThrow('target controller is no longer valid');
  expect(() => named(getDrivetrain, 'Motor1')).toThrow('invalid drivetrain option');
  expect(() => named(getMagnet, 'Motor1')).toThrow('invalid magnet option');
});
