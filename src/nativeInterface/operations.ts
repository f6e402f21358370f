/**
 * Everything that the page can ask of the phone and tablet apps: one row for each operation. The names of methods,
 * handlers and fields, the order of arguments and the refusals are the apps' own.
 */
import { bytesToBase64, utf16ToBase64 } from '../helpers';
import { getLogger } from '../logger';

const log = getLogger('nativeInterface');

/** The apps that carry operations. */
export type HostApp = 'Android' | 'iOS';

/** What becomes known when the host could not even be asked, as when it is an older one. */
export type Complaint = 'alert' | 'log' | 'nothing';

export interface HostOperation<Args extends unknown[] = unknown[], Answer = unknown> {
  /** Method of the Android app's interface object; missing where that app lacks the operation. */
  android?: string;
  /** Message handler of the iOS app, likewise. */
  ios?: string;
  /** The arguments' names in the iOS message. */
  fields: readonly string[];
  /** For arguments that the caller leaves out. */
  defaults?: readonly unknown[];
  toAndroid?(...args: Args): unknown[];
  toIOS?(...args: Args): Record<string, unknown>;
  /** Checks the host's reply. Without it the caller gets the reply as it is. */
  read?(reply: unknown): Answer;
  /** Milliseconds within which the host answers. */
  limit: number;
  /** What the request fails with on hosts that lack the operation. */
  refusal: string | ((host: HostApp | undefined) => unknown);
  /** What is wrong with the arguments, if anything. */
  objection?(host: HostApp, ...args: Args): string | undefined;
  complaint?: Complaint;
  /** Asks the Android app without looking whether the page runs in it. */
  isBlind?: boolean;
}

const aMoment = 10_000;
/** A robot in reach answers within tenths of a second. */
const robotAnswer = 3000;
const connecting = 20_000;
const fileAccess = 30_000;
const internet = 30_000;
const transfer = 10 * 60_000;
/** A person is choosing, and takes the time that it takes. */
const choice = Number.POSITIVE_INFINITY;

const commonRefusal = 'not running on andriod or iOS';
const notOnAndroid = 'not running on andriod';
const notOnIOS = 'not running on iOS';
const notOnEither = 'not running on iOS or Android';
const notSupported = 'not running on supported system';

type Further<Args extends unknown[], Answer> = Partial<Omit<HostOperation<Args, Answer>, 'fields'>>;

/** Both apps carry the operation, under one name. */
const both = <Args extends unknown[] = [], Answer = unknown>(
  name: string,
  fields: readonly string[] = [],
  further: Further<Args, Answer> = {},
): HostOperation<Args, Answer> => ({
  android: name,
  ios: name,
  fields,
  limit: aMoment,
  refusal: commonRefusal,
  ...further,
});

const onAndroid = <Args extends unknown[] = [], Answer = unknown>(
  name: string,
  further: Further<Args, Answer> = {},
): HostOperation<Args, Answer> => ({
  android: name,
  fields: [],
  limit: aMoment,
  refusal: notOnAndroid,
  ...further,
});

const onIOS = <Args extends unknown[] = [], Answer = unknown>(
  name: string,
  fields: readonly string[] = [],
  further: Further<Args, Answer> = {},
): HostOperation<Args, Answer> => ({ ios: name, fields, limit: aMoment, refusal: notOnIOS, ...further });

const asText = (reply: unknown): string => {
  if (typeof reply !== 'string') throw new TypeError('the host app answered something else than a text');
  return reply;
};
/** Nothing, where the person chose nothing. */
const asLocation = (reply: unknown): string | null =>
  typeof reply === 'string' && reply !== '' ? reply : null;

const onlyOnIOS = (operation: string) => () => {
  log.error(`${operation} called on non-iOS platform`);
  return new Error(`${operation} is only supported on iOS`);
};

const withoutStart = (path: string, start: string) =>
  path.startsWith(start) ? path.slice(start.length) : path;

/** Both forms of an image's address name the same file: the one from the page's folder and the one from the root. */
const imagePath = (path: string) => {
  const adjusted = withoutStart(path, path.startsWith('../static/') ? '../static/' : '/');
  log.debug('Calling native readLocalImageResource for: ', adjusted);
  return { resourcePath: adjusted };
};
const soundPath = (path: string) => {
  const adjusted = withoutStart(path, '/');
  log.debug('Calling native readLocalSoundResource with path: ', adjusted);
  return { resourcePath: adjusted };
};

