// @vitest-environment jsdom
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { pass } from '../../tests/clock';
import { asideStore } from '../controls/aside';
import { blockEditorPort } from '../controls/blockEditor';
import { MODALCONTROL } from '../controls/dialogs';
import { waitms } from '../helpers';
import {
  ErrorFSAccessDenied,
  ErrorFSFileNotFound,
  ErrorFSReadError,
  ErrorFSWriteError,
  ErrorFSWrongExtension,
} from './FileSystem/errors';
import { lastProject } from './LastProject';
import { dibbitProject, FakeBlockEditor, FakeFileSystem, hat, reference } from './testHost';

/**
 * vi.mock is lifted above the imports, and its factory may use only what is lifted with it. The
 * object therefore starts empty and gets its file system further down; the mock looks into it at
 * each call, not when it is defined.
 */
const host = vi.hoisted(() => ({ files: undefined as unknown }));
vi.mock('./FileSystem/FileSystem', () => ({ getInterface: async () => host.files }));

const files = new FakeFileSystem();
host.files = files;
/**
 * These modules are loaded by await import because static imports would run before host.files is
 * set, and whoever asked for the file system while loading would get undefined.
 */
const { projectManager } = await import('./ProjectManager');
const operations = await import('./projectOperations');
const { recentListStore } = await import('./recentList');

const editor = new FakeBlockEditor();
blockEditorPort.connect(editor);

/** Presses a button of the question as soon as it is shown. */
const answer = (label: string) => {
  // Listens until a dialog shows a button with this visible text, then stops, so one call answers
  // one question. Register it before the operation starts. The press waits for a microtask: by
  // then renderPrompt has returned, and ask holds the number of its question before a button's
  // handler runs.
  const stop = MODALCONTROL.store.subscribe(() => {
    const { dialog } = MODALCONTROL.store.get();
    const button = dialog?.buttons?.find((each) => each.label === label);
    if (!dialog || !button) return;
    stop();
    queueMicrotask(() => MODALCONTROL.press(dialog, button));
  });
};

// Each test starts with unsaved work: a project without a file whose program is hat('mine').
// loadStandard is called on the manager itself, so no question about the test before comes up.
// With picked at null, a file choice counts as cancelled until a test sets one.
beforeEach(async () => {
  localStorage.clear();
  files.failure = null;
  files.picked = null;
  await projectManager.loadStandard('Blocks', null);
  editor.edit(hat('mine'));
});

test.each([
  ['Cancel', 'cancelled', true],
  ["Don't save", 'done', false],
])('unsaved work: "%s" ends as %s', async (button, result, isStillThere) => {
  answer(button);
  expect(await operations.newProject()).toEqual({ result });
  expect(editor.program === hat('mine')).toBe(isStillThere);
});

test('what somebody has left before stays in the File menu, and the question says so', async () => {
  files.picked = reference('Maze');
  await projectManager.saveProject();
  // The failing disk also stops the quiet save in settleProject. Otherwise "more" would reach the
  // file on the way out and there would be nothing to ask about.
  files.failure = new ErrorFSWriteError();
  editor.edit(hat('more'));
  await projectManager.keepCopySoon();
  // Another visit id makes the open work somebody else's, so leaveProject takes the wording that
  // promises to keep it in the File menu.
  lastProject.visit.id = 'the next child';
  const asked = vi.spyOn(MODALCONTROL, 'renderPrompt');
  answer("Don't save");
  expect(await operations.newProject()).toEqual({ result: 'done' });
  // The menu has the file under the time of its last save, and what was left under another.
  expect(asked.mock.lastCall?.[0].message).toMatch(/“Maze” .* stays in the File menu/);
  expect(await lastProject.findLeftWork()).toHaveLength(1);
});

test('unsaved work: "Save" saves it first, and a cancelled file choice keeps it open', async () => {
  // No file is picked yet, so the save ends as cancelled, and replaceProject hands that on without
  // loading anything.
  answer('Save');
  expect(await operations.newProject()).toEqual({ result: 'cancelled' });
  expect(editor.program).toBe(hat('mine'));
  files.picked = reference('Mine');
  // The first answer was used up by the first question, so the second needs its own.
  answer('Save');
  expect(await operations.newProject()).toEqual({ result: 'done' });
  expect(JSON.parse(files.textOf(files.picked) ?? '').workspace).toBe(hat('mine'));
});

