import { expect, type Locator } from '@playwright/test';

/** Goes there with the Tab key alone. */
export async function tabTo(target: Locator): Promise<void> {
  const element = await target.elementHandle();
  const way = () =>
    element?.evaluate((wanted) => {
      const focused = document.activeElement ?? document.body;
      if (focused === wanted) return null;
      return focused.compareDocumentPosition(wanted) & Node.DOCUMENT_POSITION_FOLLOWING ? 'Tab' : 'Shift+Tab';
    });
  for (let presses = 0, key = await way(); key && presses < 60; presses++, key = await way()) {
    await target.page().keyboard.press(key);
  }
  await expect(target).toBeFocused();
}
