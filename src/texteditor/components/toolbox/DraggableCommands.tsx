import { type PointerEvent, useRef, useState } from 'react';
import { RIGHT_PANEL_CONTROL } from '../../../controls/panels';
import { highlightCode } from '../../../HighlighterInterface';
import { i18n } from '../../../i18n';
import type { TextLanguage } from '../../../lines/types';
import { ButtonBase, classes } from '../../../widget/ButtonBase';
import { editorEvents, type Point } from '../../editorEvents';
import { indentUnits } from '../../utils/placeCommand';
import type { CommandRecord } from '../help/catalogue';
import { setCurrentCommandSelected } from '../help/commandHelp';

/** A press that moves no further than this, in pixels, is a click. */
const slack = 6;

interface CommandProps {
  command: CommandRecord;
  language: TextLanguage;
  /** The command is in the program. */
  onTryToolboxHide(): void;
}

/** Goes into the program where it is dragged to, with a mouse or a finger; a click or a key puts it at the cursor. */
export function Command({ command, language, onTryToolboxHide }: CommandProps) {
  const { signature, addLineBelow, key } = command;
  const press = useRef<Point & { hasMoved?: boolean }>(undefined);
  const [isDragged, setDragged] = useState(false);

  function onPointerDown({ clientX, clientY, button, pointerId, currentTarget }: PointerEvent): void {
    if (button !== 0) return;
    press.current = { clientX, clientY };
    currentTarget.setPointerCapture(pointerId);
  }

  function onPointerMove(event: PointerEvent): void {
    const from = press.current;
    if (!from || !event.currentTarget.hasPointerCapture(event.pointerId)) return;
    from.hasMoved ||= Math.hypot(event.clientX - from.clientX, event.clientY - from.clientY) > slack;
    if (!from.hasMoved) return;
    setDragged(true);
    editorEvents.current?.onDragOver(event, signature, addLineBelow);
  }

  function onPointerUp(event: PointerEvent): void {
    if (press.current?.hasMoved && editorEvents.current?.onDrop(event, signature, addLineBelow))
      onTryToolboxHide();
  }

  function onDragEnd(): void {
    setDragged(false);
    editorEvents.current?.onDragEnd();
  }

  function onClick({ detail }: { detail: number }): void {
    // A drag ends with a click too. One that a key made has no detail.
    if (detail > 0 && press.current?.hasMoved) return;
    if (editorEvents.current?.insertAtCursor(signature, addLineBelow)) onTryToolboxHide();
    if (RIGHT_PANEL_CONTROL.isHelpTabOpened()) setCurrentCommandSelected(key);
  }

  function showHelp(): void {
    RIGHT_PANEL_CONTROL.openHelpTab();
    // After the editor, which tells an opening panel about the command at its cursor.
    queueMicrotask(() => setCurrentCommandSelected(key));
  }

  const text = signature.replaceAll('\t', indentUnits[language]);
  return (
    <li className="toolbox_command">
      <button
        type="button"
        dir="ltr"
        className={classes('toolbox_code', !addLineBelow && 'is_value', isDragged && 'grabbingCursor')}
        title={command.help}
        {...{ onPointerDown, onPointerMove, onPointerUp, onClick }}
        onLostPointerCapture={onDragEnd}
      >
        {highlightCode(text, language).map(({ offset, text, kind }) => (
          <span key={offset} className={kind && `code_${kind}`}>
            {text}
          </span>
        ))}
      </button>
      <ButtonBase
        icon="help"
        iconSizeStyle="20px"
        spokenLabel={i18n.t('text.helpFor', { command: command.path })}
        onClickCallback={showHelp}
      />
    </li>
  );
}
