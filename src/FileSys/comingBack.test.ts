/*
 * Checks the decision table of chooseSource, which is a pure function and needs no browser or
 * files. Each row gives the state of the copy, the file and its ownership, and the source expected
 * from them.
 */
import { expect, test } from 'vitest';
import type { Work } from '../controls/topMenu';
import { chooseSource, type Known } from './comingBack';

const ours = true;
const theirs = false;

// For example, inFile, no and ours passes every earlier case and reaches the last return, where
// the missing file turns inFile into unsaved.
test.each<
  [what: string, copy: Work | null, file: Known['file'], isOurs: boolean, source: Work | 'file' | null]
>([
  ['a saved project is read from its file, which may be newer', 'inFile', 'yes', ours, 'file'],
  ['so is that of whoever was here before', 'inFile', 'yes', theirs, 'file'],
  ['unsaved work is only in the copy', 'unsaved', 'yes', ours, 'unsaved'],
  [
    'without a copy there is only the file, even if the browser has to ask first',
    null,
    'ask',
    theirs,
    'file',
  ],
  ['neither', null, 'no', ours, null],
  ['after a reload the file is as it was', 'inFile', 'ask', ours, 'inFile'],
  ['later it may have been changed elsewhere', 'inFile', 'ask', theirs, 'unread'],
  ['a file of ours that is gone leaves only the copy', 'inFile', 'no', ours, 'unsaved'],
  ["one that went home on its owner's stick is saved there", 'inFile', 'no', theirs, 'unread'],
  ['a download is out of reach, and saved', 'inFile', 'none', theirs, 'inFile'],
  ['a file that nobody finds again cannot be read later either', 'unread', 'none', theirs, 'inFile'],
  ['a project that nobody has touched', 'none', 'none', ours, 'none'],
])('%s', (_, copy, file, isOurs, source) => {
  // Without a copy the value of work cannot change the answer, so inFile only fills the field.
  const chosen = chooseSource({ hasCopy: copy !== null, work: copy ?? 'inFile', file, isOurs });
  // Flattens the answer to one word to compare: the work for a copy, "file" for the file, null for
  // nothing.
  expect(chosen?.from === 'copy' ? chosen.work : (chosen?.from ?? null)).toBe(source);
});