test('a project that is just being written to its first file is not asked about, nor written again', async () => {
  files.picked = reference('Slow');
  let finish = () => {};
  // The fake disk holds the write back until finish is called. Both operations start meanwhile,
  // without await, so newProject meets a save that is still running.
  files.writing = new Promise((resolve) => {
    finish = resolve;
  });
  const write = vi.spyOn(files, 'writeFile');
  const save = operations.saveProject();
  const next = operations.newProject();
  // Time enough for a wrong question to appear. settleProject must wait for the running write;
  // looking at hasUnsavedWork before that would find work that is about to be in the file.
  await waitms(20);
  expect(MODALCONTROL.store.get().dialog).toBeNull();
  finish();
  expect(await Promise.all([save, next])).toEqual([{ result: 'done' }, { result: 'done' }]);
  expect(write).toHaveBeenCalledOnce();
});

test('a choice that a project keeps is no work of its own', async () => {
  projectManager.currentProject?.setDownloadLangauge('cpp');
  answer("Don't save");
  expect(await operations.newProject()).toEqual({ result: 'done' });
  // The new project has nothing but this choice. No answer is registered here, so a question would
  // leave newProject waiting until the test times out.
  projectManager.currentProject?.setDownloadLangauge('cpp');
  expect(await operations.newProject()).toEqual({ result: 'done' });
  expect(MODALCONTROL.store.get().dialog).toBeNull();
});

test('a new project waits for the last one, which a slow browser is still bringing back', async () => {
  // Puts the manager in the state of a page that has just started and has no project yet.
  Object.assign(projectManager, { _currentProject: undefined });
  const stored = { name: 'Mine', text: dibbitProject({ workspace: hat('mine') }), work: 'unsaved' as const };
  const claim = vi.spyOn(lastProject, 'claim').mockImplementation(async () => {
    await waitms(20);
    return { path: '', fileReference: null, media: { media: [], isWhole: true }, ...stored };
  });
  // Not awaited: newProject has to wait by itself, through lastIsBack in settleProject. Without
  // that step it would see no unsaved work and replace the project that arrives 20 ms later.
  void projectManager.restoreLastProject();
  answer('Cancel');
  expect(await operations.newProject()).toEqual({ result: 'cancelled' });
  expect(editor.program).toBe(hat('mine'));
  claim.mockRestore();
});

test('a project that comes late takes the question about the one before with it, whose work stays in the File menu', async () => {
  const slow = reference('Slow');
  files.picked = slow;
  let arrive = () => {};
  // arrive gets its real function only once readFile is called, which is why the test waits for
  // that call before it goes on. Calling it earlier would run the empty one, and the read would
  // hang.
  const read = vi.spyOn(files, 'readFile').mockImplementation(async () => {
    await new Promise<void>((resolve) => {
      arrive = resolve;
    });
    return dibbitProject({ workspace: hat('slow') });
  });
  answer("Don't save");
  const opening = operations.openProject();
  await vi.waitFor(() => expect(read).toHaveBeenCalled());
  // The first "Don't save" let "mine" go, but it is still open while the slow file is read.
  // leaveProject takes that answer back with dropChanges(false) and asks again, and this time
  // nobody presses a button.
  const next = operations.newProject();
  await vi.waitFor(() => expect(MODALCONTROL.store.get().dialog).not.toBeNull());
  // Loading the project fires projectLoaded, on which ask closes its question; that counts as
  // cancel. So "slow" stays open, and "mine", no longer dropped, is found among the left work.
  arrive();
  expect(await opening).toEqual({ result: 'done' });
  await waitms(20);
  expect(MODALCONTROL.store.get().dialog).toBeNull();
  expect(await next).toEqual({ result: 'cancelled' });
  expect(editor.program).toBe(hat('slow'));
  const [left] = await lastProject.findLeftWork();
  expect((await lastProject.readLeftWork(left?.place ?? ''))?.text).toContain('mine');
  read.mockRestore();
});

test('a question that another dialog pushes aside counts as Cancel', async () => {
  const ending = operations.newProject();
  await vi.waitFor(() => expect(MODALCONTROL.store.get().dialog).not.toBeNull());
  MODALCONTROL.alert('something else');
  expect(await ending).toEqual({ result: 'cancelled' });
});

test('Open tells in plain words why a file is refused; a dismissed dialog says nothing', async () => {
  // Nothing is picked, so openProject ends before leaveProject and asks nothing about the unsaved
  // work.
  expect(await operations.openProject()).toEqual({ result: 'cancelled' });
  files.picked = reference('Other');
  files.put(files.picked, dibbitProject({ platform: 'Pello' }));
  answer("Don't save");
  expect(await operations.openProject()).toEqual({
    result: 'failed',
    message: expect.stringContaining('another robot'),
  });
  expect(editor.program).toBe(hat('mine'));
});

