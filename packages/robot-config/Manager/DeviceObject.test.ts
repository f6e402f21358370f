/*
 * Loads stored records into the shared manager, changes the resulting devices through their
 * setters and checks what the rest of the configuration sees. The cases follow a name from its
 * default, built from type, port and expander, through a rename that reaches blocks, controllers
 * and listeners. Others cover a buffered device, which stays outside the configuration until it is
 * added, and the rule for 3-wire sources.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { BRAIN_TRIPORT } from '../enumerations';
import { RCSettings } from '../settings';
import { DeviceObject } from './DeviceObject';
import { RerozIonfigManager as manager } from './RerozIonfigManager';
import { startLine, stored } from './testLine';

// The manager and the settings are shared by all tests, so each one has to begin with a new line.
beforeEach(() => startLine());

/** The first device of a configuration with these. */
const load = (...records: ReturnType<typeof stored>[]): DeviceObject => {
  // The order of the records counts: the device under test comes first, and a controller given
  // after it is found at index 1.
  manager.loadDevices(records);
  return manager.currentConfiguration[0] as DeviceObject;
};

describe('a default name', () => {
  // Each row holds a record, its C++ name and its Python name. Port 2 is the letter B, and source
  // 5 puts its number before the letter. An unset port leaves the Python name with a bare
  // underscore at its end. The arm tells its first port only, and the controller takes its number
  // from the name it already bears.
  it.each([
    [stored('Motor', [3]), 'Motor3', 'motor_3'],
    [stored('Bumper', [2], { triportSourcePort: BRAIN_TRIPORT }), 'BumperB', 'bumper_b'],
    [stored('Bumper', [1], { triportSourcePort: 5 }), 'Bumper5A', 'bumper_5a'],
    [stored('Bumper', [null]), 'Bumper', 'bumper_'],
    [stored('Drivetrain', [1, 2, 3]), 'Drivetrain', 'drivetrain'],
    [stored('RoboticArm', [1, 2, 3, 4, 1, 2, 3, 4]), 'RoboticArm1', 'robotic_arm_1'],
    [stored('Controller', [], { name: 'controller_2' }), 'Controller2', 'controller_2'],
  ])('of %o tells what it is and where', (record, cpp, python) => {
    const device = load(record);
    expect([device.defaultCppName, device.defaultPythonName]).toEqual([cpp, python]);
  });

  it('follows the device to another port or expander, a name of the user does not', () => {
    // "BumperA" is what port 1 gives by default, so the record does not count as named by the
    // user.
    const device = load(stored('Bumper', [1], { name: 'BumperA', triportSourcePort: BRAIN_TRIPORT }));
    device.triportSourcePort = 5;
    expect(device.name).toBe('Bumper5A');
    device.port = [3];
    expect(device.name).toBe('Bumper5C');
    // Differs from the default, which marks the name as custom, so the next change of source
    // leaves it alone.
    device.name = 'Door';
    device.triportSourcePort = BRAIN_TRIPORT;
    expect([device.name, device.isCustomName]).toEqual(['Door', true]);
    // The device is on port 3 of the controller's own ports by now, so this is its default name
    // again and the custom mark goes.
    device.name = 'BumperC';
    expect(device.isCustomName).toBe(false);
  });
});

describe('a rename', () => {
  it('is followed by the blocks and by the first button of the controller that drives the motor', () => {
    const updateDeviceNames = vi.fn();
    RCSettings.configData = { updateDeviceNames };
    // Two buttons name the same motor, to show that only the first of them follows the rename.
    const motor = load(
      stored('Motor', [3]),
      stored('Controller', [], { setting: { drive: 'none', left: 'Motor3', e: 'Motor3' } }),
    );
    motor.name = 'Claw';
    expect(manager.currentConfiguration[1]?.setting).toEqual({ drive: 'none', left: 'Claw', e: 'Motor3' });
    expect(updateDeviceNames).toHaveBeenCalledExactlyOnceWith('Motor3', 'Claw', 'motor');
  });

  // This order belongs to C++ as target language, where the setter forces an update before and
  // after it changes the name. For Python it forces neither.
  it('shows listeners the old and then the new name', () => {
    const motor = load(stored('Motor', [3]));
    const seen: string[] = [];
    const listener = () => seen.push(motor.name);
    manager.addDeviceChangeListener(listener);
    motor.name = 'Claw';
    // The manager outlives the test, so a listener left behind would hear the changes of later
    // ones.
    manager.removeDeviceChangeListner(listener);
    expect(seen).toEqual(['Motor3', 'Claw']);
  });
});

describe('a device of the wizard', () => {
  it('touches nothing until it is added', () => {
    const updateDeviceNames = vi.fn();
    RCSettings.configData = { updateDeviceNames };
    // Bears the very name that the new device has before it gets a port. Moving that one to port 2
    // renames it from "Motor" to "Motor2", which must not take along the blocks of this motor.
    load(stored('Motor', [1], { name: 'Motor', customName: true }));
    const added = new DeviceObject('Motor', null, true);
    added.port = [2];
    expect(manager.currentConfiguration).toHaveLength(1);
    expect(updateDeviceNames).not.toHaveBeenCalled();
    added.addBufferedDevice();
    expect(manager.currentConfiguration.map(({ name }) => name)).toEqual(['Motor', 'Motor2']);
  });

  it('keeps its port when its type changes to one with as many', () => {
    const motor = load(stored('Motor', [4], { name: 'Claw', customName: true }));
    const type = (name: string) => manager.deviceTypeList.find((each) => each.name === name)!;
    // Vision needs one port as the motor did, so port 4 stays, but the user's name gives way to
    // the default.
    motor.deviceType = type('Vision');
    expect([motor.port, motor.name, motor.isCustomName]).toEqual([[4], 'Vision4', false]);
    // Two ports are needed now, so the old one is dropped and both start empty.
    motor.deviceType = type('MotorGroup');
    expect(motor.port).toEqual([null, null]);
  });
});

it('has a 3-wire source only where it has 3-wire ports', () => {
  // Keeps the expected warning out of the test output and counts it.
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const motor = load(stored('Motor', [4]));
  motor.triportSourcePort = 5;
  expect(motor.triportSourcePort).toBeUndefined();
  expect(warned).toHaveBeenCalledOnce();
  // The key has to be absent, not present with an undefined value, and `toEqual` would not tell
  // these apart.
  expect('triportSourcePort' in motor.toJSON()).toBe(false);
});
