/** Opens the vision utilities: the AI vision dialog of the host, and the older one, which has a window of its own. */
import { log } from '../log';
import { currentPlatform, Platform } from '../platformInfo';
import { type AIVisionUpdate, RCSettings, translate } from '../settings';

export interface VisionRequest {
  /** The sensor's setting `config`. */
  config: string;
  name: string;
  port: number;
}

export interface VisionUtilityLauncher {
  open(request: VisionRequest, closedCallback: (name: string) => void): void;
  close(callback: (name: string) => void): void;
  changeName(previousName: string, newName: string): void;
  /** The utility's window while it is open. */
  readonly openWindow: MessageEventSource | null;
}

/** Makes the launcher; it gets the callback that takes the new configuration of the open sensor. */
type LauncherMaker = (onConfig: (config: string) => void) => VisionUtilityLauncher;

let makeLauncher: LauncherMaker | null = null;
let launcher: VisionUtilityLauncher | null = null;
let open: { name: string; onConfig: (config: string) => void } | null = null;

export const registerVisionUtility = (maker: LauncherMaker): void => {
  makeLauncher = maker;
};

const closed = (name: string): void => {
  if (open?.name === name) open = null;
};

/** Only these hosts can open the utility's window. */
const hosts: Platform[] = [Platform.LegacyShellWindows, Platform.LegacyShellmacOS, Platform.ChromeOS];

export function initVisionUtility(platform: Platform = currentPlatform): void {
  if (launcher || !makeLauncher || !hosts.includes(platform)) return;
  const made = makeLauncher((config) => open?.onConfig(config));
  launcher = made;
  if (platform !== Platform.ChromeOS) return;
  // The app lives as long as its window; the utility asks for the end of both. Nobody else may.
  window.addEventListener('message', ({ data, source }: MessageEvent) => {
    if (data !== 'close' || source === null || source !== made.openWindow) return;
    made.close(closed);
    window.close();
  });
}

/** Edits the configuration of one vision sensor; the callback gets each new one as text. */
export function openVIZSensor(request: VisionRequest, callback: (config: string) => void): void {
  if (!launcher) {
    log.warn('This host has no vision utility.');
    return;
  }
  open = { name: request.name, onConfig: callback };
  launcher.open(request, closed);
}

export const hasVisionUtility = (): boolean => launcher !== null;

export function renameVizSensor(previousName: string, newName: string): void {
  if (launcher?.openWindow) launcher.changeName(previousName, newName);
}

export function closeVizSensor(): void {
  if (open) launcher?.close(closed);
}

/** Edits the settings of one AI vision sensor; the callback gets the new ones, or null when the user cancels. */
export function openAIVisionUtility(
  currentConfig: unknown,
  updateCallback: AIVisionUpdate,
  platform: Platform = currentPlatform,
): void {
  const isPhone = platform === Platform.iOS || platform === Platform.Android;
  if (RCSettings.AIVisionUtility && !isPhone) {
    RCSettings.AIVisionUtility(currentConfig, updateCallback);
    return;
  }
  if (!RCSettings.AIVisionUtility) log.error('AIVisionUtility has not yet been set...');
  RCSettings.userPrompts?.alert(translate('No AI Vision'));
}
