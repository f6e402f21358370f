/** The devices of the education controller, and those of the workcell that it drives. Its motors have no gear cartridge. */
import { controllerLayouts } from '../Declarations/controllerLayout';
import { MotorGenerator, RotationGenerator, setApart, WendalGenerator } from '../Declarations/generators';
import { remoteControllerCode } from '../Declarations/remoteControl';
import * as rows from '../Declarations/rows';
import { GyroTypes } from '../enumerations';
import type { DeviceTypeRecord, LineDevices, OptionTuple } from '../Manager/DeviceTypes';

/**
 * Counts the smart ports alone; the three-wire ports have their own limit in `devices`.
 */
export const TORRAMAXPORTS = 10;

/** Wheels go by their diameter; the setting stores the circumference in millimetres. */
export const wheelTorraDisplay: OptionTuple[] = [
  ['2.75 in', '219.44'],
  ['3.25 in', '259.34'],
  ['4 in', '319.19'],
];

const gyroKinds = [GyroTypes.none, GyroTypes.inertial, GyroTypes.gps];
/**
 * The wheel size is a stored circumference, not a diameter: '259.34' is the 3.25 in entry of the
 * wheel list. Both drivetrain rows start from these measures.
 */
const measures = { wheelSize: '259.34', width: '230', wheelbase: '110' };

/**
 * The drivetrain appears twice, with two and with four motors, and each row has its own last
 * argument to tell them apart. The arm, the pneumatics and the signal tower share one generator.
 */
export const allTorraDeviceTypes: DeviceTypeRecord[] = [
  rows.controllerRow(controllerLayouts.Torra, { id: 'primary' }),
  rows.drivetrainRow(2, gyroKinds, measures, 'Drivetrain2'),
  rows.drivetrainRow(4, gyroKinds, measures, 'Drivetrain4'),
  rows.motorRow(setApart(MotorGenerator)),
  rows.motorGroupRow(),
  rows.inertial,
  rows.distance,
  rows.optical,
  rows.color,
  rows.rotationRow(RotationGenerator),
  rows.gps,
  rows.aiVision,
  rows.vision,
  rows.electromagnet,
  rows.deviceRow('Arm', 'arm', 'wendal_arm', WendalGenerator, { label: 'WendalArm' }),
  rows.pneumaticRow(4, WendalGenerator),
  rows.deviceRow('SignalTower', 'signal_tower', 'signal_tower', WendalGenerator),
  rows.roboticArm,
  rows.expander,
];

export const allTorraADIDeviceTypes = rows.threeWireTypes;

/**
 * The kinds in `withoutBlocks` still have their rows in `types`. The controller layout is used in
 * three places, the controller's row, `controller` and the remote control code, so a change of
 * layout has to reach all three.
 */
export const devices: LineDevices = {
  types: allTorraDeviceTypes,
  withoutBlocks: ['Color', 'Electromagnet', 'RoboticArm'],
  maxPorts: TORRAMAXPORTS,
  hasLargeParts: true,
  adiTypes: allTorraADIDeviceTypes,
  maxADIPorts: 8,
  wheels: wheelTorraDisplay,
  controller: controllerLayouts.Torra,
  remoteControllerCode: remoteControllerCode(controllerLayouts.Torra),
};
