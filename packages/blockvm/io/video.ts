/** The camera's picture behind a program. The machine has nothing to draw it with: it keeps how it is to look. */
export class Video {
  private ghost = 0;
  private isHidden = false;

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
