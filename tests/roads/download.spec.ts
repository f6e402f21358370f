/** A program goes to the controller, runs there, and its output and errors come back. */
import type { Page } from '@playwright/test';
import { controllerOnDesk } from '../controllers/page';
import { openInHost } from '../hosts/page';
import { expect, test } from '../visit';
import {
  afterPythonStart,
  blocksOf,
  choosePorts,
  compilerThatHears,
  consoleText,
  faultyLine,
  openProject,
  pickSlot,
  projectFile,
  robotPanel,
  runningSlot,
  runsPrograms,
  typeLine,
  withCompiler,
  withShellCompiler,
} from './controllerPeople';
import { button, choose, dialog, press, programBlock } from './people';

/**
 * Only the path that is a direct child of the marked block is taken, so the accessible name read
 * from it is that of the marked block and not of one nested inside it.
 */
const faultyBlock = (page: Page) => page.locator('.block_faulty > .blocklyPath');

test('Kelda: connect, pick a slot, download, stop, run again, name the brain, play its sounds', async ({
  page,
  visit,
}) => {
  test.slow();
  const { program, say, wait } = blocksOf('kelda');
  await visit({ line: 'kelda', peers: [controllerOnDesk(), runsPrograms()] });
  const asked: string[] = [];
  // The listener is there before the project opens, so a sound fetched as early as the opening
  // would stand in the list that is checked further down.
  page.on('request', (request) => asked.push(new URL(request.url()).hostname));
  await openProject(page, 'kelda', 'blocks', {
    workspace: program(say('speed: 50'), wait(600)),
    keldaSounds: [{ name: 'tune', url: 'https://elsewhere.test/tune.mp3' }],
    keldaSoundsEnabled: true,
  });
  // The window counts slots from 1 and the brain from 0: slot 3 here is expected as 2 from
  // runningSlot, and slot 8 further down as 7.
  await pickSlot(page, 3);
  await press(page, 'Download');
  await choosePorts(page);
  await press(page, 'No');
  await expect(consoleText(page)).toContainText('speed: 50', afterPythonStart);
  await expect(robotPanel(page)).toContainText('Kelda is running');
  expect(await runningSlot(page)).toBe(2);
  await expect(button(page, 'Step')).toHaveCount(0);

  await press(page, 'Stop');
  // Stopping takes a moment to reach the brain, so the slot is polled. After the download one look
  // was enough, because the console and the panel had already been waited for.
  await expect.poll(() => runningSlot(page)).toBeUndefined();
  await press(page, 'Start');
  await expect.poll(() => runningSlot(page)).toBe(2);
  await press(page, 'Stop');

  await pickSlot(page, 8);
  // Nothing has been downloaded to slot 8 in this test, yet Start alone has to get the program
  // running there. The text given to poll is what a failure prints.
  await press(page, 'Start');
  await expect.poll(() => runningSlot(page), 'the slot was empty').toBe(7);
  await press(page, 'Stop');

  await robotPanel(page).click();
  await expect(dialog(page)).toContainText(/Name.*Robo.*Team.*4711.*87 %.*1\.1\.1/);
  await press(page, 'Change: Name');
  await dialog(page).getByRole('textbox').fill('Tess');
  await page.keyboard.press('Enter');
  // The name is read from the brain's own settings, which shows that it got there and was not
  // merely changed in the dialog.
  await expect.poll(() => page.evaluate(() => window.desk.brain.settings.robotname)).toBe('Tess');

  // The program has run three times by now, but none of the runs has asked for a sound, so the
  // host of “tune” must not have been contacted.
  expect(asked, 'before the program wants the sound').not.toContain('elsewhere.test');
  await choose(page, 'Tools', 'Sounds of the project');
  await page.getByPlaceholder('Enter sound name').last().fill('horn');
  // The first Save comes while the new sound has a name and no address, and has to be refused with
  // the dialog still open. The project brought one sound along, so the address field with index 1
  // belongs to the new one.
  await press(page, 'Save');
  await expect(dialog(page)).toContainText('Each sound needs an address');
  await page
    .getByPlaceholder(/Enter sound URL/)
    .nth(1)
    .fill('static/horn.wav');
  await dialog(page).getByRole('checkbox').check();
  await press(page, 'Save');
  // The promise is not awaited here but in the expectation below. Replacing play and printing the
  // line happen in one evaluation, so the sound cannot start before the replacement is in place.
  const played = page.evaluate(
    () =>
      new Promise((resolve) => {
        // It must be a plain function and not an arrow, because “this” has to be the media
        // element. Its src reads as a full address although a relative one was typed, which is why
        // the expectation is tied only to the end of the address.
        HTMLMediaElement.prototype.play = async function () {
          resolve(this.src);
        };
        window.desk.brain.print('PelmoraPlaySound:horn\r\n');
      }),
  );
  expect(await played).toMatch(/static\/horn\.wav$/);

  await press(page, /^Slot \d$/);
  await page.getByText('Send blocks as').click();
  await page.getByRole('menuitemradio', { name: 'C++' }).click();
  // This visit was given no compiler among its peers, so a download as C++ has to end in an
  // explanation.
  await press(page, 'Download');
  await expect(dialog(page)).toContainText(/C\+\+ needs a compile service.*Python needs none/);
  await press(page, 'OK');
});

