/** Names that the blocks and the code editor show: motor directions, cylinders, signatures and the devices themselves. */
import { GyroTypes } from '../enumerations';
import { log } from '../log';
import { type TargetLanguage, translate } from '../settings';
import { membersOf, readVisionConfig, type VisionConfig } from '../Vision/visionConfig';
import { allDeviceTypes, configuration, ofClass, orNull } from './configuration';
import type { DeviceObject } from './DeviceObject';
import { type DeviceTypeRecord, shownSetting } from './DeviceTypes';
import { drivetrainGyroPortType, isSmartDriveConfiged } from './ports';

export const getConfiguredMotors = (): DeviceObject[] | null => orNull(ofClass('motor', 'motor_group'));

export const getMotorDeviceByName = (name: string): DeviceObject | undefined =>
  ofClass('motor', 'motor_group').find((motor) => motor.name === name);

/** @public */
export const getDeviceNameByClass = (deviceClass: string): string | null =>
  ofClass(deviceClass)[0]?.name ?? null;

/** What people call a type of device. */
export const typeLabel = ({ label, name }: DeviceTypeRecord): string => translate(`device.${label ?? name}`);

/** The same for a class; nothing where the line has no such device. */
export function getClassLabel(deviceClass: string): string | undefined {
  const type = allDeviceTypes().find((each) => each.class === deviceClass);
  return type && typeLabel(type);
}

/** For each device its own names, else its type's. */
function settingNames<Key extends string>(devices: DeviceObject[], keys: readonly Key[]) {
  if (devices.length === 0) return null;
  const names = (device: DeviceObject) =>
    Object.fromEntries(keys.map((key) => [key, shownSetting(device, key)]));
  return Object.fromEntries(devices.map((device) => [device.name, names(device)])) as Record<
    string,
    Record<Key, string>
  >;
}

export const getMotorDirectionNames = () =>
  settingNames(ofClass('motor_group', 'motor', 'motorvell', 'quellor', 'motorkesh'), ['fwd', 'rev']);

/** Only the workcell's pneumatics have a third and a fourth cylinder; elsewhere these names are empty. */
export const getPneumaticCylinderNames = () =>
  settingNames(ofClass('pneumatic'), ['cylinder1', 'cylinder2', 'cylinder3', 'cylinder4']);

/** A vision sensor's configuration; null when the text holds none, as after a failed paste. */
function visionConfigOf(text: string | undefined): VisionConfig | null {
  if (!text) return null;
  try {
    return JSON.parse(text)?.config ? readVisionConfig(text) : null;
  } catch (error) {
    log.warn('The configuration of a vision sensor cannot be read:', error);
    return null;
  }
}

/** A signature that was never trained has no colour bounds. */
const isTrained = ({ parameters }: VisionConfig['signatures'][number]): boolean =>
  (['uMin', 'uMax', 'vMin', 'vMax'] as const).some((bound) => Boolean(parameters?.[bound]));

/** The trained signatures and the colour codes of each vision sensor. */
export function getVisionSignatureNames(): Record<string, string[]> | null {
  const sensors = ofClass('vision');
  if (sensors.length === 0) return null;
  const names = ({ setting, deviceType }: DeviceObject): string[] => {
    const config = visionConfigOf(setting.config) ?? visionConfigOf(deviceType.defaultSettings?.config);
    return [...(config?.signatures.filter(isTrained) ?? []), ...(config?.codes ?? [])].map(
      ({ name }) => name,
    );
  };
  return Object.fromEntries(sensors.map((sensor) => [sensor.name, names(sensor)]));
}

/** What a vision sensor was taught, each with its place, which stays when it is renamed. A code's are those of its signatures. */
export function getVisionThings({ setting }: DeviceObject): (readonly [id: string, name: string])[] {
  const { signatures = [], codes = [] } = visionConfigOf(setting.config) ?? {};
  const placeOf = (member: string) => signatures.findIndex(({ name }) => name === member);
  return [
    ...signatures.map(({ name }, place) => [`signature${place}`, name] as const),
    ...codes.map((code) => [`code${membersOf(code).map(placeOf)}`, code.name] as const),
  ];
}

/** What a C++ program declares for the configuration, as the code editor needs it to know the names. @public */
export const getDeviceVariableList = (): string[] =>
  configuration.devices.flatMap((device) => {
    const { name, setting } = device;
    const { class: deviceClass } = device.deviceType;
    if (deviceClass === 'smartdrive') {
      return [`${drivetrainGyroPortType(setting) ? 'smartdrive' : 'drivetrain'} ${name};`];
    }
    const config = deviceClass === 'vision' ? visionConfigOf(setting.config) : null;
    return [
      ...(config?.signatures ?? []).map((signature) => `signature ${name}__${signature.name};`),
      ...(config?.codes ?? []).map((code) => `code ${name}__${code.name};`),
      `${deviceClass} ${name};`,
    ];
  });

interface GyroLabel {
  label: string;
  type: string;
}

const gyroLabels: Record<string, Record<TargetLanguage, GyroLabel>> = {
  [GyroTypes.inertial]: {
    cpp: { label: 'Inertial', type: 'DrivetrainInertial' },
    python: { label: 'Inertial', type: 'drivetrain_inertial' },
  },
  [GyroTypes.gps]: {
    cpp: { label: 'GPS', type: 'DrivetrainGPS' },
    python: { label: 'GPS', type: 'drivetrain_gps' },
  },
  [GyroTypes.integrated]: {
    cpp: { label: 'Inertial', type: 'BrainInertial' },
    python: { label: 'Inertial', type: 'brain_inertial' },
  },
};
const plainGyro: Record<TargetLanguage, GyroLabel> = {
  cpp: { label: 'Gyro', type: 'DrivetrainGyro' },
  python: { label: 'Gyro', type: 'drivetrain_gyro' },
};

/** What the drivetrain's gyro is called on the blocks and in the program. */
export const gyroNames = (kind: string | undefined, lang: TargetLanguage): GyroLabel =>
  (gyroLabels[kind ?? ''] ?? plainGyro)[lang === 'python' ? 'python' : 'cpp'];

export function getSmartDriveLabelAndType(lang: TargetLanguage): GyroLabel | undefined {
  const [drivetrain] = ofClass('smartdrive');
  return drivetrain && gyroNames(drivetrain.setting.gyroType, lang);
}

const gyroCalibration = `// calibrate the drivetrain gyro
  wait(200, msec);
  TurnGyroSmart.calibrate();
  Brain.Screen.print("Calibrating Gyro for Drivetrain");
  // wait for the gyro calibration process to finish
  while (TurnGyroSmart.isCalibrating()) {
    wait(25, msec);
  }
  // reset the screen now that the calibration is complete
  Brain.Screen.clearScreen();
  Brain.Screen.setCursor(1,1);`;

/** @public */
export const getGyroCalibrationCode = (): string => (isSmartDriveConfiged() ? gyroCalibration : '');
