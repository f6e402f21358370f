// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { waitms } from '@pelmora/basics';
import { RerozIonfigManager } from '@pelmora/robot-config';
import { afterEach, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { pass as turnClock } from '../../tests/clock';
import { blockEditorPort } from '../controls/blockEditor';
import { SaveStatusMessages, TOPMENU_FUNCS, type Work } from '../controls/topMenu';
import { MissingFileError } from '../lateFiles';
import { PelmoraIndexDBStorage } from '../StorageInterface/PelmoraIndexDBStorage';
import { downloadFile } from '../share';
import program from '../version.json';
import { fileHandleDB } from './FileHandleDB';
import { ErrorFSAccessBlocked, ErrorFSOperationNotSupported, ErrorFSWriteError } from './FileSystem/errors';
import type { FileReference } from './FileSystem/FileReference';
import { LastProject } from './LastProject';
import { ProjectManager } from './ProjectManager';
import { recentProjects } from './RecentProjects';
import { recentListStore } from './recentList';
import { dibbitProject, FakeBlockEditor, FakeFileSystem, FakeLocks, hat, reference } from './testHost';

vi.mock('./FileSystem/FileSystem', () => ({ getInterface: async () => undefined }));
vi.mock('../share', () => ({ downloadFile: vi.fn() }));
vi.mock('../utils/uuid', () => ({ generateUUID: () => String(dice.throw()) }));

/** The same walk each time, so that a failure can be looked at again. */
const dice = vi.hoisted(() => ({
  state: 0,
  throw(): number {
    this.state = (Math.imul(this.state, 1_103_515_245) + 12_345) >>> 0;
    return this.state / 2 ** 32;
  },
}));
const random = () => dice.throw();
const oneOf = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)] as T;
const sometimes = (chance: number) => random() < chance;

/** The browser's database answers in its own time. */
async function realTime(): Promise<void> {
  for (let step = 0; step < 8; step++) await new Promise(setImmediate);
}

async function pass(ms: number): Promise<void> {
  await realTime();
  await turnClock(ms);
  await realTime();
}

/** Time passes until the work is done. */
async function until<Result>(work: Promise<Result>): Promise<Result> {
  let isDone = false;
  const end = work.finally(() => {
    isDone = true;
  });
  while (!isDone) await pass(10);
  return end;
}

const never = () => new Promise<never>(() => {});

async function noteOf(place = '') {
  const kept = localStorage.getItem(`LastProjectNote${place}`);
  // What had no room is in the browser's database.
  const copy = kept ? undefined : await PelmoraIndexDBStorage.getFileAsString(`LastProjectCopy${place}`);
  return JSON.parse(kept ?? copy?.split('\0')[2] ?? '{}');
}

const blocksIn = (program = ''): string[] => program.match(/\bblock\d+\b/g) ?? [];

/** How a host keeps projects: in the browser's files, in files known by a path, or lent until the app ends, or as downloads. */
type Saving = 'files' | 'files with paths' | 'lent files' | 'downloads' | 'downloads, as files are forbidden';

class Person {
  readonly files = new FakeFileSystem();
  readonly tabs: Tab[] = [];
  /** Every block that was made, and not thrown away on purpose. */
  readonly work = new Set<string>();
  /** The unsaved programs of closed windows, the one that was changed last at the end. */
  left: { place: string | undefined; program: string | undefined; changed: number }[] = [];
  /** Every program that was written into a file. Another window may have gone on in that file since. */
  readonly saved = new Set<string>();
  isStorageFull = false;
  /** So many blocks and files. */
  made = 0;
  /** The files that whoever sits here now has made. */
  private readonly own = new Set<string>();
  /** What stood in the windows when that child sat down, and how many blocks and files there were. */
  private found = { programs: [] as (string | undefined)[], made: 0 };
  /** Files of others that were written without a word. */
  readonly spoiled: string[] = [];
  /** What lies on the stick that is not plugged in. */
  otherStick = new Map<string, string>();
  /** The browser's texts as they have reached the disk. */
  private disk = { texts: {} as Record<string, string>, time: 0 };

