import { type LineState, tokenizeLine } from '../autocomplete/tokens';

const label = /^\s*(case\b.*|default\s*|public|private|protected)\s*:(?!:)/;
/** The line below it belongs to it, also without braces. */
const header = /^((else )?(if|for|while) .*\)|else)$/;

interface Open {
  sign: string;
  /** How deep the line stands that opens it. */
  depth: number;
  isBelowLabel: boolean;
}

/** The blanks before each line of C++, as its braces have it. A line that goes on with the one above moves along with it. */
export function cppIndents(lines: readonly string[], step: number): string[] {
  const open: Open[] = [];
  let state: LineState = '';
  let headers = 0;
  let moved = 0;
  return lines.map((line) => {
    const old = line.search(/\S/);
    const isInComment = state !== '';
    const { tokens, endState } = tokenizeLine(line, state, 'cpp');
    state = endState;
    if (old < 0 || (!isInComment && line[old] === '#')) return ' '.repeat(Math.max(0, old));

    const code = tokens.filter(({ type }) => type !== 'comment').map(({ text }) => text);
    const around = open.at(-1);
    const isLabel = label.test(line);
    let depth = around ? around.depth + 1 + Number(around.isBelowLabel && !isLabel) : 0;
    if (code[0] === '}') depth = around?.depth ?? 0;
    else if (code[0] !== '{') depth += headers;
    const goesOn = isInComment || (around && around.sign !== '{' && code[0] !== '}');
    const indent = goesOn ? Math.max(0, old + moved) : depth * step;
    if (!goesOn) moved = indent - old;
    else depth = around?.depth ?? 0;

    if (isLabel && around) around.isBelowLabel = true;
    for (const sign of code) {
      if (/^[({[]$/.test(sign)) open.push({ sign, depth, isBelowLabel: false });
      else if (/^[)}\]]$/.test(sign)) open.pop();
    }
    if (code.length > 0) headers = header.test(code.join(' ')) ? headers + 1 : 0;
    return ' '.repeat(indent);
  });
}
