import { getLogger } from '../logger';
import { PlatformIsAndroid, PlatformIsDesktop, PlatformIsIOS } from '../platformInfo';

const log = getLogger('startHost');

/** Called once at the start. In a plain browser there is nothing to do, and nothing more is loaded. */
export async function startHost(firstProject: Promise<unknown>): Promise<void> {
  try {
    if (PlatformIsAndroid || PlatformIsIOS) await (await import('./startPhone')).startPhone();
    if (PlatformIsDesktop) await (await import('./startDesktop')).startDesktop(firstProject);
  } catch (error) {
    log.error('the program is not fully joined to its host:', error);
  }
}
