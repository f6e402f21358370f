/*
 * Holds the place, looks and costume of one thing on the stage and passes changes on to the
 * renderer and the runtime. A setter stores its value, sends the changed looks through show() to
 * the drawing, and then asks the runtime for an update of the target lists. Questions about the
 * drawing run through ask(), which answers undefined until there are both a renderer and a
 * drawable, so callers choose a fallback. Costumes, sounds and blocks belong to the sprite and are
 * shared by its clones, while position, effects and the costume worn belong to the target.
 * updateAllDrawableProperties() has to run once a renderer is attached, since it creates the
 * drawable.
 */
import type { Runtime } from '../engine/runtime';
import { Target } from '../engine/target';
import { Cast } from '../util/cast';
import { Clone } from '../util/clone';
import { EventEmitter } from '../util/event-emitter';
import { clamp, wrapClamp } from '../util/math-util';
import { StringUtil } from '../util/string-util';
import type { Costume, Point, Sound } from './assets';
import type { Looks, StageRenderer } from './renderer';
import type { Sprite } from './sprite';
import { spriteOf } from './sprite-of';
import { type Fence, STAGE_HEIGHT, STAGE_WIDTH, stageFence } from './stage';

/**
 * The values are the strings that a target stores and saves, and setRotationStyle() accepts no
 * others.
 */
const RotationStyle = {
  ALL_AROUND: 'all around',
  LEFT_RIGHT: 'left-right',
  NONE: "don't rotate",
} as const;

interface TargetEvents {
  /** Somebody who looks at the stage sees something else than before. */
  EVENT_TARGET_VISUAL_CHANGE: [target: RenderedTarget];
  /**
   * Sent without a renderer too, and also when the place stayed the same. The new coordinates are
   * already on the target.
   */
  EVENT_TARGET_MOVED: [target: RenderedTarget, oldX: number, oldY: number, force: boolean];
}

type SpriteInfo = Partial<
  Pick<RenderedTarget, 'x' | 'y' | 'direction' | 'draggable' | 'rotationStyle' | 'visible' | 'size'>
>;

/** A name that none of the others in the list has. */
const freeName = (wanted: string, list: readonly { name: string }[], except = -1): string =>
  StringUtil.unusedName(
    wanted,
    list.filter((_, index) => index !== except).map(({ name }) => name),
  );

/** Answers whether anything moved. */
function reorder(list: unknown[], from: number, to: number): boolean {
  // Indexes outside the list are drawn to its ends: in a list of three, moving 1 to 99 moves 1 to
  // 2.
  const [source = 0, place = 0] = [from, to].map((index) => clamp(index, 0, list.length - 1));
  // The inner splice runs first, so the place counts in the list without the item: a, b, c with 0
  // moved to 2 becomes b, c, a.
  if (source !== place) list.splice(place, 0, ...list.splice(source, 1));
  return source !== place;
}

/**
 * A sprite, a clone of one, or the stage. Where the host draws no stage it has no outline: it touches nothing, no edge holds it
 * back, and its size, which is measured by its drawing, stays as it is.
 */
export class RenderedTarget extends Target {
  /**
   * With declare this narrows the type and creates no field. A plain field could be reset to
   * undefined after super() has filled it.
   */
  declare readonly runtime: Runtime;
  readonly events = new EventEmitter<TargetEvents>();
  /** Its drawing, once there is one. */
  drawableID?: number;
  x = 0;
  y = 0;
  /** Degrees from -179 to 180; 0 is up, 90 to the right. */
  direction = 90;
  /** Percent. */
  size = 100;
  visible = true;
  draggable = false;
  /**
   * While this is set, setXY() ignores moves that are not forced, and isTouchingSprite() leaves
   * this target out of what others can touch.
   */
  dragging = false;
  rotationStyle: string = RotationStyle.ALL_AROUND;
  /**
   * These keys are also the list of known effects: setEffect() refuses a name that is not among
   * them, so clearing sets zeros and keeps the keys.
   */
  effects: Record<string, number> = {
    color: 0,
    fisheye: 0,
    whirl: 0,
    pixelate: 0,
    mosaic: 0,
    brightness: 0,
    ghost: 0,
  };
  /** Counted from 0. */
  currentCostume = 0;
  volume = 100;
  tempo = 60;
  videoTransparency = 50;
  videoState = 'on';
  textToSpeechLanguage: string | null = null;
  soundEffects?: Record<string, number>;

