// @vitest-environment jsdom
import { TokenizationRegistry } from 'monaco-editor/editor/common/languages';
import { expect, test, vi } from 'vitest';
import { registerLanguage } from '.';

test('a grammar that is replaced is let go', () => {
  vi.stubGlobal('CSS', { escape: String });
  const id = registerLanguage('orvane_python');
  const letGo = vi.spyOn(TokenizationRegistry.get(id)!, 'dispose');
  // Without `true` the known id would be returned before a new grammar is set, and nothing would
  // be disposed.
  registerLanguage(id, true);
  expect(letGo).toHaveBeenCalledOnce();
});
