import record from './version.json';

export const appVersionString = (): string => record.version;
export const sdkVersionKelda = (): string => record.sdkVersionKelda;
export const sdkVersionTorra = (): string => record.sdkVersionTorra;
export const sdkVersionMibo = (): string => record.sdkVersionMibo;
export const sdkVersionMibo2 = (): string => record.sdkVersionMibo2;

const numbers = (version: string) =>
  (version.split('-')[0] ?? '').split('.').map((part) => Number.parseInt(part, 10) || 0);

/** Compares number by number; a missing part counts as 0. The build suffix after the hyphen does not count. */
export function isNewerVersion(version: string, than: string): boolean {
  const first = numbers(version);
  const second = numbers(than);
  for (let index = 0; index < Math.max(first.length, second.length); index++) {
    const difference = (first[index] ?? 0) - (second[index] ?? 0);
    if (difference !== 0) return difference > 0;
  }
  return false;
}

const isDigits = (text: string | undefined) => text !== undefined && /^\d+$/.test(text);

/** The version as people see it: major, minor and patch, or "N/A". */
export function formatAppVersionString(version?: string | null): string {
  const [major, minor, patch] = (version?.split('-')[0] ?? '').split('.');
  if (!isDigits(major)) return 'N/A';
  return [major, isDigits(minor) ? minor : '0', isDigits(patch) ? patch : '0'].join('.');
}
