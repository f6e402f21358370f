/** A student writes a program as text. */
import { readFile } from 'node:fs/promises';
import AxeBuilder from '@axe-core/playwright';
import type { Page } from '@playwright/test';
import { expectAccessible } from '../axe';
import { expect, patient, test } from '../visit';
import { consoleText, openProject } from './controllerPeople';
import { boxOf, button, choose, dialog, openFile, press, program } from './people';

/**
 * The editor draws only the lines near the visible part, so this is good for what is in sight.
 * Tests that need the whole text read it from the saved file.
 */
const code = (page: Page) => page.locator('.view-lines');
/**
 * Matches a part of a line, so several lines may fit. Where that can happen, callers take the
 * first or the last.
 */
const codeLine = (page: Page, text: string) => page.locator('.view-line', { hasText: text });
const offer = (page: Page, name: RegExp) =>
  page.locator('.suggest-widget.visible .monaco-list-row').filter({ hasText: name }).first();

/**
 * For the robot lines that ask for a language first. Where no such question comes, as with sarvik,
 * tests use the menu entry alone.
 */
async function newTextProject(page: Page, language: 'Python' | 'C++'): Promise<void> {
  await choose(page, 'File', 'New text project');
  await dialog(page).getByRole('button', { name: language, exact: true }).click();
}

/** In a new project, where a person begins to write. */
async function beginText(page: Page): Promise<void> {
  // Expects that no language is asked for. The cursor ends behind the comment line, which is why
  // text typed next usually begins with a line break.
  await choose(page, 'File', 'New text project');
  await codeLine(page, 'Begin project code').click();
  await page.keyboard.press('End');
}

/**
 * Saves with the keyboard and gives back the parsed project file, so a test can read the text or
 * the workspace from it. The wait for the download has to begin before the keys are pressed.
 */
async function saved(page: Page) {
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    page.keyboard.press('ControlOrMeta+s'),
  ]);
  return JSON.parse(await readFile(await download.path(), 'utf8'));
}

async function addMotor(page: Page): Promise<void> {
  await press(page, 'Devices');
  const panel = page.getByRole('complementary', { name: 'Side panel' });
  // The names must match exactly and in this order, as each press brings up the next button. Port
  // 4 is what gives the motor its name, motor_4 or Motor4, and the last press clears the panel out
  // of the way.
  for (const name of ['Add a device', 'Motor', 'Port 4', 'Done', 'Close side panel']) {
    await panel.getByRole('button', { name, exact: true }).click();
  }
}

/**
 * The same steps run for both languages. The expected text has no blanks after the commas of the
 * last command, because they come from typing and completion piece by piece. In C++ that command
 * also ends without a semicolon, since nobody types one.
 */
const languages = [
  {
    language: 'Python',
    motor: 'motor_4',
    declared: 'motor_4 = Motor(',
    member: 'set_velocity',
    arguments: [/^REVERSE/, 'spin_for'],
    own: '# Begin project code\nmotor_4.set_velocity(50, PERCENT)\nmotor_4.stop()\nmotor_4.spin_for(REVERSE,2,DEGREES)\n',
  },
  {
    language: 'C++',
    motor: 'Motor4',
    declared: 'motor Motor4 = motor(',
    member: 'setVelocity',
    arguments: [/^reverse/, 'spinFor'],
    own: '  Motor4.setVelocity(50, percent);\n  Motor4.stop();\n  Motor4.spinFor(reverse,2,degrees)\n}',
  },
] as const;

for (const {
  language,
  motor,
  declared,
  member,
  arguments: [direction, spinFor],
  own,
} of languages) {
  test(`${language}: a motor is added, completed and dropped; the program is saved and comes back`, async ({
    page,
    visit,
  }) => {
    // Listens before the page is visited, so that errors while loading count, too. The list is
    // checked at the very end.
    const failures: Error[] = [];
    page.on('pageerror', (error) => failures.push(error));
    await visit({ line: 'kelda' });
    await choose(page, 'File', 'New text project');
    await expect(dialog(page).getByRole('button', { name: language, exact: true })).toBeVisible();
    await dialog(page).getByRole('button', { name: language, exact: true }).click();
    await expect(code(page)).toContainText('Begin project code');
    // The text a new project starts with is no change that could be undone.
    await expect(button(page, 'Undo')).toBeDisabled();
    await addMotor(page);

    await codeLine(page, 'Begin project code').click();
    await page.keyboard.press('ArrowDown');
    await page.keyboard.press('End');
    // Small letters do for both languages. The motor's own name has to be the first offer, because
    // Enter takes that one.
    await page.keyboard.type('moto');
    await expect(offer(page, /motor/i)).toContainText(motor);
    await page.keyboard.press('Enter');
    await page.keyboard.type('.set');
    await expect(offer(page, new RegExp(member))).toBeVisible();
    await offer(page, new RegExp(member)).click();
    // Closes whatever completion has left open. In an open list, Enter would choose an entry
    // instead of beginning a line.
    await page.keyboard.press('Escape');
    await page.keyboard.press('End');
    await page.keyboard.press('Enter');
    // The opening bracket brings the list of directions. The editor writes the closing bracket,
    // and choosing a direction brings its comma, so only the number and its comma are typed.
    await page.keyboard.type(`${motor}.${spinFor}(`);
    await offer(page, direction).click();
    await page.keyboard.type('2,');
    await offer(page, /^degrees/i).click();

    await page.locator('.categoryItem', { hasText: 'Motors' }).click();
    const stop = page.locator('.toolbox_code', { hasText: `${motor}.stop()` });
    await boxOf(stop);
    await expect(button(page, `Help for ${motor}.stop`)).toBeVisible();
    // Dropped on the line of the first command, it lands below that line and above the next. The
    // drag goes in small steps, so that the page sees the mouse move on the way.
    await stop.dragTo(codeLine(page, member), { steps: 4 });
    await expect(code(page)).toContainText(`${motor}.stop()`);
    await press(page, 'Undo');
    await expect(code(page)).not.toContainText(`${motor}.stop()`);
    // The command has to be back for the text compared below, which contains it.
    await press(page, 'Redo');

    await codeLine(page, spinFor).getByText(spinFor).click();
    await page.keyboard.press('F1');
    await expect(page.getByRole('region', { name: 'Help' })).toContainText('Spins the motor by an angle.');
    await expectAccessible(page);

    const { textContent } = await saved(page);
    expect(textContent).toContain(declared);
    expect(textContent).toContain(own);
    // No file is opened again: the text must come back from what the browser has kept, exactly as
    // it was saved.
    await page.reload();
    await expect(code(page)).toContainText(member);
    expect((await saved(page)).textContent).toBe(textContent);

    // The program goes on where it has ended.
    await stop.click();
    // A click, unlike a drag, puts the command below the line of the cursor. The pattern allows
    // blanks before it, because C++ lines are indented.
    expect((await saved(page)).textContent).toMatch(new RegExp(`${spinFor}.*\\n *${motor}\\.stop`));
    expect(failures).toEqual([]);
  });
}

