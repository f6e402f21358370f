/**
 * Adding and editing devices, without a page. Every change goes into a buffer; only Done and Delete reach the
 * configuration.
 */
import { BRAIN_TRIPORT, type GyroType, GyroTypes, PortTypes } from '../enumerations';
import { configuration, ofClass } from '../Manager/configuration';
import { DeviceObject } from '../Manager/DeviceObject';
import {
  type ConfigurationBuffer,
  type DeviceType,
  hasGenerations,
  type Port,
  type Settings,
} from '../Manager/DeviceTypes';
import { occupiedADIPorts, occupiedPorts, portKinds, presetOf } from '../Manager/ports';
import { RerozIonfigManager as manager } from '../Manager/RerozIonfigManager';
import { getGyroType, gyroTakesPort, isSet, sanitizeSettingDict } from '../RCHelpers';
import { RCSettings } from '../settings';
import { gyroIndex, type PortStep, type Step, stepsOf, typeStep } from './steps';
import { isNotDuplicate } from './textRules';

export interface WizardState {
  isInFlow: boolean;
  isForExistingDevice: boolean;
  currStepInd: number;
  /** A new device that is not in the configuration yet, or the configured device itself. */
  currDeviceObjBuffer: DeviceObject | null;
  currDeviceConfigBuffer: ConfigurationBuffer;
  canCreateMoreDevice: boolean;
  currDeviceArray: readonly DeviceObject[];
  /** By the field that shows them. */
  faults: ReadonlyMap<string, string>;
}

const idle = { isInFlow: false, isForExistingDevice: false, currStepInd: 0, currDeviceObjBuffer: null };

/** The devices on the 3-wire ports of an expander. */
const pluggedInto = (expander: DeviceObject): DeviceObject[] =>
  configuration.devices.filter(
    (device) => device.getExpanderDevice() === expander && portKinds(device).includes(PortTypes.adi),
  );

/** The older key for the gyro is about to be dropped: what it said goes into the newer one. */
const withGyroKind = (setting: Settings): Settings =>
  'hasGyro' in setting ? { ...setting, gyroType: getGyroType(setting) } : setting;

export class WizardFlow {
  private current: WizardState = {
    ...idle,
    currDeviceConfigBuffer: {},
    canCreateMoreDevice: false,
    currDeviceArray: [],
    faults: new Map(),
  };
  private readonly listeners = new Set<() => void>();

