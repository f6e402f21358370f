/** A newcomer's way on each line: from the first visit to a moving robot, doing what the page says and nothing else. */
import type { Page } from '@playwright/test';
import type { LineId } from '../../src/lines/types';
import { controllerOnDesk } from '../controllers/page';
import { expect, inPage, openLine, type Peer, test } from '../visit';
import { afterPythonStart, runningSlot, withPython } from './controllerPeople';
import { dialog, dragUnder, paletteBlock, press, programBlock } from './people';

/**
 * One row of the table below. Since "says" takes only keys of "steps", a sentence without an
 * action does not compile.
 */
interface Visit {
  line: LineId;
  peers: Peer[];
  /** The title of the tour's first card. */
  opens?: string;
  /** The parts of the robot, as the buttons under “Devices” are called. */
  parts?: string[];
  /** The palette's block that moves it. */
  block: RegExp;
  /**
   * Tells whether the robot has got going. It is polled until true, so it must also answer, with
   * false, while nothing has started yet.
   */
  moves(page: Page): Promise<boolean>;
  /** What the page says, in its order. */
  says: (keyof typeof steps)[];
}

/**
 * Looks only inside the open dialog and takes its first such button, so the same function serves
 * several steps of connecting.
 */
const connect = (page: Page) => dialog(page).getByRole('button', { name: 'Connect' }).first().click();

/** What a hint or a question says, and what is done then. */
const steps = {
  'Press “Devices” and say what your robot is made of.': async (page: Page, { parts = [] }: Visit) => {
    // The names are matched whole because "Port 1" would otherwise also find a "Port 10". For two
    // motors the presses are: Devices, Add a device, Drivetrain, 2 motors, Port 1, Port 6, Done.
    for (const name of ['Devices', 'Add a device', ...parts, 'Done'])
      await page.getByRole('button', { name, exact: true }).click();
  },
  'Press “Drivetrain” to see its blocks.': (page: Page) =>
    page.getByRole('treeitem', { name: 'Drivetrain' }).click(),
  'Drag a block under “when started”.': (page: Page, { block }: Visit) =>
    dragUnder(page, paletteBlock(page, block).first(), programBlock(page, /when started/)),
  'and end every flight with “land”.': (page: Page, { block }: Visit) =>
    dragUnder(page, paletteBlock(page, /^land,/), programBlock(page, block)),
  'Begin with “take off”': (page: Page) =>
    dragUnder(page, paletteBlock(page, /^take off/), programBlock(page, /when started/)),
  'press “Find my robot”': (page: Page) => press(page, 'Find my robot'),
  'Plug in the controller instead': (page: Page) => connect(page),
  'to this computer with its cable': (page: Page) => connect(page),
  'One more step': (page: Page) => connect(page),
  'press “Download”': (page: Page) => press(page, 'Download'),
  'Would you like to save': (page: Page) => dialog(page).getByRole('button', { name: 'No' }).click(),
  'press “Run”': (page: Page) => press(page, 'Run'),
  'Press “Run”': (page: Page) => press(page, 'Run'),
  'Press “Start”': (page: Page) => press(page, 'Start'),
};

/**
 * Compared with undefined and not merely tested for truth, so that a slot numbered 0 would count
 * as running.
 */
const runs = async (page: Page) => (await runningSlot(page)) !== undefined;
/**
 * What three of the lines have in common. It is spread first in their rows, so a value written
 * after it wins, as "parts" does for mibo. The type leaves out the line and its peers, which each
 * row has to give itself.
 */
const brain: Pick<Visit, 'parts' | 'block' | 'moves' | 'says'> = {
  parts: ['Drivetrain, 2 motors', 'Port 1', 'Port 6'],
  block: /^drive, forward, for/,
  moves: runs,
  says: [
    'Press “Devices” and say what your robot is made of.',
    'Press “Drivetrain” to see its blocks.',
    'Drag a block under “when started”.',
    'press “Find my robot”',
    'Plug in the controller instead',
    'to this computer with its cable',
    'One more step',
    'press “Download”',
    'Would you like to save',
  ],
};

