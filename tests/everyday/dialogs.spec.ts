/**
 * Opens the window's dialogs from every place and by keys alone, types into them and leaves them in each way. What is typed never
 * reaches the program behind, and afterwards the keyboard is where it was.
 * `LINE=kelda MINUTES=10 npm test -- everyday/dialogs` opens all that there are, in blocks and in Python.
 */
import type { Page } from '@playwright/test';
import type { LineId } from '../../src/lines/types';
import { keys as pressKeys, stepTo } from '../roads/keyboard';
import { firstBlock } from '../roads/people';
import { expect, test } from '../visit';
import { Hand } from './hand';
import { lookAtProgram, tell } from './program';
import { robots } from './robots';
import { lookAtLines } from './textActs';

const line = (process.env.LINE ?? 'dibbit') as LineId;
const minutes = Number(process.env.MINUTES ?? 0);
const only = new RegExp(process.env.PLACE ?? '');

/** What hangs from a button, such as the robot's panel, covers nothing: dialogs are opened from there. */
const newest = ':is(.dialog, .scene_window):not([inert] *)';
/** These choose a file, which the browser does outside the page, or end a run. */
const leftOut = /^(Open \.\.\.|Save as|Stop)/;

interface Place {
  /** What the keyboard begins on. */
  start: string;
  /** Lead to the things that may open a dialog. */
  keys?: string[];
  /** Each is pressed with Enter. Without any, the last key itself opens the dialog. */
  things?: string;
}

const group = (name: string) => `.blocklyToolboxCategoryContainer:has-text("${name}")`;
const rows = '[role=menuitem]:not([aria-haspopup])';
const blockRows = '.blocklyContextMenu [role=menuitem]:not([aria-disabled=true])';
/** The other rows of a block's menu change the program at once. */
const askingRow = /^(Rename|Delete “|Change)/;

/** In this order each finds what it needs: a variable has a menu once there is one. */
const inBlocks: Place[] = [
  { start: group('My Blocks'), keys: ['ArrowRight'], things: '.blocklyFlyoutButton' },
  { start: group('Variables'), keys: ['ArrowRight'], things: '.blocklyFlyoutButton' },
  { start: group('Variables'), keys: ['ArrowRight', 'ArrowDown', 'Control+Enter'], things: blockRows },
  { start: group('Variables'), keys: ['w', 'ArrowDown', 'Control+Enter'], things: blockRows },
  { start: group('Variables'), keys: ['w', 'Control+Shift+Enter'] },
];
const inWindow: Place[] = [
  { start: '#file_menu', keys: ['Enter'], things: rows },
  { start: '#tools_menu', keys: ['Enter'], things: rows },
  {
    start: '#tools_menu',
    keys: ['Enter', 'K', 'ArrowRight'],
    things: '.dropdownmenu_popover:last-of-type [role=menuitem]',
  },
  { start: '.robot_panel', keys: ['Enter'], things: '.popover_dialog button' },
  { start: '#file_menu', things: '.topmenu button:not([aria-haspopup], [aria-disabled])' },
  ...['Help', 'Monitor', 'Devices'].map((name) => ({
    start: `.side_panel_buttons button:has-text("${name}")`,
    keys: ['Enter'],
    things: '#right_panel button:not([aria-disabled])',
  })),
];
const inText: Place[] = [
  {
    start: '.main_panel .monaco-editor :is(.inputarea, .native-edit-context)',
    keys: ['Control+Shift+Enter'],
  },
  { start: '.main_panel .monaco-editor :is(.inputarea, .native-edit-context)', keys: ['Control+Shift+d'] },
];

declare global {
  interface Window {
    /** Where the keyboard was, the latest first. */
    way: (Element | null)[];
  }
}

const note = (page: Page) =>
  page.evaluate(() => {
    window.way = [document.activeElement, ...(window.way ?? [])];
  });

/** Answers what was pressed, if there is so much there, and nothing for what is left out. */
async function press(page: Page, { start, keys = [], things }: Place, index: number) {
  const beginning = page.locator(start).first();
  if (!(await beginning.isVisible())) return undefined;
  await beginning.focus();
  await page.evaluate(() => {
    window.way = [];
  });
  for (const key of keys) {
    await note(page);
    await pressKeys(page, key);
  }
  if (!things) return index === 0 ? `${keys.at(-1)}` : undefined;
  const all = page.locator(things).filter({ visible: true });
  await expect(all.first())
    .toBeVisible({ timeout: 3000 })
    .catch(() => {});
  const thing = all.nth(index);
  if (!(await thing.count())) return undefined;
  const name = await thing.evaluate((each) => each.getAttribute('aria-label') ?? each.textContent);
  if (leftOut.test(name)) return '';
  if (things === blockRows) {
    if (!askingRow.test(name)) return '';
    while (!(await thing.getAttribute('class'))?.includes('Highlight'))
      await page.keyboard.press('ArrowDown');
  } else if (things.startsWith('.blockly')) await stepTo(thing, 'ArrowDown');
  else await thing.focus();
  await note(page);
  await page.keyboard.press('Enter');
  return name;
}

