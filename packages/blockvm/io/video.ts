import type { StageRenderer } from '../sprites/renderer';
import { STAGE_HEIGHT, STAGE_WIDTH } from '../sprites/stage';
import { type Cancel, every } from '../util/pulse';

/** Where the pictures come from. */
export interface VideoProvider {
  enableVideo(): Promise<void>;
  disableVideo(): void;
  getFrame(wanted: {
    dimensions: readonly [number, number];
    mirror: boolean;
    cacheTimeout: number;
  }): ImageData | null;
}

interface Owner {
  readonly currentStepTime?: number;
  readonly renderer?: StageRenderer;
  requestRedraw(): void;
}

const none = -1;

/** The camera's picture behind a program. Without a renderer it only keeps how it is to look. */
export class Video {
  private ghost = 0;
  private isHidden = false;
  private skinId = none;
  private drawableId = none;
  private stopPreview?: Cancel;
  provider?: VideoProvider;

  constructor(private readonly runtime: Owner) {}

  async enableVideo(): Promise<void> {
    await this.provider?.enableVideo();
    this._setupPreview();
  }

  disableVideo(): void {
    this.stopPreview?.();
    this.stopPreview = undefined;
    if (this.drawableId !== none) this.runtime.renderer?.updateDrawable(this.drawableId, { visible: false });
    this.provider?.disableVideo();
  }

  /** As large as the stage, and no older than a step. Nothing without a provider. */
  getFrame({ mirror = true } = {}): ImageData | null {
    const cacheTimeout = this.runtime.currentStepTime ?? 0;
    return this.provider?.getFrame({ dimensions: [STAGE_WIDTH, STAGE_HEIGHT], mirror, cacheTimeout }) ?? null;
  }

  /** Transparency in percent. Hiding the picture wins over what blocks have set. */
  get previewGhost(): number {
    return this.isHidden ? 100 : this.ghost;
  }

  setPreviewGhost(ghost: number): void {
    this.ghost = ghost;
    const effects = { ghost: this.previewGhost };
    if (this.drawableId !== none) this.runtime.renderer?.updateDrawable(this.drawableId, { effects });
  }

  postData({ forceTransparentPreview }: { forceTransparentPreview: boolean }): void {
    this.isHidden = forceTransparentPreview;
    this.setPreviewGhost(this.ghost);
  }

  /** Shows the camera's picture on the stage, a new one with each step. */
  _setupPreview(): void {
    const { renderer } = this.runtime;
    if (!renderer) return;
    const empty = () => new ImageData(STAGE_WIDTH, STAGE_HEIGHT);
    if (this.skinId === none && this.drawableId === none) {
      this.skinId = renderer.createImageSkin(empty(), 1);
      this.drawableId = renderer.createDrawable('video');
      renderer.updateDrawable(this.drawableId, { skinId: this.skinId });
    }
    if (this.stopPreview) return;
    renderer.updateDrawable(this.drawableId, { effects: { ghost: this.previewGhost }, visible: true });
    this.stopPreview = every(this.runtime.currentStepTime ?? 0, () => {
      const frame = this.getFrame();
      renderer.updateImageSkin(this.skinId, frame ?? empty(), 1);
      if (frame) this.runtime.requestRedraw();
    });
  }
}
