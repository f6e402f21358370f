/*
 * Checks that sendToSlack ends in exactly one of its two callbacks, whatever comes of the request.
 * The helper send puts a stub in place of the global fetch, awaits the whole call and hands back
 * the recorded calls for the tests to count.
 */
import { expect, test, vi } from 'vitest';
import { settings } from '../settings';
import { sendToSlack } from './FeedbackHelper';

async function send(reply: () => Promise<Response>) {
  // Without an address sendToSlack throws before it reaches fetch, and the failing cases would
  // pass for the wrong reason.
  settings.feedbackService = 'https://feedback.example/api';
  const fetch = vi.fn(reply);
  vi.stubGlobal('fetch', fetch);
  const success = vi.fn();
  const error = vi.fn();
  await sendToSlack({ text: 'I like it' }, success, error);
  return { fetch, success: success.mock.calls, error: error.mock.calls };
}

test('a report that arrives is told once as a success', async () => {
  const { fetch, success, error } = await send(async () => Response.json({ ok: true }));
  expect(fetch).toHaveBeenCalledWith(
    'https://feedback.example/api/slack',
    expect.objectContaining({ method: 'POST', body: '{"text":"I like it"}' }),
  );
  expect([success, error]).toEqual([[[{ ok: true }]], []]);
});

test.each<[string, () => Promise<Response>]>([
  ['an error answer', async () => new Response('', { status: 500 })],
  ['an answer that is not JSON', async () => new Response('<html>')],
  ['no network', () => Promise.reject(new TypeError('offline'))],
])('%s is told once as a failure', async (_name, reply) => {
  // Only the last case rejects in fetch: status 500 fails at response.ok, and '<html>' fails in
  // response.json(), before success is called.
  const { success, error } = await send(reply);
  expect([success.length, error.length]).toEqual([0, 1]);
});
