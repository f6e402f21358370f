/** What the statements of a program declare. */

import { letter, type Statement, type Token } from '@pelmora/statements';
import type { TextLanguage } from '../../lines/types';
import { CALLED, type Chain, chainEndingAt, INDEXED, isMemberSign } from './chains';
import type { CodeContext } from './codeContext';

export interface Declaration {
  name: string;
  /** The way to its value, or to an object of its class. Empty where that cannot be told. */
  value: Chain;
  /** The constants that it was made with, such as "AiVision.ALL_TAGS". */
  settings: string[];
}

export interface Facts {
  declaration?: Declaration;
  /** All that it gives a name: variables, parameters, counters. */
  names: string[];
  functionName?: string;
  /** The function takes nothing, so an event or a thread can call it. */
  isHandler?: boolean;
  imports?: string[];
  asked: CodeContext['asked'];
}

type Scanner = (tokens: readonly Token[], words: string[]) => Omit<Facts, 'names' | 'asked'>;

/** The chain that is all of the tokens from one index to another. */
function wholeChain(tokens: readonly Token[], from: number, to: number): Chain {
  const { chain, start } = chainEndingAt(tokens, to);
  return start === from ? chain : [];
}

const declaring = (name: string, value: Chain, words: string[]) => ({
  declaration: { name, value, settings: words.join('').match(/\w+(?:\.|::)ALL_\w+/g) ?? [] },
});

const scanPython: Scanner = (tokens, words) => {
  const [first = '', second = '', third] = words;
  const last = tokens.length - 1;
  if (first === 'def') return { functionName: second, isHandler: words[3] === ')' };
  if (first === 'import') return { imports: words.slice(1) };
  if (first === 'for' && third === 'in')
    return declaring(second, [...wholeChain(tokens, 3, last - 1), INDEXED], []);
  return second === '=' && tokens[0]?.type === 'identifier'
    ? declaring(first, wholeChain(tokens, 2, last), words)
    : {};
};

const notTypes = ['return', 'else', 'using', 'case', 'goto', 'delete', 'enum', 'class', 'struct'];

const scanCpp: Scanner = (tokens, words) => {
  const from = words.findIndex((word) => word !== 'const' && word !== 'static');
  let typeEnd = from;
  while (words[typeEnd + 1] === '::') typeEnd += 2;
  const at = ['&', '*'].includes(words[typeEnd + 1] ?? '') ? typeEnd + 2 : typeEnd + 1;
  const type = wholeChain(tokens, from, typeEnd);
  const name = tokens[at];
  if (name?.type !== 'identifier' || type.length === 0 || notTypes.includes(words[from] ?? '')) return {};
  if (words[at + 1] === '(' && !words.includes(';'))
    return {
      functionName: name.text,
      isHandler: /^(void|int) (\)|void \))/.test([type[0], ...words.slice(at + 2)].join(' ')),
    };
  const value =
    type[0] === 'auto' ? wholeChain(tokens, at + 2, words.lastIndexOf(';') - 1) : [...type, CALLED];
  return declaring(name.text, value, words);
};

const scanners: Record<TextLanguage, Scanner> = { python: scanPython, cpp: scanCpp };

/** One of the names that get their values together, perhaps in brackets. */
const target = String.raw`(?:[*([] )*\w+ (?:[)\]] )*`;
const noType = `(?!(?:${notTypes.join('|')}) )`;

/** Where new names stand, in statements with a blank behind each word and sign. */
const namings: Record<TextLanguage, string[]> = {
  python: [
    `^((?:${target}(?:, ${target})*(?:, )?= )+)`,
    String.raw`^(?!else |try |finally )(\w+) : `,
    String.raw`(\w+) := `,
    // Somebody may be about to close the bracket.
    String.raw`^(?:async )?def \w+ \((.*)`,
    String.raw`^class (\w+)`,
    'for (.+?) in ',
    'lambda (.+?) : ',
    String.raw`as (\w+)`,
    '^(?:global|nonlocal|case|from .* import) (.*)',
  ],
  cpp: [
    String.raw`^(?:class|struct|enum) (?:class )?(\w+)`,
    String.raw`${noType}\w+ (?:[&*]+ )*(\w+) (?=[=;,:)[({])`,
    String.raw`auto (?:[&*]+ )*\[ (.+?) \]`,
  ],
};

const withLetters = (pattern: string) => new RegExp(pattern.replaceAll(String.raw`\w`, letter), 'g');
/** Each begins where a word does: what fits none is left out up to the next word. */
const atWords = (patterns: string[]) => withLetters([...patterns, String.raw`\S+\s*`].join('|'));
const patterns = { python: atWords(namings.python), cpp: atWords(namings.cpp) };
const aName = new RegExp(`^(?!\\d)${letter}+$`);

/** Of "int first = 1, second;" what no bracket encloses, and the others in it, but not what they are given. */
const plainList = withLetters(String.raw`^${noType}\w+ \w+ [^({]*`);
const others = withLetters(String.raw`, (?:[&*]+ )*(\w+) (?=[=,;[])`);

/** Far more than a declaration has. What is longer is a list of values. */
const mostTokens = 200;

const namesIn = (code: readonly Token[], language: TextLanguage): string[] => {
  const text = code
    .slice(0, mostTokens)
    .map((token) => `${token.type === 'string' ? '""' : token.text} `)
    .join('');
  const [list = ''] = (language === 'cpp' && text.match(plainList)) || [];
  return [...text.matchAll(patterns[language]), ...list.matchAll(others)]
    .flatMap(([, ...names]) => names.find(Boolean)?.split(' ') ?? [])
    .filter((word) => aName.test(word));
};

const askedIn = (tokens: readonly Token[]): Facts['asked'] =>
  tokens.flatMap(({ text, type }, at) =>
    type === 'identifier' && tokens[at + 1]?.text === '.' && !isMemberSign(tokens[at - 1])
      ? [[text, tokens[at + 2]?.text ?? '']]
      : [],
  );

function read(tokens: readonly Token[], language: TextLanguage): Facts {
  const words = tokens.map(({ text }) => text);
  return { names: namesIn(tokens, language), asked: askedIn(tokens), ...scanners[language](tokens, words) };
}

/** They are kept with the tokens: maps that let go of their keys by themselves cost more than all the reading. */
const facts = Symbol('facts');
type Known = Statement['tokens'] & { [facts]?: Facts };

/** What a statement declares. */
export const factsOf = (tokens: Known, language: TextLanguage): Facts =>
  (tokens[facts] ??= read(tokens, language));
