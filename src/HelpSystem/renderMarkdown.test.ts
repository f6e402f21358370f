// @vitest-environment jsdom
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test, vi } from 'vitest';
import { renderMarkdown } from './renderMarkdown';

// The version is fixed so that the picture's address further down can be compared whole; encoding
// it for the query changes nothing in it.
vi.mock('../appVersionInfo', () => ({ appVersionString: () => '4.67.0-6' }));

const html = (text: string) => renderToStaticMarkup(renderMarkdown(text));

test('markup in a text is shown, not run', () => {
  expect(html('Hi <img src=x onerror=alert(1)> & <b>you</b>')).toContain(
    '&lt;img src=x onerror=alert(1)&gt;',
  );
});

test.each(['javascript:alert(1)', 'data:text/html,<script>', 'file:///etc/passwd'])(
  'no link leads to %s',
  (address) => {
    // A refused link becomes a span without an href and passes too; an href that is written must
    // begin with http:, https: or mailto:.
    expect(html(`[here](<${address}>)`)).not.toMatch(/href="(?!https?:|mailto:)/);
  },
);

test('lists, tables, pictures and emphasis keep their text in place', () => {
  // The list is tight, so its paragraphs are hidden tokens and no p stands inside the li.
  expect(html('- **Steps**: how far\n- Turn *left*')).toContain(
    '<ul><li><strong>Steps</strong>: how far</li><li>Turn <em>left</em></li></ul>',
  );
  expect(html('| a | b |\n|---|---|\n| 1 | 2 |')).toContain('<td>1</td><td>2</td>');
  expect(html('![A cat](cat.svg)')).toContain(
    '<img src="cat.svg?v=4.67.0-6" alt="A cat" draggable="false"/>',
  );
});