  constructor(
    readonly locks: FakeLocks | undefined,
    private readonly saving: Saving,
  ) {
    const { files } = this;
    files.savesToFileReference = saving !== 'downloads';
    if (saving === 'lent files') {
      const lead = vi.fn().mockRejectedValue(new ErrorFSOperationNotSupported());
      Object.assign(files, {
        keepsLocations: false,
        reviveReference: lead,
        createFileReferenceFromURI: lead,
      });
    }
    if (saving === 'downloads, as files are forbidden')
      vi.spyOn(files, 'selectFileToSave').mockRejectedValue(new ErrorFSAccessBlocked());
    const { put } = files;
    files.put = (file, text) => {
      const { workspace } = JSON.parse(text);
      this.saved.add(workspace);
      // No download takes the place of another.
      const target = saving.startsWith('downloads') ? this.newFile() : file;
      if (files.textOf(target) === undefined) this.own.add(target.name);
      // What the child before has left may still be on its way.
      else if (!this.own.has(target.name) && !this.found.programs.includes(workspace))
        this.spoiled.push(target.name);
      put.call(files, target, text);
    };
    vi.mocked(downloadFile).mockImplementation((_, text) => files.put(this.newFile(), String(text)));
  }

  newBlock(): string {
    const block = `block${++this.made}`;
    this.work.add(block);
    return block;
  }

  newFile = (): FileReference => this.fileNamed(`File ${++this.made}`);

  /** Whoever sits here now chooses a file of their own. */
  chooseFile(): FileReference | undefined {
    const names = [...this.files.files.keys()]
      .map((name) => name.replace(/\..*$/, ''))
      .filter((name) => this.own.has(name));
    if (names.length === 0 || this.saving.startsWith('downloads')) return undefined;
    return this.fileNamed(oneOf(names));
  }

  private fileNamed(name: string): FileReference {
    const handle = { kind: 'file', name } as FileSystemFileHandle;
    if (this.saving === 'files') return { ...reference(name), pathData: handle };
    return this.saving.startsWith('downloads') ? { ...reference(name), pathData: null } : reference(name);
  }

  async openTab(session?: ReadonlyMap<string, string>): Promise<void> {
    const tab = new Tab(this, new Map(session));
    this.tabs.push(tab);
    await tab.open();
  }

  async closeTab(tab: Tab): Promise<void> {
    await tab.leave();
    this.forget(tab);
  }

  private forget(tab: Tab, isKilled = false): void {
    tab.end(isKilled);
    this.noteLeft(tab);
    this.tabs.splice(this.tabs.indexOf(tab), 1);
  }

  noteLeft({ hasLeftWork, place, editor, changed }: Tab): void {
    if (hasLeftWork) this.left.push({ place, program: editor.program, changed });
    this.left.sort((a, b) => a.changed - b.changed);
  }

  /** A window shows what others have left. Answers when that was changed last. */
  take(place: string | undefined): number | undefined {
    const found = this.left.find((each) => each.place === place);
    this.left = this.left.filter((each) => each !== found);
    return found?.changed;
  }

  /** On another day no window is open. */
  async visitAgain(): Promise<void> {
    await this.leave();
    await this.showNewest();
  }

  /** Over a weekend the server gets a newer program. */
  async update(): Promise<void> {
    program.version = `4.67.${++this.made}`;
    await this.visitAgain();
  }

  private async leave(): Promise<void> {
    for (const tab of [...this.tabs]) {
      tab.use();
      await this.closeTab(tab);
    }
    await pass(1000);
  }

  private async showNewest(): Promise<void> {
    const notes = await Promise.all(this.left.map(({ place }) => noteOf(place)));
    // What others have gone on with waits in the menu.
    const newest = this.left.filter((_, index) => notes[index].work && !notes[index].refusedBy).at(-1);
    await this.openTab();
    // Without locks, several windows show the same project, and each keeps a copy.
    if (newest && this.locks) expect(this.tabs[0]?.editor.program).toBe(newest.program);
  }

  /** Some leave the page open, and the next child sits down after a break. */
  async nextChild(): Promise<void> {
    const isOpen = sometimes(0.5);
    await (isOpen ? pass(10_000) : this.leave());
    this.own.clear();
    this.found = { programs: this.tabs.map(({ editor }) => editor.program), made: this.made };
    this.files.asksAgain = this.saving === 'files' && sometimes(0.5);
    if (isOpen) vi.setSystemTime(Date.now() + 3_600_000);
    else await this.showNewest();
  }

