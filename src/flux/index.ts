/*
 * Passes actions from a sender to the registered listeners, synchronously and in the order of
 * registration. Nothing is queued: an action sent while nobody listens leaves a warning in the log
 * and is gone.
 */
import type { AlertType } from '../globals';
import { AlertTypes } from '../globals';
import { getLogger } from '../logger';

/** The kinds of action that travel on the action channel. */
export const ActionTypes = {
  ShowSceneWindow: 'ShowSceneWindow',
  CloseSceneWindow: 'CloseSceneWindow',
  ShowAlertMessage: 'ShowAlertMessage',
  CloseAlertMessage: 'CloseAlertMessage',
  ShrinkPanel: 'ShrinkPanel',
  AddDevice: 'AddDevice',
  UpdateDevice: 'UpdateDevice',
  RemoveDevice: 'RemoveDevice',
} as const;

export type Action =
  | { type: typeof ActionTypes.ShowAlertMessage; message: string; alertType: AlertType }
  | { type: Exclude<keyof typeof ActionTypes, 'ShowAlertMessage'>; data?: unknown };

const log = getLogger('Dispatcher');
const listeners = new Set<(action: Action) => void>();

export const Dispatcher = {
  register(listener: (action: Action) => void): () => void {
    // A set keeps the same function once, so registering it twice still means one call, and either
    // returned function removes it.
    listeners.add(listener);
    return () => void listeners.delete(listener);
  },
  dispatch(action: Action): void {
    if (listeners.size === 0) log.warn('Nobody hears the action', action.type);
    // The copy lets listeners register or leave during a dispatch without changing who hears this
    // action. One that throws keeps it from those after it.
    for (const listener of [...listeners]) listener(action);
  },
};

export const Actions = {
  /** Asks the window to show a message. The dialog host shows it as an alert. */
  showAlertMessage(message: string, alertType: AlertType = AlertTypes.error): void {
    Dispatcher.dispatch({ type: ActionTypes.ShowAlertMessage, message, alertType });
  },
};
