// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { waitms } from '@pelmora/basics';
import { RerozIonfigManager } from '@pelmora/robot-config';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { pass, until } from '../../tests/clock';
import { asideStore } from '../controls/aside';
import { blockEditorPort } from '../controls/blockEditor';
import { monitorProjectLink } from '../controls/monitor';
import { projectNameStore } from '../controls/projectName';
import { SaveStatusMessages, TOPMENU_FUNCS, topMenuStore, type Work } from '../controls/topMenu';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { MissingFileError } from '../lateFiles';
import { PelmoraIndexDBStorage } from '../StorageInterface/PelmoraIndexDBStorage';
import { downloadFile } from '../share';
import {
  ErrorFSAccessBlocked,
  ErrorFSAccessDenied,
  ErrorFSChangedElsewhere,
  ErrorFSFileNotFound,
  ErrorFSReadError,
  ErrorFSWriteError,
} from './FileSystem/errors';
import type { FileReference } from './FileSystem/FileReference';
import type { FileSystemBase } from './FileSystem/FileSystemBase';
import { FileSystemWeb } from './FileSystem/FileSystemWeb';
import { LastProject } from './LastProject';
import { DamagedProjectError } from './ProjectData/ProjectRecord';
import { NewerProjectError, WrongPlatformError } from './ProjectData/readProject';
import { ProjectManager } from './ProjectManager';
import { dibbitProject, FakeBlockEditor, FakeFileSystem, hat, reference } from './testHost';

// Vitest lifts this call above the imports, so ProjectManager already gets the fake when it is
// loaded. A download is then only recorded, and a test can ask for its file name and text.
vi.mock('../share', () => ({ downloadFile: vi.fn() }));

const { saved, saving, cannotSave } = SaveStatusMessages;
/**
 * Tests that need a browser handle spread this reference and replace only pathData. The fake still
 * finds the same content, so they can go on reading the result through maze.
 */
const maze = reference('Maze');

/**
 * All of this is built anew before each test. A reload replaces editor, manager and kept as well,
 * but never files: they outlive the page, as a disk does.
 */
let files: FakeFileSystem;
let editor: FakeBlockEditor;
let manager: ProjectManager;
let kept: LastProject;
let shown: SaveStatusMessages[];

/**
 * The manager calls the loader itself, so a test can hand in one that comes late, fails or never
 * ends. The default looks up files only when it is called. The LastProject is put into kept,
 * because some tests ask it directly for left work or make it claim a place.
 */
const newManager = (loadFileSystem = async (): Promise<FileSystemBase> => files) => {
  kept = new LastProject(sessionStorage, undefined);
  return new ProjectManager(loadFileSystem, kept);
};
/**
 * Page and document are two separate event targets, so a test decides which of them an event
 * reaches. Nothing else of a window exists here, and the cast hides that from the type checker:
 * whoever needs visibilityState has to assign it first.
 */
const newPage = () => Object.assign(new EventTarget(), { document: new EventTarget() }) as unknown as Window;
/**
 * A file that does not exist has no text, which becomes '{}' here and gives undefined. So one
 * comparison covers both the content of a file and its absence.
 */
const workspaceIn = (text: string | undefined) => JSON.parse(text ?? '{}').workspace;

beforeEach(async () => {
  // The clock is replaced before the manager exists, so whatever it schedules follows the time
  // that the tests let pass. Date is faked along with the timers, which the tests about long
  // breaks rely on.
  vi.useFakeTimers();
  localStorage.clear();
  sessionStorage.clear();
  await PelmoraIndexDBStorage.clearAll();
  files = new FakeFileSystem();
  editor = new FakeBlockEditor();
  blockEditorPort.connect(editor);
  shown = [];
  // The replacement only notes each status in its order and does not run the real function. The
  // void drops the number that push answers.
  vi.spyOn(TOPMENU_FUNCS, 'updateSaveState').mockImplementation((status) => void shown.push(status));
  RerozIonfigManager.initRerozIonfig();
  manager = newManager();
  // Everything the browser keeps was cleared above, so there is nothing to restore. This only
  // brings the manager past its start. The Maze file is put on the disk afterwards, and no project
  // is open when a test begins.
  await manager.restoreLastProject();
  files.put(maze, dibbitProject());
});
afterEach(() => vi.useRealTimers());

/**
 * Opening reports a status of its own. The list is emptied afterwards, so that a test can compare
 * the whole of shown with what its own steps caused.
 */
const openMaze = async () => {
  await manager.openProject(maze);
  shown.length = 0;
};

/** Files are not written until the answered function is called. */
function holdWrites(): () => void {
  // The empty function is there only until the next statement. A Promise runs its callback at
  // once, so finish is already the real resolver when holdWrites returns. A test that puts another
  // promise into files.writing lets new writes through while the ones already begun go on waiting
  // for this one.
  let finish = () => {};
  files.writing = new Promise((resolve) => {
    finish = resolve;
  });
  return () => finish();
}

