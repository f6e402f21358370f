/** The version of the file layout that this program writes. */
export const FILE_FORMAT_VERSION = '4.60.0';

const numbers = (version: string) => version.split('.').map((part) => Number.parseInt(part, 10) || 0);

/**
 * Orders two dotted versions number by number; a missing number counts as 0. An empty text is neither lower nor higher
 * than any version. Build suffixes are dropped by the callers.
 */
export function versionCompare(a: string, b: string): number {
  if (a === '' || b === '') return 0;
  const first = numbers(a);
  const second = numbers(b);
  for (let index = 0; index < Math.max(first.length, second.length); index++) {
    const difference = (first[index] ?? 0) - (second[index] ?? 0);
    if (difference !== 0) return difference;
  }
  return 0;
}

/** "4.67.0-6" is version 4.67.0. */
export const withoutSuffix = (version: string | undefined): string => version?.split('-')[0] ?? '';

/** Files of the first programs carry no version of the program. */
export const isBelow = (version: string | undefined, limit: string): boolean =>
  withoutSuffix(version) === '' || versionCompare(withoutSuffix(version), limit) < 0;
