import type { Finding } from '../ErrorProcessor/Finding';

export interface EditorEvents {
  /** What a compiler, the linter or a running program has found, in place of what was found before. */
  'Editor.ErrorReport': [findings: Finding[]];
}
