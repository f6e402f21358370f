/**
 * Every number of the controllers' admin-port protocol. Most of them are our own choice, not read from a real
 * controller: to talk to other firmware, change them here. The stand-ins of the tests read this file too.
 */

/** The maker, as USB devices name it. A deployment for other hardware sets both before the first device is made. */
export const usbMaker = { vendorId: 0x4f52, manufacturer: 'Orvane Robotics' };

/** USB product ids. */
export const USB_PRODUCT = {
  Kelda: 0x0501,
  KeldaController: 0x0503,
  Torra: 0x0600,
  TorraController: 0x0610,
  /** The Torra handheld controller while it waits in its USB update loader. */
  TorraControllerDFU: 0x061f,
  Wendal: 0x0900,
  Mibo: 0x0003,
  Mibo2: 0x0200,
  Mibo2Controller: 0x0210,
  Mibo2ControllerDFU: 0x021f,
  AIVision: 0x0800,
  MiboAIVision: 0x0810,
  /** An early camera: accepted when offered. */
  AIVisionEarly: 0x0700,
  Sarvik: 0x0a00,
  FlennController: 0x0a10,
} as const;

export const BAUD_RATE = 115200;

export const REQUEST_HEADER = [0xd2, 0x4f, 0x9e, 0x61] as const;
export const REPLY_HEADER = [0xaa, 0x55] as const;
/** Generator polynomial of the CRC-16 that ends every extended frame. */
export const CRC16_POLYNOMIAL = 0x1021;
/** The reply length of a command whose replies differ in size. */
export const ANY_LENGTH = 0xffff;

export interface Command {
  cmd: number;
  /** Size of the whole reply frame. */
  replyLength: number;
}
const command = (cmd: number, replyLength: number): Command => ({ cmd, replyLength });

/** Message types: the byte after the header. */
export const TYPES = {
  /** The answer to a simple request that has nothing to tell: one acknowledge code. */
  ACK: command(0x90, 5),
  /** Status of the device on the port. Every device answers it itself, a handheld controller too. */
  QUERY1: command(0x91, 13),
  SYSTEM_VERSION: command(0xa4, 12),
  /** The next seven are those of the first-generation Mibo brain. Its name: */
  BRAIN_NAME: command(0x44, ANY_LENGTH),
  /** Erases blocks of 1 KiB. */
  FLASH_ERASE: command(0x92, 5),
  /** Writes bytes to erased flash. */
  FLASH_WRITE: command(0x93, 5),
  /** The start addresses of the program slots. */
  USER_SLOT_GET: command(0x94, 24),
  /** Gives a slot its start address. */
  USER_SLOT_SET: command(0x95, 5),
  /** Runs the program of a slot, counted from 1. */
  PLAY_SLOT: command(0x96, 5),
  STOP_PROGRAM: command(0x97, 5),
  /** An extended command to the brain. The length is set for the one reply to a file read, and 0 otherwise. */
  USER_CDC: command(0x9a, 0),
  /** An extended command to a handheld controller's own processor. */
  CTRL_CDC: command(0x9c, 0),
};

