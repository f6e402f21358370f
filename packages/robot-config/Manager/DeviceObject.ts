import { ADIArrayMap, BRAIN_TRIPORT } from '../enumerations';
import { UnknownDeviceTypeError } from '../errors';
import { log } from '../log';
import { isSet } from '../RCHelpers';
import { RCSettings, type TargetLanguage } from '../settings';
import {
  configuration,
  findDeviceType,
  forceDeviceUpdate,
  ofClass,
  updateConfiguration,
} from './configuration';
import { updateControllerMotorName } from './controllers';
import { type DeviceType, getDefaultSettings, type Port, type Settings } from './DeviceTypes';
import type { StoredDevice } from './storedDevice';

type Names = readonly [cpp: string, python: string];

const numberedControllers: Record<string, Names> = {
  controller_1: ['Controller1', 'controller_1'],
  Controller1: ['Controller1', 'controller_1'],
  controller_2: ['Controller2', 'controller_2'],
  Controller2: ['Controller2', 'controller_2'],
};

const emptyPorts = (type: DeviceType): Port[] => Array<Port>(type.portRequirement).fill(null);

const samePorts = (a: Port[], b: Port[]) =>
  a.length === b.length && a.every((port, index) => (port || 0) === (b[index] || 0));

/** One configured device of the robot, or one that the wizard is still preparing. */
export class DeviceObject {
  private type: DeviceType;
  private ports: Port[];
  private currentName = '';
  private custom = false;
  private buffer: boolean;
  private source: number | null | undefined;
  private readonly unknown: StoredDevice['unknown'];
  setting: Settings;

  /** A buffer is the wizard's: it joins the configuration with `addBufferedDevice`. */
  constructor(type: DeviceType | string, record: StoredDevice | null = null, asBuffer = false) {
    const found =
      typeof type === 'string' ? findDeviceType(type, record?.deviceClass, record?.setting) : type;
    if (!found) throw new UnknownDeviceTypeError(String(type));
    this.type = found;
    this.buffer = asBuffer;
    this.unknown = record?.unknown;
    if (record) {
      this.ports = emptyPorts(found).map((_, index) => record.port[index] ?? null);
      this.setting = { ...record.setting };
      this.source = record.triportSourcePort;
      this.currentName = record.name;
      this.custom = record.customName;
    } else {
      this.ports = emptyPorts(found);
      this.setting = getDefaultSettings(found);
      this.source = found.triportSourcePort;
      this.currentName = this.defaultName;
    }
    if (!asBuffer) configuration.devices = [...configuration.devices, this];
  }

  get isBuffer(): boolean {
    return this.buffer;
  }

  get isCustomName(): boolean {
    return this.custom;
  }

  get deviceType(): DeviceType {
    return this.type;
  }

  set deviceType(type: DeviceType) {
    if (type.portRequirement !== this.type.portRequirement) this.ports = emptyPorts(type);
    this.type = type;
    this.setting = getDefaultSettings(type);
    this.currentName = this.defaultName;
    this.custom = false;
  }

  get name(): string {
    return this.currentName;
  }

  /** Renames the device and lets the blocks and the handheld controller that name it follow. */
  set name(name: string) {
    const old = this.currentName;
    if (name === old) {
      log.debug('The device already has this name:', name);
      return;
    }
    // A controller's default name depends on the number that it bears.
    const numbered = this.type.class === 'controller' ? numberedControllers[name] : undefined;
    this.custom = !numbered && name !== this.defaultName;
    // Nothing names a device yet that the wizard is still preparing, but another device may bear its old name.
    if (this.buffer) {
      this.currentName = name;
      return;
    }
    const { class: deviceClass } = this.type;
    if (deviceClass === 'motor' || deviceClass === 'motor_group') updateControllerMotorName(old, name);
    if (RCSettings.TARGET_LANGUAGE === 'python') {
      this.currentName = name;
    } else {
      forceDeviceUpdate();
      this.currentName = name;
      forceDeviceUpdate();
    }
    RCSettings.configData?.updateDeviceNames(old, name, deviceClass);
  }

  get port(): Port[] {
    return this.ports;
  }

