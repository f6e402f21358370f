/** What a teacher would say to a mistake in a Python program, in the window's language. */
import { topLevelNames } from '@pelmora/robot-api';
import { textEditorPort } from '../controls/textEditor';
import { i18n } from '../i18n';
import type { TextKey } from '../textKeys';
import type { Finding } from './Finding';
import { headers, locateMistake } from './locateMistake';

const keywords =
  'False|None|True|and|as|assert|async|await|break|class|continue|def|del|elif|else|except|finally|for|from|global|if|import|in|is|lambda|nonlocal|not|or|pass|raise|return|try|while|with|yield';
/** A name, a number or a text. */
const value = `(?!(?:${keywords}) )["\\w]\\S* `;

/**
 * The first that fits counts. What is not certain has no row: a wrong hint is worse than none.
 *
 * Each row looks at a text such as this one. First comes what Python says, the page's or a controller's; then the faulty statement; then
 * the lines above it, the nearest one first. Blanks stand around each sign, every text is "", and remarks are left out.
 *
 *     SyntaxError: invalid syntax
 *      if x = "" :
 *      x = input ( "" )
 *
 * Named groups go into the words.
 */
const rows: [sees: RegExp, key: TextKey, ofBlocks?: TextKey][] = [
  // What Python cannot read.
  [/^(?:SyntaxError.*\n.*|NameError: name ')[“”„«»‘’‚´]/, 'mistake.curlyQuotes'],
  [RegExp(`^SyntaxError.*\\n *(?!return )(?<word>${keywords}) = `), 'mistake.keyword'],
  [/^SyntaxError.*\n *for (?!.* in )/, 'mistake.repeat'],
  // The table below knows what is wrong in them.
  [/^(?:SyntaxError.*\n|NameError: name '|\w+Error: no module named ')(?<wrong>[^'\n]+)/i, 'mistake.use'],
  [/: '(?<sign>[([{])' was never closed/, 'mistake.openBracket'],
  [/: (?:'.' was|unmatched|closing parenthesis|(?:f-string: )?(?:expecting|single) '}')/, 'mistake.brackets'],
  [/: unterminated triple/, 'mistake.openLongText'],
  [/: unterminated/, 'mistake.openText'],
  [/(?:outside|not properly in) loop.*\n.* (?<word>break|continue) /, 'mistake.outsideLoop'],
  [/: '(?<word>\w+)' outside function/, 'mistake.outside'],
  [/^TabError|^IndentationError: un/, 'mistake.indent'],
  [/^IndentationError: nothing/, 'mistake.nothingInside'],
  [/^IndentationError/, 'mistake.indentMore'],
  [/^SyntaxError.*\n.* (?!0[box]|\d+(?:e\d*|j) )(?<word>\d+[a-z]\w*) /i, 'mistake.digitFirst'],
  // Within the parentheses of a call, "=" gives an input its value.
  [/^SyntaxError.*\n *(?:if|elif|while) (?:\( )*(?:[^({:\n]|\( [^()\n]*\))* = /, 'mistake.compare'],
  [/: (?:cannot|can't|invalid) assign.*\n(?!.*{.* = ).* = /, 'mistake.assign'],
  [/^SyntaxError.*\n *def (?<name>\w+) (?:: )?\n/, 'mistake.parentheses'],
  [RegExp(`^SyntaxError.*\\n.* (?<name>print|len|range|str|wait) ${value}`), 'mistake.parentheses'],
  [/: expected ':'.*\n(?!.* : \n)/, 'mistake.colon'],
  [RegExp(`^SyntaxError.*\\n *(?:${headers}) [^:\\n]*\\n`), 'mistake.colon'],
  // Two texts may stand side by side, and one between them had quotation marks in it.
  [
    RegExp(`^SyntaxError.*\\n(?!.* "" (?:\\w+ )?"" )[^.([{\\n]*[.([{] (?:.* )?${value}${value}`),
    'mistake.comma',
  ],
  [/^SyntaxError.*\n *(?<word>else) : \n/, 'mistake.noIf'],
  [/^SyntaxError.*\n *(?:for \w+ in (?:range|\d\S*) (?!.* : \S)|(?:repeat|loop|forever) )/, 'mistake.repeat'],
  [/^SyntaxError/, 'mistake.syntax'],

  // What it does not find.
  [/no module named '(?<name>\w+)|can't start new thread/i, 'mistake.noModule'],
  [/forget to import '(?<name>turtle|tkinter)/, 'mistake.noModule'],
  [/forget to import '(?<name>math|random|time)/, 'mistake.import'],
  // "distance.get_distance" needs no "Distance", which only makes such things. "color.RED" does need "Color".
  [
    /^NameError: name '(?<name>.+?)'.* mean: '([A-Z]\w*)'.*\n.* \k<name> \. [a-z](?![\s\S]* \2 = )/,
    'mistake.noCommand',
  ],
  // Python also takes "count" for "round". What the program itself has, or "prnt(", is more likely.
  [
    /^NameError: name '(?<name>.+?)'.* mean: '(?<guess>(?:self\.)?([^'.]+))'[\s\S]* \3 /i,
    'mistake.guessName',
  ],
  [/^NameError: name '(?<name>.+?)'.*'(?<guess>print|range|input)'.*\n.* \k<name> \( /, 'mistake.guessName'],
  // "time = 5" takes the module away.
  [/^AttributeError: '(?:int|float|str)'.*'(\w+)'\n.* (?<word>math|random|time) \. \1 /, 'mistake.keyword'],
  [/(?:attribute|import name) '(?<name>\w+)'.* Did you mean: '(?<guess>\w+)'/, 'mistake.guess'],
  [/^UnboundLocalError|: local variable referenced/, 'mistake.global'],
  [/^NameError: name '(?<name>.+?)'/, 'mistake.unknownName'],
  [/^(?:Type|Attribute)Error: .*NoneType/, 'mistake.nothing'],
  // To what is there, such as "append", a controller's Python can give no value.
  [
    /(?:no attribute|^ImportError: can\S+ import name) '?(?<name>\w+)\b.*\n(?!.* \. \k<name> = )/,
    'mistake.noCommand',
  ],

  // What does not go together.
  [
    /^TypeError: .*\b(?<name>\w+)\(\) takes .*\n.* \. \k<name> \([\s\S]*\n +def \k<name> \( (?!self |this |.*\n +@ )/,
    'mistake.self',
  ],
  [/^TypeError: .*\b(?<name>__init__)\(\) takes [\s\S]*\n +def __init__ \( (?!self |this )/, 'mistake.self'],
  [/^TypeError: '(?<right>__init__)' is spelt '(?<wrong>\w+)'/, 'mistake.use'],
  // Behind a class, the object itself is missing.
  [/^TypeError: .*(?:positional arg|no arg|\d given|, got \d).*\n(?!.* [A-Z]\w* \. )/, 'mistake.inputs'],
  [/^TypeError: An? \w+ needs the name of a function/, 'mistake.functionName'],
  // "if eye.hue < 90:"
  [/^TypeError: .*method'.*\n[^.\n]* \. (?<name>\w+) [^.(\n][^.\n]*\n/, 'mistake.parentheses'],
  [/^TypeError: .*(?: is not|n't) callable/, 'mistake.notFunction'],
  [/^TypeError: .*(?: is not|n't) iterable.*\n *for \w+ in /, 'mistake.repeat'],
  // "x = 2,5"
  [/^TypeError: .*(?:tuple|'float').*\n.* (\w+) [\s\S]*\n *\1 = (?:- )?\d+ , \d+ \n/, 'mistake.decimalPoint'],
  [/^TypeError: can only concatenate str \(not "(?:int|float)/, 'mistake.join'],
  [/^TypeError: .*(?:\+=?:|__add__:) '(?:str'.*'(?:int|float)|(?:int|float)'.*'str)'/, 'mistake.join'],
  [/^TypeError: (?:'float' object cannot|can't convert float|.* integers.*, not '?float)/, 'mistake.whole'],
  [/^TypeError: .*(?:non-int of type|__mul__.*) 'float'.*\n.* (?:""|]) \* /, 'mistake.whole'],
  [/^TypeError: .*(?:(?:must be|None or|expected|requires|or a) str|to str i|join expects)/, 'mistake.text'],
  [/^TypeError: \w+ indices.*\n.* (\w+) \[ (?<word>\w+) \][\s\S]* for \2 in \1 : /, 'mistake.item'],
  // Also a "+" too many, as in "print("a", + "b")".
  [/^TypeError: (?!.*a number).*(?:'(?!str'|int'|float')\w+'|unary \+|__pos__)/, 'mistake.other'],
  [/^TypeError: (?=.*\bstr\b|.*a number).*(?:supported|operand|number|\bint|convert)/, 'mistake.number'],

  // What a command does not take.
  [/Error: .*\bempty (?:list|sequence)|argument is empty/, 'mistake.empty'],
  [/^IndexError: (?:list|string|pop)/, 'mistake.noItemFromZero', 'mistake.noItem'],
  // Others, too, look for a name: on a controller even "del x".
  [/^KeyError: '?(?<name>[^'].*?)'?\n(?!.* (?:del|format|remove) )/, 'mistake.noKey'],
  [/^ValueError: (?:invalid (?:literal|syntax)|could not convert)/, 'mistake.notNumber'],
  // Here a text such as "FORWARD" is none of the words.
  [/^ValueError: Expected (?<right>[A-Z].*?), but got (?<wrong>.+)\.\n/, 'mistake.use'],
  [/^ValueError: Use (?<right>[A-Z].*?) here, not '?(?<wrong>.+?)'?\.\n/, 'mistake.use'],
  [/^RuntimeError: input\(\) does not work/, 'mistake.noInput'],
  [/^InvalidPositionError/, 'Unreachable destination'],
  [/^InvalidPathError/, 'Invalid path'],
  [/^ControlStopError/, 'arm.controlStopAdvice'],
  [/^ZeroNeededError/, 'arm.zeroAdvice'],
  [/^ZeroDivisionError/, 'mistake.division', 'mistake.division'],
  [/: maximum recursion depth/, 'mistake.endlessFunction', 'mistake.endless'],
  [/^OverflowError|^ValueError: Exceeds the limit/, 'mistake.tooLarge', 'mistake.tooLarge'],
  [/^MemoryError/, 'mistake.memory', 'mistake.memory'],
  [/^/, 'mistake.other'],
];

/** What people know from other languages or from writing by hand, and what Python has in its place. No right line has any of it. */
const foreign: [wrong: RegExp, right: string | ((found: string) => string)][] = [
  // Two of them also divide. Several words behind them are a remark.
  [RegExp(`^ (/ /)|/ / (?=[a-zA-Z]\\S* ${value})|/ \\*|\\* /`), '#'],
  [/&&/, 'and'],
  [/\|\|/, 'or'],
  [/^ (else if|elseif|else(?= (?!if |for |while ).* [=!<>]=? .* : (?:[a-z]\w+ .*)?$)) /, 'elif'],
  [/^ (?:if|elif|while) .*(= !|! =)/, '!='],
  [/[=!<>]= =/, (found) => found.slice(0, 2)],
  // "speed = <50>" is no comparison.
  [/^(?! \w+ = <).*(= <|< =)/, '<='],
  [/= >|> =/, '>='],
  [/< >/, '!='],
  // Behind another word it ends a sentence that lacks its quotation marks.
  [/ (?:if|elif|while|and|or|not|return|=|\() (!) [a-z_(]/i, 'not'],
  [/^(?:(?! = ).)* (\w+ (?:\+\+|--)) $/, (found) => found.replace(/(.).$/, '$1= 1')],
  // Chinese keyboards have a wide form of each sign.
  [/[\uff01-\uff5e]/, (found) => found.normalize('NFKC')],
  [/×/, '*'],
  [/÷/, '/'],
  [/[–—−]/, '-'],
  [/≤/, '<='],
  [/≥/, '>='],
  [/≠/, '!='],
  [/،/, ','],
  [/^ (?:if|elif|else|while|for) .*((?:then|do)(?: :)?) $/, ':'],
  [RegExp(`^ (?:if|elif|while|for|def)\\b[^:{]* (?:\\) |True |${value})({)(?!.* : $)`), ':'],
  [/^ (if|elif|else|while|for|def|import|from|return|print) /i, (found) => found.toLowerCase()],
  [/^ (function) \w/, 'def'],
  [/^ (for each|foreach) \w+ in /, 'for'],
  [
    /^ (?:def .*[(,] )?((?:var|let|const|int|float|double|string|str|bool|boolean) \w+) [=,)] /i,
    (found) => found.split(' ')[1]!,
  ],
  [/[^:] (0+[1-9]\d*) /, (found) => String(Number(found))],
  [/^ (true) $/i, 'True'],
  [/^ (false) $/i, 'False'],
  [/^ (null|nil|undefined) $/i, 'None'],
  [/^ (Random|Math|Time) $/, (found) => found.toLowerCase()],
  [/^ ([a-z]+\.\w+) $/, (found) => found.replace(/\..*/, '')],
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

/** The values are parts of programs. Of a list, any will do. */
function say(key: TextKey, values: Record<string, string | string[]>): string {
  const either = new Intl.ListFormat(i18n.language, { type: 'disjunction' });
  const quote = (value: string | string[]) =>
    either.format([value].flat().map((code) => i18n.t('mistake.code', { code })));
  const quoted = Object.entries(values).map(([name, value]) => [name, quote(value)]);
  const words = i18n.t(key, Object.fromEntries(quoted)).replace(/\s*\n\s*/g, ' ');
  // Among words that run from right to left, the signs of a command would change their places.
  return i18n.dir() === 'rtl' ? words.replace(/«([^»]+)/g, '«\u2066$1\u2069') : words;
}

/** Something foreign in a statement, or in the name that Python does not know. */
function sayForeign(code: string): string | undefined {
  for (const [sign, inPython] of foreign) {
    const [all = '', part = all] = sign.exec(` ${code.trim()} `) ?? [];
    const wrong = part.trim();
    const right = typeof inPython === 'string' ? inPython : inPython(wrong);
    // Blanks stand around each sign here. They are told only where they are the mistake, as in "> =".
    const together = wrong.replace(/(\W) | (?=\W)/g, '$1');
    if (wrong && wrong !== right)
      return say('mistake.use', { wrong: together === right ? wrong : together, right });
  }
  return undefined;
}

function sayRow(key: TextKey, { right, ...values }: Record<string, string> = {}): string | undefined {
  if (key === 'mistake.use' && !right) return sayForeign(values.wrong ?? '');
  if (key === 'mistake.noModule') {
    const { name = 'threading' } = values;
    const command = standInFor(name);
    return command ? say('mistake.instead', { name, command }) : say(key, { name });
  }
  // "FORWARD or REVERSE"
  return say(key, { ...values, ...(right && { right: right.split(/, | or /) }) });
}

interface Explanation {
  line: number;
  key?: TextKey;
  words: string;
}

/** What to say to an error in people's words, and of which line. `source` has the program's lines as the error counts them. */
export function explain(error: string, source = '', told: number | null = 0): Explanation {
  const { line, seen } = locateMistake(error, source, told ?? 0);
  for (const [sees, key] of rows) {
    const found = sees.exec(seen);
    const words = found && sayRow(key, found.groups);
    if (words) return { line, key, words };
  }
  return { line, words: '' };
}

/** For the console: Python's own words above these may name another line. */
export const atLine = ({ line, words }: Explanation): string =>
  line > 0 ? i18n.t('mistake.atLine', { line, words }) : words;

/** How checkers begin what they say of a program that Python cannot read. They also find other things. */
const unreadable =
  /^(?:f-string: |(?:got )?unexpected (?:indent|token|eof)|expect(?:ed|ing) (?!\d)|invalid .*(?:syntax|target|literal)|(?:simple|compound) statements|unindent|unterminated|missing closing)/i;

/** A checker's words in those of Python, which the table knows. Nothing where it finds something else. */
function inPython(said: string): string | undefined {
  const [, name] = /^(?:undefined )?name [`'](\S+)[`'](?:$| is(?:n't| not) defined)/i.exec(said) ?? [];
  if (name) return `NameError: name '${name}' isn't defined`;
  if (!unreadable.test(said)) return undefined;
  return `${/indent/i.test(said) ? 'IndentationError' : 'SyntaxError'}: ${said.toLowerCase()}`;
}

/** Mistakes that a line shows by itself, whatever stands above it. */
const shownByLine = /\.(?:assign|colon|comma|compare|curlyQuotes|digitFirst|keyword|parentheses|repeat|use)$/;

/**
 * Puts plain words before a checker's. What it finds behind the first place that Python cannot read may only follow from that, so there
 * only certain mistakes are told, one for each line.
 */
export function explainFindings(findings: readonly Finding[], source: string): Finding[] {
  const told: Finding[] = [];
  let isReadable = true;
  for (const finding of [...findings].sort((a, b) => a.line - b.line)) {
    const error = inPython(finding.message);
    const { line, key, words }: Explanation = error
      ? explain(error, source, finding.line)
      : { line: finding.line, words: i18n.t('mistake.perhaps') };
    const column = line === finding.line ? finding.column : 0;
    if (isReadable || (key && shownByLine.test(key) && told.every((each) => each.line !== line)))
      told.push({ ...finding, line, column, message: `${words}\n${finding.message}` });
    isReadable &&= !unreadable.test(finding.message);
  }
  return told;
}

/** The same for a program of blocks. Only what somebody has typed into them needs Python's own words, too. */
export function explainToBlocks(error: string, ...place: [source?: string, line?: number | null]): string {
  const plain = rows.find(([sees, , ofBlocks]) => ofBlocks && sees.test(error))?.[2];
  if (plain) return i18n.t(plain);
  const kind = /^TypeError/.test(error) ? 'mistake.type' : /^ValueError/.test(error) && 'mistake.value';
  return `${kind ? i18n.t(kind) : explain(error, ...place).words}\n${error}`;
}
