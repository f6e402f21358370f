import type { AppMode } from '../AppInfo';
import { DispatcherEvent } from '../dispatcher';

/** The code editor asks for help on a word: a command's name, perhaps empty. */
export const displayTextHelpEvent = new DispatcherEvent<string | null>();
/** The program changed between blocks and text. */
export const appStateChangeEvent = new DispatcherEvent<AppMode>();
