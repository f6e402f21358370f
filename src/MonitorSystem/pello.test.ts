/*
 * Checks how keys and values of the construction kit are found, and how chosen keys follow a
 * changed configuration. The first test gives a monitor one fixed robot with a motor and an eye,
 * asks for a block's key and then reads the row under that key. The second calls the two key
 * functions directly, without a monitor.
 */
import { expect, test } from 'vitest';
import { OrvaneDibbitPelloSensors, Port } from '../HardwareInterface/controllers/OrvaneDibbitPelloSensors';
import { createPelloMonitor, keysWithMovedDevice, keysWithoutDevice } from './pello';

const robot = new OrvaneDibbitPelloSensors();
robot.reset();
robot.ports[1] = Object.assign(new Port(), { position: 540 });
const monitorOf = (isPreset: boolean) =>
  createPelloMonitor(
    () => ({ robot, isConnected: true, isCrashed: false, timer: 0 }),
    () => ({ devices: [{ kind: 'motor', name: 'arm', port: 1 }], hasEye: true, isPreset }),
  );

test.each([
  [false, 'motor_position', { MOTOR: 'arm', UNITS: 'rev' }, 'motor2Positionrev', '1.50'],
  [true, 'motor_position', { MOTOR: 'arm', UNITS: 'deg' }, 'armMotorPositiondeg', '540'],
  [false, 'acceleration', { DIRECTIONS: 'y' }, 'gyroAccelY', '0.00'],
  [false, 'motor_position', { MOTOR: 'gone', UNITS: 'deg' }, undefined, undefined],
  // This robot has no drivetrain.
  [false, 'drive_heading', {}, 'driveHeading', undefined],
])('in a preset build: %s, the block %s %j has the key %s', (isPreset, block, fields, key, value) => {
  // A key may exist without a row: the lookup of "drive_heading" doesn't ask whether the kit has a
  // drivetrain, but the rows do.
  const monitor = monitorOf(isPreset);
  expect(monitor.getKey(`pello_sensing_${block}`, fields)).toBe(key);
  expect(monitor.getSensorValues()[key ?? '']?.value).toBe(value);
});

test('the chosen rows follow devices that go or move', () => {
  const keys = ['driveDone', 'gyroCrash', 'gyroHeading', 'motor1Positiondeg', 'motor2Current', 'brainTimer'];
  expect(keysWithoutDevice(keys, 'Drivetrain', [3, 4])).toEqual(keys.slice(2));
  expect(keysWithoutDevice(keys, 'Motor', [2])).toEqual(keys.toSpliced(4, 1));
  expect(keysWithoutDevice(keys, 'Trundle', [1, 2, 3, 4])).toEqual(['brainTimer']);
  expect(keysWithMovedDevice(keys, 'Motor', [1], [3])).toEqual(keys.with(3, 'motor3Positiondeg'));
});