/** Brackets for people, and one-letter names at the ends of lines, each the beginning of a word of the language or the robot. */
const letters = `# unfinished :(
print("(", 7)
def area(w, h):
    a = w * h
    for i, n in enumerate([w, h]):
        a = n
    return a
w, h = 3, 4
d: int = 5
x = w
y = h
z = u
c = d`;

/** The editor indents, and the Backspace key goes one level back. */
async function typeProgram(page: Page, text: string): Promise<void> {
  // Four blanks make one level: a line that begins after eight blanks is at level 2.
  const levelOf = (line: string) => line.search(/\S/) / 4;
  // The level at which the editor is expected to have put the cursor. It has to be kept up with
  // each line, or the number of Backspaces would be wrong.
  let level = 0;
  for (const [index, line] of text.split('\n').entries()) {
    if (index > 0) await page.keyboard.press('Enter');
    for (; level > levelOf(line); level--) await page.keyboard.press('Backspace');
    // Sends single keys without the leading blanks, as the editor has already written those.
    for (const key of line.trim()) await page.keyboard.press(key);
    // A colon at the end makes the editor indent one level more. After "for i, n in enumerate([w,
    // h]):" at level 1 the cursor stands at level 2, and the later "return a" needs one Backspace.
    level = levelOf(line) + Number(line.endsWith(':'));
  }
}

// The second value is the indent at which a person's program stands for that robot line. It is put
// before each line of the expected text.
for (const [line, indent] of [
  ['kelda', ''],
  ['pello', '    '],
  ['sarvik', '    '],
] as const) {
  test(`${line}: a program comes out as it is typed, from the first key on`, async ({ page, visit }) => {
    await visit({ line });
    await choose(page, 'File', 'New text project');
    if (line === 'kelda') await dialog(page).getByRole('button', { name: 'Python', exact: true }).click();
    // Nothing is clicked here: a new project must take the keyboard by itself and have the cursor
    // on a free line.
    await expect(page.getByRole('textbox', { name: /program/i })).toBeFocused();
    await typeProgram(page, letters);
    const { textContent } = await saved(page);
    expect(textContent).toContain(`# Begin project code\n${letters.replace(/^/gm, indent)}\n`);
  });
}

test('signs that completion or the editor has written are not there twice when they are typed', async ({
  page,
  visit,
}) => {
  await visit({ line: 'kelda' });
  await newTextProject(page, 'C++');
  await codeLine(page, 'Begin project code').click();
  await page.keyboard.press('End');
  // The editor moves a line back only when it has its colours, which takes a moment.
  const type = async (text: string) => {
    // Keys go one by one with a pause, so completion and automatic brackets react as they do for a
    // person.
    for (const key of text) await page.keyboard.press(key === '\n' ? 'Enter' : key, { delay: 30 });
  };
  // The command is left half typed on purpose. The line break that begins the next text then
  // chooses setCursor from the list, and the bracket and brace typed afterwards must not double
  // those already there.
  await type('\nwhile (true) {\nBrain.Screen.setCur');
  await expect(offer(page, /setCursor/)).toBeVisible();
  await type('\n(3, 4);\n}\nwait(1, msec);');
  const { textContent } = await saved(page);
  expect(textContent).toContain(
    '  while (true) {\n    Brain.Screen.setCursor(3, 4);\n  }\n  wait(1, msec);\n',
  );
  // In another language they go on where they were.
  await choose(page, 'Tools', 'Language');
  await page.getByRole('menuitemradio', { name: 'Deutsch' }).click();
  await expect(page.getByRole('textbox', { name: 'Programmtext' })).toBeFocused();
  // Typed without a click, so it shows that the cursor has kept its place through the change of
  // language.
  await type('//');
  expect((await saved(page)).textContent).toContain('  wait(1, msec);//\n');
});

test('a key that comes before the editor presses no button', async ({ page, visit }) => {
  await visit({ line: 'sarvik' });
  // The promise below fills this in at once. Until it is called, the request for the editor's
  // script is held back.
  let arrive = () => {};
  const arrived = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  await page.route('**/assets/textEditor-*.js', (route) => arrived.then(() => route.continue()));
  await choose(page, 'File', 'New text project');
  // The place that is still loading holds the focus, so Enter reaches it and not the button or
  // menu used before.
  await expect(page.getByRole('main').getByText('Loading ...').first()).toBeFocused();
  await page.keyboard.press('Enter');
  arrive();
  await expect(page.getByRole('textbox', { name: /program/i })).toBeFocused();
});

