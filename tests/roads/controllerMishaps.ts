/** What goes wrong with a brain on a cable, by keyboard and in either language. The open program runs until it is stopped. */
import { expect, type Page } from '@playwright/test';
import { expectAccessible } from '../axe';
import type { CommandName } from '../controllers/device';
import { robotPanel, runningSlot } from './controllerPeople';
import { control, keys, pressAll, pressByKeys, said } from './keyboard';
import { expectWord, stopByKeys, tellOfLeaving } from './mishaps';
import { dialog } from './people';

/** The requests by which a brain takes a piece of a program, and starts it. */
type Requests = { write: CommandName; start: CommandName };
export const laterBrains: Requests = { write: 'FILE_WRITE', start: 'FILE_LOAD' };
export const firstMibo: Requests = { write: 'FLASH_WRITE', start: 'PLAY_SLOT' };

/** Building a program takes a while on a busy machine. */
const afterBuild = { timeout: 40_000 };

export const expectRunning = (page: Page) => expect.poll(() => runningSlot(page), afterBuild).toBeDefined();
export const expectStill = (page: Page) => expect.poll(() => runningSlot(page)).toBeUndefined();

/** The console has a button that sends a line. In some languages it is called as the one that sends the program. */
const topBar = (page: Page) => page.getByRole('banner');

/** Answers the explanation of the browser's list. */
export async function choosePort(page: Page): Promise<void> {
  await expect(dialog(page)).toBeVisible();
  await pressAll(dialog(page), 'Connect');
}

/** To a brain that the browser does not know yet, without saving. */
export async function firstDownload(page: Page): Promise<void> {
  await pressAll(topBar(page), 'Download');
  await choosePort(page);
  await expect(dialog(page)).toContainText(said('WebSerial Will Connect User 1'));
  await choosePort(page);
  await pressAll(dialog(page), 'No');
}

/** Ends with the cable in again and the program running. */
export async function pullCableInDownload(page: Page, { write }: Requests): Promise<void> {
  await page.evaluate((name) => window.desk.plugged.trouble(name, 'unplug'), write);
  await pressAll(topBar(page), 'Download');
  await expect.poll(() => page.evaluate(() => window.desk.plugged.isPlugged), afterBuild).toBe(false);
  await expectWord(page, 'download.robotGone');
  await expectStill(page);
  await page.evaluate(() => window.desk.plugged.plug());
  await pressAll(topBar(page), 'Download');
  await expectRunning(page);
  await expect(dialog(page)).toHaveCount(0);
}

/** No page can stop a brain that it does not reach: it says so, and Stop works as soon as the cable is back. */
export async function pullCableInRun(page: Page, advice = 'controller.howToStop'): Promise<void> {
  await page.evaluate(() => window.desk.plugged.unplug());
  await expect(page.getByRole('status').filter({ hasText: said('controller.mayRun') })).toHaveCount(1);
  await pressByKeys(robotPanel(page));
  await expect(dialog(page)).toContainText(said(advice));
  await expectAccessible(page, '[role=dialog]');
  await keys(page, 'Escape');
  await expect(robotPanel(page)).toBeFocused();
  await plugInAgain(page);
  await pressAll(page, 'Stop');
  await expectStill(page);
}

/** The browser knows the robot, so nobody is asked for it. */
export async function plugInAgain(page: Page): Promise<void> {
  await page.evaluate(() => window.desk.plugged.plug());
  await expect(control(page, 'Stop')).toBeEnabled();
  await expect(dialog(page)).toHaveCount(0);
}

/** The brain has set off, and its answer is still on the way. */
export async function stopAsItStarts(page: Page, { start }: Requests): Promise<void> {
  await page.evaluate((name) => window.desk.brain.trouble(name, 600), start);
  await pressAll(topBar(page), 'Download');
  await page.waitForFunction(() => window.desk.brain.running, undefined, afterBuild);
  await stopByKeys(page);
  await expectStill(page);
  await expect(control(topBar(page), 'Download')).toBeEnabled();
  await expect(robotPanel(page)).toContainText(said('download.sent'));
  expect(await runningSlot(page)).toBeUndefined();
}

export async function leaveWhileItRuns(page: Page, start = 'Start'): Promise<void> {
  await pressAll(page, start);
  await expectRunning(page);
  await expect(control(page, 'Stop')).toBeEnabled();
  await tellOfLeaving(page);
  await expectStill(page);
}
