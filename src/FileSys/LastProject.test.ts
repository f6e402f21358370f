// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Work } from '../controls/topMenu';
import { PelmoraIndexDBStorage } from '../StorageInterface/PelmoraIndexDBStorage';
import { LastProject } from './LastProject';
import { listHeld, ProjectPlace } from './ProjectPlace';
import { FakeLocks, reference } from './testHost';

/** A tab keeps its session storage over a reload. */
class Tab {
  /**
   * What the session storage holds. It belongs to the tab and not to the page, so open() leaves it
   * alone while it replaces the page and the project.
   */
  private kept = new Map<string, string>();
  /**
   * Only these two methods exist; the cast hides that from the compiler. A missing key gives null,
   * as in a real storage.
   */
  private session = {
    getItem: (key: string) => this.kept.get(key) ?? null,
    setItem: (key: string, value: string) => void this.kept.set(key, value),
  } as Storage;
  /**
   * Stands for one loaded page. Only its identity counts: locks are taken and given back under
   * this object, so each load needs a new one.
   */
  private page = {};
  project = new LastProject();

  /**
   * Undefined stands for a browser that has no locks.
   */
  constructor(private readonly locks: FakeLocks | undefined) {}

  /** Also loads the page again. The one before may hold its locks a little longer. */
  async open(after = 0): Promise<string | null> {
    // The old page is closed before the new object takes its place; afterwards its locks could no
    // longer be found.
    this.close(after);
    this.page = {};
    this.project = new LastProject(this.session, this.locks?.for(this.page));
    return (await this.project.claim())?.text ?? null;
  }
  close(after = 0): void {
    this.locks?.close(this.page, after);
  }
  duplicate(): Tab {
    const copy = new Tab(this.locks);
    // The copy starts with the same session data but in a map of its own, as when a browser
    // duplicates a tab. The locks stay shared, for they belong to the browser.
    copy.kept = new Map(this.kept);
    return copy;
  }
  keep(text: string, work: Work = 'unsaved'): boolean {
    // The text also serves as the name, so that tests can recognise a project by either.
    this.project.keep({ text }, { name: text, work });
    return this.project.isKept;
  }
}

const forgetAll = async () => {
  // Both stores have to be emptied. A copy left in one of them could be found by the next test
  // even though the other is empty.
  localStorage.clear();
  await PelmoraIndexDBStorage.clearAll();
};
beforeEach(forgetAll);
// Some tests replace the clock or the storage's methods and don't put them back themselves.
afterEach(() => vi.restoreAllMocks());

test('each window gets its own work back, whatever the others do', async () => {
  const locks = new FakeLocks();
  const first = new Tab(locks);
  const second = new Tab(locks);
  expect(await first.open()).toBeNull();
  first.keep('first');
  expect(await second.open()).toBeNull();
  second.keep('second');
  // The first window now has the newest copy. The second must still get its own back, so the
  // newest one may not simply win.
  first.keep('first again');
  expect(await second.open()).toBe('second');
  expect(await first.open()).toBe('first again');
});

test('a page that is loaded again and again waits until the one before has let go of its place', async () => {
  const locks = new FakeLocks();
  const tab = new Tab(locks);
  await tab.open();
  tab.keep('mine');
  // These loads are not awaited and overlap. Each call closes the page that the call before it has
  // made, so three old pages hold their locks for 300, 200 and 100 while the last one waits for
  // the place.
  void tab.open(300);
  void tab.open(200);
  expect(await tab.open(100)).toBe('mine');
});

test('a file is whose window has used it last, also when another finds it and is loaded again at once', async () => {
  const locks = new FakeLocks();
  const [mine, theirs] = [new Tab(locks), new Tab(locks)];
  // Claims once more after open() has already done so; a page can ask repeatedly and gets the same
  // project. Without a file the question is asked with null.
  const isOurs = async ({ project }: Tab) => {
    const { fileReference = null } = (await project.claim()) ?? {};
    return project.visit.owns(fileReference);
  };
  await mine.open();
  // With "none" this window has nothing that is worth showing again, so its next load turns to
  // what the other window has left.
  mine.keep('begun', 'none');
  await theirs.open();
  await theirs.project.rememberFile(theirs.project.visit.use(reference('Maze')));
  theirs.keep('theirs', 'unsaved');
  await theirs.open();
  expect(await isOurs(theirs)).toBe(true);
  theirs.close();
  // The second round is a reload right after the first. Having been shown the project must not
  // make the file this window's own, not even then.
  for (const _ of ['found', 'shown']) {
    expect(await mine.open()).toBe('theirs');
    expect(await isOurs(mine)).toBe(false);
  }
});

