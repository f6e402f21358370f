/** Torra's road by keyboard alone, in high contrast and from right to left. Its updates are in `firmware.spec.ts`. */
import type { Page } from '@playwright/test';
import { expectAccessible } from '../axe';
import { sensor, showClipToCamera } from '../controllers/cameraPage';
import { controllerOnDesk } from '../controllers/page';
import { expect, test } from '../visit';
import {
  expectStill,
  laterBrains,
  leaveWhileItRuns,
  pullCableInDownload,
  pullCableInRun,
  stopAsItStarts,
} from './controllerMishaps';
import { afterPythonStart, consoleText } from './controllerPeople';
import {
  blocksOfType,
  control,
  forEveryone,
  keys,
  pressAll,
  pressByKeys,
  said,
  tabTo,
  takeBlock,
  typeInto,
} from './keyboard';
import { asksBeforeClosing, closeAndComeBack, stopByKeys, tellOfLeaving } from './mishaps';
import { crowdedButtons, dialog } from './people';

showClipToCamera();
test.use({ viewport: { width: 1024, height: 768 } });

test('the camera is taught a colour and a program looks for it, through every mishap', async ({
  page,
  visit,
}) => {
  // Teaching, programming and the mishaps share one page and one clock, so the test gets five
  // times the usual limit.
  test.setTimeout(test.info().timeout * 5);
  const peers = [controllerOnDesk({ type: 'Torra', granted: true }), sensor];
  await visit(forEveryone({ line: 'torra', peers }));

  await test.step('the colour', async () => {
    await pressAll(page, 'Devices', 'Add a device', 'AI Vision sensor', 'Port 5', 'Configure');
    await pressAll(page, 'Close the tour');
    await pressAll(dialog(page), 'Connect', 'Add colour');
    await tabTo(dialog(page).getByRole('application'));
    // The arrow keys work on the element that has just been reached with Tab. The keys go straight
    // up, and the row below is expected to read x 160.
    await keys(page, ...Array(8).fill('ArrowUp'));
    await pressAll(dialog(page), 'Set colour');
    await typeInto(control(page, 'Name of the colour', ['textbox']), 'SKY');
    await expect(dialog(page).getByRole('listitem')).toContainText('SKY: x 160');
    await expectAccessible(page, '[role=dialog]');
    // The dialog is still open here. A colour that has been taught but not yet confirmed with Done
    // already counts as something a closing tab would lose.
    expect(await asksBeforeClosing(page)).toBe(true);

    // The cable goes after the colour was taught and before Done. The picture must give way to the
    // notice, and the colour must still reach the summary without its sensor.
    await page.evaluate(() => window.sensor.device.unplug());
    await expect(page.getByRole('img', { name: said('No AI Vision Sensor Connected') })).toBeVisible();
    await pressAll(dialog(page), 'Done');
    await expect(page.locator('.vision_summary')).toContainText('SKY');
    await pressAll(page, 'Done');
  });

  await test.step('its program', async () => {
    await takeBlock(page, 'AI Vision', 'torra_sensing_aivision_snapshot');
    await takeBlock(page, 'Console', 'torra_console_print');
    await takeBlock(page, 'Logic', 'torra_control_forever');
    await pressAll(page, 'Code', 'C++');
    await expect(page.locator('.view-lines')).toContainText(/takeSnapshot\(\w+__SKY\)/);
    await pressAll(page, 'Download', 'No');
    await expect(consoleText(page)).toContainText('مرحبا', afterPythonStart);
    // The calls are joined into one string, so the pattern also checks their order: the colour
    // with number 1 is described first, and a snapshot that takes such a description comes later.
    expect(await page.evaluate(() => window.robotCalls.join())).toMatch(
      /Colordesc\(1.*take_snapshot\(Colordesc/,
    );
    await expect.poll(() => crowdedButtons(page)).toEqual([]);
    await expectAccessible(page);
  });

  await test.step('mishaps', async () => {
    await pullCableInRun(page);
    await pullCableInDownload(page, laterBrains);
    await pressAll(page, 'Stop');
    await expectStill(page);
    await stopAsItStarts(page, laterBrains);
    await leaveWhileItRuns(page, 'Run');
    // From here on `next` is the page to ask. SKY in the name of the block shows that the taught
    // colour came back together with the program.
    const next = await closeAndComeBack(page, forEveryone({ line: 'torra' }));
    await expect(blocksOfType(next, 'torra_sensing_aivision_snapshot')).toHaveAccessibleName(/SKY/);
  });
});

/**
 * An empty story gives undefined, so a poll on this simply goes on until the arm is told
 * something.
 */
const lastMove = (page: Page) => page.evaluate(() => window.desk.arm!.story.at(-1));

test('the arm is taught a place and goes there; Stop and a closing tab halt it on its way', async ({
  page,
  visit,
}) => {
  test.slow();
  const workcell = forEveryone({
    line: 'torra',
    peers: [controllerOnDesk({ type: 'Torra', arm: {}, granted: true, userPortFirst: true })],
  });
  await visit(workcell);
  await pressAll(page, 'File', 'New project');
  await pressByKeys(dialog(page).getByRole('button', { name: said('arm') }));
  // `void` keeps the arm itself from being sent back as the result of the call.
  await page.evaluate(() => void Object.assign(window.desk.arm!, { pace: 10 }));
  // One press of X plus adds 10: the safe position has x 120, and the pendant then shows 130.
  await pressAll(page, 'Teach', 'Safe Position', 'X plus');
  await expect(page.locator('.pendant_position')).toContainText('130');
  await pressAll(page, 'Add this place as a block');
  await expectAccessible(page, '#right_panel');
  await pressAll(page, 'Close side panel');

  const taught = blocksOfType(page, 'wendal_arm_move_to_position');
  await expect(taught).toBeInViewport({ ratio: 0.9 });

  // The way from the safe position, where every run begins, to the taught place would last for minutes.
  await page.evaluate(() => {
    // This own `push` hides the one of the array, so the pace is set before the entry is stored.
    // Calling `arm.story.push` inside it would never end, which is why it borrows the method from
    // the prototype.
    const arm = window.desk.arm!;
    arm.story.push = (told) => {
      arm.pace = told === 'to 120 0 100' ? 0.0005 : 10;
      return Array.prototype.push.call(arm.story, told);
    };
  });
  const endings = [() => stopByKeys(page), () => tellOfLeaving(page)];
  for (const end of endings) {
    // Teaching has moved the arm, too, so old entries could satisfy the poll too early. The array
    // is emptied in place, because a new one would lack the `push` from above.
    await page.evaluate(() => void window.desk.arm!.story.splice(0));
    await pressAll(page, 'Run');
    // Whether to save is answered in the first round; the second run goes without that question.
    if (end === endings[0]) await pressAll(page, 'No');
    await expect.poll(() => lastMove(page)).toBe('to 130 0 100');
    // The arm has been told to go to the taught place, and `halt` must become its last entry.
    await end();
    await expect.poll(() => lastMove(page)).toBe('halt');
  }

  const next = await closeAndComeBack(page, workcell);
  await expect(blocksOfType(next, 'wendal_arm_move_to_position')).toHaveAccessibleName(/130/);
});