test("who writes before the robot's lines are folded stays at their line", async ({ page, visit }) => {
  await visit({ line: 'sarvik' });
  // On a slow computer, what waits comes later.
  await page.evaluate(() => {
    // Keeps the browser's own timer. Waits under 100 ms stay as they are and longer ones take a
    // second more, so 300 becomes 1300, and the wait of 1000 below becomes 2000. This has to be in
    // place before the editor is opened.
    const { setTimeout } = window;
    const later = (run: TimerHandler, ms = 0, ...rest: unknown[]) =>
      setTimeout(run, ms < 100 ? ms : ms + 1000, ...rest);
    Object.assign(window, { setTimeout: later });
  });
  await choose(page, 'File', 'New text project');
  await expect(page.getByRole('textbox', { name: /program/i })).toBeFocused();
  // Forty line breaks take the cursor far below the robot's lines, so a view that jumped on
  // folding would lose it.
  await page.keyboard.type(`${'\n'.repeat(40)}# here`);
  // The last key has put the folding off. This wait ends after it.
  await page.evaluate(() => new Promise((resolve) => setTimeout(resolve, 1000)));
  await expect(codeLine(page, '# here')).toBeInViewport();
});

test('a click inside chosen text puts the cursor there', async ({ page, visit }) => {
  await visit({ line: 'sarvik' });
  await choose(page, 'File', 'New text project');
  const words = codeLine(page, 'Begin project code').getByText('code').last();
  await words.click();
  await page.keyboard.press('ControlOrMeta+a');
  // Sooner it would be a double click.
  await page.waitForTimeout(600);
  // If the click left everything chosen, the typed word would replace the whole text instead of
  // ending this line.
  await words.click();
  await page.keyboard.press('End');
  await page.keyboard.type(' here');
  await expect(codeLine(page, 'Begin project code here')).toBeVisible();
});

test('the text stays where it is when somebody clicks on a line near the edge and types', async ({
  page,
  visit,
}) => {
  await visit({ line: 'sarvik' });
  await beginText(page);
  // Makes the text longer than the window and leaves the cursor at its end, so the top of the view
  // is in the middle of the text.
  await page.keyboard.type('\n'.repeat(40));
  const { x, y } = await boxOf(page.locator('.monaco-editor').first());
  await page.mouse.click(x + 300, y + 30);
  await page.keyboard.type('77');
  const line = await boxOf(codeLine(page, '77'));
  // Together these two say that the line still lies under the point that was clicked. Had the text
  // scrolled, it would be above or below.
  expect(line.y).toBeLessThanOrEqual(y + 30);
  expect(line.y + line.height).toBeGreaterThanOrEqual(y + 30);
});

test('lines that are moved into a loop stand in it, and one Undo takes them out again', async ({
  page,
  visit,
}) => {
  await visit({ line: 'sarvik' });
  await beginText(page);
  // Arrives in one piece and not as key presses, unlike the line that is typed further down.
  await page.keyboard.insertText('\na = 1\nb = 2\n');
  await codeLine(page, 'a = 1').click();
  await page.keyboard.press('Home');
  // Chooses from the first letter of one line to the end of the next. The first line therefore
  // comes to the clipboard without its indent, the second with it.
  for (const keys of ['Shift+ArrowDown', 'Shift+End', 'ControlOrMeta+x']) await page.keyboard.press(keys);
  await page.keyboard.type('while True:\n');
  await page.keyboard.press('ControlOrMeta+v');
  const { textContent } = await saved(page);
  expect(textContent).toContain('    while True:\n        a = 1\n        b = 2\n');
  // Pasting and indenting must be one step, so a single Undo removes both lines.
  await page.keyboard.press('ControlOrMeta+z');
  await expect(codeLine(page, 'b = 2')).toHaveCount(0);
});

test('lines that were cut come back as they were from the menu, too, as Windows ends them', async ({
  page,
  visit,
}) => {
  await visit({ line: 'sarvik' });
  await beginText(page);
  await page.keyboard.type('\nwhile True:\na = 1\n');
  // Takes the indent back by one level, so the two lines that are cut stand at different depths.
  await page.keyboard.press('Backspace');
  await page.keyboard.type('b = 2');
  // The text before the cut is the measure: after pasting it has to be the same to the last blank.
  const { textContent } = await saved(page);
  await codeLine(page, 'a = 1').click();
  for (const keys of ['Home', 'Shift+ArrowDown', 'Shift+End', 'ControlOrMeta+x'])
    await page.keyboard.press(keys);
  await page.evaluate(
    (text) => {
      // The menu's entry reads the clipboard through this call. It answers with the lines as they
      // were cut, but with a carriage return in each line break.
      navigator.clipboard.readText = async () => text;
    },
    /a = 1\n.*b = 2/.exec(textContent)![0].replaceAll('\n', '\r\n'),
  );
  await page.keyboard.press('Shift+F10');
  const paste = page.getByRole('menuitem', { name: 'Paste', exact: true });
  // In its first moment the menu takes no press.
  await expect(async () => {
    // Short waits, so that a press which had no effect is soon repeated. The attempt counts once
    // the menu has gone.
    await paste.click({ timeout: 1000 });
    await expect(paste).toBeHidden({ timeout: 1000 });
  }).toPass();
  expect((await saved(page)).textContent).toBe(textContent);
});

test('an example that is dragged out of the help stands in the program', async ({ page, visit }) => {
  await visit({ line: 'sarvik' });
  await beginText(page);
  await page.keyboard.insertText('\nrobot.turn_for(RIGHT, 90)');
  await codeLine(page, 'robot').getByText('turn_for').click();
  await press(page, 'Help');
  const example = page.getByRole('region', { name: 'Help' }).getByText('robot.turn_for(RIGHT, 90)').first();
  // Used for the click and for the start of the drag, so the drag begins on the words that are
  // chosen.
  const position = { x: 20, y: 8 };
  // Three clicks choose the whole line, and chosen text can be dragged.
  await example.click({ clickCount: 3, position });
  await example.dragTo(codeLine(page, 'Begin project code'), { sourcePosition: position, steps: 4 });
  // One is the line that was written at the beginning, the other the one from the help.
  await expect(codeLine(page, 'robot.turn_for(RIGHT, 90)')).toHaveCount(2);
  // The mark that shows where something would land must go with the drop.
  await expect(page.locator('[class*=drop_]')).toHaveCount(0);
});

