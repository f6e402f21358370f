import { Mutex } from 'async-mutex';
import { join } from '../protocol/bytes';
import {
  beginsWith,
  bodyStart,
  frameSize,
  isAcknowledged,
  isExtendedReply,
  isExtendedType,
  type OrvaneCDCMessage,
} from '../protocol/frames';
import { OrvaneCDC } from '../protocol/OrvaneCDC';
import { REPLY_HEADER, REQUEST_HEADER, STATUS, TYPES } from '../protocol/values';

export interface RequestOptions {
  /** Milliseconds to wait for the reply, from the moment when the request is out. */
  timeout?: number;
  /** Goes out even to a device that has not been answering. For Stop. */
  always?: boolean;
}

export interface Exchange {
  status: number;
  reply?: Uint8Array;
}

const defaultTimeout = 1000;
/** Milliseconds for each byte of a request: a link that takes longer does not move any more. */
const slowestByte = 5;
/** So many unanswered requests are remembered; a device that missed more is not going to answer the first. */
const owedLimit = 16;

/** What the replies to a request have in common. Frames carry no number that would tie a reply to its request. */
function kindOf({ data }: OrvaneCDCMessage): string {
  if (!beginsWith(data, REQUEST_HEADER)) return 'raw';
  if (isExtendedType(data[4])) return `${data[4]}.${data[5]}`;
  return isAcknowledged(data[4]) ? 'acknowledged' : `${data[4]}`;
}

/** The reply to a request among what has arrived. Text, noise and damaged or foreign frames are passed over. */
function findReply(received: Uint8Array, { data, replyLength }: OrvaneCDCMessage): Uint8Array | undefined {
  if (!beginsWith(data, REQUEST_HEADER)) {
    return received.length >= replyLength ? received.slice(0, replyLength) : undefined;
  }
  const type = data[4]!;
  for (let at = received.indexOf(REPLY_HEADER[0]); at >= 0; at = received.indexOf(REPLY_HEADER[0], at + 1)) {
    const rest = received.subarray(at);
    const hasType = rest[2] === type || (rest[2] === TYPES.ACK.cmd && isAcknowledged(type));
    if (!beginsWith(rest, REPLY_HEADER) || !hasType) continue;
    if (isExtendedType(type) && rest[bodyStart(rest)] !== data[5]) continue;
    if (rest.length < frameSize(rest)) continue;
    const frame = rest.slice(0, frameSize(rest));
    if (!isExtendedType(type) || isExtendedReply(frame, type)) return frame;
  }
  return undefined;
}

/**
 * Requests and their replies on one link: one at a time, first come, first served. Its owner hands it what arrives,
 * and tells it when the link is gone.
 */
export class RequestChannel {
  private readonly lock = new Mutex();
  private readonly probe = new OrvaneCDC().query1();
  private waiting?: { hear(bytes: Uint8Array): void; end(outcome: Exchange): void };
  /** Kinds of the requests that ran out of time, oldest first. Their replies may still come. */
  private owed: string[] = [];
  private linksLost = 0;
  /** Probes in a row that ran out of time, with nothing heard since. A device may not know other requests. */
  missedProbes = 0;

  constructor(private readonly write: (bytes: Uint8Array) => Promise<unknown>) {}

  /** Fails only when the bytes could not be written. */
  send(message: OrvaneCDCMessage, { timeout, always }: RequestOptions = {}): Promise<Exchange> {
    const link = this.linksLost;
    const exchange = (next: OrvaneCDCMessage) =>
      link === this.linksLost
        ? this.exchange(next, timeout || defaultTimeout)
        : Promise.resolve({ status: STATUS.STATUS_DISCONNECT });

    return this.lock.runExclusive(async () => {
      const kind = kindOf(message);
      // A device answers in order: once it has answered a probe, nothing older is on its way.
      while (!always && message.replyLength > 0 && this.couldBeMistaken(kind)) {
        const probed = await exchange(this.probe);
        if (probed.status === STATUS.STATUS_GOOD) continue;
        // A handheld controller that serves its radio's bootloader hears raw commands only.
        if (kind === 'raw') break;
        return probed;
      }
      return exchange(message);
    });
  }

  /** Keeps every request off the link while somebody speaks another protocol on it. */
  lend<T>(work: () => Promise<T>): Promise<T> {
    return this.lock.runExclusive(work);
  }

  receive(bytes?: Uint8Array): void {
    if (!bytes?.length) return;
    this.missedProbes = 0;
    this.waiting?.hear(bytes);
  }

  /** Ends the request under way and those in line: they were meant for the device that is gone. */
  linkLost(): void {
    this.linksLost++;
    this.owed = [];
    this.missedProbes = 0;
    this.waiting?.end({ status: STATUS.STATUS_DISCONNECT });
  }

  private couldBeMistaken(kind: string): boolean {
    const probeKind = kindOf(this.probe);
    return this.owed.some((owed) => owed !== probeKind && (owed === kind || kind === 'raw'));
  }

  /**
   * Ends with the reply, the time limit, the loss of the link or a failed write. Over Bluetooth a piece of a program can be
   * on its way for longer than its answer may take.
   */
  private async exchange(message: OrvaneCDCMessage, timeout: number): Promise<Exchange> {
    if (message.replyLength === 0) {
      await this.write(message.data);
      return { status: STATUS.STATUS_GOOD };
    }
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isOver = false;
    try {
      const outcome = await new Promise<Exchange>((end, fail) => {
        const giveUpAfter = (ms: number) => {
          clearTimeout(timer);
          timer = setTimeout(() => end({ status: STATUS.STATUS_TIMEOUT }), ms);
        };
        let received = new Uint8Array();
        const hear = (bytes: Uint8Array) => {
          received = join(received, bytes);
          const reply = findReply(received, message);
          if (reply) end({ status: STATUS.STATUS_GOOD, reply });
        };
        this.waiting = { hear, end };
        giveUpAfter(timeout + message.data.length * slowestByte);
        this.write(message.data).then(() => isOver || giveUpAfter(timeout), fail);
      });
      if (message === this.probe && outcome.status === STATUS.STATUS_TIMEOUT) this.missedProbes++;
      this.settleOwed(kindOf(message), outcome.status);
      return outcome;
    } finally {
      isOver = true;
      clearTimeout(timer);
      this.waiting = undefined;
    }
  }

  private settleOwed(kind: string, status: number): void {
    if (status === STATUS.STATUS_TIMEOUT) this.owed = [...this.owed, kind].slice(-owedLimit);
    if (status !== STATUS.STATUS_GOOD) return;
    // If a reply of this kind was owed, this may have been that one, and the request's own is still to come.
    const older = this.owed.indexOf(kind);
    this.owed = older < 0 ? [] : [...this.owed.slice(older + 1), kind];
  }
}
