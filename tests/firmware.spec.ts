import type { Page } from '@playwright/test';
import type { DeskOptions } from './controllers';
import { controllerOnDesk } from './controllers/page';
import { expect, test } from './visit';

const press = (page: Page, name: string) =>
  page.getByRole('dialog').getByRole('button', { name, exact: true }).click();
const dialog = (page: Page) => page.getByRole('dialog');
/** Restarts and the radio's pauses take real seconds. */
const slowly = { timeout: 40_000 };

const outdated = (options: DeskOptions) =>
  controllerOnDesk({
    ...options,
    granted: true,
    releases: [
      {
        product: options.type!.toUpperCase(),
        firmware: [1, 2, 0, 0],
        atmel: [1, 0, 2, 0],
        radio: [1, 0, 3, 0],
      },
    ],
  });

test("a brain's update is offered; after a pulled cable it says so, and the second try works", async ({
  page,
  visit,
}) => {
  await visit({ line: 'kelda', peers: [outdated({ type: 'Kelda' })] });
  await page.evaluate(() => window.desk.brain.trouble('FILE_WRITE', 'unplug', 20));
  await expect(dialog(page)).toContainText('Update now');
  await press(page, 'Update now');
  await expect(dialog(page)).toContainText('Check that the cable is plugged in');

  await page.evaluate(() => window.desk.brain.plug());
  await press(page, 'Try again');
  await expect(dialog(page).getByRole('progressbar')).toBeVisible();
  await expect(dialog(page)).toContainText('Your robot has its new software', slowly);
  await press(page, 'OK');
  await page.locator('#robot_panel').click();
  await expect(dialog(page)).toContainText('1.2.0');
  await expect(dialog(page)).toContainText('Up to');
});

test("a handheld controller's update asks for the device in its update mode, inside a click", async ({
  page,
  visit,
}) => {
  test.slow();
  await visit({ line: 'mibo', peers: [outdated({ type: 'Mibo2', handheld: {} })] });
  await press(page, 'Update now');
  await expect(dialog(page)).toContainText('under a different name', slowly);
  await page.evaluate(() => {
    window.desk.browser.dismissals = 1;
  });
  await press(page, 'OK');
  await expect(dialog(page).getByRole('button', { name: 'Cancel' })).toBeVisible();
  await press(page, 'OK');
  await expect(dialog(page)).toContainText('Updating the radio', slowly);
  await expect(dialog(page)).toContainText('Your controller has its new software', slowly);
  await press(page, 'OK');
  await page.locator('#robot_panel').click();
  await expect(dialog(page)).toContainText('1.0.2 / 1.0.3');
});
