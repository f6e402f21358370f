import type { Selection } from '../controls/textEditor';
import type { Finding } from '../ErrorProcessor/Finding';

export interface EditorEvents {
  /** What a compiler, the linter or a running program has found, in place of what was found before. */
  'Editor.ErrorReport': [findings: Finding[]];
  'Editor.GoToPosition': [selection: Selection];
  /** An editor was drawn. */
  'TextEditor.loaded': [];
  /** There is something to see in the list of problems. */
  'ErrorPanel.Expand': [];
}
