/** A stand-in for a CC26xx radio chip's ROM bootloader, with flash sectors that must be erased before they are written. */
import { crc32, little } from './wire';

/**
 * Takes serial bytes in whatever pieces they come, cuts packets out of them and runs their
 * commands on a flash image in memory. After a reset it ignores everything up to two 0x55 bytes in
 * a row. From then on a packet is checked and acknowledged before it runs, and a response stays
 * open until the host acknowledges it. The result of a command is kept as the status, which the
 * host has to ask for.
 */
const chips = {
  CC2640: { id: 0x2002_8000, sectorSize: 4096, sectors: 32 },
  CC2642: { id: 0x3082_8000, sectorSize: 8192, sectors: 44 },
};
export type RadioChipName = keyof typeof chips;
export const radioImageSize = (name: RadioChipName) => chips[name].sectorSize * (chips[name].sectors - 1);

const [success, unknownCommand, invalidCommand, invalidAddress] = [0x40, 0x41, 0x42, 0x43];
const [ack, nak] = [0xcc, 0x33];
const sum = (bytes: number[]) => bytes.reduce((total, byte) => total + byte, 0) % 256;
/**
 * The highest byte comes first. Multiplying instead of shifting keeps values from 0x80000000 up
 * positive.
 */
const word = (bytes: number[], at: number) =>
  bytes.slice(at, at + 4).reduce((value, byte) => value * 256 + byte, 0);

export class RadioBootloader {
  readonly chip: (typeof chips)[RadioChipName];
  /** The last sector is the chip's configuration. */
  readonly flash: Uint8Array;
  /** The command bytes that arrived. */
  readonly commands: number[] = [];
  /** So many of the next responses go out with a wrong checksum. */
  damagedResponses = 0;
  /** Runs before each command; true makes the chip miss it. */
  misses: (command: number) => boolean = () => false;
  private held: number[] = [];
  private state: 'deaf' | 'ready' = 'deaf';
  private status = success;
  private unacknowledged?: number[];
  private writing = { at: 0, left: 0 };

  constructor(
    name: RadioChipName,
    private readonly say: (bytes: number[]) => void,
  ) {
    this.chip = chips[name];
    this.flash = new Uint8Array(this.chip.sectorSize * this.chip.sectors).fill(0x5a);
  }

  reset(): void {
    this.state = 'deaf';
    this.held = [];
    this.unacknowledged = undefined;
  }

  hear(bytes: Uint8Array): void {
    this.held.push(...bytes);
    while (this.held.length > 0) {
      const [first = 0, second] = this.held;
      if (this.state === 'deaf') {
        if (second === undefined) return;
        const isHello = first === 0x55 && second === 0x55;
        // Dropping one byte at a time finds the pair at any offset, as in 0x01 0x55 0x55.
        this.held.splice(0, isHello ? 2 : 1);
        if (isHello) this.state = 'ready';
        if (isHello) this.say([0, ack]);
      } else if (first === 0) this.held.shift();
      else if (this.unacknowledged) {
        const response = this.unacknowledged;
        this.unacknowledged = undefined;
        // Only a nak repeats the response; any other byte except 0 settles it.
        if (this.held.shift() === nak) this.respond(response);
      } else if (this.held.length >= first) this.take(this.held.splice(0, first));
      else return;
    }
  }

  private take([, checksum, ...body]: number[]): void {
    const [command = 0, ...fields] = body;
    // A missed command gets neither ack nor nak, and changes neither the status nor the list of
    // commands.
    if (this.misses(command)) return;
    this.say([0, checksum === sum(body) ? ack : nak]);
    if (checksum !== sum(body)) return;
    this.commands.push(command);
    this.status = this.run(command, fields);
  }

  private respond(data: number[]): void {
    this.unacknowledged = data;
    // The damage changes the first data byte under an unchanged checksum. With damagedResponses at
    // 1, the first sending is spoilt and the repeat after a nak goes out whole.
    const damage = this.damagedResponses-- > 0 ? 0x10 : 0;
    this.say([data.length + 2, sum(data), data[0]! ^ damage, ...data.slice(1)]);
  }

  private run(command: number, fields: number[]): number {
    const [address, size] = [word(fields, 0), word(fields, 4)];
    const responses: Record<number, () => number[]> = {
      // Reads the status before take overwrites it with this command's own success: after a bad
      // erase address the first query gives 0x43, the next 0x40.
      35: () => [this.status],
      39: () => little(crc32(this.flash.subarray(address, address + size))).reverse(),
      40: () => little(this.chip.id).reverse(),
      42: () => little(address === 0x4003002c ? this.chip.sectors : 0),
    };
    const response = responses[command]?.();
    if (response) this.respond(response);
    else if (command === 0x21) {
      if (size % 4 !== 0 || address + size > this.flash.length) return invalidAddress;
      this.writing = { at: address, left: size };
    } else if (command === 0x24) {
      if (fields.length > this.writing.left) return invalidCommand;
      // Bits can only be cleared: 0xf0 written over the initial 0x5a leaves 0x50, while over an
      // erased 0xff it stays 0xf0.
      for (const byte of fields) this.flash[this.writing.at++]! &= byte;
      this.writing.left -= fields.length;
    } else if (command === 0x26) {
      if (address % this.chip.sectorSize !== 0 || address >= this.flash.length) return invalidAddress;
      this.flash.fill(0xff, address, address + this.chip.sectorSize);
    } else if (command !== 0x20) return unknownCommand;
    return success;
  }
}
