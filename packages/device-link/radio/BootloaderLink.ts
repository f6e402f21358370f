import type { RawWrite } from '../link/OrvaneSerialPort';
import { getLog } from '../log';
import { join, u32 } from '../protocol/bytes';
import { ACK, cc2640_access, cc2640_cmds, HELLO, NAK } from './values';

const log = getLog('cc264xdfu');

const replyLimit = 1000;
const responseCapacity = 130;

const checksumOf = (bytes: Uint8Array) => bytes.reduce((sum, byte) => sum + byte, 0) & 0xff;
const bigEndian = (value: number) => u32(value).reverse();

enum Awaiting {
  zero = 0,
  acknowledgement = 1,
  size = 2,
  response = 3,
}

/** Single commands to the radio's bootloader, one at a time. Each ends with its answer, or fails after a second. */
export class BootloaderLink {
  commsState = Awaiting.zero;
  /** The last response: its size, its checksum, then its data. */
  readonly replyData = new Uint8Array(responseCapacity);
  replyBytes = 0;
  bAckReceived = false;
  bNakReceived = false;
  /** The command under way expects a response. */
  bResponse = false;
  bResponseReceived = false;
  private onAnswered?: () => void;

  constructor(readonly writeData: RawWrite) {}

  radioBootloadSendHello() {
    this.radioBootloadClearCommand();
    return this.sendCommand(Uint8Array.from(HELLO));
  }
  radioSendBootloaderPing() {
    return this.radioSendBootloadCommand(cc2640_cmds.kBootCmdPing);
  }
  radioSendBootloaderGetStatus() {
    return this.radioSendBootloadCommand(cc2640_cmds.kBootCmdStatus, [], true);
  }
  radioSendBootloaderGetChipId() {
    return this.radioSendBootloadCommand(cc2640_cmds.kBootCmdGetChipId, [], true);
  }
  /** The last field says how often each byte is read again. */
  radioSendBootloaderGetChecksum(address: number, length: number) {
    return this.radioSendBootloadCommand(
      cc2640_cmds.kBootCmdCrc32,
      [address, length, 0].flatMap(bigEndian),
      true,
    );
  }
  radioSendBootloaderReadMemory32(address: number, words: number) {
    const fields = [...bigEndian(address), cc2640_access.kBootReadAccess32b, words];
    return this.radioSendBootloadCommand(cc2640_cmds.kBootCmdMemoryRead, fields, true);
  }
  radioSendBootloaderEraseBlock(address: number) {
    return this.radioSendBootloadCommand(cc2640_cmds.kBootCmdSectorErase, bigEndian(address));
  }
  radioSendBootloaderDownload(address: number, length: number) {
    return this.radioSendBootloadCommand(cc2640_cmds.kBootCmdDownload, [address, length].flatMap(bigEndian));
  }
  radioSendBootloaderWriteData(data: Uint8Array, length = data.length) {
    return this.radioSendBootloadCommand(cc2640_cmds.kBootCmdSendData, data.subarray(0, length));
  }

  radioBootloadClearCommand(): void {
    this.commsState = Awaiting.zero;
    this.bAckReceived = this.bNakReceived = this.bResponse = this.bResponseReceived = false;
  }

  radioSendBootloadCommand(command: cc2640_cmds, fields: ArrayLike<number> = [], hasResponse = false) {
    this.radioBootloadClearCommand();
    this.bResponse = hasResponse;
    const body = join([command], fields);
    return this.sendCommand(join([body.length + 2, checksumOf(body)], body));
  }

  /** A refusal is an answer too: the caller looks at the flags. */
  async sendCommand(bytes: Uint8Array, timeout = true): Promise<void> {
    let timer: ReturnType<typeof setTimeout> | undefined;
    try {
      await new Promise<void>((resolve, reject) => {
        this.onAnswered = resolve;
        if (timeout) timer = setTimeout(() => reject(new Error('timeout')), replyLimit);
        this.writeData(bytes, this.receiveData);
      });
    } finally {
      clearTimeout(timer);
      this.onAnswered = undefined;
    }
  }

  readonly receiveData = (chunk?: Uint8Array): void => {
    for (const byte of chunk ?? []) this.radioBootloaderCommsReply(byte);
  };

  radioBootloaderCommsReply(byte: number): void {
    this.commsState = this.stateAfter(byte);
    if (this.bResponse ? this.bResponseReceived : this.bAckReceived || this.bNakReceived) this.onAnswered?.();
  }

  private stateAfter(byte: number): Awaiting {
    switch (this.commsState) {
      case Awaiting.zero:
        return byte === 0 ? Awaiting.acknowledgement : Awaiting.zero;
      case Awaiting.acknowledgement:
        if (byte !== ACK && byte !== NAK) return Awaiting.acknowledgement;
        this.bAckReceived = byte === ACK;
        this.bNakReceived = byte === NAK;
        return this.bAckReceived && this.bResponse ? Awaiting.size : Awaiting.zero;
      case Awaiting.size:
        if (byte === 0) return Awaiting.size;
        this.replyData[0] = byte;
        this.replyBytes = 1;
        return byte < responseCapacity ? Awaiting.response : Awaiting.zero;
      case Awaiting.response:
        return this.storeResponseByte(byte);
    }
  }

  private storeResponseByte(byte: number): Awaiting {
    const size = this.replyData[0]!;
    if (this.replyBytes >= size) return Awaiting.zero;
    this.replyData[this.replyBytes++] = byte;
    if (this.replyBytes < size) return Awaiting.response;
    this.bResponseReceived = checksumOf(this.replyData.subarray(2, size)) === this.replyData[1];
    this.writeData(Uint8Array.of(0, this.bResponseReceived ? ACK : NAK), this.receiveData);
    if (this.bResponseReceived) return Awaiting.zero;
    log.debug('damaged response; waiting for it once more');
    return Awaiting.size;
  }
}
