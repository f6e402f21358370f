/** What the drop-down modules of Kelda, Torra and Mibo have in common. Each builder takes the name of the field that it makes. */
import { isVirtualMode, isVirtualRobot } from '../../../AppInfo';
import { PlatformIsAndroid, PlatformIsIOS } from '../../../platformInfo';
import type { OptionRow } from '../../BlockEditorAccess';
import { PG_ConfigData } from '../../ConfigData/PG_ConfigData';
import { NO_OPTIONS } from '../../Core/placeholders';
import { controllerOptions } from '../controllerOptions';
import { dropdownOf, listOf, naming } from '../defineBlocks';
import { brainTarget, consoleTarget, type NameRow } from '../developerVariables';
import { options } from '../options';

export type Builder = ReturnType<typeof listOf>;
/** A getter of the configuration: its devices of one kind, or one row that stands for none. */
export type Devices = () => readonly NameRow[];

export const realRows = (rows: readonly NameRow[]): NameRow[] =>
  rows.filter(([, name]) => name !== NO_OPTIONS);

export const hasAny = (...kinds: Devices[]): boolean => kinds.some((kind) => realRows(kind()).length > 0);

/** Several kinds in one list. One row for "none" stays if no kind has a device. */
export function joined(...kinds: (readonly NameRow[])[]): NameRow[] {
  const real = realRows(kinds.flat());
  return real.length > 0 ? real : [...kinds[0]!];
}

export const printTargetList = (targets: Devices): Builder =>
  listOf(() => targets().map((row): OptionRow => [...row]));

export const namedDevices = (devices: Devices): Builder => naming('device', printTargetList(devices));

/** A virtual robot offers its own devices of `virtualKind`, and without that word none. */
export const deviceList = (configured: Devices, virtualKind = ''): Builder =>
  namedDevices(() => (isVirtualRobot() ? PG_ConfigData.getListOptionsForType(virtualKind) : configured()));

/** The value that a new block has in this drop-down. */
export function firstValue(list: Builder): string {
  const { options: rows } = list('');
  return (typeof rows === 'function' ? rows() : rows)[0]?.[1] ?? '';
}

export const printTargets = (withConsole: boolean): NameRow[] =>
  withConsole ? [brainTarget, consoleTarget] : [brainTarget];

let consoleSwitch: boolean | undefined;

/** Whether print blocks offer the console. It is settled once: phones, tablets and virtual robots have no line to it. */
export function canShowConsoleOption(): boolean {
  consoleSwitch ??= !PlatformIsAndroid && !PlatformIsIOS && !isVirtualMode();
  return consoleSwitch;
}

export const sharedDropdowns = {
  spinDirection: dropdownOf(options.driveDirection),
  turnDirection: dropdownOf(options.turnDirection),
  rotationUnits: dropdownOf(options.rotationUnits),
  distanceUnits: dropdownOf(options.distanceUnits),
  velocityUnits: dropdownOf(options.velocityUnits),
  brakeMode: dropdownOf(options.brakeMode),
  controllerIsEnabled: dropdownOf(controllerOptions.controllerEnabled),
  onOffOptions: dropdownOf(controllerOptions.onOff),
  opticalColors: dropdownOf(controllerOptions.opticalColor),
  opticalGesture: dropdownOf(controllerOptions.gesture),
  opticalOptions: dropdownOf(controllerOptions.opticalEvent),
  opticalModes: dropdownOf(controllerOptions.opticalMode),
};

type KindGetter = `get${
  | 'MotorVell'
  | 'Servo'
  | 'LimitSwitch'
  | 'Gyro'
  | 'InertialSensor'
  | 'Encoder'
  | 'RangeFinder'
  | 'LightSensor'
  | 'Potentiometer'
  | 'Accelerometer'
  | 'DigitalIn'
  | 'DigitalOut'
  | 'LED'
  | 'ObjectSensor'
  | 'VisionSensor'
  | 'AIVisionSensor'}Options`;

/** The builders that Kelda and Torra have alike, but for the configuration that they ask. */
export const twinDropdowns = (config: Record<KindGetter, Devices>) => ({
  ...sharedDropdowns,
  angularVelocityUnits: dropdownOf(controllerOptions.angularVelocityUnits),
  rotationVelocityUnits: dropdownOf(controllerOptions.angularVelocityUnits),
  torqueUnits: dropdownOf(controllerOptions.torqueUnits),
  principalAxisUnits: dropdownOf(controllerOptions.principalAxis),
  positionAxisUnits: (name: string, count = 3) => dropdownOf(controllerOptions.gpsAxis.slice(0, count))(name),
  gpsSensorPosition: dropdownOf(controllerOptions.gpsPosition),
  controllerAxies: dropdownOf(controllerOptions.joystickAxis),
  objectSensorOptions: dropdownOf(controllerOptions.objectSensorEvent),
  motorVellList: deviceList(() => config.getMotorVellOptions()),
  servoList: deviceList(() => config.getServoOptions()),
  limitList: deviceList(() => config.getLimitSwitchOptions()),
  gyroAndInertialList: deviceList(() => joined(config.getGyroOptions(), config.getInertialSensorOptions())),
  inertialSensorList: deviceList(() => config.getInertialSensorOptions()),
  encoderList: deviceList(() => config.getEncoderOptions()),
  rangeFinderList: deviceList(() => config.getRangeFinderOptions()),
  lightSensorList: deviceList(() => config.getLightSensorOptions()),
  potentiometerList: deviceList(() => config.getPotentiometerOptions()),
  accelerometerList: deviceList(() => config.getAccelerometerOptions()),
  digitalInList: deviceList(() => config.getDigitalInOptions()),
  digitalOutList: deviceList(() => config.getDigitalOutOptions()),
  ledList: deviceList(() => config.getLEDOptions()),
  objectSensorList: deviceList(() => config.getObjectSensorOptions()),
  ...cameraDropdowns(config),
});

export const cameraDropdowns = (config: Record<`get${'Vision' | 'AIVision'}SensorOptions`, Devices>) => ({
  visonSensorList: deviceList(() => config.getVisionSensorOptions()),
  aiVisionSensorList: deviceList(() => config.getAIVisionSensorOptions()),
  aiVisionSensorListModelList: deviceList(() => config.getAIVisionSensorOptions()),
});
