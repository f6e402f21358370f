/** What a file dialog of the shell offers. */
export interface FileFilter {
  name: string;
  /** Without the dot. */
  extensions: string[];
}

/** The group `fileSystem` of the shell's bridge. Files are named by their full path. */
export interface DesktopFileSystem {
  /** Answers the chosen path, or nothing when the person closed the dialog. An empty folder is the shell's choice. */
  selectFileToOpen(defaultFolder: string, filter: FileFilter): Promise<string | null>;
  selectFileToSave(defaultFolder: string, defaultName: string, filter: FileFilter): Promise<string | null>;
  fileHasWriteAccess(path: string): Promise<boolean>;
  writeFile(path: string, content: string | ArrayBuffer): Promise<void>;
  readFile(path: string): Promise<string>;
  readFileAsBuffer(path: string): Promise<ArrayBuffer | Uint8Array>;
  checkFileExists(path: string): Promise<boolean>;
  markPelmoraReady(): Promise<void>;
}
