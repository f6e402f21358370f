import type { Extension, ExtensionInfo, Primitive, Runtime } from '@pelmora/blockvm';
import { getLogger } from '../../logger';

const log = getLogger('ExtensionBase');

/** What a line's blocks do when a program runs live on the robot. The block machine asks for them by `getInfo`. */
export abstract class ExtensionBase implements Extension {
  /** What runs each block, by the block's type. */
  primitives: Record<string, Primitive> = {};

  constructor(readonly runtime: Runtime) {}

  abstract getInfo(): ExtensionInfo;

  protected buildPrimitives(): void {
    this.primitives = {};
    for (const entry of this.getInfo().blocks ?? []) {
      if (typeof entry === 'string') continue;
      const { opcode, func } = entry;
      const run = typeof func === 'string' ? (this as unknown as Record<string, unknown>)[func] : func;
      if (func === undefined) log.debug('no function for', opcode);
      else if (typeof run === 'function') this.primitives[opcode] = run.bind(this);
      else log.warn('unexpected type for function', entry);
    }
  }
}
