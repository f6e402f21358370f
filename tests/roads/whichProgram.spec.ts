/** What is on the screen is what the robot runs, or people are told. */
import type { Page } from '@playwright/test';
import { controllerOnDesk } from '../controllers/page';
import { expect, test } from '../visit';
import { expectRunning } from './controllerMishaps';
import { openProject, projectFile, robotPanel } from './controllerPeople';
import { boxOf, choose, dialog, openFile, press, spilledWords } from './people';
import { block, input, stack, typed } from './programs';

/**
 * The lines differ in the word on the start button and in the name of the block that begins a
 * program. The test below adds the line's name in front of that block's type.
 */
const lines = [
  { line: 'kelda', type: 'Kelda', start: 'Start', hat: 'events_when_started' },
  { line: 'torra', type: 'Torra', start: 'Run', hat: 'events_when_started' },
  { line: 'mibo', type: 'Mibo2', start: 'Start', hat: 'events_when_started' },
  { line: 'sarvik', type: 'Sarvik', start: 'Run', hat: 'logic_when_started' },
  { line: 'flenn', type: 'FlennController', start: 'Run', hat: 'logic_when_started' },
] as const;

/**
 * The number of seconds ends up in the text that is sent to the robot, so 111, 222 and so on tell
 * later which version is running.
 */
const waitingProgram = (line: string, hat: string) =>
  `<xml>${stack(block(`${line}_${hat}`), block(`${line}_control_wait`, input('DURATION', typed(111))))}</xml>`;

/** The text of the program that runs on the robot, and of the one that was sent last. */
const runningText = (page: Page) =>
  page.evaluate(() => new TextDecoder().decode(window.desk.brain.running?.image));
/**
 * The last entry of the list is the latest one sent. It can differ from what is running, and the
 * end of the first test depends on that.
 */
const sentText = (page: Page) =>
  page.evaluate(() => new TextDecoder().decode(window.desk.brain.programs.at(-1)?.image));

/**
 * The field is found by the number it shows, so before has to be what is on the screen now and
 * must not occur in another field. Enter closes the field and makes the change count.
 */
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
    // This runner prints nothing and does not end the program, so a run lasts until Stop is
    // pressed. It has to be in place before Download, which starts the program at once in some
    // lines.
    await page.evaluate(() => {
      window.desk.brain.runner = () => ({});
    });
    await openProject(page, line, 'blocks', { workspace: waitingProgram(line, hat) });
    await press(page, 'Download');
    // In these two lines Download only sends, and the program waits for Run. In the other three it
    // starts by itself and must be stopped before the panel can say what was sent.
    const isWaiting = line === 'sarvik' || line === 'flenn';
    if (!isWaiting) {
      await expect(robotPanel(page)).toContainText('is running');
      await press(page, 'Stop');
    }
    await expect(robotPanel(page)).toContainText('Sent to slot 1');

    // The state follows the content and not the mere fact of an edit: 222 differs from what was
    // sent, Undo brings 111 and the old state back, and Redo takes both away again.
    await typeSeconds(page, 111, 222);
    await expect(robotPanel(page)).toContainText('is ready');
    await press(page, 'Undo');
    await expect(robotPanel(page)).toContainText('Sent to slot 1');
    await press(page, 'Redo');
    await expect(robotPanel(page)).toContainText('is ready');

    await press(page, start);
    await press(page, 'No');
    await expect(dialog(page)).toContainText('an older program than the one on the screen');
    // The screen shows 222, yet 111 must run, because that is what people have just chosen.
    await press(page, 'Run the old one');
    await expect.poll(() => runningText(page)).toContain('111');
    await press(page, 'Stop');

    // A third number, so that the program sent now cannot be mistaken for the old 111 or for the
    // 222 that never left the screen.
    await typeSeconds(page, 222, 333);
    await press(page, start);
    await press(page, 'Send this one');
    await expect.poll(() => runningText(page)).toContain('333');
    await expect(robotPanel(page)).toContainText('is running');
    if (!isWaiting) return;

    // What flies or drives goes on while the next program is sent.
    await typeSeconds(page, 333, 444);
    await press(page, 'Download');
    // 444 has arrived on the robot while 333 is still the one that runs. Sending must neither stop
    // it nor ask anything.
    await expect.poll(() => sentText(page)).toContain('444');
    await expect(dialog(page)).toHaveCount(0);
    expect(await runningText(page)).toContain('333');
    await expect(robotPanel(page)).toContainText('is running');
  });

