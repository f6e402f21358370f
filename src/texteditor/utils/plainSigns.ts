import { endsInCode, readLines, stateBelow } from '@pelmora/statements';
import type { TextLanguage } from '../../lines/types';
import { indentUnits } from './placeCommand';

/** PDFs and office programs also end lines with these. */
const lineEnds = /[\v\f\u0085\u2028\u2029]/g;
/** Chinese texts have a wide blank. All others look like the ordinary one. */
const blanks = /(?!\u3000)\p{Zs}/gu;

/** They join letters or pictures, or choose their shape. Between ordinary letters they do nothing. */
const joiners = String.raw`\u034f\u180b-\u180f\u200c\u200d\ufe00-\ufe0f`;
const lostJoiners = new RegExp(`([\\0-\\x7f])[${joiners}]+(?=[\\0-\\x7f])`, 'g');
/** Signs that nobody sees, such as a soft hyphen or a mark for the direction of words. Flags are made of the last ones. */
const unseen = new RegExp(
  String.raw`(?![${joiners}\u{e0020}-\u{e01ef}])\p{Default_Ignorable_Code_Point}|(?![\t\n\r])\p{Cc}`,
  'gu',
);

/** What a sign of a program becomes in office programs and on a Chinese keyboard. */
const otherForms = { ' ': '\u3000', '-': '–—−', '"': '“”„‟', "'": '‘’‚‛' };
/** In code a joiner has no meaning at all. */
const plainForm = (sign: string): string =>
  Object.entries(otherForms).find(([, others]) => others.includes(sign))?.[0] ?? '';

const special = new RegExp(
  [
    // Around a text of several lines in Python.
    '(?<long>[“”„‟]{3}|[‘’‚‛]{3})',
    // An apostrophe stands between letters.
    '(?<text>[“”„‟][^“”„‟"\\n]*[“”‟]|[‘’‚‛](?:\\p{L}’(?=\\p{L})|[^‘’‚‛\'\\n])*[‘’‛](?!\\p{L}))',
    `[${joiners}\u3000–—−]`,
  ].join('|'),
  'gu',
);

/** Words in a row outside of marks are none of a program, though somebody may be about to make a text or a remark of them. */
function isForPeople(line: string, language: TextLanguage): boolean {
  const plain = line.replace(special, (found) => (found.length > 1 ? '""' : plainForm(found)));
  const [row] = readLines([plain], language);
  const words = row?.code.map(({ type, text }) => (type === 'string' ? '""' : text)).join(' ') ?? '';
  const hasSigns = row?.isBeginning || /[=([{<>+]|:$|^if .* : /.test(words);
  return !hasSigns && /([\p{L}’]+ ){2}\p{L}|\p{Lo}{4}/u.test(words);
}

/**
 * Some keyboards, pages and files bring signs that look like a blank, or like nothing, and are refused by the language, or make a
 * word another one: the line looks right, and fails. Python also refuses a tab beside the blanks with which the editor begins the
 * next line. `before` answers what stands before the text, which may go on with a string.
 */
export function plainSigns(text: string, language: TextLanguage, before = () => ''): string {
  const plain = text
    .replace(lineEnds, '\n')
    .replace(blanks, ' ')
    .replace(unseen, '')
    .replace(lostJoiners, '$1')
    .replace(/^[ \t]+/gm, (indent) => indent.replaceAll('\t', indentUnits[language]));
  if (plain.search(special) < 0) return plain;
  const above = before().split('\n');
  const place = above.pop() ?? '';
  let state = stateBelow(above, language);
  const lines = (place + plain).split('\n').map((line, index) => {
    // A wide blank alone has just been typed.
    const isProgram = text === '\u3000' || !isForPeople(line, language);
    let from = index === 0 ? place.length : 0;
    let now = line.slice(0, from);
    // Up to here all is read. In a command such as "#define" stands code, too.
    let read = language === 'cpp' && !state ? (/^\s*#/.exec(line)?.[0].length ?? 0) : 0;
    for (;;) {
      special.lastIndex = from;
      const match = special.exec(line);
      if (!match) break;
      const { 0: found, index: at, groups } = match;
      const { long, text: words } = groups ?? {};
      now += line.slice(from, at);
      const inCode = found.replace(words ? /^.|.$/g : /./g, plainForm);
      const isCode = endsInCode(now.slice(read), language, read > 0 ? '' : state);
      if (isCode) read = now.length;
      const isMeant = isCode ? isProgram || long : long && stateBelow([now], language, state) === inCode;
      // What stays may be an apostrophe, and the next sign the one that counts.
      now += isMeant ? inCode : found.charAt(0);
      from = at + (isMeant ? found.length : 1);
    }
    now += line.slice(from);
    state = stateBelow([now], language, state);
    return now;
  });
  return lines.join('\n').slice(place.length);
}
