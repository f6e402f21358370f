/** What was last found wrong with the program. It is kept here because no editor may be loaded when it is reported. */
import { isNews } from '../controls/told';
import type { Finding } from '../ErrorProcessor/Finding';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { createStore } from '../store';
import { getNextKey } from './utils/getNextKey';

export interface Problem extends Finding {
  key: string;
  /** Where its line is in the text as it is now; 0 while that or what it names is not as it was found, and so may have been mended. */
  place: number;
  /** The same, whatever the line says now. 0 once it is gone. */
  lastPlace: number;
}

export type ProblemCount = Record<Finding['type'], number>;

export const problemsStore = createStore({ problems: [] as Problem[] });

/** What a run or a build has found, and names that stand for nothing, which are looked for all the time. */
let found: Problem[] = [];
let unknown: readonly (Finding & { name: string })[] = [];

/** Of an unknown name a compiler speaks in other words, which add nothing. */
const isSaidPlainly = ({ place, message }: Problem) =>
  /declared|defined/i.test(message) &&
  unknown.some(({ name, line }) => line === place && message.includes(name));

function publish(): void {
  const plain = unknown.map((each) => {
    const { line, column } = each;
    return { ...each, key: `${line}:${column}`, place: line, lastPlace: line };
  });
  const problems = [...found.filter((each) => !isSaidPlainly(each)), ...plain];
  if (problems.length + problemsStore.get().problems.length > 0) problemsStore.set({ problems });
}

export function setUnknownNames(names: typeof unknown): void {
  unknown = names;
  publish();
}

/** Whether somebody has changed its line, and may have mended it. Only the next run tells. */
export const isWorkedOn = ({ line, place }: Problem): boolean => line >= 1 && place < 1;

export function countProblems(problems: readonly Problem[]): ProblemCount {
  const count = (kind: Finding['type']) =>
    problems.filter((each) => each.type === kind && !isWorkedOn(each)).length;
  return { error: count('error'), warning: count('warning') };
}

/** The text that the problems' lines are of, and the one that their places are of, line by line. */
let source: string[] = [];
let latest: string[] = [];

/**
 * Where a line of one text is in the next: as far from the start or from the end, when all there is the same. Between two changes it
 * has as many of its equals before it. 0 when it was changed itself.
 */
function lineNow(line: number, old: string[], now: string[]): number {
  if (line < 1) return line;
  const added = now.length - old.length;
  let start = 0;
  while (start < line && old[start] === now[start]) start++;
  if (start === line) return line;
  let end = old.length;
  while (end >= line && old[end - 1] === now[end - 1 + added]) end--;
  if (end < line) return line + added;
  const places = (lines: string[], last: number) =>
    lines.slice(start, last).flatMap((each, at) => (each === old[line - 1] ? start + at + 1 : []));
  return places(now, end + added)[places(old, end).indexOf(line)] ?? 0;
}

/**
 * Every run and build begins with an empty report. What it finds is about the text of that moment. The list opens when there is a
 * new mistake.
 */
export function updateProblems(findings: readonly Finding[], text = ''): void {
  const now = text.split('\n');
  found = findings.map((finding) => {
    const line = lineNow(finding.line, source, now);
    return { ...finding, key: String(getNextKey()), line, place: line, lastPlace: line };
  });
  source = now;
  latest = now;
  publish();
  const mistakes = found
    .filter(({ type }) => type === 'error')
    .map(({ message, line }) => `${message}\n${now[line - 1]}`);
  if (mistakes.length > 0 && isNews('problems', mistakes)) GlobalEventSystem.fireEvent('ErrorPanel.Expand');
}

/** Whether a program gives a name its meaning. The editor knows, which comes after this module. */
type Declares = (lines: string[], name: string) => boolean;

/** Whether the name that a problem is about has got its declaration since, such as when a missing device was added. */
function isDeclaredNow(message: string, now: string[], declares: Declares): boolean {
  const name = /['‘`]([\w\x80-\uffff]+)['’`]/.exec(message)?.[1];
  return !!name && declares(now, name) && !declares(source, name);
}

/** Whether the function, the loop or the "if" in this line has a command below it. */
function isFilled(lines: string[], line: number): boolean {
  const [head = '', ...below] = lines.slice(line - 1);
  const next = below.find((text) => /^\s*[^\s#]/.test(text)) ?? '';
  return /:\s*(#.*)?$/.test(head) && next.search(/\S/) > head.search(/\S/);
}

/** The text was edited, and the problems go with their lines. What was mended is back when its line is as before. */
export function moveProblems(text: string, declares: Declares): void {
  const now = text.split('\n');
  const isAsBefore = now.length === source.length && now.every((line, index) => line === source[index]);
  found = found.map((each) => {
    const changed = now.length === latest.length ? each.lastPlace : 0;
    const lastPlace = isAsBefore ? each.line : lineNow(each.lastPlace, latest, now) || changed;
    const isAsFound =
      now[lastPlace - 1] === source[each.line - 1] &&
      (isFilled(source, each.line) || !isFilled(now, lastPlace)) &&
      !isDeclaredNow(each.message, now, declares);
    return { ...each, lastPlace, place: isAsFound ? lastPlace : 0 };
  });
  latest = now;
  publish();
}
