/** What one line of a program declares. That depends on nothing but the line, so it is worked out once for each. */
import type { TextLanguage } from '../../lines/types';
import {
  CALLED,
  type Chain,
  chainEndingAt,
  INDEXED,
  type LineState,
  type Token,
  tokenizeLine,
} from './tokens';

export interface Declaration {
  name: string;
  /** The way to its value, or to an object of its class. Empty where that cannot be told. */
  value: Chain;
  /** The constants that it was made with, such as "AiVision.ALL_TAGS". */
  settings: string[];
}

export interface LineFacts {
  endState: LineState;
  declaration?: Declaration;
  /** All that the line gives a name: variables, parameters, counters. */
  names: string[];
  functionName?: string;
  /** The function takes nothing, so an event or a thread can call it. */
  isHandler?: boolean;
  imports?: string[];
}

type Scanner = (tokens: Token[], words: string[]) => Omit<LineFacts, 'endState' | 'names'>;

/** The chain that is all of the tokens from one index to another. */
function wholeChain(tokens: Token[], from: number, to: number): Chain {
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

/** Where new names stand, in lines with a blank between all words and signs. */
const namings: Record<TextLanguage, RegExp[]> = {
  python: [
    /^((?:(?:\w+ |, |\* )+= )+)/g,
    /^(?!else |try |finally )(\w+) : /g,
    /^def \w+ \((.*)\)/g,
    /^class (\w+)/g,
    /\bfor (.+?) in /g,
    /\bas (\w+)/g,
    /^from .* import (.*)/g,
  ],
  cpp: [
    /^(?:class|struct|enum) (?:class )?(\w+)/g,
    new RegExp(String.raw`\b(?!(?:${notTypes.join('|')}) )\w+ (?:[&*] )*(\w+) (?=[=;,:)[({])`, 'g'),
    // The others of "int first = 1, second;", and not what they are given.
    new RegExp(
      String.raw`(?<=^(?!(?:${notTypes.join('|')}) )\w+ \w+ [^({]*, (?:[&*] )*)(\w+) (?=[=,;[])`,
      'g',
    ),
  ],
};

const namesIn = (code: readonly Token[], language: TextLanguage): string[] => {
  const text = code.map((token) => `${token.type === 'string' ? '""' : token.text} `).join('');
  return namings[language]
    .flatMap((naming) => [...text.matchAll(naming)])
    .flatMap(([, names]) => names?.match(/\b[A-Za-z_]\w*/g) ?? []);
};

/** Far more than a program has lines. Each key stroke leaves one behind. */
const mostKnown = 50_000;
const known: Record<TextLanguage, Map<string, LineFacts>> = { python: new Map(), cpp: new Map() };

function factsOf(line: string, state: LineState, language: TextLanguage): LineFacts {
  const key = `${state}\n${line}`;
  let facts = known[language].get(key);
  if (!facts) {
    const { tokens, endState } = tokenizeLine(line, state, language);
    const code = tokens.filter(({ type }) => type !== 'comment');
    facts = {
      endState,
      names: namesIn(code, language),
      ...scanners[language](
        code,
        code.map(({ text }) => text),
      ),
    };
    if (known[language].size >= mostKnown) known[language].clear();
    known[language].set(key, facts);
  }
  return facts;
}

/** Walks the text once. */
export function scanLines(lines: readonly string[], language: TextLanguage): LineFacts[] {
  let state = '';
  return lines.map((line) => {
    const facts = factsOf(line, state, language);
    state = facts.endState;
    return facts;
  });
}

/** The tokens of one line, counted from 1, as far as the column. */
export function getTokensAtLine(
  lineNumber: number,
  lines: readonly string[],
  language: TextLanguage,
  column = Infinity,
) {
  const startState = scanLines(lines.slice(0, lineNumber - 1), language).at(-1)?.endState ?? '';
  return {
    startState,
    ...tokenizeLine((lines[lineNumber - 1] ?? '').slice(0, column - 1), startState, language),
  };
}
