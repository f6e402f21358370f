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
  private readonly id: string;

  constructor(private readonly session: Storage | undefined) {
    const isReload = Date.now() - Number(session?.getItem(leftAtKey)) < longestReload;
    this.id = (isReload && session?.getItem(visitKey)) || generateUUID();
    remember(session, visitKey, this.id);
  }

  /** Called again and again, and when the page goes away. */
  goOn(): void {
    remember(this.session, leftAtKey, String(Date.now()));
  }

  /** Somebody has just opened this file from the disk, or saved it. */
  use(file: FileReference): FileReference {
    return { ...file, use: { visit: this.id, time: Date.now() } };
  }

  owns(file: FileReference | null): boolean {
    return file?.use?.visit === this.id;
  }
}