/** Who has the keyboard, when it is neither the newest dialog nor Stop. */
const strayed = (page: Page) =>
  page.evaluate((newest) => {
    const at = document.activeElement!;
    const isFine = at.closest(`${newest}, .always_in_reach`) || !document.querySelector(newest);
    return isFine ? '' : at.outerHTML.slice(0, 150);
  }, newest);

/** Who has the keyboard, when it is not the latest place on the way that is still there. Some are drawn anew meanwhile. */
const notBack = (page: Page) =>
  page.evaluate(() => {
    const at = document.activeElement!;
    const nameOf = (each?: Element | null) => each?.getAttribute('aria-label') ?? each?.textContent;
    const isSame = (each?: Element | null) =>
      at === each ||
      (at !== document.body && (nameOf(at) === nameOf(each) || (at.id !== '' && at.id === each?.id)));
    const home = window.way.find((each) => each?.isConnected && each.getClientRects().length > 0);
    // A new project begins in its text.
    const isInText = at.closest('.main_panel .monaco-editor');
    const isBack = isInText || isSame(home) || isSame(window.way[0]) || (!home && window.way.some(isSame));
    return isBack ? '' : `${at.outerHTML.slice(0, 150)} in place of ${home?.outerHTML.slice(0, 150)}`;
  });

const look = async (page: Page) =>
  (await page.locator('.main_panel .view-line').count())
    ? (await lookAtLines(page)).join('\n')
    : tell(await lookAtProgram(page));

/** Leaves no dialog of these places unopened, as long as there is time. */
async function walk(page: Page, places: Place[], end: number): Promise<number> {
  const expectHere = expect.configure({ soft: minutes > 0, timeout: minutes ? 5000 : 20_000 });
  const dialogs = page.locator(newest);
  const isOpen = () =>
    dialogs
      .first()
      .waitFor({ timeout: 2000 })
      .then(
        () => true,
        () => false,
      );
  let opened = 0;

  /** Answers how many ways lead out of the dialog that the thing opens. */
  async function visit(place: Place, index: number, way: number): Promise<number | undefined> {
    const before = await look(page);
    const thing = await press(page, place, index);
    if (thing === undefined) return undefined;
    const words = `${place.start} ${place.keys ?? ''}: ${thing}`;
    if (!thing || !(await isOpen())) {
      if (minutes) console.log('no dialog:', words);
      await page.keyboard.press('Control+Shift+Space');
      await page.keyboard.press('Escape');
      return 0;
    }
    opened++;
    const buttons = dialogs.last().locator('.dialog_buttons button:not([aria-disabled])');
    const ways = ['Escape', 'Enter', ...(await buttons.allTextContents())];
    const left = `${words}, left by ${ways[way]}`;
    if (minutes) console.log(left);
    await page.keyboard.type('ab');
    // One that shows how far something is may be gone by itself.
    for (let stops = 0; stops < 4 && (await dialogs.count()); stops++) {
      await page.keyboard.press('Delete');
      await expectHere.poll(() => strayed(page), words).toBe('');
      if (way !== 1) await page.keyboard.press('Tab');
    }
    if (!(await dialogs.count())) return ways.length;
    expectHere(await look(page), words).toBe(before);
    if (way > 1)
      await buttons
        .nth(way - 2)
        .press('Enter', { timeout: 3000 })
        .catch(() => {});
    else await page.keyboard.press(ways[way]!);
    // A field ends first, and an answer may lead to another question.
    for (let tries = 0; tries < 8 && (await isOpen()); tries++) await page.keyboard.press('Escape');
    await expectHere(dialogs, left).toHaveCount(0);
    if (way === 0) expectHere(await look(page), left).toBe(before);
    await expectHere.poll(() => notBack(page), left).toBe('');
    return ways.length;
  }

  for (const place of places.filter(({ start }) => only.test(start))) {
    for (let index = 0, ways: number | undefined = 0; ways !== undefined; index++) {
      for (let way = 0; way === 0 || way < (ways ?? 0); way++) {
        if (Date.now() > end) return opened;
        ways = await visit(place, index, way);
      }
    }
  }
  return opened;
}

test('no key reaches what lies behind a dialog, and afterwards the keyboard is where it was', async ({
  page,
  visit,
}) => {
  test.setTimeout(300_000 + 60_000 * minutes);
  await visit({ line, peers: robots[line], remembered: { expandLogicCategory: 'enabled' } });
  await expect(firstBlock(page)).toBeVisible();
  page.context().on('page', (other) => void other.close());
  const end = Date.now() + (minutes ? 60_000 * minutes : 30_000);
  let opened = await walk(page, minutes ? [...inBlocks, ...inWindow] : inBlocks, end);
  if (minutes && line !== 'dibbit') {
    const hand = new Hand(page, 1);
    await hand.choose('New text project');
    await expect(async () => {
      await hand.answer("Don't save", /^(Python|Open Grid,)/, '2nd Gen');
      expect((await lookAtLines(page)).join()).toContain('# Begin');
    }).toPass();
    opened += await walk(page, [...inText, ...inWindow], Date.now() + 60_000 * minutes);
  }
  expect(opened).toBeGreaterThan(2);
  if (minutes) console.log(`${line}: ${opened} dialogs`);
});
