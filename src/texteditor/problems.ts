/** What was last found wrong with the program. It is kept here because no editor may be loaded when it is reported. */
import type { Finding } from '../ErrorProcessor/Finding';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { createStore } from '../store';
import { getNextKey } from './utils/getNextKey';

export interface Problem extends Finding {
  key: string;
  /** Where its line is in the text as it is now; 0 once that was changed itself, and so may have been mended. */
  place: number;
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
function lineNow(line: number, text: string): number {
  if (text === source || line < 1) return line;
  const lines = source.split('\n');
  const places = (all: string[]) => all.flatMap((each, at) => (each === lines[line - 1] ? at + 1 : []));
  return places(text.split('\n'))[places(lines).indexOf(line)] ?? 0;
}

/** Every run and build begins with an empty report. What it finds is about the text of that moment. */
export function updateProblems(found: readonly Finding[], text = ''): void {
  const problems = found.map((finding) => {
    const line = lineNow(finding.line, text);
    return { ...finding, key: String(getNextKey()), line, place: line };
  });
  source = text;
  problemsStore.set({ problems });
  if (countProblems(problems).error > 0) GlobalEventSystem.fireEvent('ErrorPanel.Expand');
}

/** The text was edited, and the problems go with their lines. */
export function moveProblems(text: string): void {
  const { problems } = problemsStore.get();
  const moved = problems.map((each) => ({ ...each, place: lineNow(each.line, text) }));
  if (moved.some(({ place }, index) => place !== problems[index]?.place))
    problemsStore.set({ problems: moved });
}
