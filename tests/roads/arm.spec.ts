/** The workcell's arm: connected, jogged, taught, run, stopped, unplugged and updated. */
import type { Page } from '@playwright/test';
import { expectAccessible } from '../axe';
import { controllerOnDesk } from '../controllers/page';
import { expect, test, type Visit } from '../visit';
import { boxOf, button, choose, dialog, litBlock, press, program } from './people';

/**
 * The arm lives in the page, so its state is fetched by a function that runs there. The place is a
 * list that begins with X and Y.
 */
const place = (page: Page) => page.evaluate(() => window.desk.arm!.place);
const isMoving = (page: Page) => page.evaluate(() => window.desk.arm!.isMoving);
const story = (page: Page) => page.evaluate(() => window.desk.arm!.story);
/**
 * `void` keeps the arm itself from being sent back as the result.
 */
const setPace = (page: Page, pace: number) =>
  page.evaluate((pace) => void Object.assign(window.desk.arm!, { pace }), pace);
const robot = (page: Page) => page.locator('#robot_panel');

/**
 * The pattern serves both rows: a project with blocks offers "Arm", one with text offers Python.
 * The last match is taken.
 */
async function newArmProject(page: Page, row = 'New project'): Promise<void> {
  await choose(page, 'File', row);
  await dialog(page)
    .getByRole('button')
    .filter({ hasText: /^Arm$|Python/ })
    .last()
    .click();
  await expect(button(page, 'Teach')).toBeVisible();
}

