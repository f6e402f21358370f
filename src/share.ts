/** Hands files to the user as downloads. Nothing reports back whether a download was kept. */
import { getLogger } from './logger';
import { currentPlatform, Platform } from './platformInfo';

const log = getLogger('share');

/** Long enough for a slow browser to start reading what the link offers. */
const offeredFor = 60_000;

export function downloadFile(filename: string, content: BlobPart, mimeType: string): void {
  // The browsers cut off or refuse large data addresses; an object address takes any size.
  const address = URL.createObjectURL(new Blob([content], { type: mimeType }));
  const link = document.createElement('a');
  link.href = address;
  link.download = filename;
  link.hidden = true;
  document.body.append(link);
  link.click();
  link.remove();
  setTimeout(() => URL.revokeObjectURL(address), offeredFor);
}

export const downloadShareTextFile = (filename: string, text: string): void =>
  downloadFile(filename, text, 'text/plain;charset=utf-8');

export const downloadSharePdfFile = (filename: string, content: BlobPart): void =>
  downloadFile(filename, content, 'application/pdf');

/** What a text project offers for sharing: its source alone. */
export interface SharedText {
  projectName: string;
  getShareFileContentString(): Promise<string>;
  /** With the dot. */
  getShareFileExtension(): string;
}

/** These hosts have no downloads in the page. */
const withoutDownloads = [
  Platform.LegacyShellWindows,
  Platform.LegacyShellmacOS,
  Platform.ChromeOS,
  Platform.iOS,
  Platform.Android,
];

/** Answers whether a download has begun. */
export async function generateShareTextFile(
  project: SharedText,
  platform: Platform = currentPlatform,
): Promise<boolean> {
  if (withoutDownloads.includes(platform)) {
    log.info('this host shares no text files from the page');
    return false;
  }
  const text = await project.getShareFileContentString();
  downloadShareTextFile(project.projectName + project.getShareFileExtension(), text);
  return true;
}
