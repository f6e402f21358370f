import { endsInCode, stateBelow } from '@pelmora/statements';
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

/** In code no sign takes another shape. Office programs write these for a blank, a minus and the marks around a text. */
const plainSigns: Record<string, string> = { '\u3000': ' ', '–': '-', '—': '-', '−': '-' };
const special = new RegExp(
  [
    `(?<sign>[${joiners}${Object.keys(plainSigns).join('')}])`,
    '(?<long>[“”„‟]{3})',
    '[“”„‟](?<double>[^“”„‟"\\n]*)[“”‟]',
    // An apostrophe stands between letters.
    "[‘’‚‛](?<single>(?:\\p{L}’(?=\\p{L})|[^‘’‚‛'\\n])*)[‘’‛](?!\\p{L})",
  ].join('|'),
  'gu',
);

/** Around a text of several lines in Python. */
const longMark = '"""';

/** Words in a row outside of marks are none of a program, though somebody may be about to make a text or a remark of them. */
const isForPeople = (line: string) =>
  !/[=([{<>]|:\s*$/.test(line) &&
  /([\p{L}’']+ ){2}\p{L}|\p{Lo}{4}/u.test(line.replace(/[“„][^“”]*[“”]|‘[^’]*’/g, '“”'));

/** What somebody means who has written one of the special signs, or words between two of them. */
function inCode(found: string, { sign, long, double, single }: Record<string, string> = {}): string {
  if (long !== undefined) return longMark;
  if (double !== undefined) return `"${double}"`;
  if (single !== undefined) return `'${single}'`;
  return sign === undefined ? found : (plainSigns[sign] ?? '');
}

/**
 * Some keyboards, pages and files bring signs that look like a blank, or like nothing, and are refused by the language, or make a
 * word another one: the line looks right, and fails. Python also refuses a tab beside the blanks with which the editor begins the
 * next line. `before` answers what stands before the text, which may go on with a string.
 */
export function plainBlanks(text: string, language: TextLanguage, before = () => ''): string {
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
    let from = index === 0 ? place.length : 0;
    let now = line.slice(0, from);
    for (;;) {
      special.lastIndex = from;
      const match = special.exec(line);
      if (!match) break;
      const { 0: found, index: at, groups } = match;
      now += line.slice(from, at);
      // In a command such as "#define" stands code, too.
      const isCode = endsInCode(language === 'cpp' ? now.replace(/^\s*#/, '') : now, language, state);
      const endsText = !!groups?.long && stateBelow([now], language, state) === longMark;
      const isMeant = !!groups?.long || found === '\u3000' || !isForPeople(line);
      // What begins in a text may be its apostrophe, and the next sign the one that counts.
      const taken = isCode || endsText ? found : found.charAt(0);
      now += (isCode && isMeant) || endsText ? inCode(found, groups) : taken;
      from = at + taken.length;
    }
    now += line.slice(from);
    state = stateBelow([now], language, state);
    return now;
  });
  return lines.join('\n').slice(place.length);
}
