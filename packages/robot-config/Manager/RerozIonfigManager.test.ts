/*
 * Exercises the robot configuration manager through its public object: stored records go in
 * through `loadDevices`, and the cases then read back lists, ports, program text or the records
 * themselves. The configuration is one module-wide state, so a product line is started before each
 * case, and cases that need another line start it themselves. Listeners, spies and the settings
 * object are shared in the same way, which is why several cases undo what they registered. Most
 * expectations are exact lists, so order counts as much as content.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { BRAIN_TRIPORT, GyroTypes } from '../enumerations';
import { RCSettings } from '../settings';
import { DeviceObject } from './DeviceObject';
import { RerozIonfigManager as manager } from './RerozIonfigManager';
import { startLine, stored } from './testLine';

/**
 * Reads the getter anew on each call, since a change puts a new list in place and a list kept from
 * before would be stale.
 */
const names = () => manager.currentConfiguration.map(({ name }) => name);
/**
 * The last port belongs to the gyro and those before it to the motors. Without a `type` setting
 * the record counts as a 2-motor drivetrain.
 */
const drivetrain = (port: number[], setting: Record<string, string> = {}) =>
  stored('Drivetrain', port, { name: 'Drivetrain', setting });

beforeEach(() => startLine());

describe('a project is opened', () => {
  it('replaces the configuration and tells the listeners without marking the project', () => {
    const heard = vi.fn();
    const dirty = vi.fn();
    RCSettings.makeProjectDirtyFunc = dirty;
    manager.addDeviceChangeListener(heard);
    // Both devices are in the configuration before the single update at the end of loading, so the
    // listener hears one call with the complete list.
    manager.loadDevices([stored('Motor', [3]), stored('Bumper', [1], { triportSourcePort: BRAIN_TRIPORT })]);
    // Removed before the expectations, so that a failing one cannot leave the listener on the
    // shared dispatcher.
    manager.removeDeviceChangeListner(heard);
    expect(names()).toEqual(['Motor3', 'Bumper1']);
    expect(heard).toHaveBeenCalledExactlyOnceWith(manager.currentConfiguration, false);
    expect(dirty).not.toHaveBeenCalled();
  });

  it('writes every record back as it was, in order, also those of types it does not know', () => {
    // Records 0 and 2 match no device type and are kept with their index. Saving starts from the
    // three known devices and inserts at 0, then at 2; only in ascending order does each index fit
    // the list as it has grown so far.
    const records = [
      stored('Hovercraft', [9], { setting: { lift: '5' } }),
      stored('Motor', [3], { customName: true, name: 'Arm' }),
      { shape: 'from a newer program' },
      stored('Encoder', [null, 4], { triportSourcePort: null }),
      stored('Expander', [5]),
    ];
    manager.loadDevices(records);
    expect(names()).toEqual(['Arm', 'Encoder', 'Expander5']);
    expect(JSON.parse(JSON.stringify(manager.getStoredDevices()))).toEqual(records);
  });

  // A missing `type` is read as "2-motor", so the first record takes the type with two motors and
  // a gyro, the second the one with four motors and a gyro.
  it('tells the two drivetrains of one name apart by their motors', () => {
    manager.loadDevices([drivetrain([1, 2, 3]), drivetrain([1, 2, 3, 4, 5], { type: '4-motor' })]);
    expect(manager.currentConfiguration.map(({ port }) => port.length)).toEqual([3, 5]);
  });

  // Without a device table no type can match, so the record is kept aside instead of becoming a
  // device. It still counts among the stored ones, and saving the project does not lose it.
  it('has an empty configuration on a line whose robot is not configured', () => {
    startLine('Dibbit');
    manager.loadDevices([stored('Motor', [1])]);
    expect(manager.currentConfiguration).toEqual([]);
    expect(manager.deviceTypeList).toEqual([]);
    expect(manager.isCreationAvailable()).toBe(false);
    expect(manager.getStoredDevices()).toHaveLength(1);
  });
});