// confirmGame asks only if the game is older than all playgrounds. These rows fit an oldest
// playground whose name ends in 22: 2021 < 2022 asks, 2022 < 2022 does not.
test.each([
  ['2021', 'Cancel', 'cancelled'],
  ['2021', 'Continue', 'done'],
  ['2022', undefined, 'done'],
])(
  'a virtual project of the game of %s, answered with %s, ends as %s',
  async (tallyrunYear, button, result) => {
    // Without unsaved work leaveProject asks nothing, so the question about the game is the only
    // one that can come.
    projectManager.makeClean();
    files.picked = reference('Skills');
    files.put(files.picked, dibbitProject({ target: 'Virtual', tallyrunYear, workspace: hat('skills') }));
    if (button) answer(button);
    expect(await operations.openProject()).toEqual({ result });
    expect(editor.program === hat('mine')).toBe(result === 'cancelled');
  },
);

test.each([
  ['Cancel', 'cancelled'],
  ['Continue', 'done'],
])('a file of an older layout, answered with %s, ends as %s', async (button, result) => {
  projectManager.makeClean();
  files.picked = reference('Old');
  files.put(files.picked, dibbitProject({ fileFormat: '2.0.0', workspace: hat('old') }));
  answer(button);
  // replaceProject ignores what loading resolves to. A refusal in confirmFile must therefore reach
  // attempt as ErrorFSUserCanceledOperation, or it would be reported as done.
  expect(await operations.openProject()).toEqual({ result });
  expect(editor.program === hat('mine')).toBe(result === 'cancelled');
});

test.each([
  [new ErrorFSAccessDenied(), { body: { view: 'errorCode', code: 'ErrorFSAccessDenied' } }],
  [new ErrorFSWrongExtension(), { message: expect.stringContaining('“.dibbitblocks”') }],
])('a save that fails with %s names what it needs', async (failure, dialog) => {
  files.picked = reference('Maze');
  files.failure = failure;
  operations.tellOutcome(await operations.saveProject());
  expect(MODALCONTROL.store.get().dialog).toMatchObject(dialog);
  // No button was pressed, so the dialog would still be open when the next test starts.
  MODALCONTROL.close();
});

test('a recent project is the one that was chosen, though saving the one before changes the list', async () => {
  const dance = reference('Dance');
  files.put(dance, dibbitProject({ workspace: hat('dance') }));
  recentListStore.set({ projects: [{ name: 'Dance', file: dance }] });
  files.picked = reference('Mine');
  // Saving "Mine" changes the list while the operation runs. openRecentProject must take its entry
  // before that, since index 0 may mean another project afterwards.
  answer('Save');
  expect(await operations.openRecentProject(0)).toEqual({ result: 'done' });
  expect(editor.program).toBe(hat('dance'));
});

test('a drive that does not answer is told of after a second, and keeps nobody for more than half a minute', async () => {
  files.picked = reference('Network');
  await operations.saveProject();
  vi.useFakeTimers();
  // Runs even when an expectation fails. With the fake clock left on, the short waits of later
  // tests would not end.
  onTestFinished(() => void vi.useRealTimers());
  const noAnswer = async () => {
    await waitms(30_000);
    throw new ErrorFSReadError();
  };
  const read = vi.spyOn(files, 'readFile').mockImplementation(noAnswer);
  editor.edit(hat('more'));
  // The file is already being written when somebody leaves.
  await pass(10_000);
  answer("Don't save");
  const next = operations.newProject();
  await pass(900);
  expect(asideStore.get().message).toBeUndefined();
  // 900 ms after leaving there is no word yet; at 1100 ms there must be one.
  await pass(200);
  expect(asideStore.get().message).toContain('slow');
  await pass(21_000);
  // Loading a module takes real time, which the fake clock does not bring about.
  await vi.dynamicImportSettled();
  await pass(7000);
  // By now 29.1 seconds have passed since newProject began. The race gives next the win only if it
  // has already ended; otherwise the test fails at once with "still waiting" and does not hang.
  expect(await Promise.race([next, Promise.resolve('still waiting')])).toEqual({ result: 'done' });
  expect(asideStore.get().message).toBeUndefined();
  read.mockRestore();
});