test('the words over the button that ends a search leave room to press it', async ({ page, visit }) => {
  await visit({ line: 'sarvik' });
  await choose(page, 'File', 'New text project');
  await codeLine(page, 'Begin project code').click();
  await page.keyboard.press('ControlOrMeta+f');
  const search = page.getByRole('dialog', { name: 'Find / Replace' });
  const close = search.getByRole('button', { name: /^Close/ });
  // Hovering brings up the words that could lie over the button. They must be visible before the
  // press, or the test would show nothing.
  await close.hover();
  await expect(page.locator('.workbench-hover')).toBeVisible();
  // A hand takes a moment.
  await close.click({ delay: 100 });
  await expect(search).toBeHidden();
});

// The last value is what is typed before the last line. Python gets nothing there, because its
// indent has a meaning and tidying cannot know that it is wrong. C++ gets three blanks.
for (const [language, file, ending, slip] of [
  ['Python', 'kelda-match.py', 'keldapython', ''],
  ['C++', 'kelda-match.cpp', 'keldacpp', '   '],
] as const)
  test(`a long ${language} program stands as it stood when it is tidied, and one Undo takes that back`, async ({
    page,
    visit,
  }) => {
    await visit({ line: 'kelda' });
    await newTextProject(page, language);
    await expect(codeLine(page, 'Begin project code')).toBeVisible();
    const project = await saved(page);
    const program = await readFile(`tests/programs/${file}`, 'utf8');
    // Cuts the program at the first line that names the remote control loop, in either language's
    // spelling.
    const own = program.slice(program.search(/^.* remote_?control_?loop/im));
    // Also catches a search that finds nothing: the cut would then be just the last character.
    expect(own.split('\n').length).toBeGreaterThan(60);
    // The new project lends its other fields and the robot's lines. Only the person's part comes
    // from the program on disk.
    const text = JSON.stringify({ ...project, textContent: project.textContent + own });
    await openFile(page, `Match.${ending}`, text);
    await expect(page.locator('#project_name_field')).toContainText('Match');
    expect((await saved(page)).textContent).toContain(own);

    // Its last line slips, and gets blanks that nobody sees.
    await page.locator('.view-line').nth(3).click();
    // The text ends with a line break, so the last line with words is one above the end.
    for (const key of ['ControlOrMeta+End', 'ArrowUp', 'Home']) await page.keyboard.press(key);
    await page.keyboard.type(slip);
    await page.keyboard.press('End');
    await page.keyboard.type('  ');
    // Kept as the state that a single Undo has to restore, blanks included.
    const untidy = (await saved(page)).textContent;
    expect(untidy).not.toContain(own);
    const entry = page.getByRole('menuitem', { name: 'Tidy up the lines' });
    // In its first moment the menu takes no press.
    await page.locator('.view-line').nth(3).click({ button: 'right' });
    await expect(async () => {
      await entry.click({ timeout: 1000 });
      await expect(entry).toBeHidden({ timeout: 1000 });
    }).toPass();
    // Tidying may end after the menu has closed, so the project is saved again until the text
    // fits.
    await expect.poll(async () => (await saved(page)).textContent).toContain(own);
    await press(page, 'Undo');
    expect((await saved(page)).textContent).toBe(untidy);
  });

test('the list of commands is whole while the console is open', async ({ page, visit }) => {
  await visit({ line: 'sarvik' });
  await choose(page, 'File', 'New text project');
  await press(page, 'Console');
  await codeLine(page, 'Begin project code').click();
  await page.keyboard.press('End');
  await page.keyboard.press('Enter');
  await page.keyboard.type('robot.');
  // The whole list has to be in sight, not just its upper entries.
  await expect(page.locator('.suggest-widget.visible')).toBeInViewport({ ratio: 1 });

  // Farther down it lies above its line, and over the side panel's buttons.
  await page.keyboard.press('Escape');
  await press(page, 'Console');
  await codeLine(page, 'robot.').last().click();
  await page.keyboard.press('End');
  // Ten lines down and 64 characters to the right, so the list has to open at another place than
  // before.
  await page.keyboard.type(`turn(RIGHT)${'\n'.repeat(10)}${'1 + '.repeat(16)}robot.`);
  const first = page.locator('.suggest-widget.visible').getByRole('option').first();
  // Presses at a chosen point of the entry. If something else lay over that point, the press would
  // not get through.
  await first.click({ position: { x: 150, y: 15 } });
  await expect(codeLine(page, '1 + robot.kicker')).toBeVisible();
});

test('at the end of a long line the list of commands lies over the playground beside the program', async ({
  page,
  visit,
}) => {
  await page.setViewportSize({ width: 1366, height: 680 });
  await visit({ line: 'lumora' });
  await choose(page, 'File', 'New text project');
  await press(page, /^Open Grid/);
  const commandAtTheEnd = offer(page, /^drive_for/).getByText('direction');
  await codeLine(page, 'Begin project code').click();
  await page.keyboard.press('End');
  await page.keyboard.type(`\n${'1 + '.repeat(14)}drivetrain.dri`);
  // A trial does all the checks of a click, also that nothing covers the spot, but does not press.
  // The word stands at the far end of its entry, which is what would be hidden first.
  await commandAtTheEnd.click({ trial: true });

  await press(page, 'Help');
  await codeLine(page, 'drivetrain.dri').last().click();
  await page.keyboard.press('End');
  // One more letter makes the list open again, now beside the help.
  await page.keyboard.type('v');
  await commandAtTheEnd.click({ trial: true });
});

