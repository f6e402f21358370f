/** Learning platforms show the program in a frame of theirs. Browsers then keep nothing for it, and lead it to no robot. */
import { readFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Frame, Page } from '@playwright/test';
import { strToU8, unzipSync, zipSync } from 'fflate';
import type { LineId } from '../src/lines/types';
import { wholeBrowser } from './browser';
import { projectFile } from './roads/controllerPeople';
import { expect, openLine, patient, test } from './visit';

/** As older browsers do it, and all of them where a school forbids cookies. */
const args = wholeBrowser.args.map((each) =>
  each.startsWith('--disable-features=') ? `${each},ThirdPartyStoragePartitioning` : each,
);
// The feature is added to the flag that is there already, because Chromium goes by the last
// --disable-features that it is given: a second one would switch off the effect of the first.
test.use({ launchOptions: { ...wholeBrowser, args } });

/** Another address is another site, and browsers trust it as well as their own. */
async function startCourse(program: string) {
  const lesson = `<h1>Lesson 3</h1><textarea></textarea><iframe src="${program}" style="width: 100%; height: 650px"></iframe>`;
  // Port 0 lets the system choose a free one, so courses of several tests do not collide. It is
  // known once the server listens, which is why the address is read after that event.
  const server = createServer((_, response) =>
    response.setHeader('content-type', 'text/html').end(lesson),
  ).listen(0, '127.0.0.1');
  await new Promise((ready) => server.once('listening', ready));
  const { port } = server.address() as AddressInfo;
  return { address: `http://127.0.0.1:${port}`, end: () => server.close() };
}

const press = (place: Page | Frame, name: string) => place.getByRole('button', { name, exact: true }).click();

async function choose(frame: Page | Frame, row: string): Promise<void> {
  await press(frame, 'File');
  await frame.getByRole('menuitem', { name: row, exact: true }).click();
}

async function greet(place: Page | Frame): Promise<void> {
  await press(place, 'OK');
  await press(place, 'Close the tour');
}

/** A pupil opens the text that the lesson begins with. */
async function openLesson(page: Page, line: LineId, picture?: Uint8Array): Promise<Frame> {
  await openLine(page, line);
  const course = await startCourse(page.url());
  await page.goto(course.address);
  course.end();
  // The first frame is the page of the platform itself, the second one is the program in it.
  const frame = page.frames()[1]!;
  await greet(frame);
  const storage = () => {
    try {
      return localStorage.length;
    } catch (error) {
      return (error as Error).name;
    }
  };
  // In a frame without storage, merely touching localStorage throws, so the attempt is caught
  // inside the page and its name handed out. A number here would mean that the browser does keep
  // things, and the tests would show nothing about this case.
  expect(await frame.evaluate(storage)).toBe('SecurityError');
  // The wait starts before the click. The other way round, the chooser could open before anybody
  // listens for it.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), choose(frame, 'Open ...')]);
  const text = projectFile(line, 'python', { textContent: 'print("hello")\n' });
  // With a picture the project is a zip of its text and the picture. Without one, archive stays
  // undefined and the bare text is the file.
  const archive = picture && zipSync({ 'project.json': strToU8(text), 'media/image1.png': picture });
  await chooser.setFiles({
    name: `Lesson.${line}python`,
    mimeType: '',
    buffer: Buffer.from(archive ?? text),
  });
  await expect(frame.locator('.view-lines')).toContainText('hello');
  return frame;
}

test('in the frame of a learning platform, a pupil types without a stop, saves and runs', async ({
  page,
}) => {
  const frame = await openLesson(page, 'lumora');
  await frame.locator('.view-line').last().click();
  // Nobody types faster than the program finds out that nothing is kept.
  const typed = 'print("one two three four")';
  await page.keyboard.type(typed, { delay: 150 });
  await expect(frame.getByText('This browser cannot keep your project')).toBeVisible();
  // Monaco draws spaces as no-break spaces, so the expected words need them here. In the saved
  // file below they are ordinary ones again.
  await expect(frame.locator('.view-lines')).toContainText(typed.replaceAll(' ', '\u00a0'));

  const [download] = await Promise.all([page.waitForEvent('download'), choose(frame, 'Save')]);
  expect(await readFile(await download.path(), 'utf8')).toContain('one two three four');
  await press(frame, 'Start');
  await patient(frame.getByRole('region', { name: 'Console' })).toContainText('one two three four');
});

test('whoever writes in the platform goes on writing while the program loads, and has the keyboard in what then opens there', async ({
  page,
}) => {
  await openLine(page, 'dibbit');
  const course = await startCourse(page.url());
  // With commit, goto returns as soon as the page begins to arrive. Waiting for its load would
  // include the frame, and the typing would start too late to be disturbed by it.
  await page.goto(course.address, { waitUntil: 'commit' });
  course.end();
  const answer = page.locator('textarea');
  await answer.focus();
  const welcome = page.frameLocator('iframe').getByRole('dialog');
  let typed = '';
  // A moment longer than until the welcome is there.
  for (let more = 20; more > 0; ) {
    await page.keyboard.type('a ', { delay: 50 });
    typed += 'a ';
    // Rounds count down while the welcome is visible. Each takes two keys of 50 ms, so 20 of them
    // are about two seconds in which the frame could still take the keyboard away; letters lost to
    // it would be missing from the answer.
    if (await welcome.isVisible()) more--;
  }
  await expect(answer).toHaveValue(typed);
  await page.keyboard.press('Tab');
  await expect(welcome.locator(':focus')).toBeVisible();

  const frame = page.frames()[1]!;
  await greet(frame);
  await answer.click();
  await press(frame, 'File');
  await page.keyboard.press('Escape');
  await expect(frame.getByRole('menu')).toHaveCount(0);
});

test('whoever looks for a robot there gets a tab of its own, with the project and its pictures', async ({
  page,
}) => {
  const picture = readFileSync(new URL('../webapp/public/appicons/flenn-app.png', import.meta.url));
  const frame = await openLesson(page, 'flenn', picture);
  await press(frame, 'Find my robot');
  const [tab] = await Promise.all([page.waitForEvent('popup'), press(frame, 'Open the tab')]);
  await expect(tab.getByRole('banner')).toContainText('Lesson');
  await expect(tab.locator('.view-lines')).toContainText('hello');
  await greet(tab);
  // Schools may forbid the dialogs of writable files.
  await tab.evaluate(() => Reflect.deleteProperty(window, 'showSaveFilePicker'));
  const [download] = await Promise.all([tab.waitForEvent('download'), choose(tab, 'Save')]);
  const entries = unzipSync(await readFile(await download.path()));
  // The file was read as a Buffer and the zip gives a plain Uint8Array, so the picture is turned
  // into the same type before the two are compared.
  expect(entries['media/image1.png']).toEqual(new Uint8Array(picture));

  // Some platforms forbid new tabs, too.
  await frame.evaluate(() => Object.assign(window, { open: () => null }));
  // An open that answers null is what a page gets where new tabs are blocked. The program then has
  // to show its own address, for the pupil to open by hand.
  await press(frame, 'Find my robot');
  await press(frame, 'Open the tab');
  await expect(frame.getByRole('dialog')).toContainText(new URL(frame.url()).href);
});
