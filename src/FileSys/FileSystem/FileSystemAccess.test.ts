/*
 * Runs the file system for writable handles against two mocked pickers and handles built from
 * plain objects. A test queues what a dialog yields, or puts a handle straight into a reference,
 * then checks the reference, the text or the failure that comes back. `newHandle` returns its
 * `state` beside the handle, so a test can change the permission or fill the disk between calls.
 * All tests share one instance and its pickers. The clock is fake and moves only while a handle's
 * permission question is being answered.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  ErrorFSAccessBlocked,
  ErrorFSUserCanceledOperation,
  ErrorFSWriteError,
  ErrorFSWrongExtension,
} from './errors';
import type { FileReference } from './FileReference';
import { FileSystemAccess } from './FileSystemAccess';
import type { FilePickers, WritableFileHandle } from './fileHandles';

/**
 * `vi.mock` is moved above the imports, so the function that its factory uses must be created just
 * as early.
 */
const chooseFile = vi.hoisted(() => vi.fn());
vi.mock('./chooseFile', () => ({ chooseFile }));

/** A browser's handle: writes go into a copy that takes the file's place on closing. */
function newHandle(name: string, content = '') {
  // What is on the disk. `getFile` and `text` read it, and only `close` replaces it.
  let bytes = new TextEncoder().encode(content);
  const state = {
    permission: 'prompt' as PermissionState,
    answer: 'granted' as PermissionState,
    takes: 0,
    isFull: false,
  };
  const handle = {
    kind: 'file',
    name,
    queryPermission: async () => state.permission,
    async requestPermission() {
      if (state.permission === 'prompt') {
        // Moves the fake `Date.now()` on while the question is open;
        // `requestBrowserFilePermission` measures just this span. Once answered, the permission is
        // no longer `prompt`, so asking again takes no time.
        vi.advanceTimersByTime(state.takes);
        state.permission = state.answer;
      }
      return state.permission;
    },
    getFile: async () => new File([bytes], name),
    async createWritable() {
      let copy = new Uint8Array();
      return {
        async write(data: Uint8Array<ArrayBuffer>) {
          // A full disk takes one byte before it fails, so a half-written copy exists. Code that
          // put the copy in place after the error would turn `old` into `n`.
          copy = data.slice(0, state.isFull ? 1 : undefined);
          if (state.isFull) throw new DOMException('full', 'QuotaExceededError');
        },
        async abort() {},
        async close() {
          bytes = copy;
        },
      };
    },
  } as unknown as WritableFileHandle;
  return { handle, state, text: () => new TextDecoder().decode(bytes) };
}

/**
 * `satisfies` checks the shape against `FilePickers` yet keeps the mock types, which the tests
 * need for `mockResolvedValueOnce` and `mock.lastCall`.
 */
const pickers = { showOpenFilePicker: vi.fn(), showSaveFilePicker: vi.fn() } satisfies FilePickers;
const files = new FileSystemAccess(pickers);
const wanted: FileReference = {
  name: 'Maze',
  pathData: null,
  fileExtension: 'dibbitblocks',
  hasWritePermission: false,
  hasFolderWritePermissions: false,
};

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a chosen file, whose kind the dialog names in words, is written in place as UTF-8 and read again', async () => {
  const { handle, text } = newHandle('Größe.dibbitblocks');
  pickers.showSaveFilePicker.mockResolvedValue(handle);
  const file = await files.selectFileToSave(wanted);
  expect(pickers.showSaveFilePicker.mock.lastCall?.[0].types[0].description).toBe('Pelmora project');
  expect(file).toMatchObject({ name: 'Größe', fileExtension: 'dibbitblocks', hasWritePermission: true });
  await files.writeFile(file, '机器人');
  expect(text()).toBe('机器人');
  // Reading asks for permission again. The answer comes after 0 ms, but a grant returns before the
  // speed of the answer is looked at.
  expect(await files.readFile(file)).toBe('机器人');
});

test('a failed write leaves the file as it was', async () => {
  const { handle, state, text } = newHandle('Maze.dibbitblocks', 'old');
  state.isFull = true;
  // `QuotaExceededError` is none of the names that `asErrorFS` knows, so it becomes the error of
  // the operation, here writing.
  await expect(files.writeFile({ ...wanted, pathData: handle }, 'new')).rejects.toThrow(ErrorFSWriteError);
  expect(text()).toBe('old');
});