  /**
   * The sprite's blocks are handed on as they are, so clones of one sprite run the same scripts
   * and a change to the blocks concerns them all.
   */
  constructor(
    readonly sprite: Sprite,
    isStage = false,
  ) {
    super(sprite.runtime, isStage, sprite.blocks);
  }

  override getName(): string {
    return this.sprite.name;
  }

  override onProjectStart(): void {
    this.clearEffects();
  }

  override onStopAll(): void {
    this.clearEffects();
  }

  /**
   * Concerns lists and panels that describe the target. What is seen on the stage is told by
   * tellOfChange() instead.
   */
  private report(): void {
    this.runtime.requestTargetsUpdate(this);
  }

  // Its drawing.

  get renderer(): StageRenderer | undefined {
    return this.runtime.renderer;
  }

  /**
   * Used for creating and for destroying the drawable, so that both name the same layer.
   */
  private get layer() {
    return this.isStage ? 'background' : 'sprite';
  }

  /** What the renderer says of the drawing; nothing without one. */
  private ask<Answer>(question: (renderer: StageRenderer, drawableID: number) => Answer): Answer | undefined {
    const { renderer, drawableID } = this;
    // Compared with undefined because 0 is a usable drawable id.
    return renderer && drawableID !== undefined ? question(renderer, drawableID) : undefined;
  }

  /**
   * Without a renderer nothing is told, as nothing can look different. The drawing is updated
   * before the listeners hear of it, so they find it in its new state.
   */
  private show(looks: Looks): void {
    if (!this.renderer) return;
    this.ask((renderer, drawableID) => renderer.updateDrawable(drawableID, looks));
    this.tellOfChange();
  }

  private tellOfChange(): void {
    // setVisible() stores its value before it comes here, so a target that has just been hidden is
    // silent, and one that has just appeared is heard.
    if (!this.visible) return;
    this.events.emit('EVENT_TARGET_VISUAL_CHANGE', this);
    this.runtime.requestRedraw();
  }

  /**
   * Turns direction and size into what the renderer needs. With 'left-right', direction -90 and
   * size 10 give direction 90 and scale [-10, 10]: the picture is mirrored, not rotated. With
   * "don't rotate" it stays upright and is not mirrored.
   */
  private get turned(): Looks {
    const { size, direction, rotationStyle } = this;
    if (rotationStyle === RotationStyle.ALL_AROUND) return { direction, scale: [size, size] };
    const isTurnedOver = rotationStyle === RotationStyle.LEFT_RIGHT && direction < 0;
    return { direction: 90, scale: [isTurnedOver ? -size : size, size] };
  }

  /**
   * Undefined when there is no costume at the current index or its picture has not been loaded.
   */
  private get skinId(): number | undefined {
    return this.sprite.costumes[this.currentCostume]?.skinId;
  }

  // Place and looks.

  setXY(x: number, y: number, force = false): void {
    // The stage does not move, and scripts cannot pull a sprite away from whoever is dragging it.
    // The drag itself passes force.
    if (this.isStage || (this.dragging && !force)) return;
    const { x: oldX, y: oldY } = this;
    // The renderer may shorten the way so that the sprite stays reachable. Without a drawing the
    // wanted place is taken as it is.
    [this.x, this.y] = this.ask((renderer, id) => renderer.getFencedPosition(id, [x, y])) ?? [x, y];
    this.show({ position: [this.x, this.y] });
    this.events.emit('EVENT_TARGET_MOVED', this, oldX, oldY, force);
    this.report();
  }

  setDirection(degrees: number): void {
    if (this.isStage || !Number.isFinite(degrees)) return;
    // Wraps around the circle, so 270 is stored as -90. The sign matters, because turned() mirrors
    // the picture for negative directions.
    this.direction = wrapClamp(degrees, -179, 180);
    this.show(this.turned);
    this.report();
  }

  setVisible(visible: unknown): void {
    if (this.isStage) return;
    this.visible = !!visible;
    this.show({ visible: this.visible });
    this.report();
  }

  /** At least a few dots, and at most half as large again as the stage. */
  setSize(percent: number): void {
    if (this.isStage) return;
    if (this.renderer) {
      // Without a loaded picture a size of 1 by 1 stands in, which keeps the divisions below
      // defined.
      const [width, height] = this.skinId === undefined ? [1, 1] : this.renderer.getSkinSize(this.skinId);
      // Limits are fractions of the picture's own size. A picture of 100 by 50 gives the larger of
      // 0.05 and 0.1, so 1 percent becomes 10. The cap of 1 lets a picture smaller than 5 dots
      // keep its natural size.
      const least = Math.min(1, Math.max(5 / width, 5 / height));
      const most = Math.min((1.5 * STAGE_WIDTH) / width, (1.5 * STAGE_HEIGHT) / height);
      this.size = clamp(percent / 100, least, most) * 100;
      this.show(this.turned);
    }
    this.report();
  }