  /** Whoever sits here now doesn't need these blocks. Those of others must still be somewhere. */
  throwAway(blocks: string[]): void {
    for (const block of blocks)
      if (Number(block.slice('block'.length)) > this.found.made) this.work.delete(block);
  }

  /** On it are older files of the same names. */
  async changeStick(): Promise<void> {
    const { files } = this.files;
    const before = new Map(files);
    files.clear();
    for (const [name, text] of this.otherStick) files.set(name, text);
    for (const name of before.keys()) if (!files.has(name) && sometimes(0.7)) files.set(name, this.theirs());
    this.otherStick = before;
  }

  /** Somebody works on in a file on another computer. */
  async workElsewhere(): Promise<void> {
    const { files } = this.files;
    // Nothing parts two who write in the same second.
    if (files.size === 0 || this.tabs.some(({ words }) => words === 'saving')) return;
    const [name, text] = oneOf([...files]);
    files.set(name, this.theirs(blocksIn(text)));
  }

  private theirs(before: string[] = []): string {
    const program = hat([...before, this.newBlock()].join('<next/>'));
    this.saved.add(program);
    return dibbitProject({ workspace: program });
  }

  /** Once a minute the browser's texts reach the disk. */
  flush(): void {
    if (Date.now() - this.disk.time < 60_000) return;
    this.disk = { texts: { ...localStorage }, time: Date.now() };
  }

  /** The battery is empty. What the database was given has reached the disk. */
  async endBrowser(): Promise<void> {
    const isOnlyOnItsWay = this.tabs.some(({ isHeldUp }) => isHeldUp);
    for (const tab of [...this.tabs]) {
      tab.use();
      this.forget(tab, true);
    }
    await realTime();
    this.isStorageFull = false;
    localStorage.clear();
    for (const [key, text] of Object.entries(this.disk.texts)) localStorage.setItem(key, text);
    await pass(1000);
    await this.openTab();
    // What was thrown away within the last minute may be back as well, in this window or in the menu.
    const tab = this.tabs[0];
    if (tab) tab.changed = (await noteOf(tab.place)).time ?? 0;
    const left = (await tab?.kept.findLeftWork()) ?? [];
    this.left = left.reverse().map(({ place, time }) => {
      const { workspace } = JSON.parse(localStorage.getItem(`LastProjectData${place}`) ?? '{}');
      return { place, program: workspace, changed: time };
    });
    // The browser had no room for what the file was still taking, or had just refused.
    if (isOnlyOnItsWay) for (const block of await this.findLost()) this.work.delete(block);
  }

  async fillOrClearStorage(): Promise<void> {
    this.isStorageFull = !this.isStorageFull;
  }

  async breakOrMendDisk(): Promise<void> {
    this.files.failure = this.files.failure ? null : new ErrorFSWriteError();
  }

  /** What is in no window, in no file and not in the menu either. */
  async findLost(): Promise<string[]> {
    const found = [...this.files.files.values(), ...this.otherStick.values()];
    for (const { editor } of this.tabs) found.push(editor.program ?? '');
    const kept = this.tabs[0]?.kept;
    for (const { place } of (await kept?.findLeftWork()) ?? [])
      found.push((await kept?.readLeftWork(place))?.text ?? '');
    const blocks = new Set(found.flatMap(blocksIn));
    return [...this.work].filter((block) => !blocks.has(block));
  }
}

class Tab {
  private page = new EventTarget() as Window;
  private files = new FakeFileSystem();
  private isToldToSave = false;
  hasLeftWork = false;
  editor = new FakeBlockEditor();
  /** When somebody last made something. */
  changed = 0;
  kept = new LastProject(undefined, undefined);
  private manager = new ProjectManager(async () => undefined, this.kept);
  /** What the top bar says of the project. */
  private told: { work: Work; status?: SaveStatusMessages } = { work: 'none' };

  constructor(
    private readonly person: Person,
    readonly session: Map<string, string>,
  ) {}

  /** All windows of this test share one port to the editor. */
  use(): void {
    blockEditorPort.connect(this.editor);
  }