test('a file from the list that all share waits for a Save, one that was used since one sat down does not', async () => {
  const theirs = reference('My Project');
  files.put(theirs, dibbitProject({ workspace: hat('theirs') }));
  // The entry was last used in another visit, so a quiet save must leave the file alone until
  // somebody says whose it is.
  recentListStore.set({ projects: [{ name: '', file: theirs, use: { visit: 'theirs', time: 1 } }] });
  answer("Don't save");
  await operations.openRecentProject(0);
  editor.edit(hat('mine'));
  expect(await projectManager.saveQuietly()).toBe(false);
  expect(JSON.parse(files.textOf(theirs) ?? '').workspace).toBe(hat('theirs'));
  answer("Yes, it's mine");
  await operations.saveProject();
  // Saving has marked the file as used in this visit. With that mark in the list, the reopened
  // file may be saved quietly without a question.
  const { use } = projectManager.currentProject?.fileReference ?? {};
  await operations.newProject();
  recentListStore.set({ projects: [{ name: '', file: theirs, use }] });
  await operations.openRecentProject(0);
  editor.edit(hat('more'));
  expect(await projectManager.saveQuietly()).toBe(true);
});

test('an example gets a name that its file can have', async () => {
  answer("Don't save");
  // Parsed first, because openExample takes a string for the base64 text of a project file.
  await operations.openExample(JSON.parse(dibbitProject()), 'Left/right: how far?');
  expect(projectManager.projectName).toBe('Left right how far');
});

test('a failed save says what to do next, also when it was on the way to another project', async () => {
  files.picked = reference('Maze');
  await operations.saveProject();
  editor.edit(hat('more'));
  files.failure = new ErrorFSFileNotFound();
  const told = { result: 'failed', message: expect.stringContaining('Save as') };
  // saveOrAsk turns a missing file into "Save as" only when the choice says isOurs. Here it does
  // not, so the error goes through to describeFailure, both from a direct Save and from the one in
  // leaveProject.
  expect(await operations.saveProject()).toEqual(told);
  answer('Save');
  expect(await operations.newProject()).toEqual(told);
  expect(editor.program).toBe(hat('more'));
});

test('changes that were dropped after a failed save stay out of the file, though the disk works again', async () => {
  files.picked = reference('Maze');
  await operations.saveProject();
  editor.edit(hat('dropped'));
  files.failure = new ErrorFSWriteError();
  // When the question appears, the disk recovers and the editor reports a late change. Only
  // dropChanges then stands between "dropped" and the file.
  const stop = MODALCONTROL.store.subscribe(() => {
    files.failure = null;
    // The editor tells of a change a moment later.
    editor.fire({});
  });
  answer("Don't save");
  expect(await operations.newProject()).toEqual({ result: 'done' });
  stop();
  expect(JSON.parse(files.textOf(files.picked) ?? '').workspace).toBe(hat('mine'));
});

test('a file changed by somebody else: "Save a copy" keeps both', async () => {
  const maze = reference('Maze');
  files.picked = maze;
  await operations.saveProject();
  files.put(maze, 'theirs');
  files.picked = reference('Copy');
  // Without a change of one's own, saveOrAsk would read the file again and not ask.
  editor.edit(hat('more'));
  const select = vi.spyOn(files, 'selectFileToSave');
  answer('Save a copy');
  expect(await operations.saveProject()).toEqual({ result: 'done' });
  // nameOfCopy finds no number in "Maze", takes it as 1 and proposes "Maze 2"; from "Maze 2" it
  // would make "Maze 3". The project is then named after the file that was really chosen.
  expect(select).toHaveBeenLastCalledWith(expect.objectContaining({ name: 'Maze 2' }));
  expect(files.textOf(maze)).toBe('theirs');
  expect(projectManager.projectName).toBe('Copy');
});

/** The project has come back to another child. Most browsers ask again then before they let the program write. */
const sitDownLater = (hasWritePermission = true) => {
  const { fileReference } = projectManager.currentProject ?? {};
  // Changes the reference the project holds, in place, so the next save sees a file from another
  // visit.
  Object.assign(fileReference ?? {}, { use: { visit: 'before', time: Date.now() }, hasWritePermission });
};

