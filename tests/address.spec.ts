/** Schools often serve the page in their own network, without a certificate. */
import { press } from './roads/people';
import { expect, test } from './visit';

for (const [line, button] of [
  ['dibbit', 'Find my robot'],
  ['kelda', 'Download'],
] as const)
  test(`${line}: without https the address is the reason that no robot is found, not the browser`, async ({
    page,
    visit,
  }) => {
    await visit({ line });
    await page.goto(page.url().replace('localhost', 'school.lan'));
    await press(page, button);
    await expect(page.getByText('Robots need a page whose address begins with “https”.')).toBeVisible();
  });