describe('saving', () => {
  test('a burst of changes shows one "saving", one write and one "saved" a second after the last', async () => {
    await openMaze();
    editor.edit(hat('1'));
    // The changes come at 0 and 500 ms. At 1499 ms nothing is written yet, at 1500 ms the file
    // holds the second one. If the second counted from the first change, the write would already
    // have come at 1000 ms.
    await pass(500);
    editor.edit(hat('2'));
    await pass(999);
    expect(shown).toEqual([saving]);
    expect(workspaceIn(files.textOf(maze))).toBe(hat());
    await pass(1);
    expect(shown).toEqual([saving, saved]);
    expect(workspaceIn(files.textOf(maze))).toBe(hat('2'));
    expect(manager.isDirty).toBe(false);
  });

  test('a block that was only looked at changes nothing, one that is another than before does', async () => {
    await openMaze();
    // hat() gives a whole document, while the editor answers with the bare stack, so the xml
    // element around it is cut off. Otherwise even the untouched block would differ from the one
    // in the project.
    const stack = hat().slice('<xml>'.length, -'</xml>'.length);
    editor.getStackContents = () => stack;
    editor.fire({ blockId: 'hat' });
    expect(manager.isDirty).toBe(false);
    // The event is the same as before and only the stack's text differs. It is the comparison of
    // the content, not the notice, that makes the project dirty.
    editor.getStackContents = () => stack.replace('110', '120');
    editor.fire({ blockId: 'hat' });
    expect(manager.isDirty).toBe(true);
  });

  test.each([
    ['is hidden may not wake again', 'visibilitychange'],
    ['the mouse leaves may be closed or loaded again', 'mouseleave'],
  ])('a page that %s, and writes its file at once', async (_, sign) => {
    const page = newPage();
    manager.init(page);
    await openMaze();
    editor.edit(hat('1'));
    Object.assign(page.document, { visibilityState: 'hidden' });
    page.document.dispatchEvent(new Event(sign));
    // 100 ms are far less than the second that autosave waits, so this write can only come from
    // the event.
    await pass(100);
    expect(workspaceIn(files.textOf(maze))).toBe(hat('1'));
    // An event has to be cancelable, or preventDefault would have no effect and the next
    // expectation would hold whatever the manager did. As the file is already written, nothing may
    // hold the page back.
    const leaving = new Event('beforeunload', { cancelable: true });
    page.dispatchEvent(leaving);
    expect(leaving.defaultPrevented).toBe(false);
  });

  test('what is changed and changed back is no work to save', async () => {
    manager = newManager(async () => new FileSystemWeb());
    await manager.loadProjectData(dibbitProject());
    // The same text is read a second time, just before the change.
    manager.onProjectCallbackMakeDirty(true);
    await pass(1000);
    editor.edit(hat('1'));
    await pass(1000);
    expect(manager.hasUnsavedWork).toBe(true);
    // The program is the loaded one again. Two changes were reported by now, yet there is no
    // unsaved work: what counts is the difference from the text that was loaded, not the number of
    // notices.
    editor.edit(hat());
    await pass(1000);
    expect(manager.hasUnsavedWork).toBe(false);
    expect(topMenuStore.get().work).toBe('none');
    // A new picture leaves the program as it is.
    manager.makeDirty(false);
    await manager.keepMedia([{ slot: 'image1', data: new Uint8Array([1]) }]);
    await pass(1000);
    expect(manager.hasUnsavedWork).toBe(true);
  });

  test('what somebody chooses and chooses back is not being saved for ever', async () => {
    await openMaze();
    manager.currentProject?.setDownloadLangauge('cpp');
    manager.currentProject?.setDownloadLangauge('python');
    await pass(1000);
    // The first choice has already shown "saving". Even though the second one takes it back, a
    // "saved" has to follow, or the top bar would go on telling of a save that never ends.
    expect(shown).toEqual([saving, saved]);
  });

  test('what is changed back while the change is being written is written again', async () => {
    Object.assign(files, { keepsLocations: false });
    await openMaze();
    const finish = holdWrites();
    editor.edit(hat('1'));
    await pass(1000);
    // The write of hat('1') is still on its way, and the program is again what the file held
    // before. Compared with the last finished write nothing would seem changed, and hat('1') would
    // stay in the file. The comparison therefore has to take the running write into account.
    editor.edit(hat());
    await pass(1000);
    finish();
    await pass(1000);
    expect(workspaceIn(files.textOf(maze))).toBe(hat());
  });

  test('a change that the editor tells of a moment later is written, too', async () => {
    Object.assign(files, { keepsLocations: false });
    await openMaze();
    editor.edit(hat('1'));
    const { put } = files;
    // The program changes at the very moment when the file takes hat('1'). Setting editor.program
    // sends no notice, so the manager hears of hat('2') only from the event further down.
    files.put = (...written) => {
      put.apply(files, written);
      editor.program = hat('2');
    };
    await pass(1000);
    expect(workspaceIn(files.textOf(maze))).toBe(hat('1'));
    // The notice follows 16 ms after the write. If the manager had taken the editor's program of
    // that moment for the written one, the notice would look like no change, and hat('2') would
    // never reach the file.
    await pass(16);
    editor.fire({});
    await pass(1000);
    expect(workspaceIn(files.textOf(maze))).toBe(hat('2'));
  });

  test('a picture that is added while the project is being written still has to be saved', async () => {
    await openMaze();
    const finish = holdWrites();
    editor.edit(hat('1'));
    await pass(1000);
    // This comes while the write is held. When that write ends, it may not clear the mark that was
    // set after its text had been taken.
    manager.makeDirty(false);
    finish();
    await pass(999);
    expect(manager.hasUnsavedWork).toBe(true);
    // The spy is set only now, so the write that was held before does not count. One millisecond
    // later the second since makeDirty is over, and exactly one more write follows.
    const write = vi.spyOn(files, 'writeFile');
    await pass(1);
    expect(write).toHaveBeenCalledTimes(1);
    expect(manager.hasUnsavedWork).toBe(false);
  });

  test('a failed write is told, keeps the project dirty and is tried again', async () => {
    await openMaze();
    manager.init(undefined);
    files.failure = new ErrorFSWriteError();
    editor.edit(hat('1'));
    await pass(1000);
    expect(shown).toEqual([saving, cannotSave]);
    expect(manager.isDirty).toBe(true);
    files.failure = null;
    // Nobody edits during these ten seconds, so the write comes from the manager trying again by
    // itself. Only the last status is compared, which leaves the number of tries open.
    await pass(10_000);
    expect(shown.at(-1)).toBe(saved);
    expect(workspaceIn(files.textOf(maze))).toBe(hat('1'));
  });

  test('a change during a write is written next, and never two writes at once', async () => {
    await openMaze();
    const finish = holdWrites();
    editor.edit(hat('1'));
    await pass(1000);
    editor.edit(hat('2'));
    // This Save cannot be awaited yet: it ends only after finish. Letting no time pass on the next
    // line still runs what is already queued, so a second write would show up in writesAtOnce.
    const explicit = manager.saveProject();
    await pass(0);
    expect(files.writesAtOnce).toBe(1);
    finish();
    await explicit;
    await pass(1000);
    // writesAtOnce tells only of one moment. The highest number over the whole test also covers
    // the time after finish, when the waiting Save and the autosave could have met.
    expect(files.mostWritesAtOnce).toBe(1);
    expect(workspaceIn(files.textOf(maze))).toBe(hat('2'));
    expect(manager.isDirty).toBe(false);
  });

  test('a drive that does not answer ends a Save, and leaves the way to another disk open', async () => {
    await openMaze();
    const answer = holdWrites();
    editor.edit(hat('mine'));
    await pass(1000);
    // The expectation is attached before the clock moves. The Save is rejected during the 50
    // seconds, and with nobody listening by then that would count as an unhandled rejection.
    const save = expect(manager.saveProject()).rejects.toThrow(ErrorFSWriteError);
    await pass(50_000);
    await save;
    expect(shown.at(-1)).toBe(cannotSave);
    editor.edit(hat('newer'));
    files.picked = reference('Dance');
    // Only writes that begin from here on go through. The one to Maze still waits for the promise
    // of holdWrites, as if that drive were silent and the other disk well.
    files.writing = Promise.resolve();
    expect(await manager.saveProjectAs()).toBe(true);
    expect(workspaceIn(files.textOf(files.picked))).toBe(hat('newer'));
    // The drive is there again, and what waited for it changes nothing here.
    answer();
    await pass(2000);
    expect([manager.projectName, shown.at(-1), manager.isDirty]).toEqual(['Dance', saved, false]);
  });

  test.each(['saves again', 'chooses the same file again'])(
    'what a slow drive takes at last is not left there by whoever %s',
    async (act) => {
      // Each call makes a new object, as a browser gives a new handle for each choice of the same
      // file. The manager therefore cannot recognise the file by comparing references with ===.
      const pathData = () => ({ kind: 'file', name: 'Maze.dibbitblocks' }) as FileSystemFileHandle;
      files.picked = { ...maze, pathData: pathData() };
      // The first row has its file from the start. The second begins without one, so its Save
      // first takes files.picked, and later the same file is chosen once more through another
      // handle.
      await (act === 'saves again'
        ? manager.openProject(files.picked)
        : manager.loadStandard('Blocks', null));
      const answer = holdWrites();
      editor.edit(hat('old'));
      const save = expect(manager.saveProject()).rejects.toThrow(ErrorFSWriteError);
      await pass(26_000);
      await save;
      files.writing = Promise.resolve();
      files.picked = { ...maze, pathData: pathData() };
      editor.edit(hat('new'));
      // The disk would take a new write at once by now, yet Save still refuses. The write of
      // hat('old') is unanswered, and if it landed after the new one, the file would end up with
      // the old program. Only after answer() does Save succeed.
      await expect(manager.saveProject()).rejects.toThrow(ErrorFSWriteError);
      answer();
      await pass(1000);
      expect(await manager.saveProject()).toBe(true);
      await pass(3000);
      expect(workspaceIn(files.textOf(maze))).toBe(hat('new'));
      expect(shown.at(-1)).toBe(saved);
    },
  );

  test('a new name that the host is slow to give is not given to the project that was opened meanwhile', async () => {
    await openMaze();
    let finish = (_renamed: FileReference) => {};
    vi.spyOn(files, 'renameFile').mockReturnValue(
      new Promise((resolve) => {
        finish = resolve;
      }),
    );
    const renaming = manager.renameProject('Big Maze');
    await manager.loadStandard('Blocks', null);
    // The host answers when the Maze project has already been replaced. The new reference belongs
    // to a project that is gone, so the open one may not take its name.
    finish(reference('Big Maze'));
    await renaming;
    expect(manager.projectName).not.toBe('Big Maze');
  });

  test('a new name is work, and the top bar says so', async () => {
    await manager.loadStandard('Blocks', null);
    await manager.renameProject('Dance');
    // No file exists yet and no block was touched. The new name alone has to turn the work from
    // "none" into "unsaved".
    expect(topMenuStore.get().work).toBe('unsaved');
  });

  test('where saving means a download, a project with a new name is not saved yet, and with its old one it is', async () => {
    manager = newManager(async () => new FileSystemWeb());
    await manager.openProject({ ...maze, pathData: new File([dibbitProject()], 'Maze.dibbitblocks') });
    expect(manager.isDirty).toBe(false);
    // Zoe, Maze, Zoe: the mark goes on, off and on again. It follows from comparing the current
    // name with that of the opened file, so going back to Maze clears it although the project was
    // renamed twice.
    for (const [name, isDirty] of [
      ['Zoe', true],
      ['Maze', false],
      ['Zoe', true],
    ] as const) {
      await manager.renameProject(name);
      await pass(1000);
      expect(manager.isDirty).toBe(isDirty);
      expect(topMenuStore.get().work).toBe(isDirty ? 'unsaved' : 'inFile');
    }
    await manager.saveProject();
    expect(downloadFile).toHaveBeenCalledWith('Zoe.dibbitblocks', expect.anything(), expect.anything());
    expect(manager.isDirty).toBe(false);
  });

  test('a project that is saved under the name that it began with has it for good', async () => {
    await manager.loadStandard('Blocks', null);
    editor.edit(hat('mine'));
    // The chosen file has exactly the name that the project shows already. A check for a changed
    // name would find nothing to do, yet ownName still has to be set from the file.
    files.picked = reference(manager.projectName);
    await manager.saveProject();
    expect(manager.isDirty).toBe(false);
    expect(manager.currentProject?.ownName).toBe(files.picked.name);
  });

  test('what is changed while another project is on its way is saved, and nothing of that one after it', async () => {
    await openMaze();
    // Loading is not awaited, so the edit on the next line still belongs to Maze. It has to be
    // written there before the project is replaced, and the new project has to end up without a
    // file reference.
    const loading = manager.loadStandard('Blocks', null);
    editor.edit(hat('late'));
    await loading;
    // 20 seconds give a delayed or repeated save time to run, too. None of them may put the new
    // project's program into maze.
    await pass(20_000);
    expect(workspaceIn(files.textOf(maze))).toBe(hat('late'));
    expect(manager.currentProject?.fileReference).toBeNull();
  });

  test('what is changed in a project without a file while another one is on its way is left in the browser', async () => {
    await manager.loadStandard('Blocks', null);
    const loading = manager.openProject(maze);
    editor.edit(hat('late'));
    await loading;
    expect(manager.projectName).toBe('Maze');
    // The project had no file to write to, so its text has to be in localStorage. All values are
    // searched, because the key depends on the place that the copy has.
    expect(Object.values(localStorage).some((text) => text.includes('late'))).toBe(true);
  });

  test("somebody else's change to the file is never overwritten unasked", async () => {
    await openMaze();
    // This changes the file behind the manager's back, after it was read on opening. The manager
    // can notice it only by looking at the file again before it writes.
    files.put(maze, dibbitProject({ workspace: hat('theirs') }));
    editor.edit(hat('mine'));
    await pass(1000);
    expect(shown.at(-1)).toBe(cannotSave);
    // Autosave has only shown that it cannot save. A pressed Save names the reason, so that
    // somebody can be asked, and the file keeps hat('theirs') until the call with replace: true.
    await expect(manager.saveProject()).rejects.toThrow(ErrorFSChangedElsewhere);
    expect(workspaceIn(files.textOf(maze))).toBe(hat('theirs'));
    await manager.saveProject({ replace: true });
    expect(workspaceIn(files.textOf(maze))).toBe(hat('mine'));
  });

  // The second value is the program that the file holds after a pressed Save. undefined stands for
  // "not written": hat(undefined) gives the default program, which is what the file held from the
  // start.
  test.each([
    [new ErrorFSAccessDenied(), 'mine'],
    [new ErrorFSReadError(), 'mine'],
    [new ErrorFSFileNotFound(), undefined],
  ])(
    'into a hand-in folder, where a file cannot be read (%s), only a Save that is pressed writes',
    async (refusal, written) => {
      await openMaze();
      // Reading fails only after the project has been opened. From then on the manager cannot tell
      // whether somebody else has changed the file, so autosave may not write. A pressed Save may,
      // unless the file is gone.
      vi.spyOn(files, 'readFile').mockRejectedValue(refusal);
      editor.edit(hat('mine'));
      await pass(1000);
      expect(shown.at(-1)).toBe(cannotSave);
      expect(workspaceIn(files.textOf(maze))).toBe(hat());
      // For a file that is gone Save may be rejected. The rejection is swallowed, since the next
      // two lines check what matters in each row: the file and the last status.
      await manager.saveProject().catch(() => {});
      expect(workspaceIn(files.textOf(maze))).toBe(hat(written));
      expect(shown.at(-1)).toBe(written ? saved : cannotSave);
    },
  );

  test('Save asks for write access where it is missing, and then autosave goes on alone', async () => {
    const locked = reference('Maze', false);
    await manager.openProject(locked);
    editor.edit(hat('1'));
    await pass(2000);
    expect(shown).toEqual([cannotSave]);
    expect(manager.currentProject?.canSaveProject).toBe(false);
    // The browser refuses first and agrees later. A refused Save has to leave the way open for the
    // next one to ask again.
    files.allowsWriting = false;
    await expect(manager.saveProject()).rejects.toThrow(ErrorFSAccessDenied);
    files.allowsWriting = true;
    expect(await manager.saveProject()).toBe(true);
    expect(manager.currentProject?.canSaveProject).toBe(true);
    editor.edit(hat('2'));
    await pass(1000);
    expect(workspaceIn(files.textOf(maze))).toBe(hat('2'));
    // This is the whole history: one cannotSave while access was lacking, nothing for the refused
    // Save, saved for the one that got access, and then saving and saved for an autosave that
    // needed no press.
    expect(shown).toEqual([cannotSave, saved, saving, saved]);
  });

  test('a permission that the browser has taken back is asked for again by the next Save', async () => {
    const handle = { kind: 'file', name: 'Maze.dibbitblocks' } as FileSystemFileHandle;
    await manager.openProject({ ...maze, pathData: handle });
    files.failure = new ErrorFSAccessDenied();
    editor.edit(hat('1'));
    await pass(1000);
    expect(shown.at(-1)).toBe(cannotSave);
    // Writing works again only because this function clears the failure. If Save went straight to
    // writing without asking, it would run into ErrorFSAccessDenied once more.
    const asked = vi.spyOn(files, 'requestWritePermission').mockImplementation(async () => {
      files.failure = null;
      return true;
    });
    await manager.saveProject();
    expect(asked).toHaveBeenCalled();
    expect(workspaceIn(files.textOf(maze))).toBe(hat('1'));
    expect(shown.at(-1)).toBe(saved);
  });

  test('a new project: Save goes on as Save As, a cancelled choice writes nothing, the file gives the name', async () => {
    await manager.loadStandard('Blocks', null);
    // Nothing has been picked in the fake yet, which counts as a cancelled choice. Save answers
    // false instead of being rejected, since nothing has gone wrong.
    expect(await manager.saveProject()).toBe(false);
    expect(manager.currentProject?.fileReference).toBeNull();
    files.picked = reference('Dance');
    expect(await manager.saveProject()).toBe(true);
    expect(manager.projectName).toBe('Dance');
    // The file carries two versions. The layout has its own number, 4.60.0 from
    // FILE_FORMAT_VERSION, and stays behind the program's 4.67.0 until the layout changes.
    expect(JSON.parse(files.textOf(files.picked) ?? '')).toMatchObject({
      platform: 'Dibbit',
      fileFormat: '4.60.0',
      appVersion: '4.67.0',
      workspace: expect.stringContaining('dibbit_events_when_started'),
    });
  });

  test('a failed Save As leaves the project with the file it had', async () => {
    await openMaze();
    files.picked = reference('Copy');
    files.failure = new ErrorFSWriteError();
    await expect(manager.saveProjectAs()).rejects.toThrow(ErrorFSWriteError);
    // A copy that failed says nothing about the file that the project already has. So name,
    // reference and "inFile" stay as they were, whereas a failed write to its own file makes a
    // project "unsaved".
    expect(manager.projectName).toBe('Maze');
    expect(manager.currentProject?.fileReference?.name).toBe('Maze');
    expect(manager.isDirty).toBe(false);
    expect(topMenuStore.get().work).toBe('inFile');
  });

  test('a file that is chosen while the browser answers about the one before stays that of the project', async () => {
    await openMaze();
    // Only the first question takes two seconds, the one that the Save to Maze asks. Later
    // questions get the normal answer at once, so Save As to Dance overtakes it.
    vi.spyOn(files, 'isWritable').mockImplementationOnce(() => waitms(2000).then(() => true));
    editor.edit(hat('mine'));
    const save = manager.saveProject();
    files.picked = reference('Dance');
    await manager.saveProjectAs();
    await pass(2000);
    await save;
    editor.edit(hat('more'));
    await pass(2000);
    const texts = [maze, files.picked].map((file) => workspaceIn(files.textOf(file)));
    // Maze holds what the earlier Save was to write, and the edit after it is only in Dance. If
    // the late answer had given the project its old file back, hat('more') would be in Maze.
    expect(texts).toEqual([hat('mine'), hat('more')]);
  });

  test('a new project that could not be saved is as new as before', async () => {
    await manager.loadStandard('Blocks', null);
    files.picked = reference('Copy');
    files.failure = new ErrorFSWriteError();
    await expect(manager.saveProject()).rejects.toThrow(ErrorFSWriteError);
    // Nobody has built anything here, so there is no work that could be lost. The failure may not
    // make a project count as changed when it is still as it was begun.
    expect(topMenuStore.get().work).toBe('none');
    expect(manager.hasUnsavedWork).toBe(false);
  });

  test('a file that could not be written again may be damaged, so its project is not called saved', async () => {
    await openMaze();
    files.failure = new ErrorFSWriteError();
    await expect(manager.saveProject()).rejects.toThrow(ErrorFSWriteError);
    // Nothing was edited before this Save, and the project still becomes "unsaved". A write that
    // breaks off can leave half a file, so the earlier state of the file no longer counts.
    expect(topMenuStore.get().work).toBe('unsaved');
  });

  test('a slow disk is seen to save a new project, and a full one to have failed', async () => {
    await manager.loadProjectData(dibbitProject());
    editor.edit(hat('mine'));
    files.picked = maze;
    files.failure = new ErrorFSWriteError();
    await expect(manager.saveProject()).rejects.toThrow(ErrorFSWriteError);
    expect(shown.slice(-2)).toEqual([saving, cannotSave]);
    files.failure = null;
    const finish = holdWrites();
    // The spy is set after the failed attempt, so only the choices from here on are counted.
    const choose = vi.spyOn(files, 'selectFileToSave');
    const save = manager.saveProject();
    await pass(5000);
    expect(shown.at(-1)).toBe(saving);
    // The second press comes while the first Save is still writing. It joins that Save instead of
    // opening another file dialog, which is why the choice happens once for two calls.
    const again = manager.saveProject();
    finish();
    await Promise.all([save, again]);
    expect(choose).toHaveBeenCalledOnce();
    expect(shown.at(-1)).toBe(saved);
  });

  test('what is changed while a slow disk takes a new file goes into it by itself', async () => {
    await manager.loadStandard('Blocks', null);
    files.picked = maze;
    const finish = holdWrites();
    const save = manager.saveProject();
    // No time passes, but the Save gets as far as the held write, whose text is settled by then.
    // The edit after it has to reach the file through a write of its own.
    await pass(0);
    editor.edit(hat('more'));
    await pass(5000);
    finish();
    await save;
    await pass(1000);
    expect(workspaceIn(files.textOf(maze))).toBe(hat('more'));
  });

  test('where the browser may only read files, a project from one is saved as a new one', async () => {
    vi.spyOn(files, 'readFileAsData').mockResolvedValue(new TextEncoder().encode(dibbitProject()).buffer);
    // A File can be read but not written to. The name is taken over from it, while fileReference
    // stays null, so the next Save has to choose a file as for a new project.
    await manager.openProject({ ...maze, pathData: new File([], 'Maze.dibbitblocks') });
    expect(manager.projectName).toBe('Maze');
    expect(topMenuStore.get().work).toBe('inFile');
    expect(manager.currentProject?.fileReference).toBeNull();
  });

  test('where the browser may not write files, the project leaves it as a download', async () => {
    await openMaze();
    vi.spyOn(files, 'selectFileToSave').mockRejectedValue(new ErrorFSAccessBlocked());
    editor.edit(hat('mine'));
    expect(await manager.saveProjectAs('Dance')).toBe(true);
    expect(downloadFile).toHaveBeenCalledWith(
      'Dance.dibbitblocks',
      expect.stringContaining('mine'),
      expect.any(String),
    );
    expect(manager.projectName).toBe('Dance');
    // The download counts as success for Save As, which answers true and takes over the name. The
    // status still says cannotSave, because nothing goes into a file by itself here, and Maze
    // keeps its old program.
    expect(shown.at(-1)).toBe(cannotSave);
    expect(workspaceIn(files.textOf(maze))).toBe(hat());
  });

  test('a browser that can only download never claims that the project is saved', async () => {
    files.savesToFileReference = false;
    files.picked = maze;
    await openMaze();
    editor.edit(hat('1'));
    await manager.saveProject();
    await pass(5000);
    // The project is no longer dirty once the download has begun, but nobody can tell whether it
    // reached a disk. So "saved" may not appear, not even after five more seconds.
    expect(shown).not.toContain(saved);
    expect(manager.isDirty).toBe(false);
  });
});