test.each([
  ["Yes, it's mine", 'Maze', true],
  ['No, a new file', 'Copy', true],
  ["Yes, it's mine", 'Maze', false],
  ['No, a new file', 'Copy', false],
])('the first Save at a new visit asks once whose file it is: "%s"', async (button, name, isWritable) => {
  const maze = reference('Maze');
  files.picked = maze;
  await operations.saveProject();
  sitDownLater(isWritable);
  files.picked = reference('Copy');
  editor.edit(hat('more'));
  answer(button);
  expect(await operations.saveProject()).toEqual({ result: 'done' });
  expect(JSON.parse(files.textOf(reference(name)) ?? '').workspace).toBe(hat('more'));
  editor.edit(hat('even more'));
  // No answer is registered for this second Save: the first one has settled whose file it is.
  expect(await operations.saveProject()).toEqual({ result: 'done' });
  expect(JSON.parse(files.textOf(reference(name)) ?? '').workspace).toBe(hat('even more'));
});

test('nobody is asked whose file it is once another project has come', async () => {
  files.picked = reference('Maze');
  await operations.saveProject();
  editor.edit(hat('more'));
  // The save hangs 100 ms in this check, long enough for another project to take its place.
  // saveOrAsk then sees that currentProject has changed and answers false, which becomes
  // cancelled.
  vi.spyOn(files, 'isWritable').mockImplementationOnce(() => waitms(100).then(() => true));
  const save = operations.saveProject();
  await waitms(20);
  lastProject.visit.id = 'who sits down later';
  answer("Don't save");
  expect(await operations.newProject()).toEqual({ result: 'done' });
  await waitms(200);
  expect(MODALCONTROL.store.get().dialog).toBeNull();
  expect(await save).toEqual({ result: 'cancelled' });
});

test.each([
  ['Save', 'is there', 'Maze'],
  ['Save a copy', 'is there', 'Copy'],
  ['Save', 'went home on a stick', 'Copy'],
])(
  'on the way to another project, one question is enough at a new visit: "%s", where the file %s',
  async (button, file, name) => {
    files.picked = reference('Maze');
    await operations.saveProject();
    // With the file gone, the save with isOurs meets ErrorFSFileNotFound and goes on to a file
    // choice, which gives "Copy".
    if (file !== 'is there') files.files.clear();
    sitDownLater();
    files.picked = reference('Copy');
    editor.edit(hat('more'));
    answer(button);
    const next = operations.newProject();
    await waitms(50);
    // Only one answer was registered. The question on leaving already covers whose file it is, so
    // a second one would still be open here.
    expect(MODALCONTROL.store.get().dialog).toBeNull();
    expect(await next).toEqual({ result: 'done' });
    expect(JSON.parse(files.textOf(reference(name)) ?? '').workspace).toBe(hat('more'));
  },
);

test('who has changed nothing here, and presses Save, sees what was made elsewhere', async () => {
  const maze = reference('Maze');
  files.picked = maze;
  await operations.saveProject();
  files.put(maze, dibbitProject({ workspace: hat('homework') }));
  // Nothing is dirty, so the changed file leads to openOwnFile instead of a question, and the Save
  // counts as done.
  expect(await operations.saveProject()).toEqual({ result: 'done' });
  expect(editor.program).toBe(hat('homework'));
});

test('Save as asks for the new file at once, and leaves the one before with all that was done until then', async () => {
  const [first, second] = [reference('First'), reference('Second')];
  files.picked = first;
  await operations.saveProjectAs();
  editor.edit(hat('newer'));
  files.picked = second;
  let finish = () => {};
  files.writing = new Promise((resolve) => {
    finish = resolve;
  });
  void projectManager.saveQuietly();
  const select = vi.spyOn(files, 'selectFileToSave');
  const saving = operations.saveProjectAs();
  // Browsers open their dialog only within seconds after a click, and a slow disk may take longer.
  await waitms(20);
  // Counted while the write to "First" is still held back: the file choice must not wait for it.
  const asked = select.mock.calls.length;
  finish();
  expect(asked).toBe(1);
  expect(await saving).toEqual({ result: 'done' });
  expect([first, second].map((file) => JSON.parse(files.textOf(file) ?? '').workspace)).toEqual([
    hat('newer'),
    hat('newer'),
  ]);
});

// Blanks alone are trimmed to an empty name, and "con" is a reserved device name on Windows. The
// last one has 90 characters but takes 270 bytes in UTF-8, more than the 255 that many file
// systems allow.
test.each(['', '  ', '../secret', 'a\\b', 'con', 'what?', '.hidden', '机'.repeat(90)])(
  'the name "%s" is refused',
  async (name) => {
    expect(await operations.renameProject(name)).toMatchObject({ result: 'failed' });
    // renameProject checks the name before it calls the manager, so a refused one changes nothing.
    expect(projectManager.projectName).toBe('My Project');
  },
);
