import type { PathData } from './FileReference';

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

const isFile = (value: PathData): value is File => typeof File !== 'undefined' && value instanceof File;

export function isSamePath(first: PathData, second: PathData): boolean {
  if (typeof first === 'string' || typeof second === 'string') return first === second;
  if (isFile(first) && isFile(second)) {
    return first.name === second.name && first.webkitRelativePath === second.webkitRelativePath;
  }
  return isFileHandle(first) && isFileHandle(second) && first.name === second.name;
}

/** Two folders may each have a file of that name. Only the browser can tell whether these are one. */
export async function isSameFile(first: PathData, second: PathData): Promise<boolean> {
  if (!isSamePath(first, second)) return false;
  return !isFileHandle(first) || !isFileHandle(second) || ((await first.isSameEntry?.(second)) ?? true);
}
