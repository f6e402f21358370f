import { getLogger } from '../logger';
import { generateUUID } from '../utils/uuid';
import type { FileReference } from './FileSystem/FileReference';

const log = getLogger('Visit');

/** Where a tab remembers whose visit it is, and when its page was there last. */
const visitKey = 'LastProjectVisit';
const leftAtKey = 'LastProjectLeft';

/**
 * Whoever loads a page again still sits there. A browser that brings back closed tabs, or those of yesterday, may do it for the
 * next child.
 */
const longestReload = 60_000;

/**
 * A page stays open over a break, or over a night with the lid closed. When nobody has pressed anything for longer than a lesson, the
 * next child may sit there.
 */
const longestPause = 45 * 60_000;

export function remember(session: Storage | undefined, key: string, value: string): void {
  try {
    session?.setItem(key, value);
  } catch (error) {
    log.info('the tab remembers nothing', error);
  }
}

/**
 * Knows whose files these are. Computers, sticks and browsers are shared: **a file is ours when somebody has opened it from the disk
 * or saved it since they sat down.** All else waits for a Save: what comes back by itself, what another window has left, and what
 * stands in a list that all share. Each file's reference says in which visit it was used last, wherever it is kept.
 */
export class Visit {
  /** Names whoever sits here now. */
  id: string;
  private pressedAt = Date.now();

  constructor(private readonly session: Storage | undefined) {
    const isReload = Date.now() - Number(session?.getItem(leftAtKey)) < longestReload;
    this.id = (isReload && session?.getItem(visitKey)) || generateUUID();
  }

  private get isLongPause(): boolean {
    return Date.now() - this.pressedAt > longestPause;
  }

  /** Called again and again, when the page goes away, and for a tab that somebody opens from here. */
  goOn(session = this.session): void {
    if (this.isLongPause) return;
    remember(session, visitKey, this.id);
    remember(session, leftAtKey, String(Date.now()));
  }

  /** Somebody presses a key, or something in the page. */
  press(): void {
    if (this.isLongPause) this.id = generateUUID();
    this.pressedAt = Date.now();
  }

  /** Somebody has just opened this file from the disk, or saved it. */
  use(file: FileReference): FileReference {
    return { ...file, use: { visit: this.id, time: Date.now() } };
  }

  owns(file: FileReference | null): boolean {
    return file?.use?.visit === this.id;
  }
}
