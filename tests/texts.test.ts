/*
 * Holds the text catalogues of all languages against what uses them: the source code, the example
 * programs, the playgrounds, the tutorials, the glossary and the help pages. The keys that are
 * asked for are gathered while the module loads, and each test compares them with maps that
 * catalogue() builds from the JSON files of a language. English is the measure for the
 * translations. Block texts carry the prefix `blockeditor:` in these maps, so a key is looked up
 * as the program would ask for it. Tests collect their faults in a list and expect it to be empty,
 * so that one run shows them all.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { expect, test } from 'vitest';
import { scenes } from '../packages/playground-engine/scenes';
import { allLines, robotsOf } from '../src/lines';
import { languages } from '../src/lines/shared/texts';
import type { ProductLine } from '../src/lines/types';

/**
 * Ends with a slash, because `..` is resolved as a folder. The paths below are therefore joined to
 * it without one.
 */
const root = fileURLToPath(new URL('..', import.meta.url));
const localesFolder = `${root}webapp/locales`;
type Texts = Record<string, string>;

/**
 * The names are relative to the language's folder and include subfolders, as in `lines/name.json`.
 * filesFor and isBlockFile rely on that form.
 */
const filesOf = (language: string) =>
  readdirSync(`${localesFolder}/${language}`, { recursive: true, encoding: 'utf8' }).filter((name) =>
    name.endsWith('.json'),
  );
const read = (language: string, file: string): Texts =>
  JSON.parse(readFileSync(`${localesFolder}/${language}/${file}`, 'utf8'));
const isBlockFile = (file: string) => /^(lines\/)?blockeditor/.test(file);

/** The files that pages of these lines load: what lies in `lines/` only comes where a line names it. */
function filesFor(lines: ProductLine[]): string[] {
  // The files in `lines/` are listed by the line itself, without folder and ending; here they get
  // both to match the names from filesOf.
  const own = lines.flatMap(({ texts }) => texts.map((name) => `lines/${name}.json`));
  return filesOf('en').filter((file) => !file.startsWith('lines/') || own.includes(file));
}

/** All texts of one language under the keys that the program asks for: block texts with their namespace. */
const catalogue = (language: string, files = filesOf(language)): Map<string, string> =>
  new Map(
    files.flatMap((file) =>
      Object.entries(read(language, file)).map(([key, text]) => [
        isBlockFile(file) ? `blockeditor:${key}` : key,
        text,
      ]),
    ),
  );

/**
 * If two files hold the same key, the later one wins in the Map. That this makes no difference is
 * what the test on differing files checks.
 */
const english = catalogue('en');
/**
 * Finds `{{name}}` and `%1`: "Turn %1 by {{angle}}" gives `%1` and `{{angle}}`. They are sorted
 * because a translation may need another order of words, but a placeholder that is used twice has
 * to appear twice.
 */
const placeholders = (text: string) =>
  [...text.matchAll(/\{\{\s*(\w+)\s*\}\}|%\d/g)].map(([found]) => found).sort();

/** Keys that stand in the code as plain texts: t('Save'), t("Save as"). */
const sources = ['src', 'packages']
  .flatMap((folder) =>
    readdirSync(root + folder, { recursive: true, encoding: 'utf8' }).map((name) => `${folder}/${name}`),
  )
  .filter((path) => /(?<!\.(test|d))\.tsx?$/.test(path));
/**
 * The first group holds the quotation mark and the second the key up to the same mark, so 'Say
 * "Hi"' is read as a whole. A backslash before a quotation mark is removed, as the program would
 * see it. Keys that are put together at run time, or stand in backticks, are not found this way.
 * Tests and declaration files are already left out of the sources.
 */