test('on a computer where every answer takes long a page finds its own work', async () => {
  const locks = new FakeLocks();
  const tab = new Tab(locks);
  await tab.open();
  tab.keep('mine');
  // The clock is replaced only after the first page has loaded and kept its work. From here on the
  // answers of 3000 pass at once, including waits that begin while others end.
  vi.useFakeTimers();
  locks.answersAfter = 3000;
  const shown = tab.open(200);
  await vi.runAllTimersAsync();
  vi.useRealTimers();
  expect(await shown).toBe('mine');
});

test('the places of other product lines are no limit, however many there are', async () => {
  const kelda = JSON.stringify({ name: 'My Project', unsaved: true, line: 'Kelda', time: Date.now() });
  // Eight places are taken by another product line, so the window has to find one beyond them.
  for (const place of ['', '2', '3', '4', '5', '6', '7', '8']) {
    localStorage.setItem(`LastProjectData${place}`, 'for another robot');
    localStorage.setItem(`LastProjectNote${place}`, kelda);
  }
  const tab = new Tab(new FakeLocks());
  await tab.open();
  expect(tab.keep('mine')).toBe(true);
  expect(await tab.open()).toBe('mine');
});

test('what closed windows have left is offered by name to the one that is open', async () => {
  const locks = new FakeLocks();
  const tabs = [new Tab(locks), new Tab(locks), new Tab(locks)] as const;
  for (const [index, tab] of tabs.entries()) {
    await tab.open();
    // "maze" and "dance" are unsaved and "saved" is in a file. While all three windows are open,
    // none of this counts as left behind.
    tab.keep(['maze', 'dance', 'saved'][index] ?? '', index < 2 ? 'unsaved' : 'inFile');
  }
  const names = async (tab: Tab) => (await tab.project.findLeftWork()).map(({ name }) => name);
  expect(await names(tabs[0])).toEqual([]);
  tabs[1].close();
  tabs[2].close();
  // Both other windows are closed, but only "dance" is offered: "saved" can be had from its file.
  expect(await names(tabs[0])).toEqual(['dance']);
  const [left] = await tabs[0].project.findLeftWork();
  // From here on "dance" is this window's own work. It vanishes from the list, and a reload brings
  // it back.
  await tabs[0].project.moveTo(left?.place ?? '');
  expect(await names(tabs[0])).toEqual([]);
  expect(await tabs[0].open()).toBe('dance');
  // What was made while another project was on its way stays behind.
  await tabs[0].project.moveOn();
  expect(await names(tabs[0])).toEqual(['dance']);
});

test('what somebody has left stays for longer than any holidays, what is in a file for two weeks, and the newest hundred for ever', async () => {
  // Writes a project straight into the storage as if it had been kept that many days ago. The
  // given note comes last, so it can replace any of the usual entries.
  const lay = (name: string, days: number, note: object = {}) => {
    const time = Date.now() - days * 24 * 3_600_000;
    localStorage.setItem(`LastProjectData${name}`, name);
    localStorage.setItem(
      `LastProjectNote${name}`,
      JSON.stringify({ line: 'Dibbit', time, kept: time, work: 'unsaved', ...note }),
    );
  };
  const inFile = { work: 'inFile' };
  const aside = { refusedBy: 'people' };
  lay('never set aside', 200);
  // These hundred are between 0.1 and 10 days old and alternate between both kinds. They use up
  // the places of the newest hundred, so that the older ones below stay or go by their age alone.
  for (let count = 1; count <= 100; count++) lay(`new ${count}`, count / 10, count % 2 ? inFile : aside);
  for (const days of [14, 16]) lay(`in a file ${days}`, days, inFile);
  for (const days of [16, 99, 101]) lay(`left ${days}`, days, aside);
  expect(await new Tab(new FakeLocks()).open()).toBe('never set aside');
  const gone = ['in a file 16', 'left 101'].map((name) => `LastProjectData${name}`);
  // The clearing goes on after open() has answered, so the test has to wait for it.
  await vi.waitFor(() => expect(Object.keys(localStorage)).not.toEqual(expect.arrayContaining(gone)));
  // 1 that was never set aside, 100 new ones, 2 in files and 3 that were left make 106. Two of
  // them are gone, which leaves 104.
  expect(Object.keys(localStorage).filter((key) => key.startsWith('LastProjectData'))).toHaveLength(104);
  await forgetAll();
  // All 120 are in files and far older than two weeks, so only the rule of the newest hundred
  // keeps them. A text and a note for each make 200 keys.
  for (let days = 101; days <= 220; days++) lay(`${days}`, days, inFile);
  await new Tab(new FakeLocks()).open();
  await vi.waitFor(() => expect(Object.keys(localStorage)).toHaveLength(200));
});

