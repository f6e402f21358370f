import type { DesktopBluetooth } from './BluetoothTypes';
import type { DesktopCompiler } from './CompilerTypes';
import type { DesktopFileSystem } from './FileSystemTypes';
import type { DesktopSerial } from './SerialTypes';
import type { DesktopUpdater } from './UpdaterTypes';

/** The group `logger` of the shell's bridge. */
export interface DesktopLogs {
  /** The kept lines of a logger in the shell's own process, oldest first; none for a name that it doesn't know. */
  getLines(loggerName: string): Promise<string[]>;
}

/** The group `zoom` of the shell's bridge: the size of the whole window. */
export interface DesktopZoom {
  zoomIn?(step: number): void;
  zoomOut?(step: number): void;
  resetZoom?(): void;
}

/** What the desktop shell offers to the page, under the global name `desktopAPI`. */
export interface DesktopAPI {
  updater: DesktopUpdater;
  fileSystem: DesktopFileSystem;
  logger?: DesktopLogs;
  bluetooth?: DesktopBluetooth;
  serial?: DesktopSerial;
  zoom?: DesktopZoom;
  compiler?: DesktopCompiler;
}

declare global {
  /** Only in the desktop shell. */
  var desktopAPI: DesktopAPI | undefined;
}
