/** The five lines whose robots run their programs by themselves: the window keeps up with a cable that goes and comes. */
import type { Page } from '@playwright/test';
import type { LineId } from '../../src/lines/types';
import { controllerOnDesk } from '../controllers/page';
import { expect, test } from '../visit';
import { expectRunning, expectStill } from './controllerMishaps';
import { consoleText, openProject, robotPanel } from './controllerPeople';
import { button, choose, dialog, press } from './people';
import { block, stack } from './programs';

const lines: [line: LineId, type: 'Kelda' | 'Torra' | 'Mibo2' | 'Sarvik' | 'FlennController', hat: string][] =
  [
    ['kelda', 'Kelda', 'events'],
    ['torra', 'Torra', 'events'],
    ['mibo', 'Mibo2', 'events'],
    ['sarvik', 'Sarvik', 'logic'],
    ['flenn', 'FlennController', 'logic'],
  ];

/** Plugged in again, the robot is there without a question, and the first press on Stop ends its program. */
async function comeBackAndStop(page: Page): Promise<void> {
  // Callers pull the cable first. Waiting for this text proves that the page has noticed, so the
  // enabled Stop below cannot be the one from before the cable went.
  await expect(robotPanel(page)).toContainText('Program may still run');
  await page.evaluate(() => window.desk.plugged.plug());
  await expect(button(page, 'Stop')).toBeEnabled();
  await press(page, 'Stop');
  await expectStill(page);
  await expect(dialog(page)).toHaveCount(0);
  // Neither a dialog nor the browser's own list may appear. This count holds only because the
  // visit grants the port beforehand.
  expect(await page.evaluate(() => window.desk.browser.choosersShown)).toBe(0);
}

for (const [line, type, hat] of lines) {
  test(`${line}: the cable is pulled in a run, and as one starts, and Stop works as soon as it is back`, async ({
    page,
    visit,
  }) => {
    test.slow();
    await visit({ line, peers: [controllerOnDesk({ type, granted: true })] });
    await expect(robotPanel(page)).toContainText('is ready');
    const program = stack(block(`${line}_${hat}_when_started`), block(`${line}_control_forever`));
    await openProject(page, line, 'blocks', { workspace: `<xml>${program}</xml>` });
    // Its programs go on until they are stopped.
    await page.evaluate(() => {
      window.desk.brain.runner = () => ({});
    });
    await press(page, 'Download');
    // Some lines start a program right after the download and others only store it. Either text
    // will do, and the Stop that follows brings both to the same still brain.
    await expect(robotPanel(page)).toContainText(/is running|Sent to slot 1/);
    await press(page, 'Stop');
    await expectStill(page);
    // The locator is looked up anew at each use, so it serves both starts below, whichever of the
    // two names the line gives its button.
    const start = button(page, /^(Start|Run)$/);

    await start.click();
    await expectRunning(page);
    await page.evaluate(() => window.desk.plugged.unplug());
    await comeBackAndStop(page);

    await page.evaluate(() => {
      const { brain, plugged } = window.desk;
      // Now the start itself pulls the cable. The test therefore does not wait for a running
      // program in between, but goes straight on to the text that comeBackAndStop expects.
      brain.runner = () => {
        plugged.unplug();
        return {};
      };
    });
    await start.click();
    await comeBackAndStop(page);
  });
}

test('a console without its port says how it gets one', async ({ page, visit }) => {
  await visit({ line: 'kelda', peers: [controllerOnDesk()] });
  await press(page, 'Console');
  await press(page, 'Find my robot');
  await page.getByRole('region', { name: 'Brain' }).getByRole('button', { name: 'Connect' }).click();
  // This answers for the brain's port only. The dialog then asks for the console's port as "One
  // more step", and Cancel leaves a robot that is connected without a console.
  await dialog(page).getByRole('button', { name: 'Connect' }).click();
  await expect(dialog(page)).toContainText('One more step');
  await dialog(page).getByRole('button', { name: 'Cancel' }).click();
  await expect(consoleText(page)).toContainText('Press the robot at the top, then “Connect the console”.');
  // A virtual robot's program prints without it.
  await choose(page, 'Tools', 'Robot');
  await page.getByText('Virtual robot in a playground').click();
  await expect(consoleText(page)).toContainText('What your program prints is shown here.');
  await choose(page, 'Tools', 'Robot');
  await page.getByText('Real robot').click();
  await robotPanel(page).click();
  await press(page, 'Connect the console');
  // One dialog is enough here, as the brain's port was chosen before and only the console's is
  // still lacking.
  await dialog(page).getByRole('button', { name: 'Connect' }).click();
  await expect(consoleText(page)).toContainText('Blocks from “Console” print here.');
});