test('whoever adds a line to what somebody has left takes nothing of it away, and a damaged text keeps nobody from starting', async () => {
  const locks = new FakeLocks();
  const days = ['drive', 'drive\nturn', 'drive\nturn\nstop'].map((textContent) =>
    JSON.stringify({ textContent }),
  );
  // Each day somebody opens what lies there and keeps it with one more line. Every earlier state
  // must remain, with the newest first in the list.
  for (const [day, text] of days.entries()) {
    vi.spyOn(Date, 'now').mockReturnValue(1e12 + day * 24 * 3_600_000);
    const tab = new Tab(locks);
    await tab.open();
    tab.project.keep({ text }, { name: '', work: 'unsaved' });
    tab.close();
  }
  const shown = new Tab(locks);
  expect(await shown.open()).toBe(days[2]);
  const left = await shown.project.findLeftWork();
  const texts = await Promise.all(left.map(({ place }) => shown.project.readLeftWork(place)));
  expect(texts.map((each) => each?.text)).toEqual([days[1], days[0]]);
  await shown.project.setAside();
  // The texts are cut off in the middle, so they can't be parsed. The next window has to start
  // empty and may not fail over them.
  for (const { place } of left) localStorage.setItem(`LastProjectData${place}`, '{"textContent":"dri');
  await expect(new Tab(locks).open()).resolves.toBeNull();
});

test.each<[was: Work, how: string]>([
  ['unsaved', 'with a newer program and another choice'],
  ['inFile', 'and its file has gone'],
])('work that was %s keeps its time when somebody only looks at it, %s', async (was) => {
  const locks = new FakeLocks();
  const [friday, monday] = [1e12, 1e12 + 3 * 24 * 3_600_000];
  const tab = new Tab(locks);
  for (const now of [friday, monday]) {
    vi.spyOn(Date, 'now').mockReturnValue(now);
    await tab.open();
    // Only the program's version and the slot differ between the two days, while the content is
    // the same. That counts as looking and not as working, so the time of Friday has to stay.
    const text = JSON.stringify({ appVersion: `${now}`, slot: now, textContent: 'drive' });
    tab.project.keep({ text }, { name: '', work: now === friday ? was : 'unsaved' });
    tab.close();
  }
  await tab.open();
  await tab.project.setAside();
  expect(await tab.project.findLeftWork()).toMatchObject([{ time: friday }]);
});

test.each<[what: string, begin: (tab: Tab) => unknown]>([
  ['begins anew', (tab) => tab.project.setAside()],
  [
    'adds something to it, and then begins anew',
    (tab) => {
      // The added line belongs to nobody's work. The expected list below has no entry with it.
      tab.keep(JSON.stringify({ textContent: 'drive\nturn\nstop\nby mistake' }));
      tab.project.rememberChoice();
    },
  ],
])(
  'children who type the same program each find their own in the File menu, also when the next one %s',
  async (_, begin) => {
    const locks = new FakeLocks();
    // The first three programs each begin like the one before, and the last two are equal. Each
    // beginning is kept as work of its own, while the two equal ones appear once, so five children
    // leave four entries.
    for (const lines of ['drive', 'drive\nturn', 'drive\nturn\nstop', 'dance', 'dance']) {
      const tab = new Tab(locks);
      await tab.open();
      await begin(tab);
      tab.project.keep({ text: JSON.stringify({ textContent: lines }) }, { name: '', work: 'unsaved' });
      tab.close();
    }
    const last = new Tab(locks);
    await last.open();
    const left = await last.project.findLeftWork();
    const texts = await Promise.all(left.map(({ place }) => last.project.readLeftWork(place)));
    expect(texts.map((each) => JSON.parse(each?.text ?? '').textContent).sort()).toEqual([
      'dance',
      'drive',
      'drive\nturn',
      'drive\nturn\nstop',
    ]);
  },
);