test('a playground has no list of devices, so an unknown one is only said to be missing, also by Python', async ({
  page,
  visit,
}) => {
  await visit({ line: 'lumora' });
  await openProject(page, 'lumora', 'python', { textContent: 'print(distance.get_distance(MM))\n' });
  // Expected twice in the same words: in the list of problems before the start, and in the console
  // when Python meets the name.
  const words = 'There is no “distance” here. Is it spelt correctly?';
  await expect(page.locator('.problem_list')).toContainText(words);
  await press(page, 'Start');
  await patient(consoleText(page)).toContainText(words);
});

test('a long program that is opened is read from its beginning, also once the console opens', async ({
  page,
  visit,
}) => {
  await visit({ line: 'kelda' });
  // Lines that move under somebody's press take it where it does not belong.
  const places = await page.evaluateHandle(() => {
    // Lives in the page and collects the heights at which the line is drawn, looked up anew for
    // every frame. The test keeps a handle to it and asks for its size later.
    const seen = new Set<number>();
    const look = () => {
      const lines = [...document.querySelectorAll('.view-line')];
      const line = lines.find(({ textContent }) => textContent.includes('Begin'));
      if (line) seen.add(Math.round(line.getBoundingClientRect().y));
      requestAnimationFrame(look);
    };
    look();
    return seen;
  });
  await newTextProject(page, 'Python');
  await expect(codeLine(page, 'Begin project code')).toBeVisible();
  const project = await saved(page);
  // One height means that the line has not moved since it was first seen. Heights are rounded, so
  // parts of a pixel do not count.
  expect(await places.evaluate((seen) => seen.size)).toBe(1);
  const textContent = `${project.textContent}${'brain.screen.next_row()\n'.repeat(60)}`;
  await openFile(page, 'Long.keldapython', JSON.stringify({ ...project, textContent }));
  await expect(codeLine(page, 'next_row').first()).toBeVisible();
  await press(page, 'Console');
  await expect(button(page, 'Clear')).toBeVisible();
  await expect(codeLine(page, 'Begin project code')).toBeInViewport();

  // Undo leads back to where a command was dropped.
  await press(page, 'Console');
  await page.locator('.toolbox_code').first().dragTo(codeLine(page, 'Begin project code'), { steps: 4 });
  await press(page, 'Undo');
  // The dropped command was the only change since the file was opened, so nothing is left to undo.
  await expect(button(page, 'Undo')).toBeDisabled();
  await expect(codeLine(page, 'Begin project code')).toBeInViewport();

  // A command that was just taken from the list stays in sight when the keyboard on the screen takes its room.
  await codeLine(page, 'next_row').first().click();
  await page.keyboard.press('ControlOrMeta+End');
  await page.locator('.toolbox_code').first().click();
  // The lower window stands in for the room that a keyboard on the screen takes.
  await page.setViewportSize({ width: 1366, height: 400 });
  await expect(page.locator('.cursors-layer .cursor')).toBeInViewport();
});

test('on a small screen, the commands over a program give way to what is typed', async ({ page, visit }) => {
  await page.setViewportSize({ width: 1000, height: 680 });
  await visit({ line: 'sarvik' });
  await choose(page, 'File', 'New text project');
  await press(page, 'Show the commands');
  // The click alone leaves the commands open. They go with the first typed character.
  await codeLine(page, 'Begin project code').click({ position: { x: 450, y: 8 } });
  await expect(button(page, 'Hide the commands')).toBeVisible();
  await page.keyboard.type('#');
  await expect(button(page, 'Show the commands')).toBeVisible();
});

test('the lines of a C++ program are tidied up', async ({ page, visit }) => {
  await visit({ line: 'kelda' });
  await newTextProject(page, 'C++');
  await codeLine(page, 'Begin project code').click();
  await page.keyboard.press('End');
  // Comes in one piece, so that the editor does not indent it while it arrives. It mixes tabs,
  // blanks at a line's end, a loop without braces, and cases at different depths.
  await page.keyboard.insertText(
    '\nif (true) {\n\t\twait(1, msec);   \n      }\n    while (false)\nwait(2, msec);' +
      '\nswitch (1) {\n case 1:\n    break;\n  default: {\nbreak;\n}\n}',
  );
  await codeLine(page, 'wait(1').click({ button: 'right' });
  const tidyUp = page.getByRole('menuitem', { name: 'Tidy up the lines' });
  await expect(tidyUp).toBeVisible();
  // In its first moment the menu takes no press: it could be the one that has opened it.
  while (await tidyUp.isVisible()) await tidyUp.click({ timeout: 1000 }).catch(() => {});
  // Two blanks for each level: the lone statement after while moves in, case stands one level
  // inside switch, and the blanks at the end are gone.
  const { textContent } = await saved(page);
  expect(textContent).toContain(
    '  // Begin project code\n  if (true) {\n    wait(1, msec);\n  }\n  while (false)\n    wait(2, msec);\n' +
      '  switch (1) {\n    case 1:\n      break;\n    default: {\n      break;\n    }\n  }\n',
  );
});

