/** The preset builds and single devices of the construction kit. Its programs are Python, and count ports from 0. */
import { capitalised } from '@pelmora/basics';
import { gearQuotient } from '../Declarations/drivetrain';
import type { ConstructorData, Generator } from '../Declarations/generators';
import { deviceRow, directionNames } from '../Declarations/rows';
import type { DeviceTypeRecord, LineDevices } from '../Manager/DeviceTypes';
import { PelloPresets } from './PelloPresets';

export const PELLOMAXPORTS = 4;

/**
 * Ports are stored from 1 and printed from 0, in the order given: [4, 1] becomes [3, 0]. An unset
 * port comes out as -1.
 */
const indexes = ({ ports }: ConstructorData): number[] => ports.map((port) => (port ?? 0) - 1);
const lines = (...texts: string[]): string => texts.map((text) => `${text}\n`).join('');
/**
 * The arguments are printed as they come, so 3, 0 and 1.5 give `drivetrain =
 * Drivetrain("Drivetrain", 3, 0, 1.5)`.
 */
const drivetrain = (...args: unknown[]) => `drivetrain = Drivetrain("Drivetrain", ${args.join(', ')})`;
/**
 * `index` may be a number or a list of one, since a template prints [2] as 2.
 */
const magnet = (name: string, index: unknown) => `${name} = Magnet("Magnet", ${index})`;

/** The motor that tilts the arm, and the one that turns it. */
const armMotors = ['arm', 'base'];

/**
 * The names follow the order of `parts` in the Trundle preset. Its ports 1 to 4 become 0 to 3, so
 * the motors get 0 and 3.
 */
const trundleGenerator: Generator = (data) => {
  const [left, bumper, magnetPort, right] = indexes(data);
  return lines(
    drivetrain(left, right, 1),
    `bumper = LEDBumper("LEDBumper", ${bumper})`,
    magnet('magnet', magnetPort),
    'eye = Eye()',
  );
};

/**
 * Ports 1, 3 and 4 of the preset become 0, 2 and 3. The motor names come from `armMotors`, which
 * the row also gives as `subDeviceNames`, so program and row agree.
 */
const armGenerator: Generator = (data) => {
  const [tilt, magnetPort, rotate] = indexes(data);
  return lines(
    `${armMotors[0]} = Motor("Motor", ${tilt})`,
    magnet('magnet', magnetPort),
    `${armMotors[1]} = Motor("Motor", ${rotate})`,
    'eye = Eye()',
  );
};

/**
 * The preset lists the left motor's port first, 4 before 1, and that order must survive into the
 * arguments.
 */
const zipsterGenerator: Generator = (data) => lines(drivetrain(...indexes(data), 1.5));

const pelloDeviceDrivetrainGenerator: Generator = (data) =>
  lines(drivetrain(...indexes(data), gearQuotient(data.settings.gearRatio)));

/**
 * The list of indexes is printed straight into the text: port 3 gives `Motor('Motor', 2)`. A
 * second port would add a further argument.
 */
const pelloDeviceMotorGenerator: Generator = (data) =>
  lines(`${data.name} = Motor('Motor', ${indexes(data)})`);

const pelloDeviceBumperGenerator: Generator = (data) =>
  lines(`${data.name} = LEDBumper('LEDBumper', ${indexes(data)})`);

const pelloDeviceMagnetGenerator: Generator = (data) => lines(magnet(data.name, indexes(data)));

/**
 * An empty port list prints as nothing, which leaves the brackets empty for the eye.
 */
const pelloDeviceGenericGenerator: Generator = (data) =>
  lines(`${data.name} = ${capitalised(data.class)}(${indexes(data)})`);

const onlyOne = { lockedName: true, allowedInstanceCount: 1 };

/** A preset keeps its name in every language: the program knows only its parts. */
const presetRow = (
  name: string,
  deviceClass: string,
  generate: Generator,
  more: Partial<DeviceTypeRecord> = {},
) =>
  deviceRow(name, name, deviceClass, generate, {
    ...onlyOne,
    portRequirement: PelloPresets.find((preset) => preset.class === deviceClass)?.ports.length ?? 0,
    settingComponent: 'preset',
    ...more,
  });

/**
 * Each row finds its port count through the class, not the name: 'Robot Arm' is called 'Arm' in
 * the presets, yet both have the class 'arm' and so get 3 ports. A class without a preset would
 * get 0.
 */
export const allPelloPresetTypes: DeviceTypeRecord[] = [
  presetRow('Trundle', 'trundle', trundleGenerator),
  presetRow('Robot Arm', 'arm', armGenerator, {
    subDeviceNames: armMotors,
    defaultSettings: { ledPower: '100' },
  }),
  presetRow('Zipster', 'zipster', zipsterGenerator),
];

/**
 * Motor is the one row here without `onlyOne`, so it keeps what `deviceRow` sets for names and
 * counts.
 */
export const allPelloDeviceTypes: DeviceTypeRecord[] = [
  deviceRow('Drivetrain', 'drivetrain', 'smartdrive', pelloDeviceDrivetrainGenerator, {
    ...onlyOne,
    portRequirement: 2,
    minPortRequirement: 2,
    settingComponent: 'drivetrain',
    defaultSettings: { gearRatio: '1:1' },
  }),
  deviceRow('Motor', 'motor', 'motor', pelloDeviceMotorGenerator, {
    settingComponent: 'motor',
    defaultSettings: directionNames,
  }),
  deviceRow('LEDBumper', 'bumper', 'bumper', pelloDeviceBumperGenerator, onlyOne),
  deviceRow('Magnet', 'magnet', 'magnet', pelloDeviceMagnetGenerator, onlyOne),
  // The eye has a socket of its own, beside the four ports.
  deviceRow('Eye', 'eye', 'eye', pelloDeviceGenericGenerator, { ...onlyOne, portRequirement: 0 }),
];

export const devices: LineDevices = {
  types: allPelloPresetTypes,
  kitTypes: allPelloDeviceTypes,
  presets: PelloPresets,
  maxPorts: PELLOMAXPORTS,
  portRows: 1,
};
