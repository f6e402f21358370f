/** The colours of the Python that blocks hold: those of the language, and of the words of the robot's library. */
import type { RobotApi } from '@pelmora/robot-api';
import { getHighlighter, highlightCode } from '../HighlighterInterface';
import { getLogger } from '../logger';
import { wordListOf } from './languages/wordLists';
import { currentApi, loadRobotText } from './robotText';

const log = getLogger('orvaneHighlighterLanguages');

const grammarName = 'robotPython';

/** The library that the grammar knows. */
let known: RobotApi | undefined;

export const convertArrayToRegex = (words: readonly string[] = []): RegExp =>
  new RegExp(`\\b(?:${words.join('|')})\\b`);

export async function updateHighlighterLang(): Promise<void> {
  const [{ languages }] = await Promise.all([getHighlighter(), loadRobotText()]);
  if (known === currentApi()) return;
  known = currentApi();
  const { orvaneclass, orvaneclassinstance } = wordListOf(known, 'python');
  const objects = known.classes.flatMap(({ instance }) => /^\w+/.exec(instance?.python ?? '') ?? []);
  // Python's grammar knows calls and constants already. A pattern without words would match everywhere.
  const kinds = Object.entries({ class: orvaneclass, object: [...objects, ...orvaneclassinstance] })
    .filter(([, words]) => words.length > 0)
    .map(([kind, words]) => [kind, convertArrayToRegex(words)]);
  languages[grammarName] = languages.extend('python', Object.fromEntries(kinds));
}

/** The code has no colours until the highlighter is there; then it is redrawn. */
export function colourCode(code: string, redraw: () => void) {
  if (known !== currentApi())
    updateHighlighterLang().then(redraw, (error: unknown) => log.warn('code stays without colours:', error));
  return highlightCode(code, grammarName).map(({ text, kind }) => ({
    text,
    className: kind && `code_${kind}`,
  }));
}