test('a place that a window leaves before it has its lock is free', async () => {
  const locks = new FakeLocks();
  locks.answersAfter = 1;
  const place = new ProjectPlace('2');
  const held = place.hold(locks.for({}));
  // The place is left while the lock's answer is still on its way. The lock is granted
  // nevertheless and then has to be given back, or the place would stay taken with no window in
  // it.
  place.leave();
  expect(await held).toBe(true);
  expect(await listHeld(locks.for({}))).toEqual([]);
});

test('a duplicated tab does not take the place of the tab it came from', async () => {
  const locks = new FakeLocks();
  const first = new Tab(locks);
  await first.open();
  first.keep('first');
  // The copy carries the session data of a tab that is still open. The held lock has to tell it
  // that this place isn't free, so it starts empty.
  const copy = first.duplicate();
  expect(await copy.open()).toBeNull();
  copy.keep('copy');
  expect(await first.open()).toBe('first');
});

test('the next visit shows unsaved work, else what is in a file, and only then what nobody has made anything in', async () => {
  const copies = { first: 'unsaved', second: 'unsaved', saved: 'inFile', empty: 'none' } as const;
  const shown = async (kept: [text: string, work: Work][], locks = new FakeLocks()) => {
    await forgetAll();
    const tabs = kept.map(() => new Tab(locks));
    // All windows open before any of them keeps something. Otherwise a later one would be shown
    // the work of an earlier one and would not start with a place of its own.
    for (const tab of tabs) await tab.open();
    for (const [index, tab] of tabs.entries()) {
      tab.keep(...(kept[index] as [string, Work]));
      // The newest copy is shown first, so two of them must not carry the same millisecond.
      await new Promise((resolve) => setTimeout(resolve, 2));
    }
    for (const tab of tabs) tab.close();
    // These three windows stay open, so each one sees only what the windows before it have left
    // over.
    return [await new Tab(locks).open(), await new Tab(locks).open(), await new Tab(locks).open()];
  };
  const kept = Object.entries(copies);
  // Once the unsaved work has been given out, the third window starts empty, although "saved" and
  // "empty" still lie there.
  expect(await shown(kept)).toEqual(['second', 'first', null]);
  expect(await shown(kept.slice(2))).toEqual(['saved', null, null]);
  expect(await shown(kept.slice(3))).toEqual(['empty', null, null]);
});

test('a copy of an older program, which wrote no note, is still found', async () => {
  localStorage.setItem('LastProjectData', 'old');
  expect(await new Tab(new FakeLocks()).open()).toBe('old');
});

test('a project that comes from its file is kept where a damaged text of it lay', async () => {
  localStorage.setItem('LastProjectData1', '{"textContent":"dri');
  localStorage.setItem('LastProjectNote1', JSON.stringify({ work: 'inFile' }));
  const tab = new Tab(new FakeLocks());
  await tab.open();
  const text = '{"textContent":"drive"}';
  // The damaged text may be written over, because this project comes whole from its file. If it
  // were spared, the reload would find nothing usable.
  tab.project.keep({ text }, { name: '', work: 'inFile' });
  expect(await tab.open()).toBe(text);
});

test('what lies there with a damaged time is listed under a time that the menu can write', async () => {
  localStorage.setItem('LastProjectData1', 'old');
  // A date reaches only to 8.64e15 milliseconds. Formatting 1e300 would throw a RangeError and
  // take the menu with it.
  localStorage.setItem('LastProjectNote1', JSON.stringify({ time: 1e300, refusedBy: 'people' }));
  const tab = new Tab(new FakeLocks());
  await tab.open();
  const [left] = await tab.project.findLeftWork();
  expect(() => new Intl.DateTimeFormat('en').format(left?.time)).not.toThrow();
});

test('the project of another product line at the same address is neither shown nor overwritten', async () => {
  const pello = JSON.stringify({ name: 'Pello', unsaved: true, line: 'Pello', time: Date.now() });
  localStorage.setItem('LastProjectData', 'for another robot');
  localStorage.setItem('LastProjectNote', pello);
  const tab = new Tab(new FakeLocks());
  expect(await tab.open()).toBeNull();
  tab.keep('mine');
  // Looks into the storage directly: the window has to have kept its own work in another place.
  expect(localStorage.getItem('LastProjectData')).toBe('for another robot');
  expect(await tab.open()).toBe('mine');
});