  /** What this window writes while another one is in use is still its own. */
  private readOwnEditor(): void {
    const project = this.manager.currentProject;
    for (const name of ['toText', 'getFileContentString'] as const) {
      const read = project?.[name].bind(project);
      const readOwn = () => {
        const inUse = blockEditorPort.current;
        this.use();
        const text = read?.();
        if (inUse) blockEditorPort.connect(inUse);
        return text;
      };
      Object.assign(project ?? {}, { [name]: readOwn });
    }
  }

  press(): void {
    this.page.dispatchEvent(new Event('keydown'));
  }

  /** Another window has written into the browser's storage. */
  hear(): void {
    this.page.dispatchEvent(new Event('storage'));
  }

  /** The files as this page sees them. A stick can take seconds, and what it has not done when the page ends is never done. */
  private reachFiles(): FakeFileSystem {
    const { person } = this;
    const { files } = person;
    const reached: FakeFileSystem = Object.create(files);
    const wait = async () => {
      const { otherStick } = person;
      const delay = oneOf([0, 0, 300, 2500]);
      if (delay > 0) await waitms(delay);
      if (this.files !== reached) await never();
      if (person.otherStick !== otherStick) throw new ErrorFSWriteError();
    };
    reached.readFile = (file) => wait().then(() => files.readFile(file));
    reached.writeFile = (file, text) => wait().then(() => files.writeFile(file, text));
    return reached;
  }

  /** The page comes, but not yet the editor. */
  private load(): Promise<void> {
    const { person, session } = this;
    this.page = Object.assign(new EventTarget(), { document: new EventTarget() }) as unknown as Window;
    this.editor = new FakeBlockEditor();
    this.editor.unmount();
    this.use();
    const storage = {
      getItem: (key: string) => session.get(key) ?? null,
      setItem: (key: string, value: string) => void session.set(key, value),
    } as Storage;
    this.kept = new LastProject(storage, person.locks?.for(this.page));
    let lostFiles = oneOf([0, 0, 0, 0, 2]);
    const slowness = oneOf([0, 0, 0, 3000]);
    const told: typeof this.told = { work: 'none' };
    this.told = told;
    const topBar: typeof TOPMENU_FUNCS = {
      ...TOPMENU_FUNCS,
      updateWork: (work) => Object.assign(told, { work }),
      updateSaveState: (status) => Object.assign(told, { status }),
    };
    const files = this.reachFiles();
    this.files = files;
    const manager = new ProjectManager(
      async () => {
        await waitms(slowness);
        if (lostFiles-- > 0) throw new MissingFileError();
        return files;
      },
      this.kept,
      topBar,
    );
    this.manager = manager;
    manager.on('copyRefused', () => {
      this.isToldToSave = true;
    });
    manager.on('projectLoaded', () => this.readOwnEditor());
    manager.init(this.page);
    return manager
      .restoreLastProject()
      .catch(() => Boolean(manager.currentProject))
      .then((isBack) => (isBack ? undefined : manager.loadStandard('Blocks', null)));
  }

  async open(): Promise<void> {
    const loaded = this.load();
    this.editor.mount();
    await until(loaded);
    await pass(1000);
    // What was opened from the menu and set aside again is in nobody's list.
    this.changed = this.person.take(this.place) ?? (this.changed || ((await noteOf(this.place)).time ?? 0));
  }

  get place(): string | undefined {
    return this.session.get('LastProjectPlace');
  }

  get words(): Work | 'saving' {
    return this.told.status === SaveStatusMessages.saving ? 'saving' : this.told.work;
  }

  /** The newest work is only in this window, though its file is on its way or somebody is about to see to it. */
  get isHeldUp(): boolean {
    return !this.kept.isKept && (this.words === 'saving' || this.isToldToSave);
  }

  /** Compares what the top bar says with what the person has made, and with what is in the files. */
  checkWords(): void {
    const { editor, person, words } = this;
    if (words === 'saving') return;
    const hasBlocks = blocksIn(editor.program).length > 0;
    if (words === 'inFile') expect([...person.saved], '"Saved"').toContain(editor.program);
    else if (words === 'none') expect(hasBlocks, `"No changes yet": ${editor.program}`).toBe(false);
    else expect(['unsaved', 'unread']).toContain(words);
  }

