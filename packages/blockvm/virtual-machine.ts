/*
 * Holds one runtime together with its extensions and monitor blocks, and passes on what an owner
 * or a sprite editor wants done. A program goes in through installTargets, which loads the code
 * its blocks need before it touches the targets; after that projectStart and stopAll act on the
 * runtime. The editor's methods look targets up in the same runtime, change them in place and
 * report through targetsUpdate, workspaceUpdate or the runtime's own signal that the project has
 * changed.
 */
import { Blocks } from './engine/blocks';
import { Runtime } from './engine/runtime';
import type { Target } from './engine/target';
import { ExtensionManager } from './extension-support/extension-manager';
import { ServiceRegistry } from './extension-support/service-registry';
import type { ExtensionRecord } from './extension-support/types';
import type { RenderedTarget } from './sprites/rendered-target';
import { spriteOf } from './sprites/sprite-of';
import { EventEmitter } from './util/event-emitter';
import { clamp } from './util/math-util';
import { StringUtil } from './util/string-util';

/**
 * Either being a sprite or using one block of these four families is enough to require the stage
 * packages.
 */
const needsStage = (target: Target): boolean =>
  !!spriteOf(target) || target.blocks.hasOpcodeLike(/^(looks|motion|sensing|sound)_/);

/** What drop-downs offer beside the names of sprites. */
const reservedNames = ['_mouse_', '_stage_', '_edge_', '_myself_', '_random_'];

interface Events {
  /** Clones are left out. */
  targetsUpdate: [{ targetList: object[]; editingTarget: string | null }];
  /** Another target's blocks are to be shown. */
  workspaceUpdate: [target: Target];
}

/** The block machine as its owner sees it: install a program, start it, stop it. An editor of sprites has more to say. */
export class VirtualMachine extends EventEmitter<Events> {
  /**
   * The fields are set up from top to bottom, and the runtime and the extension manager must share
   * this one registry, so it has to stay first.
   */
  private readonly services = new ServiceRegistry();
  readonly runtime = new Runtime(this.services);
  readonly extensionManager = new ExtensionManager(this.runtime, this.services);
  /** The blocks whose values are shown beside the stage. */
  readonly monitorBlocks = new Blocks(this.runtime);
  private hasStagePackages = false;
  /**
   * Set from startDrag to stopDrag. Meanwhile postSpriteInfo goes to this sprite instead of the
   * edited one.
   */
  private dragTarget?: RenderedTarget;

  /** Starts the scripts that begin with the program. */
  projectStart(): void {
    this.runtime.projectStart();
  }

  /** Ends every script at once. */
  stopAll(): void {
    this.runtime.stopAll();
  }

  /** Takes the program out. */
  clear(): void {
    this.runtime.dispose();
  }

  private async loadStagePackages(): Promise<void> {
    // Imported only on demand, so a program without sprites or stage blocks does not load this
    // code.
    const { stagePackages } = await import('./blocks/stage');
    // The flag is checked after the import, not before. Two installs that overlap may both wait
    // for it, but the first to go on registers and sets the flag without a pause, so the second
    // skips it.
    if (!this.hasStagePackages) this.runtime.registerBlockPackages(stagePackages(this.runtime));
    this.hasStagePackages = true;
  }

  /** Puts a program in. Fails when the extension that its blocks need cannot be loaded. */
  async installTargets(
    targets: readonly Target[],
    extension: ExtensionRecord,
    wholeProject: boolean,
  ): Promise<void> {
    // All loading comes before the first change to the runtime. If it fails, the previous program
    // is still complete.
    await this.extensionManager.loadExtension(extension);
    if (targets.some(needsStage)) await this.loadStagePackages();
    const { runtime } = this;
    // A target that is in both the old and the new list is kept, not disposed of. When only a part
    // is added, nothing is removed.
    const replaced = wholeProject ? runtime.targets.filter((target) => !targets.includes(target)) : [];
    for (const target of replaced) runtime.disposeTarget(target);
    for (const target of targets) runtime.addTarget(target);
    // Added targets may refer to variables by ids that mean something else here, so they are
    // adjusted once all of them are in the runtime. A whole project brings its own variables and
    // needs none of this.
    if (!wholeProject) for (const target of targets) target.fixUpVariableReferences();
    // The last target becomes the edited one; with an empty list this passes undefined.
    runtime.setEditingTarget(targets.at(-1));
  }

  // For an editor of sprites.

  private spriteWithId(id: string): RenderedTarget | undefined {
    return spriteOf(this.runtime.getTargetById(id));
  }

  emitTargetsUpdate(triggerProjectChange = true): void {
    const { runtime } = this;
    const describe = (target: Target) =>
      spriteOf(target)?.toJSON() ?? { id: target.id, name: target.getName(), isStage: target.isStage };
    this.emit('targetsUpdate', {
      targetList: runtime.targets.filter(({ isOriginal }) => isOriginal).map(describe),
      editingTarget: runtime.getEditingTarget()?.id ?? null,
    });
    if (triggerProjectChange) runtime.emitProjectChanged();
  }