test('without locks a new window shows the newest project but keeps its copy apart', async () => {
  const first = new Tab(undefined);
  await first.open();
  first.keep('first');
  const second = new Tab(undefined);
  // Without locks a window can't tell whether the first one is still open, so it shows that
  // project. What it keeps from then on must go elsewhere, or the two would overwrite each other.
  expect(await second.open()).toBe('first');
  second.keep('second');
  // As each page does when it goes away.
  first.keep('first');
  expect(await first.open()).toBe('first');
  expect(await second.open()).toBe('second');
});

test('a window whose place another one has taken brings its file and its pictures along', async () => {
  const first = new Tab(undefined);
  await first.open();
  await first.project.rememberFile(reference('Maze'));
  await first.project.keepMedia([{ slot: 'image1', data: new Uint8Array([1]) }]);
  first.keep('mine');
  const second = new Tab(undefined);
  await second.open();
  second.keep('theirs');
  first.keep('mine');
  // The file and the pictures follow after keep() has returned. Each attempt loads the page again,
  // until all three parts are found together.
  await vi.waitFor(async () => {
    expect(await first.open()).toBe('mine');
    const { fileReference, media } = (await first.project.claim()) ?? {};
    expect([fileReference?.name, media?.isWhole, media?.media.length]).toEqual(['Maze', true, 1]);
  });
});

test('a project that cannot be opened is not overwritten, however many others are kept', async () => {
  const locks = new FakeLocks();
  const tabs = Array.from({ length: 8 }, () => new Tab(locks));
  for (const [index, tab] of tabs.entries()) {
    await tab.open();
    await tab.project.keepMedia([{ slot: 'image1', data: new Uint8Array([index]) }]);
    tab.keep(`project ${index}`, index < 2 ? 'unsaved' : 'inFile');
  }
  for (const tab of tabs.slice(2)) tab.close();
  // Stands for a project that could not be opened: the window gives up its place and keeps new
  // work in another. The empty list of pictures must not reach the project it has left.
  await tabs[0]?.project.leave();
  await tabs[0]?.project.keepMedia([]);
  tabs[0]?.keep('new');
  const kept = Object.values(localStorage);
  expect(kept).toEqual(expect.arrayContaining(['project 0', 'project 1', 'new']));
  for (const tab of tabs.slice(0, 2)) tab.close();
  const next = [new Tab(locks), new Tab(locks), new Tab(locks)] as const;
  const shown = [await next[0].open(), await next[1].open(), await next[2].open()];
  // "project 0" is not shown by itself, since it was left on purpose. It is still offered in the
  // list, with its one picture.
  expect(shown).toEqual(['new', 'project 1', null]);
  const [left, ...more] = await next[0].project.findLeftWork();
  expect(more).toEqual([]);
  const project = await next[0].project.readLeftWork(left?.place ?? '');
  expect([project?.name, project?.media?.media.length]).toEqual(['project 0', 1]);
});

test.each([
  ['saved work leaves no older copy that would hide its file', 'inFile', false],
  ['unsaved work leaves the copy before it', 'unsaved', true],
] as const)('a full storage: %s', async (_, work, isLeft) => {
  const tab = new Tab(undefined);
  await tab.open();
  tab.keep('old');
  // The method is replaced on the prototype. Set on localStorage itself, it would be taken for an
  // item to store.
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  expect(tab.keep('new', work)).toBe(false);
  full.mockRestore();
  // An old copy of saved work would be shown in place of its newer file, so it has to go. For
  // unsaved work the old copy is the last one there is.
  expect(Object.values(localStorage).includes('old')).toBe(isLeft);
});

/** Texts can only be written over others that are as long. */
function fillToTheBrim() {
  const { setItem } = Storage.prototype;
  return vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, key, text) {
    // A key that doesn't exist counts as length 0, so nothing but an empty text fits under a new
    // one.
    if (text.length > (this.getItem(key)?.length ?? 0)) throw new DOMException('full', 'QuotaExceededError');
    setItem.call(this, key, text);
  });
}

test('a project that is saved while the storage is full to the brim comes back as saved', async () => {
  const tab = new Tab(undefined);
  await tab.open();
  tab.keep('mine');
  const full = fillToTheBrim();
  await tab.project.rememberFile(reference('Maze'));
  tab.project.keep({ text: 'mine' }, { name: 'Maze', work: 'inFile', fileMark: 'mine' });
  full.mockRestore();
  await tab.open();
  expect(await tab.project.claim()).toMatchObject({ text: 'mine', work: 'inFile', name: 'Maze' });
});

