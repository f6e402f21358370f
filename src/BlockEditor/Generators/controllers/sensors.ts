/** The brain, the handheld controller, and the sensors that all three lines have. */

import { isVirtualMode } from '../../../AppInfo';
import { fieldOf } from '../rows';
import {
  checkForController,
  getBumper,
  getController,
  getDistance,
  getGyroOrInertial,
  getGyroToSet,
  getOpticalSensor,
} from './devices';
import { isMiboSimulatorStyle } from './drivetrain';
import { compares, does, group, reads } from './family';
import { MIBO, robotModel, TORRA, TWINS, type Word } from './place';
import { constant, oneOf } from './vocabulary';

/**
 * `{brainButton}` follows `button` directly, without a dot. A stored `Up` gives
 * `Brain.buttonUp.pressing()` in C++ for the first generation, and `buttonLeft` for the second and
 * in Python.
 */
const brainRows = [
  does('sensing_reset_timer', 'Brain.Timer.clear();', 'brain.timer.clear()'),
  reads('sensing_timer_value', 'Brain.Timer.time(seconds)', 'brain.timer.time(SECONDS)'),
  reads('sensing_battery_level', 'Brain.Battery.capacity()', 'brain.battery.capacity()'),
  ...group({ lines: TWINS }, [
    reads('sensing_battery_voltage', 'Brain.Battery.voltage(volt)', 'brain.battery.voltage(VOLT)'),
    reads('sensing_battery_current', 'Brain.Battery.current(amp)', 'brain.battery.current(CurrentUnits.AMP)'),
  ]),
  reads(
    'sensing_brain_button_pressed',
    'Brain.button{brainButton}.pressing()',
    'brain.button{brainButton}.pressing()',
    { lines: [...TORRA, ...MIBO] },
  ),
];

/** The remote-control code declares the switch; naming it here puts it on the handlers' line of globals. */
const remoteControlSwitch: Word = (place) => {
  // The result is not used; the call is made for its effect, and before the language is looked at,
  // so that it happens for both.
  checkForController(place, '');
  // C++ gets the bare name and nothing is declared from here. Python goes on to declare the
  // variable, which starts as True, so the controller is enabled until a block says otherwise.
  if (!place.isPython) return 'RemoteControlCodeEnabled';
  return place.generator.declareVariable({ name: 'remote_control_code_enabled', initValue: 'True' });
};

/**
 * `{button}` and `{joystick}` keep the stored name in C++ and make its first letter small in
 * Python: `ButtonA` becomes `buttonA`. The stick reads the AXIS field through `joystick` because
 * the word `axis` would put the whole name in capitals. In the switch, a value other than true
 * counts as false, since false is the last row of its table.
 */
const controllerRows = [
  ...group({ words: { CONTROLLER: getController } }, [
    reads(
      'sensing_pressing_controller',
      '{CONTROLLER}.{button}.pressing()',
      '{CONTROLLER}.{button}.pressing()',
    ),
    reads(
      'sensing_position_of_controller',
      '{CONTROLLER}.{joystick}.position()',
      '{CONTROLLER}.{joystick}.position()',
    ),
  ]),
  does('sensing_controller_is_enabled', '{switch} = {truth};', '{switch} = {truth}', {
    words: {
      switch: remoteControlSwitch,
      truth: oneOf('isEnabled', { true: ['true', 'True'], false: ['false', 'False'] }),
    },
  }),
];

/** The program goes on only when the sensor is ready. */
export const calibration = (sensor: string, mode = ''): [cpp: string, python: string] => [
  `${sensor}.startCalibration(${mode});\nwhile (${sensor}.isCalibrating()) { task::sleep(50); }`,
  `${sensor}.calibrate(${mode})\nwhile ${sensor}.is_calibrating():\n    sleep(50)`,
];

/**
 * The same placeholder GYRO has a different getter in each group: one for blocks that set a value,
 * the other for blocks that calibrate or read. A new row must go into the group whose getter suits
 * it. calibration() returns the C++ template first and the Python one second, the order in which
 * does() takes them when they are spread.
 */
const gyroRows = [
  ...group({ words: { GYRO: getGyroToSet } }, [
    does(
      'sensing_set_gyro_heading',
      '{GYRO}.setHeading({VALUE}, degrees);',
      '{GYRO}.set_heading({VALUE}, DEGREES)',
    ),
    does(
      'sensing_set_gyro_rotation',
      '{GYRO}.setRotation({VALUE}, degrees);',
      '{GYRO}.set_rotation({VALUE}, DEGREES)',
    ),
  ]),
  ...group({ words: { GYRO: getGyroOrInertial } }, [
    does('sensing_calibrate_gyro', ...calibration('{GYRO}'), { lines: TWINS }),
    reads('sensing_heading_of_gyro', '{GYRO}.heading(degrees)', '{GYRO}.heading(DEGREES)'),
    reads('sensing_rotation_of_gyro', '{GYRO}.rotation(degrees)', '{GYRO}.rotation(DEGREES)'),
  ]),
];

/** What an inertial sensor tells. `INERTIAL` is the word for the sensor. */
export const inertialRows = [
  reads(
    'sensing_inertial_acceleration',
    '{INERTIAL}.acceleration({axis})',
    '{INERTIAL}.acceleration({axis})',
  ),
  reads(
    'sensing_inertial_gyrorate',
    '{INERTIAL}.gyroRate({axis}, dps)',
    '{INERTIAL}.gyro_rate({axis}, VelocityUnits.DPS)',
  ),
  reads(
    'sensing_inertial_orientation',
    '{INERTIAL}.orientation({axis}, degrees)',
    '{INERTIAL}.orientation({axis}, DEGREES)',
  ),
];

