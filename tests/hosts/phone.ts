/**
 * Stand-ins for the phone and tablet apps that the page runs in. Each does what the page asks of it and answers a moment
 * later, refuses, or never answers. Both read what reaches them with tables of their own, and take nothing else.
 */
import { AppRadio, type ControllerOptions, controllerFields } from '../controllers/appRadio';
import type { DibbitOptions } from '../robots/dibbit';
import { RobotRadio } from './robotRadio';

export interface PhoneOptions {
  /** Texts of the files that are there, by their location. */
  files?: Record<string, string>;
  /** What the person picks in the file dialogs, one after the other; nothing more is a closed dialog. */
  picks?: (string | null)[];
  /** Android's switches and permissions that are off or refused. */
  missing?: ('isLocationOn' | 'hasLocation' | 'hasBluetooth' | 'isBluetoothOn')[];
  robot?: DibbitOptions;
  /** The robot is the construction kit, and not the floor robot. */
  isKit?: boolean;
  controller?: ControllerOptions;
  /** Requests that fail with a text, by the name that the app knows them under. */
  refuses?: Record<string, string>;
  /** Requests that are never answered. */
  silent?: string[];
  /** Milliseconds until an answer. */
  delay?: number;
}

export interface Request {
  name: string;
  args: unknown[];
}

type Page = Record<string, ((...args: unknown[]) => void) | undefined>;

const toBase64 = (text: string) =>
  btoa(Array.from(new TextEncoder().encode(text), (byte) => String.fromCharCode(byte)).join(''));
const fromBase64 = (text: string) =>
  new TextDecoder().decode(Uint8Array.from(atob(text), (character) => character.charCodeAt(0)));

/** What the two apps have in common. */
export abstract class PhoneApp {
  readonly log: Request[] = [];
  readonly files: Map<string, string>;
  readonly shared: { name: string; data: string }[] = [];
  readonly radio: RobotRadio;
  readonly controller: AppRadio;
  refuses: Record<string, string>;
  silent: string[];
  picks: (string | null)[];
  readonly missing: string[];
  private readonly delay: number;

  constructor(
    protected readonly page: Page,
    options: PhoneOptions = {},
  ) {
    this.files = new Map(Object.entries(options.files ?? {}));
    this.picks = options.picks ?? [];
    this.missing = options.missing ?? [];
    this.refuses = options.refuses ?? {};
    this.silent = options.silent ?? [];
    this.delay = options.delay ?? 10;
    this.radio = new RobotRadio(
      (notice, ...args) => this.page[notice]?.(...args),
      options.robot,
      options.isKit,
    );
    this.controller = new AppRadio((notice, ...args) => this.page[notice]?.(...args), options.controller);
  }

  get robot() {
    return this.radio.robot;
  }
  names = (): string[] => this.log.map(({ name }) => name);

  /** The person presses the home button, and comes back. */
  suspend = () => this.page.onAppSuspended?.();
  resume = () => this.page.onAppBecomeActive?.();

  protected abstract readonly work: Record<string, (...args: never[]) => unknown>;

  /** The small robots, the share sheet and the person's choices: the same in both apps. */
  protected readonly commonWork = {
    BLEStartScanning: () => void this.radio.startScanning(),
    BLEStopScanning: () => this.radio.stopScanning(),
    BLEConnectToDevice: (serial: string) => this.radio.connect(serial),
    BLEDisconnectFromDevice: () => this.radio.disconnect(),
    BLELocateDevice: () => this.radio.locate(),
    BLEGetCurrentFirmwareFor: () => '1.2.0b0',
    BLEGetCurrentBootloaderFor: () => '1.0.0b0',
    BLESetFirmwareChannel: () => {},
    BLEStopScriptEngine: () => this.radio.stop(),
    BLEClearPortEvents: (port: number) => this.radio.clearPort(port),
    BLESendRemoteCommands: (lines: string) => this.radio.runLines(lines),
    sendDibbitCommand: (line: string) => this.radio.runLine(line),
    sendPelloSensorMode: (mode: number) => this.radio.setEyeMode(mode),
    sendConfigPreset: (preset: number) => this.radio.setPreset(preset),
    sendPelloConfig: (port: number, kind: number, flags: number, percent: number, most: number) =>
      this.radio.setPort(port, kind, flags, percent, most),
    sendPelloControllerButton: (line: string, button: number, isDown: boolean) =>
      this.radio.bindButton(line, button, isDown),
    sendPelloControllerJoystick: (layout: number, drive: number, turn: number) =>
      this.radio.setSticks(layout, drive, turn),
    sendPelloControllerSaveConfig: () => this.radio.saveGamepad(),
    sendPelloControllerValues: (...[a, b, c, d, buttons]: [number, number, number, number, unknown]) =>
      this.radio.steer([a, b, c, d], this.listOf(buttons)),
    sharePDF: (data: string, name: string, extension: string) => this.share(data, name, extension),
    shareTXT: (data: string, name: string, extension: string) => this.share(data, name, extension),
    selectFileToSave: (name: string) => this.picks.shift()?.replace('*', encodeURIComponent(name)) ?? null,
    doesFileExist: (location: string) => this.files.has(location),
    sendNativeGAEvent: () => {},
    EnableSleep: () => {},
    DisableSleep: () => {},
  };

  private share(data: string, name: string, extension: string): void {
    this.shared.push({ name: name + extension, data: extension === '.txt' ? fromBase64(data) : atob(data) });
  }