describe('the device lists', () => {
  // The arm is offered for C++ only, and the Mibo line has one list per generation. Setting the
  // language or generation refills the lists through the registered callbacks, with no further
  // call here.
  it('follow the language and the generation at once', () => {
    const offered = () => manager.deviceTypeList.map(({ name }) => name);
    expect(offered()).toContain('RoboticArm');
    RCSettings.TARGET_LANGUAGE = 'python';
    expect(offered()).not.toContain('RoboticArm');
    startLine('Mibo');
    expect(offered()).not.toContain('Motor');
    RCSettings.TARGET_GENERATION = 'Second';
    expect(offered()).toContain('Motor');
  });
});

describe('an unfinished edit', () => {
  // A last port of 0 is harmless where the gyro is absent or built in, but not for a gyro that has
  // to be plugged in. A controller has no ports and so can lack none.
  it('leaves no device without a port it needs', () => {
    manager.loadDevices([
      stored('Motor', [0], { name: 'unplugged' }),
      stored('MotorGroup', [1, null], { name: 'half' }),
      { ...drivetrain([2, 3, 0], { gyroType: GyroTypes.none }), name: 'no gyro' },
      { ...drivetrain([2, 3, 0], { gyroType: GyroTypes.integrated }), name: 'built-in gyro' },
      { ...drivetrain([2, 3, 0], { gyroType: GyroTypes.gps }), name: 'gyro unplugged' },
      { ...drivetrain([2, 0, 4], { gyroType: GyroTypes.gps }), name: 'motor unplugged' },
      stored('Controller', [], { name: 'controller_1' }),
    ]);
    const deleted = vi.fn();
    manager.on('DeviceDeleted', deleted);
    manager.deleteOrphanDevices();
    manager.off('DeviceDeleted', deleted);
    expect(names()).toEqual(['no gyro', 'built-in gyro', 'controller_1']);
    expect(deleted).toHaveBeenCalledTimes(4);
    // The event carries the type record and the ports, not the device, so `name` here is the
    // type's name and not "unplugged".
    expect(deleted.mock.calls[0]).toEqual([expect.objectContaining({ name: 'Motor' }), [0]]);
  });
});

describe('ports', () => {
  it('counts each port for the kind and the source it belongs to', () => {
    manager.loadDevices([
      drivetrain([1, 2, 3], { gyroType: GyroTypes.threewire }),
      stored('Expander', [5]),
      stored('Bumper', [2], { triportSourcePort: 5 }),
      stored('Encoder', [7, 8], { triportSourcePort: BRAIN_TRIPORT }),
    ]);
    // The drivetrain's port 3 is missing here because its gyro is a 3-wire one: that number counts
    // on the brain's 3-wire side instead, where it leaves a gap in the free ports below.
    expect(manager.getOccupiedPorts()).toEqual(['1', '2', '5']);
    expect(manager.getOccupiedPortsADIPorts(5)).toEqual(['2']);
    expect(manager.getAvailableADIPortsList(BRAIN_TRIPORT)).toEqual([1, 2, 4, 5, 6]);
    // The drivetrain is listed too, on account of its gyro; the expander is not, as it only
    // provides 3-wire ports.
    expect(manager.getConfiguredADIDevices().map(({ triportSourcePort }) => triportSourcePort)).toEqual([
      22, 5, 22,
    ]);
  });

  // The brain has 8 3-wire ports and each expander adds 8, so two expanders make 24: 23 bumpers
  // leave one free, 24 none. The bumpers all name port 1, so what counts is how many ports are
  // taken, not how many different numbers.
  it.each([
    [0, 7, true],
    [0, 8, false],
    [2, 23, true],
    [2, 24, false],
  ])('with %i expanders and %i bumpers, room for another 3-wire device: %s', (expanders, bumpers, room) => {
    manager.loadDevices([
      ...Array.from({ length: expanders }, (_, index) => stored('Expander', [index + 1])),
      ...Array.from({ length: bumpers }, () => stored('Bumper', [1])),
    ]);
    expect(manager.isADIDeviceSelectorEnabled()).toBe(room);
  });

  // The motors are chosen but not yet configured, so their ports still count as free. With 3 free
  // and 2 motors one is left for the gyro; 2 free with 2 motors, or 4 with 4, leave none.
  it.each([
    ['two new motors', 3, [1, 2], true],
    ['two new motors', 2, [1, 2], false],
    ['four new motors', 4, [1, 2, 3, 4], false],
  ])('beside %s, with %i free ports, on %j, room for a gyro: %s', (_, free, motors, room) => {
    // Fills from port 21 downwards, so that the low ports the new motors name stay free.
    manager.loadDevices(Array.from({ length: 21 - free }, (_, index) => stored('Motor', [21 - index])));
    expect(manager.checkDrivetrainGyroAvailability(motors)).toBe(room);
  });

  // The first four numbers are smart ports, the last four 3-wire ports, and each half is chosen by
  // itself: a motor on 2 shifts only the first, a bumper on 1 only the second.
  it('gives an arm its usual ports, else free ones, and its own only when there are no others', () => {
    expect(manager.getNewArmPorts(null)).toEqual([1, 2, 3, 4, 1, 2, 3, 4]);
    manager.loadDevices([stored('Motor', [2]), stored('Bumper', [1])]);
    expect(manager.getNewArmPorts(null)).toEqual([1, 3, 4, 5, 2, 3, 4, 5]);
    manager.loadDevices([stored('RoboticArm', [1, 2, 3, 4, 5, 6, 7, 8]), stored('Bumper', [1])]);
    // The arm holds smart ports 1 to 4, and 5 to 8 are free, so it moves there. On the 3-wire side
    // the bumper has 1 and the arm 5 to 8; only 2, 3 and 4 are free, so its own 5 fills the last
    // place.
    expect(manager.getNewArmPorts(manager.currentConfiguration[0])).toEqual([5, 6, 7, 8, 2, 3, 4, 5]);
  });
});

