/** What people do all day. Each act answers what the program should be then. */
import { readFile } from 'node:fs/promises';
import { expect } from '@playwright/test';
import { boxOf, chooseFile, firstBlock } from '../roads/people';
import { type Hand, NotNow, type Place } from './hand';
import {
  type Block,
  hang,
  lookAtPalette,
  lookAtProgram,
  type Program,
  takeOut,
  tell,
  withCopy,
  without,
} from './program';

/** `past` has the program's states so far, in words. The last one is as it is now. */
type Act<State> = (now: State, past: string[]) => Promise<State>;
export type Acts<State> = Record<string, Act<State>>;

/** What robots hear: Dibbit the millimetres of a step, Pello how far a wheel turns for each. */
const factors = [1, 78, 360 / 160];

/** After these there is nothing to undo. */
export const opening = ['newProject', 'openExample', 'saveAndOpen'];

/** Acts that leave the program as it is, whatever it is written in. */
export function windowActs<State>(hand: Hand): Acts<State> {
  const { page } = hand;
  return {
    async startAndStop(now) {
      const start = /^(Start|Run)$/;
      await hand.press(start);
      // Whether to save, and that nothing hangs on the program's beginning.
      await hand.answer('No', 'OK');
      if (await hand.button('Stop').isEnabled()) await hand.press('Stop');
      await expect(hand.button(start)).toBeEnabled();
      return now;
    },
    async openPanel(now) {
      const buttons = page
        .locator('.side_panel_btn:not([aria-label], [aria-pressed=true])')
        .filter({ visible: true });
      const name = hand.some(await buttons.allTextContents());
      const panel = page.locator('#right_panel');
      await hand.press(name);
      await expect(panel.locator('[aria-pressed=true]', { hasText: name })).toBeVisible();
      // Some read on while they build.
      if (hand.chance() < 0.5) return now;
      await hand.press('Close side panel');
      await expect(panel).toBeHidden();
      return now;
    },
    async openConsole(now) {
      // A program's mistake has opened it.
      const wasOpen = (await hand.button('Console').getAttribute('aria-expanded')) === 'true';
      for (const isOpen of [!wasOpen, wasOpen]) {
        await hand.press('Console');
        await expect(hand.button('Console')).toHaveAttribute('aria-expanded', `${isOpen}`);
      }
      return now;
    },
    async saveAndOpen(now) {
      const saving = hand.by === 'keys' ? hand.keys('Control+s') : hand.choose('Save');
      const [download] = await Promise.all([page.waitForEvent('download'), saving]);
      await expect(page.locator('#project_name_field')).toContainText('Saved');
      const file = await readFile(await download.path());
      await chooseFile(page, hand.choose('Open ...'), download.suggestedFilename(), file);
      await hand.answer("Don't save");
      return now;
    },
  };
}

