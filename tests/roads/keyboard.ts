/** A road for everyone: by keyboard alone, in high contrast, from right to left. Its test is written in English words. */
import { readdirSync, readFileSync } from 'node:fs';
import { expect, type Locator, type Page } from '@playwright/test';
import type { Visit } from '../visit';

/** `visit(forEveryone({ line, peers }))`: in Arabic and in high contrast. */
export const forEveryone = ({ peers = [], remembered, ...rest }: Visit): Visit => ({
  ...rest,
  peers: [...peers, (page) => page.emulateMedia({ contrast: 'more', reducedMotion: 'reduce' })],
  remembered: { uiLanguage: 'ar', ...remembered },
});

const textsOf = (language: string): Record<string, string> =>
  Object.assign(
    {},
    ...readdirSync(`webapp/locales/${language}`, { recursive: true, encoding: 'utf8' })
      .filter((file) => file.endsWith('.json'))
      .map((file) => JSON.parse(readFileSync(`webapp/locales/${language}/${file}`, 'utf8'))),
  );
const [english, arabic] = [textsOf('en'), textsOf('ar')];

const escaped = (text: string) => text.replace(/[.*+?^$()[\]|\\]/g, '\\$&').replace(/\s/g, '\\s');
const gap = /\{\{(\w+)\}\}/g;

/** A gap that the test has left open takes any value. Another may hold a text of its own, as in "Add Picture 2". */
const inGap = (value: string): string => (value.startsWith('{{') ? '.+' : eitherLanguage(value));

/** A pattern for an English text of the window, and for what it is in Arabic, with the same values in its gaps. */
function eitherLanguage(words: string): string {
  const translations = Object.entries(english).flatMap(([key, text]) => {
    if (text[0] !== words[0] && text[0] !== '{') return [];
    const found = new RegExp(`^${escaped(text).replace(gap, '(.+)').replace(/[{}]/g, '\\$&')}$`).exec(words);
    const names = [...text.matchAll(gap)].map(([, name]) => name);
    if (!found || !arabic[key] || !/\p{L}/u.test(text.replace(gap, ''))) return [];
    return escaped(arabic[key]).replace(gap, (_, name) => inGap(found[names.indexOf(name) + 1] ?? ''));
  });
  return `(${[escaped(words).replace(gap, '.+'), ...translations].join('|')})`;
}

/** Finds a whole text of the window, given in English ("Sent to slot 3") or by its key, in English or in Arabic. */
export const said = (words: string): RegExp => new RegExp(eitherLanguage(english[words] ?? words));

type Role = Parameters<Page['getByRole']>[0];

/** The last control that has these English words, or what they are in Arabic, as its name or before a comma in it. */
export function control(
  within: Page | Locator,
  words: string,
  roles: Role[] = ['button', 'tab', 'menuitem', 'menuitemradio'],
): Locator {
  const name = new RegExp(`^${eitherLanguage(words)}([,،:]|$)`);
  return roles
    .map((role) => within.getByRole(role, { name }))
    .reduce((all, each) => all.or(each))
    .last();
}

/** Presses keys in turn. "Onward" and "Back" are the arrows along and against the direction of writing. */
export async function keys(page: Page, ...names: string[]): Promise<void> {
  const isTurned = (await page.locator('html').getAttribute('dir')) === 'rtl';
  const [Onward, Back] = isTurned ? ['ArrowLeft', 'ArrowRight'] : ['ArrowRight', 'ArrowLeft'];
  const arrows: Record<string, string> = { Onward, Back };
  for (const name of names) {
    await page.keyboard.press(arrows[name] ?? name);
    // Nobody presses two keys while the screen shows one picture.
    await page.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve))));
  }
}

/** Presses the key that `next` names until it names none. Finding by name is slow, so the target is kept while it stays. */
async function walk(
  target: Locator,
  next: (wanted: Element, key?: string) => string | undefined,
  key?: string,
) {
  let element = await target.elementHandle();
  for (let presses = 0; presses < 80; presses++) {
    if (!(await element?.evaluate((wanted) => wanted.isConnected))) element = await target.elementHandle();
    const name = await element?.evaluate(next, key);
    if (!name) break;
    await target.page().keyboard.press(name);
  }
  await expect(target).toBeFocused();
}

/** Goes there with the Tab key alone. */
export const tabTo = (target: Locator): Promise<void> =>
  walk(target, (wanted) => {
    const focused = document.activeElement ?? document.body;
    if (focused === wanted) return undefined;
    return focused.compareDocumentPosition(wanted) & Node.DOCUMENT_POSITION_FOLLOWING ? 'Tab' : 'Shift+Tab';
  });

/** Goes there by pressing one key again and again, as in a menu or a list. */
export const stepTo = (target: Locator, key: string): Promise<void> =>
  walk(target, (wanted, key) => (wanted === document.activeElement ? undefined : key), key);

/** Goes to a button, a tab or a row of an open menu as a keyboard does, and presses it. */
export async function pressByKeys(target: Locator): Promise<void> {
  await expect(target).toBeEnabled();
  const role = (await target.getAttribute('role')) ?? 'button';
  if (role === 'tab') await tabTo(target.locator('..').getByRole('tab', { selected: true }));
  if (role === 'tab') await stepTo(target, 'ArrowRight');
  else if (role.startsWith('menuitem')) await stepTo(target, 'ArrowDown');
  else await tabTo(target);
  await keys(target.page(), 'Enter');
}

/** Presses the controls of these names, one after the other. */
export async function pressAll(within: Page | Locator, ...names: string[]): Promise<void> {
  for (const words of names) await pressByKeys(control(within, words));
}

/** Replaces what a text field holds. */
export async function typeInto(field: Locator, text: string): Promise<void> {
  await tabTo(field);
  await keys(field.page(), 'ControlOrMeta+a');
  await field.page().keyboard.type(text);
  await keys(field.page(), 'Enter');
}

/** The blocks of that type, without what they hold, in the program or in the palette. */
export const blocksOfType = (page: Page, type: string, where = '.blocklySvg'): Locator =>
  page.locator(`.main_panel ${where} .${type} > .blocklyPath:first-of-type`);

/**
 * Takes a block from that group of the palette, and puts it down after these arrow keys. Without any it goes under the block
 * that had the keyboard last, or to the end of the first script.
 */
export async function takeBlock(page: Page, group: string, type: string, ...moves: string[]): Promise<void> {
  const before = await blocksOfType(page, type).count();
  await keys(page, 'ControlOrMeta+b');
  await stepTo(control(page, group, ['treeitem']), 'ArrowDown');
  await keys(page, 'Onward');
  await stepTo(blocksOfType(page, type, '.blocklyToolboxFlyout').first(), 'ArrowDown');
  await keys(page, 'Enter', ...moves, 'Enter');
  await expect(blocksOfType(page, type)).toHaveCount(before + 1);
}
