/** The two forms of a project file: the project's JSON text, or a zip archive that also carries pictures and sounds. */
import type { Unzipped } from 'fflate';
import type { MediaSlot } from '../../controls/projectMedia';
import { bufferStartsWith, fromBase64 } from '../../helpers';
import { DamagedProjectError, NoProjectError } from './ProjectRecord';

const metadataEntry = 'metadata.json';
const projectEntry = 'project.json';
const slotNamesEntry = 'slotNames.json';
const slotKey = /^(?:image|sound)(?:[1-9]|10)$/;
const mediaEntry = /^media\/((?:image|sound)(?:[1-9]|10))\.(?:png|mp3)$/;

/** Twenty pictures and sounds stay far below this; an archive that unpacks to more was not made here. */
const mostBytes = 64 * 1024 * 1024;
const mostEntries = 200;

const zipSignature = [0x50, 0x4b, 0x03, 0x04];

const decode = (bytes: Uint8Array) => new TextDecoder().decode(bytes);
const encode = (text: string) => new TextEncoder().encode(text);

/** Standard base64 as bytes, one for each decoded character. */
export function bytesFromBase64(text: string): Uint8Array<ArrayBuffer> {
  try {
    return fromBase64(text.trim());
  } catch {
    throw new NoProjectError('The file is neither a project nor base64 text.');
  }
}

export const isArchive = (bytes: ArrayBuffer): boolean => bufferStartsWith(bytes, zipSignature);

export interface ProjectFile {
  text: string;
  /** Pictures and sounds; a plain file has none. */
  media: MediaSlot[];
}

/** A file's own bytes. Some hosts deliver and take them as base64 text. */
export function bytesOf(content: string | ArrayBuffer): Uint8Array<ArrayBuffer> {
  if (typeof content !== 'string')
    return isArchive(content) ? new Uint8Array(content) : bytesOf(decode(new Uint8Array(content)));
  const text = content.replace(/^\uFEFF/, '').trim();
  if (text === '') throw new DamagedProjectError('The file is empty.');
  return text.startsWith('{') ? encode(text) : bytesOf(bytesFromBase64(text).buffer);
}

/** Reads either form. `checkMinVersion` may refuse a zipped project before anything else in it is unpacked. */
export async function readProjectFile(
  content: string | ArrayBuffer,
  checkMinVersion: (minVersion: string) => void,
): Promise<ProjectFile> {
  const bytes = bytesOf(content);
  return isArchive(bytes.buffer) ? readArchive(bytes, checkMinVersion) : { text: decode(bytes), media: [] };
}

async function readArchive(
  archive: Uint8Array,
  checkMinVersion: (minVersion: string) => void,
): Promise<ProjectFile> {
  const { unzipSync } = await import('fflate');
  const unpack = (isWanted: (name: string) => boolean): Unzipped => {
    let entries = 0;
    let bytes = 0;
    try {
      return unzipSync(archive, {
        filter({ name, originalSize }) {
          if (isWanted(name)) bytes += originalSize;
          if (++entries > mostEntries || bytes > mostBytes) throw new Error('The archive holds too much.');
          return isWanted(name);
        },
      });
    } catch (error) {
      throw new DamagedProjectError(String(error));
    }
  };
  const readFields = (bytes: Uint8Array | undefined): Record<string, unknown> => {
    try {
      return Object(JSON.parse(decode(bytes ?? encode('{}'))));
    } catch (error) {
      throw new DamagedProjectError(String(error));
    }
  };
  const { minVersion } = readFields(unpack((name) => name === metadataEntry)[metadataEntry]);
  if (typeof minVersion === 'string') checkMinVersion(minVersion);

  const isOurs = (name: string) => [projectEntry, slotNamesEntry].includes(name) || mediaEntry.test(name);
  const entries = unpack(isOurs);
  const project = entries[projectEntry];
  if (!project) throw new NoProjectError('The archive holds no project.');
  const names = readFields(entries[slotNamesEntry]);
  const files = new Map(Object.entries(entries).map(([name, data]) => [mediaEntry.exec(name)?.[1], data]));
  const media = [...new Set([...files.keys(), ...Object.keys(names)])].flatMap((slot): MediaSlot[] => {
    if (!slot || !slotKey.test(slot)) return [];
    const userName = names[slot];
    const data = files.get(slot) ?? new Uint8Array();
    return [{ slot, data, ...(typeof userName === 'string' && { userDefinedName: userName }) }];
  });
  return { text: decode(project), media };
}

export async function writeArchive(
  text: string,
  minVersion: string,
  media: MediaSlot[],
): Promise<ArrayBuffer> {
  const { zipSync } = await import('fflate');
  const names = Object.fromEntries(media.map(({ slot, userDefinedName }) => [slot, userDefinedName]));
  const entries = {
    [metadataEntry]: encode(JSON.stringify({ minVersion })),
    [projectEntry]: encode(text),
    [slotNamesEntry]: encode(JSON.stringify(names)),
    // The data are compressed already.
    ...Object.fromEntries(
      media
        .filter(({ data }) => data.length > 0)
        .map(({ slot, data }) => [
          `media/${slot}.${slot.startsWith('image') ? 'png' : 'mp3'}`,
          [data, { level: 0 }] as const,
        ]),
    ),
  };
  // The same project gives the same bytes at any time.
  const archive = zipSync(entries, { mtime: '2000-01-01' });
  return archive.slice().buffer as ArrayBuffer;
}
