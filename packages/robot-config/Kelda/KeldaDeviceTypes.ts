/** The devices of the competition controller. */
import { controllerLayouts } from '../Declarations/controllerLayout';
import { MotorGenerator, MotorKeshGenerator, RotationGenerator, setApart } from '../Declarations/generators';
import { remoteControllerCode } from '../Declarations/remoteControl';
import * as rows from '../Declarations/rows';
import { GyroTypes } from '../enumerations';
import type { DeviceTypeRecord, LineDevices, OptionTuple } from '../Manager/DeviceTypes';

/**
 * Counts smart ports only; the 3-wire ports have their own limit, `maxADIPorts`.
 */
export const KELDAMAXPORTS = 21;

/** Wheels go by their diameter; the setting stores the circumference in millimetres. */
export const wheelKeldaDisplay: OptionTuple[] = [
  ['2 in', '159.59'],
  ['2.75 in', '219.44'],
  ['3.25 in', '259.34'],
  ['4 in', '319.19'],
  ['5 in', '398.98'],
  ['6 in', '478.78'],
];

/**
 * Goes into motors, motor groups and both drivetrains. C++ writes it as it stands, Python as
 * `GearSetting.RATIO_18_1`.
 */
const gear = { gear: 'ratio18_1' };
/**
 * Because GPS is listed, the drivetrain rows also get the default GPS placement.
 */
const gyroKinds = [GyroTypes.none, GyroTypes.inertial, GyroTypes.gps, GyroTypes.threewire];
/**
 * The wheel size is the text stored for the 4 in wheel above, and the two have to stay equal.
 * Width and wheelbase are in millimetres, the default unit of the row.
 */
const measures = { ...gear, wheelSize: '319.19', width: '295', wheelbase: '130' };

/**
 * Both drivetrains have the same name and class; they differ in label, port counts and the `type`
 * setting.
 */
export const allKeldaDeviceTypes: DeviceTypeRecord[] = [
  rows.controllerRow(controllerLayouts.Kelda, { id: 'primary' }, 2),
  rows.drivetrainRow(2, gyroKinds, measures, 'Drivetrain2'),
  rows.drivetrainRow(4, gyroKinds, measures, 'Drivetrain4'),
  rows.motorRow(setApart(MotorGenerator), gear),
  rows.motorGroupRow(gear),
  rows.deviceRow('Kesh', 'kesh', 'motorkesh', setApart(MotorKeshGenerator), rows.plainMotor),
  rows.inertial,
  rows.distance,
  rows.optical,
  rows.color,
  rows.rotationRow(setApart(RotationGenerator)),
  rows.gps,
  rows.aiVision,
  rows.vision,
  rows.electromagnet,
  rows.roboticArm,
  rows.expander,
];

export const allKeldaADIDeviceTypes = rows.threeWireTypes;

/**
 * The layout has to be the one given to `controllerRow` above: the remote control code looks up
 * settings by the keys which that row created.
 */
export const devices: LineDevices = {
  types: allKeldaDeviceTypes,
  withoutBlocks: ['Color', 'Electromagnet', 'Quellor'],
  maxPorts: KELDAMAXPORTS,
  portRows: 3,
  hasLargeParts: true,
  adiTypes: allKeldaADIDeviceTypes,
  maxADIPorts: 8,
  wheels: wheelKeldaDisplay,
  controller: controllerLayouts.Kelda,
  remoteControllerCode: remoteControllerCode(controllerLayouts.Kelda),
};
