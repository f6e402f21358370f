/** A light of a robot. It may take its time to change its colour. */
export class Light {
  /** Milliseconds. */
  fade = 0;
  /** Percent. */
  brightness = 100;
  private before = 'transparent';
  private since = 0;

  constructor(private color = 'transparent') {}

  /** As CSS writes colours. */
  shine(color: string): void {
    [this.before, this.since, this.color] = [this.shown, Date.now(), color];
  }

  get shown(): string {
    const { color, before, brightness, fade, since } = this;
    const bright = brightness < 100 ? `color-mix(in srgb, ${color} ${brightness}%, transparent)` : color;
    const share = fade > 0 ? Math.round((100 * (Date.now() - since)) / fade) : 100;
    return share < 100 ? `color-mix(in srgb, ${bright} ${share}%, ${before})` : bright;
  }
}
