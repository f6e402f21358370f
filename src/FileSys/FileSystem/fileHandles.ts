/** The parts of the browsers' file handles that the language's own declarations lack. */
export interface PermissionOptions {
  mode: 'read' | 'readwrite';
}

export interface WritableFileHandle extends FileSystemFileHandle {
  queryPermission(options: PermissionOptions): Promise<PermissionState>;
  requestPermission(options: PermissionOptions): Promise<PermissionState>;
}

interface PickerOptions {
  types?: { description?: string; accept: Record<string, string[]> }[];
  excludeAcceptAllOption?: boolean;
  suggestedName?: string;
  /** The dialog starts in the folder of this file. */
  startIn?: FileSystemFileHandle;
  multiple?: false;
}

export interface FilePickers {
  showOpenFilePicker(options: PickerOptions): Promise<WritableFileHandle[]>;
  showSaveFilePicker(options: PickerOptions): Promise<WritableFileHandle>;
}

export const hasFilePickers = (page: object = globalThis): page is FilePickers =>
  'showOpenFilePicker' in page && 'showSaveFilePicker' in page;

export const isFileHandle = (value: unknown): value is WritableFileHandle =>
  typeof value === 'object' && value !== null && (value as FileSystemFileHandle).kind === 'file';
