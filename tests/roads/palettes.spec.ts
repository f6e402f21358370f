/** The palettes of the controllers: they follow the project's robot. */
import type { Page } from '@playwright/test';
import { expect, test } from '../visit';
import { dragUnder, firstBlock, openFile, paletteBlock, program } from './people';

const motor = (name: string, port: number, fwd: string, rev: string) => ({
  deviceType: 'Motor',
  name,
  customName: true,
  port: [port],
  setting: { fwd, rev },
});

const project = (platform: string, more: object) =>
  JSON.stringify({
    mode: 'Blocks',
    platform,
    fileFormat: '4.60.0',
    appVersion: '4.67.0',
    minVersion: '4.60.0',
    target: 'Physical',
    hardwareTarget: 'brain',
    rerozIonfig: [],
    workspace: `<xml><block type="${platform.toLowerCase()}_events_when_started" x="70" y="110"></block></xml>`,
    ...more,
  });

const category = (page: Page, name: string) => page.getByRole('treeitem', { name });

test('motors bring their blocks, and a direction has the name that its motor gives it', async ({
  page,
  visit,
}) => {
  await visit({ line: 'kelda' });
  await expect(category(page, 'Screen')).toBeVisible();
  await expect(category(page, 'Motors')).toBeHidden();

  const rerozIonfig = [motor('Lift', 1, 'raise', 'lower'), motor('Claw', 2, 'open', 'close')];
  await openFile(page, 'Crane.keldablocks', project('Kelda', { rerozIonfig }));
  await expect(category(page, 'Motors')).toHaveAttribute('aria-selected', 'true');
  await dragUnder(page, paletteBlock(page, /spin.*Lift.*raise/).first(), firstBlock(page));
  await program(page).getByText('Lift').click();
  await page.getByRole('option', { name: 'Claw', exact: true }).click();
  await expect(program(page).getByText('open')).toBeVisible();
});

test('the reporters of a virtual robot have check boxes, those of a real one have none', async ({
  page,
  visit,
}) => {
  await visit({ line: 'kelda' });
  await category(page, 'Sensing').click();
  await expect(paletteBlock(page, /battery level/)).toBeVisible();
  await expect(page.locator('.block_watch_box')).toHaveCount(0);

  await openFile(
    page,
    'Skills.keldablocks',
    project('Kelda', { target: 'Virtual', robotModel: 'halvard24' }),
  );
  await expect(category(page, 'Drivetrain')).toBeVisible();
  await expect(page.getByRole('checkbox', { name: /GPS heading/ })).toBeAttached();
});

test('a project for the arm has the palette of the arm', async ({ page, visit }) => {
  await visit({ line: 'torra' });
  await expect(category(page, 'Screen')).toBeVisible();
  await openFile(page, 'Sorter.wendalblocks', project('Torra', { hardwareTarget: 'arm' }));
  await expect(category(page, 'Signal tower')).toBeVisible();
  await expect(category(page, 'Screen')).toBeHidden();
  await expect(paletteBlock(page, /move.*arm.*to x/).first()).toBeVisible();
});
