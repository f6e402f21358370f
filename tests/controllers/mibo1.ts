/** A stand-in for the first-generation Mibo brain: simple requests only, and one flash that must be erased before a write. */
import { MIBO1, USB_PRODUCT } from '../../packages/device-link/protocol/values';
import { Brain, type BrainOptions, type Program } from './brain';
import { type CommandName, type Handlers, ok, refusals } from './device';
import { little, type Request, readLittle, readText, textBytes } from './wire';

const { USER_FLASH_START: start, USER_FLASH_END: end, SLOT_SIZE, BLOCK_SIZE } = MIBO1;

/** Where a program for a slot, counted from 1, is built to run. */
export const mibo1SlotAddress = (slot: number): number => start + (slot - 1) * SLOT_SIZE;

const freshSlots = () => [0, ...[1, 2, 3, 4].map(mibo1SlotAddress)];

export class Mibo1Brain extends Brain {
  override readonly productId = USB_PRODUCT.Mibo;
  readonly userFlash = new Uint8Array(end - start).fill(0xff);
  /** By slot number, from 1. */
  slotAddresses = freshSlots();

  constructor(options: BrainOptions = {}) {
    super('Mibo', { firmware: [2, 2, 0, 0], ...options });
    Object.assign(this.extra, this.firstGeneration);
  }

  /** A slot holds a program when the header there names that slot. */
  override get programs(): Program[] {
    return this.slotAddresses.flatMap((address, number) => {
      const image = this.userFlash.subarray(address - start, address - start + SLOT_SIZE);
      if (number === 0 || image[22] !== number) return [];
      const name = readText(image.subarray(readLittle(image, 16) - address).subarray(0, 16));
      return { slot: number - 1, name, image, isPython: false, description: {} };
    });
  }

  override answer(request: Request, name?: CommandName): number[] | undefined {
    return request.form === 'simple' ? super.answer(request, name) : undefined;
  }

  private readonly firstGeneration: Handlers = {
    BRAIN_NAME: () => textBytes(this.settings.robotname!, 12),
    USER_SLOT_GET: () => this.slotAddresses.flatMap((address) => little(address).reverse()),
    USER_SLOT_SET: (data) => {
      this.slotAddresses[data[0]!] = readLittle(data, 1);
      return [ok];
    },
    FLASH_ERASE: (data) => {
      const [at, size] = [readLittle(data, 0) - start, readLittle(data, 4, 2) * BLOCK_SIZE];
      if (at < 0 || at + size > this.userFlash.length) return [refusals.CDC2_NACK_ADDRESS];
      this.userFlash.fill(0xff, at, at + size);
      if (size === this.userFlash.length) this.slotAddresses = freshSlots();
      return [ok];
    },
    FLASH_WRITE: (data) => {
      const at = readLittle(data, 0) - start;
      // Writing can only clear bits.
      for (const [index, byte] of data.subarray(4).entries()) this.userFlash[at + index]! &= byte;
      return [ok];
    },
    PLAY_SLOT: ([slot = 0]) => [this.start(slot - 1) ? ok : refusals.CDC2_NACK_NO_FILE],
    STOP_PROGRAM: () => {
      this.stop();
      return [ok];
    },
  };
}
