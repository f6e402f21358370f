/*
 * Opens and renames files through the iOS app, which knows each file by its location. What it
 * shares with the other phone app, such as reading, writing and the dialog for saving, comes from
 * the parent class. Locations are turned into references with referenceTo, without asking the app.
 * References from a bare address or from an earlier run are refused.
 */
import { getLogger } from '../../logger';
import { ErrorFSFileAlreadyExists, ErrorFSFileNotFound, ErrorFSOperationNotSupported } from './errors';
import type { FileReference } from './FileReference';
import { FileSystemPhone, isAddress } from './FileSystemPhone';

const log = getLogger('FileSystemIOS');

/** The iOS app lends a file until the program ends: a location from an earlier run leads nowhere. */
export class FileSystemIOS extends FileSystemPhone {
  protected override readonly hostName = 'iOS';
  override readonly keepsLocations = false;

  protected async choose(): Promise<FileReference> {
    const location = await (await this.host()).selectFileToOpen('');
    // A dialog that was closed also gives null, so here it ends as "file not found" and not as a
    // cancelled choice.
    if (location !== null) return this.referenceTo(location);
    log.error('There was an issue selecting the file');
    throw new ErrorFSFileNotFound();
  }

  /**
   * The parent calls this after the save dialog to learn the name that was chosen. Here the
   * location itself holds that name, so nothing has to be looked up.
   */
  protected findFile = async (location: string): Promise<FileReference> => this.referenceTo(location);

  /** The file moves to the new name in its folder. */
  override async renameFile(reference: FileReference, newName: string): Promise<FileReference> {
    const location = this.locationOf(reference, 'write');
    const host = await this.host();
    const folder = location.slice(0, location.lastIndexOf('/') + 1);
    const ending = reference.fileExtension && `.${reference.fileExtension}`;
    const renamed = folder + (isAddress(location) ? encodeURIComponent(newName) : newName) + ending;
    // The app is asked before anything moves, so a name that is taken leaves both files as they
    // were.
    if (await host.doesFileExist(renamed)) throw new ErrorFSFileAlreadyExists();
    await host.renameNativeFile(location, renamed);
    // The name goes along as it was typed, so it need not be decoded from the location again. The
    // old reference still holds the old location and leads nowhere after the move.
    return this.referenceTo(renamed, newName);
  }

  override async createFileReferenceFromURI(uri: string): Promise<FileReference> {
    log.info('no file reference for', uri);
    throw new ErrorFSOperationNotSupported();
  }
  override async reviveReference(): Promise<FileReference> {
    throw new ErrorFSOperationNotSupported();
  }
}
