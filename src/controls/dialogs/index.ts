import { createDialogHost } from './host';
import { createMessageDialogs } from './messages';

export * from './host';

const host = createDialogHost();

/** The one dialog host of the main window: shows one dialog at a time, for every part of the program. */
export const MODALCONTROL = { ...host, ...createMessageDialogs(host) };
