/** One person's hand in the window: a mouse, a finger or the keyboard, slow or hasty. */
import { setTimeout as sleep } from 'node:timers/promises';
import type { CDPSession, Locator, Page } from '@playwright/test';
import { boxOf } from '../roads/people';

export interface Place {
  x: number;
  y: number;
}

type Target = string | RegExp | Locator | Place;

const wayBetween = (one: Place, other: Place) => Math.hypot(one.x - other.x, one.y - other.y);

/** What somebody wanted to do has nothing to do it with, or no room. */
export class NotNow extends Error {}

/** How children's fingers press. */
export const manners = ['well', 'slipping', 'resting', 'with a second finger'] as const;

/** Equal seeds make equal choices. */
const chances = (seed: number) => () => {
  seed = (seed * 16807 + 11) % 2147483647;
  return seed / 2147483647;
};

export class Hand {
  by: 'mouse' | 'finger' | 'keys' = 'mouse';
  manner: (typeof manners)[number] = 'well';
  /** The other hand holds the tablet meanwhile. */
  isHolding = false;
  /** Milliseconds between two acts. */
  pause = 250;
  private at: Place = { x: 0, y: 0 };
  /** Where it has pressed last, unless it has pulled something from there. */
  private pressed: Place | undefined;
  private touches: Promise<CDPSession>;
  /** When a finger has done something last, in seconds. */
  private touched = 0;

  readonly chance: () => number;
  /** The other hand's, which comes and goes by itself. */
  private readonly otherChance: () => number;

  constructor(
    readonly page: Page,
    seed: number,
  ) {
    this.touches = page.context().newCDPSession(page);
    [this.chance, this.otherChance] = [chances(seed), chances(seed)];
  }

  some<T>(all: readonly T[]): T {
    if (!all.length) throw new NotNow();
    return all[Math.floor(this.chance() * all.length)]!;
  }

  think = () => sleep(this.pause * (0.5 + this.chance()));

  /** Several fingers have a number each. The page may hear of it late. */
  private async touch(
    type: 'touchStart' | 'touchMove' | 'touchEnd',
    place: Place,
    id = 1,
    timestamp = Date.now() / 1000,
  ): Promise<void> {
    const touchPoints = [{ id, ...place }];
    await (await this.touches).send('Input.dispatchTouchEvent', { type, timestamp, touchPoints });
    this.touched = timestamp;
  }

  async does<Result>(act: () => Promise<Result>): Promise<Result> {
    if (!this.isHolding) return act();
    let isActing = true;
    const holding = this.holdWhile(() => isActing);
    await sleep(600 * this.chance());
    return act().finally(() => {
      isActing = false;
      return holding;
    });
  }

  /** By the right edge, with a thumb on whatever lies there. It slides a little, and now and then grips anew. */
  private async holdWhile(isActing: () => boolean): Promise<void> {
    const { width, height } = this.page.viewportSize()!;
    const chance = this.otherChance;
    do {
      const thumb = { x: width - 10 - 40 * chance(), y: height * (0.25 + 0.6 * chance()) };
      await this.touch('touchStart', thumb, 2);
      const end = Date.now() + 700 + 3000 * chance();
      do {
        await sleep(100 + 400 * chance());
        const beside = { x: thumb.x + 10 - 20 * chance(), y: thumb.y + 10 - 20 * chance() };
        await this.touch('touchMove', beside, 2);
      } while (Date.now() < end && isActing());
      await this.touch('touchEnd', thumb, 2);
      await sleep(200 * chance());
    } while (isActing());
  }

  async down(place: Place): Promise<void> {
    // Of two quick presses at one place the program hears one, so whoever means both waits. Only Undo and its like hear each.
    if (this.pressed && wayBetween(this.pressed, place) < 30 && !(await this.wantsEachPress(place)))
      await sleep(600);
    this.pressed = this.at = place;
    if (this.by === 'finger') return this.touch('touchStart', place);
    await this.page.mouse.move(place.x, place.y, { steps: 3 });
    await this.page.mouse.down();
  }

  private wantsEachPress = (place: Place) =>
    this.page.evaluate(({ x, y }) => !!document.elementFromPoint(x, y)?.closest('[data-each-press]'), place);

  async pull({ x, y }: Place): Promise<void> {
    const from = this.at;
    const steps = 2 + Math.round(this.pause / 40);
    for (let step = 1; step <= steps; step++) {
      const part = step / steps;
      this.at = { x: from.x + (x - from.x) * part, y: from.y + (y - from.y) * part };
      if (this.by === 'finger') await this.touch('touchMove', this.at);
      else await this.page.mouse.move(this.at.x, this.at.y);
      await sleep(12);
    }
    this.pressed = undefined;
  }

  up = () => (this.by === 'finger' ? this.touch('touchEnd', this.at) : this.page.mouse.up());

  /** A finger that has come down to press something goes again, as children's fingers do. */
  private async goAgain(): Promise<void> {
    const came = this.touched;
    await sleep(this.manner === 'resting' ? 1000 : 40);
    const [way, slip] = [2 * Math.PI * this.chance(), 11 + 4 * this.chance()];
    const beside = (far: number) => ({
      x: this.at.x + far * Math.cos(way),
      y: this.at.y + far * Math.sin(way),
    });
    if (this.manner === 'slipping') {
      this.at = beside(slip);
      await this.touch('touchMove', this.at);
    }
    if (this.manner !== 'with a second finger') return this.up();
    const second = beside(45);
    await this.touch('touchStart', second, 3, came + 0.05);
    await sleep(60);
    // Either may go first.
    const isFirst = this.chance() < 0.5;
    if (isFirst) await this.up();
    await this.touch('touchEnd', second, 3);
    if (!isFirst) await this.up();
  }

  /** The button in sight that is called so. */
  button = (name: string | RegExp): Locator =>
    this.page.getByRole('button', { name, exact: true }).filter({ visible: true }).first();

  /** Presses buttons by their names, other things, and places. The keyboard presses buttons only. */
  async press(...targets: Target[]): Promise<void> {
    for (const target of targets) {
      const thing = typeof target === 'string' || target instanceof RegExp ? this.button(target) : target;
      if (this.by === 'keys' && thing !== target) await (thing as Locator).press('Enter');
      else {
        await this.down('x' in thing ? thing : await this.spotOn(thing));
        if (this.by === 'finger') await this.goAgain();
        else {
          await sleep(40);
          await this.up();
        }
      }
    }
  }

  private async spotOn(thing: Locator): Promise<Place> {
    const { x, y, width, height } = await boxOf(thing);
    return { x: x + width * (0.2 + 0.6 * this.chance()), y: y + height * (0.25 + 0.5 * this.chance()) };
  }

  /** Presses what may be asked in between, in this order. */
  async answer(...names: (string | RegExp)[]): Promise<void> {
    for (const name of names) {
      await sleep(500);
      if (await this.button(name).isVisible()) await this.press(name);
    }
  }

  async choose(name: string): Promise<void> {
    await this.press('File', this.page.getByRole('menuitem', { name, exact: true }));
  }

  type = (text: string) => this.page.keyboard.type(text, { delay: this.pause / 8 });

  async keys(...names: string[]): Promise<void> {
    for (const name of names) {
      await this.page.keyboard.press(name);
      await sleep(this.pause / 4);
    }
  }
}
