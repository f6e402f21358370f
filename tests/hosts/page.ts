/** For browser tests: a page that finds itself inside a phone or tablet app, or inside the desktop shell. */
import type { Browser, Page } from '@playwright/test';
import type { LineId } from '../../src/lines/types';
import { bundleOnce } from '../bundle';
import { knownVisitor, openLine, type Peer } from '../visit';
import type { DesktopOptions } from './desktop';
import type { HostName } from './inPage';
import type { PhoneOptions } from './phone';

const agents: Record<HostName, string> = {
  Android: 'Mozilla/5.0 (Linux; Android 14; Tablet) AppleWebKit/537.36 Chrome/126.0 Safari/537.36',
  iOS: 'Mozilla/5.0 (iPad; CPU OS 17_5 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148',
  desktop: 'Mozilla/5.0 (Windows NT 10.0; Win64) AppleWebKit/537.36 Chrome/126.0 Electron/31.0 Safari/537.36',
};

/** In the page, `window.phone` or `window.shell` has what the host was asked for, its files and its robot. */
export async function openInHost(
  browser: Browser,
  hostName: HostName,
  options: PhoneOptions & DesktopOptions = {},
  isFirstVisit = false,
  line: LineId = 'dibbit',
  peers: Peer[] = [],
): Promise<Page> {
  const isTablet = hostName !== 'desktop';
  const context = await browser.newContext({
    userAgent: agents[hostName],
    hasTouch: isTablet,
    viewport: isTablet ? { width: 1024, height: 768 } : { width: 1366, height: 768 },
  });
  const page = await context.newPage();
  const script = await bundleOnce(new URL('./inPage.ts', import.meta.url));
  // Somebody who has seen the program before: no news, no first tour.
  const visited = isFirstVisit ? {} : knownVisitor(line);
  const given = `Object.assign(localStorage, ${JSON.stringify(visited)});\nwindow.hostName = '${hostName}';\nwindow.hostOptions = ${JSON.stringify(options)};`;
  await page.addInitScript({ content: `${given}\n${script}` });
  for (const peer of peers) await peer(page);
  await openLine(page, line);
  return page;
}