const visits: Visit[] = [
  { ...brain, line: 'kelda', peers: [controllerOnDesk()] },
  { ...brain, line: 'torra', peers: [controllerOnDesk({ type: 'Torra' })] },
  {
    ...brain,
    line: 'mibo',
    peers: [controllerOnDesk({ type: 'Mibo2' })],
    parts: ['Drivetrain', 'Port 1', 'Port 6'],
  },
  {
    line: 'lumora',
    peers: [],
    opens: 'Choose a playground',
    block: /^drive, forward, for/,
    // The field says where it is.
    moves: async (page) =>
      /Y\s*200/.test(await page.frameLocator('.lumora_window iframe').locator('body').innerText()),
    says: ['Drag a block under “when started”.', 'Press “Start”', 'Would you like to save'],
  },
  {
    line: 'pello',
    peers: [inPage(new URL('../robots/pelloInPage.ts', import.meta.url))],
    parts: ['Trundle'],
    block: /^drive, forward, for/,
    moves: (page) => page.evaluate(() => window.demoPello.isMoving),
    says: [
      'Press “Devices” and say what your robot is made of.',
      'Press “Drivetrain” to see its blocks.',
      'Drag a block under “when started”.',
      'press “Find my robot”',
      'Press “Start”',
      'Would you like to save',
    ],
  },
  {
    line: 'sarvik',
    peers: [controllerOnDesk({ type: 'Sarvik' }), withPython],
    block: /^move, forward, for/,
    moves: runs,
    says: [
      'Drag a block under “when started”.',
      'press “Find my robot”',
      'to this computer with its cable',
      'One more step',
      'press “Download”',
      'Would you like to save',
      'Press “Run”',
    ],
  },
  {
    line: 'flenn',
    peers: [controllerOnDesk({ type: 'FlennController' }), withPython],
    block: /^move, forward, for/,
    // The calls are joined into one text, so the take-off is found wherever it stands in the list
    // and whatever its arguments are.
    moves: (page) => page.evaluate(() => window.robotCalls.join().includes('Drone.take_off(')),
    says: [
      'Drag a block under “when started”.',
      'and end every flight with “land”.',
      'Begin with “take off”',
      'press “Find my robot”',
      'to this computer with its cable',
      'One more step',
      'press “Download”',
      'Would you like to save',
      'press “Run”',
    ],
  },
];

for (const each of visits) {
  test(`${each.line}: a newcomer does what the page says, and the robot moves`, async ({ page }) => {
    // The peers are set up one after the other and before the page opens, so that the page finds
    // them there from its start.
    for (const peer of each.peers) await peer(page);
    await openLine(page, each.line);
    await press(page, 'OK');
    // A line with parts to name begins its tour with that question, the others with the blocks. A
    // title in "opens" goes before both.
    const first = each.parts ? 'What is your robot made of?' : 'Here are your blocks';
    await expect(dialog(page)).toContainText(each.opens ?? first);
    // The counter reads like "1 / 5". Cutting off its first four characters leaves "5", the number
    // of cards; the pattern allows for one digit, so at most nine.
    const cards = Number(
      (
        await dialog(page)
          .getByText(/^1 \/ \d$/)
          .innerText()
      ).slice(4),
    );
    // The counter is checked before each press, so a card that is skipped or shown twice fails
    // here. The button's words may differ from card to card, hence the pattern with both.
    for (let card = 1; card <= cards; card++) {
      await expect(dialog(page)).toContainText(`${card} / ${cards}`);
      await press(page, /^(Next|Let's go!)$/);
    }

    // The order matters for what is built. For flenn the move goes under "when started", "land"
    // under the move, and "take off" then goes in at the top, which gives take off, move, land.
    for (const words of each.says) {
      // The sentence may stand in a dialog or in the hint, and has to be visible before its action
      // is done. Part of the sentence is enough, and capitals make no difference.
      await expect(dialog(page).or(page.locator('.next_step')).filter({ hasText: words })).toBeVisible();
      await steps[words](page, each);
    }
    await expect.poll(() => each.moves(page), afterPythonStart).toBe(true);
    // Once the robot moves the page has nothing left to ask: neither a hint nor a dialog may
    // remain.
    await expect(page.locator('.next_step')).toHaveCount(0);
    await expect(dialog(page)).toHaveCount(0);
  });
}
