/** Shows on the blocks of the main workspace which of them runs and which comes next. */
import { getMainWorkspace, isActiveHighlightable } from './BlockEditor/BlockEditorController';

/** The marks change their look this often while a program runs, in milliseconds. */
export const BLINK_INTERVAL = 200;

type Mark = 'active' | 'queued';

const classNames: Record<Mark, string> = { active: 'block_active', queued: 'block_queued' };
/** On the workspace during every second interval. */
const blinkClass = 'blocks_blink';

const prefersStillness = (): boolean =>
  globalThis.matchMedia?.('(prefers-reduced-motion: reduce)').matches ?? false;

export class HighlightManager {
  private readonly marks = new Map<string, Mark>();
  private isRunning = false;
  private timer: ReturnType<typeof setInterval> | undefined;

  /** Forgets the marks of an earlier run. */
  reset(): void {
    for (const id of [...this.marks.keys()]) this.unhighlight(id);
    this.isRunning = false;
  }

  /** From here on the marks blink. */
  start(): void {
    this.reset();
    this.isRunning = true;
  }

  activeHighlight(id: string): void {
    const block = getMainWorkspace()?.getBlockById(id);
    if (block && isActiveHighlightable(block)) this.mark(id, 'active');
  }

  nextHighlight(id: string): void {
    const workspace = getMainWorkspace();
    const block = workspace?.getBlockById(id);
    if (!block) return;
    // In single steps the next block must be in view. If several scripts run, the view follows the first.
    const isFirst = ![...this.marks.values()].includes('queued');
    this.mark(id, 'queued');
    if (isFirst && !workspace?.isDragging())
      workspace?.scrollBoundsIntoView(block.getBoundingRectangleWithoutChildren());
  }

  unhighlight(id: string): void {
    this.marks.delete(id);
    this.draw(id);
    if (!this.marks.size) this.stopBlinking();
  }

  private mark(id: string, mark: Mark): void {
    this.marks.set(id, mark);
    this.draw(id);
    if (this.isRunning) this.timer ??= setInterval(() => this.blink(), BLINK_INTERVAL);
  }

  private draw(id: string): void {
    const element = getMainWorkspace()?.getBlockById(id)?.getSvgRoot();
    for (const [mark, name] of Object.entries(classNames)) {
      element?.classList.toggle(name, this.marks.get(id) === mark);
    }
  }

  private blink(): void {
    if (!prefersStillness()) getMainWorkspace()?.getInjectionDiv().classList.toggle(blinkClass);
    // A rebuilt workspace has new drawings of the same blocks.
    for (const id of this.marks.keys()) this.draw(id);
  }

  private stopBlinking(): void {
    clearInterval(this.timer);
    this.timer = undefined;
    getMainWorkspace()?.getInjectionDiv().classList.remove(blinkClass);
  }
}

export const highlightManager = new HighlightManager();