/** `first` is the program that each new project begins with. */
export function blockActs(hand: Hand, first: Program): Acts<Program> {
  const { page } = hand;
  /** Of the block that was taken last. */
  let taken = '';

  const oneOf = (program: Program, fits: (block: Block) => boolean = () => true) =>
    hand.some(Object.entries(program).filter(([, block]) => block.grips.length && fits(block)));
  const isStatement = (block: Block) => block.isStatement;
  const blockWidth = async () => (await firstBlock(page).boundingBox())?.width ?? 0;

  /** A narrow program closes the palette, and only its groups stay. */
  async function paletteEdge(): Promise<number> {
    const parts = page.locator('.blocklyToolbox, .blocklyToolboxFlyout').filter({ visible: true });
    const { x, width } = await boxOf(parts.last());
    return x + width;
  }

  /** Room for a block, so far from others that it does not snap to them. */
  async function freePlace(program: Program, block: Pick<Block, 'x' | 'y' | 'right' | 'bottom'>) {
    const [width, height] = [block.right - block.x, block.bottom - block.y];
    const area = await boxOf(page.locator('.blocklySvg').first());
    const left = (await paletteEdge()) + 25;
    const places = Array.from({ length: 200 }, () => ({
      x: left + hand.chance() * (area.x + area.width - 80 - width - left),
      y: area.y + 70 + hand.chance() * (area.height - 100 - height),
    }));
    const isFree = ({ x, y }: Place) =>
      Object.values(program).every(
        (each) =>
          x + width + 30 < each.x || x > each.right + 30 || y + height + 80 < each.y || y > each.bottom + 80,
      );
    return hand.some(places.filter(isFree));
  }

  /** Pulls a block by one of its grips until its upper left corner is about there. */
  async function carry({ grips }: Block, { x, y }: Place): Promise<void> {
    const grip = hand.some(grips);
    const start = { x: grip.x + 40, y: grip.y + 12 };
    await hand.down(grip);
    await hand.pull(start);
    const corner = await page.evaluate(() => {
      const { e: x = 0, f: y = 0 } =
        document.querySelector<SVGGElement>('.blocklyDragging')?.getScreenCTM() ?? {};
      return { x, y };
    });
    const to = { x: start.x + x - corner.x, y: start.y + y - corner.y + 6 * hand.chance() };
    // What it passes on its way makes room for it, and would move the place.
    await hand.pull({ x: start.x, y: to.y });
    await hand.pull(to);
    await hand.up();
  }

  async function take(program: Program, isOther = false): Promise<Program> {
    const palette = await lookAtPalette(page);
    if (isOther || !palette[taken]?.grips.length) [taken] = oneOf(palette);
    const block = palette[taken]!;
    await carry(block, await freePlace(program, block));
    return hang(program, 'new', block);
  }

  /** Presses a field, and puts in another value. */
  async function change(
    program: Program,
    kind: string,
    enter: () => Promise<string>,
    fits: (block: Block) => boolean = () => true,
  ): Promise<Program> {
    const ofKind = ({ fields }: Block) => fields.filter((each) => each.kind === kind);
    const [id, block] = oneOf(program, (each) => ofKind(each).length > 0 && fits(each));
    const { at, word } = hand.some(ofKind(block));
    await hand.press(at);
    return { ...program, [id]: { ...block, words: block.words.with(word, await enter()) } };
  }

  const toldRobot = () =>
    page.evaluate(() => (window.demoRobot ?? window.demoPello)?.log ?? window.robotCalls ?? []);

  const typing = (values: string[]) => async () => {
    const value = hand.some(values);
    await hand.type(value);
    await hand.keys('Enter');
    return value;
  };

  return {
    takeAgain: (program) => take(program),
    takeAnother: (program) => take(program, true),
    async join(program) {
      // What is let go over the palette is thrown away, and at the lower edge the program moves under the hand.
      const edge = await paletteEdge();
      const { y, height } = await boxOf(page.locator('.blocklySvg').first());
      const inSight = ({ places }: Block) => places.filter(({ at }) => at.x > edge && at.y < y + height - 40);
      const [id, target] = oneOf(program, (each) => inSight(each).length > 0);
      const isPlain = (each: Block) => each.isStatement && each.places.length === 1;
      const [, block] = oneOf(await lookAtPalette(page), isPlain);
      const { at, how } = hand.some(inSight(target));
      await carry(block, at);
      return hang(program, 'new', block, id, how);
    },
    async pullApart(program) {
      const [id, block] = oneOf(program, (each) => each.isStatement && each.above !== '');
      await carry(block, await freePlace(program, block));
      return hang(program, id, block);
    },
    changeNumber: (program) => change(program, 'number', typing(['0', '7', '45', '100'])),
    changeText: (program) => change(program, 'text', typing(['Hi', 'a b', 'Ready?', '7'])),
    chooseFromList: (program) =>
      change(program, 'list', async () => {
        const row = hand.some(await page.locator('.blocklyDropDownDiv .blocklyMenuItem').all());
        const words = `${await row.textContent()}`;
        await hand.press(row);
        return words;
      }),
    async throwAway(program) {
      const [id, { grips }] = oneOf(program, isStatement);
      const grip = hand.some(grips);
      await hand.down(grip);
      await hand.pull({ x: grip.x + 40, y: grip.y + 12 });
      // The hand itself has to reach the palette. One that lay over the program has closed by now.
      const edge = await paletteEdge();
      await hand.pull({ x: edge * (0.3 + 0.5 * hand.chance()), y: 300 + 100 * hand.chance() });
      await hand.up();
      return without(program, id);
    },
    async deleteByKey(program) {
      const [id, { grips }] = oneOf(program, isStatement);
      await hand.press(hand.some(grips));
      await hand.keys('Delete');
      return takeOut(program, id);
    },
    async copyByKeys(program) {
      const [id, { grips }] = oneOf(program, isStatement);
      await hand.press(hand.some(grips));
      await hand.keys('Control+c', 'Control+v');
      return withCopy(program, id);
    },
    /** What runs is what stands there now. */
    async changeAndStart(program) {
      const [hat, { places }] = oneOf(program, ({ words }) => words.includes('when started'));
      const isMove = ({ words }: Block) => /_(drive|turn)_for$/.test(`${words[0]}`);
      const isFirst = (block: Block) => block.above === hat && isMove(block);
      if (!Object.values(program).some(isFirst)) {
        const [, move] = oneOf(await lookAtPalette(page), isMove);
        await carry(move, places[0]!.at);
        return hang(program, 'new', move, hat, 'under');
      }
      const value = `${11 + Math.floor(80 * hand.chance())}`;
      const changed = await change(program, 'number', typing([value]), isFirst);
      const before = (await toldRobot()).length;
      // Some forget what they have opened.
      const forgotten = ['#file_menu', '#project_name_field', '#robot_panel.robot_panel_ready', 'nothing'];
      const opener = page.locator(hand.some(forgotten));
      if (hand.by !== 'keys' && (await opener.count())) {
        await hand.press(opener);
        await page.locator('.dropdownmenu_popover').waitFor();
      }
      await hand.press(/^(Start|Run)$/);
      await hand.answer(/^(No|OK)$/);
      const told = async () => (await toldRobot()).slice(before).join();
      const heard = factors.map((each) => Math.round(Number(value) * each));
      await expect.poll(told).toMatch(new RegExp(`\\b(${heard.join('|')})\\b`));
      if (await hand.button('Stop').isEnabled()) await hand.press('Stop');
      return changed;
    },
    async undoAndRedo(program, past) {
      const times = hand.some([1, 2, 3].filter((each) => each < past.length));
      for (const [name, key, meant] of [
        ['Undo', 'z', past.at(-1 - times)],
        ['Redo', 'y', past.at(-1)],
      ] as const) {
        for (let time = 0; time < times; time++)
          await (hand.by === 'keys' ? hand.keys(`Control+${key}`) : hand.press(name));
        await expect.poll(async () => tell(await lookAtProgram(page)), `${name}, ${times} times`).toBe(meant);
        // Who looks for what has changed touches it.
        await hand.press(hand.some(oneOf(await lookAtProgram(page))[1].grips));
      }
      return program;
    },
    async openGroup(program) {
      // An open one would close.
      const others = page.locator('.blocklyToolboxCategory:not(.blocklyToolboxSelected)');
      const group = page.locator(
        `.blocklyToolboxCategory[id="${await hand.some(await others.all()).getAttribute('id')}"]`,
      );
      await group.scrollIntoViewIfNeeded();
      await hand.press(group);
      await expect(group).toContainClass('blocklyToolboxSelected');
      await expect.poll(async () => oneOf(await lookAtPalette(page))).not.toEqual([]);
      return program;
    },
    async zoom(program) {
      // An open palette may lie over the buttons, and beside an open console there are none.
      const button = page.locator('.blocklyZoomIn .blocklyFocusRing');
      if (!(await button.isVisible()) || (await paletteEdge()) > (await boxOf(button)).x) throw new NotNow();
      for (const way of ['In', 'Out', 'Out', 'In']) {
        const before = await blockWidth();
        await hand.press(page.locator(`.blocklyZoom${way} .blocklyFocusRing`));
        await expect.poll(async () => (await blockWidth()) > before === (way === 'In')).toBe(true);
      }
      return program;
    },
    async moveProgram(program) {
      const spot = { x: 0, y: 0, right: 0, bottom: 0 };
      const [from, to] = [await freePlace(program, spot), await freePlace(program, spot)];
      await hand.down(from);
      await hand.pull({ x: (from.x + to.x) / 2, y: (from.y + to.y) / 2 });
      await hand.up();
      return program;
    },
    async newProject() {
      await hand.choose('New project');
      await expect(async () => {
        await hand.answer("Don't save", /^(Open Grid,|Brain$)/, "Don't save", 'Close the playground');
        expect(tell(await lookAtProgram(page))).toBe(tell(first));
      }).toPass();
      return first;
    },
    async openExample() {
      await hand.choose('Examples');
      const examples = page.getByRole('dialog').getByRole('button', { name: /^\d\. / });
      await examples.first().waitFor();
      const example = hand.some(await examples.all());
      // Some signs cannot stand in the name of a project.
      const [, name = ''] = /([a-z ]+)/i.exec(`${await example.locator('strong').textContent()}`) ?? [];
      await hand.press(example);
      await hand.answer("Don't save");
      await expect(page.locator('#project_name_field')).toContainText(name.trim());
      await expect(hand.button('Undo')).toBeDisabled();
      await expect(firstBlock(page)).toBeVisible();
      return lookAtProgram(page);
    },
  };
}
