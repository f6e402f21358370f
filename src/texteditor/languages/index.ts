/** The editor's languages: the library's grammars, which also know the words of the robot's library. */
import { appState } from '../../AppInfo';
import { robotName } from '../../lines';
import type { TextLanguage } from '../../lines/types';
import { getLogger } from '../../logger';
import { customEnumWords } from '../autocomplete/IntellisenseDB';
import { type Grammar, languages, standardLanguages } from '../codeEditor';
import { setGrammar } from '../codeEditorInternals';
import { currentApi } from '../robotText';
import {
  FileType,
  fileTypes,
  getLangaugeID,
  getTextEditorLanguage,
  languageForFileType,
} from './identifiers';
import { type Bucket, type WordList, wordListOf } from './wordLists';

const log = getLogger('languages');

export const Log: Grammar = {
  tokenizer: {
    root: [
      [/\[error.*/, 'custom-error'],
      [/\[warn.*/, 'custom-warn'],
      [/\[notice.*/, 'custom-notice'],
      [/\[info.*/, 'custom-info'],
      [/.*error:.*/, 'custom-error'],
      [/.*warning:.*/, 'custom-warn'],
      [/^clang.*/, 'custom-cmd'],
    ],
  },
};

/** Names that are coloured beside the library's own, such as those of the configured devices. */
const customWords: WordList = {
  orvaneclass: [],
  orvaneclassinstance: [],
  orvanefunctions: [],
  orvaneenumglobals: [],
};

function withRobotWords(language: TextLanguage): Grammar {
  const standard = standardLanguages[language].language;
  const words = wordListOf(currentApi(), language);
  for (const bucket of Object.keys(words) as Bucket[]) words[bucket].push(...customWords[bucket]);
  words.orvaneenumglobals.push(...customEnumWords(language));
  const robotWord = {
    '@orvaneconflicts': 'orvane-conflict-class-func.$0',
    '@orvaneclass': 'orvane-class.$0',
    '@orvaneclassinstance': 'orvane-class-instance.$0',
    '@orvanefunctions': 'orvane-function.$0',
    '@orvaneenumglobals': 'orvane-enum.$0',
  };
  const root = (standard.tokenizer.root ?? []).map((rule) => {
    const [pattern, action] = Array.isArray(rule) ? rule : [];
    const cases =
      typeof action === 'object' && 'cases' in action ? (action.cases as Record<string, unknown>) : {};
    if (!pattern || !('@keywords' in cases)) return rule;
    return [pattern, { cases: { '@keywords': cases['@keywords'], ...robotWord, '@default': 'identifier' } }];
  });
  return {
    ...standard,
    ...words,
    orvaneconflicts: words.orvaneclass.filter((word) => words.orvanefunctions.includes(word)),
    tokenizer: { ...standard.tokenizer, root },
  } as Grammar;
}

/** How deep a line of C++ stands. In Python that has a meaning, so nobody else can say. */
const indentationRules = {
  increaseIndentPattern: /\{[^}"']*$/,
  decreaseIndentPattern: /^\s*\}/,
  indentNextLinePattern: /^\s*(((else )?if|for|while)\b.*\)|else)\s*$/,
  unIndentedLinePattern: /^\s*#/,
};
/** In words for people a sign stands as it is typed: the partner of ":(" would end up in the next line of the program. */
const inCodeOnly = ({
  conf,
}: {
  conf: languages.LanguageConfiguration;
}): languages.LanguageConfiguration => ({
  ...conf,
  autoClosingPairs: conf.autoClosingPairs?.map((pair) => ({ ...pair, notIn: ['string', 'comment'] })),
});
const configurations = {
  python: inCodeOnly(standardLanguages.python),
  cpp: { ...inCodeOnly(standardLanguages.cpp), indentationRules },
};

const registered = new Set<string>();

/** The grammar of C++ is near enough to that of JavaScript. */
export const languageOfId = (id: string): TextLanguage => (id.startsWith('orvane_python') ? 'python' : 'cpp');

/** Registers the language and answers its id. With `force`, texts that are open are coloured again. */
export function registerLanguage(id: string, force = false): string {
  const isKnown = registered.has(id);
  if (isKnown && !force) return id;
  const language = languageOfId(id);
  if (!isKnown) {
    registered.add(id);
    languages.register({ id });
    languages.setLanguageConfiguration(id, configurations[language]);
  }
  setGrammar(id, id.startsWith('log') ? Log : withRobotWords(language));
  return id;
}

/** The language that a file of this type has now. */
export function languageOf(type: FileType): string {
  const { targetMode, robotModel, hardwareTarget } = appState.getAppState();
  return registerLanguage(languageForFileType(type, targetMode, robotModel, hardwareTarget));
}

/** Registers every identifier that the three rules answer for the present state. */
export function registerLanguages(force = false): void {
  if (force) for (const id of [...registered]) registerLanguage(id, true);
  const state = appState.getAppState();
  for (const language of ['python', 'cpp'] as const) {
    languageOf(fileTypes[language]);
    registerLanguage(getTextEditorLanguage(language, state));
    registerLanguage(
      getLangaugeID(language, robotName, state.targetMode, state.robotModel, state.hardwareTarget),
    );
  }
  languageOf(FileType.Log);
}

const changingBucket =
  (operation: string, change: (words: string[], names: unknown[]) => string[]) =>
  (languageID: string, bucket: string, names: unknown): boolean => {
    if (!Object.hasOwn(customWords, bucket)) {
      log.warn(`${operation}: bucket '${bucket}' is not an array on language_py`);
      return false;
    }
    customWords[bucket as Bucket] = change(customWords[bucket as Bucket], [names].flat());
    registerLanguage(languageID, true);
    return true;
  };

export const addCustomVariableHighlighting = changingBucket(
  'addCustomVariableHighlighting',
  (words, names) => [
    ...new Set([
      ...words,
      ...names.filter((name): name is string => typeof name === 'string' && name.trim() !== ''),
    ]),
  ],
);

export const removeCustomVariableHighlighting = changingBucket(
  'removeCustomVariableHighlighting',
  (words, names) => words.filter((word) => !names.includes(word)),
);