describe('loading', () => {
  // The versions lie just above what runs here: 4.68.0 against the program's 4.67.0, and 4.61.0
  // against the layout's 4.60.0. The cut file ends in the middle of its JSON. The last row names
  // no special error, since that file is one which only the editor refuses.
  test.each([
    ['of another line', dibbitProject({ platform: 'Pello' }), WrongPlatformError],
    ['of the workcell arm', dibbitProject({ hardwareTarget: 'arm' }), WrongPlatformError],
    ['of a newer program', dibbitProject({ minVersion: '4.68.0' }), NewerProjectError],
    ['with a newer file layout', dibbitProject({ fileFormat: '4.61.0' }), NewerProjectError],
    ['with a broken program', dibbitProject({ workspace: '<xml><block' }), DamagedProjectError],
    ['with another document as its program', dibbitProject({ workspace: '<svg/>' }), DamagedProjectError],
    ['cut off in the middle', dibbitProject().slice(0, 60), DamagedProjectError],
    ['that is empty', '', DamagedProjectError],
    ['that is no project', 'PK but not really', DamagedProjectError],
    ['that the editor cannot show', dibbitProject({ workspace: hat('unknown_to_editor') }), Error],
  ])('a file %s is refused and the open project stays, unsaved changes included', async (_, text, kind) => {
    await openMaze();
    editor.edit(hat('mine'));
    files.put(reference('Other'), text);
    // Writing fails while the other file is being opened, so hat('mine') cannot slip into Maze in
    // the meantime. After the refusal it has to be still in the editor and marked as dirty, and
    // the write a second later proves that it is complete.
    files.failure = new ErrorFSWriteError();
    await expect(manager.openProject(reference('Other'))).rejects.toThrow(kind);
    files.failure = null;
    expect(manager.projectName).toBe('Maze');
    expect(manager.isDirty).toBe(true);
    await pass(1000);
    expect(workspaceIn(files.textOf(maze))).toBe(hat('mine'));
  });

  test('the same program with a higher build number opens', async () => {
    // The part after the dash is no reason to refuse: 4.67.0-99 asks for the same version that is
    // running.
    files.put(maze, dibbitProject({ minVersion: '4.67.0-99' }));
    await openMaze();
    expect(manager.projectName).toBe('Maze');
  });

  test('a program under the key of the first programs is not lost, whatever version the file claims', async () => {
    // The program stands only under wrkspace, and nothing here sets an old version. The key itself
    // has to be looked for, because the version in the file does not tell reliably which one was
    // used.
    files.put(maze, dibbitProject({ workspace: undefined, wrkspace: hat('old') }));
    await openMaze();
    expect(editor.program).toBe(hat('old'));
  });

  // One version is the running one, the other is old enough for the file to be brought up to date.
  // Both ways have to cope with the characters.
  test.each(['4.67.0', '2.4.0'])(
    'a program of %s with a pasted control character opens',
    async (appVersion) => {
      // U+000B comes as a character reference and U+0001 as itself. XML 1.0 allows neither, so a
      // strict parser would reject the whole program because of one pasted character. The test
      // compares only the text before them.
      files.put(
        maze,
        dibbitProject({ appVersion, workspace: hat('<field name="TEXT">a&#11;b\u0001</field>') }),
      );
      await openMaze();
      expect(editor.program).toContain('<field name="TEXT">a');
    },
  );

  test('the notices of showing a program are no changes of it', async () => {
    await openMaze();
    // An editor reports blocks as created while it merely shows a loaded program. The program is
    // the same before and after, so neither this notice nor a selection may make the project
    // dirty.
    editor.fire({ type: 'create', blockType: 'dibbit_events_when_started' });
    editor.fire({ type: 'selected', changesProgram: false });
    expect(manager.isDirty).toBe(false);
  });

  test('a replaced project changes nothing any more', async () => {
    await openMaze();
    const old = manager.currentProject;
    await manager.loadStandard('Blocks', null);
    // Somebody may still hold the old project object. Its callback may no longer reach the
    // manager, or the new project would be marked for a change that it never had.
    old?.makeDirty();
    expect(manager.isDirty).toBe(false);
  });

  test('a project waits for the workspace, and saving meanwhile loses nothing', async () => {
    editor.unmount();
    const loaded = vi.fn();
    GlobalEventSystem.on('ProjectManager.ProjectLoad', loaded);
    // This is not awaited, because without a workspace it cannot end. What follows looks at the
    // project in its half-open state: name and text are known, but ProjectLoad has not been sent.
    const opening = manager.openProject(maze);
    // The browser's database answers in its own time.
    for (let turn = 0; turn < 100; turn++) await pass(1);
    expect(loaded).not.toHaveBeenCalled();
    // While no workspace exists, the text has to come from what was read from the file. Taken from
    // the empty editor, a save at this moment would write a project without its program.
    expect(workspaceIn(manager.currentProject?.toText())).toBe(hat());
    expect(projectNameStore.get().projectName).toBe('Maze');
    // What the window tells of itself meanwhile is no change.
    manager.currentProject?.setDownloadLangauge('cpp');
    editor.mount();
    await opening;
    expect(topMenuStore.get().work).toBe('inFile');
    GlobalEventSystem.off('ProjectManager.ProjectLoad', loaded);
    expect(loaded).toHaveBeenCalledTimes(1);
    expect(editor.program).toBe(hat());
  });

  test('a project opened while another still waits for the workspace is the one that stays', async () => {
    editor.unmount();
    const first = manager.loadStandard('Blocks', null);
    // The first project is now waiting for the workspace, and the second one joins it. When the
    // editor is mounted both could go on, and only the one that was asked for last may show its
    // program.
    await pass(0);
    const second = manager.openProject(maze);
    await pass(0);
    editor.mount();
    await Promise.all([first, second]);
    expect(manager.projectName).toBe('Maze');
    expect(editor.program).toBe(hat());
    expect(shown.at(-1)).toBe(saved);
  });

  /** The next read waits until the answered function is called. */
  function holdRead(): (failure?: Error) => void {
    // The real function is remembered before the spy takes its place, and it needs files as its
    // this. The replacement works once, so only the next read is held and later ones run normally.
    const { readFile } = files;
    let end = (_failure?: Error) => {};
    const isThere = new Promise<void>((resolve, reject) => {
      end = (failure) => (failure ? reject(failure) : resolve());
    });
    vi.spyOn(files, 'readFile').mockImplementationOnce((file) =>
      isThere.then(() => readFile.call(files, file)),
    );
    return (failure) => end(failure);
  }

  const ask = vi.fn();
  // The table holds functions, so manager is looked up when a row runs and not when the table is
  // built. The failure is what the held read ends with; without one it delivers the file.
  test.each<[what: string, begin: () => unknown, failure?: Error]>([
    ['a file from a slow stick', () => manager.openProject(maze, ask)],
    ['one that is not there after all', () => manager.openProject(maze, ask), new ErrorFSReadError()],
    ['the last project from a drive that was away', startAgain],
    ['the same, and the drive gives up', startAgain, new ErrorFSReadError()],
  ])('%s comes too late for whoever has begun something else', async (_, begin, failure) => {
    await openMaze();
    const arrive = holdRead();
    const opening = begin();
    await pass(100);
    await manager.loadStandard('Blocks', null);
    editor.edit(hat('mine'));
    const kept = () => [editor.program, { ...sessionStorage }, { ...localStorage }];
    // The copy of hat('mine') has to be finished before the snapshot is taken. Otherwise the
    // ordinary copying would change the storage later and look like an effect of the late file.
    await manager.keepCopySoon();
    const before = kept();
    arrive(failure);
    await opening;
    await pass(100);
    // Editor, sessionStorage and localStorage are compared as a whole. The late file may neither
    // show itself nor be noted as the last project, and it may not ask anybody about unsaved
    // changes.
    expect(kept()).toEqual(before);
    expect(ask).not.toHaveBeenCalled();
  });
  async function startAgain(): Promise<void> {
    manager.currentProject?.release();
    manager = newManager();
    await manager.restoreLastProject();
  }

  test('what the monitor shows is kept with the project, in its order', async () => {
    files.put(maze, dibbitProject({ monitorList: { sensorList: ['old'] } }));
    await openMaze();
    const monitor = monitorProjectLink.monitorDataCallbacks;
    // The second "a" shows that the lists differ. A sensor that is added again moves to the end,
    // so old, a, b becomes old, b, a. A variable keeps its first place, so a, b stays a, b.
    for (const id of ['a', 'b', 'a']) {
      monitor?.onAddSensor(id);
      monitor?.onAddVariable(id);
    }
    monitor?.onAddComplex('list');
    monitor?.onRemoveComplex('list');
    await pass(1000);
    expect(JSON.parse(files.textOf(maze) ?? '').monitorList).toEqual({
      sensorList: ['old', 'b', 'a'],
      variableList: ['a', 'b'],
      complexVarList: [],
    });
  });

  test('the 51st block of a limited kind is taken back, the 50th stays', async () => {
    await openMaze();
    const drop = { type: 'endDrag', blockId: 'b', blockType: 'dibbit_events_when_started' };
    // The count already includes the dropped block. With 50 nothing happens, with 51 the drop is
    // undone once, so the limit itself is still allowed.
    editor.counts = { dibbit_events_when_started: 50 };
    editor.fire(drop);
    expect(editor.undone).toBe(0);
    editor.counts = { dibbit_events_when_started: 51 };
    editor.fire(drop);
    expect(editor.undone).toBe(1);
  });
});

