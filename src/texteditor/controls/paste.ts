/** Pasted lines keep their shape where they come to stand. */
import { MODALCONTROL } from '../../controls/dialogs';
import { editor, type LiveEditor, Range } from '../codeEditor';
import { languageOfId } from '../languages';
import { indentOf } from '../utils/placeCommand';
import { placeLines } from '../utils/placeLines';
import { plainSigns } from '../utils/plainSigns';

export const pasteCommand = 'editor.action.clipboardPasteAction';

/** What was last copied here, and the blanks before its first line, which people mostly leave out when they choose lines. */
let copied = { text: '', indent: '', isChosen: false };

/** Windows ends lines otherwise than the editor. */
const asCopied = (text = ''): string => text.replaceAll('\r\n', '\n');

function placed(live: editor.ICodeEditor, text: string): string {
  const [model, selections] = [live.getModel(), live.getSelections()];
  const start = selections?.[0]?.getStartPosition();
  if (!model || !start || selections?.length !== 1) return text;
  const language = languageOfId(model.getLanguageId());
  const plain = plainSigns(text, language, () =>
    model.getValueInRange(new Range(1, 1, start.lineNumber, start.column)),
  );
  const before = model.getLineContent(start.lineNumber).slice(0, start.column - 1);
  return placeLines(plain, before, language, text === copied.text ? copied.indent : undefined);
}

export function keepShapeOfLines(live: LiveEditor): void {
  const container = live.getContainerDomNode();
  const onCopy = () => {
    const [model, selection] = [live.getModel(), live.getSelection()];
    if (!model || !selection || !live.hasTextFocus()) return;
    const line = model.getLineContent(selection.startLineNumber);
    const isChosen = !selection.isEmpty();
    const text = isChosen ? model.getValueInRange(selection) : `${line}\n`;
    copied = { text, indent: indentOf(line), isChosen };
  };
  const onPaste = (event: ClipboardEvent) => {
    const text = asCopied(event.clipboardData?.getData('text/plain'));
    // The library puts a line that was copied without being chosen above that of the cursor.
    if (!live.hasTextFocus() || (text === copied.text && !copied.isChosen)) return;
    const lines = placed(live, text);
    if (lines === text) return;
    event.preventDefault();
    event.stopPropagation();
    live.trigger('keyboard', 'paste', { text: lines });
  };
  container.addEventListener('copy', onCopy, true);
  container.addEventListener('cut', onCopy, true);
  container.addEventListener('paste', onPaste, true);
}

/** Paste from a menu. Browsers may keep the clipboard from a page; the keys always work, and the notice names them. */
export async function pasteFromMenu(): Promise<void> {
  const focused = editor.getEditors().find((each) => each.hasTextFocus());
  try {
    const text = asCopied(await navigator.clipboard.readText());
    if (text) focused?.trigger('keyboard', 'paste', { text: placed(focused, text) });
  } catch {
    MODALCONTROL.showUnsupportedPaste();
  }
}