describe('what the program and the blocks read', () => {
  // A signature whose bounds are all 0 counts as untrained, so `uMax` alone decides it here.
  const signature = (name: string, uMax: number) => ({
    name,
    parameters: { uMin: 0, uMax, vMin: 0, vMax: 0 },
  });
  const config = JSON.stringify({
    config: {
      brightness: 50,
      signatures: [signature('SIG_1', 0), signature('red', 9)],
      codes: [{ name: 'flag', code: 'red' }],
    },
  });

  it('lists trained signatures, codes and devices, also beside a configuration that cannot be read', () => {
    manager.loadDevices([
      stored('Vision', [7], { setting: { config } }),
      stored('Vision', [8], { setting: { config: '{broken' } }),
      drivetrain([1, 2, 3], { hasGyro: 'true' }),
      drivetrain([1, 2, 0], { gyroType: GyroTypes.integrated }),
    ]);
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    // Untrained SIG_1 is left out of the names but still declared below. The unreadable
    // configuration yields an empty list, and its sensor keeps its own declaration.
    expect(manager.getVisionSignatureNames()).toEqual({ Vision7: ['red', 'flag'], Vision8: [] });
    expect(manager.getDeviceVariableList()).toEqual([
      'signature Vision7__SIG_1;',
      'signature Vision7__red;',
      'code Vision7__flag;',
      'vision Vision7;',
      'vision Vision8;',
      'smartdrive Drivetrain;',
      'drivetrain Drivetrain;',
    ]);
  });

  it('declares an expander before the devices on it', () => {
    // The bumper is loaded first on purpose: its declaration refers to the expander by name, so
    // configuration order would use that name too early. In "5B", 5 is the expander's port and B
    // stands for 3-wire port 2.
    manager.loadDevices([stored('Bumper', [2], { triportSourcePort: 5 }), stored('Expander', [5])]);
    expect(manager.getConstructorList('cpp')).toEqual(['cpp:Expander5(5)', 'cpp:Expander5.Bumper5B(2)']);
    expect(manager.getConstructorList('python')).toEqual([
      'python:triport_5(5)',
      'python:triport_5.bumper_5b(2)',
    ]);
  });

  it.each([
    [{ gyroType: GyroTypes.inertial }, true, 'DrivetrainInertial'],
    [{ gyroType: GyroTypes.integrated }, false, 'BrainInertial'],
    [{ hasGyro: 'true' }, true, 'DrivetrainGyro'],
  ])('a drivetrain with %o calibrates its gyro: %s', (setting, calibrates, type) => {
    manager.loadDevices([drivetrain([1, 2, 3], setting)]);
    // An empty text still splits into one line, hence 1 where there is nothing to calibrate.
    expect(manager.getGyroCalibrationCode().split('\n')).toHaveLength(calibrates ? 11 : 1);
    expect(manager.getSmartDriveLabelAndType('cpp')?.type).toBe(type);
  });

  it('answers nothing, not an empty list, where nothing is configured', () => {
    // Taken off the manager and called bare, so these queries must not rely on `this`.
    const { getConfiguredMotors, getConfiguredControllers, getMotorDirectionNames, getVisionSignatureNames } =
      manager;
    const queries = [
      getConfiguredMotors,
      getConfiguredControllers,
      getMotorDirectionNames,
      getVisionSignatureNames,
    ];
    expect(queries.map((query) => query())).toEqual([null, null, null, null]);
    manager.loadDevices([stored('Motor', [1])]);
    // With a motor configured, the answer for controllers turns from null into an empty list: null
    // means that there are no devices at all.
    expect(manager.getConfiguredControllers()).toEqual([]);
    expect(manager.getMotorDirectionNames()).toEqual({ Motor1: { fwd: 'forward', rev: 'reverse' } });
  });
});

