import type { Work } from '../controls/topMenu';

export interface Known {
  /** The browser has a copy of the project. */
  hasCopy: boolean;
  /** Where the work was that somebody had made in it. */
  work: Work;
  /** Whether the project's file can be read: `ask` where the browser asks people first, `no` where it was tried in vain. */
  file: 'none' | 'yes' | 'ask' | 'no';
  /** Whoever sits here now has opened or saved that file. */
  isOurs: boolean;
}

/** A project comes back from its file, or from the browser's copy; then `work` is what the top bar says of it. */
export type Source = { from: 'file' } | { from: 'copy'; work: Work };

/** Without changes of our own the file is right, whoever wrote it last. Answers null when neither is there. */
export function chooseSource({ hasCopy, work, file, isOurs }: Known): Source | null {
  const isFileRight = !hasCopy || work !== 'unsaved';
  if (file === 'yes' && isFileRight) return { from: 'file' };
  if (!hasCopy) return file === 'ask' ? { from: 'file' } : null;
  if (work === 'unsaved' || work === 'none') return { from: 'copy', work };
  // A download, or a file that nobody finds again, is out of reach.
  if (file === 'none') return { from: 'copy', work: 'inFile' };
  // The file may have been changed elsewhere since, or went home on its owner's stick.
  if (!isOurs) return { from: 'copy', work: 'unread' };
  // After a reload it is as it was; but a copy whose file is gone is all there is.
  return { from: 'copy', work: file === 'no' ? 'unsaved' : work };
}
