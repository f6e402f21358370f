/** What a teacher would say to a mistake in a Python program, in the window's language. */
import { topLevelNames } from '@pelmora/robot-api';
import { textEditorPort } from '../controls/textEditor';
import { i18n } from '../i18n';
import type { TextKey } from '../textKeys';

interface Row {
  /** The error as Python says it, the page's or a controller's. Its named groups go into the text. */
  said: RegExp;
  /** How the faulty line looks, where Python says too little: a controller's calls most of them "invalid syntax". */
  line?: RegExp;
  /** The same for the line above and the faulty one. */
  lines?: RegExp;
  key: TextKey;
  /** For what blocks without any Python can come to. */
  ofBlocks?: TextKey;
}

const syntax = /^SyntaxError/;
const keywords =
  'False|None|True|and|as|assert|break|class|continue|def|del|elif|else|except|finally|for|from|global|if|import|in|is|lambda|nonlocal|not|or|pass|raise|return|try|while|with|yield';

/** What Python says about these is right, whatever else the line holds. */
const clear: Row[] = [
  { said: /: '(?<sign>.)' was never closed/, key: 'mistake.openBracket' },
  { said: /: (?:unmatched|closing parenthesis)/, key: 'mistake.brackets' },
  { said: /: unterminated triple/, key: 'mistake.openLongText' },
  { said: /: (?:unterminated|f-string: expecting)/, key: 'mistake.openText' },
  { said: /outside loop|not properly in loop/, line: /(?<word>break|continue)/, key: 'mistake.outsideLoop' },
  { said: /: '(?<word>\w+)' outside function/, key: 'mistake.outside' },
  { said: /^TabError|^IndentationError: un/, key: 'mistake.indent' },
  { said: /^IndentationError/, key: 'mistake.indentMore' },
  { said: syntax, line: /[“”„«»‘’‚]/, key: 'mistake.curlyQuotes' },
  { said: syntax, line: /^\s*for\b(?!.*\bin\b)/, key: 'mistake.repeat' },
  { said: /^NameError: name '[“”„«»‘’‚]/, key: 'mistake.curlyQuotes' },
];

/** The first that fits counts. */
const rows: Row[] = [
  { said: syntax, line: /(?<![\w.])(?!0[box]|\d+e\d)(?<word>\d+[a-z_]\w*)/i, key: 'mistake.digitFirst' },
  { said: syntax, line: RegExp(`^\\s*(?<word>${keywords})\\s*=(?!=)`), key: 'mistake.keyword' },
  // Within the parentheses of a call, "=" gives an input its value.
  {
    said: syntax,
    line: /^\s*(?:if|elif|while)\b.*(?<![=!<>:]|\b(?!if|elif|while)\w+\([^)]*)=(?!=)/,
    key: 'mistake.compare',
  },
  { said: /: (?:cannot|can't) assign/, key: 'mistake.assign' },
  { said: syntax, line: /^\s*(?<name>print)\b\s*[^\s(=.]/, key: 'mistake.parentheses' },
  { said: syntax, line: /^\s*def (?<name>\w+)\s*:/, key: 'mistake.parentheses' },
  {
    said: syntax,
    line: RegExp(`\\b(?<name>len|range) +(?!(?:${keywords})\\b)["\\w]`),
    key: 'mistake.parentheses',
  },
  { said: /: expected ':'/, key: 'mistake.colon' },
  { said: syntax, line: /^\s*(?:if|elif|else|while|for|def|class|try|except)\b[^:]*$/, key: 'mistake.colon' },
  {
    said: syntax,
    lines: /^(\s*)(?:if|elif|else|while|for|def|class|try|except)\b.*:\s*\n(?!\1\s)/,
    key: 'mistake.indentMore',
  },
  { said: syntax, line: /^\s*(?<word>else)\s*:/, key: 'mistake.noIf' },
  { said: /forgot a comma/, key: 'mistake.comma' },
  { said: syntax, line: RegExp(`\\((?!.*\\b(?:${keywords})\\b)\\w+(?: +\\w+)+\\)`), key: 'mistake.comma' },
  { said: syntax, key: 'mistake.syntax' },

  { said: /no module named '(?<name>\w+)|can't start new thread/i, key: 'mistake.noModule' },
  { said: /forget to import '(?<name>turtle|tkinter)/, key: 'mistake.noModule' },
  { said: /^NameError: name '(?<name>.+?)' .* Did you mean: '(?<guess>\w+)'/, key: 'mistake.guessName' },
  { said: /(?:attribute|import name) '(?<name>\w+)'.* Did you mean: '(?<guess>\w+)'/, key: 'mistake.guess' },
  { said: /forget to import '(?<name>\w+)/, key: 'mistake.import' },
  { said: /^UnboundLocalError|: local variable referenced/, key: 'mistake.global' },
  { said: /^NameError: name '(?<name>.+?)'/, key: 'mistake.unknownName' },
  { said: /^(?:Type|Attribute)Error: .*NoneType/, key: 'mistake.nothing' },
  { said: /(?:has no attribute|^ImportError: can\S+ import name) '?(?<name>\w+)/, key: 'mistake.noCommand' },

  { said: /^TypeError: .*(?:positional|keyword) argument/, key: 'mistake.inputs' },
  { said: /^TypeError: .*(?: is not|n't) callable/, key: 'mistake.notFunction' },
  { said: /^TypeError: .*(?: is not|n't) iterable/, line: /^\s*for\b/, key: 'mistake.repeat' },
  { said: /^TypeError: An? \w+ needs the name of a function/, key: 'mistake.functionName' },
  {
    said: /^TypeError: (?:can only concatenate tuple|.*'tuple'.* '(?:int|float)'|.*'(?:int|float)'.* 'tuple'|.*\btuple\b.* (?:as an integer|to (?:int|float)))/,
    key: 'mistake.decimalPoint',
  },
  { said: /^TypeError: can only concatenate str \(not "(?:int|float)/, key: 'mistake.join' },
  {
    said: /^TypeError: .*(?:\+=?:|__add__:) '(?:str'.*'(?:int|float)|(?:int|float)'.*'str)'/,
    key: 'mistake.join',
  },
  {
    said: /^TypeError: (?:'float' object cannot|can't convert float|.*non-int of type 'float')/,
    key: 'mistake.whole',
  },
  {
    said: /^TypeError: (?!can only|.*item assignment|.*'list').*\bstr\b(?! implicitly)/,
    key: 'mistake.number',
  },
  { said: /^TypeError: (?:Expected a number|.* is not a number)/, key: 'mistake.number' },

  { said: /Error: .*\bempty (?:list|sequence)|argument is empty/, key: 'mistake.empty' },
  { said: /^IndexError/, key: 'mistake.noItemFromZero', ofBlocks: 'mistake.noItem' },
  { said: /^KeyError: '?(?<name>.+?)'?$/, key: 'mistake.noKey' },
  { said: /^ValueError: (?:invalid (?:literal|syntax)|could not convert)/, key: 'mistake.notNumber' },
  {
    said: /^ValueError: (?:Use|Expected) (?<right>[A-Z].*?)(?: here, not|, but got) '?(?<wrong>.+?)'?\.$/,
    key: 'mistake.use',
  },
  { said: /^RuntimeError: input\(\) does not work/, key: 'mistake.noInput' },
  { said: /^InvalidPositionError/, key: 'Unreachable destination' },
  { said: /^InvalidPathError/, key: 'Invalid path' },
  { said: /^ControlStopError/, key: 'arm.controlStopAdvice' },
  { said: /^ZeroNeededError/, key: 'arm.zeroAdvice' },
  { said: /^ZeroDivisionError/, key: 'mistake.division', ofBlocks: 'mistake.division' },
  { said: /: maximum recursion depth/, key: 'mistake.endlessFunction', ofBlocks: 'mistake.endless' },
  {
    said: /^OverflowError|^ValueError: Exceeds the limit/,
    key: 'mistake.tooLarge',
    ofBlocks: 'mistake.tooLarge',
  },
  { said: /^MemoryError/, key: 'mistake.memory', ofBlocks: 'mistake.memory' },
];

/** What people know from other languages or from writing by hand, and what Python has in its place. */
const foreign: [wrong: RegExp, right: string | ((found: string) => string)][] = [
  // Two of them also divide. Several words behind them are a remark.
  [/(?<=^\s*)\/\/|\/\/(?=\s*\w+ +\w)|\/\*|\*\//, '#'],
  [/&&/, 'and'],
  [/\|\|/, 'or'],
  [/\belse *if\b/, 'elif'],
  [/={3}/, '=='],
  [/=</, '<='],
  [/=>/, '>='],
  [/<>|≠/, '!='],
  [/!(?!=)/, 'not'],
  [/\w+\+\+/, (found) => `${found.slice(0, -2)} += 1`],
  [/\w+--/, (found) => `${found.slice(0, -2)} -= 1`],
  [/×/, '*'],
  [/÷/, '/'],
  [/[–—−]/, '-'],
  [/≤/, '<='],
  [/≥/, '>='],
  [/،/, ','],
  // Chinese keyboards have a wide form of each sign, so far from the narrow one.
  [/[\uff01-\uff5e]/, (found) => String.fromCharCode(found.charCodeAt(0) - 0xfee0)],
  [/(?<=^\s*(?:if|elif|else|while|for|def)\b.*)(?:\{|\b(?:then|do)\b\s*:?)(?=\s*$)/, ':'],
  [
    /(?<=^\s*)(?:If|IF|Elif|Else|ELSE|While|WHILE|For|FOR|Def|DEF|Import|From|Return|Print)\b/,
    (found) => found.toLowerCase(),
  ],
  [/(?<=^\s*)function\b/, 'def'],
  [
    /(?<=^\s*)(?:var|let|const|int|float|double|[sS]tring|bool) +\w+(?= *=)/,
    (found) => found.replace(/.* /, ''),
  ],
  [/(?<![\w.])0+[1-9]\d*(?![\w.])/, (found) => String(Number(found))],
  [/\btrue\b/, 'True'],
  [/\bfalse\b/, 'False'],
  [/\b(?:null|nil|undefined)\b/, 'None'],
  [/^(?:Random|Math|Time)$/, (found) => found.toLowerCase()],
];

/** What robots' libraries have in place of modules that no robot has: the first of these commands that is there. */
const standIns: Record<string, string[]> = {
  turtle: ['draw_line', 'move'],
  threading: ['Thread', 'start_thread', 'lumora_thread'],
};

function standInFor(module: string): string | undefined {
  const api = textEditorPort.current?.getLibrary();
  if (!api) return undefined;
  const names = topLevelNames(api, 'python');
  for (const command of standIns[module.replace(/^_thread$/, 'threading')] ?? []) {
    if (names.includes(command)) return `${command}(…)`;
    const owner = api.classes.find(({ members }) => members.some(({ name }) => name.python === command));
    if (owner?.instance?.python) return `${owner.instance.python}.${command}(…)`;
  }
  return undefined;
}

type Values = Record<string, string | string[]>;

/** The values are parts of programs. Of a list, any will do. */
function say(key: TextKey, values: Values): string {
  const either = new Intl.ListFormat(i18n.language, { type: 'disjunction' });
  const quoted = Object.entries(values).map(([name, value]) => [
    name,
    either.format([value].flat().map((code) => i18n.t('mistake.code', { code }))),
  ]);
  const words = i18n.t(key, Object.fromEntries(quoted)).replace(/\s*\n\s*/g, ' ');
  // Among words that run from right to left, the signs of a command would change their places.
  return i18n.dir() === 'rtl' ? words.replace(/(?<=«)[^»]+/g, '\u2066$&\u2069') : words;
}

/** Something foreign in the faulty line, or in the name that Python does not know. */
function sayForeign(error: string, code: string): string | undefined {
  const name = /^(?:NameError: name|\w+Error: no module named) '(.+?)'/i.exec(error)?.[1];
  const text = syntax.test(error) ? code : (name ?? '');
  for (const [sign, inPython] of foreign) {
    const wrong = sign.exec(text)?.[0];
    if (wrong) {
      const right = typeof inPython === 'string' ? inPython : inPython(wrong);
      return say('mistake.use', { wrong, right });
    }
  }
  return undefined;
}

function sayRow(row: Row, error: string, code: string): string {
  const { right, ...values } = { ...row.said.exec(error)?.groups, ...row.line?.exec(code)?.groups };
  if (row.key === 'mistake.noModule') {
    const { name = 'threading' } = values;
    const command = standInFor(name);
    return command ? say('mistake.instead', { name, command }) : say(row.key, { name });
  }
  // "FORWARD or REVERSE"
  return say(row.key, { ...values, ...(right && { right: right.split(/, | or /) }) });
}

/** Without its texts and remarks, in which anything may stand. */
const codeOf = (line = '') => line.replace(/(["'])(?:\\.|(?!\1).)*\1/g, '""').replace(/#.*/, '');

/** What to say to an error in people's words. `source` has the program's lines as the error counts them. */
export function explain(error: string, source = '', line: number | null = 0): string {
  const upTo = source.split('\n').slice(0, Math.max(0, line ?? 0));
  const code = codeOf(upTo.pop());
  const lines = `${codeOf(upTo.findLast((each) => each.trim()))}\n${code}`;
  const fits = (row: Row) =>
    row.said.test(error) && (row.line?.test(code) ?? true) && (row.lines?.test(lines) ?? true);
  const certain = clear.find(fits);
  if (certain) return sayRow(certain, error, code);
  const row = rows.find(fits);
  return sayForeign(error, code) ?? (row ? sayRow(row, error, code) : i18n.t('mistake.other'));
}

/** The same for a program of blocks. Only what somebody has typed into them needs Python's own words, too. */
export function explainToBlocks(error: string, ...place: [source?: string, line?: number | null]): string {
  const plain = rows.find(({ said, ofBlocks }) => ofBlocks && said.test(error))?.ofBlocks;
  if (plain) return i18n.t(plain);
  const [kind] = /^(?:Type|Value)(?=Error)/.exec(error) ?? [];
  const words = kind ? i18n.t(kind === 'Type' ? 'mistake.type' : 'mistake.value') : explain(error, ...place);
  return `${words}\n${error}`;
}