/** Extended commands to a brain. A reply of 8 bytes holds only the acknowledge code. */
export const ECMDS = {
  /** Switches the radio between its channels for driving and for downloads. */
  FILE_CTRL: command(0x01, 8),
  /** Begins a transfer; answered with packet size, file size and checksum. */
  FILE_INIT: command(0x02, 18),
  FILE_WRITE: command(0x03, 8),
  FILE_READ: command(0x04, ANY_LENGTH),
  /** Ends a transfer or an erase. */
  FILE_EXIT: command(0x05, 8),
  /** Names the file that the one in transfer needs beside it. */
  FILE_LINK: command(0x06, 8),
  /** Runs a program file, or stops the running one. */
  FILE_LOAD: command(0x07, 8),
  /** Answered with a directory entry. */
  FILE_GET_INFO: command(0x08, 57),
  FILE_ERASE: command(0x09, 8),
  /** The slot that a program has, and the one it asked for. */
  FILE_USER_STAT: command(0x0a, 10),
  /** Counts the files of a volume, and makes it the one whose entries are read. */
  FILE_DIR: command(0x0b, 10),
  FILE_DIR_ENTRY: command(0x0c, 57),
  /** Boot source, loader flags, battery and running program. */
  SYS_FLAGS: command(0x30, 12),
  /** Versions and serial number. */
  SYS_STATUS: command(0x31, 28),
  /** Copies the screen into the capture buffer. */
  SYS_SCREEN_CAP: command(0x32, 8),
  SYS_KV_LOAD: command(0x33, ANY_LENGTH),
  SYS_KV_SAVE: command(0x34, 8),
  /** Shows a dashboard screen. */
  SYS_DASH_SEL: command(0x35, 8),
  SYS_USER_PROG: command(0x36, ANY_LENGTH),
  /** A handheld controller's link to its brain. */
  RADIO_STATUS: command(0x40, 15),
  RADIO_STATUSE: command(0x41, ANY_LENGTH),
  /** Input to and output of the running program, where there is no user port. */
  USER_READ: command(0x42, ANY_LENGTH),
  /** The number of entries in the event log. */
  LOG_STATUS: command(0x50, 13),
  LOG_READ: command(0x51, ANY_LENGTH),
  /** The AI camera: a sensor-settings packet. */
  OPTRIX_SETTINGS: command(0x70, 8),
  /** A colour or code description. */
  OPTRIX_DETECTION_SETTINGS: command(0x71, 8),
  OPTRIX_DETECTION_GET_SETTINGS: command(0x72, ANY_LENGTH),
  OPTRIX_CLEAR_MODEL: command(0x73, 8),
  /** The model that the camera holds, and what it sees just now: cameraReplies.ts reads both. */
  OPTRIX_GET_MODEL: command(0x74, ANY_LENGTH),
  OPTRIX_GET_OBJECTS: command(0x75, ANY_LENGTH),
  /** A touch on Sarvik's screen. */
  SARVIK_REMOTE_TOUCH: command(0x80, 8),
  /** How far the flash programming after a firmware transfer has come. */
  FACTORY_STATUS: command(0xe0, 10),
  FACTORY_PING: command(0xe1, ANY_LENGTH),
  /** Allows the other factory commands. */
  FACTORY_EBL: command(0xe2, 8),
  FACTORY_RESET: command(0xe3, 8),
  /** Its first byte is one of `FACTORY_SPECIALS`. */
  FACTORY_SPECIAL: command(0xe4, 8),
};

/** Extended commands to a handheld controller. Those with CNTR serve the Torra and Mibo 2 controllers. */
export const ECMDS_CTRL = {
  CON_COMP_CTRL: command(0xc1, 8),
  CON_VER_FLASH: command(0x39, ANY_LENGTH),
  CON_RADIO_MODE: command(0x41, ANY_LENGTH),
  CON_RADIO_FORCE: command(0x3f, ANY_LENGTH),
  CNTR_GET_STATE: command(0x60, ANY_LENGTH),
  CNTR_SET_PAIR_ID: command(0x61, ANY_LENGTH),
  CNTR_GET_PAIR_ID: command(0x62, ANY_LENGTH),
  CNTR_GET_TEST_DATA: command(0x63, ANY_LENGTH),
  CNTR_TEST_CMD: command(0x64, ANY_LENGTH),
  CNTR_ABORT_JS_CAL: command(0x65, ANY_LENGTH),
  CNTR_START_JS_CAL: command(0x66, ANY_LENGTH),
  CNTR_GET_VERSIONS: command(0x67, ANY_LENGTH),
  CNTR_DEV_STATE: command(0x68, ANY_LENGTH),
};

export const CDC2_ACK_TYPES = {
  /** Accepted. */
  CDC2_ACK: 0x76,
  /** Refused without a reason. */
  CDC2_NACK: 0xff,
  /** The request's CRC was wrong. */
  CDC2_NACK_PACKET_CRC: 0xb0,
  /** The device does not know the command. */
  CDC2_NACK_COMMAND: 0xb1,
  /** No transfer was begun. */
  CDC2_NACK_NO_TRANSFER: 0xb2,
  /** A chunk is too long, or does not follow the one before. */
  CDC2_NACK_ADDRESS: 0xb3,
  /** The file that arrived is not the one that was announced. */
  CDC2_NACK_FILE_CRC: 0xb4,
  CDC2_NACK_NO_FILE: 0xb5,
  CDC2_NACK_STORAGE_FULL: 0xb6,
} as const;

