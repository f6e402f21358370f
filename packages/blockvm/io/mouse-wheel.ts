import type { Runtime } from '../engine/runtime';

/** Turning the wheel starts the scripts of the arrow keys. */
export class MouseWheel {
  constructor(private readonly runtime: Pick<Runtime, 'startHats'>) {}

  postData({ deltaY }: { deltaY: number }): void {
    if (deltaY === 0) return;
    this.runtime.startHats('event_whenkeypressed', { KEY_OPTION: deltaY < 0 ? 'up arrow' : 'down arrow' });
  }
}
