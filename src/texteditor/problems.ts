/** What was last found wrong with the program. It is kept here because no editor may be loaded when it is reported. */
import type { Finding } from '../ErrorProcessor/Finding';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { createStore } from '../store';
import { getNextKey } from './utils/getNextKey';

export interface Problem extends Finding {
  key: string;
  /** The message, and where it belongs. */
  description: string;
}

export type ProblemCount = Record<Finding['type'], number>;

export const problemsStore = createStore({ problems: [] as Problem[] });

export const countProblems = (problems: readonly Problem[]): ProblemCount => ({
  error: problems.filter(({ type }) => type === 'error').length,
  warning: problems.filter(({ type }) => type === 'warning').length,
});

/** The text that the problems' lines are of. */
let source = '';

/**
 * Where one of these lines is in the text as it is now, with others added or gone above it: it has as many of its equals before
 * it. 0 when it was changed itself.
 */
export function lineNow(line: number, text: string): number {
  if (text === source || line < 1) return line;
  const lines = source.split('\n');
  const places = (all: string[]) => all.flatMap((each, at) => (each === lines[line - 1] ? at + 1 : []));
  return places(text.split('\n'))[places(lines).indexOf(line)] ?? 0;
}

/** Every run and build begins with an empty report. What it finds is about the text of that moment. */
export function updateProblems(found: readonly Finding[], text = ''): void {
  const findings = found.map((finding) => ({ ...finding, line: lineNow(finding.line, text) }));
  source = text;
  const problems = findings.map((finding) => ({
    ...finding,
    key: String(getNextKey()),
    description:
      finding.line < 1
        ? finding.message
        : `${finding.message} (${finding.line}, ${Math.max(1, finding.column)})`,
  }));
  problemsStore.set({ problems });
  if (countProblems(problems).error > 0) GlobalEventSystem.fireEvent('ErrorPanel.Expand');
}