/** Product codes of the handheld controllers. */
export const PRODUCT = { KELDA_CONTROLLER: 0x02, MIBO2_CONTROLLER: 0x21, TORRA_CONTROLLER: 0x61 } as const;

/** What guards the two dangerous factory commands against a stray frame. */
export const FACTORY_ENABLE_GUARD = [0x45, 0x4e, 0x42, 0x4c] as const;
export const FACTORY_RESET_GUARD = [0x52, 0x53, 0x45, 0x54] as const;
export const FACTORY_POWER_OFF = [0x4f, 0x46] as const;
export const FACTORY_SPECIALS = {
  /** Acknowledges, leaves the bus and starts again, from new firmware if some was written. Files and settings stay. */
  RESTART: 0x01,
} as const;

/** Outcome of the last request. After a refusal the acknowledge code stands in its place. */
export const STATUS = {
  STATUS_GOOD: 0x76,
  STATUS_WACK: 0xfe,
  STATUS_FAIL: 0xff,
  STATUS_TIMEOUT: 0x1ff,
  STATUS_DISCONNECT: 0x2ff,
  STATUS_CONNECT_ERR: 0x3ff,
} as const;

/** Results of erasing a program. */
export const SUCCESS = 0;
export const ERROR_DELETE = 1;

/** Direction of a transfer: to the device, and from it. */
export const FILE_FUNCTIONS = { FILE_FUNC_SAVE: 1, FILE_FUNC_READ: 2 } as const;

/** Where on the device a transfer lands. */
export const FILE_TARGETS = {
  /** Memory. */
  FILE_TARGET_DDR: 0,
  /** The file system. */
  FILE_TARGET_QSPI: 1,
  /** The screen-capture buffer. */
  FILE_TARGET_CBUF: 2,
  FILE_TARGET_VBUF: 3,
  FILE_TARGET_DDRC: 4,
  FILE_TARGET_DDRE: 5,
  /** Application flash. */
  FILE_TARGET_FLASH: 6,
  FILE_TARGET_RADIO: 7,
  /** The three parts of a brain's firmware: its assets, the firmware it boots, and the golden one it falls back on. */
  FILE_TARGET_A1: 13,
  FILE_TARGET_B1: 14,
  FILE_TARGET_B2: 15,
} as const;

/** Volumes of the file system. */
export const VID = {
  USER: 1,
  /** The drone controller's Python VM. */
  FLENN_VM: 0x03,
  SYS: 0x0f,
  DEV1: 0x10,
  DEV2: 0x18,
  DEV3: 0x20,
  DEV4: 0x28,
  DEV5: 0x30,
  DEV6: 0x38,
  /** A brain's Python VM. */
  ORVANEVM: 0x40,
  SARVIK_SOUND: 0x50,
  SARVIK_IMAGE: 0x58,
  ORVANE: 0xf0,
  UNDEFINED: 0xf1,
} as const;

export const OPTIONS = {
  /** Ends a transfer and leaves everything as it is. */
  EXIT_NONE: 0,
  EXIT_RUN: 1,
  /** Ends a transfer and stops the running program. */
  EXIT_HALT: 3,
  FILE_OVERWRITE: 1,
  LOAD_STOP: 0x80,
  /** Erases every file with the base name. */
  ERASE_AL_BNAME: 0x80,
} as const;

/** A file's name field; its last byte is always 0. */
export const NAME_FIELD_SIZE = 24;
/** The type tag of a file that holds Python text; a brain hands such a program to its VM. */
export const PYTHON_FILE_TYPE = 'py';
export const PYTHON_VM_FILE = 'python_vm.bin';
/** The most that one exchange carries to a running program. */
export const USER_DATA_LIMIT = 224;

