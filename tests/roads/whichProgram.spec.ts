/** What is on the screen is what the robot runs, or people are told. */
import type { Page } from '@playwright/test';
import { controllerOnDesk } from '../controllers/page';
import { expect, test } from '../visit';
import { openProject, robotPanel } from './controllerPeople';
import { dialog, press } from './people';
import { block, input, stack, typed } from './programs';

const lines = [
  { line: 'kelda', type: 'Kelda', start: 'Start', hat: 'events_when_started' },
  { line: 'torra', type: 'Torra', start: 'Run', hat: 'events_when_started' },
  { line: 'mibo', type: 'Mibo2', start: 'Start', hat: 'events_when_started' },
  { line: 'sarvik', type: 'Sarvik', start: 'Run', hat: 'logic_when_started' },
  { line: 'flenn', type: 'FlennController', start: 'Run', hat: 'logic_when_started' },
] as const;

/** The text of the program that runs on the robot. */
const runningText = (page: Page) =>
  page.evaluate(() => new TextDecoder().decode(window.desk.brain.running?.image));

async function typeSeconds(page: Page, before: number, after: number): Promise<void> {
  await page.locator('.blocklySvg .blocklyEditableField', { hasText: `${before}` }).click();
  await page.keyboard.type(`${after}`);
  await page.keyboard.press('Enter');
}

for (const { line, type, start, hat } of lines)
  test(`${line}: a program that was changed after its download is not taken for the robot's`, async ({
    page,
    visit,
  }) => {
    await visit({ line, peers: [controllerOnDesk({ type, granted: true })] });
    await page.evaluate(() => {
      window.desk.brain.runner = () => ({});
    });
    const wait = block(`${line}_control_wait`, input('DURATION', typed(111)));
    const workspace = `<xml>${stack(block(`${line}_${hat}`), wait)}</xml>`;
    await openProject(page, line, 'blocks', { workspace });
    await press(page, 'Download');
    const isWaiting = line === 'sarvik' || line === 'flenn';
    if (!isWaiting) {
      await expect(robotPanel(page)).toContainText('is running');
      await press(page, 'Stop');
    }
    await expect(robotPanel(page)).toContainText('Sent to slot 1');

    await typeSeconds(page, 111, 222);
    await expect(robotPanel(page)).toContainText('is ready');
    await press(page, 'Undo');
    await expect(robotPanel(page)).toContainText('Sent to slot 1');
    await press(page, 'Redo');
    await expect(robotPanel(page)).toContainText('is ready');

    await press(page, start);
    await press(page, 'No');
    await expect(dialog(page)).toContainText('an older program than the one on the screen');
    await press(page, 'Run the old one');
    await expect.poll(() => runningText(page)).toContain('111');
    await press(page, 'Stop');

    await typeSeconds(page, 222, 333);
    await press(page, start);
    await press(page, 'Send this one');
    await expect.poll(() => runningText(page)).toContain('333');
    await expect(robotPanel(page)).toContainText('is running');
  });