test('after a reload, Start runs what was sent before without a question, and its error is marked at its block', async ({
  page,
  visit,
}) => {
  await visit({ line: 'kelda', peers: [controllerOnDesk({ granted: true })] });
  await openProject(page, 'kelda', 'blocks', { workspace: waitingProgram('kelda', 'events_when_started') });
  await press(page, 'Download');
  await expect(robotPanel(page)).toContainText('is running');
  // The bytes are turned into plain arrays of numbers, since an argument of an init script has to
  // survive as JSON. They become a Uint8Array again on the other side.
  const files = await page.evaluate(() =>
    window.desk.brain.volumes.files.map((file) => ({ ...file, bytes: [...file.bytes] })),
  );
  // The simulated robot lives in the page and would forget its files with the reload. They are put
  // back as the page starts, as if the real one had kept them.
  await page.addInitScript((kept) => {
    for (const file of kept)
      window.desk.brain.volumes.files.push({ ...file, bytes: new Uint8Array(file.bytes) });
  }, files);
  await page.reload();
  await expect(robotPanel(page)).toContainText('is ready');
  await page.evaluate(() => {
    window.desk.brain.runner = ({ image }, { print }) => {
      const lines = new TextDecoder().decode(image).split('\n');
      // The first line belongs to no block.
      const frames = [lines.findIndex((line) => line.includes('111')) + 1, 1].map(
        (line) => `  File "main.py", line ${line}, in when_started1\n`,
      );
      setTimeout(print, 500, `Traceback (most recent call last):\n${frames.join('')}ValueError: too long\n`);
      return {};
    };
  });
  await press(page, 'Start');
  await expect.poll(() => runningText(page)).toContain('111');
  // Two frames are reported, but only one block may be marked: the wait with 111.
  await expect(page.locator('.block_faulty')).toHaveCount(1);
});

test('Start and Stop keep their place in every language, whatever the state says', async ({
  page,
  visit,
}) => {
  // Six languages are gone through twice in one test, which needs more than the usual time.
  test.setTimeout(test.info().timeout * 3);
  await page.setViewportSize({ width: 1024, height: 768 });
  await visit({ line: 'kelda', peers: [controllerOnDesk({ granted: true })] });
  await page.evaluate(() => {
    window.desk.brain.runner = () => ({});
  });
  await openProject(page, 'kelda', 'blocks', { workspace: waitingProgram('kelda', 'events_when_started') });
  // Menu rows are found by their data-key, because their words change with the language. The role
  // is matched by its beginning, so that menuitemradio is included.
  const rows = page.locator('.dropdownmenu_popover [role^=menuitem]');
  const runs = page.locator('.tool_play, .tool_stop');
  const places = () =>
    runs.evaluateAll((all) => all.map((each) => JSON.stringify(each.getBoundingClientRect())));

  const speak = async (language: string) => {
    await page.locator('#tools_menu').click();
    await rows.and(page.locator('[data-key=tools_language]')).click();
    await rows.and(page.locator(`[data-key=language_${language}]`)).click();
    await expect(page.locator('html')).toHaveAttribute('lang', language);
  };
  // The places at rest, kept for each language by itself, as words of another length may shift the
  // buttons. The second loop compares with them again.
  const resting: Record<string, string[]> = {};
  const expectSame = async (language: string, state: string) => {
    expect(await places(), `${language}, ${state}`).toEqual(resting[language]);
    expect(await spilledWords(page), `${language}, ${state}`).toEqual([]);
  };

  for (const language of ['en', 'de', 'es', 'fr', 'zh-CN', 'ar']) {
    await speak(language);
    resting[language] = await places();
    await page.evaluate(() => window.desk.brain.trouble('FILE_WRITE', 700));
    await page.locator('.tool_download').click();
    await expect(dialog(page).getByRole('progressbar')).toBeVisible();
    await expectSame(language, 'sending');
    // Waits for the run to begin. expectSame measures once and does not try again, so it must not
    // be called before the state is there.
    await expect(page.locator('.tool_play')).toBeDisabled();
    await expectSame(language, 'running');
    await page.locator('.tool_stop').click();
    await expect(page.locator('.tool_play')).toBeEnabled();
    // A page that is enlarged for the class: the words stay off the border.
    await page.setViewportSize({ width: 853, height: 427 });
    // clientHeight leaves out the border, so words that fit into it do not touch the border.
    const room = await robotPanel(page).evaluate((panel) => panel.clientHeight);
    const words = await boxOf(page.locator('.robot_panel_words'));
    expect(words.height, `${language}, in a low window`).toBeLessThanOrEqual(room);
    // Back to the first size, or the next language's places at rest would be measured in the low
    // window.
    await page.setViewportSize({ width: 1024, height: 768 });
  }
  await page.locator('.tool_play').click();
  await expectRunning(page);
  await page.evaluate(() => window.desk.plugged.unplug());
  await expect(page.locator('.robot_panel_note')).toBeVisible();
  // The robot was unplugged during a run and stays away, so the languages are changed with the
  // note on the screen. The places must still be those measured with the robot at rest.
  for (const language of Object.keys(resting)) {
    await speak(language);
    await expectSame(language, 'lost in a run');
  }
});

