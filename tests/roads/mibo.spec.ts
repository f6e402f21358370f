/** Mibo's road: a first-generation project by keyboard alone, then the second generation, sent from a tablet. */
import { readFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import { expectAccessible } from '../axe';
import { controllerOnDesk } from '../controllers/page';
import { openInHost } from '../hosts/page';
import { expect, test } from '../visit';
import {
  expectRunning,
  expectStill,
  firstDownload,
  firstMibo,
  leaveWhileItRuns,
  pullCableInDownload,
  pullCableInRun,
  stopAsItStarts,
} from './controllerMishaps';
import { afterPythonStart, consoleText, robotPanel, runsPrograms, withCompiler } from './controllerPeople';
import { blocksOfType, control, forEveryone, keys, pressAll, said, takeBlock } from './keyboard';
import { closeAndComeBack, expectWord } from './mishaps';
import { programBlock } from './people';

/** The brain is carried away as the first piece of a file goes to it. */
const goOutOfReachInDownload = (tablet: Page) =>
  tablet.evaluate(() => {
    const { controller } = window.phone;
    // The hook is set before the download is started, and leaves in the middle of it rather than
    // before or after.
    controller.onNextFile = () => controller.leave();
  });

const stopInDownload = (tablet: Page) =>
  tablet.evaluate(() => {
    // The button is looked up when the file comes, not when the hook is set, because Stop has to
    // be found as it is during the download.
    window.phone.controller.onNextFile = () => document.querySelector<HTMLElement>('.tool_stop')?.click();
  });

test('a first-generation project is downloaded through every mishap, switched, and sent from a tablet', async ({
  page,
  visit,
  browser,
  baseURL,
}) => {
  // Five times whatever the configuration allows: 30 seconds would become 150.
  test.setTimeout(test.info().timeout * 5);
  const peers = [controllerOnDesk({ type: 'Mibo' }), runsPrograms(), withCompiler(baseURL)];
  await visit(forEveryone({ line: 'mibo', peers }));

  await test.step('the robot, its blocks and their C++', async () => {
    await pressAll(page, 'Devices', '1st Gen', 'Add a device', 'Drivetrain', 'Port 1', 'Port 6');
    await expectAccessible(page, '#right_panel');
    await pressAll(page, 'Done');
    await takeBlock(page, 'Drivetrain', 'mibo_drivetrain_drive');
    await takeBlock(page, 'Logic', 'mibo_control_forever');
    await pressAll(page, 'Code');
    // The drive call has to come before the loop, in the order in which the blocks were taken.
    await expect(page.locator('.view-lines')).toContainText(/Drivetrain\.drive\(forward\).*while/);
    await expect(control(page, 'Python')).toBeDisabled();
  });

  await test.step('download and output', async () => {
    await firstDownload(page);
    await expectRunning(page);
    await expect(consoleText(page)).toContainText('the C++ program');
    await expectAccessible(page);
  });

  await test.step('mishaps', async () => {
    // The order counts. The first mishap needs the program that the step before left running, and
    // the last one ends with the page being left, after which the tab is closed.
    await pullCableInRun(page);
    await pullCableInDownload(page, firstMibo);
    await pressAll(page, 'Stop');
    await expectStill(page);
    await stopAsItStarts(page, firstMibo);
    await leaveWhileItRuns(page);
  });

  // The step answers the text of the saved project, which the tablet opens below.
  const file = await test.step('in a new tab, the second generation', async () => {
    const desk = controllerOnDesk({ type: 'Mibo', granted: true });
    const next = await closeAndComeBack(page, forEveryone({ line: 'mibo', peers: [desk] }));
    // Nothing was opened here by hand: the block is there because the unsaved project came back.
    await expect(blocksOfType(next, 'mibo_control_forever')).toHaveCount(1);
    await pressAll(next, 'Devices');
    await expect(control(next, '1st Gen')).toHaveAttribute('aria-pressed', 'true');
    // The project now asks for the second generation while the controller on the desk is still a
    // first one, so the download must be refused with a message.
    await pressAll(next, '2nd Gen', 'Download', 'No');
    await expectWord(next, 'download.needsSecondGeneration');
    const [download] = await Promise.all([next.waitForEvent('download'), keys(next, 'ControlOrMeta+s')]);
    // A download lives as long as its browser context, not its page, so it can still be read after
    // this.
    await next.close();
    return readFile(await download.path(), 'utf8');
  });

  await test.step('from a tablet', async () => {
    // The same address stands in the list of files and in the list of picks, which ties the choice
    // in the file dialog to the project's text.
    const address = 'content://robots/Rover.miboblocks';
    const app = { controller: { type: 'Mibo2' as const }, files: { [address]: file }, picks: [address] };
    const tablet = await openInHost(browser, 'Android', app, false, 'mibo', [runsPrograms()]);
    const tap = async (...names: string[]) => {
      // One tap after the other, since a later name may belong to something that the earlier tap
      // opens.
      for (const name of names) await control(tablet, name).tap();
    };
    await tap('File', 'Open ...');
    await expect(programBlock(tablet, /drive, forward/)).toBeVisible();

    await goOutOfReachInDownload(tablet);
    await tap('Download', 'Robo', 'Connect');
    await expectWord(tablet, 'download.failed');
    await expect(robotPanel(tablet)).toContainText('Looking for Mibo');
    await expectStill(tablet);
    await stopInDownload(tablet);
    await tap('Download', 'Robo', 'Connect');
    // The emptied hook shows that a file was on its way when Stop was pressed. Without this wait
    // the checks below could pass before the download had begun.
    await tablet.waitForFunction(() => !window.phone.controller.onNextFile);
    await expect(control(tablet, 'Download')).toBeEnabled();
    await expect(robotPanel(tablet)).toContainText('Mibo is ready');
    await expectStill(tablet);
    // No robot is chosen this time. A stopped download keeps the connection, unlike the one in
    // which the robot went out of reach.
    await tap('Download');
    await expect
      .poll(() => tablet.evaluate(() => window.robotCalls), afterPythonStart)
      .toContain('DriveTrain.drive(FORWARD)');

    // The program is still running as the robot goes away, so the panel has to say that it may run
    // on. Only after its return can Stop reach it.
    await tablet.evaluate(() => window.phone.controller.leave());
    await expect(robotPanel(tablet)).toContainText(said('controller.mayRun'));
    await tablet.evaluate(() => window.phone.controller.arrive());
    await expect(robotPanel(tablet)).not.toContainText(said('controller.gone'));
    await tap('Stop');
    await expectStill(tablet);
    await tablet.context().close();
  });
});