/** Answers the questions about saving with no. */
const neverSave = (page: Page) =>
  page.addLocatorHandler(button(page, /^(No|Don't save)$/), (no) => no.click());

async function openExample(page: Page, name: string): Promise<void> {
  await choose(page, 'File', 'Examples');
  await press(page, new RegExp(name));
  // The dialog has closed when the button of the example is gone. Pressing anything earlier could
  // still hit the list.
  await expect(button(page, new RegExp(`${name}.*disk`))).toBeHidden();
}

/** An arm that was chosen on an earlier day. */
const knownArm = () => controllerOnDesk({ type: 'Torra', arm: {}, granted: true, userPortFirst: true });

async function openPickAndPlace(page: Page, visit: (options: Visit) => Promise<void>, row?: string) {
  await visit({ line: 'torra', peers: [knownArm()] });
  // Has to stand before the first change of project, as a question about saving would block the
  // clicks that follow.
  await neverSave(page);
  await newArmProject(page, row);
  await openExample(page, 'Pick and place');
}

/** Ends in the middle of a move of the program that would last for minutes. */
async function runSlowly(page: Page): Promise<void> {
  await page.evaluate(() => {
    const arm = window.desk.arm!;
    // The story itself is used as the signal. The pace drops at the very moment the arm is told
    // "magnet on", so the next move already crawls; a change made from the test would come too
    // late.
    const { push } = arm.story;
    arm.story.push = (told) => {
      if (told === 'magnet on') arm.pace = 0.005;
      // A second call on the same page wraps this function once more, which only sets the same
      // pace again.
      return push.call(arm.story, told);
    };
    // Empties the list in place, so that the changed `push` stays on it.
    Object.assign(arm, { pace: 20 }).story.length = 0;
  });
  await press(page, 'Run');
  // The last entry is the move that now crawls, and the caller finds the arm in the middle of it.
  await expect.poll(async () => (await story(page)).slice(-2)).toEqual(['magnet on', 'to 160 -80 60']);
}

/**
 * Both halves go the same way: above the place at 60, down to 10, switch the magnet, and up again.
 */
const pickAndPlace = [
  ...['to 160 -80 60', 'to 160 -80 10', 'magnet on', 'to 160 -80 60'],
  ...['to 160 80 60', 'to 160 80 10', 'magnet off', 'to 160 80 60'],
];

async function openReadyArm(page: Page): Promise<void> {
  await newArmProject(page);
  // Speeds up the arm, so that the way to the safe position costs little time.
  await setPace(page, 20);
  await press(page, 'Teach');
  await press(page, 'Safe Position');
  // A press that waits for its button scrolls the panel, and the jog buttons out of sight.
  await expect(page.getByText('Ready', { exact: true })).toBeVisible();
}

test('at the end of its reach the arm stays there, however often the same spot is pressed', async ({
  page,
  visit,
}) => {
  await page.setViewportSize({ width: 1024, height: 768 });
  await visit({ line: 'torra', peers: [knownArm()] });
  await openReadyArm(page);
  await press(page, '50');
  // Measured once, and then pressed by coordinates. A locator would follow a button that moves,
  // and hide that the same spot no longer holds it.
  const { x, y, width, height } = await boxOf(button(page, 'X minus'));
  let [nearest = 0] = await place(page);
  for (let presses = 0; presses < 20; presses++) {
    await page.mouse.click(x + width / 2, y + height / 2);
    await expect.poll(() => isMoving(page)).toBe(false);
    const [now = 0] = await place(page);
    // X may shrink or stay as it is. If it grew, the press would have done something other than X
    // minus.
    expect(now).toBeLessThanOrEqual(nearest);
    nearest = now;
  }
  await expect(page.getByText('The arm cannot reach this place.')).toBeVisible();
});

test('after Stop, no key sets the arm off again, and who is elsewhere in the side panel stays there', async ({
  page,
  visit,
}) => {
  await visit({ line: 'torra', peers: [knownArm()] });
  await openReadyArm(page);
  // Slow enough that the arm is still moving when Stop comes.
  await setPace(page, 0.05);
  const stopByKeys = () => page.keyboard.press('ControlOrMeta+Shift+Space');
  const x = page.getByRole('textbox', { name: 'X mm' });
  await x.fill('200');
  // Both ways to start and both ways to stop are covered in two rounds: Enter with the button, and
  // the button with the keys.
  const ways: [start: () => Promise<void>, stop: () => Promise<void>][] = [
    [() => x.press('Enter'), () => press(page, 'Stop')],
    [() => press(page, 'Move'), stopByKeys],
  ];
  for (const [start, stop] of ways) {
    await start();
    await expect.poll(() => isMoving(page)).toBe(true);
    await stop();
    await expect.poll(() => isMoving(page)).toBe(false);
    // With the focus on Stop, a further Enter or Space cannot repeat the move, as it could in the
    // field or on Move.
    await expect(button(page, 'Stop')).toBeFocused();
  }
  await button(page, 'Close side panel').focus();
  // The arm stands by now, so the keys have nothing to stop and must not pull the focus away.
  await stopByKeys();
  await expect(button(page, 'Close side panel')).toBeFocused();
});

test('a student connects the arm, jogs it, teaches two places and steps through them', async ({
  page,
  visit,
}) => {
  test.slow();
  // Unlike `knownArm`, this one has not been granted yet, so it has to be chosen from the list.
  await visit({ line: 'torra', peers: [controllerOnDesk({ type: 'Torra', arm: {} })] });
  await neverSave(page);
  await newArmProject(page);
  await press(page, 'Teach');
  await expect(page.getByText('The arm is not connected.')).toBeVisible();
  await press(page, 'Connect Arm');
  // The first entry of the list is the wrong one of the two.
  await dialog(page).getByRole('button').last().click();
  await expect(dialog(page)).toContainText('other entry');
  await dialog(page).getByRole('button').last().click();
  await expect(robot(page)).toHaveText('Arm is ready');
  await setPace(page, 10);

  await press(page, 'Safe Position');
  await expect(page.getByText('Ready', { exact: true })).toBeVisible();
  await button(page, 'X plus').press('Space');
  // One press goes 10 mm further from the safe position at 120, 0, 100.
  await expect.poll(() => place(page)).toEqual([130, 0, 100]);
  await expect(page.locator('.pendant_position')).toContainText('130');

  // A run that is refused leaves the arm held, and the pendant as it was.
  await press(page, 'Run');
  await press(page, 'OK');
  await expect(page.getByText('Ready', { exact: true })).toBeVisible();
  // `manual` is false while the pendant holds the arm. It turns true further down, when the side
  // panel is closed.
  expect(await page.evaluate(() => window.desk.arm!.state.manual)).toBe(false);
  await press(page, 'Add this place as a block');

  // Held, it goes on until the pointer leaves or the window loses the focus.
  await setPace(page, 0.4);
  const endings = [
    () => page.mouse.move(5, 400),
    () => page.evaluate(() => dispatchEvent(new Event('blur'))),
  ];
  for (const end of endings) {
    // Read anew in each round, since the first one has moved the arm.
    const [, y = 0] = await place(page);
    await button(page, 'Y minus').hover();
    await page.mouse.down();
    // A single step is 10 mm, so more than 22 shows that the arm goes on for as long as the button
    // is held.
    await expect.poll(async () => (await place(page))[1]).toBeLessThan(y - 22);
    await end();
    // The mouse button is still down here, so the halt comes from the ending and not from letting
    // go.
    await expect.poll(() => page.evaluate(() => window.desk.arm!.commands.at(-1)?.name)).toBe('HALT');
    await page.mouse.up();
  }
  await expect(page.getByText('Ready', { exact: true })).toBeVisible();
  await setPace(page, 10);

  await press(page, 'in');
  // 80 inches are 2032 mm, far out of reach. The 8 inches that follow are 203.2 mm, which the
  // story later tells as 203.
  await page.getByRole('textbox', { name: 'X in' }).fill('80');
  await press(page, 'Move');
  await expect(page.getByText('The arm cannot reach this place.')).toBeInViewport();
  await page.getByRole('textbox', { name: 'X in' }).fill('8');
  await press(page, 'Move');
  await expect(page.locator('.pendant_position')).toContainText('8.00');
  await press(page, 'Add this place as a block');
  await expectAccessible(page, '#right_panel');

  await press(page, 'Close side panel');
  await expect.poll(() => page.evaluate(() => window.desk.arm!.state.manual)).toBe(true);
  // The first place stands under the hat, and each further one behind the one before.
  await press(page, 'Step');
  await expect(litBlock(page)).toBeVisible();
  // Runs the block again until nothing in it fails. Each round waits for Step, looks at the story,
  // and presses only if the first move is still to come.
  await expect(async () => {
    // Only between two steps is it known whether the move has been made.
    await expect(button(page, 'Step')).toBeEnabled();
    const hasMoved = (await story(page)).at(-1) === 'to 130 0 100';
    if (!hasMoved) await press(page, 'Step');
    // Fails on purpose after a press, which starts the next round.
    expect(hasMoved).toBe(true);
  }).toPass();
  await expect.poll(() => place(page)).toEqual([130, 0, 100]);
  await press(page, 'Run');
  await expect(robot(page)).toHaveText('Arm is ready');
  // The run begins with the start position, and then come the two taught places in the order in
  // which they were added.
  expect((await story(page)).slice(-3)).toEqual(['to 120 0 100', 'to 130 0 100', 'to 203 0 100']);

  await program(page).getByText('130', { exact: true }).click();
  await page.keyboard.type('900');
  await page.keyboard.press('Enter');
  await press(page, 'Run');
  // The bubble may break the line between the two words, which `\s` allows for.
  await expect(page.locator('.blocklyBubble, .blocklyTextBubble').first()).toContainText(/cannot\sreach/);
  // The run got as far as its start position, and the move to 900 was not begun.
  expect(await place(page)).toEqual([120, 0, 100]);
});

test('the console takes typed lines for the brain, and none for the arm, whose programs read none', async ({
  page,
  visit,
}) => {
  await visit({ line: 'torra', peers: [controllerOnDesk({ type: 'Torra', arm: {} })] });
  await press(page, 'Console');
  const typing = page.getByRole('textbox', { name: 'Type a line for your program' });
  await expect(typing).toBeVisible();
  await newArmProject(page, 'New text project');
  await expect(page.getByText('What your program prints is shown here.')).toBeVisible();
  await expect(typing).toHaveCount(0);
});

// The same example is run as blocks and as Python, and both must tell the same story.
for (const [kind, row] of [
  ['blocks', 'New project'],
  ['Python', 'New text project'],
]) {
  test(`a pick-and-place in ${kind} runs, stops in a move, and ends when the cable is pulled`, async ({
    page,
    visit,
  }) => {
    test.slow();
    await openPickAndPlace(page, visit, row);
    // First it goes to its start position.
    await setPace(page, 0.5);
    await press(page, 'Monitor');
    await press(page, 'Run');
    await expect(robot(page)).toHaveText('Arm is moving');
    // The slow pace was needed only to see "Arm is moving"; the rest may go fast.
    await setPace(page, 20);
    // The whole story since the page was opened: nothing has moved the arm before this run.
    await expect.poll(() => story(page), { timeout: 60_000 }).toEqual(['to 120 0 100', ...pickAndPlace]);
    await expect(robot(page)).toHaveText('Arm is ready');
    await expect(page.getByRole('listitem').filter({ hasText: 'Position X' })).toContainText('160');

    await runSlowly(page);
    await press(page, 'Close side panel');
    // Closing the side panel must not end a running program.
    expect(await isMoving(page)).toBe(true);
    await press(page, 'Stop');
    await expect.poll(async () => (await story(page)).at(-1)).toBe('halt');
    await expect(robot(page)).toHaveText('Arm is ready');

    await runSlowly(page);
    // Pulled in the middle of a move, so that the loss is noticed during a run.
    await page.evaluate(() => window.desk.arm!.unplug());
    await expect(dialog(page)).toContainText('The arm is no longer connected');
    await press(page, 'OK');
    await expect(robot(page)).toHaveText('Find my robot');
  });
}

test('an arm that moves on after Stop is told of, in the top bar too, until it stands', async ({
  page,
  visit,
}) => {
  await openPickAndPlace(page, visit);
  await runSlowly(page);
  await page.evaluate(() => window.desk.arm!.armTrouble('HALT', 'failed', 1000));
  await press(page, 'Stop');
  await expect(dialog(page)).toContainText('The arm may not have stopped. If it still moves, switch it off.');
  await press(page, 'OK');
  await expect(robot(page)).toHaveText('Arm may still move');
  await press(page, 'Arm may still move');
  await expect(dialog(page)).toContainText('switch it off');
  await page.keyboard.press('Escape');
  // The move that was not stopped still crawls. At this pace it can end, and the arm can take the
  // next order.
  await setPace(page, 20);
  await press(page, 'Teach');
  await press(page, 'Safe Position');
  await expect(robot(page)).toHaveText('Arm is ready');

  await setPace(page, 0.005);
  await page.getByRole('textbox', { name: 'X mm' }).fill('200');
  await press(page, 'Move');
  await expect.poll(() => isMoving(page)).toBe(true);
  await page.evaluate(() => void Object.assign(window.desk.arm!, { isSilent: true }));
  // The arm no longer answers, so the stop cannot be confirmed. This time the connection is given
  // up as well, and the top bar offers to look for a robot.
  await press(page, 'Stop');
  await expect(dialog(page)).toContainText('The arm may not have stopped.');
  await press(page, 'OK');
  await expect(robot(page)).toHaveText('Find my robot');
  // The lost connection must not bring a second message after the one about Stop.
  await expect(dialog(page)).toBeHidden();
});

test('an arm that falls silent in a run is told of once', async ({ page, visit }) => {
  await openPickAndPlace(page, visit);
  await runSlowly(page);
  // As in the test before, but nobody presses Stop: the running program itself has to notice the
  // silence.
  await page.evaluate(() => void Object.assign(window.desk.arm!, { isSilent: true }));
  await expect(dialog(page)).toContainText('The arm is no longer connected, so the program has stopped.');
  await press(page, 'OK');
  await expect(robot(page)).toHaveText('Find my robot');
  await expect(dialog(page)).toBeHidden();
});

test('an outdated arm is offered its update once, and is ready afterwards', async ({ page, visit }) => {
  // The cast keeps the version a list of exactly four numbers; without it, TypeScript would widen
  // it to a list of any length.
  const releases = [{ product: 'WENDAL', firmware: [1, 2, 0, 0] as [1, 2, 0, 0] }];
  await visit({
    line: 'torra',
    peers: [controllerOnDesk({ type: 'Torra', arm: {}, granted: true, userPortFirst: true, releases })],
    remembered: { HAS_RUN_A_PROGRAM: 'true' },
  });
  await newArmProject(page);
  await expect(dialog(page)).toContainText('There is an update for your arm');
  await press(page, 'Update now');
  await expect(dialog(page)).toContainText('Installing the new software');
  await expect(robot(page)).toHaveText('Updating Arm ...');
  // The update takes longer than the usual waiting time of a check allows for.
  await expect(dialog(page)).toContainText('Your arm has its new software.', { timeout: 30_000 });
  await press(page, 'OK');
  await press(page, 'Arm is ready');
  // The first three numbers of the release offered above show that the new version is the one in
  // use.
  await expect(dialog(page)).toContainText('1.2.0');
});