test('what has no room in the storage outlasts an empty battery in the database', async () => {
  const tab = new Tab(undefined);
  await tab.open();
  tab.keep('old');
  const full = fillToTheBrim();
  // The new copy needs a later time than "old", which stays in the storage. With equal times
  // nothing would tell which one to show.
  await new Promise((resolve) => setTimeout(resolve, 2));
  expect(tab.keep('newer')).toBe(false);
  // "newer" is longer than "old" and doesn't fit into the storage. The database takes it only
  // after keep() has returned, so the test loads the page until it is there.
  await vi.waitFor(async () => expect(await tab.open()).toBe('newer'));
  full.mockRestore();
});

test.each([
  ['gives way where the database has it', true],
  ['stays where the database has refused it', false],
])('a full storage: what others have left %s', async (_, isOnDisk) => {
  const locks = new FakeLocks();
  const large = (name: string) => name.padEnd(10_000);
  const keep = ({ project }: Tab, name: string) => {
    project.keep({ text: large(name) }, { name, work: 'unsaved' });
    return project.isKept;
  };
  const theirs = new Tab(locks);
  await theirs.open();
  const { storeFile } = PelmoraIndexDBStorage;
  const store = vi.spyOn(PelmoraIndexDBStorage, 'storeFile');
  if (!isOnDisk) store.mockRejectedValue(new DOMException('full', 'QuotaExceededError'));
  keep(theirs, 'theirs');
  // Waits for each write to the database, whether it succeeded or not. Before that, it isn't
  // settled whether the other window's text is on disk.
  await Promise.allSettled(store.mock.results.map(({ value }) => value));
  theirs.close();
  const mine = new Tab(locks);
  await mine.open();
  const { setItem } = Storage.prototype;
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, key, text) {
    const others = Object.keys(this).filter((each) => each !== key);
    const size = others.reduce((sum, each) => sum + (this.getItem(each)?.length ?? 0), text.length);
    // One text of 10,000 characters fits together with its note, but two do not. So "mine" finds
    // room only where "theirs" is cleared away.
    if (size > 15_000) throw new DOMException('full', 'QuotaExceededError');
    setItem.call(this, key, text);
  });
  expect(keep(mine, 'mine')).toBe(isOnDisk);
  store.mockImplementation(storeFile);
  await mine.open();
  const [left] = await mine.project.findLeftWork();
  // Whichever of the two had to give way, the other window's work must still be readable, from the
  // database or from the storage.
  expect((await mine.project.readLeftWork(left?.place ?? ''))?.text).toBe(large('theirs'));
});

/** A window that is open while another one leaves work in the browser's database only, as it does in a full storage. */
async function openBesideCleared(): Promise<Tab> {
  const locks = new FakeLocks();
  const [theirs, mine] = [new Tab(locks), new Tab(locks)];
  await theirs.open();
  theirs.keep('theirs');
  await mine.open();
  theirs.close();
  // The storage may be cleared only once the database has its copy; earlier, the work would be
  // lost altogether.
  await vi.waitFor(async () => expect((await PelmoraIndexDBStorage.listAllKeys()).files).toHaveLength(1));
  localStorage.clear();
  return mine;
}

test('what another window has cleared from a full storage stays in the File menu and in its place, until somebody needs it no more', async () => {
  const mine = await openBesideCleared();
  // The database never answers while this window looks for a new place. It must still not settle
  // on the place of "theirs", which now exists in the database only.
  const silent = vi.spyOn(PelmoraIndexDBStorage, 'listAllKeys').mockReturnValue(new Promise(() => {}));
  await mine.project.moveOn();
  silent.mockRestore();
  mine.keep('mine');
  const [left, ...more] = await mine.project.findLeftWork();
  expect([left?.name, more]).toEqual(['theirs', []]);
  await PelmoraIndexDBStorage.deleteFile(`LastProjectCopy${left?.place}`);
  expect(await mine.project.findLeftWork()).toEqual([]);
});