  readonly getState = (): WizardState => this.current;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  };

  /** Unlike a store, tells of every call: devices change in place, and a renamed one is still the same. */
  private set(changes: Partial<WizardState>): void {
    this.current = { ...this.current, ...changes };
    for (const listener of [...this.listeners]) listener();
  }

  private buffer(changes: ConfigurationBuffer): void {
    this.set({ currDeviceConfigBuffer: { ...this.getCurrConfigBuffer(), ...changes } });
  }

  /** Follows the configuration while the wizard is shown. The answer ends that, and drops a flow that is under way. */
  follow(): () => void {
    manager.addDeviceChangeListener(this.onDeviceArrayChange);
    this.onDeviceArrayChange(manager.currentConfiguration);
    return () => {
      manager.removeDeviceChangeListner(this.onDeviceArrayChange);
      this.onEndConfig();
    };
  }

  private readonly onDeviceArrayChange = (devices: readonly DeviceObject[]): void => {
    // Another list means another project: what was begun for the last one has no place in it.
    if (devices !== this.current.currDeviceArray && this.current.isInFlow) this.onEndConfig();
    this.set({ currDeviceArray: devices, canCreateMoreDevice: manager.isCreationAvailable() });
  };

  getCurrConfigBuffer = (): ConfigurationBuffer => this.current.currDeviceConfigBuffer;
  getCurrDeviceObjBuffer = (): DeviceObject | null => this.current.currDeviceObjBuffer;

  /** A copy of the device as it will be after Done. */
  getPending(): DeviceObject | null {
    const device = this.getCurrDeviceObjBuffer();
    if (!device) return null;
    const pending = new DeviceObject(device.deviceType, device.toJSON(), true);
    this.applyTo(pending);
    return pending;
  }

  private applyTo(device: DeviceObject): void {
    const { name, setting, port, triportSourcePort } = this.getCurrConfigBuffer();
    // The name goes first: a device that is still on its default name would be renamed twice.
    if (name) device.name = name;
    if (setting) device.setting = setting;
    if (port || triportSourcePort)
      device.plugInto(port ?? device.port, triportSourcePort ?? device.triportSourcePort);
  }

  get currConfigFlowList(): Step[] {
    const { isInFlow, isForExistingDevice, currDeviceObjBuffer: device } = this.current;
    if (!isInFlow) return [];
    return [...(isForExistingDevice ? [] : [typeStep]), ...(device ? stepsOf(device.deviceType) : [])];
  }

  get step(): Step | undefined {
    return this.currConfigFlowList[this.current.currStepInd];
  }

  getCurrConfig = (): string => this.step?.key ?? '';

  startConfig(existingDevice: DeviceObject | null = null): void {
    this.set({
      ...idle,
      isInFlow: true,
      isForExistingDevice: existingDevice !== null,
      currDeviceObjBuffer: existingDevice,
      currDeviceConfigBuffer: {},
    });
  }

  onEndConfig(): void {
    manager.closeVizSensor();
    this.set(idle);
  }

  /** Presets and the arm come with their ports; where two controllers are possible, the new one takes the free number. */
  onDeviceSelect(type: DeviceType): void {
    const device = new DeviceObject(type, null, true);
    device.port = presetOf(type)?.ports ?? device.port;
    if (type.class === 'RoboticArm') {
      device.port = manager.getNewArmPorts(null);
      device.setting = { configType: manager.canUseDefaultArmPorts(null) ? 'standard' : 'custom' };
    }
    if (type.class === 'controller' && type.allowedInstanceCount === 2) {
      const isSecond = ofClass('controller').some(({ setting }) => (setting.id ?? 'primary') === 'primary');
      device.setting = { ...device.setting, id: isSecond ? 'partner' : 'primary' };
      device.name = `${manager.RCisPython ? 'controller_' : 'Controller'}${isSecond ? 2 : 1}`;
    }
    this.set({ currDeviceObjBuffer: device, currDeviceConfigBuffer: {} });
  }

  onPortSelect(ports: Port | Port[], subDeviceIndex?: number, done?: () => void): void {
    const given = [ports].flat().map((port) => port || 0);
    const all = (this.getPending()?.port ?? []).map((port) => port || 0);
    if (subDeviceIndex !== undefined) all.splice(subDeviceIndex, given.length, ...given);
    this.buffer({ port: subDeviceIndex === undefined ? given : all });
    done?.();
  }

  /** Takes the keys that the device's type knows, as texts. */
  onSettingsChange(snippet: Record<string, unknown>, done?: () => void): void {
    const device = this.getPending();
    if (!device) return;
    const texts = Object.entries(snippet).map(([key, value]) => [key, String(value ?? '')]);
    const merged = { ...withGyroKind(device.setting), ...withGyroKind(Object.fromEntries(texts)) };
    this.buffer({ setting: sanitizeSettingDict(merged, device) });
    done?.();
  }

  onNameChange(name: string): void {
    this.buffer({ name });
  }

  /** `index` is -1 for the brain; an expander goes by its name. Ports of another source mean nothing on this one. */
  onThreeWireSourceSelection(index: number, identifier: string): void {
    const device = this.getCurrDeviceObjBuffer();
    const source =
      index === -1 ? BRAIN_TRIPORT : ofClass('triport').find(({ name }) => name === identifier)?.port[0];
    if (!device || !source || source === this.getCurrConfigBuffer().triportSourcePort) return;
    const type = device.deviceType;
    if (type.class === 'smartdrive') this.onPortSelect(0, gyroIndex(type));
    else this.onPortSelect(Array<Port>(type.portRequirement).fill(0));
    this.buffer({ triportSourcePort: source });
  }

  /** Another kind of gyro starts without a port, and one that needs none skips the port's step. */
  onGyroSelect(gyroType: GyroType): void {
    const before = this.getPending();
    if (!before) return;
    if (gyroType !== getGyroType(before.setting)) {
      this.onPortSelect(0, gyroIndex(before.deviceType));
      if (gyroType === GyroTypes.threewire) this.buffer({ triportSourcePort: BRAIN_TRIPORT });
    }
    this.onSettingsChange({ gyroType });
    this.toNextConfig(gyroTakesPort({ gyroType }) ? 0 : 1);
  }

  /** The switch of the present step. A part that is switched off gives its port back, and the flow goes on. */
  onDeviceToggle(settingKey: string | undefined, isEnabled: boolean): void {
    const { step } = this;
    if (!settingKey || step?.kind !== 'ports') return;
    if (!isEnabled) {
      this.toNextConfig();
      this.onPortSelect(0, step.index);
    }
    this.onSettingsChange({ [settingKey]: isEnabled });
  }

  /** The ports that these places cannot take: those of other devices, and the device's own other ones of the same kind. */
  occupiedFor({ index, count }: Pick<PortStep, 'index' | 'count'>): number[] {
    const pending = this.getPending();
    if (!pending) return [];
    const kinds = portKinds(pending);
    const edited = this.getCurrDeviceObjBuffer() ?? undefined;
    const source = pending.deviceType.class === 'RoboticArm' ? null : pending.triportSourcePort;
    const others =
      kinds[index] === PortTypes.adi
        ? occupiedADIPorts(source || BRAIN_TRIPORT, edited)
        : occupiedPorts(edited);
    const own = pending.port.filter(
      (port, place): port is number =>
        isSet(port) && kinds[place] === kinds[index] && (place < index || place >= index + count),
    );
    const taken = [...others, ...own];
    return pending.deviceType.isADI && count === 2 ? taken.flatMap(portPair) : taken;
  }

  /** A click on the port grid. The flow goes on once the step has all its ports. */
  pickPort(step: PortStep, port: number): void {
    const pending = this.getPending();
    if (!pending || this.occupiedFor(step).includes(port)) return;
    const [first, second] = pending.port.slice(step.index, step.index + step.count);
    let ports = [port];
    if (step.count === 2 && pending.deviceType.isADI) ports = portPair(port);
    else if (step.count === 2 && isSet(first) && !isSet(second))
      ports = first === port ? [0, 0] : [first, port];
    else if (step.count === 2) ports = [port, 0];
    this.onPortSelect(ports, step.index);
    if (ports.every(isSet)) this.toNextConfig();
  }

  toNextConfig(skipCount = 0): void {
    const target = this.current.currStepInd + 1 + skipCount;
    if (target < this.currConfigFlowList.length) this.set({ currStepInd: target });
  }

  /** Back from the first step leaves the flow. */
  toPrevConfig(): void {
    if (this.current.currStepInd === 0) this.onEndConfig();
    else this.set({ currStepInd: this.current.currStepInd - 1 });
  }

  toNamedConfig(key: string, softMatch = false): void {
    const index = this.currConfigFlowList.findIndex((step) =>
      softMatch ? step.key.includes(key) : step.key === key,
    );
    if (index >= 0) this.set({ currStepInd: index });
  }

  /** The card's Back: it passes over the port of a gyro that was just chosen and needs none. */
  goBack(): void {
    const gyroType = this.getCurrConfigBuffer().setting?.gyroType;
    const skips = RCSettings.targetIsKelda || (hasGenerations() && RCSettings.TARGET_GENERATION === 'Second');
    if (skips && gyroType && !gyroTakesPort({ gyroType }) && this.getCurrConfig() === 'settings') {
      this.toNamedConfig('port_select3_a');
    } else {
      this.toPrevConfig();
    }
  }

  /** What is wrong with a field on show, as a text key; null when it is right again, or gone. */
  noteField(id: string, fault: string | null): void {
    const faults = new Map(this.current.faults);
    if ((faults.get(id) ?? null) === fault) return;
    if (fault) faults.set(id, fault);
    else faults.delete(id);
    this.set({ faults });
  }

  /** Why Done has to wait, as a text key; null when it need not. */
  get obstacle(): string | null {
    const pending = this.getPending();
    if (!pending) return 'Choose a device';
    const [fault] = this.current.faults.values();
    if (fault) return fault;
    if (portKinds(pending).some((kind, index) => kind && !isSet(pending.port[index]))) return 'Ports missing';
    // Another device may have been given the default name of this port.
    const isFree = [pending.name, pending.getCodeName('python')].every((name) =>
      isNotDuplicate(name, this.getCurrDeviceObjBuffer()),
    );
    return isFree || !RCSettings.CHECK_DUPLICATE_NAMES_ENABLED ? null : 'Name Taken';
  }

  /** Done. An expander that moves to another port takes its devices along. */
  sendCurrBufferToManager(): void {
    const device = this.getCurrDeviceObjBuffer();
    if (!device || this.obstacle) return;
    const carried = pluggedInto(device);
    const { name } = device;
    this.applyTo(device);
    if (device.name !== name) manager.updateAllButtons(name, device.name);
    for (const each of carried) each.triportSourcePort = device.port[0];
    this.onEndConfig();
    device.addBufferedDevice();
  }

  /** The devices that cannot stay without the one being edited. A drivetrain can: it only loses its gyro. */
  get dependents(): DeviceObject[] {
    const device = this.getCurrDeviceObjBuffer();
    return device ? pluggedInto(device).filter(({ deviceType }) => deviceType.isADI) : [];
  }

  onDelete(): void {
    const device = this.getCurrDeviceObjBuffer();
    if (!device) return;
    const doomed = [device, ...this.dependents];
    for (const drivetrain of pluggedInto(device).filter((each) => !doomed.includes(each))) {
      drivetrain.setting = sanitizeSettingDict(
        { ...drivetrain.setting, gyroType: GyroTypes.none },
        drivetrain,
      );
      const place = gyroIndex(drivetrain.deviceType);
      drivetrain.plugInto(
        drivetrain.port.map((port, index) => (index === place ? 0 : port)),
        null,
      );
    }
    this.onEndConfig();
    manager.deleteSpecificDevices(doomed);
  }
}

/** A 3-wire device with two plugs takes A and B, C and D, and so on. */
function portPair(port: number): number[] {
  return port % 2 === 1 ? [port, port + 1] : [port - 1, port];
}

/** All views of the wizard, and the settings cards, drive it through this. */
export const RC_WIZARD_CONTROL = new WizardFlow();