const usedKeys = sources.flatMap((path) =>
  [...readFileSync(root + path, 'utf8').matchAll(/\bt\(\s*(['"])((?:\\.|(?!\1).)+)\1/g)].map(([, , key]) => ({
    key: (key ?? '').replace(/\\(['"])/g, '$1'),
    path,
  })),
);

/** Words in the programs of the examples: {{laps}}. */
const exampleFiles = readdirSync(`${root}webapp/public/static/sample_files`).filter((name) =>
  name.endsWith('.json'),
);
/**
 * The path stays the bare file name, since the test of each line compares it with the names of
 * that line's example files.
 */
const exampleKeys = exampleFiles.flatMap((path) =>
  [
    ...readFileSync(`${root}webapp/public/static/sample_files/${path}`, 'utf8').matchAll(/\{\{(.+?)\}\}/g),
  ].map(([, key]) => ({ key: key ?? '', path })),
);

/** A playground's name and description in the list, the words on its floor, and what people choose when they set it up. */
const playgroundKeys = Object.values(scenes).flatMap((scene) =>
  [
    `playground.${scene.name}`,
    `playground.${scene.name}.about`,
    ...Object.keys(scene.activities ?? {}).map((name) => `engine.activity.${name}`),
    ...Object.keys(scene.playgroundId ? scene.places : {}).map((name) => `engine.place.${name}`),
    ...Array.from(JSON.stringify(scene).matchAll(/"textKey":"(.+?)"/g), ([, key]) => key ?? ''),
  ].map((key) => ({ key, path: scene.name })),
);

// Looks in all English files together, whichever line loads them. Whether one line loads the words
// it needs is left to the next test.
test('every text that the program asks for is in the English catalogue', () => {
  const missing = [...usedKeys, ...exampleKeys, ...playgroundKeys]
    .filter(({ key }) => !english.has(key))
    .map(({ key, path }) => `${path}: ${key}`);
  expect(missing).toEqual([]);
});

test.each(Object.entries(allLines))('%s loads the words of its tutorials and examples', async (_, line) => {
  // Holds just the files that a page of this line loads. A word that exists in another line's file
  // counts as missing here.
  const words = catalogue('en', filesFor([line]));
  // A line may have neither kind of tutorial; the result is then undefined, and becomes an empty
  // list below.
  const tutorials = await Promise.all([line.tutorials?.(), line.playgroundTutorials?.()]);
  const ofTutorials = tutorials
    .flatMap((each) => each ?? [])
    .flatMap(({ description, summary, steps }) => [
      description,
      summary,
      ...steps.flatMap(({ title, text }) => [title, text]),
    ]);
  const lists = robotsOf(line).map(({ examples }) => `sampleFilesData${examples}.json`);
  const inExamples = exampleKeys.filter(({ path }) => lists.includes(path)).map(({ key }) => key);
  // Both lists have to hold something. Otherwise the check below would pass without having looked
  // at a single word.
  expect(Math.min(ofTutorials.length, inExamples.length)).toBeGreaterThan(0);
  expect([...ofTutorials, ...inExamples].filter((key) => !words.has(key))).toEqual([]);
});

test('no two files of the English catalogue say one key differently', () => {
  const seen = new Map<string, string>();
  const differing: string[] = [];
  for (const file of filesOf('en')) {
    for (const [key, text] of Object.entries(read('en', file))) {
      // Block texts and other texts have separate namespaces, so the same key in one file of each
      // kind is no conflict. The prefix `true:` or `false:` keeps them apart.
      const fullKey = `${isBlockFile(file)}:${key}`;
      if (seen.has(fullKey) && seen.get(fullKey) !== text) differing.push(`${file}: ${key}`);
      seen.set(fullKey, text);
    }
  }
  expect(differing).toEqual([]);
});

/**
 * Each file maps a kind to its examples. The label joins file and kind, so that a fault can be
 * found again.
 */
const exampleLists = exampleFiles.flatMap((path) => {
  const lists: Record<string, { name: string; file: { workspace?: string } }[]> = JSON.parse(
    readFileSync(`${root}webapp/public/static/sample_files/${path}`, 'utf8'),
  );
  return Object.entries(lists).map(([kind, examples]) => ({ list: `${path} ${kind}`, examples }));
});

// Searches for a comment block whose first placeholder speaks of a change, as `{{Change the
// speed}}` or `{{Now change the speed}}` do. Examples without a workspace are no block programs
// and are passed over.
test('every block example names one thing to change', () => {
  const silent = exampleLists.flatMap(({ list, examples }) =>
    examples
      .filter(
        ({ file: { workspace } }) =>
          workspace && !/_other_comment"><value name="COMMENT">[^{]+\{\{([^{}]+ )?[Cc]hange /.test(workspace),
      )
      .map(({ name }) => `${list}: ${name}`),
  );
  expect(silent).toEqual([]);
});

/** The kinds of examples that are also categories of blocks, by the keys of both. */
const kindsOfExamples = Object.entries({
  sarvik: 'motion emoji kicker sound led macro message inertial robot',
  flenn: 'camera',
}).flatMap(([line, kinds]) =>
  kinds.split(' ').map((kind) => [`${line}_${kind}`, `cameraRobots.${kind}`] as const),
);

/**
 * An entry of the glossary, with its words and patterns stored by language code.
 */
interface Term {
  means: string;
  /**
   * A term needs a word for each language that is tested: where there is none, the glossary test
   * reports it.
   */
  say: Record<string, string>;
  /** Patterns of the words that stand for the same thing, or that the term takes from another. */
  never?: Record<string, string[]>;
}
const glossary: Record<string, Term> = JSON.parse(readFileSync(`${localesFolder}/glossary.json`, 'utf8'));
const translations = languages.filter((language) => language !== 'en');

/**
 * Pages are read with their names relative to the language's folder, and the name serves as the
 * key when a fault is reported.
 */
const helpPages = (language: string) =>
  readdirSync(`${root}webapp/help/${language}`, { recursive: true, encoding: 'utf8' })
    .filter((name) => name.endsWith('.md'))
    .map((name) => ({ name, text: readFileSync(`${root}webapp/help/${language}/${name}`, 'utf8') }));

/** The words that the monitor, a block and the window that shares a file were given. */
const givenNames = [
  'Velocity',
  'pello.monitor.Velocity',
  'blockeditor:torra_motion_set_quellor_motor_velocity',
  'Download Started',
];

test.each(languages)('in %s, the alphabetical list of examples begins with an easy one', (language) => {
  const texts = catalogue(language);
  // Lists of one or two examples are left out. Digits sort before letters, so a list with a name
  // like "1. Square" begins with it, and a list without numbers is reported.
  const hard = exampleLists
    .filter(({ examples }) => examples.length > 2)
    .map(({ list, examples }) => `${list}: ${examples.map(({ name }) => texts.get(name) ?? name).sort()[0]}`)
    .filter((first) => !/: \d\. /.test(first));
  expect(hard).toEqual([]);
});

test('no list of examples leaves out a number', () => {
  const numbers = exampleLists.map(({ list, examples }) => {
    const names = examples.map(({ name }) => english.get(name) ?? name);
    // The numbers are joined with commas, as arrays are when they become text. "1. A" and "3. B"
    // give `1,3`, which the pattern below refuses; it takes no numbers at all, `1`, `1,2` or
    // `1,2,3`. The same number twice is refused, too.
    return `${list}: ${names.flatMap((name) => /^\d(?=\. )/.exec(name) ?? []).sort()}`;
  });
  expect(numbers.filter((each) => !/: (1(,2(,3)?)?)?$/.test(each))).toEqual([]);
});

test.each(translations)('in %s, the easy examples have the same numbers as in English', (language) => {
  const texts = catalogue(language);
  // Gives undefined for a name without a number, so two such names agree. If the translation is
  // missing while the English name has a number, they differ.
  const numberOf = (name = '') => /^\d\. /.exec(name)?.[0];
  const differing = exampleLists.flatMap(({ examples }) =>
    examples.filter(({ name }) => numberOf(texts.get(name)) !== numberOf(english.get(name))),
  );
  expect(differing.map(({ name }) => name)).toEqual([]);
});

test.each(languages)('in %s, kinds of examples are called as the blocks are', (language) => {
  const texts = catalogue(language);
  const differing = kindsOfExamples.filter(([kind, blocks]) => texts.get(kind) !== texts.get(blocks));
  expect(differing).toEqual([]);
});

test.each(languages)('%s has one word for one thing: that of the glossary', (language) => {
  // Headings are taken out because they name the blocks and are the same in all languages, as the
  // last test demands. They would count as wrong words in a translation.
  const pages = helpPages(language).map(({ name, text }) => [name, text.replace(/^# .*$/gm, '')] as const);
  // Texts and help pages are searched alike, as pairs of key and text. What stands in double
  // braces is a name for the program and not a word that people read, so it is removed first.
  const said = [...catalogue(language), ...pages]
    .filter(([key]) => !givenNames.includes(key))
    .map(([key, text]) => ({ key, text: text.replace(/\{\{.+?\}\}/g, '') }));
  // Gathers two kinds of fault for each term: a text that uses a word from its `never` patterns,
  // and a glossary word that no text uses. The second keeps the glossary from going stale.
  const faults = Object.entries(glossary).flatMap(([term, { say, never }]) => {
    const word = say[language] ?? '';
    // A part of a word is enough, in capitals or not, so that endings and compounds of the term
    // count as well.
    const isUsed = said.some(({ text }) => text.toLowerCase().includes(word.toLowerCase()));
    const wrong = (never?.[language] ?? []).flatMap((pattern) =>
      said
        .filter(({ text }) => new RegExp(pattern, 'i').test(text))
        .map(({ key }) => `${key}: ${pattern}, say ${word}`),
    );
    return [...wrong, ...(word && isUsed ? [] : [`${term}: no text says "${word}"`])];
  });
  expect(faults).toEqual([]);
});

test.each(translations)('%s has every text, with the same placeholders as English', (language) => {
  const texts = catalogue(language);
  // A language needs only the texts of the lines that offer it. Files that belong to other lines
  // alone may be absent from its folder.
  const wanted = filesFor(Object.values(allLines).filter(({ languages }) => languages.includes(language)));
  // "com_control_wait_one": Chinese has no other word for one second.
  const forms = new Intl.PluralRules(language).resolvedOptions().pluralCategories;
  // Chinese has the single plural form `other`, so a key ending in `_one` is not asked for there.
  // A language whose rules include `one` has to have it.
  const isSaidSo = (key: string) => !key.endsWith('_one') || forms.includes('one');
  const missing = [...catalogue('en', wanted).keys()].filter((key) => !texts.get(key) && isSaidSo(key));
  // Compares just the texts that exist in both languages; those that are absent are already in
  // `missing`. An empty text counts as missing, too.
  const differing = [...english].filter(
    ([key, text]) => texts.has(key) && `${placeholders(texts.get(key) ?? '')}` !== `${placeholders(text)}`,
  );
  expect({ missing, differing: differing.map(([key]) => key) }).toEqual({ missing: [], differing: [] });
});

/** Handed to the robot's programs as they are. */
const givenSentences = ['mistake.value'];

test('what is a sentence in the other languages is one in English, too, and no bare key', () => {
  // A sentence does not begin with a small Latin letter and ends with a closing mark, after which
  // a bracket or quotation mark may follow. The `s` flag lets it run over several lines.
  const isSentence = (text = '') => /^[^a-z].*[.!?。؟:…]\W*$/s.test(text);
  const others = translations.map((language) => catalogue(language));
  // A text is reported when all translations make a sentence of it and English does not. One
  // translation that is no sentence either is enough to let it pass.
  const bare = [...english].filter(
    ([key, text]) =>
      !isSentence(text) &&
      !givenSentences.includes(key) &&
      others.every((texts) => isSentence(texts.get(key))),
  );
  expect(bare).toEqual([]);
});

test.each(translations)('%s has help for the same blocks as English', (language) => {
  // Collects the headings of all pages. They are sorted before the comparison, so it does not
  // matter which page describes a block, but a heading given twice in one language does.
  const blocksIn = (code: string) => helpPages(code).flatMap(({ text }) => text.match(/^# .+/gm) ?? []);
  expect(blocksIn(language).sort()).toEqual(blocksIn('en').sort());
});
