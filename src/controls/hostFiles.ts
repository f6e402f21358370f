import { createPort } from './port';

/** The files of a phone or tablet, as its app hands them out. A location is a text that only the app understands. */
export interface HostFiles {
  /** This and the next answer null when no file was chosen. */
  selectFileToOpen(extension: string): Promise<string | null>;
  selectFileToSave(defaultName: string, contentType: string): Promise<string | null>;
  readNativeFile(file: string): Promise<string>;
  /** Answers whether the file was written. */
  writeNativeFile(file: string, fileData: string): Promise<boolean>;
  renameNativeFile(oldFileUrl: string, newFileUrl: string): Promise<unknown>;
  doesFileExist(fileUrl: string): Promise<boolean>;
  /** The name that people see for the file. */
  getProjectName(file: string, extension: string): Promise<string>;
  /** Takes the document as base64. Settles when the share sheet is done. */
  sharePDF(stringData: string, projectName: string, fileExtension: string): Promise<unknown>;
}

/** Connected by the bridge to the app; on other hosts never. */
export const hostFilesPort = createPort<HostFiles>();