  setDraggable(draggable: unknown): void {
    if (this.isStage) return;
    this.draggable = !!draggable;
    this.report();
  }

  startDrag(): void {
    this.dragging = true;
  }

  stopDrag(): void {
    this.dragging = false;
  }

  setRotationStyle(style: string): void {
    // An unknown style leaves the old one in place; the drawing and the report follow all the
    // same.
    if (Object.values<string>(RotationStyle).includes(style)) this.rotationStyle = style;
    this.show(this.turned);
    this.report();
  }

  setEffect(name: string, value: number): void {
    // Asks for own keys, so that inherited names such as 'toString' do not count as effects.
    if (!Object.hasOwn(this.effects, name)) return;
    this.effects[name] = value;
    this.show({ effects: { [name]: value } });
  }

  clearEffects(): void {
    for (const name of Object.keys(this.effects)) this.effects[name] = 0;
    this.show({ effects: this.effects });
  }

  /** Also draws what has no drawing yet. */
  updateAllDrawableProperties(): void {
    // Creates the drawable on the first call with a renderer. Later calls keep the id and send all
    // the looks again.
    this.drawableID ??= this.renderer?.createDrawable(this.layer);
    const { x, y, visible, skinId, effects } = this;
    this.show({ position: [x, y], ...this.turned, visible, skinId, effects });
    this.report();
  }

  postSpriteInfo({ x, y, force, ...info }: SpriteInfo & { force?: boolean }): void {
    // A missing coordinate is filled with the current one, so x alone moves the sprite sideways.
    // Force applies to this move and not to the other values.
    if (x !== undefined || y !== undefined) this.setXY(x ?? this.x, y ?? this.y, force);
    if (info.direction !== undefined) this.setDirection(info.direction);
    if (info.draggable !== undefined) this.setDraggable(info.draggable);
    if (info.rotationStyle !== undefined) this.setRotationStyle(info.rotationStyle);
    if (info.visible !== undefined) this.setVisible(info.visible);
    if (info.size !== undefined) this.setSize(info.size);
  }

  /** The rectangle that its drawing covers. */
  getBounds(): Fence | undefined {
    return this.ask((renderer, id) => renderer.getBounds(id));
  }

  isTouchingEdge(): boolean {
    const bounds = this.getBounds();
    if (!bounds) return false;
    const { left, right, top, bottom } = stageFence;
    // The bounds must go past an edge; lying exactly on it does not count.
    return bounds.left < left || bounds.right > right || bounds.top > top || bounds.bottom < bottom;
  }

  /** One that somebody is dragging is above the stage. */
  isTouchingSprite(name: unknown): boolean {
    // One target of that name leads to its sprite, and from there to all clones. An unknown name
    // gives an empty list.
    const clones = this.runtime.getSpriteTargetByName(Cast.toString(name))?.sprite.clones ?? [];
    // The empty array makes flatMap drop clones without a drawing, while id 0 is kept.
    const others = clones.filter(({ dragging }) => !dragging).flatMap(({ drawableID }) => drawableID ?? []);
    return !!this.ask((renderer, id) => renderer.isTouchingDrawables(id, others));
  }

  private isTouchingMouse(): boolean {
    const mouse = this.runtime.ioDevices.mouse as { getClientX(): number; getClientY(): number } | undefined;
    if (!mouse) return false;
    return !!this.ask((renderer, id) => renderer.isTouchingPoint(id, mouse.getClientX(), mouse.getClientY()));
  }

  isTouchingObject(name: string): boolean {
    // The two reserved names are compared first, so a sprite that bore one of them could not be
    // reached here.
    if (name === '_mouse_') return this.isTouchingMouse();
    return name === '_edge_' ? this.isTouchingEdge() : this.isTouchingSprite(name);
  }

