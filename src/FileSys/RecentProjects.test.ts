/*
 * Runs RecentProjects against localStorage and a fake file system that reports as missing whatever
 * path contains "gone". Each call of start stands for a new run of the program: it builds a fresh
 * list, and awaiting init also waits for the check that drops missing files and stores the rest.
 */
import { beforeEach, expect, test } from 'vitest';
import { RecentProjects, recentFilesMax } from './RecentProjects';
import { FakeFileSystem, reference } from './testHost';

const files = new FakeFileSystem();
const start = async (keepsList = true) => {
  const recent = new RecentProjects(keepsList, async () => files);
  await recent.init();
  return recent;
};

beforeEach(() => {
  localStorage.clear();
  files.files.clear();
  files.checkFileExists = async ({ pathData }) => !String(pathData).includes('gone');
});

test('the list outlasts the run, newest first, each file once, and drops what is too old or gone', async () => {
  const recent = await start();
  // Eleven files go in, file0 to file10, so file0 falls off the end.
  for (let index = 0; index <= recentFilesMax; index++) recent.updateRecentFiles(`file${index}`);
  expect(recent.getRecentFiles()).toHaveLength(recentFilesMax);
  recent.updateRecentFiles('file5');
  recent.updateRecentFiles('gone1');
  recent.updateRecentFiles('gone2');
  // Before this run the list is gone2, gone1, file5, file10 and so on; the check leaves eight.
  const next = await start();
  expect(next.getRecentFiles().slice(0, 2)).toEqual(['file5', 'file10']);
  expect(next.getRecentFiles()).toHaveLength(recentFilesMax - 2);
  expect((await start()).getRecentFiles()).toEqual(next.getRecentFiles());
});

test('reading stops at the first gap; a host without the list reads nothing', async () => {
  for (const index of [0, 1, 3]) localStorage.setItem(`RecentFile${index}`, reference(`p${index}`).name);
  // Without the list, init returns before it reads or stores, so the keys are still there for the
  // next start.
  expect((await start(false)).getRecentFiles()).toEqual([]);
  expect((await start()).getRecentFiles()).toEqual(['p0', 'p1']);
});
