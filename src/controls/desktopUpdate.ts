import type { DispatcherEvent } from '../dispatcher';
import type { UpdateState } from '../updater/DesktopUpdateController';
import type { ChangeLogEntry } from './dialogs/bodies';
import { createPort } from './port';

/** What the update dialog uses of the desktop shell's updater. Elsewhere nothing is ever connected. */
export interface DesktopUpdate {
  readonly currentAppVersion: string;
  readonly checkForUpdateResult: {
    needsUpdate: boolean;
    updateInfo?: { version: string; requiresAdmin?: boolean } | null;
  };
  readonly state: UpdateState;
  readonly changeLogs: ChangeLogEntry[];
  /** How much of the running download is there, from 0 to 1. */
  readonly downloadProgress: DispatcherEvent<number>;
  readonly downloadHasEnded: DispatcherEvent;
  /** Set while the dialog shows an update that is ready, so that it is not opened over itself. */
  isUpdateModelOpen: boolean;
  getChangeLogs(): Promise<ChangeLogEntry[] | undefined>;
  /** Looks for an update and starts to download it: one that was skipped only when it `isWanted` now. */
  checkForUpdateAndDownload(isWanted?: boolean): Promise<void>;
  /** The known update is neither downloaded nor offered again. A still newer one is. */
  skipUpdate(): void;
  /** Asks for an update and then downloads it, whatever the answer was: for support staff. */
  forceDownload(): Promise<void>;
  /** Installs the downloaded update: at once with a restart, or when the program is closed. */
  startUpdate(restartNow: boolean): Promise<unknown>;
  openManualDownload(): void;
}

export const desktopUpdatePort = createPort<DesktopUpdate>();
