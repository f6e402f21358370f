/**
 * The vocabulary that every hardware layer shares. A member's name can be looked up by its value, which the logs use:
 * `DeviceConnectionState[2]` is "Connected".
 */
export {
  DownloadState,
  NimbrelFirmwareChannelType,
  OrvaneConnectionMethod,
  UpdateNeededOptions,
} from '@pelmora/device-vocabulary';

/** Colours that a small robot's eye tells apart, and that its lights show. */
export enum orvaneColorType {
  Off = 0,
  Red = 1,
  Green = 2,
  Blue = 3,
  Yellow = 4,
  Cyan = 5,
  Magenta = 6,
  Orange = 7,
  White = 8,
}

/** @public */
export enum orvaneTouchLEDColorIndex {
  Off = 0,
  Red = 1,
  Green = 2,
  Blue = 3,
  Yellow = 4,
  Cyan = 5,
  Magenta = 6,
  Orange = 7,
  White = 8,
  Light_Red = 10,
  Light_Green = 11,
  Light_Blue = 12,
  Red_Green_Blink = 13,
  Custom = 255,
}

/** What is plugged into a port of the construction kit. */
export enum orvanePortDeviceID {
  Unknown = 0,
  Magnet = 0x10,
  Motor = 0x20,
  Pot = 0x40,
  Bumper = 0x80,
  DriveTrain = 0xa0,
  TouchRGB = 0xb0,
  Sound = 0xc0,
  DriveDibbit = 0xd0,
  MotorDibbit = 0xe0,
}

/** Bits of a port's configuration. */
export enum orvanePortConfigFlags {
  FLAG_ENABLED = 1,
  FLAG_REVERSE = 2,
  FLAG_DRV_LEFT = 4,
  FLAG_DRV_RIGHT = 8,
  FLAG_OPTIONAL = 16,
}

/** What the floor robot can drive or turn until. */
export enum orvaneObstacles {
  CRASH = 1,
  EYE_DETECT = 2,
  UP_PRESSED = 3,
  RIGHT_PRESSED = 4,
  SOUND_PRESSED = 5,
  LEFT_PRESSED = 6,
  LINE = 7,
}

/** Bits of the floor robot's status. @public */
export enum orvaneDibbitDeviceFlags {
  NOTHING = 0,
  LOW_BATTERY = 1,
  CRASH_DETECTED = 2,
  LINE_DETECTED = 4,
  SHAKE_DETECTED = 8,
}

/** Buttons of the construction kit's gamepad. */
export enum orvaneButtonValues {
  F_DOWN = 0,
  E_DOWN = 1,
  F_UP = 2,
  E_UP = 3,
  L_DOWN = 4,
  L_UP = 5,
  R_DOWN = 6,
  R_UP = 7,
  SET_DEFAULT = 255,
}

export enum orvaneDriveStickType {
  Tank = 1,
  Left_Stick = 2,
  Right_Stick = 3,
  Split_Stick_Left = 4,
  Split_Stick_Right = 5,
}

/** Sounds built into the floor robot. 0 is no sound: callers use it for "pick one at random". */
export enum orvaneSounds {
  HONK = 1,
  DOORBELL = 2,
  CRASH = 3,
}

/** Moods that the floor robot acts out. */
export enum orvaneAct {
  NA = 0,
  SAD = 1,
  CRAZY = 2,
  HAPPY = 3,
}

/** The floor robot's buttons. It reports 0 while none is pressed. */
export enum orvaneDibbitButtons {
  LEFT = 1,
  RIGHT = 2,
  UP = 3,
  SOUND = 4,
}

export enum orvaneAxis {
  X = 0,
  Y = 1,
  Z = 2,
}

/** @public */
export enum orvaneProgramState {
  end = 0,
  stop = 1,
  play = 2,
  pause = 3,
  step = 4,
}

/** Kind of the connected device. From 256 up the numbers are this program's own: those devices report none. */
export enum OrvaneDeviceType {
  ORVANEMIBO2 = 32,
  ORVANEPELLO = 49,
  ORVANEDIBBIT = 65,
  ORVANEKELDA = 85,
  ORVANETORRA = 96,
  OrvaneKelda_Controller = 256,
  ORVANEMIBO = 257,
  OrvaneMibo2_Controller = 258,
  OrvaneTorra_Controller = 259,
  ORVANESARVIK = 513,
  ORVANEFLENN = 514,
}

/** Product ids that Bluetooth devices report. */
export enum OrvaneProductTypes {
  UNKNOWN = 0,
  Kelda_controller = 2,
  Mibo2_Brain = 32,
  Mibo2_Controller = 33,
  ORVANE_PELLO = 49,
  Orvane_Dibbit_Nubbin = 65,
  Orvane_Coder = 66,
  Skiffer_Smart = 74,
  Skiffer = 75,
  Skiffer_V2_Retail = 76,
  Skiffer_V2_Retail_Smart = 77,
  Skiffer_V2_Edu = 78,
  Kelda_Brain = 85,
  Torra_Brain = 96,
  Torra_Controller = 97,
  SARVIK = 513,
}

/** Mode that a Bluetooth device reports. */
export enum OrvaneDeviceMode {
  UNKNOWN = 0,
  CONNECT = 0x10,
  UPDATE = 0x20,
  DFU = 0x30,
  PAIR = 0xa0,
}

/** The one overall state of the link to the robot, as everybody shows it. */
export enum DeviceConnectionState {
  Disconnected = 0,
  Connecting = 1,
  Connected = 2,
  Scanning = 3,
  CheckingFirmware = 4,
  UpdatingFirmware = 5,
  CheckingBootloader = 6,
  UpdatingBootloader = 7,
}

/** In any other state there is no robot, or it is busy with its firmware. */
export const takesCommands = (state: DeviceConnectionState | undefined): boolean =>
  state === DeviceConnectionState.Connected;

export enum UpdateResultCodes {
  SUCCESS = 0,
  FAILURE = 1,
  DISCONNECT = 2,
  UNSUPPORTED = 3,
}

export enum CompilerResultCode {
  success = 0,
  compilerTimeout = 1,
  compilerError = 2,
  shellDisabled = 3,
  notReachable = 4,
}

export enum DownloadResultCode {
  success = 0,
  downloadError = 1,
  compilerTimeout = 2,
  compilerError = 3,
  shellDisabled = 4,
  error = 5,
  notReachable = 6,
  invalidVM = 7,
  cancelled = 8,
  /** What a brain needs for Python could not be fetched. */
  fileMissing = 9,
  /** No robot takes a program of this size. */
  tooLarge = 10,
  storageFull = 11,
}
