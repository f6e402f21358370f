/** The same for a program that is typed: its state is its lines. */
import { expect, type Page } from '@playwright/test';
import { boxOf } from '../roads/people';
import type { Acts } from './acts';
import { type Hand, NotNow } from './hand';

/**
 * Reads a typed program off the page and changes it with a hand, where each act returns the lines
 * that should stand there afterwards. Lines are sorted by their top, as their order in the DOM
 * need not be that of the text, and no-break spaces become plain ones. The acts rest on two
 * wrappers: one picks a line below "# Begin", the other enters a new one right under it. Both
 * press the line first, at a place computed from the lines passed in, so these must match the
 * page.
 */
export const lookAtLines = (page: Page): Promise<string[]> =>
  page
    .locator('.main_panel .view-line')
    .evaluateAll((lines: HTMLElement[]) =>
      lines
        .sort((one, other) => parseFloat(one.style.top) - parseFloat(other.style.top))
        .map(({ textContent }) => textContent!.replaceAll('\u00a0', ' ')),
    );

export function textActs(hand: Hand): Acts<string[]> {
  const { page } = hand;
  const firstLine = (lines: string[]) => lines.findIndex((line) => line.trimStart().startsWith('# Begin'));

  /** Presses a line and goes to its end. */
  async function goTo(lines: string[], index: number): Promise<void> {
    // What the editor offers for the last line lies over others.
    await hand.keys('Escape');
    const { x, y, height } = await boxOf(page.locator('.main_panel .view-line', { hasText: '# Begin' }));
    // Counted from the drawn "# Begin" line: if that has index 2, index 5 is pressed 3.5 heights
    // below its top, in the middle of the line.
    await hand.press({
      x: x + 30 + 60 * hand.chance(),
      y: y + height * (index - firstLine(lines) + 0.5),
    });
    await hand.keys('End');
  }

  const onSomeLine =
    (act: (lines: string[], index: number) => Promise<string[]>) => async (lines: string[]) => {
      const index = hand.some(
        lines.flatMap((line, index) => (index > firstLine(lines) && line.trim() ? [index] : [])),
      );
      await goTo(lines, index);
      return act(lines, index);
    };

  /** Below the first line. The editor indents what is typed there. */
  const asNewLine = (enter: (index: number) => Promise<string>) => async (lines: string[]) => {
    const index = firstLine(lines);
    if (lines.length > 14) throw new NotNow();
    await goTo(lines, index);
    const indent = /^ */.exec(lines[index]!)?.[0];
    return lines.toSpliced(index + 1, 0, `${indent}${(await enter(index + 1)).trimStart()}`);
  };

  return {
    typeLine: asNewLine(async () => {
      const line = hand.some(['x = 5', 'y = x', 'print("Hi")', 'wait(1, SECONDS)', '# done', 'n = [1, 2]']);
      await hand.keys('Enter');
      await hand.type(line);
      return line;
    }),
    deleteLetters: onSomeLine(async (lines, index) => {
      // On a line with one letter the second Backspace would reach into the indent, and slice(0,
      // -2) could no longer tell the result.
      if (lines[index]!.trimStart().length < 2) throw new NotNow();
      await hand.keys('Backspace', 'Backspace');
      return lines.with(index, lines[index]!.slice(0, -2));
    }),
    complete: asNewLine(async (index) => {
      await hand.keys('Enter');
      await hand.type('prin');
      const offer = page.locator('.suggest-widget.visible .monaco-list-row', { hasText: /^print/ }).first();
      await expect(offer).toBeVisible();
      if (hand.by === 'keys') await hand.keys('Enter');
      else await hand.press(offer);
      await expect.poll(async () => (await lookAtLines(page))[index]).toContain('print');
      return (await lookAtLines(page))[index]!;
    }),
    insertCommand: asNewLine(async () => {
      const command = hand.some(await page.locator('.toolbox_code').filter({ visible: true }).all());
      await command.scrollIntoViewIfNeeded();
      await hand.press(command);
      return `${await command.textContent()}`.replaceAll('\u00a0', ' ');
    }),
    deleteLine: onSomeLine(async (lines, index) => {
      // The first Shift+Home selects back to the first letter, the second to the start of the
      // line. One Backspace then clears the text, and the next joins the empty line to the one
      // above, so exactly one line goes.
      await hand.keys('Shift+Home', 'Shift+Home', 'Backspace', 'Backspace');
      return lines.toSpliced(index, 1);
    }),
  };
}
