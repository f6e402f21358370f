import { isNewerVersion } from '../../appVersionInfo';

/** The version of the file layout that this program writes. */
export const FILE_FORMAT_VERSION = '4.60.0';

/** Tells by its sign which version is higher. An empty text is neither lower nor higher than any version. */
export const versionCompare = (a: string, b: string): number =>
  a === '' || b === '' ? 0 : Number(isNewerVersion(a, b)) - Number(isNewerVersion(b, a));

/** "4.67.0-6" is version 4.67.0. */
export const withoutSuffix = (version: string | undefined): string => version?.split('-')[0] ?? '';

/** Files of the first programs carry no version of the program. */
export const isBelow = (version: string | undefined, limit: string): boolean =>
  withoutSuffix(version) === '' || isNewerVersion(limit, version ?? '');
