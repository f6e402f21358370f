/** Decides whether a key press goes to a shortcut, to the browser or to the focused element. */
export type ShortcutReach =
  /** Also while somebody types, but not behind a dialog. */
  | 'window'
  /** Text fields and the block editor use these keys themselves. */
  | 'outsideEditors'
  | 'always';

export interface KeyboardPlace {
  /** A text field or the block editor has the keyboard. */
  isInEditor: boolean;
  /** A dialog or a list of examples lies over the window. */
  isCovered: boolean;
}

/** Whether the shortcut runs, is kept from the browser without doing anything, or leaves the press to others. */
export function decide(
  reach: ShortcutReach,
  { isInEditor, isCovered }: KeyboardPlace,
): 'run' | 'swallow' | 'leave' {
  if (reach === 'always') return 'run';
  if (reach === 'outsideEditors' && isInEditor) return 'leave';
  // The browser's own windows to save or open files would be no help either.
  return isCovered ? 'swallow' : 'run';
}
