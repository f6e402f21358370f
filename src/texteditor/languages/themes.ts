/** The editor's colours. They follow those of the window. */
import { editor } from '../codeEditor';

/** For each kind of token its colour on white, and that for high contrast. */
const inks: [token: string, standard: string, contrast: string][] = [
  ['', '1b2a41', '000000'],
  ['keyword', 'a8350b', '7a1f00'],
  ['comment', '566377', '333333'],
  ['string', '187a3c', '00521c'],
  ['number', '187a3c', '00521c'],
  ['orvane-class', '096b7c', '003f4a'],
  ['orvane-conflict-class-func', '1a56c4', '00318f'],
  ['orvane-class-instance', '6440d0', '3a1694'],
  ['orvane-function', '1a56c4', '00318f'],
  ['orvane-enum', 'a3246f', '70004a'],
  ['custom-error', 'c22b2b', '8f0000'],
  ['custom-warn', '8a5300', '5c3700'],
  ['custom-notice', '096b7c', '003f4a'],
  ['custom-info', '566377', '333333'],
  ['custom-cmd', '1a56c4', '00318f'],
];

/**
 * The column is the index in a row of `inks`: 1 takes the standard colour, 2 that for contrast.
 * Token rules take the hex digits without "#", unlike the `colors` of a theme.
 */
const rulesOf = (column: 1 | 2) => inks.map((row) => ({ token: row[0], foreground: row[column] }));

/**
 * Any other value, and also a missing attribute, leads to the standard theme.
 */
function followWindow(): void {
  editor.setTheme(document.documentElement.dataset.theme === 'contrast' ? 'pelmora-contrast' : 'pelmora');
}

export function registerTheme(): void {
  // With `inherit`, whatever is not named here comes from the base theme. The rule with the empty
  // token gives the colour of text that no other rule matches.
  editor.defineTheme('pelmora', {
    base: 'vs',
    inherit: true,
    rules: rulesOf(1),
    colors: {
      'editor.background': '#ffffff',
      'editor.foldBackground': '#f4f7fc',
      'editor.lineHighlightBackground': '#f4f7fc',
      'editorLineNumber.foreground': '#566377',
      'editorLineNumber.dimmedForeground': '#566377',
      'editorLineNumber.activeForeground': '#1b2a41',
      'editorSuggestWidget.background': '#ffffff',
      'editorSuggestWidget.selectedBackground': '#2457c5',
    },
  });
  // Only one colour of the surface is set here; the background and the rest are those of
  // "hc-light".
  editor.defineTheme('pelmora-contrast', {
    base: 'hc-light',
    inherit: true,
    rules: rulesOf(2),
    colors: { 'editorLineNumber.dimmedForeground': '#333333' },
  });
  // Both themes have to be defined before one is chosen. The observer reports later changes only,
  // so the present state is applied once by hand.
  followWindow();
  new MutationObserver(followWindow).observe(document.documentElement, { attributeFilter: ['data-theme'] });
}