it('says the usual directions in the language of today, and gives those names back that a person gave', () => {
  startLine('Kelda');
  const t = vi.fn((key: string) => `${key} (en)`);
  RCSettings.i18n = { t, on() {}, off() {} };
  const motor = new DeviceObject('Motor', null, false);
  motor.setting = { ...motor.setting, rev: 'close' };
  // The language changes after the motor was made. Its `fwd` still holds the catalogue key and is
  // translated when read, while "close" differs from the default and stays as it is.
  t.mockImplementation((key) => `${key} (fr)`);
  expect(manager.getMotorDirectionNames()).toEqual({ [motor.name]: { fwd: 'forward (fr)', rev: 'close' } });
  RCSettings.i18n = null;
});

it('takes the buttons of a motor away with it: the next one at its port has the same name', () => {
  startLine('Kelda');
  const setting = { left: 'Motor1', right: 'Motor2' };
  manager.loadDevices([stored('Motor', [1]), stored('Motor', [2]), stored('Controller', [], { setting })]);
  const [motor, , controller] = manager.currentConfiguration;
  // Buttons refer to a motor by name only, so the deletion has to blank "Motor1" in the controller
  // and leave "Motor2" alone.
  manager.deleteSpecificDevices([motor!]);
  expect(controller?.setting).toMatchObject({ left: '', right: 'Motor2' });
});

it('takes the built-in sensor of the new controller generation in place of a separate gyro', () => {
  startLine('Mibo');
  manager.loadDevices([drivetrain([1, 2, 3], { hasGyro: 'true' })]);
  // Without consent to the inertial sensor nothing may change, which lets the second call start
  // from the same drivetrain.
  expect(manager.onTargetGenerationChange('Second', false).drivetrain).toBe(false);
  expect(manager.onTargetGenerationChange('Second', true).drivetrain).toBe(true);
  const [changed] = manager.currentConfiguration;
  // The old `hasGyro` must be gone, not just overruled, and the gyro's port is 0 since a built-in
  // sensor occupies none.
  expect(changed?.setting).toEqual({ gyroType: GyroTypes.integrated });
  expect(changed?.port).toEqual([1, 2, 0]);
});

it('marks the project as changed even when a listener fails', () => {
  const failing = () => {
    throw new Error('a view that is gone');
  };
  vi.spyOn(console, 'error').mockImplementation(() => {});
  RCSettings.makeProjectDirtyFunc = vi.fn();
  manager.addDeviceChangeListener(failing);
  // The device is held back until it is added, and that addition is the one change that must mark
  // the project.
  new DeviceObject('Motor', null, true).addBufferedDevice();
  manager.removeDeviceChangeListner(failing);
  expect(RCSettings.makeProjectDirtyFunc).toHaveBeenCalledOnce();
});
