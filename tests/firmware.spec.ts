/** A brain and a handheld controller are updated, by keyboard alone, in high contrast and from right to left. */
import { expectAccessible } from './axe';
import type { DeskOptions } from './controllers';
import { controllerOnDesk } from './controllers/page';
import { robotPanel } from './roads/controllerPeople';
import { control, forEveryone, pressAll, pressByKeys, said } from './roads/keyboard';
import { asksBeforeClosing, expectWord, stopByKeys } from './roads/mishaps';
import { dialog } from './roads/people';
import { expect, test } from './visit';

/** Restarts and the radio's pauses take real seconds. */
const slowly = { timeout: 40_000 };

/**
 * Takes firmware updates through the page's dialogs, with a Torra device on the desk and a newer
 * release on offer. Each test opens the same visit with its own desk options, sets a mishap on
 * window.desk, presses its way through by keys, and at the end opens the robot panel to read what
 * it says of the device. A mishap has to be set before the press that is to run into it.
 */
const outdated = (options: DeskOptions = {}) =>
  forEveryone({
    line: 'torra',
    remembered: { HAS_RUN_A_PROGRAM: 'true' },
    peers: [
      controllerOnDesk({
        ...options,
        type: 'Torra',
        granted: true,
        releases: [{ product: 'TORRA', firmware: [1, 2, 0, 0], atmel: [1, 0, 2, 0], radio: [1, 0, 3, 0] }],
      }),
    ],
  });

test("a brain's update is offered; after a pulled cable it says so, and the second try works", async ({
  page,
  visit,
}) => {
  test.slow();
  await visit(outdated());
  await page.evaluate(() => window.desk.brain.trouble('FILE_WRITE', 'unplug', 20));
  await pressAll(page, 'Update now');
  await expect(dialog(page)).toContainText(said('firmware.checkCable'), slowly);
  await expectAccessible(page, '[role=dialog]');
  await expect(robotPanel(page)).toContainText(said('robot.find'));

  // The brain must be on its cable again before the second try, which would otherwise have nothing
  // to update.
  await page.evaluate(() => window.desk.brain.plug());
  await pressAll(page, 'Try again');
  await expect(dialog(page).getByRole('progressbar')).toBeVisible();
  await stopByKeys(page);
  await expect(dialog(page)).toContainText(said('Update done'), slowly);
  await expectWord(page, 'Update done');
  await pressByKeys(robotPanel(page));
  // The release's firmware, [1, 2, 0, 0], shown without its last zero.
  await expect(dialog(page)).toContainText('1.2.0');
  await expect(dialog(page)).toContainText(said('Up to Date'));
});

test('a handheld controller whose update broke off is said to wait, and is led to its recovery', async ({
  page,
  visit,
}) => {
  test.slow();
  await visit(outdated({ handheld: {} }));
  await pressAll(page, 'Update now');
  await expect(dialog(page)).toContainText(said('firmware.chooseUpdateMode 1'), slowly);
  // Makes the browser's next device choice end without a device, so the OK below does not lead on
  // to the update.
  await page.evaluate(() => {
    window.desk.browser.dismissals = 1;
  });
  await pressAll(page, 'OK', 'Cancel', 'Close');
  await pressByKeys(robotPanel(page));
  await expect(dialog(page)).toContainText(said('controller.waitsForRecovery'));
  await expect(control(dialog(page), 'Recover Controller')).toBeEnabled();
  await expectAccessible(page, '[role=dialog]');
});

test("a handheld controller's update asks for the device in its update mode, and before the tab is closed", async ({
  page,
  visit,
}) => {
  test.slow();
  await visit(outdated({ handheld: {} }));
  await pressAll(page, 'Update now');
  await expect(dialog(page)).toContainText(said('firmware.chooseUpdateMode 1'), slowly);
  // Asked here while the update is under way and again after it is done: the first must be true
  // and the second false, or the page would go on holding people back.
  expect(await asksBeforeClosing(page)).toBe(true);
  await page.evaluate(() => {
    window.desk.browser.dismissals = 1;
  });
  await pressAll(page, 'OK');
  // The first OK used up the one dismissal. The dialog must still be there, so that the second OK
  // can get the device.
  await expect(control(dialog(page), 'Cancel')).toBeVisible();
  await pressAll(page, 'OK');
  await expect(dialog(page)).toContainText(said('Updating Radio'), slowly);
  await expect(dialog(page)).toContainText(said('firmware.controllerDone'), slowly);
  await expectWord(page, 'firmware.controllerDone');
  expect(await asksBeforeClosing(page)).toBe(false);
  await pressByKeys(robotPanel(page));
  // The atmel and radio versions of the release, in this order.
  await expect(dialog(page)).toContainText('1.0.2 / 1.0.3');
  await expectAccessible(page, '[role=dialog]');
});
