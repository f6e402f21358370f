// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { startSettings } from './lateSettings';
import { settings } from './settings';

// The page is no JSON, so the first try fails. startSettings answers all the same, having begun to
// listen for a press.
test("a sign-in page in the settings' place is none, and they come with the next press after it", async () => {
  const signIn = async () => new Response('<!doctype html><title>Sign in</title>');
  vi.stubGlobal('fetch', signIn);
  await startSettings();
  // Swapped before the press, because the press sets off the next fetch.
  vi.stubGlobal('fetch', async () => new Response('{"compilerService":"https://school.test/build"}'));
  dispatchEvent(new Event('pointerdown'));
  await vi.waitFor(() => expect(settings.compilerService).toBe('wss://school.test/build'));
});