// In `Maze.dibbitblocks.txt` the known extension is found at 4, and the rest from 17 on is `.txt`,
// one more ending, which is allowed. The reference gets the extension as the line spells it, not
// as the file does.
test.each(['Maze.DIBBITBLOCKS', 'Maze.dibbitblocks.txt', 'Maze.DibbitBlocks.TXT'])(
  'a project that came as %s can be opened',
  async (name) => {
    pickers.showOpenFilePicker.mockResolvedValueOnce([newHandle(name).handle]);
    expect(await files.selectFileToOpen(null)).toMatchObject({ name: 'Maze', fileExtension: 'dibbitblocks' });
  },
);

test('a dismissed dialog and a file of another kind end the choice', async () => {
  pickers.showOpenFilePicker.mockRejectedValueOnce(new DOMException('dismissed', 'AbortError'));
  await expect(files.selectFileToOpen(null)).rejects.toThrow(ErrorFSUserCanceledOperation);
  pickers.showOpenFilePicker.mockResolvedValueOnce([newHandle('photo.png').handle]);
  // No known extension is in `photo.png`, so the name is split at its last dot, and the error
  // carries `png` as its message.
  await expect(files.selectFileToOpen(null)).rejects.toThrow(new ErrorFSWrongExtension('png'));
});

test('a browser that may not touch files at all is told apart from a dismissed dialog', async () => {
  pickers.showSaveFilePicker.mockRejectedValueOnce(new DOMException('forbidden', 'NotAllowedError'));
  await expect(files.selectFileToSave(wanted)).rejects.toThrow(ErrorFSAccessBlocked);
});

test('where a school forbids its dialogs, the ordinary one still opens a file', async () => {
  chooseFile.mockResolvedValueOnce(new File(['mine'], 'Maze.dibbitblocks'));
  pickers.showOpenFilePicker.mockRejectedValueOnce(new DOMException('forbidden', 'NotAllowedError'));
  const file = await files.selectFileToOpen(null);
  // The ordinary dialog gives a `File`, not a handle: nothing can be written back, and it is read
  // without any question of permission.
  expect(file).toMatchObject({ name: 'Maze', hasWritePermission: false });
  expect(await files.readFile(file)).toBe('mine');
});

test('pressing Save twice opens one dialog', async () => {
  const { handle } = newHandle('Maze.dibbitblocks');
  pickers.showSaveFilePicker.mockResolvedValueOnce(handle);
  pickers.showSaveFilePicker.mockRejectedValueOnce(new DOMException('already active', 'NotAllowedError'));
  // Not awaited: the call marks the dialog as open before it first waits, so the second call is
  // turned away without reaching the picker. If it did reach it, the queued `NotAllowedError`
  // would come out as `ErrorFSAccessBlocked`.
  const first = files.selectFileToSave(wanted);
  await expect(files.selectFileToSave(wanted)).rejects.toThrow(ErrorFSUserCanceledOperation);
  expect((await first).pathData).toBe(handle);
});

test('a refusal by the browser is told apart from one by the user', async () => {
  const refused = (takes: number) => {
    const { handle, state } = newHandle('Maze.dibbitblocks');
    Object.assign(state, { answer: 'denied', takes });
    return files.requestWritePermission({ ...wanted, pathData: handle });
  };
  // The limit is 250 ms and exclusive: a refusal after 249 counts as the browser's own and throws,
  // one after exactly 250 as the user's and gives `false`.
  await expect(refused(249)).rejects.toThrow(new ErrorFSAccessBlocked('suspected file editing blocked'));
  expect(await refused(250)).toBe(false);
});

test('a file from an earlier run is writable only while the permission still stands', async () => {
  const { handle, state } = newHandle('Maze.dibbitblocks');
  const file = { ...wanted, pathData: handle, hasWritePermission: true, hasFolderWritePermissions: true };
  // The stored flags say writable, but the handle's present permission is `prompt`. Reviving only
  // queries it and overwrites both flags, without opening a question.
  expect((await files.reviveReference(file)).hasWritePermission).toBe(false);
  state.permission = 'granted';
  expect((await files.reviveReference(file)).hasWritePermission).toBe(true);
});
