import { expect, test } from '@playwright/test';
import { button, choose, litBlock, openFile, press, visit } from './people';
import { projectFile, realProgram } from './programs';

test('a program of several scripts runs, prints, shows its values, and goes block by block', async ({
  page,
}) => {
  await visit(page);
  await openFile(page, 'Corners.dibbitblocks', projectFile(realProgram));
  await press(page, 'Monitor');
  await choose(page, 'Add a value', 'Variables', 'count');
  const panel = page.getByRole('complementary', { name: 'Side panel' });
  await expect(panel).toContainText('count');

  await press(page, 'Start');
  // What is watched belongs to the project, and has changed.
  await press(page, 'No');
  await button(page, /^Console/).click();
  const console = page.getByRole('region', { name: 'Console' });
  // The clock's line comes whenever its second is over.
  await expect(console).toContainText(/10\.00.*20\.00.*hooray.*ready/s);
  await expect(console).toContainText('one second');
  await expect(panel).toContainText('2');
  await press(page, 'Stop');

  // The first step runs the first block; the next one is marked.
  const next = [
    /^set, .*count.*, 0/,
    /^change, .*count/,
    /^corner, item/,
    /^print, size/,
    /^turn, right, for, size/,
    /^if, .*count.*, =, 2/,
    /^change, .*count/,
  ];
  for (const words of next) {
    await press(page, 'Step');
    await expect(litBlock(page).first()).toHaveAttribute('aria-label', words);
  }
  // The rest runs on from there.
  await press(page, 'Start');
  await expect(button(page, /Dibbit has finished/)).toBeVisible();
});
