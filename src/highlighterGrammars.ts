/** The highlighter's grammars, in the order in which they build on each other. Only `getHighlighter` loads this. */
import 'prismjs/components/prism-c';
import 'prismjs/components/prism-cpp';
import 'prismjs/components/prism-python';
import './highlighter.css';

const { languages } = (globalThis as unknown as { Prism: typeof import('prismjs') }).Prism;

// Python's own grammar knows neither calls nor constants, which is most of what a robot is told.
languages.insertBefore('python', 'number', {
  command: /\b[A-Za-z_]\w*(?=\()/,
  constant: /\b[A-Z][A-Z\d_]+\b/,
});
