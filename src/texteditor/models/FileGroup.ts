import type { FileType } from '../languages/identifiers';
import { File } from './File';

/** The four texts of one language. */
export class FileGroup {
  /** The robot's declarations, for completion. */
  readonly headerFile: File;
  /** The program that the blocks make. */
  readonly viewerFile: File;
  /** The program of a text project. */
  readonly editorFile: File;
  /** The text of the block that is being edited. */
  readonly blockFile: File;

  constructor(fileType: FileType, fileExt: string) {
    this.headerFile = new File(`header.${fileExt}`, fileType);
    this.viewerFile = new File(`viewer_main.${fileExt}`, fileType);
    this.viewerFile.name = `main.${fileExt}`;
    this.viewerFile.isBufferReadOnly = true;
    this.editorFile = new File(`main.${fileExt}`, fileType);
    this.blockFile = new File(`blockeditor.${fileExt}`, fileType);
  }

  get files(): File[] {
    return [this.headerFile, this.viewerFile, this.editorFile, this.blockFile];
  }
}
