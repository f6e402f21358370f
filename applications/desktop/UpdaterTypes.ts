/** How the download of an update ended. The numbers cross from the shell to the page. */
export enum UpdaterDownloadResult {
  downloaded = 1,
  /** By the person. */
  canceled = 2,
  /** The shell's own logs say why. */
  downloadError = 3,
}

export interface UpdateInfo {
  /** Three numbers and a build suffix, such as "4.68.0-2". */
  version: string;
  requiresAdmin?: boolean;
}

export interface UpdateCheckResult {
  needsUpdate: boolean;
  updateInfo?: UpdateInfo | null;
}

/** What the page reads of the shell's messages during a download. */
export interface DownloadProgressMessage {
  /** From 0 to 1. */
  fraction: number;
}

/** The group `updater` of the shell's bridge. */
export interface DesktopUpdater {
  checkForUpdate(): Promise<UpdateCheckResult>;
  startUpdateDownload(): Promise<void>;
  cancelUpdateDownload(): Promise<void>;
  /** Installs the downloaded update, or the installer at an address. */
  startUpdate(what: boolean | string): Promise<unknown>;
  onDownloadProgressUpdate(callback: (message: unknown) => void): void;
  onDownloadComplete(callback: (result: UpdaterDownloadResult) => void): void;
  /** "arm64" on Macs with the maker's own processor. */
  getCPUArchitecture(): Promise<string>;
}
