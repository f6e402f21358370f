/*
 * Checks how the Dibbit monitor turns block types and fields into row keys, and sensor readings
 * into the text of those rows. The tests share one robot, one readings object and one monitor, and
 * they change the first two as they go. Their order therefore matters: the values test expects a
 * robot that has not been reset yet, and the last test disconnects it for good.
 */
import { expect, test } from 'vitest';
import { OrvaneDibbitPelloSensors } from '../HardwareInterface/controllers/OrvaneDibbitPelloSensors';
import { i18n } from '../i18n';
import { createDibbitMonitor, orvaneDibbitSensorLookUpSingleField, orvaneDibbitSensorLookup } from './dibbit';

const robot = new OrvaneDibbitPelloSensors();
const readings = { robot, isConnected: true, isCrashed: false, timer: 12.34 };
/**
 * The monitor gets a function and not the readings themselves, and valueFor asks for the rows anew
 * each time, so a change to the shared object shows in the next expectation.
 */
const monitor = createDibbitMonitor(() => readings);
const valueFor = (key: string) => monitor.getSensorValues()[key]?.value;

test.each([
  ['sensing_timer_value', {}, 'timerValue'],
  ['sensing_drive_is_done', {}, 'drivetrainDriveIsDone'],
  ['sensing_drive_heading', {}, 'drivetrainDriveHeading'],
  ['sensing_drive_velocity', {}, 'drivetrainDriveVelocity'],
  ['sensing_drive_current', {}, 'drivetrainDriveCurrent'],
  ['sensing_line_detecting', {}, 'lineDetected'],
  ['sensing_crash', {}, 'crashDetected'],
  ['sensing_acceleration', {}, 'gyroAcceleration'],
  ['sensing_near_object', {}, 'eyeNearObject'],
  ['sensing_hue', {}, 'eyeHue'],
  ['sensing_bright_object', {}, 'eyeBrightObject'],
  ['sensing_eye_brightness', {}, 'eyeBrightness'],
  ['sensing_brain_button_pressed', { BUTTONS: 'soundPressed' }, 'buttonPressedSoundPressed'],
  ['sensing_acceleration', { DIRECTIONS: 'y' }, 'gyroAccelerationY'],
  ['sensing_eye_detect', { COLORS: 'green' }, 'eyeDetectsGreen'],
  ['sensing_distance', { UNITS: 'in' }, 'eyeDistanceInIN'],
  ['sensing_eye_detect', { COLORS: 'yellow' }, undefined],
  ['looks_set_led_color', { COLOR: 'red' }, undefined],
])('%s %j is %s, by either prefix, and has a row with words', (type, fields, key) => {
  // Two prefixes must give the same key. Cases that expect undefined end after these checks, as
  // they have no row to look for.
  expect(monitor.getKey(`dibbit_${type}`, fields)).toBe(key);
  expect(monitor.getKey(`orvanedibbit_${type}`, fields)).toBe(key);
  if (!key) return;
  expect(monitor.getSensorValues()[key]).toBeDefined();
  expect(i18n.exists(`monitor.${key}`)).toBe(true);
});

// The lookup by type alone gives undefined and the one with a field value gives an empty text, so
// a caller has to handle both.
test('the two lookups say differently that there is no key', () => {
  expect(orvaneDibbitSensorLookup('orvanedibbit_sensing_eye_detect')).toBeUndefined();
  expect(orvaneDibbitSensorLookUpSingleField('orvanedibbit_sensing_eye_detect', 'yellow')).toBe('');
});

test('readings become values to read', () => {
  // Before the reset the heading has no value, though the robot counts as connected.
  expect(valueFor('drivetrainDriveHeading')).toBe('–');
  robot.reset();
  // A heading of -90.2 is brought into the full circle as 269.8 and rounded to 270. The velocity
  // of -0.1 rounds to zero and must not keep its minus sign.
  robot.drivetrain.absHeading = -90.2;
  robot.drivetrain.velocity = -0.1;
  robot.eye.proximity = 255;
  expect(valueFor('drivetrainDriveHeading')).toBe('270');
  expect(valueFor('drivetrainDriveVelocity')).toBe('0');
  expect(valueFor('eyeNearObject')).toBe('true');
  expect(valueFor('timerValue')).toBe('12.3');
});

test('without a robot only the timer has a value', () => {
  // The timer keeps its value because it stands in the readings beside the robot and not among its
  // sensors.
  readings.isConnected = false;
  const known = Object.entries(monitor.getSensorValues()).filter(([, { value }]) => value !== '–');
  expect(known.map(([key]) => key)).toEqual(['timerValue']);
});
