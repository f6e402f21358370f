import { Blocks } from '../engine/blocks';
import type { Runtime } from '../engine/runtime';
import { StringUtil } from '../util/string-util';
import type { Costume, Sound, SoundBank } from './assets';
import { RenderedTarget } from './rendered-target';
import { spriteOf } from './sprite-of';

/** What a sprite's original and its clones share. */
export class Sprite {
  costumes: Costume[] = [];
  sounds: Sound[] = [];
  /** The original comes first. */
  clones: RenderedTarget[] = [];
  soundBank?: SoundBank;

  constructor(
    readonly runtime: Runtime,
    public name: string,
    readonly blocks = new Blocks(runtime),
  ) {}

  deleteCostumeAt(index: number): Costume | undefined {
    return this.costumes.splice(index, 1)[0];
  }

  /** A new target of this sprite. It is not yet among those of the runtime. */
  createClone({ isStage = false, source = this.clones[0] } = {}): RenderedTarget {
    const target = new RenderedTarget(this, isStage);
    target.isOriginal = this.clones.length === 0;
    this.clones.push(target);
    this.runtime.emit('targetWasCreated', target, source);
    return target;
  }

  removeClone(target: RenderedTarget): void {
    this.clones = this.clones.filter((each) => each !== target);
  }

  /** A sprite like this one, with a name, blocks, costumes and sounds of its own, and no target yet. */
  async duplicate(): Promise<Sprite> {
    const names = this.runtime.targets.flatMap((target) => spriteOf(target)?.sprite.name ?? []);
    const copy = new Sprite(this.runtime, StringUtil.unusedName(this.name, names), this.blocks.duplicate());
    copy.costumes = this.costumes.map((costume) => ({ ...costume }));
    copy.sounds = this.sounds.map((sound) => ({ ...sound }));
    return copy;
  }
}
