/** Configures robots for tests: one with a device of every type of its line, or one with just the given devices. */
import {
  AIVisionModelValues,
  type AIVisionSensorSettings,
  type ConfigurableLine,
  DeviceObject,
  type DeviceType,
  defaultAIVisionSettings,
  loadLineDevices,
  RCSettings,
  RerozIonfigManager,
  registerLineDevices,
  type TargetGeneration,
  type TargetLanguage,
} from '@pelmora/robot-config';
import type { Settings } from '../../packages/robot-config/Manager/DeviceTypes';

export interface RobotChoices {
  generation?: TargetGeneration;
  /** The language of the device names: "cpp" in a blocks project too. */
  lang?: TargetLanguage;
}

/** Starts the manager on that line, with nothing configured. */
export async function emptyRobot(
  line: ConfigurableLine,
  { generation = 'Second', lang = 'cpp' }: RobotChoices = {},
) {
  registerLineDevices(line, await loadLineDevices(line));
  RCSettings.TARGET_PLATFORM = line;
  RCSettings.TARGET_GENERATION = generation;
  RCSettings.TARGET_LANGUAGE = lang;
  RerozIonfigManager.initRerozIonfig();
  RerozIonfigManager.loadDevices([]);
}

export const lineTypes = (): DeviceType[] => [
  ...RerozIonfigManager.deviceTypeList,
  ...RerozIonfigManager.adiDeviceTypeList,
  ...RerozIonfigManager.pelloDeviceTypeList,
];

/** Adds one device. A type goes by its name, or by its label where two share one ("Drivetrain4"). */
export function addDevice(
  typeName: string,
  ports: number[],
  { name, setting, source }: { name?: string; setting?: Settings; source?: number } = {},
): DeviceObject {
  const type = lineTypes().find((each) => each.name === typeName || each.label === typeName);
  const device = new DeviceObject(type ?? typeName, null, true);
  if (source) device.triportSourcePort = source;
  device.port = ports;
  device.setting = { ...device.setting, ...setting };
  if (name) device.name = name;
  device.addBufferedDevice();
  return device;
}

const color = { hueRange: 10, saturationRange: 0.2, red: 0, green: 0, blue: 0 };

export const taughtAIVision: AIVisionSensorSettings = {
  ...defaultAIVisionSettings(),
  colors: [
    { ...color, id: 1, name: 'RED', red: 255 },
    { ...color, id: 2, name: 'BLUE', blue: 255 },
  ],
  codes: [{ id: 1, name: 'FLAG', color1: 1, color2: 2 }],
  tags: true,
  AIObjects: true,
  aiModelDropDownValue: AIVisionModelValues.ClassroomElements,
};

const signature = (name: string) => ({
  name,
  parameters: { uMin: 10, uMax: 30, uMean: 20, vMin: -30, vMax: -10, vMean: -20, rgb: 0, type: 0, name },
  range: 3,
});

const taughtVision = {
  brightness: 50,
  signatures: [signature('RED'), signature('BLUE')],
  codes: [{ name: 'FLAG', code: 'RED, BLUE' }],
};

function settingsFor(type: DeviceType): Settings {
  if (type.class === 'vision') return { config: JSON.stringify({ config: taughtVision }) };
  if (type.class === 'aivision') return { config: JSON.stringify(taughtAIVision) };
  const gyroType = type.gyroKinds?.[1];
  return gyroType ? { gyroType } : {};
}

/**
 * One device of each type, under its default name: a drivetrain with two motors and a gyro, cameras that know RED, BLUE and
 * FLAG, and a controller that drives and spins the motor. No real robot has as many ports, so they are used over again.
 * Pello gets its single devices; for a preset, `addDevice('Trundle', [1, 2, 3, 4])` to an empty robot.
 */
export async function configureRobot(line: ConfigurableLine, choices: RobotChoices = {}) {
  await emptyRobot(line, choices);
  const types = line === 'Pello' ? RerozIonfigManager.pelloDeviceTypeList : lineTypes();
  let used = 0;
  for (const type of types.filter(({ label }) => label !== 'Drivetrain4')) {
    const ports = Array.from({ length: type.portRequirement }, (_, index) =>
      type.isADI || type.class === 'RoboticArm'
        ? (index % 4) + 1
        : (used++ % RerozIonfigManager.MAXPORTNUMBER) + 1,
    );
    const numbered = choices.lang === 'python' ? 'controller_1' : 'Controller1';
    const name = line === 'Kelda' && type.class === 'controller' ? numbered : undefined;
    addDevice(type.name, ports, { name, setting: settingsFor(type) });
  }
  const [controller] = RerozIonfigManager.getConfiguredControllers() ?? [];
  const left = RerozIonfigManager.getDeviceNameByClass('motor') ?? '';
  if (controller) controller.setting = { ...controller.setting, drive: 'split', left };
  RerozIonfigManager.forceDeviceUpdate();
  return RerozIonfigManager.currentConfiguration;
}