/** Load addresses that are accepted, both ends included: Kelda, Mibo 2 (B) and Torra (C). */
export const USER_FLASH_START = 0x0600_0000;
export const USER_FLASH_END = 0x07ff_ffff;
export const USER_FLASH_START_B = 0x1100_0000;
export const USER_FLASH_END_B = 0x111f_ffff;
export const USER_FLASH_START_C = 0x3200_0000;
export const USER_FLASH_END_C = 0x323f_ffff;
export const USER_FLASH_SYS_CODE_START = 0x0600_0000;
export const USER_FLASH_USR_CODE_START = 0x0640_0000;
/** The largest file that the file system takes; a larger one goes to memory, from where no program starts. */
export const USER_FLASH_MAX_FILE_SIZE = 0x20_0000;
/** The largest chunk of a transfer. */
export const USER_PROG_CHUNK_SIZE = 4096;

/** The screen in a brain's memory. */
export const SCREEN = {
  firstLayerAddress: 0x10_0000,
  layerDistance: 0x20_0000,
  lastLayer: 4,
  captureAddress: 0xe0_0000,
  /** The number of the layer that stands for the capture buffer. */
  captureLayer: -2,
  /** 272 rows of 512 points with four bytes each. */
  imageSize: 512 * 4 * 272,
} as const;

/** Byte 0 of the system flags. */
export const BOOT_SOURCE = { primary: 0, golden: 0x80, sdCard: 0xff } as const;
/** Bits of byte 1 of the system flags. */
export const LOADER_FLAGS = { rom: 0x01, ram: 0x02, updateMode: 0x04 } as const;
/** The flash programming has failed. */
export const FLASH_FAILED_PERCENT = 255;

/** A handheld controller's link to its brain. */
export const CONTROLLER_LINK = { unknown: 0, tethered: 1, radio: 2, noBrain: 4 } as const;

/** Commands to a handheld controller that are no frames: the prefix and one byte. It hears them in every mode. */
export const RAW_COMMAND_PREFIX = [0xaa, 0xcc, 0xc9, 0x17] as const;
export const RAW_COMMANDS = {
  radioBootloaderEntry: command(0x01, 5),
  radioBootloaderExit: command(0x02, 5),
  enterDFU: command(0x03, 0),
  atmelStatus: command(0x04, 10),
};
/** Status of a handheld controller that holds its radio in the radio's bootloader. */
export const RADIO_IN_BOOTLOADER = 0x20;

/** The first-generation Mibo brain's memory map. */
export const MIBO1 = {
  USER_PROG_1: 1,
  USER_PROG_2: 2,
  USER_PROG_4: 4,
  USER_FLASH_START: 0x2_0000,
  USER_FLASH_END: 0x4_0000,
  /** Slot 2 has this address while the run-time of the older Scriptor takes up the user flash. */
  USER_FLASH_SCRIPTOR: 0x2_0400,
  /** Room of one of the four slots. */
  SLOT_SIZE: 0x8000,
  /** The unit of erasing. */
  BLOCK_SIZE: 1024,
  /** Bytes of one write. */
  CHUNK_SIZE: 128,
} as const;

/** The AI camera's settings packets. */
export const OPTRIX = {
  /** Byte 0: sensor settings, or a colour or code. */
  OPTRIX_SETTINGS_CMD: 0x01,
  OPTRIX_DETECT_SETTINGS_CMD: 0x02,
  /** Byte 1 of sensor settings: a command to the sensor, or the switches. */
  OPTRIX_CMD_FLAG_SENSOR: 0x01,
  OPTRIX_CMD_FLAG_ENABLE: 0x02,
  /** A set bit switches off: tags, colours, trained objects, the overlay on the video. */
  OPTRIX_DISABLE_BIT_TAGS: 0x01,
  OPTRIX_DISABLE_BIT_COLDET: 0x02,
  OPTRIX_DISABLE_BIT_OBJDET: 0x04,
  OPTRIX_DISABLE_BIT_USBOVL: 0x08,
} as const;
/** Byte 10 of the system-version reply of the camera that is made for Mibo. */
export const MIBO_CAMERA_MARK = 0x83;
