import { STAGE_HEIGHT, STAGE_WIDTH } from '../sprites/stage';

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

/** The camera's picture behind a program. The machine has nothing to draw it with: it keeps how it is to look. */
export class Video {
  private ghost = 0;
  private isHidden = false;
  provider?: VideoProvider;

  constructor(private readonly runtime: { readonly currentStepTime?: number } = {}) {}

  async enableVideo(): Promise<void> {
    await this.provider?.enableVideo();
  }

  disableVideo(): void {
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
  }

  postData({ forceTransparentPreview }: { forceTransparentPreview: boolean }): void {
    this.isHidden = forceTransparentPreview;
  }
}
