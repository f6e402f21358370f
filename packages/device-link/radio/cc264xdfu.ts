import { waitms } from '@pelmora/basics';
import type { RawWrite } from '../link/OrvaneSerialPort';
import { getLog } from '../log';
import { hex8, viewOf } from '../protocol/bytes';
import { crc32 } from '../protocol/OrvaneCRC';
import { BootloaderLink } from './BootloaderLink';
import {
  CC2640,
  CC2642,
  cc2640_errors,
  cc2640_status,
  DATA_LIMIT,
  FLASH_SIZE_REGISTER,
  programAreaSize,
} from './values';

const log = getLog('cc264xdfu');
const { COMMS_ERROR, ACK_ERROR, FLASH_ADDRESS_ERROR, FLASH_ERASE_ERROR, FLASH_CHECKSUM_ERROR } =
  cc2640_errors;

/** Throws the code for any failure of the work. */
async function failingWith<T>(
  code: cc2640_errors,
  work: () => Promise<T>,
  note = cc2640_errors[code],
): Promise<T> {
  try {
    return await work();
  } catch (error) {
    log.debug(note, error);
    throw code;
  }
}

/** One update of a handheld controller's radio. Its steps fail with a bare code of `cc2640_errors`. */
export class cc264xdfu extends BootloaderLink {
  readonly downloadAddress = 0;
  /** The sector being erased. */
  currentAddress = 0;
  radioCrc?: number;
  calculatedCrc?: number;
  private chip = CC2640;

  /** The sizes follow what the chip says of itself, not the `chipId` given here. */
  constructor(
    writeData: RawWrite,
    public downloadFirmwareData: Uint8Array = new Uint8Array(),
    public chipId?: number,
    private readonly options: { padsImage?: boolean } = {},
  ) {
    super(writeData);
  }

  get flashPageSize(): number {
    return this.chip.sectorSize;
  }
  get flashProgramPageCount(): number {
    return this.chip.programSectors;
  }
  get downloadSize(): number {
    return programAreaSize(this.chip);
  }
  private get responseWord(): number {
    return viewOf(this.replyData).getUint32(2);
  }

  async radioUpdate(image: Uint8Array, progress?: (fraction: number) => void): Promise<void> {
    await this.radioBootloaderSendhello();
    await waitms(100);
    await this.radioBootloaderGetChipId();
    await this.radioBootloaderGetChipMemorySizes();
    // A short image could never pass the check at the end, and by then the working firmware would be gone.
    if (image.length < this.downloadSize && !this.options.padsImage) throw FLASH_CHECKSUM_ERROR;
    this.downloadFirmwareData = new Uint8Array(this.downloadSize).fill(0xff);
    this.downloadFirmwareData.set(image.subarray(0, this.downloadSize));
    await this.radioBootloaderEraseFlash();
    await this.radioBootloaderWriteFlash(progress);
    if (!(await this.radioBootloaderGetChecksum())) throw FLASH_CHECKSUM_ERROR;
  }

  async radioBootloaderSendhello(): Promise<0> {
    await failingWith(COMMS_ERROR, () => this.radioBootloadSendHello());
    return 0;
  }

  async radioBootloaderGetChipId(): Promise<number> {
    await failingWith(COMMS_ERROR, () => this.radioSendBootloaderGetChipId());
    this.chipId = this.responseWord >>> 28;
    log.debug('chip id', this.chipId, hex8(this.responseWord));
    this.chip = this.chipId === CC2642.id ? CC2642 : CC2640;
    return this.chipId;
  }

  /** On a chip with less flash the program area would take in the chip's configuration. */
  async radioBootloaderGetChipMemorySizes(): Promise<void> {
    await failingWith(COMMS_ERROR, () => this.radioSendBootloaderReadMemory32(FLASH_SIZE_REGISTER, 1));
    // Memory is sent as it lies, low byte first.
    if (this.replyData[2]! <= this.flashProgramPageCount) throw FLASH_ADDRESS_ERROR;
  }

  /** Whether the command before, which the bootloader has acknowledged, also succeeded. */
  private async succeeded(): Promise<boolean> {
    if (!this.bAckReceived) throw ACK_ERROR;
    await this.radioSendBootloaderGetStatus();
    return this.replyData[2] === cc2640_status.kBootStatusSuccess;
  }

  /** Nothing when the sector was not erased; the checksum at the end tells whether that mattered. */
  async radioBootloaderEraseBlock(): Promise<number | undefined> {
    const address = this.currentAddress;
    if (address >= this.downloadSize) throw FLASH_ADDRESS_ERROR;
    log.debug('erase', hex8(address));
    return failingWith(COMMS_ERROR, async () => {
      await this.radioSendBootloaderEraseBlock(address);
      return (await this.succeeded()) ? address : undefined;
    });
  }

  radioBootloaderEraseFlash(): Promise<void> {
    log.debug('flash erase');
    const eraseAll = async () => {
      for (
        this.currentAddress = 0;
        this.currentAddress < this.downloadSize;
        this.currentAddress += this.flashPageSize
      ) {
        await this.radioBootloaderEraseBlock();
      }
    };
    return failingWith(FLASH_ERASE_ERROR, eraseAll, 'flash erase error');
  }

  /** The status is asked once for each sector: after each packet it would double the time. */
  radioBootloaderWriteFlash(progress?: (fraction: number) => void): Promise<void> {
    const checkStatus = async () => {
      if (!(await this.succeeded())) throw new Error(`status ${this.replyData[2]}`);
    };
    return failingWith(COMMS_ERROR, async () => {
      for (let start = 0; start < this.downloadSize; start += this.flashPageSize) {
        const sector = this.downloadFirmwareData.subarray(start, start + this.flashPageSize);
        await this.radioSendBootloaderDownload(this.downloadAddress + start, sector.length);
        await checkStatus();
        for (let at = 0; at < sector.length; at += DATA_LIMIT) {
          await this.radioSendBootloaderWriteData(sector.subarray(at, at + DATA_LIMIT));
          if (!this.bAckReceived) throw ACK_ERROR;
        }
        await checkStatus();
        progress?.((start + sector.length) / this.downloadSize);
      }
    });
  }

  async radioBootloaderGetChecksum(): Promise<boolean> {
    await failingWith(COMMS_ERROR, () =>
      this.radioSendBootloaderGetChecksum(this.downloadAddress, this.downloadSize),
    );
    this.radioCrc = this.responseWord;
    this.calculatedCrc = this.radioCrc32Gen(this.downloadFirmwareData, this.downloadSize);
    log.debug('Radio CRC', hex8(this.radioCrc));
    log.debug('Cal   CRC', hex8(this.calculatedCrc));
    return this.radioCrc === this.calculatedCrc;
  }

  radioCrc32Gen(bytes: Uint8Array, length: number): number {
    return crc32(bytes.subarray(0, length));
  }
}
