import { getLogger } from '../../logger';

const log = getLogger('LiveController');

export interface Completion {
  resolve(): void;
  reject(error?: unknown): void;
}

export interface SenderObject {
  /** Performs the send. Calling `postSend` lets the next entry go before this one is over. */
  sender(postSend: () => void): Promise<void>;
  /** What the operation's caller waits for. */
  promise: Promise<void>;
  resolver: Completion;
}

export interface QueueEntry {
  id: string;
  command: string;
  sendObj: SenderObject;
}

/** The calls to a live robot, in their order. One is sent at a time; how it ends is its controller's affair. */
export abstract class CommandQueue<Link, Entry extends QueueEntry = QueueEntry> {
  commandQueue: Entry[] = [];
  isSending = false;
  /** Rises with each clear: what was sent before it settles no call after it. */
  protected generation = 0;
  protected link?: Link;
  private isListening = false;

  /** Listens at once, and settles when it has looked for the link. One that could not be loaded is tried by the next call. */
  async start(): Promise<void> {
    if (!this.isListening) this.listen();
    this.isListening = true;
    try {
      const found = this.link ?? (await this.findLink());
      if (found && !this.link) this.takeLink(found);
    } catch (error) {
      log.warn('the link to the robot could not be loaded', error);
    }
  }

  /** Subscribes to the bus, for good. */
  protected abstract listen(): void;
  protected abstract findLink(): Promise<Link | undefined>;

  protected takeLink(link: Link): void {
    this.link = link;
  }

  addCommandToQueue(entry: Entry): Promise<void> {
    this.commandQueue.push(entry);
    return this.commandQueue.length === 1 ? this.sendCommandsFromQueue() : Promise.resolve();
  }

  makeSender(fn: (postSend: () => void) => Promise<void>): SenderObject {
    let resolver: Completion = { resolve: () => {}, reject: () => {} };
    const promise = new Promise<void>((resolve, reject) => {
      resolver = { resolve, reject };
    });
    const sender = async (postSend: () => void) => {
      try {
        await fn(postSend);
        resolver.resolve();
      } catch (error) {
        resolver.reject(error);
        throw error;
      }
    };
    return { sender, promise, resolver };
  }

  protected async sendCommandsFromQueue(): Promise<void> {
    if (this.isSending) return;
    const entry = this.commandQueue.shift();
    if (!entry) return;
    this.isSending = true;
    const { generation } = this;
    let isReleased = false;
    const release = () => {
      if (isReleased || generation !== this.generation) return;
      isReleased = true;
      this.isSending = false;
      void this.sendCommandsFromQueue();
    };
    try {
      await entry.sendObj.sender(release);
    } catch (error) {
      log.info(`error sending command ${entry.id} from queue:`, error);
    }
    release();
  }

  /** Calls that are still queued end without their lines being written. */
  protected dropQueued(): void {
    const queued = this.commandQueue;
    this.generation += 1;
    this.commandQueue = [];
    this.isSending = false;
    for (const { sendObj } of queued) sendObj.resolver.resolve();
  }
}
