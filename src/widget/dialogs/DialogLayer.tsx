import { type ReactNode, useCallback, useId, useRef, useState } from 'react';
import { closesOnEscape, type Dialog, type DialogHost, type DialogView } from '../../controls/dialogs';
import { useStore } from '../../useStore';
import { ActionButton } from '../ActionButton';
import { classes } from '../ButtonBase';
import { PanelGuard } from '../PanelGuard';
import { DialogBodyView } from './bodies';
import { claimFocus, useKeyboard } from './focus';

interface LightboxProps {
  closeOnClick: Dialog['closeOnClick'];
  onClose: () => void;
  lightboxStyle?: string;
  children: ReactNode;
}

/** Milliseconds. Who clicks sooner has not read anything yet, and meant what lay there before. */
const unreadFor = 600;

/** Dims the window behind a dialog and takes every click outside it. */
export function Lightbox({ closeOnClick, onClose, lightboxStyle = 'mir_lightbox', children }: LightboxProps) {
  const [shownAt] = useState(() => performance.now());
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape and the buttons do the same for the keyboard
    // biome-ignore lint/a11y/useKeyWithClickEvents: as above
    <div
      className={classes(lightboxStyle, 'flex_row', 'active')}
      onClick={(event) => {
        if (event.timeStamp - shownAt < unreadFor) return;
        const isBeside = event.target === event.currentTarget;
        if (closeOnClick === 'anywhere' || (closeOnClick && isBeside)) onClose();
      }}
    >
      {children}
    </div>
  );
}

/** Content that only tells something. It belongs to what a screen reader says when the dialog comes. */
const words: readonly (DialogView | undefined)[] = [
  'lines',
  'errorCode',
  'duplicates',
  'keyChord',
  'firmwareHelp',
];

interface WindowProps {
  dialog: Dialog;
  host: DialogHost;
}

function DialogWindow({ dialog, host }: WindowProps) {
  const root = useRef<HTMLDivElement>(null);
  const titleId = useId();
  const messageId = useId();
  const bodyId = useId();
  const { id, title, message, body, buttons = [], isNarrow, closeOnClick } = dialog;
  const leave = useCallback(() => host.close(id), [host, id]);
  useKeyboard(root, closesOnEscape(dialog) ? leave : undefined);
  const takeKeyboard = useCallback(() => claimFocus(root.current), []);

  return (
    <Lightbox closeOnClick={closeOnClick} onClose={leave}>
      <div
        ref={root}
        className={classes('dialog', isNarrow && 'is_narrow')}
        data-view={body?.view}
        // Not "modal": screen readers would pass over the toolbar's Stop.
        role="dialog"
        aria-labelledby={title ? titleId : message ? messageId : bodyId}
        aria-describedby={
          classes(title && message ? messageId : '', words.includes(body?.view) && bodyId) || undefined
        }
        tabIndex={-1}
      >
        {title && (
          <h2 id={titleId} className="dialog_title">
            {title}
          </h2>
        )}
        {message && (
          <div id={messageId} className="dialog_message">
            {message}
          </div>
        )}
        {body && (
          <PanelGuard leave={buttons.length > 0 ? undefined : leave}>
            <div id={bodyId} className="dialog_body">
              <DialogBodyView
                body={body}
                finish={(action) => host.finish(id, action)}
                leave={leave}
                onArrive={takeKeyboard}
              />
            </div>
          </PanelGuard>
        )}
        {buttons.length > 0 && (
          <div className="dialog_buttons">
            {buttons.map((button) => (
              <ActionButton
                key={button.label}
                label={button.label}
                color={button.color}
                isDefault={button.isDefault}
                address={button.address}
                onClickCallback={() => host.press(dialog, button)}
              />
            ))}
          </div>
        )}
      </div>
    </Lightbox>
  );
}

/** Above every panel of the main window, and below the menus and fields of the blocks in a dialog. */
const layersFrom = 100;

/** Draws a host's dialog over the whole window. Where none is shown, everything below can be pressed. */
export function DialogLayer({ host }: { host: DialogHost }) {
  const { dialog } = useStore(host.store);
  if (!dialog) return null;
  return (
    <div className="modal_wrapper" style={{ zIndex: layersFrom + dialog.layer }}>
      <DialogWindow key={dialog.id} dialog={dialog} host={host} />
    </div>
  );
}
