/** The one way to the syntax highlighter, which colours code outside of an editor. It is loaded when it is first asked for. */
import type Prism from 'prismjs';

type Highlighter = typeof Prism;

let actualHighlighter: Highlighter | undefined;
let loading: Promise<Highlighter> | undefined;

async function importHighlighter(): Promise<Highlighter> {
  // Otherwise it searches the page for code by itself.
  Object.assign(globalThis, { Prism: { manual: true, disableWorkerMessageHandler: true } });
  const { default: highlighter } = await import('prismjs');
  // Its grammars find it under this name.
  Object.assign(globalThis, { Prism: highlighter });
  await import('./highlighterGrammars');
  actualHighlighter = highlighter;
  return highlighter;
}

/** A load that fails is a failure for all who wait; the next request tries again. */
export function getHighlighter(): Promise<Highlighter> {
  loading ??= importHighlighter().catch((error: unknown) => {
    loading = undefined;
    throw error;
  });
  return loading;
}

/** A stretch of code of one colour. Its style class is "code_" and its kind. */
export interface CodePiece {
  offset: number;
  text: string;
  kind?: string;
}

/** The code as one piece, while the highlighter is not there. */
export function highlightCode(code: string, language: string): CodePiece[] {
  const grammar = actualHighlighter?.languages[language];
  let offset = 0;
  return ((grammar && actualHighlighter?.tokenize(code, grammar)) ?? [code]).map((token) => {
    const piece = {
      offset,
      text: code.slice(offset, offset + token.length),
      kind: typeof token === 'string' ? undefined : token.type,
    };
    offset += token.length;
    return piece;
  });
}
