/**
 * The common acts of a lesson, again and again in one page. After each of them the program is compared with what was meant.
 * `LINE=kelda MINUTES=10 SEED=5 npm test -- everyday` goes on for so long, with more acts, slowly and hastily. `TABLET=768x1024` is
 * another size than the usual one.
 */
import type { Page } from '@playwright/test';
import type { LineId } from '../../src/lines/types';
import { firstBlock } from '../roads/people';
import { expect, test, type Visit } from '../visit';
import { type Acts, blockActs, opening, windowActs } from './acts';
import { Hand, manners, NotNow } from './hand';
import { lookAtProgram, type Program, tell } from './program';
import { robots } from './robots';
import { lookAtLines, textActs } from './textActs';

const line = (process.env.LINE ?? 'dibbit') as LineId;
const minutes = Number(process.env.MINUTES ?? 0);
const seed = Number(process.env.SEED ?? 1);
const [width = 0, height = 0] = (process.env.TABLET ?? '1024x768').split('x').map(Number);

const peers = robots[line];

/** Whoever walks for long wants to hear of every difference. */
const expectHere = expect.configure({ soft: minutes > 0 });

interface Walk<State> {
  hand: Hand;
  acts: Acts<State>;
  look(): Promise<State>;
  /** Equal words for what is equal to people. */
  tell(state: State): string;
  /** What makes room, or something to work with, when another act cannot be done. */
  instead: string[];
  /** All, where nothing is said. */
  names?: string[] | undefined;
  /** Those that do each act. */
  hands?: Partial<Hand>[];
  /** How often in a row. */
  times?: number;
}

/** Each act with each of the hands, some times in a row; in a long walk at any pace, and then any of them. */
async function walk<State>(options: Walk<State>) {
  const { hand, acts, look, tell, instead, names = Object.keys(acts), times = minutes ? 4 : 2 } = options;
  const { hands = [{ by: 'mouse' }, { by: 'finger' }, { by: 'keys' }] } = options;
  const info = test.info();
  const end = Date.now() + 60_000 * minutes;
  let past = [tell(await look())];
  let acted = 0;
  hand.page.setDefaultTimeout(20_000);

  async function act(name: string): Promise<void> {
    const words = `${name}, by ${hand.by}, ${hand.manner}, with pauses of ${hand.pause} ms`;
    const known = info.errors.length;
    try {
      // Some robots look how they stand before they start, and a message asks to wait.
      await hand.page.locator('.mir_lightbox').waitFor({ state: 'hidden' });
      const now = await look();
      const meant = tell(await hand.does(() => acts[name]!(now, past)));
      await expectHere.poll(async () => tell(await look()), words).toBe(meant);
    } catch (error) {
      if (error instanceof NotNow) {
        // A thumb that has only rested there has opened the program's menu.
        await hand.keys('Escape');
        return act(hand.some(instead));
      }
      if (!minutes) throw error;
      expectHere(`${error}`, words).toBe('');
    }
    const isDifferent = info.errors.length > known;
    if (isDifferent) {
      console.log(new Date().toISOString(), `${info.errors.at(-1)?.message}`);
      await hand.page.screenshot({ path: info.outputPath(`${info.errors.length}.png`) });
      await hand.keys('Escape', 'Escape');
    }
    const now = tell(await look());
    if (isDifferent || opening.includes(name)) past = [];
    if (past.at(-1) !== now) past.push(now);
    await hand.think();
  }

  const turns = names.flatMap((name) => hands.map((each) => ({ name, each })));
  if (minutes) turns.sort(() => hand.chance() - 0.5);
  for (let turn = 0; minutes ? Date.now() < end : turn < turns.length; turn++) {
    if (minutes) hand.pause = hand.some([600, 250, 40]);
    const { name, each } = turns[turn] ?? hand.some(turns);
    Object.assign(hand, each);
    for (let time = 0; time < times; time++, acted++) await act(name);
  }
  if (minutes) console.log(`${line}, seed ${seed}: ${acted} acts, ${info.errors.length} differences`);
}

/** Opens a program of blocks for them. */
async function blocksFor(page: Page, visit: (options: Visit) => Promise<void>) {
  test.setTimeout(300_000 + 60_000 * minutes);
  await visit({ line, peers });
  await expect(firstBlock(page)).toBeVisible();
  const hand = new Hand(page, seed + test.info().repeatEachIndex);
  if (!minutes) hand.pause = 100;
  const acts = { ...blockActs(hand, await lookAtProgram(page)), ...windowActs<Program>(hand) };
  // Its robot lives in the playground, and tells nobody what it has heard.
  if (line === 'lumora') acts.changeAndStart = acts.startAndStop!;
  const instead = ['join', 'takeAnother', 'newProject'];
  return { hand, acts, look: () => lookAtProgram(page), tell, instead };
}

test('what people do all day works every time', async ({ page, visit }) => {
  // In this order each finds what it needs: several steps to undo, and room for what is pulled apart.
  const commonest = 'join changeNumber undoAndRedo pullApart throwAway takeAgain startAndStop'.split(' ');
  await walk({ ...(await blocksFor(page, visit)), names: minutes ? undefined : commonest });
});

test.describe('on a tablet', () => {
  test.use({ hasTouch: true, viewport: { width, height } });

  test("so it does for children's fingers, which slip and rest, and beside the thumb that holds the tablet", async ({
    page,
    visit,
  }) => {
    const blocks = await blocksFor(page, visit);
    const { deleteByKey, copyByKeys, saveAndOpen, ...acts } = blocks.acts;
    // It lies below the hand that holds the tablet.
    if (line === 'lumora') await blocks.hand.press('Open Playground');
    const hands = manners.map((manner) => {
      const isHolding = minutes > 0 || manner === 'well';
      return { by: 'finger', manner, isHolding } as const;
    });
    const names = minutes ? undefined : ['join', 'chooseFromList', 'changeAndStart', 'openPanel'];
    await walk({ ...blocks, acts, hands, names, times: 1 });
  });
});

if (minutes && line !== 'dibbit')
  test('so does what they do with text', async ({ page, visit }) => {
    test.setTimeout(300_000 + 60_000 * minutes);
    // The editor holds only the lines in sight, and a mistake opens two panels below it.
    await page.setViewportSize({ width: 1366, height: 1000 });
    await visit({ line, peers });
    const hand = new Hand(page, seed);
    await hand.choose('New text project');
    await expect(async () => {
      await hand.answer(/^(Python|Open Grid,)/, '2nd Gen');
      expect((await lookAtLines(page)).join()).toContain('# Begin');
    }).toPass();
    const acts = { ...textActs(hand), ...windowActs<string[]>(hand) };
    const tell = (lines: string[]) => lines.join('\n').trimEnd();
    await walk({ hand, acts, look: () => lookAtLines(page), tell, instead: ['typeLine', 'deleteLine'] });
  });
