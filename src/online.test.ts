import { beforeEach, expect, test, vi } from 'vitest';
import { ContentServer, contentServerAddress } from '../tests/controllers/contentServer';
import { canAccess, canAccessWithError, isOnline } from './online';
import { settings } from './settings';

const answer = (status: number) => vi.fn(async (_address: string) => new Response('', { status }));

beforeEach(() => {
  vi.stubGlobal('navigator', { onLine: true });
  Object.assign(settings, {
    contentServer: 'https://content.example',
    statusService: 'http://status.example',
  });
});

test('without a network nothing is asked', async () => {
  vi.stubGlobal('navigator', { onLine: false });
  const fetch = answer(200);
  vi.stubGlobal('fetch', fetch);
  expect(await isOnline()).toBe(false);
  expect(fetch).not.toHaveBeenCalled();
});

test('the content server tells that the internet is there', async () => {
  settings.contentServer = contentServerAddress;
  const server = new ContentServer();
  vi.stubGlobal('fetch', server.serve(fetch));
  expect(await isOnline()).toBe(true);
  server.isOffline = true;
  expect(await isOnline()).toBe(false);
});

test('the status service decides only when the caller wants it to', async () => {
  vi.stubGlobal(
    'fetch',
    async (address: string) => new Response('', { status: address.includes('status') ? 200 : 404 }),
  );
  expect([await isOnline(), await isOnline(true)]).toEqual([false, true]);
});

test('an error answer is a no, a request that cannot be made is told apart when asked for', async () => {
  vi.stubGlobal('fetch', answer(500));
  expect(await canAccessWithError('https://help.example')).toBe(false);
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('blocked')));
  expect(await canAccess('https://help.example')).toBe(false);
  await expect(canAccessWithError('https://help.example')).rejects.toThrow('blocked');
});
