import { fetchBytes } from '@pelmora/basics';
import { NimbrelFirmwareChannelType, OrvaneVersion } from '@pelmora/device-vocabulary';
import { getLog } from '../log';

const log = getLog('OrvaneFW');

export interface CatalogEntry {
  /** The package's file name without ".nimbrel". */
  name: string;
  major: number;
  minor: number;
  build: number;
  /** 0 marks a release. */
  beta: number;
  type: NimbrelFirmwareChannelType;
}

export const versionOf = ({ major, minor, build, beta }: CatalogEntry) =>
  new OrvaneVersion(major, minor, build, beta);

/** One entry on each line. Whatever has not an entry's form, such as a school's login page, gives none. */
export function parseCatalog(text: string, type = NimbrelFirmwareChannelType.PUBLIC): CatalogEntry[] {
  return text.split('\n').flatMap((line) => {
    const name = line.trim();
    const match = /^(?:NIMBREL_[A-Z0-9]+_)?(\d+)_(\d+)_(\d+)_(\d+)$/.exec(name);
    if (!match) return [];
    const [major = 0, minor = 0, build = 0, beta = 0] = match.slice(1).map(Number);
    return [{ name, major, minor, build, beta, type }];
  });
}

/** Milliseconds in which a server must send something, however slow the line is. */
const silenceLimit = 30_000;

export const fetchFile = (
  address: string,
  progress?: (fraction: number) => void,
  cache?: RequestCache,
): Promise<Uint8Array<ArrayBuffer>> =>
  fetchBytes(address, silenceLimit, {
    cache,
    progress: (received, size) => size > 0 && progress?.(Math.min(1, received / size)),
  });

export const fetchText = async (address: string, cache?: RequestCache): Promise<string> =>
  new TextDecoder().decode(await fetchFile(address, undefined, cache));

/** The version of a catalog's last entry; nothing when there is no server, or no catalog on it. */
export async function readCatalogVersion(server: string, path: string, cache?: RequestCache) {
  if (!server) return null;
  try {
    const entry = parseCatalog(await fetchText(`${server}/${path}`, cache)).at(-1);
    if (!entry) throw new Error(`${path} is no catalog`);
    log.debug('newest firmware:', entry.name);
    return versionOf(entry);
  } catch (error) {
    log.warn('Pulling firmware version error:', error);
    return null;
  }
}
