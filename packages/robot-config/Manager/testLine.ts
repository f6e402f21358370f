/** A small line with 3-wire ports, for the tests of the configuration. */
import { GyroTypes } from '../enumerations';
import { RCSettings, type TargetPlatform } from '../settings';
import { type ConstructorGenerator, type DeviceTypeRecord, registerLineDevices } from './DeviceTypes';
import { RerozIonfigManager } from './RerozIonfigManager';
import type { StoredDevice } from './storedDevice';

/**
 * Gives text that a test can compare at a glance: language cpp, name Motor1 and port 1 without an
 * expander make `cpp:Motor1(1)`. With an expander, its code name and a dot come before the
 * device's name.
 */
const declare: ConstructorGenerator = (name, ports, expander, _settings, lang) =>
  `${lang}:${expander ? `${expander.getCodeName(lang)}.` : ''}${name}(${ports.join()})`;

/**
 * The record is spread last, so whatever it gives replaces these defaults; a type with two plugs
 * only has to state its own portRequirement.
 */
const type = (
  record: Partial<DeviceTypeRecord> & Pick<DeviceTypeRecord, 'name' | 'class'>,
): DeviceTypeRecord => ({
  namePython: record.class,
  portRequirement: 1,
  constructorGenerator: declare,
  ...record,
});

/**
 * Both drivetrain types share this name and class, so findDeviceType can tell them apart only by
 * their default settings. Where none match, it takes the first in the list, the 2-motor one.
 */
const drivetrain = { name: 'Drivetrain', namePython: 'drivetrain', class: 'smartdrive', lockedName: true };

const testTypes = [
  type({
    name: 'Controller',
    class: 'controller',
    portRequirement: 0,
    allowedInstanceCount: 2,
    defaultSettings: { drive: 'none', left: '', right: '', e: '' },
  }),
  type({ ...drivetrain, portRequirement: 3, defaultSettings: { type: '2-motor', gyroType: GyroTypes.none } }),
  type({ ...drivetrain, portRequirement: 5, defaultSettings: { type: '4-motor', gyroType: GyroTypes.none } }),
  type({
    name: 'Motor',
    class: 'motor',
    defaultSettings: { fwd: 'forward', rev: 'reverse', reversed: 'false' },
  }),
  type({
    name: 'MotorGroup',
    class: 'motor_group',
    portRequirement: 2,
    defaultSettings: { fwd: 'forward', rev: 'reverse' },
  }),
  type({ name: 'Vision', class: 'vision', defaultSettings: { config: '' } }),
  type({ name: 'Expander', class: 'triport' }),
  type({
    name: 'RoboticArm',
    class: 'RoboticArm',
    portRequirement: 8,
    triportSourcePort: 22,
    lockedName: true,
  }),
];

/**
 * The encoder's two plugs exercise the pair rule of canAdd: port 3 fits only while 4 is free too,
 * and an even port never starts a pair.
 */
const testADITypes = [
  type({ name: 'Bumper', class: 'bumper', isADI: true, triportSourcePort: 22 }),
  type({ name: 'Encoder', class: 'encoder', isADI: true, triportSourcePort: 22, portRequirement: 2 }),
];

/** Starts the manager on that line with an empty configuration. */
export function startLine(line: TargetPlatform = 'Kelda'): void {
  registerLineDevices('Kelda', {
    types: testTypes,
    adiTypes: testADITypes,
    maxPorts: 21,
    maxADIPorts: 8,
  });
  // The slices go by position: First gets the controller and both drivetrains, Second also Motor
  // and MotorGroup. A type inserted among the first five of testTypes would shift them.
  registerLineDevices('Mibo', {
    types: { First: testTypes.slice(0, 3), Second: testTypes.slice(0, 5) },
    maxPorts: 12,
  });
  // These settings are shared by all tests in the module, so each start overwrites what an earlier
  // test left, including its callback for a dirty project.
  RCSettings.TARGET_PLATFORM = line;
  RCSettings.TARGET_LANGUAGE = 'cpp';
  RCSettings.TARGET_GENERATION = 'First';
  RCSettings.makeProjectDirtyFunc = null;
  RCSettings.configData = null;
  RerozIonfigManager.initRerozIonfig();
  RerozIonfigManager.loadDevices([]);
}

/** A device as a project file holds it. */
export const stored = (
  deviceType: string,
  port: StoredDevice['port'],
  more: Partial<StoredDevice> = {},
): StoredDevice => ({
  port,
  name: `${deviceType}${port[0] ?? ''}`,
  customName: false,
  deviceType,
  deviceClass: [...testTypes, ...testADITypes].find(({ name }) => name === deviceType)?.class ?? '',
  setting: {},
  ...more,
});
