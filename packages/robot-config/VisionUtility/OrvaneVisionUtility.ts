/**
 * Opens the older vision sensor's utility in a window of its own, for one sensor at a time.
 *
 * To the page go { type: "config", value: { config, name, port, texts } }, { type: "name", value } and
 * { type: "invalid", value: the message }. From it come { type: "config", value: the inner record } and
 * { type: "constructors", value: C++ text }.
 */
import { log } from '../log';
import type { VisionRequest, VisionUtilityLauncher } from '../Manager/vision';
import { translate as t } from '../settings';
import { readConstructors, validateConfig } from '../Vision/configInput';
import { getDefaultConfig, readVisionConfig } from '../Vision/visionConfig';
import { openUtilityWindow, type UtilityWindow } from './hostWindows';

type Closed = (name: string) => void;

const pageTexts = [
  'title',
  'brightness',
  'signature',
  'range',
  'codes',
  'constructors',
  'read',
  'keep',
  'close',
  'kept',
];

function editable(config: string) {
  try {
    return readVisionConfig(config);
  } catch {
    return getDefaultConfig().config;
  }
}

export class OrvaneVisionUtility implements VisionUtilityLauncher {
  private visionSensorConfig?: VisionRequest;
  /** Set from the asking on; `window` once the host has handed it over. A rename leaves `InstanceName` as it is. */
  private vision_window?: { InstanceName: string; window?: UtilityWindow; afterClosing: Closed[] };
  private closedCallback?: Closed;

  constructor(private readonly onConfig: (config: string) => void) {}

  get openWindow(): Window | null {
    return this.vision_window?.window?.page ?? null;
  }

  open(request: VisionRequest | undefined, closedCallback: Closed): void {
    if (!request) return void log.error('vision config is missing!');
    if (!request.name) log.error('vision instance name is missing!');
    this.visionSensorConfig = { ...request };
    const shown = this.vision_window;
    if (shown && (shown.InstanceName !== request.name || shown.afterClosing.length > 0))
      return void this.close(() => this.open(request, closedCallback));
    this.closedCallback = closedCallback;
    if (shown) shown.window?.focus();
    else this.openNew(request.name);
  }

  private openNew(InstanceName: string): void {
    const asked: NonNullable<typeof this.vision_window> = { InstanceName, afterClosing: [] };
    this.vision_window = asked;
    try {
      openUtilityWindow((made) => {
        asked.window = made;
        globalThis.addEventListener('message', this._handleMessages);
        made.onClosed(() => {
          globalThis.removeEventListener('message', this._handleMessages);
          this.vision_window = undefined;
          for (const callback of [this.closedCallback, ...asked.afterClosing]) callback?.(InstanceName);
        });
        if (asked.afterClosing.length > 0) return made.close();
        // Hosts hand a window over before or after its page has loaded.
        made.page.addEventListener('load', () => this.postConfig());
        this.postConfig();
      });
    } catch (error) {
      this.vision_window = undefined;
      throw new Error(`vision launcher failed to init with error: ${error}`);
    }
  }

  close(callback: Closed): void {
    if (!this.vision_window) return void callback(this.visionSensorConfig?.name ?? '');
    this.vision_window.afterClosing.push(callback);
    this.vision_window.window?.close();
  }

  changeName(previousName: string, newName: string): void {
    if (this.visionSensorConfig?.name !== previousName) return;
    this.visionSensorConfig.name = newName;
    if (!this.openWindow) throw new Error('failed to rename: no window is open');
    this.post('name', newName);
  }

  /** A page that was read from a file has no origin to name. */
  private post(type: string, value: unknown): void {
    const { origin, protocol } = globalThis.location;
    this.openWindow?.postMessage({ type, value }, origin === 'null' || protocol === 'file:' ? '*' : origin);
  }

  private postConfig(): void {
    const { config = '', name, port } = this.visionSensorConfig ?? {};
    const texts = Object.fromEntries(pageTexts.map((key) => [key, t(`vision.window.${key}`)]));
    this.post('config', { config: editable(config), name, port, texts });
  }

  /** A window that is closing speaks for a sensor that is no longer the open one. */
  private _handleMessages = ({ source, data }: MessageEvent): void => {
    const request = this.visionSensorConfig;
    if (!request || !source || source !== this.openWindow || this.vision_window?.afterClosing.length) return;
    if (data?.type !== 'config' && data?.type !== 'constructors') return;
    const answer = validateConfig(
      JSON.stringify(data.type === 'config' ? data.value : readConstructors(String(data.value))),
    );
    if (!answer.isValid) return void this.post('invalid', answer.msg);
    request.config = answer.config;
    this.onConfig(answer.config);
    this.postConfig();
  };
}