  setEditingTarget(targetId: string): void {
    const target = this.runtime.getTargetById(targetId);
    // An unknown id and the target already being edited cause no events.
    if (!target || target === this.runtime.getEditingTarget()) return;
    this.runtime.setEditingTarget(target);
    // Choosing another target does not alter the project, so no project change is reported.
    this.emitTargetsUpdate(false);
    this.emit('workspaceUpdate', target);
  }

  /**
   * Throws for an unknown target, for the stage and for a target without a sprite, but quietly
   * ignores an empty or reserved name. A name that is taken is replaced by an unused one, so
   * callers should read the result from the update.
   */
  renameSprite(targetId: string, newName: string): void {
    const target = this.runtime.getTargetById(targetId);
    if (!target) throw new Error('No target with the provided id.');
    if (target.isStage) throw new Error('Cannot rename non-sprite targets.');
    const sprite = spriteOf(target)?.sprite;
    if (!sprite) throw new Error('No sprite associated with this target.');
    if (!newName || reservedNames.includes(newName)) return;
    const { targets } = this.runtime;
    // Targets without a sprite drop out through the empty list. The sprite itself is left out too,
    // or its present name would count as taken.
    const others = targets.flatMap((each) => spriteOf(each)?.sprite ?? []).filter((each) => each !== sprite);
    const oldName = sprite.name;
    sprite.name = StringUtil.unusedName(
      newName,
      others.map(({ name }) => name),
    );
    if (sprite.name === oldName) return;
    // Scripts of any target may name this sprite in a drop-down, so the blocks of all of them are
    // updated.
    for (const { blocks } of targets) blocks.updateAssetName(oldName, sprite.name, 'sprite');
    this.emitTargetsUpdate();
  }

  /** Puts what was drawn into the place of a costume. */
  updateSvg(costumeIndex: number, svg: string, rotationCenterX: number, rotationCenterY: number): void {
    const { renderer, storage } = this.runtime;
    const costume = spriteOf(this.runtime.getEditingTarget())?.getCostumes()[costumeIndex];
    if (!costume) return;
    delete costume.broken;
    Object.assign(costume, { rotationCenterX, rotationCenterY, bitmapResolution: 1, dataFormat: 'svg' });
    // Renderer and storage are both optional. Without them the costume still gets its new centre
    // and format.
    if (renderer && costume.skinId !== undefined) {
      renderer.updateSVGSkin(costume.skinId, svg, [rotationCenterX, rotationCenterY]);
      costume.size = renderer.getSkinSize(costume.skinId);
    }
    if (storage) {
      const asset = storage.createAsset(storage.AssetType.ImageVector, 'svg', new TextEncoder().encode(svg));
      Object.assign(costume, { asset, assetId: asset.assetId, md5: `${asset.assetId}.svg` });
    }
    this.emitTargetsUpdate();
  }

  monitorBlockListener(event: { type?: string }): void {
    if (event.type === 'create' || event.type === 'change') this.monitorBlocks.blockEditorListen(event);
  }

  /** Null for the stage: it lies under everything. */
  getTargetIdForDrawableId(drawableId: number): string | null {
    const target = this.runtime.targets.find((each) => spriteOf(each)?.drawableID === drawableId);
    return target && !target.isStage ? target.id : null;
  }

  /** Answers whether anything moved. */
  reorderTarget(targetIndex: number, newIndex: number): boolean {
    const targets = [...this.runtime.targets];
    // Indexes out of range move to the nearest end: with three targets, 7 becomes 2 and -1 becomes
    // 0. If both land on the same place, nothing is changed or reported.
    const [from = 0, to = 0] = [targetIndex, newIndex].map((index) => clamp(index, 0, targets.length - 1));
    if (from === to) return false;
    // The inner splice runs first, so the new index counts in the list without the moved target.
    // Moving 0 to 2 in A, B, C gives B, C, A. This works on a copy, which then replaces the
    // runtime's list.
    targets.splice(to, 0, ...targets.splice(from, 1));
    this.runtime.targets = targets;
    this.emitTargetsUpdate();
    return true;
  }

  reorderSound(targetId: string, soundIndex: number, newIndex: number): boolean {
    const hasMoved = this.spriteWithId(targetId)?.reorderSound(soundIndex, newIndex) ?? false;
    if (hasMoved) this.runtime.emitProjectChanged();
    return hasMoved;
  }

  startDrag(targetId: string): void {
    this.dragTarget = this.spriteWithId(targetId);
    this.dragTarget?.startDrag();
  }

  /** Whoever has moved a clone goes on with its original. */
  stopDrag(targetId: string): void {
    const target = this.spriteWithId(targetId);
    // An id without a sprite leaves a drag under way as it is.
    if (!target) return;
    this.dragTarget = undefined;
    target.stopDrag();
    this.setEditingTarget((target.sprite.clones[0] ?? target).id);
  }

  postSpriteInfo(data: Parameters<RenderedTarget['postSpriteInfo']>[0]): void {
    (this.dragTarget ?? spriteOf(this.runtime.getEditingTarget()))?.postSpriteInfo(data);
    this.runtime.emitProjectChanged();
  }

  /** Answers whether there is such a variable. */
  setVariableValue(targetId: string, variableId: string, value: unknown): boolean {
    const variable = this.runtime.getTargetById(targetId)?.lookupVariableById(variableId);
    if (variable) variable.value = value;
    return Boolean(variable);
  }
}
