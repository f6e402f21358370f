/** What a host needs to reach a file again: a path or URI, a file that the user chose, or a writable file handle. */
export type PathData = string | File | FileSystemFileHandle | null;

/** Names one file. A project that was never saved has none. */
export interface FileReference {
  /** Without folder and extension. */
  name: string;
  pathData: PathData;
  /** Without the dot. */
  fileExtension: string;
  hasWritePermission: boolean;
  hasFolderWritePermissions: boolean;
  /** Missing where somebody has only just chosen the file. */
  use?: FileUse;
}

/** When somebody opened a file from the disk or saved it last. */
export interface FileUse {
  /** In milliseconds since 1970. */
  time: number;
  /** Who sat there then: see `Visit`. */
  visit: string;
}

export const newReference = (
  name: string,
  fileExtension: string,
  pathData: PathData,
  isWritable = false,
): FileReference => ({
  name,
  pathData,
  fileExtension,
  hasWritePermission: isWritable,
  hasFolderWritePermissions: isWritable,
});

export const isWritable = (reference: FileReference | null | undefined): boolean =>
  Boolean(reference?.hasWritePermission && reference.hasFolderWritePermissions);

export const fileNameOf = ({ name, fileExtension }: FileReference): string =>
  fileExtension ? `${name}.${fileExtension}` : name;

/**
 * A name without its extension, and the extension without its dot. One of the known extensions counts in capitals, too, and
 * under another that a mail program has added. What is in the file tells whether it is what it says.
 */
export function splitFileName(
  fileName: string,
  known: string[] = [],
): { name: string; fileExtension: string } {
  for (const fileExtension of known) {
    const at = fileName.toLowerCase().lastIndexOf(`.${fileExtension.toLowerCase()}`);
    const rest = fileName.slice(at + 1 + fileExtension.length);
    if (at > 0 && /^(\.\w+)?$/.test(rest)) return { name: fileName.slice(0, at), fileExtension };
  }
  const dot = fileName.lastIndexOf('.');
  if (dot <= 0) return { name: fileName, fileExtension: '' };
  return { name: fileName.slice(0, dot), fileExtension: fileName.slice(dot + 1) };
}

/** Characters that some system takes for a path, a drive or a pattern, and control characters. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what must not get into a file name
const notInNames = /[\\/:*?"<>|\u0000-\u001f\u007f]/;
/** Names that Windows keeps for devices, with or without an extension. */
const deviceNames = /^(con|prn|aux|nul|com\d|lpt\d)(\..*)?$/i;
const longestName = 100;
/** Many disks count bytes, of which Chinese takes three a character. The ending and the browser's own need room too. */
const mostBytes = 200;

/** Whether every system takes the name for a file. Leading and trailing blanks are for the caller to trim. */
export const isFileName = (name: string): boolean =>
  name !== '' &&
  name.length <= longestName &&
  new TextEncoder().encode(name).length <= mostBytes &&
  !notInNames.test(name) &&
  !deviceNames.test(name) &&
  !name.startsWith('.') &&
  !name.endsWith('.');

/** A title without the signs that a file's name cannot hold, such as the question mark. */
export const asFileName = (title: string): string =>
  title.split(notInNames).join(' ').replace(/\s+/g, ' ').trim();
