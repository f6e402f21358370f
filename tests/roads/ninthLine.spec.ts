/** A new line is a new description: Flenn's own, built under another name, does all that Flenn does. */
import { controllerOnDesk } from '../controllers/page';
import { expect, test } from '../visit';
import {
  afterPythonStart,
  consoleText,
  projectFile,
  robotPanel,
  typeLine,
  withPython,
} from './controllerPeople';
import { choose, dialog, press } from './people';

test('a ninth line goes the whole road, from an empty page to a program that hears what is typed', async ({
  page,
  visit,
}) => {
  // Triples the time limit, as Python has to start first.
  test.slow();
  const peers = [controllerOnDesk({ type: 'FlennController', granted: true }), withPython];
  await visit({ line: 'ninth', peers });
  // Its news, as to everybody who comes for the first time.
  await expect(dialog(page)).toContainText('Welcome to Ninth!');
  await press(page, 'OK');
  await expect(dialog(page)).toHaveCount(0);
  await expect(robotPanel(page)).toContainText('is ready');

  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), choose(page, 'File', 'Open ...')]);
  // The line is called ninth, but its files keep Flenn's ending, because the rest of the
  // description is Flenn's.
  expect(await chooser.element().getAttribute('accept')).toContain('.flennpython');
  const text = projectFile('flenn', 'python', { textContent: 'print("Hello", input("Who? "))\n' });
  await chooser.setFiles({ name: 'Claw.flennpython', mimeType: '', buffer: Buffer.from(text) });
  await expect(page.getByRole('banner')).toContainText('Claw');

  await page.keyboard.press('Control+Shift+D');
  // Run is pressed once the program has arrived, or there might be nothing in the slot to start.
  await expect(robotPanel(page)).toContainText('Sent to slot 1');
  await press(page, 'Run');
  // The answer is typed after the question is seen, when the program is waiting for it. print puts
  // a blank between its two values, so "Ada" comes back as "Hello Ada".
  await expect(consoleText(page)).toContainText('Who?', afterPythonStart);
  await typeLine(page, 'Ada');
  await expect(consoleText(page)).toContainText('Hello Ada');
});