test.each([
  ['two windows of a full browser have cleared away', false],
  ['had no more room in a full browser', true],
])('of work that %s, the later version is opened', async (_, hasEarlier) => {
  const mine = await openBesideCleared();
  const [{ place } = { place: '' }] = await mine.project.findLeftWork();
  const note = (kept: number) => JSON.stringify({ work: 'unsaved', kept });
  if (hasEarlier) {
    localStorage.setItem(`LastProjectData${place}`, 'theirs');
    localStorage.setItem(`LastProjectNote${place}`, note(Date.now()));
  }
  // The copy in the database is one text of three parts with a zero character between them, and
  // the note comes last. Its time is a second later than that of the copy in the storage, so it
  // has to win.
  const later = ['later', '', note(Date.now() + 1000)].join('\0');
  await PelmoraIndexDBStorage.storeFile(`LastProjectCopy${place}`, later);
  await mine.project.findLeftWork();
  expect((await mine.project.readLeftWork(place))?.text).toBe('later');
});

test('a slow database writes over nothing that another window has kept meanwhile', async () => {
  const note = (kept: number) => JSON.stringify({ work: 'unsaved', time: kept, kept });
  for (const place of ['Quick', 'Slow'])
    await PelmoraIndexDBStorage.storeFile(`LastProjectCopy${place}`, ['older', '', note(1)].join('\0'));
  const { getFileAsString } = PelmoraIndexDBStorage;
  vi.spyOn(PelmoraIndexDBStorage, 'getFileAsString').mockImplementation(async (key) => {
    if (key.endsWith('Slow')) {
      await new Promise((resolve) => setTimeout(resolve, 100));
      // Plays another window that keeps "newer" while this one still waits for the slow copy. The
      // older copy from the database may then no longer be written there, so the place has to be
      // looked at again just before writing.
      localStorage.setItem('LastProjectDataQuick', 'newer');
      localStorage.setItem('LastProjectNoteQuick', note(2));
    }
    return getFileAsString.call(PelmoraIndexDBStorage, key);
  });
  await new Tab(new FakeLocks()).open();
  expect(['Quick', 'Slow'].map((place) => localStorage.getItem(`LastProjectData${place}`))).toEqual([
    'newer',
    'older',
  ]);
});

test('what a class has left in some months is found on a slow computer, also where one copy is damaged', async () => {
  const [kept, count] = [Date.now(), 25];
  const note = JSON.stringify({ work: 'unsaved', time: kept, kept, line: 'Dibbit', refusedBy: 'people' });
  for (let child = 0; child < count; child++)
    await PelmoraIndexDBStorage.storeFile(`LastProjectCopy${child}`, ['drive', '', note].join('\0'));
  await PelmoraIndexDBStorage.storeFile('LastProjectCopyDamaged', '');
  const { getFileAsString } = PelmoraIndexDBStorage;
  vi.spyOn(PelmoraIndexDBStorage, 'getFileAsString').mockImplementation(async (key) => {
    // 26 copies of 100 milliseconds each would take 2.6 seconds one after another. The damaged one
    // fails after its wait and may cost nothing but itself, so all 25 others are listed.
    await new Promise((resolve) => setTimeout(resolve, 100));
    if (key.endsWith('Damaged')) throw new DOMException('Failed to read large IndexedDB value', 'DataError');
    return getFileAsString.call(PelmoraIndexDBStorage, key);
  });
  const tab = new Tab(new FakeLocks());
  await tab.open();
  expect(await tab.project.findLeftWork()).toHaveLength(count);
});

test('pictures that a silent database does not give wait until another window asks', async () => {
  const locks = new FakeLocks();
  const first = new Tab(locks);
  await first.open();
  await first.project.keepMedia([{ slot: 'image1', data: new Uint8Array([1, 2]) }]);
  first.keep('drawn');
  // Only the first request for the pictures fails, so the first window gets its text back without
  // them.
  const read = vi.spyOn(PelmoraIndexDBStorage, 'getDataValue').mockRejectedValueOnce(new Error('no answer'));
  const found: boolean[] = [];
  for (const tab of [first, new Tab(locks), new Tab(locks)]) {
    await tab.open();
    const { text, media } = (await tab.project.claim()) ?? {};
    found.push(text === 'drawn' && media?.isWhole === true && media.media[0]?.data.length === 2);
    read.mockReset();
    // Each window keeps what it was given, complete or not, as a page does. That must not replace
    // the stored picture: the third window still gets both of its bytes.
    await tab.project.keepMedia(media?.media ?? []);
    tab.keep('drawn');
    if (tab === first) tab.close();
  }
  expect(found).toEqual([false, false, true]);
});