export const operations = {
  // Any Bluetooth device
  connectToDevice: both<[address: string]>('connectToDevice', ['address'], { limit: connecting }),
  disconnectFromDevice: both('disconnectFromDevice'),
  readCharacteristic: both<[service: string, characteristic: string]>('readCharacteristic', [
    'service',
    'characteristic',
  ]),
  writeCharacteristic: both<[service: string, characteristic: string, value: ArrayBuffer]>(
    'writeCharacteristic',
    ['service', 'characteristic', 'value'],
    {
      toIOS: (service, characteristic, value) => ({
        service,
        characteristic,
        value: bytesToBase64(value),
      }),
    },
  ),

  // The small robots
  PelloDibbitBLEStartScanning: both('BLEStartScanning', [], { limit: choice }),
  PelloDibbitBLEStopScanning: both('BLEStopScanning'),
  PelloDibbitBLEConnectToDevice: both<[targetID: string]>('BLEConnectToDevice', ['targetID'], {
    limit: connecting,
  }),
  PelloDibbitBLEDisconnectFromDevice: both('BLEDisconnectFromDevice'),
  PelloDibbitBLELocateDevice: both<[duration: number]>('BLELocateDevice', ['duration']),
  PelloDibbitBLEGetCurrentFirmware: both('BLEGetCurrentFirmware', [], { limit: internet }),
  PelloDibbitBLEGetCurrentFirmwareFor: both<[product: number | undefined], string>(
    'BLEGetCurrentFirmwareFor',
    ['product'],
    { limit: internet, read: asText },
  ),
  PelloDibbitBLEGetCurrentBootloader: both('BLEGetCurrentBootloader', [], { limit: internet }),
  PelloDibbitBLEGetCurrentBootloaderFor: both<[product: number | undefined], string>(
    'BLEGetCurrentBootloaderFor',
    ['product'],
    { limit: internet, read: asText },
  ),
  PelloDibbitBLEGetBrainBootloader: both('BLEGetBrainBootloader'),
  PelloDibbitBLESetFirmwareChannel: both<[channel: number]>('BLESetFirmwareChannel', ['channel']),
  PelloDibbitBLESendAndExecutePelloCommand: both<[command: string]>('sendPelloCommand', ['command'], {
    limit: robotAnswer,
  }),
  PelloDibbitBLESendAndExecuteDibbitCommand: both<[command: string]>('sendDibbitCommand', ['command'], {
    limit: robotAnswer,
  }),
  PelloDibbitBLESendConfigCommand: both<
    [portNum: number, deviceType: number, motorFlag: number, limitPct: number, limitMax: number]
  >('sendPelloConfig', ['portNum', 'deviceType', 'motorFlag', 'limitPct', 'limitMax'], {
    limit: robotAnswer,
  }),
  PelloDibbitBLESendPresetConfigCommand: both<[configPreset: number]>('sendConfigPreset', ['configPreset'], {
    limit: robotAnswer,
  }),
  PelloDibbitBLESendSensorMode: both<[mode: number]>('sendPelloSensorMode', ['mode'], {
    limit: robotAnswer,
    refusal: 'not running on android or iOS',
  }),
  PelloDibbitBLEStopScriptEngine: both('BLEStopScriptEngine', [], { limit: robotAnswer }),
  /** One text with a line for each command: the Android app takes no lists. */
  PelloDibbitBLESendAndExecuteMultipleCommands: both<[commands: string]>(
    'BLESendRemoteCommands',
    ['commands'],
    { limit: robotAnswer },
  ),
  PelloDibbitBLEClearPortEvents: both<[port: number]>('BLEClearPortEvents', ['port'], { limit: robotAnswer }),
  PelloDibbitBLESendPelloControllerButton: both<[command: string, buttonID: number, whenPressed?: boolean]>(
    'sendPelloControllerButton',
    ['command', 'buttonID', 'whenPressed'],
    { limit: robotAnswer, defaults: [undefined, undefined, true] },
  ),
  PelloDibbitBLESendPelloControllerJoysticPreset: both<
    [newType: number, driveSensi?: number, turnSensi?: number]
  >('sendPelloControllerJoystick', ['newType', 'driveSensi', 'turnSensi'], {
    limit: robotAnswer,
    defaults: [undefined, 50, 25],
  }),
  PelloDibbitBLESendPelloControllerValues: both<
    [leftX: number, leftY: number, rightX: number, rightY: number, buttons: readonly boolean[]]
  >('sendPelloControllerValues', ['leftX', 'leftY', 'rightX', 'rightY', 'buttons'], {
    limit: robotAnswer,
    toAndroid: (leftX, leftY, rightX, rightY, buttons) => [
      leftX,
      leftY,
      rightX,
      rightY,
      JSON.stringify(buttons),
    ],
  }),
  PelloDibbitBLESavePelloControllerConfig: both('sendPelloControllerSaveConfig', [], { limit: robotAnswer }),

  // Controllers, and the camera robot
  orvaneBLESetTargetProduct: both<[product: number]>('orvaneBLESetTargetProduct', ['product']),
  orvaneBLEStartScanning: both('orvaneBLEStartScanning', [], { limit: choice }),
  orvaneBLEStopScanning: both('orvaneBLEStopScanning'),
  orvaneBLEConnectToBrain: both<[targetID: number]>('orvaneBLEConnectToBrain', ['brain'], {
    limit: connecting,
    refusal: notOnIOS,
    toAndroid: (targetID) => [String(targetID)],
  }),
  orvaneBLEDisconnectFromBrain: both('orvaneBLEDisconnectFromBrain', [], { refusal: notOnIOS }),
  orvaneBLEShowLockCode: both<[show: boolean]>('orvaneBLEShowLockCode', ['show'], {
    refusal: 'not running on android or iOS',
  }),
  orvaneBLESendLockCode: both<[code: string]>('orvaneBLESendLockCode', ['code'], { refusal: notOnIOS }),
  orvaneBLESendUserMessage: onIOS<[message: string], boolean>('orvaneBLESendUserMessage', ['message'], {
    read: Boolean,
  }),
  orvaneBLEDownloadFile: both<[binData: string, name: string, ext: string]>(
    'orvaneBLEDownloadFile',
    ['binData', 'name', 'ext'],
    { limit: transfer, refusal: notOnIOS, toAndroid: (binData, name, ext) => [name, ext, binData] },
  ),
  orvaneBLEGetFileMetadata: both<[name: string, vid: number]>('orvaneBLEGetFileMetadata', ['name', 'vid'], {
    refusal: notOnEither,
  }),
  orvaneBLEEraseFile: both<[fileName: string, vid: number]>('orvaneBLEEraseFile', ['fileName', 'vid'], {
    refusal: notOnEither,
  }),
  orvaneBLEGetFileList: both<[vid: number]>('orvaneBLEGetFileList', ['vid'], { refusal: notOnIOS }),
  orvaneBLERunProgram: both<[slotNumber: number]>('orvaneBLERunProgram', ['slotNumber'], {
    refusal: notOnIOS,
    toAndroid: (slotNumber) => [String(slotNumber)],
  }),
  orvaneBLERunSystemProgram: onIOS<[slotNumber: number]>('orvaneBLERunSystemProgram', ['slotNumber'], {
    refusal: notSupported,
  }),
  orvaneBLEStopProgram: both('orvaneBLEStopProgram', [], { refusal: notOnIOS }),
  orvaneBLEIsProgramRunning: onIOS<[], boolean>('orvaneBLEIsProgramRunning', [], {
    read: Boolean,
    refusal: notSupported,
  }),
  orvaneBLEEnableAprilTagDetection: onIOS('orvaneBLEEnableAprilTagDetection', [], {
    refusal(host) {
      if (host !== 'Android') return notOnIOS;
      log.warn('Not supported for Android');
      return 'Not supported for Android';
    },
  }),
  orvaneBLEReadVMFile: both<[subfolder: string]>('orvaneBLEReadVMFile', ['subfolder'], {
    limit: fileAccess,
    refusal: notOnEither,
  }),

  // Console, sharing and analytics
  printNativeConsole: both<[msg: string]>('printNativeConsole', ['message'], { ios: 'printConsole' }),
  sharePDF: both<[stringData: string, projectName: string, fileExtension: string]>(
    'sharePDF',
    ['stringData', 'projectName', 'fileExtension'],
    { limit: choice },
  ),
  shareTXT: both<[stringData: string, projectName: string, fileExtension: string]>(
    'shareTXT',
    ['stringData', 'projectName', 'fileExtension'],
    { limit: choice },
  ),
  sendNativeGAEvent: both<[action: string, category: string, value: number, label?: string]>(
    'sendNativeGAEvent',
    ['action', 'category', 'value', 'label'],
    {
      complaint: 'nothing',
      toAndroid: (action, category, value, label = '') => [action, category, value, label],
    },
  ),

  // Files
  getProjectName: onAndroid<[file: string, extension: string], string>('getProjectName', {
    read: asText,
    refusal: commonRefusal,
  }),
  selectFileToOpen: both<[extension: string], string | null>('selectFileToOpen', [], {
    limit: choice,
    toIOS: () => ({}),
    read: asLocation,
  }),
  selectFileToSave: both<[defaultName: string, contentType: string], string | null>(
    'selectFileToSave',
    ['defaultName', 'contentType'],
    { limit: choice, refusal: notOnIOS, read: asLocation },
  ),
  readNativeFile: both<[file: string], string>('readFile', ['file'], {
    limit: fileAccess,
    read: asText,
    objection(host, file) {
      if (host !== 'Android' || file) return undefined;
      const text = 'Trying to read a native file but file path that is passed down is empty';
      log.error(text);
      return text;
    },
  }),
  writeNativeFile: both<[file: string, fileData: string], boolean>('writeFile', ['file', 'fileData'], {
    limit: fileAccess,
    read: Boolean,
    toIOS: (file, fileData) => ({ file, fileData: utf16ToBase64(fileData) }),
  }),
  renameNativeFile: onIOS<[oldFileUrl: string, newFileUrl: string]>(
    'renameFile',
    ['oldFileUrl', 'newFileUrl'],
    { limit: fileAccess, refusal: commonRefusal },
  ),
  isAndroid11Up: onAndroid<[], boolean>('isAndroid11AndUp', {
    read: Boolean,
    isBlind: true,
    complaint: 'nothing',
  }),
  doesFileExist: both<[fileUrl: string], boolean>('doesFileExist', ['fileUrl'], { read: Boolean }),
  getFileSystemLog: onIOS<[], string>('readFileSystemLog', [], {
    limit: fileAccess,
    read: (reply) => atob(asText(reply)),
    complaint: 'log',
  }),

  // The device and its permissions
  getDeviceInformation: onAndroid('getDeviceInformation', { complaint: 'nothing' }),
  getAndroidVersion: onAndroid('getAndroidVersion'),
  showAndroidSettings: onAndroid('openPermissionsSettings', { limit: choice }),
  hasBluetooth: onAndroid<[], boolean>('hasBluetooth', { read: Boolean }),
  requestBluetooth: onAndroid('requestBluetooth', { limit: choice }),
  hasLocation: onAndroid<[], boolean>('hasLocation', { read: Boolean }),
  requestLocation: onAndroid('requestLocation', { limit: choice }),
  isBluetoothOn: onAndroid<[], boolean>('isBluetoothOn', { read: Boolean }),
  isLocationOn: onAndroid<[], boolean>('isLocationOn', { read: Boolean }),
  showLocationSettings: onAndroid('openLocationSettings', { limit: choice }),
  showBluetoothSettings: onAndroid('openBluetoothSettings', { limit: choice }),
  DisableSleep: both('DisableSleep'),
  EnableSleep: both('EnableSleep'),

  // Pictures and sounds: the app's own, and the camera robot's. Their bytes come as base64.
  readLocalImageResourceIOS: onIOS<[resourcePath: string], string>('readLocalImageResource', [], {
    limit: fileAccess,
    read: asText,
    toIOS: imagePath,
    refusal: onlyOnIOS('readLocalImageResourceIOS'),
  }),
  readLocalSoundResourceIOS: onIOS<[resourcePath: string], string>('readLocalSoundResource', [], {
    limit: fileAccess,
    read: asText,
    toIOS: soundPath,
    refusal: onlyOnIOS('readLocalSoundResourceIOS'),
  }),
  ReadSoundFromRobot: onIOS<[fileName: string], string>('readSoundFromRobot', ['fileName'], {
    read: asText,
    limit: transfer,
    complaint: 'log',
    refusal: 'ReadSoundFromRobot not running on Android or iOS',
  }),
  ReadImageFromRobot: onIOS<[fileName: string], string>('readImageFromRobot', ['fileName'], {
    read: asText,
    limit: transfer,
    complaint: 'log',
    refusal: (host) =>
      host === 'Android'
        ? 'ReadImageFromRobot not yet supported on Android'
        : 'ReadImageFromRobot not running on Android or iOS',
  }),
};
