/** How much script each line's first screen needs. */
import { gzipSync } from 'node:zlib';
import { lines } from '../lines.mjs';
import { newPage, report, serveLine } from './kit.mjs';

for (const line of lines) {
  const page = await newPage();
  await page.goto(await serveLine(line));
  // On a busy machine the network is idle for a while before the menus and panels are fetched.
  await page.locator('#file_menu').waitFor();
  await page.waitForTimeout(1000);
  // A late file is fetched before it is imported, which then takes it from the browser's cache.
  const scripts = await page.evaluate(() =>
    performance
      .getEntriesByType('resource')
      .flatMap(({ name, transferSize, encodedBodySize }) =>
        name.endsWith('.js') && transferSize > encodedBodySize ? name : [],
      ),
  );
  let bytes = 0;
  for (const address of scripts)
    bytes += gzipSync(Buffer.from(await (await fetch(address)).arrayBuffer())).length;
  report(`${line}: script of the start page, compressed`, bytes / 1024, line === 'dibbit' ? 500 : 650, 'KB', {
    digits: 0,
  });
  await page.context().close();
}