  set port(ports: Port[]) {
    const old = this.ports;
    this.ports = [...ports];
    if (samePorts(old, ports)) return;
    if (!this.buffer) configuration.events.fireEvent('DevicePortChanged', this.type, old, this.ports);
    this.refreshDefaultName();
  }

  get triportSourcePort(): number | null | undefined {
    return this.source;
  }

  set triportSourcePort(source: number | null | undefined) {
    if (source === this.source) return;
    if (!this.type.isADI && this.type.class !== 'smartdrive' && this.type.class !== 'RoboticArm') {
      log.warn('trying to update triport sournce on device that is not ADI or drivetrain...');
      return;
    }
    this.source = source;
    this.refreshDefaultName();
  }

  /** Changes source and ports in one go: a name from halfway could be another device's, and take its blocks along. */
  plugInto(ports: Port[], source: number | null | undefined): void {
    this.source = source;
    this.port = ports;
    this.refreshDefaultName();
  }

  /** A default name tells the port, so it follows the device to another one. */
  private refreshDefaultName(): void {
    const tellsPort = !this.type.lockedName || this.type.class === 'RoboticArm';
    if (!this.custom && tellsPort) this.name = this.defaultName;
  }

  private get defaultNames(): Names {
    const { name, namePython, class: deviceClass, lockedName } = this.type;
    if (deviceClass === 'controller') return numberedControllers[this.currentName] ?? [name, namePython];
    const first = this.ports[0] || '';
    if (deviceClass === 'RoboticArm') return [`RoboticArm${first}`, `robotic_arm_${first}`];
    if (lockedName) return [name, namePython];
    const port = this.portName ?? '';
    const lower = port.toLowerCase();
    if (deviceClass === 'wendal_arm') return [`Arm${lower}`, `arm${lower}`];
    if (deviceClass === 'motorkesh') return [`KESH_${lower}`, `kesh_${lower}`];
    return [`${name}${port}`, `${namePython}_${lower}`];
  }

  get defaultCppName(): string {
    return this.defaultNames[0];
  }

  get defaultPythonName(): string {
    return this.defaultNames[1];
  }

  get defaultName(): string {
    return configuration.isPython ? this.defaultPythonName : this.defaultCppName;
  }

  /** The name under which a program of that language declares the device. */
  getCodeName(lang: TargetLanguage): string {
    if (this.custom) return this.currentName;
    return lang === 'python' ? this.defaultPythonName : this.defaultCppName;
  }

  get portName(): string | undefined {
    return this.buildPortString(this.ports, this.source);
  }

  /** "3" for a smart port, "A" for a 3-wire port of the controller, "5A" for one of the expander on smart port 5. */
  buildPortString(ports: Port[], source?: number | null): string | undefined {
    if (this.type.class === 'controller' || this.type.class === 'RoboticArm') return undefined;
    const [first] = ports;
    if (!isSet(first)) return '';
    if (!this.type.isADI) return String(first);
    const letter = ADIArrayMap[first] ?? '';
    return source && source !== BRAIN_TRIPORT ? `${source}${letter}` : letter;
  }

  /** The 3-wire expander that carries this device; none for the controller's own ports. */
  getExpanderDevice(): DeviceObject | null {
    if (this.source === null || this.source === undefined) return null;
    return ofClass('triport').find((expander) => expander.port[0] === this.source) ?? null;
  }

  private declaration(lang: TargetLanguage): string {
    return this.type.constructorGenerator(
      this.getCodeName(lang),
      this.ports,
      this.getExpanderDevice(),
      this.setting,
      lang,
    );
  }

  get pythonConstructor(): string {
    return this.declaration('python');
  }

  get cppConstructor(): string {
    return this.declaration('cpp');
  }

  /** Ends an edit of the wizard: a new device joins the configuration, and everybody hears of the change. */
  addBufferedDevice(): void {
    if (this.buffer) {
      this.buffer = false;
      configuration.devices = [...configuration.devices, this];
    }
    updateConfiguration(true);
  }

  toJSON(): StoredDevice {
    return {
      ...this.unknown,
      port: [...this.ports],
      name: this.currentName,
      customName: this.custom,
      deviceType: this.type.name,
      deviceClass: this.type.class,
      setting: this.setting,
      ...(this.source === undefined ? {} : { triportSourcePort: this.source }),
    };
  }
}