  /** The nearest place to the given one at which all of it is inside the fence. */
  keepInFence(x: number, y: number, fence = stageFence): Point | undefined {
    const bounds = this.getBounds();
    if (!bounds) return undefined;
    // Low is the push needed at the lower edge, high the one at the upper edge, and 0 means none.
    // With a fence from -100 to 100, a drawing from -10 to 10 at x 0 and 95 wanted, low is -185
    // and high -5, which gives 90. If the drawing is larger than the fence, both pushes are added.
    const back = (low: number, high: number) => Math.max(0, low) + Math.min(0, high);
    const [dx, dy] = [x - this.x, y - this.y];
    return [
      x + back(fence.left - bounds.left - dx, fence.right - bounds.right - dx),
      y + back(fence.bottom - bounds.bottom - dy, fence.top - bounds.top - dy),
    ];
  }

  // Layers.

  goToFront(): void {
    // The layer order decides what covers what, the runtime's list decides who runs when. Both are
    // changed together here and in the methods below.
    this.ask((renderer, id) => renderer.setDrawableOrder(id, Infinity, 'sprite'));
    this.runtime.setExecutablePosition(this, Infinity);
  }

  goToBack(): void {
    this.ask((renderer, id) => renderer.setDrawableOrder(id, -Infinity, 'sprite'));
    this.runtime.setExecutablePosition(this, -Infinity);
  }

  /** A negative number leads backwards. */
  goForwardLayers(layers: number): void {
    this.ask((renderer, id) => renderer.setDrawableOrder(id, layers, 'sprite', true));
    this.runtime.moveExecutable(this, layers);
  }

  goBehindOther(other: Target): void {
    // Moving the other by 0 places leaves it where it is and makes the renderer answer its place.
    const order = spriteOf(other)?.ask((renderer, id) => renderer.setDrawableOrder(id, 0, 'sprite', true));
    if (order !== undefined) this.ask((renderer, id) => renderer.setDrawableOrder(id, order, 'sprite'));
    this.runtime.setExecutablePosition(this, this.runtime.executableTargets.indexOf(other));
  }

  // Costumes and sounds.

  getCostumes(): Costume[] {
    return this.sprite.costumes;
  }

  getCostumeIndexByName(name: string): number {
    return this.sprite.costumes.findIndex((costume) => costume.name === name);
  }

  /** One past the last is the first again. */
  setCostume(index: number): void {
    const count = this.sprite.costumes.length;
    // The index is rounded and wrapped: with three costumes 3 gives 0 and -1 gives 2. A number
    // that is not finite, or an empty list, gives 0.
    this.currentCostume =
      Number.isFinite(index) && count > 0 ? wrapClamp(Math.round(index), 0, count - 1) : 0;
    this.show({ skinId: this.skinId });
    this.report();
  }

  /**
   * The costume itself gets the free name, before it enters the list, so it does not collide with
   * itself.
   */
  addCostume(costume: Costume, index = this.sprite.costumes.length): void {
    this.sprite.costumes.splice(
      index,
      0,
      Object.assign(costume, { name: freeName(costume.name, this.sprite.costumes) }),
    );
  }

  /** Every target's blocks can name a backdrop. */
  renameCostume(index: number, name: string): void {
    const costume = this.sprite.costumes[index];
    if (!costume) return;
    const oldName = costume.name;
    // Its own entry is left out of the comparison, so a costume can be given the name it already
    // has without getting a number.
    costume.name = freeName(name, this.sprite.costumes, index);
    for (const { blocks } of this.isStage ? this.runtime.targets : [this]) {
      blocks.updateAssetName(oldName, costume.name, this.isStage ? 'backdrop' : 'costume');
    }
  }

  /** The last one stays. */
  deleteCostume(index: number): Costume | undefined {
    const { costumes } = this.sprite;
    if (costumes.length === 1 || !costumes[index]) return undefined;
    const deleted = this.sprite.deleteCostumeAt(index);
    // The index moves down with the costume it points to: wearing 2 and deleting 0 leads to 1.
    // setCostume() then draws and reports the result.
    const stepsBack = index < this.currentCostume || this.currentCostume === costumes.length;
    this.setCostume(this.currentCostume - (stepsBack ? 1 : 0));
    return deleted;
  }

  /** The target goes on wearing what it wore. */
  reorderCostume(from: number, to: number): boolean {
    const { costumes } = this.sprite;
    // Remembered as an object, since the move can change its index. The skin stays the same, so
    // nothing is drawn again.
    const worn = costumes[this.currentCostume];
    const hasMoved = reorder(costumes, from, to);
    if (worn) this.currentCostume = costumes.indexOf(worn);
    return hasMoved;
  }