  /** Whether each button is down. Any other form means nothing to the apps. */
  private listOf(buttons: unknown): boolean[] {
    const list: unknown = typeof buttons === 'string' ? JSON.parse(buttons) : buttons;
    if (Array.isArray(list) && list.every((each) => typeof each === 'boolean')) return list;
    throw 'the buttons are no list';
  }

  protected read(location: string): string {
    const text = this.files.get(location);
    if (text === undefined) throw 'no such file';
    return text;
  }

  /** Does the work after a moment, and answers as the app does: with the value, or with a text and the mark of a failure. */
  protected take(id: string, name: string, args: unknown[]): void {
    this.log.push({ name, args });
    const answer = (data: unknown, isFailure: boolean) =>
      this.page.resolveNativePromise?.(id, data, isFailure);
    setTimeout(async () => {
      if (this.silent.includes(name)) return;
      if (name in this.refuses) return answer(this.refuses[name], true);
      try {
        answer(await (this.work[name] as (...args: unknown[]) => unknown)(...args), false);
      } catch (error) {
        answer(String(error), true);
      }
    }, this.delay);
  }
}

/** The one object that Android puts into the page. Its methods take texts, numbers and truth values, nothing else. */
export class AndroidApp extends PhoneApp {
  protected readonly work = {
    ...this.commonWork,
    ...this.controller.work,
    selectFileToOpen: () => this.picks.shift() ?? null,
    readFile: (location: string) => this.read(location),
    writeFile: (location: string, text: string) => Boolean(this.files.set(location, text)),
    getProjectName: (location: string) => decodeURIComponent(location).split(/[/:]/).pop(),
    isAndroid11AndUp: () => true,
    isLocationOn: () => !this.missing.includes('isLocationOn'),
    hasLocation: () => !this.missing.includes('hasLocation'),
    hasBluetooth: () => !this.missing.includes('hasBluetooth'),
    isBluetoothOn: () => !this.missing.includes('isBluetoothOn'),
    requestLocation: () => true,
    requestBluetooth: () => true,
    openLocationSettings: () => {},
    openBluetoothSettings: () => {},
  };

  install(): this {
    const methods = Object.keys(this.work).map((name) => [
      name,
      (id: string, ...args: unknown[]) => {
        const isSimple = [id, ...args].every((value) =>
          ['string', 'number', 'boolean'].includes(typeof value),
        );
        if (!isSimple) throw new Error(`Error: Java exception in ${name}: not a simple value`);
        this.take(id, name, args);
      },
    ]);
    Object.assign(this.page, { AndroidNativeInterface: Object.fromEntries(methods) });
    return this;
  }
}

/** The fields of each message, beside its id. */
const iosFields: Record<string, string[]> = {
  ...controllerFields,
  BLEConnectToDevice: ['targetID'],
  BLELocateDevice: ['duration'],
  BLEGetCurrentFirmwareFor: ['product'],
  BLEGetCurrentBootloaderFor: ['product'],
  BLESetFirmwareChannel: ['channel'],
  BLEClearPortEvents: ['port'],
  BLESendRemoteCommands: ['commands'],
  sendDibbitCommand: ['command'],
  sendPelloSensorMode: ['mode'],
  sendConfigPreset: ['configPreset'],
  sendPelloConfig: ['portNum', 'deviceType', 'motorFlag', 'limitPct', 'limitMax'],
  sendPelloControllerButton: ['command', 'buttonID', 'whenPressed'],
  sendPelloControllerJoystick: ['newType', 'driveSensi', 'turnSensi'],
  sendPelloControllerValues: ['leftX', 'leftY', 'rightX', 'rightY', 'buttons'],
  sharePDF: ['stringData', 'projectName', 'fileExtension'],
  shareTXT: ['stringData', 'projectName', 'fileExtension'],
  sendNativeGAEvent: ['action', 'category', 'value', 'label'],
  selectFileToSave: ['defaultName', 'contentType'],
  readFile: ['file'],
  writeFile: ['file', 'fileData'],
  renameFile: ['oldFileUrl', 'newFileUrl'],
  doesFileExist: ['fileUrl'],
};

/** The named handlers of the iOS app. Files cross as base64. */
export class IOSApp extends PhoneApp {
  protected readonly work = {
    ...this.commonWork,
    ...this.controller.work,
    ...this.controller.iosWork,
    selectFileToOpen: () => this.picks.shift() ?? null,
    readFile: (location: string) => toBase64(this.read(location)),
    writeFile: (location: string, data: string) => Boolean(this.files.set(location, fromBase64(data))),
    renameFile: (from: string, to: string) => {
      this.files.set(to, this.read(from));
      this.files.delete(from);
    },
  };

  install(): this {
    const handlers = Object.keys(this.work).map((name) => [
      name,
      {
        postMessage: (message: Record<string, unknown>) => {
          const { promiseID, ...given } = structuredClone(message);
          const fields = iosFields[name] ?? [];
          const unknown = Object.keys(given).filter((field) => !fields.includes(field));
          if (typeof promiseID !== 'string' || unknown.length > 0) {
            throw new Error(`${name} does not take this message: ${Object.keys(message)}`);
          }
          this.take(
            promiseID,
            name,
            fields.map((field) => given[field]),
          );
        },
      },
    ]);
    Object.assign(this.page, { webkit: { messageHandlers: Object.fromEntries(handlers) } });
    return this;
  }
}
