/** Paste from a menu. Browsers may keep the clipboard from a page; the keys always work, and the notice names them. */
import { MODALCONTROL } from '../../controls/dialogs';
import { editor } from '../codeEditor';

export const pasteCommand = 'editor.action.clipboardPasteAction';

export async function pasteFromMenu(): Promise<void> {
  const focused = editor.getEditors().find((each) => each.hasTextFocus());
  try {
    const text = await navigator.clipboard.readText();
    if (text) focused?.trigger('keyboard', 'paste', { text });
  } catch {
    MODALCONTROL.showUnsupportedPaste();
  }
}
