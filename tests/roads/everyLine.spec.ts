/** Every line's window on a small screen, by keyboard alone, in high contrast, and from right to left where it speaks Arabic. */
import type { Page } from '@playwright/test';
import type { LineId } from '../../src/lines/types';
import { expectAccessible } from '../axe';
import { expect, test } from '../visit';
import { forEveryone, keys, pressAll } from './keyboard';
import { boxOf, crowdedButtons, firstBlock } from './people';

/** Labels that would read "++C" among words that run from right to left. */
const reversedLabels = (page: Page) =>
  page
    .getByText('C++', { exact: true })
    .evaluateAll((labels) =>
      labels.filter((each) => getComputedStyle(each).direction === 'rtl').map((each) => each.outerHTML),
    );

/** Each row: what shows that a screen is there, and the controls that lead to it. */
const walks: Record<Exclude<LineId, 'dibbit'>, [shown: string, ...presses: string[]][]> = {
  kelda: [
    ['#right_panel input', 'Devices', 'Add a device', 'Motor group'],
    ['role=dialog', 'File', 'New text project'],
  ],
  mibo: [['role=dialog', 'Download']],
  torra: [
    ['#right_panel h3', 'Devices', 'Add a device'],
    ['role=dialog', 'File', 'New project'],
  ],
  pello: [['role=application', 'Devices', 'Drive']],
  sarvik: [
    ['#right_panel h3', 'Control'],
    ['#monitor_add', 'Monitor'],
  ],
  flenn: [['#right_panel h3', 'Control']],
  lumora: [
    ['role=dialog', 'Select Playground'],
    ['.lumora_window iframe', 'Open Grid'],
  ],
};

for (const [line, screens] of Object.entries(walks)) {
  test(`${line}: the window is for everyone`, async ({ page, visit }) => {
    test.slow();
    await visit(forEveryone({ line: line as LineId }));
    await expect(firstBlock(page)).toBeVisible();
    await expect(page.locator('html')).toHaveAttribute('data-theme', 'contrast');
    for (const width of [1366, 1024]) {
      await page.setViewportSize({ width, height: 768 });
      await expect.poll(() => crowdedButtons(page)).toEqual([]);
    }
    await keys(page, 'Control+b', 'Onward');
    await expect(page.locator('.blocklyToolboxFlyout :focus')).toHaveCount(1);
    await expectAccessible(page, '.injectionDiv');
    await page.keyboard.press('Escape');
    const [file, stop] = [await boxOf(page.locator('#file_menu')), await boxOf(page.locator('.tool_stop'))];
    expect(stop.x < file.x).toBe((await page.locator('html').getAttribute('lang')) === 'ar');
    for (const [ends, ...presses] of screens) {
      await pressAll(page, ...presses);
      await expect(page.locator(ends).first()).toBeVisible();
      await expectAccessible(page);
      expect(await reversedLabels(page)).toEqual([]);
    }
  });
}
