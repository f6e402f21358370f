/** For unit tests: a desk under a fake clock, with the program's own files to fetch. */
import { readFileSync } from 'node:fs';
import { vi } from 'vitest';
import { type DeskOptions, installDesk } from '.';

async function ownFile(path: RequestInfo | URL): Promise<Response> {
  return new Response(readFileSync(new URL(`../../webapp/public/${path}`, import.meta.url)));
}

export function setUpDesk(options?: DeskOptions) {
  vi.useFakeTimers();
  vi.clearAllTimers();
  vi.stubGlobal('navigator', { userAgent: options?.desktop ? 'Electron' : '' });
  vi.stubGlobal('fetch', ownFile);
  vi.stubGlobal('desktopAPI', undefined);
  return installDesk(globalThis, options);
}
