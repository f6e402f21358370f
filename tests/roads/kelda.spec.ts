/** Kelda's road: a claw robot and its competition program, by keyboard alone, in high contrast and from right to left. */
import { expectAccessible } from '../axe';
import { controllerOnDesk } from '../controllers/page';
import { expect, test } from '../visit';
import {
  expectStill,
  firstDownload,
  laterBrains,
  leaveWhileItRuns,
  pullCableInDownload,
  pullCableInRun,
  stopAsItStarts,
} from './controllerMishaps';
import { afterPythonStart, consoleText, faultyLine } from './controllerPeople';
import {
  blocksOfType,
  control,
  forEveryone,
  keys,
  pressAll,
  pressByKeys,
  tabTo,
  takeBlock,
  typeInto,
} from './keyboard';
import { closeAndComeBack, stopByKeys } from './mishaps';
import { boxOf } from './people';

test('a claw robot competes in blocks, through every mishap, and again as Python with a mistake', async ({
  page,
  visit,
}) => {
  // The steps share one time limit, so the whole test gets five times the usual one.
  test.setTimeout(test.info().timeout * 5);
  await visit(forEveryone({ line: 'kelda', peers: [controllerOnDesk()] }));

  await test.step('the robot', async () => {
    await pressAll(page, 'Devices', 'Add a device', 'Drivetrain, 2 motors', 'Port 1', 'Port 6');
    await pressAll(page, 'Inertial sensor', 'Port 3');
    await expectAccessible(page, '#right_panel');
    await pressAll(page, 'Done', 'Add a device', 'Motor', 'Port 4');
    // This name is looked for again later: in the C++ text, in the block's accessible name after
    // coming back, and in the Python text.
    await typeInto(control(page, 'Device name', ['textbox']), 'Claw');
    await pressAll(page, 'Done');
  });

  await test.step('its blocks, and their C++', async () => {
    await takeBlock(page, 'Logic', 'kelda_control_wait');
    // The page is written from right to left, so "Onward" is the left arrow here. It leads from
    // the block to its number, and Enter opens that for typing.
    await keys(page, 'Onward', 'Enter');
    await page.keyboard.type('600');
    await keys(page, 'Enter');
    // A block that begins a script cannot hang under the waiting block, so it starts a second one.
    // The blocks taken after it join that script.
    await takeBlock(page, 'Logic', 'kelda_events_when_autonomous');
    await takeBlock(page, 'Drivetrain', 'kelda_drivetrain_drive_for');
    await takeBlock(page, 'Motors', 'kelda_motion_spin_for');
    await takeBlock(page, 'Console', 'kelda_console_print');
    const [waiting, second] = ['control_wait', 'events_when_autonomous'].map((type) =>
      blocksOfType(page, `kelda_${type}`),
    );
    const above = await boxOf(waiting!);
    // The second script has to begin below the lower edge of the first block, so that the two do
    // not lie on each other.
    expect((await boxOf(second!)).y).toBeGreaterThan(above.y + above.height);

    await pressAll(page, 'Code', 'C++');
    // The pattern also fixes the order: the wait with the typed 600, then the drive, then the
    // motor under its new name.
    await expect(page.locator('.view-lines')).toContainText(/region.*wait\(600.*driveFor.*Claw\.spinFor/);
    await expectAccessible(page);
  });

  await test.step('download and output', async () => {
    await firstDownload(page);
    await expect(consoleText(page)).toContainText('مرحبا', afterPythonStart);
    // Nothing was typed into these blocks, so 200 and 90 are the values they came with. Other
    // calls may stand between or around these two, and their order is not checked here.
    expect(await page.evaluate(() => window.robotCalls)).toEqual(
      expect.arrayContaining([
        'DriveTrain.drive_for(FORWARD, 200, MM)',
        'Motor.spin_for(FORWARD, 90, DEGREES)',
      ]),
    );
    await pressByKeys(consoleText(page).getByRole('button').first());
    await expectAccessible(page, '.console_dock');
  });

  await test.step('mishaps', async () => {
    await pullCableInRun(page);
    await pullCableInDownload(page, laterBrains);
    // Set before the stop, so that the stop has to cope with a brain that leaves this request
    // without an answer.
    await page.evaluate(() => window.desk.brain.trouble('FILE_LOAD', 'silence'));
    await stopByKeys(page);
    await expectStill(page);
    await stopAsItStarts(page, laterBrains);
    await leaveWhileItRuns(page);
  });

  const next = await closeAndComeBack(
    page,
    forEveryone({ line: 'kelda', peers: [controllerOnDesk({ granted: true })] }),
  );
  // Shows that both the block and the device's name have outlived the closed tab.
  await expect(blocksOfType(next, 'kelda_motion_spin_for')).toHaveAccessibleName(/Claw/);

  await test.step('the same as Python, with a mistake', async () => {
    await pressAll(next, 'Code', 'Python', 'Convert to text project', 'Convert', "Don't save");
    await tabTo(control(next, 'Program text. To leave it, press Escape and then Tab.', ['textbox']));
    await expect(next.locator('.view-lines')).toContainText('Claw.spin_for');
    // Goes to the end of the text and one line up, so the new line is put in before the last one.
    await keys(next, 'ControlOrMeta+End', 'ArrowUp');
    // The name is one letter away from "Claw". Python looks names up only when it reaches the
    // line, so the program downloads and starts, and then ends with a NameError that points to
    // this line.
    await next.keyboard.insertText('Clow.stop()\n');
    // Out of the editor at its far side, and back through it to the top bar.
    await keys(next, 'Escape', 'Tab');
    await pressAll(next, 'Download', 'No');
    await expect(consoleText(next)).toContainText('NameError', afterPythonStart);
    await expect.poll(() => faultyLine(next)).toBe('Clow.stop()');
    await expectAccessible(next);
  });
});
