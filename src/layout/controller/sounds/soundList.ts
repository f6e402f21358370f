/** The rows of the sound list while they are edited. The last one is the new row. */

import { gameOver } from '../../../FileSys/ProjectData/ProjectData';
import type { KeldaSound } from '../../../FileSys/ProjectData/ProjectRecord';

export type SoundRows = readonly KeldaSound[];

const newRow: KeldaSound = { name: '', url: '' };

export const rowsOf = (sounds: SoundRows): SoundRows => [...sounds, newRow];
export const isNewRow = (rows: SoundRows, index: number): boolean => index === rows.length - 1;
/** The list never becomes empty. */
export const canDelete = (rows: SoundRows): boolean => rows.length > 2;

export function editRow(rows: SoundRows, index: number, change: Partial<KeldaSound>): SoundRows {
  const edited = rows.map((row, place) => (place === index ? { ...row, ...change } : row));
  return isNewRow(rows, index) ? rowsOf(edited) : edited;
}

/** Nothing when a row lacks its name or its address, or shares its name with another. */
export function soundsToSave(rows: SoundRows): KeldaSound[] | undefined {
  const sounds = rows.filter(({ name, url }, index) => name || url || !isNewRow(rows, index));
  const names = new Set(sounds.map(({ name }) => name));
  if (names.size < sounds.length || sounds.some(({ name, url }) => !name || !url)) return undefined;
  return sounds.length > 0 ? sounds : [gameOver];
}
