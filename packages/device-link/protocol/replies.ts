/** Turns replies into records. A reply that is damaged, short or of another command gives a record's defaults. */
import { OrvaneVersion } from '@pelmora/device-vocabulary';
import { asBytes, type Bytes, readText, viewOf } from './bytes';
import { bodyStart, isExtendedReply, isWholeReply } from './frames';
import { CDC2_ACK_TYPES, type Command, ECMDS, ECMDS_CTRL, TYPES } from './values';

const { CDC2_ACK, CDC2_NACK } = CDC2_ACK_TYPES;

type Reply = Bytes | undefined;

/** What stands between a reply's command id and its CRC. A field that lies beyond the end reads 0. */
export class Payload {
  constructor(readonly bytes: Uint8Array = new Uint8Array()) {}
  get ack(): number {
    return this.bytes[0] ?? CDC2_NACK;
  }
  u8(at: number): number {
    return this.bytes[at] ?? 0;
  }
  u16(at: number): number {
    return this.u8(at) | (this.u8(at + 1) << 8);
  }
  u32(at: number): number {
    return this.u16(at) + this.u16(at + 2) * 0x10000;
  }
  version(at: number): OrvaneVersion {
    return new OrvaneVersion(this.u8(at), this.u8(at + 1), this.u8(at + 2), this.u8(at + 3));
  }
}

/** Empty unless the reply is valid and answers that command. */
function payloadOf(reply: Reply, { cmd }: Command, type = TYPES.USER_CDC): Payload {
  const bytes = asBytes(reply ?? new Uint8Array());
  const start = bodyStart(bytes);
  const fits = isExtendedReply(bytes, type.cmd) && bytes[start] === cmd;
  return new Payload(fits ? bytes.subarray(start + 1, -2) : undefined);
}

/** Empty unless the command was also accepted. */
export function acceptedPayload(reply: Reply, command: Command): Payload {
  const payload = payloadOf(reply, command);
  return payload.ack === CDC2_ACK ? payload : new Payload();
}

/** The data of a simple reply; nothing when its header and length disagree. */
export function simpleData(reply: Reply): Uint8Array | undefined {
  const bytes = reply && asBytes(reply);
  return bytes && isWholeReply(bytes) ? bytes.subarray(bodyStart(bytes)) : undefined;
}

export type VersionNumbers = [major: number, minor: number, build: number, beta: number];

/** The hardware version stands between build and beta, and is left out. */
export function readSystemVersion(reply: Reply): VersionNumbers | undefined {
  const data = simpleData(reply);
  return data && data.length >= 5 ? [data[0]!, data[1]!, data[2]!, data[4]!] : undefined;
}

export function decodeFileInitReply(reply: Reply) {
  const payload = payloadOf(reply, ECMDS.FILE_INIT);
  return { ack: payload.ack, packetSize: payload.u16(1), fileSize: payload.u32(3), crc32: payload.u32(7) };
}

export const decodeFileWriteReply = (reply: Reply) => ({ ack: payloadOf(reply, ECMDS.FILE_WRITE).ack });
export const decodeFileExitReply = (reply: Reply) => ({ ack: payloadOf(reply, ECMDS.FILE_EXIT).ack });

export function decodeFileGetDirectoryReply(reply: Reply) {
  const payload = payloadOf(reply, ECMDS.FILE_DIR);
  return { ack: payload.ack, count: payload.u16(1) };
}

export function decodeFileGetUserStatusReply(reply: Reply) {
  const { ack, bytes } = payloadOf(reply, ECMDS.FILE_USER_STAT);
  return { ack, slot: bytes[1] ?? -1, requestedSlot: bytes[2] ?? -1 };
}

/** A good reply has the address in place of an acknowledge code; one without any data is a refusal. */
export function decodeFileReadReply(reply: Reply): {
  ack: number;
  length: number;
  addr: number;
  data?: Uint8Array;
} {
  const payload = payloadOf(reply, ECMDS.FILE_READ);
  if (payload.bytes.length <= 4) {
    return { ack: payload.ack === CDC2_ACK ? CDC2_NACK : payload.ack, length: 0, addr: 0 };
  }
  const data = payload.bytes.slice(4);
  return { ack: CDC2_ACK, length: data.length, addr: payload.u32(0), data };
}

export interface DirectoryEntry {
  ack: number;
  index: number;
  size: number;
  loadAddr: number;
  crc32: number;
  type: string;
  /** Seconds since 1970. */
  timestamp: number;
  version: number;
  name: string;
}

export function decodeFileGetDirectoryEntryReply(reply: Reply): DirectoryEntry | undefined {
  const payload = [ECMDS.FILE_DIR_ENTRY, ECMDS.FILE_GET_INFO]
    .map((command) => payloadOf(reply, command))
    .find(({ bytes }) => bytes.length > 0);
  return (
    payload && {
      ack: payload.ack,
      index: payload.u8(1),
      loadAddr: payload.u32(2),
      size: payload.u32(6),
      crc32: payload.u32(10),
      timestamp: payload.u32(14),
      version: payload.u32(18),
      type: readText(payload.bytes.subarray(22, 26)),
      name: readText(payload.bytes.subarray(26)),
    }
  );
}

