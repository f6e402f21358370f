import type { ControllerLayout } from '../Declarations/controllerLayout';
import type { GyroType, PortType } from '../enumerations';
import { log } from '../log';
import {
  RCSettings,
  type TargetGeneration,
  type TargetLanguage,
  type TargetPlatform,
  translate,
} from '../settings';
import type { DeviceObject } from './DeviceObject';

/** A device's settings. Switches are "true" or "false", numbers decimal text, vision configurations JSON text. */
export type Settings = Record<string, string>;

/** A port number from 1; 0 or null while it is not set. */
export type Port = number | null;

/** What the wizard has pending for a device; each member is there only once it was changed. */
export interface ConfigurationBuffer {
  port?: Port[];
  setting?: Settings;
  triportSourcePort?: number | null;
  name?: string;
}

/** Writes a device's declaration: complete lines of C++ or Python. */
export type ConstructorGenerator = (
  name: string,
  ports: Port[],
  expander: DeviceObject | null,
  settings: Settings,
  lang: TargetLanguage,
) => string;

/** The settings cards of the wizard. The tables name them, so that they load without any view. */
export type SettingCard =
  | 'aiVision'
  | 'controller'
  | 'drivetrain'
  | 'gps'
  | 'motor'
  | 'motorGroup'
  | 'pneumatic'
  | 'preset'
  | 'rotation'
  | 'vision'
  | 'wendalPneumatic';

/** One row of a product line's device table. */
export interface DeviceTypeRecord {
  /** Also the C++ default name's stem and the type's name in project files. */
  name: string;
  /** The Python default name's stem. */
  namePython: string;
  class: string;
  /** How many ports a device takes. */
  portRequirement: number;
  constructorGenerator: ConstructorGenerator;
  /** The card that the wizard shows as the device's last step. */
  settingComponent?: SettingCard;
  /** What people call it: the text of "device." and this word. The type's name where it is not given. */
  label?: string;
  /** The gyros that a drivetrain can have. */
  gyroKinds?: GyroType[];
  defaultSettings?: Settings;
  /** How many devices of this type one robot can have. */
  allowedInstanceCount?: number;
  /** The default name carries no port. */
  lockedName?: boolean;
  hasBasePort?: boolean;
  /** The 3-wire source of a new device. */
  triportSourcePort?: number;
  /** The ports that a device cannot do without, where that is fewer than it can take. */
  minPortRequirement?: number;
  subPortTypes?: PortType[];
  /** Code names of the parts of a preset build. */
  subDeviceNames?: string[];
  /** The device sits on 3-wire ports. */
  isADI?: boolean;
}

export interface DeviceType extends DeviceTypeRecord {
  readonly icon: string;
}

/** One folder holds the icons of every line. */
export const iconOf = (deviceClass: string): string => `./static/robot_config/mibosvg/${deviceClass}.svg`;

const deviceType = (record: DeviceTypeRecord): DeviceType => ({
  ...record,
  icon: iconOf(record.class),
});

/** A choice of a settings drop-down: its label and the value that the setting stores. */
export type OptionTuple = readonly [label: string, value: string];

/** A build of the construction kit that its controller knows by an id. */
export interface PelloPreset {
  name: string;
  class: string;
  configPreset: number;
  ports: number[];
  /** Text keys: what is plugged into each of the ports. */
  parts: string[];
  devices: string[];
}

export interface RemoteControllerCode {
  task?: string;
  globals?: string;
  start?: string;
  stop?: string;
}

/** All that a product line tells about the devices that its robot can have. */
export interface LineDevices {
  /** What the wizard offers, in this order; the Mibo line has one list for each controller generation. */
  types: DeviceTypeRecord[] | Record<TargetGeneration, DeviceTypeRecord[]>;
  /** Names of the types that only texts can use. */
  withoutBlocks?: string[];
  maxPorts: number;
  /** The rows in which the ports lie on the brain; two, if left out. */
  portRows?: number;
  /** The motors have a body with a cartridge, and wheels are named by their size. */
  hasLargeParts?: boolean;
  adiTypes?: DeviceTypeRecord[];
  maxADIPorts?: number;
  /** The single devices of a construction kit whose `types` are preset builds. */
  kitTypes?: DeviceTypeRecord[];
  presets?: PelloPreset[];
  wheels?: OptionTuple[];
  controller?: ControllerLayout;
  /** The program parts that let the handheld controllers drive the robot, from their settings. */
  remoteControllerCode?(controllers: DeviceObject[], lang: TargetLanguage): RemoteControllerCode;
}

