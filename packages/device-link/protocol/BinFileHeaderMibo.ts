import { asBytes, type Bytes, convertBufferToHexString, hex2, hex8, readLatinText, viewOf } from './bytes';
import { MIBO1 } from './values';

/** What can be plugged into a first-generation brain. Those with BL are devices in their ROM or RAM bootloader. */
export enum MiboDeviceID {
  MIBO_EMPTY = 0,
  MIBO_OLD_MOT = 1,
  MIBO_MOTOR = 2,
  MIBO_LED = 3,
  MIBO_RGB = 4,
  MIBO_BUMPER = 5,
  MIBO_GYRO = 6,
  MIBO_SONAR = 7,
  MIBO_SMARTRADIO = 8,
  MIBO_CONTROLLER = 9,
  MIBO_BRAIN = 10,
  MIBO_VISION = 11,
  RADIO_2_4 = 13,
  RADIO_900 = 18,
  BL_MOTOR_ROM = 161,
  BL_MOTOR_RAM = 162,
  BL_SONAR_ROM = 163,
  BL_SONAR_RAM = 164,
  BL_GYRO_ROM = 165,
  BL_GYRO_RAM = 166,
  BL_LED_ROM = 167,
  BL_LED_RAM = 168,
  BL_RGB_ROM = 169,
  BL_RGB_RAM = 170,
  MIBO_DONTCARE = 255,
}

/** Name, offset, width and the label of the debug text. */
const fields = [
  ['nStackTop', 0, 4, 'Stack top:'],
  ['_c_orvaneinit', 4, 4, 'C Init function address:'],
  ['nUserAddress', 8, 4, 'User program base address:'],
  ['__TI_CINIT_Limit', 12, 4, 'User program end address'],
  ['ProgramNameOffset', 16, 4, 'User program name offset'],
  ['nUserVersion', 20, 1, 'User version:'],
  ['nTYPE', 21, 1, 'Program type:'],
  ['nSLOT', 22, 1, 'Program Slot:'],
  ['nMODE', 23, 1, 'Program mode:'],
  ['userInitialize', 24, 4, 'Program Init address:'],
  ['userTask', 28, 4, 'Program Task address:'],
  ['main', 32, 4, 'Program Main address:'],
  ['userIdle', 36, 4, 'Program Idle address:'],
  ['nDIGITAL_MASK', 40, 4, 'Digital mask:'],
  ['nAPIVersion', 44, 4, 'API version:'],
  ['pDEviceArrayPointer', 48, 4, 'Device array ptr:'],
] as const;

const sensorTypesOffset = 52;
const headerSize = 64;
const nameLimit = 16;
const dummyNameOffset = 128;
/** "ABC" and its zero. */
const dummyName = 0x00434241;

/** The first 64 bytes of a first-generation Mibo program. Its addresses are those of the brain's flash. */
export class BinFileHeaderMibo {
  nStackTop = 0;
  _c_orvaneinit = 0;
  nUserAddress = 0;
  __TI_CINIT_Limit = 0;
  ProgramNameOffset = 0;
  nUserVersion = 0;
  nTYPE = 0;
  nSLOT = 0;
  nMODE = 0;
  userInitialize = 0;
  userTask = 0;
  main = 0;
  userIdle = 0;
  nDIGITAL_MASK = 0;
  nAPIVersion = 0;
  pDEviceArrayPointer = 0;
  nSensorTypes = new Uint8Array(headerSize - sensorTypesOffset);
  ProgramName = '';
  /** True is little-endian. */
  endianess = true;

  /** An image that is too short for a header reads as zeros, which `validate` refuses. */
  readHeader(image: Bytes): void {
    const given = asBytes(image);
    const bytes = given.length < headerSize ? new Uint8Array(headerSize) : given;
    const view = viewOf(bytes);
    for (const [name, at, width] of fields) {
      this[name] = width === 4 ? view.getUint32(at, this.endianess) : view.getUint8(at);
    }
    this.nSensorTypes = bytes.slice(sensorTypesOffset, headerSize);
    const nameAt = this.ProgramNameOffset - this.nUserAddress;
    this.ProgramName = nameAt < 0 ? '' : readLatinText(bytes.subarray(nameAt, nameAt + nameLimit));
  }

  /** Needs 132 bytes: the name "ABC" is written where a dummy header points. */
  writeHeader(image: Bytes): void {
    const bytes = asBytes(image);
    const view = viewOf(bytes);
    for (const [name, at, width] of fields) {
      if (width === 4) view.setUint32(at, this[name], this.endianess);
      else view.setUint8(at, this[name]);
    }
    bytes.set(this.nSensorTypes, sensorTypesOffset);
    view.setUint32(dummyNameOffset, dummyName, this.endianess);
  }

  createDummy(slot: number, address: number): void {
    this.nStackTop = 0x20008000;
    this._c_orvaneinit = this.nUserAddress = this.pDEviceArrayPointer = address;
    this.__TI_CINIT_Limit = address + 1024;
    this.ProgramNameOffset = address + dummyNameOffset;
    this.nUserVersion = this.nAPIVersion = 1;
    this.nTYPE = this.nDIGITAL_MASK = 0;
    this.nSLOT = slot;
    this.nMODE = 0x07;
    this.userInitialize = this.userTask = this.main = this.userIdle = address + 256;
    this.nSensorTypes.fill(MiboDeviceID.MIBO_DONTCARE);
    this.ProgramName = 'Dummy';
  }

  validate(): boolean {
    return (
      this.nSLOT >= MIBO1.USER_PROG_1 &&
      this.nSLOT <= MIBO1.USER_PROG_4 &&
      this.nUserAddress >= MIBO1.USER_FLASH_START &&
      this.__TI_CINIT_Limit < MIBO1.USER_FLASH_END
    );
  }

  debugString(): string {
    const line = (label: string, value: string) => `${label.padEnd(27)}${value}\n`;
    return [
      line('Program:', this.ProgramName),
      ...fields.map(([name, , width, label]) => line(label, `0x${(width === 4 ? hex8 : hex2)(this[name])}`)),
      line('Device Array:', `[ ${convertBufferToHexString(this.nSensorTypes)}]`),
    ].join('');
  }
}
