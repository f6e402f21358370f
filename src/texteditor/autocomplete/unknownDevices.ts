/** Devices that a program names and the robot does not have, such as one that was given another name. */
import { membersOf, topLevelNames } from '@pelmora/robot-api';
import { findRegion } from '../../FileSys/ProjectData/generatedRegion';
import { buildCodeContext } from './codeContext';
import type { IntellisenseDB } from './IntellisenseDB';
import { scanLines } from './lineFacts';
import { isMemberSign, type Token, tokenizeLine } from './tokens';

export interface UnknownDevice {
  name: string;
  /** Both from 1. */
  line: number;
  column: number;
}

/** In these lines a name may stand for something new. */
const naming = /^(def|lambda|for|import|global|nonlocal)$/;
/** Imports all that another file has, and macros are no code. */
const opaque = /^\s*from (\S+) import \*|^\s*#define (\w+)/;

/** A name in brackets or between commas is only used there. */
const isValue = (before?: Token, behind?: Token) =>
  /^[([,]$/.test(before?.text ?? '') && /^[)\],]$/.test(behind?.text ?? '');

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
  const region = findRegion(lines, language);
  const headerLines = header.split('\n');
  const { variables, functions, imports } = buildCodeContext([...headerLines, ...lines], db);
  const known = new Set([...variables, ...functions, ...imports, ...topLevelNames(api, language)]);
  const devices = api.classes.filter(({ deviceClass }) => deviceClass);
  const commands = new Set(devices.flatMap((each) => membersOf(api, each, language)).map(db.nameOf));
  const calls = lines.join('\n').matchAll(/\b([A-Za-z_]\w*)\.(\w+)/g);
  // Mostly there is none, and this is asked at every key.
  if (![...calls].some(([, name = '', command = '']) => commands.has(command) && !known.has(name))) return [];

  const places: UnknownDevice[] = [];
  const called = new Set<string>();
  const facts = scanLines(lines, language);
  for (const [index, text] of lines.entries()) {
    if (region && index >= region.start && index <= region.end) continue;
    const [, file, macro] = opaque.exec(text) ?? [];
    if (file && !headerLines.includes(text.trim())) return [];
    if (macro) known.add(macro);
    const { tokens } = tokenizeLine(text, facts[index - 1]?.endState ?? '', language);
    const isNaming = tokens.some((token) => naming.test(token.text));
    for (const [at, { text: name, type, offset }] of tokens.entries()) {
      const [before, behind, member] = [tokens[at - 1], tokens[at + 1], tokens[at + 2]];
      if (type !== 'identifier' || known.has(name) || isMemberSign(before)) continue;
      const isCall = behind?.text === '.' && commands.has(member?.text ?? '');
      if (isCall) called.add(name);
      else if (isNaming || !isValue(before, behind)) known.add(name);
      places.push({ name, line: index + 1, column: offset + 1 });
    }
  }
  return places.filter(({ name }) => called.has(name) && !known.has(name));
}
