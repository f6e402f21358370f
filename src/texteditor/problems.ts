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

export function updateProblems(findings: readonly Finding[]): void {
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
