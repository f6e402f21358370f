import { clamp } from '@pelmora/basics';
import { storageInterface } from '../../StorageInterface';

const usual = 15;
const least = 9;
const most = 40;

/** The size in pixels that somebody has chosen for the text of one editor. It outlasts the visit. */
export class FontSizeMemory {
  private static readonly instances = new Map<string, FontSizeMemory>();

  static of(name: string): FontSizeMemory {
    const memory = FontSizeMemory.instances.get(name) ?? new FontSizeMemory(`fontSize_${name}`);
    FontSizeMemory.instances.set(name, memory);
    return memory;
  }

  private constructor(private readonly key: string) {}

  get size(): number {
    return clamp(Number(storageInterface.readKey(this.key)) || usual, least, most);
  }

  /** Without a step it goes back to the usual size. */
  change(step?: number): number {
    storageInterface.writeKey(this.key, String(step ? this.size + step : usual));
    return this.size;
  }
}
