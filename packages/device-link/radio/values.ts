/** The ROM serial bootloader of the CC26xx radio chips, as their maker publishes it. */

export enum cc2640_cmds {
  kBootCmdPing = 0x20,
  kBootCmdDownload = 0x21,
  kBootCmdStatus = 0x23,
  kBootCmdSendData = 0x24,
  kBootCmdSectorErase = 0x26,
  kBootCmdCrc32 = 0x27,
  kBootCmdGetChipId = 0x28,
  kBootCmdMemoryRead = 0x2a,
}

export enum cc2640_access {
  kBootReadAccess8b = 0,
  kBootReadAccess32b = 1,
}

export enum cc2640_status {
  kBootStatusSuccess = 0x40,
  kBootStatusUnknownCommand = 0x41,
  kBootStatusInvalidCommand = 0x42,
  kBootStatusInvalidAddress = 0x43,
  kBootStatusFlashFail = 0x44,
}

/** Our own numbers: an update fails with one of them, and people quote it to support. */
export enum cc2640_errors {
  COMMS_ERROR = 1,
  RESPONSE_ERROR = 2,
  ACK_ERROR = 3,
  FLASH_ADDRESS_ERROR = 4,
  FLASH_ERASE_ERROR = 5,
  FLASH_CHECKSUM_ERROR = 6,
}

/** The bootloader learns the baud rate from these. */
export const HELLO = [0x55, 0x55] as const;
/** Each follows a zero byte. */
export const ACK = 0xcc;
export const NAK = 0x33;
/** A packet has at most 255 bytes, of which size, checksum and command take three. */
export const DATA_LIMIT = 252;
/** The register whose low byte is the number of flash sectors. */
export const FLASH_SIZE_REGISTER = 0x4003002c;

/** The program area is all flash but the last sector, which holds the chip's configuration. */
export interface RadioChip {
  /** The top four bits of its id. */
  id: number;
  sectorSize: number;
  programSectors: number;
}
export const CC2640: RadioChip = { id: 0x2, sectorSize: 4096, programSectors: 31 };
export const CC2642: RadioChip = { id: 0x3, sectorSize: 8192, programSectors: 43 };

export const programAreaSize = ({ sectorSize, programSectors }: RadioChip): number =>
  sectorSize * programSectors;