const lines = new Map<TargetPlatform, LineDevices>();

/** Makes a line's devices known. A line without a table has a robot that is not configured. */
export const registerLineDevices = (line: TargetPlatform, devices: LineDevices): void => {
  lines.set(line, devices);
};

export const lineDevices = (): LineDevices | undefined => lines.get(RCSettings.TARGET_PLATFORM);

/** Whether the line's controller comes in two generations. */
export const hasGenerations = (): boolean => !Array.isArray(lineDevices()?.types ?? []);

const full: DeviceType[] = [];
const kit: DeviceType[] = [];
const adi: DeviceType[] = [];

const refill = (list: DeviceType[], records: DeviceTypeRecord[]): DeviceType[] => {
  list.splice(0, list.length, ...records.map(deviceType));
  return list;
};

/** The device types that the wizard offers, as new records, or null on a line without any. */
export function loadDevices(): DeviceType[] | null {
  const line = lineDevices();
  if (!line) return null;
  const records = Array.isArray(line.types) ? line.types : line.types[RCSettings.TARGET_GENERATION];
  // The arm has no Python declaration.
  const withArm = RCSettings.TARGET_LANGUAGE === 'cpp';
  return refill(
    full,
    records.filter(({ name }) => withArm || name !== 'RoboticArm'),
  );
}

/** The addresses of the pictures of all devices that the line's robot can have. */
export function devicePictures(): string[] {
  const { types = [], adiTypes = [], kitTypes = [] } = lineDevices() ?? {};
  const records = [...Object.values(types).flat(), ...adiTypes, ...kitTypes];
  return records.map((record) => iconOf(record.class));
}

export const getMaxPorts = (): number | null => lineDevices()?.maxPorts ?? null;
export const getMAXADIPorts = (): number => lineDevices()?.maxADIPorts ?? 0;

export function getWheelTuples(): OptionTuple[] | undefined {
  const wheels = lineDevices()?.wheels;
  if (!wheels) log.info('No wheel size for this platform');
  return wheels;
}

export function getADIDevices(): DeviceType[] | undefined {
  const records = lineDevices()?.adiTypes;
  if (records) return refill(adi, records);
  log.info('No ADI PORTS FOR THIS PLATFORM');
  return undefined;
}

export function getPelloDevices(): DeviceType[] | undefined {
  const records = lineDevices()?.kitTypes;
  if (records) return refill(kit, records);
  log.info('NO PELLO DEVICES FOR THIS PLATFORM');
  return undefined;
}

/** Settings that hold names which the user reads on the blocks; their defaults are keys of the text catalogue. */
const shownNames: Record<string, string[]> = {
  Motor: ['fwd', 'rev'],
  MotorGroup: ['fwd', 'rev'],
  MotorBolster: ['fwd', 'rev'],
  Kesh: ['fwd', 'rev'],
  Quellor: ['fwd', 'rev'],
  Pneumatic: ['cylinder1', 'cylinder2', 'cylinder3', 'cylinder4'],
};

/** The settings of a new device of this type. */
export const getDefaultSettings = (of: DeviceTypeRecord | { deviceType: DeviceTypeRecord }): Settings => ({
  ...('deviceType' in of ? of.deviceType : of).defaultSettings,
});

/** A setting as people read it. Words that nobody has changed are in the language of today. */
export function shownSetting(
  { setting, deviceType: { name, defaultSettings } }: { setting: Settings; deviceType: DeviceTypeRecord },
  key: string,
): string {
  const usual = defaultSettings?.[key] ?? '';
  const text = setting[key] ?? usual;
  return text && text === usual && shownNames[name]?.includes(key) ? translate(text) : text;
}

/** Whether a stored drivetrain is of this type. The 2-motor and 4-motor drivetrains share one name. */
export const driveTypeMatches = (modelSettings?: Settings, settings?: Settings | null): boolean =>
  Boolean(modelSettings?.type) && (settings?.type || '2-motor') === modelSettings?.type;
