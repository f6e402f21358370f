// @vitest-environment jsdom
import { act } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { settings } from '../../settings';
import SlackFeedback from './SlackFeedback';

let root: Root;
/**
 * Replaced at each call of fetch, so that a test decides when and how the latest request ends.
 */
let answer: (reply: Response) => void;
const posted = vi.fn(
  () =>
    new Promise<Response>((resolve) => {
      answer = resolve;
    }),
);

beforeEach(() => {
  // React warns about updates inside act() unless this is set.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  // mockClear forgets the calls of the test before, keeps the implementation and returns the mock
  // itself.
  vi.stubGlobal('fetch', posted.mockClear());
  settings.feedbackService = 'https://feedback.test/api';
  // jsdom does not implement scrolling, and the failure message calls this as soon as it appears.
  Element.prototype.scrollIntoView = () => {};
  document.body.innerHTML = '<main></main>';
  root = createRoot(document.querySelector('main')!);
  const ways = { finish: () => {}, leave: () => {} };
  act(() => root.render(<SlackFeedback body={{ view: 'feedback' }} {...ways} />));
});
afterEach(() => act(() => root.unmount()));

/**
 * Fires the submit event as Enter does; submit() would bypass the handler.
 */
const enter = () => act(async () => document.querySelector('form')!.requestSubmit());
const press = (name: string) =>
  act(() => document.querySelector<HTMLElement>(`[aria-label="${name}"]`)!.click());

test('Enter sends a report only when there is something to say, and only once', async () => {
  await enter();
  expect(posted).not.toHaveBeenCalled();
  press('I like it');
  await enter();
  // The first request is still unanswered, so the form is in its sending phase and this attempt
  // must come to nothing.
  await enter();
  await vi.waitFor(() => expect(posted).toHaveBeenCalledTimes(1));
  await act(async () => answer(Response.json({})));
  await vi.waitFor(() => expect(document.body.textContent).toContain('Thank you'));
});

test('a report that cannot be sent keeps its words for another try', async () => {
  press('I do not like it');
  await enter();
  await vi.waitFor(() => expect(posted).toHaveBeenCalled());
  // A reply with an error status, not a rejected fetch, has to count as a failure too.
  await act(async () => answer(new Response('', { status: 500 })));
  await vi.waitFor(() => expect(document.querySelector('[role="alert"]')).not.toBeNull());
  expect(document.querySelector('[aria-label="I do not like it"]')?.getAttribute('aria-pressed')).toBe(
    'true',
  );
});
