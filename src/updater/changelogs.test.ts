/*
 * Checks which versions `fetchNewerChangeLogs` picks from a list in disorder, and in which order,
 * with the server's answers made up here.
 */
import { expect, test, vi } from 'vitest';
import { settings } from '../settings';

vi.mock('../platformInfo', async (original) => ({ ...(await original<object>()), PlatformIsDesktop: true }));
vi.mock('../online', () => ({ isOnline: async () => true }));

test('an update tells what is new since the running version, the newest first', async () => {
  vi.spyOn(settings, 'contentServer', 'get').mockReturnValue('https://content.example');
  // Serves the list and each version's notes alike. 4.8.0 itself drops out, being not newer.
  vi.stubGlobal('fetch', async (url: string) =>
    Response.json(url.endsWith('changelogs.json') ? ['4.9.0', '4.10.0', '4.8.0', '4.7.2'] : { en: 'New' }),
  );
  const { fetchNewerChangeLogs } = await import('./changelogs');
  const versions = (await fetchNewerChangeLogs('4.8.0')).map(({ version }) => version);
  expect(versions).toEqual(['4.10.0', '4.9.0']);
});