/** A colour as a sensor reports it: each family of virtual robots has its own way. */
export const sensedColor =
  (fieldName: string): Word =>
  ({ block, line, isPython }) => {
    // C++ has one form for every line, `red` for a stored RED, so it returns before the questions
    // about line and robot, which matter to Python only.
    if (!isPython) return fieldOf(block, fieldName).toLowerCase();
    // The Python forms below differ only in what stands around this name: `RED`, `Color.RED` or
    // `RED.value`.
    const name = fieldOf(block, fieldName).toUpperCase();
    // Mibo is finished here in both cases, so the test for virtual mode below concerns the other
    // lines only.
    if (line === 'mibo') return isMiboSimulatorStyle() ? name : `Color.${name}`;
    // This must come before the question about the model: for Kelda and Torra, virtual mode
    // decides alone, and a halvard there still gives `RED.value`.
    if (isVirtualMode()) return `${name}.value`;
    // The pattern may match anywhere in the model's name, but only in small letters. For a line
    // other than Kelda the model is not asked for at all, and the result is `Color.RED`.
    return line === 'kelda' && /halvard|rendal/.test(robotModel()) ? name : `Color.${name}`;
  };

/**
 * The order inside the tables matters, as the last row stands for unknown values: an unknown
 * OPTION turns the light off, and an unknown MODE disables gestures. Colour mode has no call of
 * its own; it is the state with gestures disabled. The gesture keeps its stored spelling in C++,
 * so `up` gives `gestureType::up` and `GestureType.UP`.
 */
const opticalRows = group({ words: { OPTICAL: getOpticalSensor } }, [
  does('sensing_optical_set_light', '{OPTICAL}.setLight({light});', '{OPTICAL}.set_light({light})', {
    words: {
      light: oneOf('OPTION', {
        on: ['ledState::on', 'LedStateType.ON'],
        off: ['ledState::off', 'LedStateType.OFF'],
      }),
    },
  }),
  does(
    'sensing_optical_set_light_power',
    '{OPTICAL}.setLightPower({POWER}, percent);',
    '{OPTICAL}.set_light_power({POWER}, PERCENT)',
  ),
  does('sensing_optical_set_mode', '{OPTICAL}.{mode}();', '{OPTICAL}.{mode}()', {
    words: {
      mode: oneOf('MODE', {
        gesture: ['gestureEnable', 'gesture_enable'],
        color: ['gestureDisable', 'gesture_disable'],
      }),
    },
  }),
  reads('sensing_optical_found_object', '{OPTICAL}.isNearObject()', '{OPTICAL}.is_near_object()'),
  compares('sensing_optical_detect', '{OPTICAL}.color() == {sensed}', '{OPTICAL}.color() == {sensed}', {
    words: { sensed: sensedColor('COLORS') },
  }),
  reads('sensing_optical_color', '{OPTICAL}.color()', '{OPTICAL}.color()', { lines: MIBO }),
  reads('sensing_optical_brightness', '{OPTICAL}.brightness()', '{OPTICAL}.brightness()'),
  reads('sensing_optical_hue', '{OPTICAL}.hue()', '{OPTICAL}.hue()'),
  compares(
    'sensing_optical_gesture_detected',
    '{OPTICAL}.getGesture().type == {gesture}',
    '{OPTICAL}.get_gesture().type == {gesture}',
    { words: { gesture: constant('GESTURE', 'gestureType::', 'GestureType.') } },
  ),
]);

/**
 * The size is written in C++ just as the field stores it, so a stored value must already be the
 * library's constant: `small` gives `sizeType::small` and, in Python, `ObjectSizeType.SMALL`. The
 * unit of the distance is looked up whatever its capitals, and a value that its table lacks
 * becomes mm.
 */
const distanceRows = group({ words: { DISTANCE: getDistance } }, [
  reads(
    'sensing_distance_object_distance',
    '{DISTANCE}.objectDistance({distanceUnits})',
    '{DISTANCE}.object_distance({distanceUnits})',
  ),
  reads('sensing_distance_object_velocity', '{DISTANCE}.objectVelocity()', '{DISTANCE}.object_velocity()'),
  compares(
    'sensing_distance_object_size',
    '{DISTANCE}.objectSize() == {size}',
    '{DISTANCE}.object_size() == {size}',
    {
      words: { size: constant('SIZE', 'sizeType::', 'ObjectSizeType.') },
    },
  ),
  reads('sensing_distance_found_object', '{DISTANCE}.isObjectDetected()', '{DISTANCE}.is_object_detected()'),
]);

/** What a sensor that measures with sound tells. `SONAR` is the word for the sensor. */
export const sonarRows = [
  reads('sensing_object_in_front', '{SONAR}.foundObject()', '{SONAR}.found_object()'),
  reads('sensing_distance_from', '{SONAR}.distance({distanceUnits})', '{SONAR}.distance({distanceUnits})'),
];

/**
 * The field serves as the placeholder and as the key of its word, so the two cannot drift apart.
 * For BUMPER the template is `{BUMPER}.pressing()`, the same in both languages, and getBumper
 * fills it.
 */
export const pressing = (type: string, field: string, device: Word) =>
  reads(type, `{${field}}.pressing()`, `{${field}}.pressing()`, { words: { [field]: device } });

/**
 * inertialRows and sonarRows are left out on purpose of this list: their placeholders INERTIAL and
 * SONAR have no word here. Whoever uses them must wrap them in a group that gives the getter, as
 * the sensors of Kelda and Torra do.
 */
export const sensorRows = [
  ...brainRows,
  ...controllerRows,
  ...gyroRows,
  ...opticalRows,
  ...distanceRows,
  pressing('sensing_pressing_bumper', 'BUMPER', getBumper),
];
