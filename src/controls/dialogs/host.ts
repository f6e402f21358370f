import type { ReactNode } from 'react';
import { createStore } from '../../store';

export enum ActionButtonColors {
  blue = 'blue',
  red = 'red',
  accessible_grey = 'accessible_grey',
}

export interface DialogButton {
  label: string;
  color: ActionButtonColors;
  /** Runs after the dialog has closed, inside the click's own handling. */
  action?: () => void;
  /** Pressed by Enter, and focused when the dialog has no field. */
  isDefault?: boolean;
}

export interface DialogContent {
  /** Which component draws the content; the plain message is the default. */
  view?: string;
  title?: string;
  /** Already translated. */
  message?: ReactNode;
  /** What the view needs beside the message. */
  props?: Record<string, unknown>;
  buttons?: DialogButton[];
  /** A click beside the window, or Escape, closes the dialog. */
  closeOnClick?: boolean;
  /** The dialog left the screen without one of its buttons: clicked away, replaced or closed. Its caller must end. */
  onGone?: () => void;
}

export interface Dialog extends DialogContent {
  id: number;
}

export interface DialogHost {
  readonly store: ReturnType<typeof createStore<{ dialog: Dialog | null }>>;
  /** Shows the dialog in place of any other and answers its id. */
  renderPrompt(content: DialogContent): number;
  /** Closes the dialog of that id, or whichever is shown. Nothing happens when it is no longer there. */
  close(id?: number): void;
  /** Closes the button's own dialog, then runs the button's action: a dialog that the action opens stays. */
  press(dialog: Dialog, button: DialogButton): void;
}

export function createDialogHost(): DialogHost {
  const store = createStore<{ dialog: Dialog | null }>({ dialog: null });
  let lastId = 0;
  return {
    store,
    renderPrompt(content) {
      const replaced = store.get().dialog;
      const dialog = { ...content, id: ++lastId };
      store.set({ dialog });
      replaced?.onGone?.();
      return dialog.id;
    },
    close(id) {
      const { dialog } = store.get();
      if (!dialog || (id !== undefined && dialog.id !== id)) return;
      store.set({ dialog: null });
      dialog.onGone?.();
    },
    press(dialog, button) {
      if (store.get().dialog?.id === dialog.id) store.set({ dialog: null });
      button.action?.();
    },
  };
}