  /** The page ends wherever it is, and nothing of it goes on; its locks last a little longer. */
  end(isKilled = false): void {
    if (!isKilled) this.page.dispatchEvent(new Event('pagehide'));
    this.hasLeftWork = this.manager.hasUnsavedWork;
    this.files = new FakeFileSystem();
    Object.assign(this.manager, { _currentProject: undefined, makeCurrent: never });
    Object.assign(this.kept, {
      goOnIn: () => ({ leave: () => {} }),
      rememberFile: never,
      keepMedia: never,
      moveTo: never,
      keep: () => {},
    });
    this.person.locks?.close(this.page, oneOf([0, 50, 500]));
  }

  async leave(): Promise<void> {
    this.use();
    // A browser that writes files asks when work would be lost, or is on its way there. Some go nevertheless.
    const isAsked = !this.page.dispatchEvent(new Event('beforeunload', { cancelable: true }));
    const isHeard = !this.kept.isKept || sometimes(0.3);
    if (isAsked && isHeard && this.person.files.savesToFileReference) this.isToldToSave = true;
    await this.heed();
  }

  /** Impatient people press again while the page is still on its way. */
  async reload(): Promise<void> {
    await this.leave();
    const file = this.manager.currentProject?.fileReference;
    this.end();
    const { editor, person, words, place } = this;
    for (let again = oneOf([0, 0, 1, 4]); again > 0; again--) {
      void this.load();
      await pass(oneOf([0, 10, 300]));
      this.end();
    }
    await this.open();
    // What a window began with makes way for what others have left, which can look the same.
    if (place !== this.place || editor.program !== this.editor.program || person.isStorageFull) return;
    // What waited for its file may be there now. A file that could be read may wait for its system, or be gone with its stick.
    const texts = file?.pathData ? [person.files.textOf(file)] : person.files.files.values();
    const isThere = [...texts].some((text) => text?.includes(JSON.stringify(editor.program)));
    const others = words === 'inFile' && isThere ? [] : ['unsaved'];
    const possible = words === 'none' ? [words] : ['inFile', 'unread', 'saving', ...others];
    expect(possible, `after a reload of ${editor.program}`).toContain(this.words);
  }

  private get file(): string | undefined {
    return this.manager.currentProject?.fileReference?.name;
  }

  /** Nothing parts two windows that write into one file in the same second. */
  private async untilFileIsFree(): Promise<void> {
    const isBusy = (other: Tab) => other !== this && other.words === 'saving' && other.file === this.file;
    for (let wait = 0; wait < 10 && this.person.tabs.some(isBusy); wait++) await pass(1000);
    this.use();
  }

  async edit(): Promise<void> {
    await this.untilFileIsFree();
    this.editor.edit(hat([...blocksIn(this.editor.program), this.person.newBlock()].join('<next/>')));
    this.changed = Date.now();
    if (sometimes(0.3)) return this.reload();
    await pass(1000);
    await this.heed();
  }

  /** Who is told that the browser keeps nothing saves into a file. */
  private async heed(): Promise<void> {
    if (this.isToldToSave) await this.save();
    this.isToldToSave = false;
  }

  async save(): Promise<void> {
    await this.untilFileIsFree();
    const { files } = this.person;
    files.picked = this.person.newFile();
    files.failure = null;
    // Another window may have changed the file, or the file system is still on its way.
    const saveCopy = () => this.manager.saveProjectAs();
    await until(this.manager.saveProject().catch(saveCopy).catch(saveCopy));
    expect(this.words, 'after a save').toBe('inFile');
  }

  /** The project gives way to another. */
  private async giveWay(): Promise<void> {
    if (!this.manager.isDirty || (await until(this.manager.saveQuietly()))) return;
    if (sometimes(0.5)) return this.save();
    this.manager.dropChanges();
    this.person.throwAway(blocksIn(this.editor.program));
  }

  async beginAnew(): Promise<void> {
    await this.giveWay();
    await until(this.manager.loadStandard('Blocks', null));
  }

  /** Takes the last block back. */
  async undo(): Promise<void> {
    const blocks = blocksIn(this.editor.program);
    if (blocks.length === 0) return;
    this.person.throwAway(blocks.splice(-1));
    this.editor.edit(hat(blocks.join('<next/>')));
    this.changed = Date.now();
    await pass(1000);
    await this.heed();
  }

