/** Enumerations of the serial device endpoint. The steps of an update count up in the order in which they run. */

export enum OrvaneAIObjectTypes {
  OPTRIX_DETECT_TYPE_UNKNOWN = 0,
  OPTRIX_DETECT_TYPE_COLOR = 1,
  OPTRIX_DETECT_TYPE_CODE = 2,
  OPTRIX_DETECT_TYPE_OBJECT = 4,
  OPTRIX_DETECT_TYPE_TAG = 8,
  OPTRIX_DETECT_TYPE_NONE = 255,
}

/** State of one port of a serial device; the robot's overall state is `DeviceConnectionState`. */
export enum OrvaneSerialDeviceConnectionStates {
  Disconnected = 0,
  Connecting = 1,
  Connected = 2,
  Disconnecting = 10,
}

export enum OrvaneBrainUpdateStates {
  LoadingPythonVM = 1,
  LoadingFirmwareFile = 2,
  GoldenUpdate = 3,
  GoldenReboot = 4,
  FirmwareUpdate = 5,
  AssetUpdate = 6,
  Reboot = 7,
  done = 10,
}

export enum OrvaneSarvikUpdateStates {
  LoadingFirmwareFile = 1,
  ApplicationUpdate = 2,
  RadioApplicationUpdate = 3,
  RadioPartitionUpdate = 4,
  RadioBootloaderUpdate = 5,
  done = 10,
}

export enum OrvaneFlennUpdateStates {
  LoadingFirmwareFile = 1,
  TransferFirmware = 2,
  ApplyUpdatedFirmware = 3,
  done = 10,
}

export enum OrvaneAIVisionUpdateStates {
  LoadingFirmwareFile = 1,
  FirmwareUpdate = 2,
  Reboot = 3,
  done = 4,
}

export enum OrvaneAIVisionAIModelUpdateStates {
  LoadingAIModel = 1,
  UpdatingAIModel = 2,
  done = 3,
}

export enum OrvaneControllerUpdateStates {
  LoadingFirmwareFile = 1,
  EnteringDFU = 2,
  UpdatingAtmel = 3,
  WaitingForReboot = 4,
  UpdatingRadio = 5,
  WaitingForRadio = 6,
  done = 7,
}

export enum OrvaneArmUpdateStates {
  LoadingFirmwareFile = 1,
  FirmwareUpdate = 2,
  Reboot = 3,
  done = 4,
}

/** Phase of a download, in progress records {progress, state}. */
export enum DownloadState {
  None = 0,
  DownloadingProgram = 1,
  CheckingVM = 2,
  DownloadingVM = 3,
  DownloadCompleted = 4,
}

export enum NimbrelFirmwareChannelType {
  PUBLIC = 0,
  BETA = 1,
  LOCAL = 2,
  PRIVATE = 3,
  CUSTOM = 4,
}

/** How the robot is reached: on a cable, over Bluetooth, or through a handheld controller on its cable or its radio. */
export enum OrvaneConnectionMethod {
  USB = 0,
  BLE = 1,
  RC_Tethered = 2,
  RC_Radio = 3,
}

export enum UpdateNeededOptions {
  Unsure = 0,
  NeedsUpdate = 1,
  UpToDate = 2,
}
