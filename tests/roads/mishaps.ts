/** What goes wrong on every road, and what must hold afterwards. */
import { expect, type Page } from '@playwright/test';
import { expectAccessible } from '../axe';
import { type Visit, visitWith } from '../visit';
import { keys, pressAll, said } from './keyboard';
import { dialog } from './people';

/** A message says this (a text's key, or its English words), everybody can read it, and the keyboard sends it away. */
export async function expectWord(page: Page, words: string): Promise<void> {
  await expect(dialog(page)).toContainText(said(words));
  await expectAccessible(page, '[role=dialog]');
  await pressAll(dialog(page), 'OK');
  await expect(dialog(page)).toHaveCount(0);
}

/** Stop's own keys, which work whatever is open. */
export const stopByKeys = (page: Page): Promise<void> => keys(page, 'ControlOrMeta+Shift+Space');

/** A stand-in goes with its page, so the page is only told that it goes. */
export const tellOfLeaving = (page: Page) => page.evaluate(() => dispatchEvent(new Event('pagehide')));

/** Whether the browser would ask before the tab is closed just now. */
export const asksBeforeClosing = (page: Page) =>
  page.evaluate(() => !dispatchEvent(new Event('beforeunload', { cancelable: true })));

/** The tab is closed with unsaved work, in spite of the browser's question. Answers the new tab, in the same browser. */
export async function closeAndComeBack(page: Page, visit: Visit): Promise<Page> {
  const questions: string[] = [];
  page.on('dialog', (question) => {
    questions.push(question.type());
    void question.accept();
  });
  await Promise.all([page.waitForEvent('close'), page.close({ runBeforeUnload: true })]);
  expect(questions).toEqual(['beforeunload']);
  const next = await page.context().newPage();
  await visitWith(next, visit);
  return next;
}
