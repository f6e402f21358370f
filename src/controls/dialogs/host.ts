import type { ReactNode } from 'react';
import { createStore, type Store } from '../../store';
import type { DialogBody } from './bodies';

export enum ActionButtonColors {
  transparent = 'transparent',
  white = 'white',
  gray = 'gray',
  red = 'red',
  green = 'green',
  blue = 'blue',
  orange = 'orange',
  lightred = 'lightred',
  lightblue = 'lightblue',
  darkgreen = 'darkgreen',
  darkred = 'darkred',
  darkgray = 'darkgray',
  accessible_grey = 'accessible_grey',
}

export interface DialogButton {
  label: string;
  color: ActionButtonColors;
  /** Runs inside the click's own handling, so that it may open a file chooser or ask for Bluetooth. */
  action?: () => void;
  /** A page outside the program, which the button opens. */
  address?: string;
  /** Pressed by Enter, and focused when the dialog has no field. */
  isDefault?: boolean;
  /** The dialog stays until the action closes it. Otherwise it is closed first, then the action runs. */
  staysOpen?: boolean;
}

export interface DialogContent {
  title?: string;
  /** Already translated. */
  message?: ReactNode;
  /** What stands between the message and the buttons, such as a field, a list or a progress bar. */
  body?: DialogBody;
  buttons?: DialogButton[];
  /** A small notice, no wider than its few words need. */
  isNarrow?: boolean;
  /** A click outside the window closes the dialog; with "anywhere", a click on the window too. */
  closeOnClick?: boolean | 'anywhere';
  /** Escape closes the dialog. By default it does if a button or a click outside can. */
  closeOnEscape?: boolean;
  /** The dialog left the screen without one of its own answers: clicked away, replaced or closed. Its caller must end. */
  onGone?: () => void;
}

export interface Dialog extends DialogContent {
  id: number;
  /** The dialogs of several hosts can be shown at once: the newest lies above the others. */
  layer: number;
}

export interface DialogHost {
  readonly store: Store<{ dialog: Dialog | null }>;
  /** Shows the dialog in place of any other and answers its id. */
  renderPrompt(content: DialogContent): number;
  /** Closes the dialog of that id, or whichever is shown. Nothing happens when it is no longer there. */
  close(id?: number): void;
  /** The dialog's own end: closes it, then acts. Does nothing when it is gone, so no dialog answers twice. */
  finish(id: number, action?: () => void): void;
  press(dialog: Dialog, button: DialogButton): void;
}

/** How often a caller that is told "gone" may answer with a further dialog before the newest request has its way. */
const mostFarewells = 3;

/** The layers that the hosts' dialogs take up just now. */
const layers = new Set<number>();

/** Some dialog lies over the window, whichever host shows it. */
export const isDialogShown = (): boolean => layers.size > 0;

export function createDialogHost(): DialogHost {
  const store = createStore<{ dialog: Dialog | null }>({ dialog: null });
  let lastId = 0;

  const isShown = (id: number) => store.get().dialog?.id === id;
  const show = (dialog: Dialog | null) => {
    layers.delete(store.get().dialog?.layer ?? 0);
    if (dialog) layers.add(dialog.layer);
    store.set({ dialog });
  };

  const host: DialogHost = {
    store,
    renderPrompt(content) {
      for (let round = 0; store.get().dialog && round < mostFarewells; round++) host.close();
      const id = ++lastId;
      show({ ...content, id, layer: Math.max(0, ...layers) + 1 });
      return id;
    },
    close(id) {
      const { dialog } = store.get();
      if (!dialog || (id !== undefined && dialog.id !== id)) return;
      show(null);
      dialog.onGone?.();
    },
    finish(id, action) {
      if (!isShown(id)) return;
      show(null);
      action?.();
    },
    press(dialog, button) {
      if (!button.staysOpen) host.finish(dialog.id, button.action);
      else if (isShown(dialog.id)) button.action?.();
    },
  };
  return host;
}

export const closesOnEscape = (dialog: DialogContent): boolean =>
  dialog.closeOnEscape ?? Boolean(dialog.closeOnClick || dialog.buttons?.length);
