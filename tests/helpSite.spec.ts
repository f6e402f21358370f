/*
 * Follows the help panel through a block project, a text project, a kept page and a lost
 * connection. The help site is played by routes that answer with the path asked for, so the text
 * inside the frame tells which page the program chose. The steps build on each other: the page
 * kept in the middle is the one looked for at the end.
 */
import { choose, press, programBlock } from './roads/people';
import { expect, type Peer, test } from './visit';

const helpSite = 'https://help.test';

/** Each of its pages says its own path. */
const site: Peer = async (page) => {
  await page.route('**/settings.json', (route) => route.fulfill({ json: { helpSite } }));
  await page.route(`${helpSite}/**`, (route) => {
    const { pathname } = new URL(route.request().url());
    // A script may read an answer from another origin only with this header.
    const headers = { 'access-control-allow-origin': '*' };
    return pathname === '/api.json'
      ? route.fulfill({ headers, json: { supported_languages: ['de'] } })
      : route.fulfill({ headers, contentType: 'text/html', body: pathname });
  });
};

test('the help site shows blocks and commands, keeps a page, and says when the internet is gone', async ({
  page,
  visit,
  context,
}) => {
  await visit({ line: 'pello', peers: [site] });
  const shown = page.frameLocator('.help_site iframe').locator('body');
  await press(page, 'Help');
  await expect(shown).toHaveText('/home/blocks/Help_Landing.html');
  await programBlock(page, /when started/).click({ force: true });
  await expect(shown).toHaveText('/home/blocks/pello_events_when_started.html');

  await choose(page, 'File', 'New text project');
  await page.locator('.view-lines').waitFor();
  await press(page, 'Help');
  await expect(shown).toHaveText('/home/python/Help_Landing.html');
  await page.locator('.view-line').last().click();
  await page.keyboard.type('wait');
  await expect(shown).toHaveText('/home/python/wait.html');
  await page.getByRole('checkbox', { name: 'Keep this page' }).check();
  await page.locator('.view-line').last().click();
  // Without the tick this word could turn the help to another page; the last check still wants
  // `wait.html`.
  await page.keyboard.type(' print');

  await context.setOffline(true);
  await expect(page.getByText('There is no internet right now.')).toBeVisible();
  await context.setOffline(false);
  await expect(shown).toHaveText('/home/python/wait.html');
});
