/*
 * Runs isOnline against a stubbed browser: the helper replaces navigator, fetch and the addresses
 * in the shared RCSettings, all of which isOnline reads at the moment it is called.
 */
import { describe, expect, it, vi } from 'vitest';
import { isOnline } from './platformInfo';
import { RCSettings } from './settings';

describe('the online check', () => {
  const online = (reachable: string[], onLine = true) => {
    const fetch = vi.fn(async (url: string) => {
      if (!reachable.includes(url)) throw new TypeError('unreachable');
      return { ok: true };
    });
    vi.stubGlobal('navigator', { onLine });
    vi.stubGlobal('fetch', fetch);
    RCSettings.onlineCheckUrls = { reference: 'https://first.test', backup: 'https://second.test' };
    return fetch;
  };

  it('asks nobody while the browser is offline', async () => {
    // The address would answer, so false can only come from navigator.onLine.
    const fetch = online(['https://first.test'], false);
    expect(await isOnline(true)).toBe(false);
    expect(fetch).not.toHaveBeenCalled();
  });

  it('asks the backup only when told to', async () => {
    // The reference fails here, so the result hangs on useBackup alone.
    online(['https://second.test']);
    expect(await isOnline()).toBe(false);
    expect(await isOnline(true)).toBe(true);
  });
});
