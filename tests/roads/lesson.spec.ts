import { readFile } from 'node:fs/promises';
import { expect, test } from '@playwright/test';
import {
  button,
  choose,
  dialog,
  newVisitor,
  press,
  program,
  programBlock,
  robotMoves,
  visit,
} from './people';

/**
 * The name goes into the pattern as it stands, so it has to be plain words: a bracket or a dot
 * would be read as part of the expression.
 */
const project = (name: string) => new RegExp(`Project name: ${name}`);

test('a teacher changes an example and saves it; next day it opens in another browser', async ({
  page,
  browser,
}) => {
  await visit(page);
  await choose(page, 'File', 'Examples');
  await press(page, 'Driving');
  await button(page, /^1. Drive a square/).click();
  await expect(button(page, project('Drive a square'))).toContainText('No changes yet');
  await program(page).getByText('3', { exact: true }).click();
  await page.keyboard.type('5');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: /Project name/ }).click();
  await page.getByRole('textbox', { name: 'Project name' }).fill('Big square');
  await press(page, 'Rename');
  await expect(button(page, project('Big square'))).toContainText('Remember to save');
  await page.getByText('Remember to save').click();
  // The wait for the download starts before the press, or the event could pass with nobody
  // listening.
  const [download] = await Promise.all([page.waitForEvent('download'), press(page, 'Save')]);
  await expect(button(page, project('Big square'))).toContainText('Saved');
  expect(download.suggestedFilename()).toBe('Big square.dibbitblocks');
  const file = await readFile(await download.path(), 'utf8');

  // The next day, in a browser that writes files in place. The test can't press its file dialogs.
  const nextDay = await newVisitor(browser);
  // The function runs inside the page, where this test's variables don't exist, so the text comes
  // in as an argument. The script runs again on every load, which puts the pickers back after the
  // reload.
  await nextDay.addInitScript((text) => {
    const pick = async () => {
      const folder = await navigator.storage.getDirectory();
      const handle = await folder.getFileHandle('Big square.dibbitblocks', { create: true });
      // A size of 0 means the file was only just created. A later pick hands it out as it is, so
      // the 6 saved below isn't put back to 5.
      if ((await handle.getFile()).size === 0) {
        const stream = await handle.createWritable();
        await stream.write(text);
        // What was written reaches the file on close, not before.
        await stream.close();
      }
      return handle;
    };
    // As in the browser's own functions, opening answers a list of handles and saving answers a
    // single one.
    Object.assign(window, { showOpenFilePicker: async () => [await pick()], showSaveFilePicker: pick });
  }, file);
  await visit(nextDay, { writesFiles: true });
  await choose(nextDay, 'File', 'Open ...');
  await expect(button(nextDay, project('Big square'))).toContainText('Saved');
  await expect(programBlock(nextDay, /drive, forward, for, 5, steps/)).toBeVisible();

  // What is changed now is in the same file after a reload, without another question.
  await program(nextDay).getByText('5', { exact: true }).click();
  await nextDay.keyboard.type('6');
  await nextDay.keyboard.press('Enter');
  await press(nextDay, 'Start');
  await expect.poll(() => robotMoves(nextDay)).toBe(true);
  await press(nextDay, 'Stop');
  await choose(nextDay, 'File', 'Save');
  await expect(button(nextDay, project('Big square'))).toContainText('Saved');
  await nextDay.reload();
  await expect(programBlock(nextDay, /drive, forward, for, 6, steps/)).toBeVisible();
  await expect(dialog(nextDay)).toHaveCount(0);
  // The program is emptied first, so that the 6 seen below must come from the recent file and not
  // from what was still on the page.
  await choose(nextDay, 'File', 'New project');
  await expect(programBlock(nextDay, /drive/)).toHaveCount(0);
  await choose(nextDay, 'File', 'Open recent');
  await nextDay.getByRole('menuitem', { name: /^Big square/ }).click();
  await expect(programBlock(nextDay, /drive, forward, for, 6, steps/)).toBeVisible();

  // Somebody works on in the file at home. The browser asks again before it lets the program near it.
  const later = await nextDay.context().newPage();
  // The new page comes from the same context, so it sees the same stored file.
  await nextDay.close();
  // Handles from the browser's private storage need no permission. These replacements make them
  // behave like picked files, which start at 'prompt' and are granted on request.
  await later.addInitScript(() => {
    let answer = 'prompt';
    Object.assign(FileSystemFileHandle.prototype, {
      queryPermission: async () => answer,
      requestPermission: async () => {
        answer = 'granted';
        return answer;
      },
    });
  });
  // An image of the same origin gives access to the same storage without starting the program, so
  // the file can be changed behind its back.
  await later.goto('/dibbit/static/img/icon.svg');
  await later.evaluate(async () => {
    const folder = await navigator.storage.getDirectory();
    const handle = await folder.getFileHandle('Big square.dibbitblocks');
    const text = await (await handle.getFile()).text();
    const stream = await handle.createWritable();
    // A plain string as pattern replaces the first match and no other.
    await stream.write(text.replace('>6<', '>8<'));
    await stream.close();
  });
  await visit(later, { writesFiles: true });
  // The file already says 8. The 6 is the program's own copy, shown until the newest version is
  // asked for.
  await expect(programBlock(later, /drive, forward, for, 6, steps/)).toBeVisible();
  await button(later, /Project name: Big square.*Open the newest/s).click();
  await expect(programBlock(later, /drive, forward, for, 8, steps/)).toBeVisible();
  await expect(button(later, project('Big square'))).toContainText('Saved');
});
