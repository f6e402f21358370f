import { ADIArrayMap, GyroTypes } from '../enumerations';
import { getGyroType } from '../RCHelpers';
import { RCSettings, type TargetGeneration } from '../settings';
import * as arm from './arm';
import {
  configuration,
  findDeviceType,
  forceDeviceUpdate,
  ofClass,
  updateConfiguration,
} from './configuration';
import * as controllers from './controllers';
import { DeviceObject } from './DeviceObject';
import * as DeviceTypes from './DeviceTypes';
import * as names from './names';
import * as ports from './ports';
import * as programText from './programText';
import { readStoredDevice } from './storedDevice';
import * as vision from './vision';

let initialised = false;

/** Devices that are configured keep their type records; only later ones take the new ones. */
function updateDeviceLists(): void {
  configuration.maxPorts = DeviceTypes.getMaxPorts() ?? 0;
  configuration.deviceTypeList = DeviceTypes.loadDevices() ?? [];
  configuration.wheels = DeviceTypes.getWheelTuples();
  configuration.maxADIPorts = DeviceTypes.getMAXADIPorts();
  configuration.adiDeviceTypeList = DeviceTypes.getADIDevices() ?? [];
  configuration.pelloDeviceTypeList = DeviceTypes.getPelloDevices() ?? [];
}

const followLanguage = (): void => {
  configuration.isPython = RCSettings.TARGET_LANGUAGE === 'python';
};

/** Called once the settings hold the product line and the host's services, and before the first project is loaded. */
function initRerozIonfig(): void {
  if (!initialised) {
    RCSettings.TARGET_LANGUAGE_EVENTS.registerCallback(followLanguage);
    RCSettings.TARGET_PLATFORM_EVENTS.registerCallback(updateDeviceLists);
    RCSettings.TARGET_LANGUAGE_EVENTS.registerCallback(updateDeviceLists);
    RCSettings.TARGET_GENERATION_EVENTS.registerCallback(updateDeviceLists);
  }
  followLanguage();
  updateDeviceLists();
  if (!initialised) vision.initVisionUtility();
  initialised = true;
}

/** Takes over the devices of a project, in place of those of the last one. */
function loadDevices(list: unknown, _noUpdate?: boolean): void {
  configuration.devices = [];
  configuration.kept = [];
  for (const [index, record] of (Array.isArray(list) ? list : []).entries()) {
    const stored = readStoredDevice(record);
    const type = stored && findDeviceType(stored.deviceType, stored.deviceClass, stored.setting);
    if (type) new DeviceObject(type, stored);
    else configuration.kept.push({ index, record });
  }
  updateConfiguration(false);
}

/** The configuration as a project file holds it, with the records that no device type fits in their old places. */
function getStoredDevices(): unknown[] {
  const records: unknown[] = configuration.devices.map((device) => device.toJSON());
  for (const { index, record } of configuration.kept) records.splice(index, 0, record);
  return records;
}

function deleteSpecificDevices(devices: readonly DeviceObject[]): void {
  const removed = configuration.devices.filter((device) => devices.includes(device));
  if (removed.length === 0) return;
  configuration.devices = configuration.devices.filter((device) => !devices.includes(device));
  for (const { deviceType, port, name } of removed) {
    configuration.events.fireEvent('DeviceDeleted', deviceType, port);
    // The next motor at its port may get its name, but nobody has given that one any buttons.
    controllers.updateAllButtons(name, '');
    RCSettings.configData?.disableBlocksWithDeletedDevices?.(name, deviceType.class);
  }
  updateConfiguration(true);
}

/** The configured devices that a controller of that generation cannot use. */
function devicesUnknownTo(generation: TargetGeneration): DeviceObject[] {
  const types = DeviceTypes.lineDevices()?.types;
  if (!types || Array.isArray(types)) return [];
  return configuration.devices.filter(
    ({ deviceType }) => !types[generation].some(({ name }) => name === deviceType.name),
  );
}

/**
 * Adapts the configuration to a controller generation. The first one has neither a built-in inertial sensor nor the L3
 * and R3 buttons, and takes fewer kinds of device. Answers what was changed.
 */
function onTargetGenerationChange(generation: TargetGeneration, useInertial: boolean) {
  const changed = { drivetrain: false, controller: false };
  for (const drivetrain of ofClass('smartdrive')) {
    const { hasGyro: _, ...setting } = drivetrain.setting;
    const kind = getGyroType(drivetrain.setting);
    const next = generation === 'First' ? GyroTypes.none : GyroTypes.integrated;
    const replaces =
      generation === 'First' ? kind === GyroTypes.integrated : useInertial && kind === GyroTypes.smart;
    if (!replaces) continue;
    drivetrain.setting = { ...setting, gyroType: next };
    drivetrain.port = [...drivetrain.port.slice(0, -1), 0];
    changed.drivetrain = true;
  }
  for (const controller of generation === 'First' ? ofClass('controller') : []) {
    if (!controller.setting.l3r3) continue;
    controller.setting = { ...controller.setting, l3r3: '' };
    changed.controller = true;
  }
  if (changed.drivetrain || changed.controller) updateConfiguration(true);
  deleteSpecificDevices(devicesUnknownTo(generation));
  return changed;
}

const { occupiedPorts, occupiedADIPorts, portKinds, presetOf, canAdd, ...portQueries } = ports;

/** The single owner of the open project's robot configuration. */
export const RerozIonfigManager = {
  /** The configured devices, in the order in which they were added. Every change makes a new list. */
  get currentConfiguration(): readonly DeviceObject[] {
    return configuration.devices;
  },
  get deviceTypeList() {
    return configuration.deviceTypeList;
  },
  get adiDeviceTypeList() {
    return configuration.adiDeviceTypeList;
  },
  get pelloDeviceTypeList() {
    return configuration.pelloDeviceTypeList;
  },
  get wheelDisplayForDT() {
    return configuration.wheels;
  },
  get MAXPORTNUMBER() {
    return configuration.maxPorts;
  },
  get MAXADIPORTNUMBER() {
    return configuration.maxADIPorts;
  },
  get RCisPython() {
    return configuration.isPython;
  },
  ADIArrayMap,

  initRerozIonfig,
  updateDeviceLists,
  loadDevices,
  getStoredDevices,
  forceDeviceUpdate,
  updateConfiguration,
  deleteSpecificDevices,
  deleteOrphanDevices: (): void => deleteSpecificDevices(ports.getOrphanDevices()),
  devicesUnknownTo,
  onTargetGenerationChange,

  /** The handler is called with the device list and whether the project has changed. */
  addDeviceChangeListener: configuration.dispatcher.register.bind(configuration.dispatcher),
  removeDeviceChangeListner: configuration.dispatcher.removeHandler.bind(configuration.dispatcher),
  on: configuration.events.on.bind(configuration.events),
  off: configuration.events.off.bind(configuration.events),

  ...arm,
  ...controllers,
  ...names,
  ...portQueries,
  ...programText,
  ...vision,
};
