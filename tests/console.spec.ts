import { expect, test } from '@playwright/test';
import { openInHost } from './hosts/page';

const print = (text: string, next = '') =>
  `<block type="dibbit_console_print"><field name="andsetcursortonextrow_mutator">true</field><value name="DATA"><shadow type="math_number_string"><field name="NUM">${text}</field></shadow></value>${next}</block>`;
/**
 * Thirty lines and a last one, 31 in all, are meant to outgrow the console, so that the end is in
 * view only if it scrolls along.
 */
const program = `<xml><block type="dibbit_events_when_started" x="70" y="110"><next>
  <block type="dibbit_control_repeat">
    <value name="TIMES"><shadow type="math_number"><field name="NUM">30</field></shadow></value>
    <statement name="SUBSTACK">${print('Counting how often the robot has said this')}</statement>
    <next>${print('All done')}</next>
  </block></next></block></xml>`;

test('what a program prints last is in view, and is said to those who cannot see it', async ({ browser }) => {
  const project = { mode: 'Blocks', platform: 'Dibbit', fileFormat: '4.60.0', workspace: program };
  const files = { count: JSON.stringify({ ...project, appVersion: '4.67.0' }) };
  const page = await openInHost(browser, 'iOS', { files, picks: ['count'], robot: {} });
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await press('File');
  await page.getByRole('menuitem', { name: 'Open ...' }).click();
  await press('Start');
  await press('Dibbit Demo');
  await press('Connect');
  // The console need not be open for that.
  await expect(page.getByRole('status').filter({ hasText: 'All done' })).toHaveCount(1);
  await page.getByRole('button', { name: /^Console/ }).click();
  await expect(page.getByRole('log').getByText('All done')).toBeInViewport();
  // Beside an open panel the lines are shorter, and there are more of them.
  await press('Help');
  // Wait for the panel first, or the next check could still see the console at its old width.
  await expect(page.getByRole('button', { name: 'Close side panel' })).toBeVisible();
  await expect(page.getByRole('log').getByText('All done')).toBeInViewport();
});
