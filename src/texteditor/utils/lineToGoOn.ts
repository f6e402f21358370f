import { type Statement, statementsIn } from '@pelmora/statements';
import type { TextLanguage } from '../../lines/types';

/**
 * A new project says where people begin. In one that was made from blocks, the first script does. Without either, C++ begins in its
 * main function.
 */
const invitation = /Begin project code|^\w+ when_?started1\(|^int main\(/i;

/** The line below what is written, or its last one where no line is free, from the given index on. Answers a line counted from 1. */
export function lineToGoOn(lines: readonly string[], own: number, language: TextLanguage): number {
  const start = lines.findIndex((line, index) => index >= own && invitation.test(line));
  // A function that invites, or holds the invitation, ends before the next statement at the margin.
  const isInFunction = /^[\s\w]/.test(lines[start] ?? '');
  const isNext = ({ first, tokens: [sign] }: Statement) =>
    first > start && sign?.line === 0 && sign.offset === 0 && sign.text !== '{';
  const next = isInFunction ? (statementsIn(lines, language).find(isNext)?.first ?? -1) : -1;
  const until =
    next < 0 ? lines.length : lines.findLastIndex((line, index) => index < next && line !== '') + 1;
  const written = lines.findLastIndex((line, index) => index < until && !/^\s*(pass)?$/.test(line));
  return Math.max(1, Math.min(written + 2, until));
}