test('undo makes a new project clean again, the tab key can leave, and blocks still have help afterwards', async ({
  page,
  visit,
}) => {
  await visit({ line: 'torra' });
  await choose(page, 'File', 'New text project');
  await dialog(page).getByRole('button', { name: 'Python Arm' }).click();
  await expect(page.locator('.toolbox_code').first()).toContainText('arm.');

  // In a small window the list closes over a command that is dropped. No mark stays in the program.
  const size = page.viewportSize()!;
  await page.setViewportSize({ width: 1024, height: 768 });
  await page.locator('.categoryItem').first().click();
  await page.locator('.toolbox_code').first().dragTo(codeLine(page, 'Begin project code'), { steps: 4 });
  await expect(page.locator('.toolbox_code').first()).toBeHidden();
  await expect(code(page)).toContainText('arm.');
  await expect(page.locator('[class*=drop_]')).toHaveCount(0);
  await press(page, 'Undo');

  // On a phone, the editor's list shows its words, and no button of the side panel covers the commands.
  await page.setViewportSize({ width: 390, height: 844 });
  await codeLine(page, 'Begin project code').click();
  // At the very beginning of the line the letters stand before the comment sign, so they are
  // completed like code.
  await page.keyboard.press('Home');
  await page.keyboard.type('ar');
  const { x } = await boxOf(page.locator('.code_editor'));
  // The list may still be moving into place, so its left edge is asked for until it lies inside
  // the editor.
  await expect.poll(async () => (await boxOf(offer(page, /^arm/))).x).toBeGreaterThanOrEqual(x);
  await page.keyboard.press('Escape');
  await page.locator('.categoryItem').first().click();
  const arrow = await boxOf(page.locator('.toolbox_heading svg').first());
  await page.mouse.click(arrow.x + arrow.width / 2, arrow.y + arrow.height / 2);
  await expect(page.locator('.toolbox_code').first()).toBeHidden();
  await page.setViewportSize(size);

  await codeLine(page, 'Begin project code').click();
  // In the text, Tab is a character like others, and the page tells how to leave instead.
  await page.keyboard.press('Tab');
  await expect(page.getByText('press Escape and then Tab')).toBeVisible();
  // The two presses take back the Tab and the letters typed on the small screen, so the text is as
  // new. Without that, the new project below would first bring a question about saving.
  await page.keyboard.press('ControlOrMeta+z');
  await page.keyboard.press('ControlOrMeta+z');
  await page.keyboard.press('Escape');
  await page.keyboard.press('Tab');
  await expect(button(page, 'Problems')).toBeFocused();

  // Nobody is asked to save.
  await choose(page, 'File', 'New project');
  await dialog(page).getByRole('button', { name: 'Brain' }).click();
  await press(page, 'Help');
  await page.getByRole('region', { name: 'Blocks workspace.' }).getByText('when started').click();
  await expect(page.getByRole('region', { name: 'Help' })).not.toContainText('Show me round');
});