  getSounds(): Sound[] {
    return this.sprite.sounds;
  }

  addSound(sound: Sound, index = Number.NaN): void {
    const { sounds } = this.sprite;
    sound.name = freeName(sound.name, sounds);
    // NaN stands for no index, so the sound goes to the end; 0 puts it first.
    sounds.splice(Number.isNaN(index) ? sounds.length : index, 0, sound);
  }

  renameSound(index: number, name: string): void {
    const sound = this.sprite.sounds[index];
    if (!sound) return;
    const oldName = sound.name;
    sound.name = freeName(name, this.sprite.sounds, index);
    // Sounds concern this sprite's blocks alone, also on the stage, unlike backdrops.
    this.blocks.updateAssetName(oldName, sound.name, 'sound');
  }

  deleteSound(index: number): Sound | undefined {
    if (!this.sprite.sounds[index]) return undefined;
    const [deleted] = this.sprite.sounds.splice(index, 1);
    this.report();
    return deleted;
  }

  reorderSound(from: number, to: number): boolean {
    const hasMoved = reorder(this.sprite.sounds, from, to);
    if (hasMoved) this.report();
    return hasMoved;
  }

  // Copies.

  private copyLooksTo(copy: RenderedTarget): RenderedTarget {
    const { x, y, direction, draggable, visible, size, currentCostume, rotationStyle } = this;
    // The copy gets its own effects object; otherwise an effect set on one would also change the
    // other.
    const effects = Clone.simple(this.effects);
    // Writes the fields past the setters, so nothing is drawn or reported. Callers finish with
    // updateAllDrawableProperties().
    return Object.assign(copy, {
      x,
      y,
      direction,
      draggable,
      visible,
      size,
      currentCostume,
      rotationStyle,
      effects,
    });
  }

  /** Nothing for the stage, and when there are too many clones. */
  makeClone(): RenderedTarget | undefined {
    if (this.isStage || !this.runtime.clonesAvailable()) return undefined;
    // dispose() takes this count back, so the two have to stay paired.
    this.runtime.changeCloneCounter(1);
    const clone = this.copyLooksTo(this.sprite.createClone({ source: this }));
    // A map of its own with the values so far: later changes in the clone do not reach its source.
    clone.edgeActivatedHatValues = new Map(this.edgeActivatedHatValues);
    clone.variables = this.duplicateVariables();
    clone.updateAllDrawableProperties();
    return clone;
  }

  /** A sprite of its own that is like this one, somewhere near the middle of the stage. */
  async duplicate(): Promise<RenderedTarget> {
    const copy = this.copyLooksTo((await this.sprite.duplicate()).createClone());
    // Replaces the copied place, with x from -100 to 100 and y from -75 to 75, before the first
    // drawing.
    copy.x = (Math.random() - 0.5) * 200;
    copy.y = (Math.random() - 0.5) * 150;
    copy.variables = this.duplicateVariables(copy.blocks);
    copy.updateAllDrawableProperties();
    return copy;
  }

  override dispose(): void {
    // Only clones were counted.
    if (!this.isOriginal) this.runtime.changeCloneCounter(-1);
    // Scripts are stopped before the target leaves the lists and loses its drawing.
    this.runtime.stopForTarget(this);
    this.runtime.removeExecutable(this);
    this.sprite.removeClone(this);
    if (this.drawableID === undefined) return;
    this.renderer?.destroyDrawable(this.drawableID, this.layer);
    // From here on ask() answers undefined, so late calls do not reach a drawable that is gone.
    this.drawableID = undefined;
    this.tellOfChange();
  }

  /**
   * Comments and variables are maps, which JSON would write as empty objects, so they become plain
   * ones. Costumes and sounds are the sprite's own lists, not copies. Effects are left out.
   */
  toJSON() {
    const { id, isStage, x, y, size, direction, draggable, currentCostume, visible, rotationStyle } = this;
    const { textToSpeechLanguage, tempo, volume, videoTransparency, videoState } = this;
    const { name, costumes, sounds } = this.sprite;
    return {
      ...{ id, name, isStage, x, y, size, direction, draggable, currentCostume, visible, rotationStyle },
      ...{ costume: costumes[currentCostume], costumeCount: costumes.length, costumes, sounds },
      ...{ textToSpeechLanguage, tempo, volume, videoTransparency, videoState },
      comments: Object.fromEntries(this.comments),
      variables: Object.fromEntries(this.variables),
      blocks: this.blocks.toJSON(),
    };
  }
}