  async rename(): Promise<void> {
    this.person.files.picked = this.person.newFile();
    const isRenamed = await until(this.manager.renameProject(`Project ${this.changed}`).catch(() => false));
    // Where a new name needs a new file, a broken disk leaves the old one.
    if (isRenamed) this.changed = Date.now();
    await pass(1000);
    await this.heed();
  }

  /** What belongs to a project, but is no work. */
  async choose(): Promise<void> {
    const { currentProject: project, hasUnsavedWork } = this.manager;
    project?.setDownloadLangauge(project.downloadLanguage === 'cpp' ? 'python' : 'cpp');
    await pass(1000);
    // What was in a file is no newer for that.
    if (!hasUnsavedWork) this.changed = (await noteOf(this.place)).time ?? 0;
    await this.heed();
  }

  /** Where the browser has to ask first, one press reads the file. */
  async readFile(): Promise<void> {
    if (this.words !== 'unread') return;
    const isRead = await until(
      this.manager.openOwnFile().then(
        () => true,
        () => false,
      ),
    );
    // Another stick may be in its place.
    expect(this.words).toBe(isRead ? 'inFile' : 'unsaved');
  }

  async openRecentFile(): Promise<void> {
    const byHandle = await fileHandleDB.getRecentProjects();
    const files = [
      ...byHandle.map(({ fileRef: file }) => ({ file, use: file.use })),
      ...recentProjects.getRecentFiles().map((file) => ({ file, use: recentProjects.useOf(file) })),
    ];
    if (files.length === 0) return;
    await this.giveWay();
    // Its stick may be elsewhere, or the host knows its files for a day only.
    await until(this.manager.openListed({ name: '', ...oneOf(files) }).catch(() => {}));
  }

  async openFromDisk(): Promise<void> {
    const file = this.person.chooseFile();
    if (!file) return;
    await this.giveWay();
    await until(this.manager.openProject(file).catch(() => {}));
  }

  /** Before one project is there, impatient people want another. */
  private async wantTwo(): Promise<void> {
    const file = this.person.chooseFile();
    const begin = () => this.manager.loadStandard('Blocks', null);
    const open = () => (file ? this.manager.openProject(file) : begin());
    const [first, second] = sometimes(0.5) ? [begin, open] : [open, begin];
    const isFirstOver = first().catch(() => {});
    await pass(oneOf([0, 5, 100, 1000]));
    await until(Promise.all([isFirstOver, second().catch(() => {}), this.manager.lastIsBack]));
    await pass(1000);
    this.changed = this.person.take(this.place) ?? this.changed;
  }

  async changeMind(): Promise<void> {
    await this.giveWay();
    await this.wantTwo();
  }

  /** After a reload, nobody waits for what the page showed last. */
  async goWithoutLast(): Promise<void> {
    await this.leave();
    this.end();
    this.person.noteLeft(this);
    void this.load();
    this.editor.mount();
    await this.wantTwo();
  }

  async openLeftWork(): Promise<void> {
    const left = await this.kept.findLeftWork();
    if (left.length === 0) return;
    await this.giveWay();
    const chosen = oneOf(left);
    recentListStore.set({ projects: [chosen] });
    await until(this.manager.openRecentProject(0));
    await pass(1000);
    const places = (await this.kept.findLeftWork()).map(({ place }) => place);
    expect(places, 'still in the menu').not.toContain(chosen.place);
    this.changed = this.person.take(this.place) ?? chosen.time;
  }
}

