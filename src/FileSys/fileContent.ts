/** Moves a project between its file and memory, in the form that the host's file system can carry. */
import { crc32 } from '@pelmora/basics';
import { projectMediaPort } from '../controls/projectMedia';
import { bytesToBase64 } from '../helpers';
import { ErrorFSOperationNotSupported } from './FileSystem/errors';
import type { FileReference } from './FileSystem/FileReference';
import type { FileSystemBase } from './FileSystem/FileSystemBase';
import { bytesOf } from './ProjectData/projectFile';
import type { Project } from './ProjectData/readProject';

/** Bytes where the host reads them, so that zipped projects stay whole; else the text. */
export async function readContent(
  fileSystem: FileSystemBase,
  file: FileReference,
): Promise<string | ArrayBuffer> {
  try {
    return await fileSystem.readFileAsData(file);
  } catch (error) {
    if (!isNotSupported(error)) throw error;
    return fileSystem.readFile(file);
  }
}

/** Only a project with pictures or sounds needs the zipped form. */
export async function gatherContent(project: Project, text: string): Promise<string | ArrayBuffer> {
  const media = (await projectMediaPort.current?.getFilledSlots()) ?? [];
  return media.length > 0 ? project.getFileContentArrayBuffer(text) : text;
}

/** A host that writes text only gets the bytes as base64 text, which the reader accepts. */
export async function writeContent(
  fileSystem: FileSystemBase,
  file: FileReference,
  content: string | ArrayBuffer,
): Promise<void> {
  if (typeof content === 'string') return fileSystem.writeFile(file, content);
  try {
    await fileSystem.writeFileWithBuffer(file, content);
  } catch (error) {
    if (!isNotSupported(error)) throw error;
    await fileSystem.writeFile(file, bytesToBase64(content));
  }
}

/** Tells one content of a file from another, in whatever form a host delivers it. An empty one holds nobody's work. */
export function markOf(content: string | ArrayBuffer): string {
  const isEmpty = (typeof content === 'string' ? content.length : content.byteLength) === 0;
  try {
    return isEmpty ? '' : crc32(bytesOf(content)).toString(36);
  } catch {
    return 'no project';
  }
}

/** The desktop shell refuses with a kind of its own. */
const isNotSupported = (error: unknown): boolean =>
  error instanceof ErrorFSOperationNotSupported ||
  (error instanceof Error && error.name === 'ErrorDesktopFSOperationNotSupported');
