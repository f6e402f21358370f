import { getLogger } from './logger';
import { isOnline } from './online';
import { PlatformIsDesktop } from './platformInfo';
import { settings } from './settings';
import { currentTargetName } from './targetPlatform';
import record from './version.json';

const log = getLogger('appVersionInfo');

export const appName = record.name;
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

/** Where the content server keeps the change logs of this product line; empty without such a server. */
export const changeLogFolder = (): string =>
  settings.contentServer &&
  `${settings.contentServer}/pelmora/5/changelogs/${currentTargetName.toLowerCase()}`;

/** The change logs of this product line, for the desktop shell's updater; null whenever they cannot be had. */
export async function getAvailableVersion(): Promise<unknown> {
  if (!PlatformIsDesktop || !changeLogFolder() || !(await isOnline())) return null;
  try {
    const response = await fetch(`${changeLogFolder()}/changelogs.json`, { cache: 'no-store' });
    if (!response.ok) throw new Error('fetch response not ok');
    return await response.json();
  } catch (error) {
    log.warn('isUpdateAvailable error', error);
    return null;
  }
}
