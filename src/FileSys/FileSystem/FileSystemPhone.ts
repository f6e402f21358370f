import { failAfter } from '@pelmora/basics';
import { type HostFiles, hostFilesPort } from '../../controls/hostFiles';
import { getLogger } from '../../logger';
import type { TextKey } from '../../textKeys';
import {
  ErrorFSFileNotFound,
  ErrorFSOperationNotSupported,
  ErrorFSUserCanceledOperation,
  ErrorFSWriteError,
} from './errors';
import { type FileReference, fileNameOf, newReference } from './FileReference';
import { FileSystemBase } from './FileSystemBase';

const log = getLogger('FileSystemPhone');

/** Milliseconds. */
const bridgeLimit = 10_000;

/** Android adds an extension of its own to a type that it knows. */
const contentTypes: Record<string, string> = { txt: 'text/plain' };

/** Addresses write a blank as "%20"; plain paths don't. */
export const isAddress = (location: string): boolean => /^\w+:/.test(location);

/** A part of a location, as people read it. */
function readable(name: string, location: string): string {
  try {
    return isAddress(location) ? decodeURIComponent(name) : name;
  } catch {
    return name;
  }
}

/** What the phone and tablet apps have in common: they own the files and the dialogs, and know a file by its location. */
export abstract class FileSystemPhone extends FileSystemBase {
  readonly savesToFileReference = true;
  readonly supportsStringRename = false;

  /** The bridge is connected while the program starts. The limit is for the case that this fails. */
  protected async host(): Promise<HostFiles> {
    if (hostFilesPort.current) return hostFilesPort.current;
    return failAfter(bridgeLimit, hostFilesPort.ready(), () => new ErrorFSOperationNotSupported());
  }

  protected referenceTo(location: string, givenName?: string): FileReference {
    const { name, fileExtension } = this.splitLocation(location);
    return newReference(givenName ?? readable(name, location), fileExtension, location, true);
  }

  /** The project reader takes what the app delivers: the text, or its base64 form. */
  async readFile(reference: FileReference): Promise<string> {
    const location = this.locationOf(reference, 'read');
    const host = await this.host();
    try {
      return await host.readNativeFile(location);
    } catch (error) {
      if (await host.doesFileExist(location).catch(() => true)) throw error;
      throw new ErrorFSFileNotFound();
    }
  }

  async writeFile(reference: FileReference, content: string): Promise<void> {
    log.debug('writeFile', reference, content.length);
    const location = this.locationOf(reference, 'write');
    const isWritten = await (await this.host()).writeNativeFile(location, content);
    if (!isWritten) throw new ErrorFSWriteError();
  }

  override async checkFileExists(reference: FileReference): Promise<boolean> {
    const location = this.locationOf(reference, 'check');
    return (await this.host()).doesFileExist(location);
  }

  /** The person may give the file another name in the app's dialog. */
  override async selectCustomFileToSave(
    _fileType: TextKey,
    reference: FileReference,
  ): Promise<FileReference> {
    const contentType = contentTypes[reference.fileExtension] ?? 'application/octet-stream';
    const location = await (await this.host()).selectFileToSave(fileNameOf(reference), contentType);
    if (location === null) throw new ErrorFSUserCanceledOperation();
    const chosen = await this.findFile(location).catch(() => reference);
    return { ...this.referenceTo(location, chosen.name), fileExtension: reference.fileExtension };
  }

  protected abstract findFile(location: string): Promise<FileReference>;
}
