/** How much script each line's first screen needs. */
import { gzipSync } from 'node:zlib';
import { lines } from '../lines.mjs';
import { newPage, report, serveLine } from './kit.mjs';

async function scriptsOf(page) {
  // A late file is fetched before it is imported, which then takes it from the browser's cache.
  return page.evaluate(() =>
    performance
      .getEntriesByType('resource')
      .flatMap(({ name, transferSize, encodedBodySize }) =>
        name.endsWith('.js') && transferSize > encodedBodySize ? name : [],
      ),
  );
}

async function sizeOf(scripts) {
  let bytes = 0;
  for (const address of scripts)
    bytes += gzipSync(Buffer.from(await (await fetch(address)).arrayBuffer())).length;
  return bytes / 1024;
}

for (const line of lines) {
  const page = await newPage();
  await page.goto(await serveLine(line));
  // On a busy machine the network is idle for a while before the menus and panels are fetched.
  await page.locator('#file_menu').waitFor();
  await page.waitForTimeout(1000);
  const start = await sizeOf(await scriptsOf(page));
  const goal = line === 'dibbit' ? 500 : 650;
  report(`${line}: script of the start page, compressed`, start, goal, 'KB', { digits: 0 });
  if (line === 'kelda') {
    // What the window loads ahead for other purposes does not count. The PDF file's part is the last of it.
    await page.waitForFunction(() =>
      performance.getEntriesByType('resource').some(({ name }) => name.includes('/PdfExport-')),
    );
    const ahead = await scriptsOf(page);
    await page.locator('#file_menu').click();
    await page.getByRole('menuitem', { name: 'New text project' }).click();
    await page.getByRole('dialog').getByRole('button', { name: 'Python', exact: true }).click();
    await page.getByRole('textbox', { name: /program/i }).waitFor();
    const own = (await scriptsOf(page)).filter((script) => !ahead.includes(script));
    const all = start + (await sizeOf(own));
    report('kelda: script until one can type Python, compressed', all, 1400, 'KB', { digits: 0 });
  }
  await page.context().close();
}
