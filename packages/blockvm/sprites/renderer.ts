import type { Point, SkinMaker } from './assets';
import type { Fence } from './stage';

/** The background lies below the camera's picture, and that below the sprites. */
export type Layer = 'background' | 'video' | 'sprite';

/** How something is drawn. What is left out stays as it is. */
export interface Looks {
  position?: Point;
  direction?: number;
  /** In percent of the picture's own size; a negative width turns the picture over. */
  scale?: Point;
  visible?: boolean;
  skinId?: number;
  effects?: Readonly<Record<string, number>>;
}

/** What a host attaches to the runtime to show a stage. */
export interface StageRenderer extends SkinMaker {
  updateSVGSkin(skinId: number, text: string, rotationCenter: Point): void;
  createImageSkin(image: ImageData, resolution: number): number;
  updateImageSkin(skinId: number, image: ImageData, resolution: number): void;
  createDrawable(layer: Layer): number;
  updateDrawable(drawableId: number, looks: Looks): void;
  destroyDrawable(drawableId: number, layer: Layer): void;
  /** Answers the drawable's new place among those of its layer. */
  setDrawableOrder(drawableId: number, order: number, layer: Layer, isRelative?: boolean): number;
  /** The nearest place to the given one at which enough of the drawable is on the stage. */
  getFencedPosition(drawableId: number, wanted: Point): Point;
  getBounds(drawableId: number): Fence;
  isTouchingDrawables(drawableId: number, others: readonly number[]): boolean;
  /** In the page's own units, as the mouse tells them. */
  isTouchingPoint(drawableId: number, clientX: number, clientY: number): boolean;
}
