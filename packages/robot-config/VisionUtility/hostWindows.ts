/** The two hosts that give the utility a window of its own, behind one face. */

export interface UtilityWindow {
  /**
   * The window object of the opened page, to which messages are posted and against which their
   * source is compared.
   */
  readonly page: Window;
  focus(): void;
  close(): void;
  onClosed(listener: () => void): void;
}

interface AppWindow {
  contentWindow: Window;
  focus(): void;
  close(): void;
  onClosed: { addListener(listener: () => void): void };
}
interface ShellWindow {
  window: Window;
  focus(): void;
  close(force: boolean): void;
  on(event: 'closed', listener: () => void): void;
}
type Opens<Made> = (page: string, options: object, handOver: (made: Made) => void) => void;

/**
 * `nw` is optional because its presence decides between the hosts. `chrome` is taken for granted,
 * so a host with neither throws here, and the caller of `openUtilityWindow` has to catch it.
 */
const host = globalThis as unknown as {
  nw?: { Window: { open: Opens<ShellWindow> } };
  chrome: { app: { window: { create: Opens<AppWindow> } } };
};

const page = 'vision_utility/orvanevision_chrome/kts_vision.html';
const [width, height] = [1024, 483];

function _openChrome(handOver: (made: UtilityWindow) => void): void {
  const outerBounds = {
    width,
    minWidth: width,
    maxWidth: width,
    height: 435,
    minHeight: height,
    maxHeight: height,
  };
  host.chrome.app.window.create(page, { outerBounds, frame: { type: 'none' } }, (made) =>
    handOver({
      page: made.contentWindow,
      // Wrapped in a function so that the host's method is still called on its own window object.
      focus: () => made.focus(),
      close: () => made.close(),
      onClosed: (listener) => made.onClosed.addListener(listener),
    }),
  );
}

function _openLegacyShell(handOver: (made: UtilityWindow) => void): void {
  host.nw?.Window.open(page, { width, height }, (made) =>
    handOver({
      page: made.window,
      focus: () => made.focus(),
      // Forced, so that the page cannot hold the closing up. The launcher opens the next sensor's
      // window only once the closed event has come.
      close: () => made.close(true),
      onClosed: (listener) => made.on('closed', listener),
    }),
  );
}

/** The older desktop shell is known by its global object; every other host counts as the browser-app runtime. */
export const openUtilityWindow = (handOver: (made: UtilityWindow) => void): void =>
  (host.nw ? _openLegacyShell : _openChrome)(handOver);
