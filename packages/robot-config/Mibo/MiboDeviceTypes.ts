/** The devices of the classroom controller, in its two generations. All of them sit on smart ports. */
import { controllerLayouts } from '../Declarations/controllerLayout';
import { GenericGenerator, MotorGenerator } from '../Declarations/generators';
import { remoteControllerCode } from '../Declarations/remoteControl';
import * as rows from '../Declarations/rows';
import { type GyroType, GyroTypes } from '../enumerations';
import type { DeviceTypeRecord, LineDevices, OptionTuple } from '../Manager/DeviceTypes';

export const MIBOMAXPORTS = 12;

/**
 * The number is both the label and the stored value: '200' becomes ['200 mm', '200'], and that is
 * the drivetrain's default wheel size below.
 */
export const wheelMiboDisplay: OptionTuple[] = ['100', '160', '200', '250'].map((size) => [
  `${size} mm`,
  size,
]);

/**
 * The generations share these rows and differ here only in the gyro kinds offered for the
 * drivetrain. Ready-made rows such as `rows.distance` are the same objects in both lists, so
 * changing one in place would show in both.
 */
const ofBothGenerations = (gyroKinds: GyroType[]): DeviceTypeRecord[] => [
  rows.controllerRow(controllerLayouts.Mibo),
  rows.drivetrainRow(2, gyroKinds, { wheelSize: '200', width: '173', wheelbase: '76' }),
  rows.motorRow(MotorGenerator),
  rows.motorGroupRow(),
  rows.deviceRow('Bumper', 'bumper', 'bumper'),
  rows.deviceRow('TouchLED', 'touchled', 'touchled'),
  rows.distance,
  rows.deviceRow('Sonar', 'sonar', 'sonar'),
  rows.optical,
  rows.deviceRow('Color', 'color', 'colorsensor'),
  rows.deviceRow('Gyro', 'gyro', 'gyro'),
  rows.pneumaticRow(2, GenericGenerator),
  rows.vision,
];

export const allMiboDeviceTypes = ofBothGenerations([GyroTypes.none, GyroTypes.smart]);

/**
 * The second generation adds the integrated gyro and puts its two extra rows after the shared
 * ones.
 */
export const allMibo2DeviceTypes = [
  ...ofBothGenerations([GyroTypes.none, GyroTypes.integrated, GyroTypes.smart]),
  rows.aiVision,
  rows.inertial,
];

/**
 * `types` is keyed by generation; ports, wheels and controller layout hold for both.
 */
export const devices: LineDevices = {
  types: { First: allMiboDeviceTypes, Second: allMibo2DeviceTypes },
  maxPorts: MIBOMAXPORTS,
  wheels: wheelMiboDisplay,
  controller: controllerLayouts.Mibo,
  remoteControllerCode: remoteControllerCode(controllerLayouts.Mibo),
};