export type FileMetadata = Omit<DirectoryEntry, 'index' | 'name'> & { linkvid: number; linkname: string };

export function decodeFileGetMetadataReply(reply: Reply): FileMetadata | undefined {
  const entry = decodeFileGetDirectoryEntryReply(reply);
  if (!entry) return undefined;
  const { index, name, ...rest } = entry;
  return { ...rest, linkvid: index, linkname: name };
}

/** A `status` of 0 says that the flash is programmed, so a reply that is too short to tell is a refusal. */
export function decodeFactoryStatusReply(reply: Reply) {
  const payload = payloadOf(reply, ECMDS.FACTORY_STATUS);
  const isCut = payload.ack === CDC2_ACK && payload.bytes.length < 3;
  return { ack: isCut ? CDC2_NACK : payload.ack, status: payload.u8(1), percent: payload.u8(2) };
}

export function decodeLogStatusReply(reply: Reply) {
  const payload = acceptedPayload(reply, ECMDS.LOG_STATUS);
  return { ack: payload.ack, count: payload.u32(2) };
}

export function decodeLogReadReply(reply: Reply) {
  const payload = acceptedPayload(reply, ECMDS.LOG_READ);
  const [entrySize, count] = [payload.u8(1), payload.u16(6)];
  const held = entrySize > 0 ? Math.floor((payload.bytes.length - 8) / entrySize) : 0;
  const entries = Array.from({ length: Math.min(count, held) }, (_, index) => {
    const at = 8 + index * entrySize;
    const [code, type, desc, spare] = [0, 1, 2, 3].map((field) => payload.u8(at + field));
    return { code, type, desc, spare, time: payload.u32(at + 4) };
  });
  return { ack: payload.ack, offset: payload.u32(2), count, entries };
}

export function decodeUserDataReply(reply: Reply): { ack: number; channel: number; data?: Uint8Array } {
  const payload = acceptedPayload(reply, ECMDS.USER_READ);
  const data = payload.bytes.length > 2 ? payload.bytes.slice(2) : undefined;
  return { ack: payload.ack, channel: payload.u8(1), data };
}

export function decodeRadioStatusReply(reply: Reply) {
  const payload = acceptedPayload(reply, ECMDS.RADIO_STATUS);
  return {
    ack: payload.ack,
    /** One of `CONTROLLER_LINK`. */
    device: payload.u8(1),
    quality: payload.u16(2),
    strength: (payload.u16(4) << 16) >> 16,
    channel: payload.u8(6),
    timeslot: payload.u8(7),
  };
}

export function decodeUserProgCtrlReply(reply: Reply): Uint8Array | undefined {
  const { bytes } = acceptedPayload(reply, ECMDS.SYS_USER_PROG);
  return bytes.length > 0 ? bytes.slice() : undefined;
}

export function decodeSysKVRead(reply: Reply): string | undefined {
  const { bytes } = acceptedPayload(reply, ECMDS.SYS_KV_LOAD);
  return bytes.length > 0 ? readText(bytes.subarray(1)) : undefined;
}

/** Two bytes of flags, the battery in percent, and the running program. */
export function readSystemFlags(reply: Reply) {
  const payload = acceptedPayload(reply, ECMDS.SYS_FLAGS);
  if (payload.bytes.length < 5) return undefined;
  return { flags: payload.bytes.slice(1, 3), battery: payload.u8(3), currentProgram: payload.u8(4) };
}

/** The versions of the running firmware, of both processors and of the golden firmware; then the serial number. */
export function readSystemStatus(reply: Reply) {
  const payload = acceptedPayload(reply, ECMDS.SYS_STATUS);
  if (payload.bytes.length < 21) return undefined;
  return {
    system: payload.version(1),
    cpu0: payload.version(5),
    cpu1: payload.version(9),
    golden: payload.version(13),
    uniqueId: payload.u32(17),
  };
}

/** The main processor's version, then the radio's. This reply has no acknowledge code. */
export function decodeControllerVersionsReply(reply: Reply): OrvaneVersion[] {
  const payload = payloadOf(reply, ECMDS_CTRL.CNTR_GET_VERSIONS, TYPES.CTRL_CDC);
  return payload.bytes.length >= 8 ? [payload.version(0), payload.version(4)] : [];
}

/** Five big-endian addresses; nothing when the reply is too short to hold them. */
export function readSlotAddresses(reply: Bytes): number[] | undefined {
  const bytes = asBytes(reply);
  return bytes.length < 24 ? undefined : [4, 8, 12, 16, 20].map((at) => viewOf(bytes).getUint32(at));
}
