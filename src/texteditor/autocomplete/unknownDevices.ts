/** Devices that a program names and the robot does not have, such as one that was given another name. */
import { membersOf, topLevelNames } from '@pelmora/robot-api';
import { isClosing, isOpening, letter, readLines, statementsIn, type Token } from '@pelmora/statements';
import { findRegion } from '../../FileSys/ProjectData/generatedRegion';
import type { TextLanguage } from '../../lines/types';
import { isMemberSign } from './chains';
import { buildCodeContext } from './codeContext';
import type { IntellisenseDB } from './IntellisenseDB';

export interface UnknownDevice {
  name: string;
  /** Both from 1. */
  line: number;
  column: number;
}

const anyWord = new RegExp(`${letter}+`, 'g');

/** A name in brackets or between commas is only used there. */
const isValue = (before?: Token, behind?: Token) =>
  /^[([,]$/.test(before?.text ?? '') && /^[)\],]$/.test(behind?.text ?? '');

const isInBrackets = (tokens: readonly Token[], end: number) =>
  tokens
    .slice(0, end)
    .reduce((depth, { text }) => depth + Number(isOpening(text)) - Number(isClosing(text)), 0) > 0;

/**
 * What may have a meaning though it is no code: macros, and all in a text that somebody has not closed yet. Nothing where nobody can
 * say what is code.
 */
function namesBesideCode(lines: readonly string[], language: TextLanguage): string[] | undefined {
  const rows = readLines(lines, language);
  const tokens = rows
    .filter((row) => row.tokens.length > row.code.length)
    .flatMap((row) => row.tokens.filter(({ type }) => type === 'remark' || type === 'open'));
  // A remark that another one begins in was not closed.
  if (rows.at(-1)?.endState || tokens.some(({ text, isRest }) => isRest && text.includes('/*')))
    return undefined;
  return tokens.flatMap(({ text, type }) =>
    type === 'open' ? (text.match(anyWord) ?? []) : (/^#\s*define\s+(\w+)/.exec(text)?.slice(1) ?? []),
  );
}

/**
 * Each place that calls a name by a command of a device, though nothing gives that name a meaning. A name that may get one in a way
 * that is not understood here is left alone.
 */
export function unknownDevices(
  lines: readonly string[],
  header: string,
  db: IntellisenseDB,
): UnknownDevice[] {
  const { api, language } = db;
  const headerLines = header.split('\n');
  const program = [...headerLines, ...lines];
  const { variables, functions, imports, asked } = buildCodeContext(program, db);
  const known = new Set([...variables, ...functions, ...imports, ...topLevelNames(api, language)]);
  // Mostly there is none, and this is asked at every key.
  const strange = asked.filter(([name]) => !known.has(name));
  if (strange.length === 0) return [];
  const devices = api.classes.filter(({ deviceClass }) => deviceClass);
  const commands = new Set(devices.flatMap((each) => membersOf(api, each, language)).map(db.nameOf));
  const doubtful = new Set(strange.flatMap(([name, member]) => (commands.has(member) ? name : [])));
  if (doubtful.size === 0) return [];

  const besideCode = namesBesideCode(program, language);
  if (!besideCode) return [];
  for (const name of besideCode) doubtful.delete(name);
  const above = headerLines.length;
  const region = findRegion(lines, language);
  const places: UnknownDevice[] = [];
  const called = new Set<string>();
  for (const { first, tokens } of statementsIn(program, language)) {
    if (first < above || (region && first >= region.start + above && first <= region.end + above)) continue;
    // It may bring any name.
    const isOpaque = tokens[0]?.text === 'from' && tokens.at(-1)?.text === '*';
    if (isOpaque && !headerLines.includes(program[first]!.trim())) return [];
    for (let at = 0; at < tokens.length; at++) {
      const { text: name, type, offset, line } = tokens[at]!;
      if (!doubtful.has(name) || type !== 'identifier') continue;
      const [before, behind, member] = [tokens[at - 1], tokens[at + 1], tokens[at + 2]];
      if (isMemberSign(before)) continue;
      const isCall = behind?.text === '.' && commands.has(member?.text ?? '');
      if (isCall) called.add(name);
      // Outside of brackets it may be one of those that a line above goes on to name.
      else if (!isValue(before, behind) || !isInBrackets(tokens, at)) doubtful.delete(name);
      places.push({ name, line: first - above + line + 1, column: offset + 1 });
    }
  }
  return places.filter(({ name }) => called.has(name) && doubtful.has(name));
}
