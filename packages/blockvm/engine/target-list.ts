import type { RenderedTarget } from '../sprites/rendered-target';
import { spriteOf } from '../sprites/sprite-of';
import { clamp } from '../util/math-util';
import { BlockRegistry } from './block-registry';
import type { Target } from './target';

/** A program that clones without end must not fill the page's memory. */
const MOST_CLONES = 300;

/** Knows the targets of a program: the stage, and the sprites and clones on it. */
export class TargetList extends BlockRegistry {
  targets: Target[] = [];
  /** From the back to the front; the stage is first. */
  executableTargets: Target[] = [];
  private editingTarget?: Target;
  private cloneCount = 0;

  addTarget(target: Target): void {
    if (this.targets.includes(target)) return;
    this.targets = [...this.targets, target];
    this.executableTargets = target.isStage
      ? [target, ...this.executableTargets]
      : [...this.executableTargets, target];
  }

  disposeTarget(target: Target): void {
    if (!this.targets.includes(target)) return;
    this.targets = this.targets.filter((each) => each !== target);
    this.removeExecutable(target);
    if (this.editingTarget === target) this.editingTarget = undefined;
    target.dispose();
    this.emit('targetWasRemoved', target);
  }

  getTargetForStage(): Target | undefined {
    return this.targets.find((target) => target.isStage);
  }

  getTargetById(id: string): Target | undefined {
    return this.targets.find((target) => target.id === id);
  }

  getSpriteTargetByName(name: string): RenderedTarget | undefined {
    return spriteOf(this.targets.find((target) => !target.isStage && spriteOf(target)?.sprite.name === name));
  }

  /** The stage, unless another one was chosen. */
  getEditingTarget(): Target | undefined {
    return this.editingTarget ?? this.getTargetForStage();
  }

  setEditingTarget(target: Target | undefined): void {
    const isOther = target !== this.editingTarget;
    this.editingTarget = target;
    if (isOther) this.emit('TOOLBOX_EXTENSIONS_NEED_UPDATE');
  }

  /** Moves a target so many places to the front, but never behind the stage. Answers its new place. */
  moveExecutable(target: Target, places: number): number {
    const wanted = this.executableTargets.indexOf(target) + places;
    this.removeExecutable(target);
    const others = this.executableTargets;
    const place = clamp(wanted, others[0]?.isStage ? 1 : 0, others.length);
    this.executableTargets = [...others.slice(0, place), target, ...others.slice(place)];
    return place;
  }

  setExecutablePosition(target: Target, place: number): number {
    return this.moveExecutable(target, place - this.executableTargets.indexOf(target));
  }

  removeExecutable(target: Target): void {
    this.executableTargets = this.executableTargets.filter((each) => each !== target);
  }

  changeCloneCounter(by: number): void {
    this.cloneCount += by;
  }

  clonesAvailable(): boolean {
    return this.cloneCount < MOST_CLONES;
  }

  /** Clones are in no list of sprites. */
  requestTargetsUpdate(target: Target): void {
    if (target.isOriginal) this.emit('TARGETS_UPDATE', target);
  }
}
