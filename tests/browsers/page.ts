/** What a person does in a page of Firefox or WebKit, by the words on the screen. */
import { writeFile } from 'node:fs/promises';
import { test as base, expect } from '@playwright/test';
import type { LineId } from '../../src/lines/types';
import { knownVisitor } from '../visit';
import { type BrowserName, type Driver, otherBrowsers } from './drivers';

interface Point {
  x: number;
  y: number;
}

/** Runs in the page: the middle of the first thing in sight that fits the selector and whose words begin so. */
const findPlace = `(selector, name) => {
  const nameOf = (each) => (each.getAttribute('aria-label') ?? each.textContent).trim();
  const found = [...document.querySelectorAll(selector)].find((each) => {
    const { width, height } = each.getBoundingClientRect();
    return width && height && nameOf(each).startsWith(name);
  });
  if (!found) return '';
  const { left, top, width, height } = found.getBoundingClientRect();
  const [x, y] = [left + width / 2, top + height / 2].map(Math.round);
  const hit = document.elementFromPoint(x, y);
  return hit && (found.contains(hit) || hit.contains(found)) ? JSON.stringify({ left, top, width, height, x, y }) : '';
}`;

/** Runs in the page, and notes how long after the last click each press comes that is heard. In milliseconds. */
const watchPresses = `() => {
  if (!window.waits) {
    addEventListener('click', () => setTimeout(() => (window.lastClick = performance.now())), true);
    addEventListener('pointerdown', ({ timeStamp }) => window.waits.push(timeStamp - window.lastClick), true);
  }
  window.waits = [];
}`;

export class OtherPage {
  constructor(
    private driver: Driver,
    private address: string,
  ) {}

  /** Somebody who has been here before opens a line's page. */
  async visit(line: LineId): Promise<void> {
    const remember = `Object.assign(localStorage, ${JSON.stringify(knownVisitor(line))}) && location.pathname`;
    // Any file of the line will do to reach its storage. The page before has to be gone then: what is pressed in it is lost. A slow
    // browser may open its own empty page in the place of the first one.
    await expect(async () => {
      await this.driver.open(`${this.address}/${line}/appicons/dibbit-app.png`);
      await expect.poll(() => this.read(remember), { timeout: 5000 }).toContain('.png');
    }).toPass({ timeout: 30_000 });
    await this.driver.open(`${this.address}/${line}/`);
    await this.place('#file_menu');
  }

  reload = () => this.driver.reload();
  /** While a page makes way for the next one there is nothing to read. */
  read = (expression: string) => this.driver.read(expression).catch(() => '');

  /** Where something is, once it is there and nothing covers it. */
  async place(selector: string, name = ''): Promise<Point & { left: number; top: number; height: number }> {
    let found = '';
    const find = async () => {
      found = await this.read(`(${findPlace})(${JSON.stringify(selector)}, ${JSON.stringify(name)})`);
      return found;
    };
    await expect.poll(find, `${selector} ${name}`).not.toBe('');
    return JSON.parse(found);
  }

  async press(name: string): Promise<void> {
    await this.drag(await this.place('button, [role=menuitem]', name));
  }

  /** Moves the mouse there and presses; with a second place, lets go only there. */
  async drag(from: Point, to?: Point): Promise<void> {
    const move = ({ x, y }: Point, duration = 0) => ({
      type: 'pointerMove',
      x: Math.round(x),
      y: Math.round(y),
      duration,
    });
    const way = to ? [move({ x: from.x + 30, y: from.y + 10 }, 50), move(to, 100), move(to)] : [];
    const actions = [
      move(from),
      { type: 'pointerDown', button: 0 },
      ...way,
      { type: 'pointerUp', button: 0 },
    ];
    await this.driver.act([{ type: 'pointer', id: 'mouse', parameters: { pointerType: 'mouse' }, actions }]);
  }

  /** As children do: twice, and not quite on one place. */
  async pressTwice(name: string): Promise<void> {
    const { x, y } = await this.place('button, [role=menuitem]', name);
    const click = (x: number) => [
      { type: 'pointerMove', x, y },
      { type: 'pointerDown', button: 0 },
      { type: 'pointerUp', button: 0 },
    ];
    const actions = [...click(x), { type: 'pause', duration: 80 }, ...click(x + 4)];
    // On a busy computer the second press may come so late that it rightly takes back the first one. Both are made again then.
    let isLate = true;
    while (isLate) {
      await this.read(`(${watchPresses})()`);
      await this.driver.act([
        { type: 'pointer', id: 'mouse', parameters: { pointerType: 'mouse' }, actions },
      ]);
      isLate = Boolean(await this.read('window.waits[1] > 450'));
    }
  }

  async type(text: string): Promise<void> {
    const actions = [...text].flatMap((value) => [
      { type: 'keyDown', value },
      { type: 'keyUp', value },
    ]);
    await this.driver.act([{ type: 'key', id: 'keys', actions }]);
  }
}

/** `open` starts the browser that a test runs in. Where the system doesn't have it, the test says so and is left out. */
export const test = base.extend<{ open: (name: BrowserName) => Promise<OtherPage> }>({
  open: async ({ baseURL }, use, info) => {
    let driver: Driver | undefined;
    await use(async (name) => {
      const start = otherBrowsers[name];
      base.skip(!start, `${name} is not installed here`);
      driver = await start!();
      return new OtherPage(driver, `${baseURL}`);
    });
    if (driver && info.status !== info.expectedStatus) {
      // A page that hangs gives none.
      const picture = await driver.picture().catch(() => '');
      await writeFile(info.outputPath('page.png'), picture);
    }
    await driver?.close();
  },
});
export { expect };