test('the code waits for a block that hangs on the hand, and is right once it lies', async ({
  page,
  visit,
}) => {
  await visit({ line: 'kelda' });
  // Builds a wait block, with what hangs below it as the second argument. The workspace nests the
  // wait of 9 in the wait of 7, so both move when the upper one is pulled.
  const wait = (seconds: number, next = '') =>
    `<block type="kelda_control_wait"><value name="DURATION"><shadow type="math_number"><field name="NUM">${seconds}</field></shadow></value>${next}</block>`;
  const workspace = `<xml><block type="kelda_events_when_started" x="30" y="90"><next>${wait(7, `<next>${wait(9)}</next>`)}</next></block></xml>`;
  // Saving the open project gives a file with all its fields, of which only the workspace is
  // replaced.
  await openFile(page, 'Wait.keldablocks', JSON.stringify({ ...(await saved(page)), workspace }));
  const second = program(page).getByText('wait', { exact: true }).first();
  /** Answers where the block was taken. The test lets it go. */
  const pull = async () => {
    const { x, y } = await boxOf(second);
    await page.mouse.move(x + 4, y + 4);
    await page.mouse.down();
    await page.mouse.move(x + 60, y + 90, { steps: 4 });
    return [x + 4, y + 4] as const;
  };
  // Long enough, in milliseconds, for the code to have changed if it were going to while the block
  // hangs.
  const longerThanItTakes = 600;
  const both = /wait\(7.*wait\(9/;

  const place = await pull();
  // The mouse is holding the block, so the button gets its click as an event and not through the
  // mouse.
  await button(page, 'Code').dispatchEvent('click');
  await expect(code(page)).toContainText('wait(7, SECONDS)');
  await page.mouse.move(...place, { steps: 4 });
  await page.mouse.up();
  await expect(code(page)).toContainText(both);

  await pull();
  await page.waitForTimeout(longerThanItTakes);
  await expect(code(page)).toContainText(both);
  // Over the panel, where no block can lie.
  const panel = await boxOf(code(page));
  await page.mouse.move(panel.x + 90, panel.y + 90, { steps: 4 });
  await page.mouse.up();
  // Let go where it cannot lie, the block does not go back, and the code loses both commands until
  // Undo.
  await expect(code(page)).not.toContainText('wait(9');
  await page.keyboard.press('ControlOrMeta+z');
  await expect(code(page)).toContainText(both);

  await second.click();
  // Starts moving the block with the keyboard. Escape then calls it off, and the code must stay
  // the same throughout.
  for (const key of ['m', 'ArrowUp']) await page.keyboard.press(key);
  await page.waitForTimeout(longerThanItTakes);
  await expect(code(page)).toContainText(both);
  await page.keyboard.press('Escape');
  await page.waitForTimeout(longerThanItTakes);
  await expect(code(page)).toContainText(both);
});

test('the code viewer follows the blocks; a block turns into Python, and then the whole project', async ({
  page,
  visit,
}) => {
  await visit({ line: 'kelda' });
  const wait =
    '<block type="kelda_control_wait"><value name="DURATION"><shadow type="math_number"><field name="NUM">7</field></shadow></value></block>';
  // Only the first branch is filled. The empty condition and the empty else show up as "if False:"
  // and "else:" in the converted text at the end.
  const decision = `<block type="kelda_control_if_else"><statement name="SUBSTACK">${wait}</statement></block>`;
  // A My Block without numbers, so that completion has a name from the project to offer.
  const dance = `<block type="procedures_definition" x="30" y="400"><value name="PROTOTYPE"><block
    type="procedures_prototype"><mutation proccode="dance" argumentids="[]" argumentnames="[]"/></block></value></block>`;
  const workspace = `<xml><block type="kelda_events_when_started" x="30" y="90"><next>${decision}</next></block>${dance}</xml>`;
  await openFile(page, 'Wait.keldablocks', JSON.stringify({ ...(await saved(page)), workspace }));
  const words = (text: string) => program(page).getByText(text).first();
  await expect(words('seconds')).toBeVisible();
  await press(page, 'Code');
  await expect(code(page)).toContainText('wait(7, SECONDS)');
  await press(page, 'C++');
  await expect(code(page)).toContainText('wait(7');
  await expect(code(page)).toContainText('int main()');

  await words('seconds').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Turn this block into Python' }).click();
  // A program with a Python block in it cannot be shown as C++.
  await expect(button(page, 'C++')).toBeDisabled();
  // The new block is the chosen one.
  await page.keyboard.press('Delete');
  await expect(words('SECONDS')).toBeHidden();
  // The deletion must have taken only the block that was turned into Python, and not the frame
  // around it.
  await expect(words('then')).toBeVisible();
  await page.keyboard.press('ControlOrMeta+z');
  await words('then').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Turn this frame into Python' }).click();
  // In Python the indent has a meaning.
  const typed = program(page).locator('text.block_code_text');
  await expect(typed).toHaveCount(3);
  // The texts come in the order header, else, inner lines. The first two must begin at the same
  // place, and the inner one farther right.
  const [header, otherwise, inner] = await Promise.all([0, 1, 2].map((at) => boxOf(typed.nth(at))));
  expect(header!.x).toBeLessThan(inner!.x);
  expect(header!.x).toBeCloseTo(otherwise!.x);
  await words('SECONDS').click();
  await expect(page.locator('.block_code_editor')).toContainText('wait(7');
  await page.keyboard.press('Enter');
  await page.keyboard.type('dan');
  // What completion knows may arrive after the first letters. It is asked again with the next one.
  await expect(async () => {
    await page.keyboard.press('Backspace');
    await page.keyboard.type('n');
    await expect(offer(page, /dance/)).toBeVisible({ timeout: 2000 });
  }).toPass();
  // Removes the three letters again, one press for each, so that they do not stay in the program.
  for (const _ of 'dan') await page.keyboard.press('Backspace');
  await page.keyboard.type('brain.screen.nex');
  await expect(offer(page, /next_row/)).toBeVisible();
  await page.keyboard.press('Enter');
  await page.keyboard.press('Escape');
  await expect(page.locator('.block_code_editor')).toHaveCount(0);
  await expect(code(page)).toContainText('brain.screen.next_row()');
  // The name of the robot's object is coloured as such on the block, also after the editor has
  // closed.
  await expect(program(page).locator('.code_object').first()).toHaveText('brain');
  expect((await new AxeBuilder({ page }).include('.code_viewer').analyze()).violations).toEqual([]);

  await press(page, 'Convert to text project');
  await press(page, 'Convert');
  await press(page, "Don't save");
  await expect(page.locator('.text_editor')).toContainText('next_row');
  const project = await saved(page);
  expect(project).toMatchObject({ mode: 'Text', textLanguage: 'python' });
  expect(project.textContent).toContain(
    '    if False:\n        wait(7, SECONDS)\n        brain.screen.next_row()\n    else:',
  );
});

/** Opens two Python blocks. Answers what lets the editor's file arrive. */
async function openTypedBlocks(page: Page): Promise<() => void> {
  const typed = (text: string, next = '') =>
    `<block type="mixed_multiline_command"><field name="MULTILINE_INPUT">${text}</field>${next}</block>`;
  const blocks = `<next>${typed('first()', `<next>${typed('second()')}</next>`)}</next>`;
  const workspace = `<xml><block type="kelda_events_when_started" x="30" y="90">${blocks}</block></xml>`;
  // Replaced at once by the promise's own function, so what is returned at the end really lets the
  // script through. The route has to stand before the file is opened.
  let arrive = () => {};
  const arrived = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  await page.route('**/assets/TextEditorFiles-*.js', (route) => arrived.then(() => route.continue()));
  await openFile(page, 'Typed.keldablocks', JSON.stringify({ ...(await saved(page)), workspace }));
  return arrive;
}

const typedBlock = (page: Page, text: string) => program(page).getByText(text).first();
/**
 * Reads the texts from the saved workspace, in the order of the blocks, so it shows what is stored
 * and not what is drawn.
 */
const typedInBlocks = async (page: Page) =>
  [...(await saved(page)).workspace.matchAll(/INPUT">([^<]*)/g)].map(([, text]) => text);

test('a Python block is typed into before its editor arrives, which opens for nobody who has gone on', async ({
  page,
  visit,
}) => {
  await visit({ line: 'kelda' });
  const arrive = await openTypedBlocks(page);
  // The editor is still held back, so these keys have to be taken by the block itself.
  await typedBlock(page, 'first').click();
  await page.keyboard.type('\none()');
  await typedBlock(page, 'second').click();
  await page.keyboard.type('\ntwo()');
  // By now the second block is in use, so the editor has to open there, with the words already
  // typed.
  arrive();
  await expect(page.locator('.block_code_editor')).toContainText('two()');
  // Python refuses the blank that some keyboards write.
  await page.keyboard.type('\nn\u00a0= 3');
  await page.keyboard.press('Escape');
  expect(await typedInBlocks(page)).toEqual(['first()\none()', 'second()\ntwo()\nn = 3']);
  // Takes back all that was typed into the second block, before and after the editor came. The
  // first block keeps its line.
  await press(page, 'Undo');
  // It waits until the last change is noted.
  await expect.poll(() => typedInBlocks(page)).toEqual(['first()\none()', 'second()']);
});

test('the editor of a Python block takes no word from an input method when it arrives', async ({
  page,
  visit,
}) => {
  await visit({ line: 'kelda' });
  const arrive = await openTypedBlocks(page);
  await typedBlock(page, 'first').click();
  // A session of the browser's own protocol, as an input method's unfinished word cannot be made
  // with key presses.
  const keyboard = await page.context().newCDPSession(page);
  // Leaves two letters that are not settled yet. The editor arrives at this moment and must not
  // take them over.
  await keyboard.send('Input.imeSetComposition', { text: 'ni', selectionStart: 2, selectionEnd: 2 });
  const [response] = await Promise.all([page.waitForResponse(/TextEditorFiles-.*js/), arrive()]);
  // Importing the same address again waits until the script has run, not just until it was loaded.
  // The result is dropped, since a module cannot be handed back to the test.
  await page.evaluate(`import('${response.url()}').then(() => undefined)`);
  await keyboard.send('Input.insertText', { text: '你' });
  await typedBlock(page, 'second').click();
  await expect(page.locator('.block_code_editor')).toContainText('second');
  // The finished sign replaces the two letters and stands there once.
  expect(await typedInBlocks(page)).toEqual(['first()你', 'second()']);
});

test("an editor that does not arrive loses no project; one that does speaks the window's language", async ({
  page,
  visit,
}) => {
  const editorScripts = '**/assets/TextEditorFiles-*.js';
  await visit({ line: 'kelda' });
  // The request fails at once, as on a broken connection, until the route is taken away again.
  await page.route(editorScripts, (route) => route.abort());
  await newTextProject(page, 'Python');
  await expect(dialog(page)).toContainText('The code editor could not be loaded');
  await page.unroute(editorScripts);
  await page.reload();
  await newTextProject(page, 'Python');
  // A new project puts the cursor on its first free line.
  await expect(page.getByRole('textbox', { name: /program/i })).toBeFocused();
  await codeLine(page, 'Begin project code').click();
  await page.keyboard.type(' of mine');
  await saved(page);

  await page.route(editorScripts, (route) => route.abort());
  await page.reload();
  await expect(page.getByRole('main')).toContainText('This part could not be loaded');
  // The keyboard's shortcuts come with the panels.
  await expect(button(page, 'File')).toBeVisible();
  // Only the editor is missing: the project is there, and its text.
  expect((await saved(page)).textContent).toContain('code of mine');
  await page.unroute(editorScripts);
  // Loads the editor without a new page, and the text must be the one from before.
  await press(page, 'Try again');
  await codeLine(page, 'code of mine').click();
  // The language is read when the page loads, so this takes effect with the reload that follows.
  await page.evaluate(() => localStorage.setItem('uiLanguage', 'de'));
  await page.reload();
  await codeLine(page, 'code of mine').click();
  await page.keyboard.press('ControlOrMeta+f');
  await expect(page.locator('.find-widget').getByPlaceholder(/^Suchen/)).toBeVisible();

  await choose(page, 'Werkzeuge', 'Sprache');
  await page.getByRole('menuitemradio', { name: 'العربية' }).click();
  await expect(page.locator('html')).toHaveAttribute('dir', 'rtl');
  await codeLine(page, 'code of mine').click({ button: 'right' });
  await expect(page.locator('.monaco-menu')).toContainText('لصق');
  await expect(page.locator('.monaco-menu')).toHaveCSS('direction', 'rtl');
});

test('Undo and Redo change what was typed, and not the motor that was added', async ({ page, visit }) => {
  await visit({ line: 'kelda' });
  await newTextProject(page, 'Python');
  await codeLine(page, 'Begin project code').click();
  await page.keyboard.press('End');
  await page.keyboard.type(' now');
  await addMotor(page);
  // The motor was added after the words, yet Undo passes over it and takes the words.
  await press(page, 'Undo');
  await expect(code(page)).not.toContainText('code now');
  expect((await saved(page)).textContent).toContain('motor_4 = Motor(');
  // Adding the motor leaves no step of its own in the history.
  await expect(button(page, 'Undo')).toBeDisabled();
  await codeLine(page, 'Begin project code').click();
  // With nothing left to undo, the shortcut must not reach the motor, either. Redo still brings
  // the words back.
  await page.keyboard.press('ControlOrMeta+z');
  expect((await saved(page)).textContent).toContain('motor_4 = Motor(');
  await press(page, 'Redo');
  await expect(code(page)).toContainText('code now');
  expect((await saved(page)).textContent).toContain('motor_4 = Motor(');
});

test("what is typed among the robot's lines stands below them, also when all is chosen", async ({
  page,
  visit,
}) => {
  await visit({ line: 'kelda' });
  await newTextProject(page, 'Python');
  await codeLine(page, 'Begin project code').click();
  // The last of the robot's lines. What a person writes belongs below it.
  const end = '#endregion Pelmora Generated Robot Configuration\n';
  // Opens a new line right after the first one, among the robot's lines.
  for (const key of ['ControlOrMeta+Home', 'End', 'Enter']) await page.keyboard.press(key);
  await page.keyboard.type('mine = 1');
  await addMotor(page);
  const { textContent } = await saved(page);
  expect(textContent).toContain(`${end}mine = 1\n`);
  expect(textContent).toContain('motor_4 = Motor(');
  // This word stands among the robot's lines only.
  await codeLine(page, 'mine').click();
  await page.keyboard.press('ControlOrMeta+h');
  await page.locator('.find-widget').getByPlaceholder('Find').fill('motor_4');
  await page.locator('.find-widget').getByPlaceholder('Replace').fill('claw');
  // Each Enter in this field would replace one place. As the word stands only among the robot's
  // lines, the text must not change.
  for (let times = 0; times < 3; times++) await page.keyboard.press('Enter');
  await page.keyboard.press('Escape');
  expect((await saved(page)).textContent).toBe(textContent);
  // The find bar has given the keyboard back to the text.
  for (const key of ['a', '/', '/']) await page.keyboard.press(`ControlOrMeta+${key}`);
  expect((await saved(page)).textContent).toBe(textContent);
  await page.keyboard.press('ControlOrMeta+a');
  await page.keyboard.type('x');
  // The robot's lines survive, and all that stood below their end has given way to the one letter.
  expect((await saved(page)).textContent).toBe(`${textContent.split(end)[0]}${end}x`);
});