beforeAll(async () => {
  // What is loaded late comes in its own time, which the walk does not have.
  const manager = new ProjectManager(async () => new FakeFileSystem());
  blockEditorPort.connect(new FakeBlockEditor());
  RerozIonfigManager.initRerozIonfig();
  await manager.loadStandard('Blocks', null);
  await manager.restoreLastProject();
});
beforeEach(async () => {
  program.version = '4.67.0';
  await PelmoraIndexDBStorage.clearAll();
  vi.useFakeTimers({ now: 1e12 });
  localStorage.clear();
  await fileHandleDB.clearRecentProjects();
  for (const path of recentProjects.getRecentFiles()) recentProjects.removeRecentFile(path);
  RerozIonfigManager.initRerozIonfig();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const browsers = [
  ['tells windows apart', 'files', true],
  ['tells windows apart', 'files with paths', true],
  ['tells windows apart', 'lent files', true],
  ['tells windows apart', 'downloads', true],
  ['tells windows apart', 'downloads, as files are forbidden', true],
  ['does not tell windows apart', 'files', false],
  ['does not tell windows apart', 'downloads', false],
] as const;

/** WALK=7 takes another way, and WALK=1-100 a hundred. */
const [first = 3, last = first] = (process.env.WALK ?? '3').split('-').map(Number);
const walks = browsers.flatMap((browser) =>
  Array.from({ length: last - first + 1 }, (_, index) => [...browser, first + index] as const),
);

test.each(walks)(
  'a walk through a browser that %s and saves into %s: every block is in a window, in the menu or in a file, the top bar tells which, and the newest unsaved work comes first',
  async (_, saving, hasLocks, seed) => {
    dice.state = seed;
    const person = new Person(hasLocks ? new FakeLocks() : undefined, saving);
    // What an open window hears would reach into the next walk.
    onTestFinished(() => {
      for (const tab of person.tabs) tab.end();
    });
    const { setItem } = Storage.prototype;
    vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, key, text) {
      const isMore = text.length > (this.getItem(key)?.length ?? 0);
      if (person.isStorageFull && isMore) throw new DOMException('full', 'QuotaExceededError');
      setItem.call(this, key, text);
    });
    const steps: [name: string, chance: number, take: (tab: Tab) => Promise<unknown>][] = [
      ['edit', 8, (tab) => tab.edit()],
      ['reload', 5, (tab) => tab.reload()],
      ['close', 3, (tab) => person.closeTab(tab)],
      ['open', 3, () => person.openTab()],
      ['duplicate', 1, (tab) => person.openTab(tab.session)],
      ['save', 1, (tab) => tab.save()],
      ['new project', 1, (tab) => tab.beginAnew()],
      ['open left work', 2, (tab) => tab.openLeftWork()],
      ['open recent file', 2, (tab) => tab.openRecentFile()],
      ['open from the disk', 2, (tab) => tab.openFromDisk()],
      ['change of mind', 1, (tab) => tab.changeMind()],
      ['go without the last', 1, (tab) => tab.goWithoutLast()],
      ['undo', 2, (tab) => tab.undo()],
      ['rename', 1, (tab) => tab.rename()],
      ['choose', 2, (tab) => tab.choose()],
      ['visit again', 2, () => person.visitAgain()],
      ['next child', 2, () => person.nextChild()],
      ['newer program', 1, () => person.update()],
      ['another stick', 1, () => person.changeStick()],
      ['work elsewhere', 1, () => person.workElsewhere()],
      ['read the file', 2, (tab) => tab.readFile()],
      ['empty battery', 1, () => person.endBrowser()],
      ['fill or clear the storage', 1, () => person.fillOrClearStorage()],
      ['break or mend the disk', 1, () => person.breakOrMendDisk()],
    ];
    const lots = steps.flatMap((step) => Array.from({ length: step[1] }, () => step));
    const taken: string[] = [];
    for (let count = 0; count < 200; count++) {
      if (person.tabs.length === 0) await person.openTab();
      const tab = oneOf(person.tabs);
      tab.use();
      tab.press();
      const [name, , take] = person.tabs.length > 4 ? (steps[2] ?? oneOf(lots)) : oneOf(lots);
      taken.push(`${name} (${person.tabs.indexOf(tab)})`);
      try {
        await take(tab);
        for (const other of person.tabs) {
          other.use();
          other.hear();
        }
        if (person.tabs.length === 0) await person.openTab();
        await pass(500);
        person.flush();
        expect(await person.findLost()).toEqual([]);
        expect(person.spoiled).toEqual([]);
        for (const each of person.tabs) each.checkWords();
      } catch (error) {
        throw new Error(`walk ${seed}, after ${taken.slice(-12).join(', ')}: ${error}`);
      }
    }
    expect(person.made).toBeGreaterThan(20);
  },
  60_000,
);
