/*
 * Runs the worker's script in a made-up scope and checks which names are left once Python is
 * ready, among them `fetch`, which the scope only inherits.
 */
import { expect, it, vi } from 'vitest';

/** Some of a worker's names are its own, others come from its prototypes. */
class Scope {
  onmessage?: (event: { data: object }) => void;
  readonly postMessage = vi.fn();
  readonly indexedDB = {};
  readonly navigator = { serial: {}, language: 'en' };
  fetch() {}
}

it('leaves programs no way to the network, to what the site has stored, or to devices', async () => {
  const scope = new Scope();
  vi.stubGlobal('self', scope);
  // Imported after the stub is in place, since the script sets `self.onmessage` as it loads.
  await import('./worker');
  scope.onmessage?.({ data: { command: 'Setup', modules: {} } });
  const ready = { command: 'PythonReady', isReady: true };
  await vi.waitFor(() => expect(scope.postMessage).toHaveBeenCalledWith(ready));
  expect(['fetch', 'indexedDB', 'postMessage'].filter((name) => name in scope)).toEqual(['postMessage']);
  expect(Object.keys(scope.navigator)).toEqual(['language']);
});