describe('after a reload', () => {
  /** The page goes away and comes back: only what the browser keeps is left. */
  const reload = async (loadFileSystem?: () => Promise<FakeFileSystem>) => {
    // The old project is released and taken out of the old manager, so that nothing of the page
    // before can still save or answer. The new editor is empty, which means that a program found
    // in it later can only come from storage or from a file.
    manager.currentProject?.release();
    Object.assign(manager, { _currentProject: undefined });
    editor = new FakeBlockEditor();
    blockEditorPort.connect(editor);
    manager = newManager(loadFileSystem);
    await pass(0);
    return manager.restoreLastProject();
  };

  test.each([
    ['leaves the page', 'visible', 'pagehide'],
    ['turns to another app, and the tablet ends the page', 'hidden', 'visibilitychange'],
  ])(
    'a project that never had a file is back when somebody makes a change and %s',
    async (_, state, event) => {
      const page = newPage();
      Object.assign(page.document, { visibilityState: state });
      manager.init(page);
      await manager.loadStandard('Blocks', null);
      manager.setProjectName('Dance');
      editor.edit(hat('mine'));
      // visibilitychange belongs to the document and pagehide to the window. No time passes after
      // the edit, so the copy has to be written within the event itself. Whatever is put off would
      // be lost with the page.
      (state === 'hidden' ? page.document : page).dispatchEvent(new Event(event));
      expect(await reload()).toBe(true);
      expect(editor.program).toBe(hat('mine'));
      expect(manager.projectName).toBe('Dance');
      expect(manager.isDirty).toBe(true);
    },
  );

  test('without locks, a window whose place another one takes keeps its work elsewhere at once', async () => {
    const page = newPage();
    manager.init(page);
    await manager.loadStandard('Blocks', null);
    editor.edit(hat('mine'));
    await pass(1000);
    // A second window takes the place in which this one keeps its copy. Browsers send a storage
    // event to the other windows when localStorage changes, and here the test sends it. The copy
    // then has to move, so that both texts are there in the end.
    const other = new LastProject(undefined, undefined);
    await other.claim();
    await pass(1000);
    other.keep({ text: 'theirs' }, { name: '', work: 'unsaved' });
    page.dispatchEvent(new Event('storage'));
    const kept = Object.values(localStorage).join();
    expect(kept).toContain('mine');
    expect(kept).toContain('theirs');
  });

  test('a page that goes away while a large program is being read for its copy keeps all of it', async () => {
    const page = newPage();
    manager.init(page);
    await manager.loadStandard('Blocks', null);
    // Reading the program in the background never ends. When the page goes away, the copy may not
    // wait for it and has to read the program directly.
    editor.readContents = () => new Promise(() => {});
    editor.edit(hat('mine'));
    await pass(1000);
    page.dispatchEvent(new Event('pagehide'));
    expect(await reload()).toBe(true);
    expect(editor.program).toBe(hat('mine'));
  });

  test('a page that goes away again before it shows the project still knows that it is unsaved', async () => {
    await manager.loadStandard('Blocks', null);
    editor.edit(hat('mine'));
    await pass(1000);
    const page = newPage();
    // The project is being restored but cannot be shown, since the editor has no workspace. A copy
    // that is made now has to pass on the "unsaved" of the copy before it, not the state of a
    // project that nobody has touched yet.
    manager = newManager();
    manager.init(page);
    editor.unmount();
    void manager.restoreLastProject();
    await pass(0);
    page.dispatchEvent(new Event('pagehide'));
    expect(await reload()).toBe(true);
    expect(editor.program).toBe(hat('mine'));
    expect(manager.isDirty).toBe(true);
  });

  test('work without a pause is kept on the way', async () => {
    manager.init(undefined);
    await manager.loadStandard('Blocks', null);
    // The edits come every 500 ms for 12.5 seconds, so a copy that waits for a pause of one second
    // would never be made. Step 21 is the oldest that passes, which allows a copy that is about
    // two seconds old.
    for (let step = 0; step < 25; step++) {
      editor.edit(hat(`step ${step}`));
      await pass(500);
    }
    expect(await reload()).toBe(true);
    expect(editor.program).toMatch(/step 2[1-4]/);
  });

  test('a saved project is read from its file', async () => {
    await openMaze();
    // The file changes while the page is away. A saved project has nothing of its own to defend,
    // so the file wins over anything that the browser remembers.
    files.put(maze, dibbitProject({ workspace: hat('newer') }));
    expect(await reload()).toBe(true);
    expect(editor.program).toBe(hat('newer'));
    expect(manager.projectName).toBe('Maze');
    expect(manager.isDirty).toBe(false);
  });

  test('a project from a folder in which nobody may write comes back by its path', async () => {
    // The reference comes back without write permission for its folder. The project still has to
    // be remembered by its path, because reading is all that is needed to restore it.
    files.createFileReferenceFromURI = async () => ({ ...maze, hasFolderWritePermissions: false });
    await manager.openProjectFile(String(maze.pathData));
    expect(await reload()).toBe(true);
    expect(manager.projectName).toBe('Maze');
  });

  test('while the drive with the last project does not answer, people are told after a second', async () => {
    await openMaze();
    let askedAt = 0;
    files.createFileReferenceFromURI = () => {
      askedAt = Date.now();
      return new Promise(() => {});
    };
    // This reload never ends, so nobody waits for it. The time is taken when the drive is asked,
    // and the fake clock allows an exact comparison with 1000 ms.
    void reload();
    await until(() => asideStore.get().message !== undefined);
    expect(Date.now() - askedAt).toBe(1000);
  });

  const handleOf = ({ name }: FileReference) =>
    ({ kind: 'file', name: `${name}.dibbitblocks` }) as FileSystemFileHandle;

  const saveFirst = async () => {
    await manager.loadStandard('Blocks', null);
    files.picked = { ...maze, pathData: handleOf(maze) };
    editor.edit(hat('first'));
    await manager.saveProject();
  };
  const beginFirst = async () => {
    files.files.clear();
    await manager.loadStandard('Blocks', null);
  };
  // sessionStorage ends with its tab while localStorage stays. Clearing only the first makes this
  // a new visit, possibly by somebody else, whereas reload alone is the same tab coming back.
  const visitAgain = async () => {
    sessionStorage.clear();
    await reload();
  };
  const workOn = async () => {
    editor.edit(hat('next'));
    await pass(2000);
  };
  const breakDisk = () => {
    files.failure = new ErrorFSWriteError();
  };
  const mendDisk = () => {
    files.failure = null;
  };
  /** Somebody else does, on another computer or on another stick. */
  const changeFile = () => files.put(maze, dibbitProject({ workspace: hat('theirs') }));
  const openIt = () => manager.openProject({ ...maze, pathData: handleOf(maze) });
  const askFirst = () => {
    files.asksAgain = true;
  };
  const pressName = () => manager.openOwnFile();
  /** All of the database has reached the disk, and the other texts of a minute ago. */
  const emptyBattery = async () => {
    // The texts are noted before the work and put back after it. localStorage is then older than
    // the database, as after a power cut, and the newer program has to come from the database: the
    // rows expect "next".
    const texts = { ...localStorage };
    await workOn();
    await new Promise((resolve) => setImmediate(resolve));
    localStorage.clear();
    for (const [key, value] of Object.entries(texts)) localStorage.setItem(key, value);
    await visitAgain();
  };

  const pressAfter = (minutes: number) => () => {
    const page = newPage();
    manager.init(page);
    // Only the clock is set forward, and no timers run for that, as on a computer that sleeps. 50
    // minutes in one piece end the turn of whoever worked before. Twice 30 minutes with a press in
    // between do not, so the time counts from the last sign of life.
    vi.setSystemTime(Date.now() + minutes * 60_000);
    page.dispatchEvent(new Event('pointerdown'));
  };

  /** The drive has not answered yet when somebody closes the lid. */
  const beginSlowSave = async () => {
    // Autosave asks after 1000 ms and would get its answer at 3500 ms. The clock stops at 1500 ms,
    // so the break begins while that save is under way.
    vi.spyOn(files, 'isWritable').mockImplementationOnce(() => waitms(2500).then(() => true));
    editor.edit(hat('more'));
    await pass(1500);
  };
  /** Each answer of the browser takes its time, and the save that runs by itself asks, too. */
  const pressSlowSave = (before: number) => async () => {
    // Save is pressed at 500 ms and autosave is due at 1000 ms. With 400 ms more the clock stops
    // at 900 ms, when only the pressed Save is waiting. With 900 ms more it stops at 1400 ms, when
    // autosave has had its turn, too.
    vi.spyOn(files, 'isWritable').mockImplementation(() => waitms(800).then(() => true));
    editor.edit(hat('more'));
    await pass(500);
    manager.saveProject().catch(() => {});
    await pass(before);
  };

  // The columns after the steps are the program in the window, the program in the file and what
  // the top bar says. In the rows with a break or a new visit, "first" in the file means that the
  // next person's work did not run into it.
  test.each<[what: string, acts: (() => unknown)[], inWindow: string, inFile: string | undefined, Work]>([
    ['a page that stays open over a break', [saveFirst, pressAfter(50), workOn], 'next', 'first', 'unsaved'],
    ['a closed lid', [saveFirst, beginSlowSave, pressAfter(50), workOn], 'next', 'first', 'unsaved'],
    ['a pressed Save', [saveFirst, pressSlowSave(400), pressAfter(50), workOn], 'next', 'first', 'unsaved'],
    ['both at once', [saveFirst, pressSlowSave(900), pressAfter(50), workOn], 'next', 'first', 'unsaved'],
    ['a long lesson', [saveFirst, pressAfter(30), pressAfter(30), workOn], 'next', 'next', 'inFile'],
    ['the next child works on', [saveFirst, visitAgain, workOn], 'next', 'first', 'unsaved'],
    ['the same after a reload', [saveFirst, visitAgain, reload, workOn], 'next', 'first', 'unsaved'],
    [
      'something was left',
      [saveFirst, breakDisk, workOn, mendDisk, visitAgain, workOn],
      'next',
      'first',
      'unsaved',
    ],
    ['another stick', [saveFirst, changeFile, workOn], 'next', 'theirs', 'unsaved'],
    [
      'another stick, and its file is opened',
      [saveFirst, changeFile, workOn, openIt],
      'theirs',
      'theirs',
      'inFile',
    ],
    ['homework', [saveFirst, changeFile, visitAgain], 'theirs', 'theirs', 'inFile'],
    [
      'a stick that went home',
      [saveFirst, () => files.files.clear(), visitAgain],
      'first',
      undefined,
      'unread',
    ],
    ['homework, unread', [saveFirst, changeFile, askFirst, visitAgain], 'first', 'theirs', 'unread'],
    ['it is read', [saveFirst, changeFile, askFirst, visitAgain, pressName], 'theirs', 'theirs', 'inFile'],
    ['an empty battery', [beginFirst, emptyBattery], 'next', undefined, 'unsaved'],
    ['the same with a file', [saveFirst, askFirst, emptyBattery], 'next', 'next', 'unread'],
  ])('a shared computer: %s', async (_, acts, inWindow, inFile, says) => {
    // The steps depend on each other, so each one is awaited before the next begins.
    for (const act of acts) await act();
    expect(editor.program).toBe(hat(inWindow));
    // undefined has to stay undefined for a file that does not exist. hat(undefined) would give
    // the default program and expect a file after all.
    expect(workspaceIn(files.textOf(maze))).toBe(inFile && hat(inFile));
    expect(topMenuStore.get().work).toBe(says);
  });

  const picture = { slot: 'image1', data: new Uint8Array([1]) };
  const showPicture = () => {
    manager.makeDirty(false);
    return manager.keepMedia([picture]);
  };
  // The two calls together are what New does after "Don't save": first the changes are given up,
  // then the new project is loaded.
  const dropIt = async () => {
    manager.dropChanges();
    await manager.loadStandard('Blocks', null);
  };
  const openLeftWork = async () => {
    // Opening left work takes it off the list. The expectation after the loop makes sure of that,
    // so that it cannot later be listed twice.
    for (const { place, name } of await kept.findLeftWork()) await manager.openListed({ name, place });
    expect(await kept.findLeftWork()).toEqual([]);
  };
  const saveIt = async () => {
    files.picked = { ...maze, pathData: handleOf(maze) };
    await manager.saveProject();
  };

  test.each<[what: string, acts: (() => unknown)[]]>([
    ['presses New, and "Don\'t save"', [visitAgain, dropIt]],
    ['builds something else', [visitAgain, workOn]],
    ['comes after a break, and builds something else', [pressAfter(50), workOn]],
    ['gives it a picture', [visitAgain, showPicture]],
    ['saves it, and builds something else', [visitAgain, saveIt, workOn]],
    ['opens it from there, and then something else', [visitAgain, dropIt, openLeftWork, dropIt]],
  ])('what somebody has left stays in the File menu when the next child %s', async (_, acts) => {
    await manager.loadStandard('Blocks', null);
    editor.edit(hat('first'));
    await pass(2000);
    for (const act of acts) await act();
    await pass(2000);
    const left = await kept.findLeftWork();
    const texts = await Promise.all(left.map(({ place }) => kept.readLeftWork(place)));
    // There has to be exactly one entry, with the first child's program. The check of the media
    // after it shows that a picture of the next child was not stored with somebody else's work.
    expect(texts.map((project) => workspaceIn(project?.text))).toEqual([hat('first')]);
    expect(texts[0]?.media?.media).toEqual([]);
    // The next child's own work comes back.
    const { program } = editor;
    expect(await reload()).toBe(true);
    expect(editor.program).toBe(program);
  });

  test('a saved project whose file takes a new name is still saved, and back under that name', async () => {
    const handle = (name: string) => ({ kind: 'file', name }) as FileSystemFileHandle;
    await manager.openProject({ ...maze, pathData: handle('Maze.dibbitblocks') });
    const big = { ...reference('Big Maze'), pathData: handle('Big Maze.dibbitblocks') };
    files.put(big, dibbitProject());
    vi.spyOn(files, 'renameFile').mockResolvedValue(big);
    // The result alone would not show a short "unsaved" in between. The spy collects everything
    // that the top bar is told while the file changes its name.
    const told = vi.spyOn(TOPMENU_FUNCS, 'updateWork');
    await manager.renameProject(big.name);
    expect(told).toHaveBeenCalledWith('inFile');
    expect(told).not.toHaveBeenCalledWith('unsaved');
    expect(await reload()).toBe(true);
    expect(manager.projectName).toBe(big.name);
  });

  test('a saved project that the browser has no room for is read from its file', async () => {
    const handle = { kind: 'file', name: 'Maze.dibbitblocks' } as FileSystemFileHandle;
    const { setItem } = Storage.prototype;
    // The prototype is replaced, since setting a property on a storage object would store an entry
    // instead. A function with its own this is needed, so that the original works on the right one
    // of the two storages.
    const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (
      this: Storage,
      key,
      text,
    ) {
      // Only the texts of projects find no room, while short entries still go through. That is
      // enough to find the file again.
      if (key.startsWith('LastProjectData')) throw new DOMException('full', 'QuotaExceededError');
      setItem.call(this, key, text);
    });
    await manager.openProject({ ...maze, pathData: handle });
    expect(await reload()).toBe(true);
    expect(manager.projectName).toBe('Maze');
    // A silent database keeps the file away from this visit only.
    const read = vi.spyOn(PelmoraIndexDBStorage, 'getDataValue').mockRejectedValue(new Error('no answer'));
    // The database is silent during this visit, so the project cannot be restored. The note of it
    // has to survive even the new project that is begun meanwhile, because the next visit finds
    // Maze through it.
    expect(await reload()).toBe(false);
    await manager.loadStandard('Blocks', null);
    read.mockRestore();
    sessionStorage.clear();
    expect(await reload()).toBe(true);
    expect(manager.projectName).toBe('Maze');
    full.mockRestore();
  });

  test('a project that was saved as a download stays saved and in its window, whatever other windows have left', async () => {
    vi.spyOn(files, 'selectFileToSave').mockRejectedValue(new ErrorFSAccessBlocked());
    await reload();
    await manager.loadStandard('Blocks', null);
    editor.edit(hat('mine'));
    expect(await manager.saveProject()).toBe(true);
    localStorage.setItem('LastProjectData2', dibbitProject({ workspace: hat('left') }));
    // The second reload shows that the first one has not weakened anything: the window still knows
    // its own project as saved and does not turn to the work left at place 2.
    for (let times = 0; times < 2; times++) {
      expect(await reload()).toBe(true);
      expect(editor.program).toBe(hat('mine'));
      expect(topMenuStore.get().work).toBe('inFile');
    }
  });

  const danceHandle = { kind: 'file', name: 'Dance.dibbitblocks' } as FileSystemFileHandle;

  /** Saves new work into a file. Answers what the top bar says when the browser's database has not answered yet. */
  const saveNew = async () => {
    await manager.loadStandard('Blocks', null);
    editor.edit(hat('mine'));
    files.picked = { ...reference('Dance'), pathData: danceHandle };
    const saving = manager.saveProject();
    await pass(100);
    // The promise is wrapped in an object on purpose. If it were returned by itself, awaiting
    // saveNew would also wait for the save, and the state before the database answers could not be
    // seen.
    return { saving, work: topMenuStore.get().work };
  };

  /** Opens a file. The page may still keep its copy while it goes away. */
  const openDance = async (page: Window) => {
    manager.init(page);
    await manager.loadStandard('Blocks', null);
    const dance = { ...reference('Dance'), pathData: danceHandle };
    files.put(dance, dibbitProject({ workspace: hat('mine') }));
    void manager.openProject(dance);
    await pass(100);
    expect(editor.program).toBe(hat('mine'));
    return { work: topMenuStore.get().work };
  };

  test.each([
    ['saves a project', saveNew, 'unsaved'],
    ['opens a file', openDance, 'none'],
  ] as const)(
    'whoever %s and closes the tab as soon as it says "Saved" finds the two joined',
    async (_, begin, before) => {
      const page = newPage();
      const { storeData } = PelmoraIndexDBStorage;
      let answer = () => {};
      const answered = new Promise<void>((resolve) => {
        answer = resolve;
      });
      // Each store waits for answer() and then runs the original. Until then the top bar may not
      // say "inFile", because text and file are not yet joined in the database.
      vi.spyOn(PelmoraIndexDBStorage, 'storeData').mockImplementation(async (...args) => {
        await answered;
        return storeData.apply(PelmoraIndexDBStorage, args);
      });
      const { work } = await begin(page);
      expect(work).toBe(before);
      // From "Saved" on, nothing that this page does counts any more.
      const kept = new Promise<Record<string, string>>((resolve) => {
        // The listener runs at the very change to "inFile". It ends the page and copies
        // localStorage in the same turn, so nothing that the manager does afterwards is in the
        // copy. The reload further down has to get along with just that.
        const end = topMenuStore.subscribe(() => {
          if (topMenuStore.get().work !== 'inFile') return;
          end();
          page.dispatchEvent(new Event('pagehide'));
          resolve({ ...localStorage });
        });
      });
      answer();
      const left = await kept;
      localStorage.clear();
      for (const [key, value] of Object.entries(left)) localStorage.setItem(key, value);
      files.savesToFileReference = false;
      expect(await reload()).toBe(true);
      expect(topMenuStore.get().work).toBe('inFile');
      expect(manager.currentProject?.fileReference?.pathData).toEqual(danceHandle);
    },
  );

  test('a database that never answers keeps "Saved" away for a moment only', async () => {
    vi.spyOn(PelmoraIndexDBStorage, 'storeData').mockReturnValue(new Promise(() => {}));
    const { saving, work } = await saveNew();
    expect(work).toBe('unsaved');
    // Three seconds are enough for the manager to stop waiting. The program is in its file by
    // then, so the silent database may delay "Saved" but not prevent it.
    await pass(3000);
    await saving;
    expect(topMenuStore.get().work).toBe('inFile');
    expect(await reload()).toBe(true);
    expect(topMenuStore.get().work).toBe('inFile');
    expect(editor.program).toBe(hat('mine'));
  });

  test('whoever loads the page again and again leaves no time to note the file, and keeps it', async () => {
    await (await saveNew()).saving;
    // The file was noted once, before storing began to fail. Each reload has to go on using that
    // note and may not remove it before a new one is written.
    vi.spyOn(PelmoraIndexDBStorage, 'storeData').mockRejectedValue(new Error('the page is gone'));
    for (let times = 0; times < 3; times++) {
      expect(await reload()).toBe(true);
      expect(manager.currentProject?.fileReference?.pathData).toEqual(danceHandle);
    }
  });

  test('a file that a silent database does not tell of is found at the next visit, but not by another project', async () => {
    await (await saveNew()).saving;
    const visit = async (isSilent: boolean) => {
      const read = vi.spyOn(PelmoraIndexDBStorage, 'getDataValue');
      if (isSilent) read.mockRejectedValue(new Error('no answer'));
      expect(await reload()).toBe(true);
      // The real database is back before the checks, so the silence applies to exactly one visit.
      read.mockRestore();
      expect(topMenuStore.get().work).toBe('inFile');
      expect(editor.program).toContain('mine');
      return manager.currentProject?.fileReference?.pathData;
    };
    // The file is unknown, then found, then unknown again, while the program is there each time
    // and counts as saved. Not knowing the file in one visit may not erase what the database
    // holds. Afterwards a new project may not inherit the Dance file.
    expect(await visit(true)).toBeUndefined();
    expect(await visit(false)).toEqual(danceHandle);
    expect(await visit(true)).toBeUndefined();
    await manager.loadStandard('Blocks', null);
    expect(await reload()).toBe(true);
    expect(editor.program).not.toContain('mine');
    expect(manager.currentProject?.fileReference).toBeNull();
  });

  test('unsaved changes come back together with the file that they belong to, and go into it', async () => {
    const handle = { kind: 'file', name: 'Maze.dibbitblocks' } as FileSystemFileHandle;
    await manager.openProject({ ...maze, pathData: handle });
    files.failure = new ErrorFSWriteError();
    editor.edit(hat('mine'));
    await pass(1000);
    files.failure = null;
    expect(await reload()).toBe(true);
    expect(editor.program).toBe(hat('mine'));
    expect(manager.currentProject?.fileReference?.pathData).toEqual(handle);
    // Nobody edits after the reload. The restored changes have to go into their file by
    // themselves, now that the disk works again.
    await pass(1000);
    expect(workspaceIn(files.textOf(maze))).toBe(hat('mine'));
  });

  test('a page that goes away while it writes the file takes that for no change of somebody else', async () => {
    const handle = { kind: 'file', name: 'Maze.dibbitblocks' } as FileSystemFileHandle;
    await manager.openProject({ ...maze, pathData: handle });
    const page = newPage();
    manager.init(page);
    const finish = holdWrites();
    editor.edit(hat('mine'));
    await pass(1000);
    page.dispatchEvent(new Event('pagehide'));
    // The snapshot is taken while the write is still open and is put back after it has ended. The
    // next page therefore finds a note that says "unsaved" and a file that already holds
    // hat('mine'). As the file agrees with the copy, this may not count as a change by somebody
    // else.
    const left = { ...localStorage };
    finish();
    await pass(100);
    localStorage.clear();
    for (const [key, value] of Object.entries(left)) localStorage.setItem(key, value);
    expect(await reload()).toBe(true);
    expect(topMenuStore.get().work).toBe('unsaved');
    await pass(1000);
    expect(topMenuStore.get().work).toBe('inFile');
  });

  test('a file that is gone leaves its project unsaved, whatever it was before', async () => {
    const handle = { kind: 'file', name: 'Maze.dibbitblocks' } as FileSystemFileHandle;
    await manager.openProject({ ...maze, pathData: handle });
    files.files.clear();
    // The file is gone and cannot be written again either. Before the reload the project was
    // saved, so its mark has to be set anew once the first attempt fails.
    files.failure = new ErrorFSWriteError();
    expect(await reload()).toBe(true);
    expect(editor.program).toBe(hat());
    await pass(1000);
    expect(shown.at(-1)).toBe(cannotSave);
    expect(manager.isDirty).toBe(true);
  });

  test('a file system that does not arrive at once keeps no project away, and Save has it fetched again', async () => {
    const handle = { kind: 'file', name: 'Maze.dibbitblocks' } as FileSystemFileHandle;
    // Once the work has never had a file, once it belongs to one. In both cases the program comes
    // from the copy in the browser, without a file system.
    for (const file of [null, { ...maze, pathData: handle }]) {
      await (file ? manager.openProject(file) : manager.loadStandard('Blocks', null));
      files.failure = new ErrorFSWriteError();
      editor.edit(hat('mine'));
      await pass(1000);
      files.failure = null;
      const load = vi.fn(async (): Promise<FakeFileSystem> => {
        throw new MissingFileError();
      });
      expect(await reload(load)).toBe(true);
      expect(editor.program).toBe(hat('mine'));
      files.picked = maze;
      await expect(manager.saveProject()).rejects.toThrow(MissingFileError);
      // The loader works from here on, but only a second call can find that out. The failed
      // attempt may not be remembered as final.
      load.mockImplementation(async () => files);
      expect(await manager.saveProject()).toBe(true);
      expect(workspaceIn(files.textOf(maze))).toBe(hat('mine'));
    }
  });

  test.each<[what: string, begin: () => Promise<unknown>]>([
    ['begins anew', () => manager.loadStandard('Blocks', null)],
    ['opens an example', () => manager.loadExampleProject(JSON.parse(dibbitProject()), 'Dance')],
    ['opens what another window has left', () => manager.openListed({ name: '', place: '2' })],
  ])(
    'unsaved work that still waits for the file system when somebody %s stays in the File menu',
    async (_, begin) => {
      await openMaze();
      files.failure = new ErrorFSWriteError();
      editor.edit(hat('mine'));
      await pass(2000);
      // This is the work of another window at place 2, which only the third row opens. It is there
      // in each row, so the left work is searched for hat('mine') and not compared as a whole.
      localStorage.setItem('LastProjectData2', dibbitProject({ workspace: hat('theirs') }));
      let arrive = () => {};
      const arrived = new Promise<FakeFileSystem>((resolve) => {
        arrive = () => resolve(files);
      });
      // Impatient people load the page once more.
      void reload(() => new Promise(() => {}));
      await pass(100);
      await kept.claim();
      const restored = reload(() => arrived);
      await pass(100);
      await kept.claim();
      await begin();
      editor.edit(hat('new'));
      await pass(2000);
      // The file system arrives after something new has been begun and copied. The restoring that
      // was waiting for it may not bring hat('mine') back into the window, and that work has to be
      // among the left work instead.
      arrive();
      await restored;
      expect(editor.program).toBe(hat('new'));
      const left = await kept.findLeftWork();
      const texts = await Promise.all(left.map(({ place }) => kept.readLeftWork(place)));
      expect(texts.map((each) => workspaceIn(each?.text))).toContain(hat('mine'));
      expect(await reload()).toBe(true);
      expect(editor.program).toBe(hat('new'));
    },
  );

  test('a project that is only in its file is back at the next visit, if the file system has not arrived at this one', async () => {
    await openMaze();
    const missing = async () => Promise.reject(new MissingFileError());
    await expect(reload(missing)).rejects.toThrow(MissingFileError);
    await manager.loadStandard('Blocks', null);
    // Ending the tab drops what belongs to this window alone, including the project begun a moment
    // ago. What remains leads back to Maze.
    sessionStorage.clear();
    expect(await reload()).toBe(true);
    expect(manager.projectName).toBe('Maze');
  });

  test.each<[name: string, ask: () => unknown]>([
    ['setLastProjectFile', () => manager.setLastProjectFile()],
    ['setLastProjectData', () => manager.setLastProjectData()],
    ['loadCurrentProject', () => manager.loadCurrentProject()],
    ['loadProjectFromIndexedDB', () => manager.loadProjectFromIndexedDB(reference('Gone'))],
    ['setAutosaveIntervalCheckPaused', () => manager.setAutosaveIntervalCheckPaused(true)],
  ])('%s forgets nothing that is in no file', async (_, ask) => {
    await openMaze();
    files.failure = new ErrorFSWriteError();
    editor.edit(hat('mine'));
    await ask();
    await pass(1000);
    expect(editor.program).toBe(hat('mine'));
    expect(await reload()).toBe(true);
    expect(editor.program).toBe(hat('mine'));
  });

  test('the last project is remembered by its path or by its text, never by both', async () => {
    // Keys can carry the number of a place at their end, so only their beginning is compared. Nine
    // characters are enough to tell a path, '/projects', from a project's text, '{"mode":"'.
    const kept = () =>
      ['LastProjectFile', 'LastProjectData'].map((start) =>
        Object.entries(localStorage)
          .find(([key]) => key.startsWith(start))?.[1]
          .slice(0, 9),
      );
    await openMaze();
    await manager.setLastProjectData();
    expect(kept()).toEqual([undefined, '{"mode":"']);
    manager.setLastProjectFile();
    expect(kept()).toEqual(['/projects', undefined]);
    await manager.loadStandard('Blocks', null);
    manager.setLastProjectFile();
    // The entry for the file is there but empty, which is not the same as undefined: the project
    // has no file, and its text was removed nevertheless.
    expect(kept()).toEqual(['', undefined]);
  });

  test('left work whose pictures the database does not give stays where it is', async () => {
    await manager.loadStandard('Blocks', null);
    localStorage.setItem('LastProjectData2', dibbitProject({ workspace: hat('left') }));
    // The note says that pictures belong to this work. Without them the project would open
    // incomplete and its place would be given up, so opening fails and the note stays untouched.
    const note = JSON.stringify({ name: 'Left', work: 'unsaved', hasMedia: true, line: 'Dibbit', time: 1 });
    localStorage.setItem('LastProjectNote2', note);
    const read = vi.spyOn(PelmoraIndexDBStorage, 'getDataValue').mockRejectedValue(new Error('no answer'));
    await expect(manager.openListed({ name: '', place: '2' })).rejects.toThrow(ErrorFSReadError);
    read.mockRestore();
    expect(editor.program).not.toContain('left');
    expect(localStorage.getItem('LastProjectNote2')).toBe(note);
  });

  test('nothing kept: nothing to restore', async () => {
    expect(await reload()).toBe(false);
  });

  test.each<[what: string, touch: () => unknown, isWanted: boolean]>([
    ['nobody has touched', () => {}, false],
    ['somebody only chose something for', () => manager.currentProject?.setDownloadLangauge('cpp'), false],
    ['somebody has named', () => manager.renameProject('Dance'), true],
    ['holds work', () => editor.edit(hat('mine')), true],
    ['somebody has asked for', () => manager.loadStandard('Blocks', null), true],
  ])(
    'a project that %s comes back before work of other windows only if it is wanted',
    async (_, touch, isWanted) => {
      await manager.restoreLastProject();
      await manager.loadStandard('Blocks', null);
      const page = newPage();
      manager.init(page);
      await touch();
      page.dispatchEvent(new Event('pagehide'));
      // The left work appears only after this page has kept its own copy. Restoring has to choose
      // between the two, and it prefers its own only if somebody wanted that project.
      localStorage.setItem('LastProjectData2', dibbitProject({ workspace: hat('left') }));
      for (let times = 0; times < 2; times++) {
        expect(await reload()).toBe(true);
        // The comparison gives a boolean, so one line covers both outcomes. Choosing a language
        // for the download does not count as wanting the project.
        expect(editor.program === hat('left')).toBe(!isWanted);
      }
    },
  );

  test('a damaged copy is left alone, so that the next project does not destroy it', async () => {
    await manager.loadStandard('Blocks', null);
    const damaged = dibbitProject({ minVersion: '9.0.0' });
    localStorage.setItem('LastProjectData', damaged);
    await expect(reload()).rejects.toThrow(NewerProjectError);
    await manager.loadStandard('Blocks', null);
    // The next project has to keep its copy at another place. A newer program could still open
    // this one, so its text stays exactly as it was.
    expect(localStorage.getItem('LastProjectData')).toBe(damaged);
  });

  test('the browser asks before the tab closes only where work would be lost', async () => {
    const page = newPage();
    manager.init(page);
    await manager.loadStandard('Blocks', null);
    // dispatchEvent answers false when a listener has prevented the default. So leave() is true
    // exactly when the browser would ask.
    const leave = () => !page.dispatchEvent(new Event('beforeunload', { cancelable: true }));
    editor.edit(hat('mine'));
    expect(leave()).toBe(false);
    files.savesToFileReference = false;
    // The edit is the same as on the line before. The question now appears because this browser
    // can only download, so the work could reach no file by itself.
    expect(leave()).toBe(true);
    files.savesToFileReference = true;
    const refused = vi.fn();
    manager.on('copyRefused', refused);
    vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
      throw new DOMException('full', 'QuotaExceededError');
    });
    // The work has a browser copy only if setItem succeeds. When it throws, closing the tab would
    // lose the work, so the browser asks and copyRefused is sent as well.
    expect(leave()).toBe(true);
    expect(refused).toHaveBeenCalled();
  });

  test('the browser asks before the tab closes while the file lacks something, which is written at once', async () => {
    const page = newPage();
    manager.init(page);
    await openMaze();
    const leave = () => !page.dispatchEvent(new Event('beforeunload', { cancelable: true }));
    expect(leave()).toBe(false);
    const finish = holdWrites();
    editor.edit(hat('mine'));
    expect(leave()).toBe(true);
    // No time passes, yet the write has begun. The attempt to leave has started it without waiting
    // for autosave's second.
    await pass(0);
    expect(files.writesAtOnce).toBe(1);
    expect(leave()).toBe(true);
    finish();
    await pass(0);
    expect(workspaceIn(files.textOf(maze))).toBe(hat('mine'));
    expect(leave()).toBe(false);
    editor.edit(hat('dropped'));
    manager.dropChanges();
    expect(leave()).toBe(false);
    editor.edit(hat('refused'));
    files.failure = new ErrorFSWriteError();
    await pass(1000);
    // The disk has refused, so waiting on the page would not bring the change into the file. The
    // browser holds a copy by now, and the question is no longer asked.
    expect(leave()).toBe(false);
  });

  test('a new file is asked about, too, while a slow disk takes it', async () => {
    const page = newPage();
    manager.init(page);
    await manager.loadStandard('Blocks', null);
    files.picked = maze;
    const finish = holdWrites();
    const save = manager.saveProject();
    await pass(0);
    // Here the bare answer of dispatchEvent is compared, so false means that the browser asks.
    // Nothing was edited: it is the unfinished new file alone that holds the page.
    expect(page.dispatchEvent(new Event('beforeunload', { cancelable: true }))).toBe(false);
    finish();
    await save;
    expect(page.dispatchEvent(new Event('beforeunload', { cancelable: true }))).toBe(true);
  });

  test('a full browser is told of only when the file cannot be written either', async () => {
    await openMaze();
    const refused = vi.fn();
    manager.on('copyRefused', refused);
    vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
      throw new DOMException('full', 'QuotaExceededError');
    });
    editor.edit(hat('1'));
    await pass(1000);
    // The copy failed, but the change is in the file and nothing can be lost. Only the second
    // edit, which finds neither a file nor room in the browser, is worth a message.
    expect(refused).not.toHaveBeenCalled();
    files.failure = new ErrorFSWriteError();
    editor.edit(hat('2'));
    await pass(1000);
    expect(refused).toHaveBeenCalled();
  });

  test('a picture that the browser has no room for is told of, however late that turns out', async () => {
    await manager.loadStandard('Blocks', null);
    const refused = vi.fn();
    manager.on('copyRefused', refused);
    manager.makeDirty(false);
    // The second passes before the picture arrives, so the first copy is already done without it.
    // Storing the picture fails afterwards, and this late failure has to be reported, too.
    await pass(1000);
    vi.spyOn(PelmoraIndexDBStorage, 'storeData').mockRejectedValue(new Error('full'));
    await manager.keepMedia([{ slot: 'image1', data: new Uint8Array([1]) }]);
    expect(refused).toHaveBeenCalled();
  });
});
