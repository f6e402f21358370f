/**
 * Completion writes whole calls, with signs and examples, and the editor closes brackets. People who just type on
 * type the same signs again, and must not get them twice.
 */

import { endsInCode, readLines } from '@pelmora/statements';
import type { TextLanguage } from '../../lines/types';

interface Place {
  /** The whole text on both sides of what is selected. */
  before: string;
  selected: string;
  after: string;
  /** Among the examples of a call that completion wrote. */
  isInCall: boolean;
}

/** Takes signs away on both sides of the cursor, and moves it on. */
interface Step {
  back?: number;
  drop?: number;
  pass: number;
}

const openings: Record<string, string> = { ')': '(', ']': '[', '}': '{' };

function isBalanced(text: string, closing: string, language: TextLanguage): boolean {
  let open = 0;
  for (const { code } of readLines(text.split('\n'), language))
    for (const sign of code) open += Number(sign.text === openings[closing]) - Number(sign.text === closing);
  return open === 0;
}

/**
 * What the key does instead of writing its sign. "next" goes to the next example. "replace" writes it in the place of the
 * example, which the editor would otherwise put between two of them.
 */
export function stepFor(
  key: string,
  place: Place,
  language: TextLanguage,
): Step | 'next' | 'stay' | 'replace' | undefined {
  const { before, selected, after, isInCall } = place;
  if (!/^[ ,;"'()[\]{}]$/.test(key) || !endsInCode(before, language)) return undefined;
  if (key === ',' && !selected && before.endsWith(',')) return 'stay';
  if (key === ';' && /^;?[ \t]*(\n|$)/.test(after)) {
    if (before.endsWith(');')) return 'stay';
    if (before.endsWith(')') && after.startsWith(';')) return { pass: 1 };
  }
  if (isInCall) {
    if (selected && /[ (]/.test(key) && before.endsWith(key)) return 'stay';
    if (selected && /["'([{]/.test(key)) return 'replace';
    if (key === ',' && after.startsWith(',')) return 'next';
    const rest = { ')': /^[^()\n]*\)/, ';': /^[^()\n]*\);/ }[key]?.exec(after)?.[0].length;
    if (rest && selected) return { pass: rest };
    // The call ends here: the examples that are left go.
    if (rest && after.startsWith(',')) return { drop: rest - 1, pass: 1 };
  }
  // A command without examples is written whole, with the cursor behind it.
  const written = key === '(' && !selected && /\.\w+(\(\);?)$/.exec(before)?.[1]?.length;
  if (written) return { pass: 1 - written };
  // The editor itself forgets in the next line which signs are its own.
  if (key in openings && !selected && after.startsWith(key))
    return isBalanced(before + after, key, language) ? { pass: 1 } : undefined;
  const gap = /^[ \t]*\n\s*/.exec(after)?.[0].length;
  if (!gap || selected || !(key in openings) || after[gap] !== key) return undefined;
  if (!isBalanced(before + after, key, language)) return undefined;
  // Enter has moved the editor's own sign down. Who ends a line with theirs gets it back there.
  if (!/\n[ \t]*$/.test(before)) return { drop: gap, pass: 1 };
  return { back: before.length - before.trimEnd().length, pass: gap + 1 };
}