test('Torra: a program that fails on the brain does so at its block', async ({ page, visit }) => {
  test.slow();
  const { program, say, divideByZero } = blocksOf('torra');
  await page.setViewportSize({ width: 1024, height: 768 });
  // With access granted beforehand the panel gets ready by itself, and the step with choosePorts
  // that the Kelda test needs falls away.
  await visit({ line: 'torra', peers: [controllerOnDesk({ type: 'Torra', granted: true }), runsPrograms()] });
  await expect(robotPanel(page)).toContainText('Torra is ready');
  await openProject(page, 'torra', 'blocks', {
    workspace: program(say('before'), divideByZero, say('after')),
  });
  await press(page, 'Download');
  // The error is waited for first. Looked for any earlier, the missing “after” would prove
  // nothing, since the program might simply not have got that far.
  await expect(consoleText(page)).toContainText('ZeroDivisionError', afterPythonStart);
  await expect(faultyBlock(page)).toHaveAccessibleName(/7.*0/);
  await expect(consoleText(page)).not.toContainText('after');
  await expect(robotPanel(page)).toContainText('Sent to slot 1');
});

test('Mibo 2: over slow Bluetooth with its lock code, a long Python program hears what is typed', async ({
  page,
  visit,
  baseURL,
}) => {
  test.slow();
  await visit({
    line: 'mibo',
    peers: [
      controllerOnDesk({ type: 'Mibo2', unplugged: true }),
      runsPrograms({ lockCode: '0427', writeTime: 80 }),
      withCompiler(baseURL, 'linterService'),
    ],
  });
  await page.evaluate(() => {
    window.desk.brain.volumes.packetSize = 4096;
  });
  await openProject(page, 'mibo', 'python', {
    textContent: `name = input("Who? ")\nprint("Hello", name)\nprint(nmae)\n${'# a long way\n'.repeat(1400)}`,
  });
  await robotPanel(page).click();
  await press(page, 'Use Bluetooth');
  // The wrong code comes first and must leave the box open for the next try. The right one starts
  // with a zero, so it has to be treated as text: as a number it would shrink to 427.
  for (const code of ['1111', '0427']) {
    await dialog(page).getByRole('textbox').fill(code);
    await page.keyboard.press('Enter');
    if (code === '1111') await expect(dialog(page)).toContainText('not the right code');
  }
  await press(page, 'Download');
  await expect(consoleText(page)).toContainText('Who?', afterPythonStart);
  // The name is typed in curly quotes and expected back in straight ones, so they are changed on
  // the way to the program.
  await typeLine(page, '“Ada”');
  // The s flag lets the dots run across line breaks, since the greeting and the error stand on
  // different lines of the console.
  await expect(consoleText(page)).toContainText(/Hello "Ada".*line 3.*NameError.*not know “nmae”/s);
  await expect.poll(() => faultyLine(page)).toBe('print(nmae)');
  // An edit in the marked line takes the mark away, and undoing the edit has to bring it back.
  await page.locator('.view-line', { hasText: 'nmae' }).click();
  await page.keyboard.type('!');
  await expect.poll(() => faultyLine(page)).toBeUndefined();
  await page.keyboard.press('ControlOrMeta+z');
  await expect.poll(() => faultyLine(page)).toBe('print(nmae)');

  await openProject(page, 'mibo', 'python', { textContent: 'print("a"\n' });
  await expect(consoleText(page)).not.toContainText('NameError');
  // The open bracket is reported before anything is sent. Only after “Send it anyway” does the
  // program go out, and then Python itself complains with a SyntaxError.
  await press(page, 'Download');
  await expect(consoleText(page)).toContainText(/Line \d+: The bracket “\(” opens here/);
  await press(page, 'Send it anyway');
  await expect(consoleText(page)).toContainText('SyntaxError');
});

test('Mibo 1: C++ is built for its slot, and a mistake is shown at its block', async ({
  page,
  visit,
  baseURL,
}) => {
  const { program, say } = blocksOf('mibo');
  // Blocks make sound programs, so one is spoilt on its way to the compiler.
  const withMistake = compilerThatHears((call) => call.replace('spoilt', '\\" ; \\"'));
  await visit({
    line: 'mibo',
    peers: [controllerOnDesk({ type: 'Mibo', granted: true }), runsPrograms(), withMistake(baseURL)],
  });
  await expect(robotPanel(page)).toContainText('Mibo is ready');
  // The project open at this point has not been set to a first generation brain, so the download
  // is held up by a dialog. The projects opened below name the generation and get past it.
  await press(page, 'Download');
  await expect(dialog(page)).toContainText('a 1st generation brain is connected');
  await press(page, 'OK');

  await openProject(page, 'mibo', 'blocks', {
    targetBrainGen: 'First',
    slot: 6,
    workspace: program(say('hi')),
  });
  await press(page, 'Download');
  await expect(consoleText(page)).toContainText('the C++ program "Claw"');
  // The project asks for slot 6, yet the program must be found at 3, so the number in the file is
  // neither used as it is nor just lowered by one.
  expect(await runningSlot(page)).toBe(3);
  await typeLine(page, 'go');
  await expect(consoleText(page)).toContainText('It has heard you');
  await press(page, 'Stop');
  await expect.poll(() => runningSlot(page)).toBeUndefined();

  // Only this project contains the word that withMistake replaces, so the call for the one before
  // went through unchanged. The sound block “hi” comes first to show that the mark finds the right
  // block and not just the first.
  await openProject(page, 'mibo', 'blocks', {
    targetBrainGen: 'First',
    workspace: program(say('hi'), say('spoilt')),
  });
  await expect(programBlock(page, /spoilt/).first()).toBeVisible();
  await press(page, 'Download');
  await expect(dialog(page)).toContainText('There are mistakes');
  await press(page, 'OK');
  await expect(faultyBlock(page)).toHaveAccessibleName(/spoilt/);
});

test('Kelda in the desktop shell: Build without a brain, then through the handheld controller', async ({
  browser,
}) => {
  // The long comment pushes the call far to the right in its line, so the hint shown at the word
  // has little room once a side panel is open. The ratio of 1 below demands that the whole hint is
  // in view.
  const textContent =
    '#include "orvane.h"\nint main() {\n  /* As far as the ball, and then back home */ drive();\n}\n';
  const files = {
    '/robots/Claw.keldacpp': projectFile('kelda', 'cpp', { textContent }),
    '/robots/Arm.keldacpp': projectFile('kelda', 'cpp', {}),
  };
  const desk = controllerOnDesk({ desktop: true, unplugged: true, handheld: { link: 'noBrain' } });
  const peers = [desk, runsPrograms(), withShellCompiler];
  // The picks are handed over in the order of the files: the first “Open ...” brings Claw, the
  // second Arm.
  const page = await openInHost(
    browser,
    'desktop',
    { files, picks: Object.keys(files) },
    false,
    'kelda',
    peers,
  );
  await choose(page, 'File', 'Open ...');
  await press(page, 'Build');
  await expect(dialog(page)).toContainText('There are mistakes');
  await press(page, 'OK');
  await expect(consoleText(page)).toContainText(/Line \d+: .drive. was not declared/);
  // What is wrong can be read at the word, too, also beside an open panel.
  await press(page, 'Devices');
  await page.locator('.view-line span > span', { hasText: 'drive' }).hover();
  await expect(page.locator('.monaco-hover', { hasText: 'was not declared' })).toBeInViewport({ ratio: 1 });
  await press(page, 'Close side panel');
  await page.locator('.view-line', { hasText: 'drive();' }).click();
  await page.keyboard.press('End');
  // From the end of the line back to its start everything is selected, the comment included, so
  // the typing replaces it and the next build complains about “turn” alone.
  await page.keyboard.press('Shift+Home');
  await page.keyboard.type('turn();');
  await press(page, 'Build');
  await expect(consoleText(page)).toContainText(/turn. was not declared/);
  await expect(consoleText(page)).not.toContainText('drive');
  await press(page, 'OK');

  await choose(page, 'File', 'Open ...');
  await expect(consoleText(page)).not.toContainText('was not declared');
  await page.evaluate(() => window.desk.plugged.plug());
  await expect(robotPanel(page)).toContainText('No brain yet');
  // The handheld object is changed in place, so whatever already holds it sees the new link. The
  // controller was plugged in without a brain first, to show that state before the download.
  await page.evaluate(() => Object.assign(window.desk.handheld!, { link: 'radio' }));
  await press(page, 'Download');
  await expect(consoleText(page)).toContainText('the C++ program "Arm"');
  await robotPanel(page).click();
  await expect(dialog(page).getByRole('switch')).not.toBeChecked();
});

test('Torra from a tablet: the list of brains, the lock code, and a download', async ({ browser }) => {
  test.slow();
  const { program, say } = blocksOf('torra');
  const options = {
    controller: { type: 'Torra', lockCode: '2468' } as const,
    files: { Claw: projectFile('torra', 'blocks', { workspace: program(say('hi')) }) },
    picks: ['Claw'],
  };
  const page = await openInHost(browser, 'iOS', options, false, 'torra', [runsPrograms()]);
  await choose(page, 'File', 'Open ...');
  await press(page, 'Download');
  await press(page, 'Robo');
  await press(page, 'Connect');
  await dialog(page).getByRole('textbox').fill('2468');
  await page.keyboard.press('Enter');
  // The program only says one thing and may be over before the panel is looked at, so either text
  // will do.
  await expect(robotPanel(page)).toContainText(/running|Sent to slot 1/);
  // The panel alone would not show that the code was run, so the recorded calls are awaited too,
  // with the longer patience that a start of Python needs.
  await expect
    .poll(() => page.evaluate(() => window.robotCalls.join()), afterPythonStart)
    .toContain('Brain()');
});

test('Mibo 1 from a tablet: the brain is called by its number, which is kept until it is removed', async ({
  browser,
  baseURL,
}) => {
  const { program, say } = blocksOf('mibo');
  // On Android a file is known by a content address and not by a path, and the banner still has to
  // show the name Claw.
  const file = 'content://robots/Claw.miboblocks';
  const options = {
    controller: { type: 'Mibo', serial: 4242 } as const,
    files: {
      [file]: projectFile('mibo', 'blocks', { targetBrainGen: 'First', workspace: program(say('hi')) }),
    },
    picks: [file],
  };
  const page = await openInHost(browser, 'Android', options, false, 'mibo', [
    runsPrograms(),
    withCompiler(baseURL),
  ]);
  await choose(page, 'File', 'Open ...');
  await expect(page.getByRole('banner')).toContainText('Claw');
  await press(page, 'Download');
  await dialog(page).getByRole('textbox').fill('4242');
  await page.keyboard.press('Enter');
  await expect(consoleText(page)).toContainText('the C++ program "Claw"');
  // Nobody can ask this brain whether it is over.
  await expect(robotPanel(page)).toContainText('Program may still run');
  await press(page, 'Stop');
  await expect(robotPanel(page)).toContainText('Sent to slot 1');

  await robotPanel(page).click();
  // The number typed for the download must have been kept. Removing the brain takes a second press
  // to confirm, and afterwards the panel offers the search again.
  await expect(page.getByRole('combobox', { name: 'Robot number' })).toHaveValue('4242');
  await press(page, 'Remove this brain');
  await press(page, 'Remove');
  await expect(robotPanel(page)).toContainText('Find my robot');
});
