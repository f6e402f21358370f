/** Moves a project between its file and memory, in the form that the host's file system can carry. */
import { projectMediaPort } from '../controls/projectMedia';
import { bytesToBase64 } from '../helpers';
import { ErrorFSOperationNotSupported } from './FileSystem/errors';
import type { FileReference } from './FileSystem/FileReference';
import type { FileSystemBase } from './FileSystem/FileSystemBase';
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

/** Whether that is what is in the file already. */
export async function holds(
  fileSystem: FileSystemBase,
  file: FileReference,
  content: string | ArrayBuffer,
): Promise<boolean> {
  const [here, there] = [content, await readContent(fileSystem, file)].map((each) =>
    typeof each === 'string' ? new TextEncoder().encode(each) : new Uint8Array(each),
  );
  return here?.length === there?.length && here?.every((byte, index) => byte === there?.[index]) === true;
}

/** The desktop shell refuses with a kind of its own. */
const isNotSupported = (error: unknown): boolean =>
  error instanceof ErrorFSOperationNotSupported ||
  (error instanceof Error && error.name === 'ErrorDesktopFSOperationNotSupported');