test('Download waits for a project whose editor takes its time', async ({ page, visit }) => {
  await visit({ line: 'kelda', peers: [controllerOnDesk({ granted: true })] });
  await page.evaluate(() => {
    window.desk.brain.runner = () => ({});
  });
  // The editor's script is held back until letComeIn is called, so that Download is certain to be
  // pressed before the editor is there.
  let letComeIn = () => {};
  const editorMayCome = new Promise<void>((resolve) => {
    letComeIn = resolve;
  });
  await page.route('**/assets/TextEditorFiles-*.js', async (route) => {
    await editorMayCome;
    await route.continue();
  });
  await choose(page, 'File', 'New text project');
  await dialog(page).getByRole('button', { name: 'Python', exact: true }).click();
  await press(page, 'Download');
  // That nothing happens cannot be polled for. Half a second gives a program that is sent too
  // early the time to show up.
  await page.waitForTimeout(500);
  expect(await runningText(page)).toBe('');
  // Download is not pressed again: the earlier press has to be carried out as soon as the editor
  // has come.
  letComeIn();
  await expect.poll(() => runningText(page)).toContain('Brain()');
});

test('Download that is pressed while a project is being opened sends that one, though another runs', async ({
  page,
  visit,
}) => {
  let arrive = () => {};
  const arrival = new Promise<void>((resolve) => (arrive = resolve));
  // Held back from before the visit, so that the text editor cannot have been loaded ahead when
  // the second project needs it.
  await page.route('**/assets/textEditor-*.js', (route) => arrival.then(() => route.continue()));
  await visit({ line: 'kelda', peers: [controllerOnDesk({ type: 'Kelda', granted: true })] });
  await page.evaluate(() => {
    window.desk.brain.runner = () => ({});
  });
  await openProject(page, 'kelda', 'blocks', { workspace: waitingProgram('kelda', 'events_when_started') });
  await press(page, 'Download');
  // 111 has to be running first. Otherwise the test could not tell whether Download sent the
  // project that was leaving or the one on its way.
  await expect.poll(() => runningText(page)).toContain('111');
  await openFile(page, 'Next.keldapython', projectFile('kelda', 'python', { textContent: 'print(222)' }));
  await press(page, 'Download');
  // Only now can the text project open. The press came before this, and 222 in the running program
  // shows that it was kept for the new project.
  arrive();
  await expect.poll(() => runningText(page)).toContain('222');
});
