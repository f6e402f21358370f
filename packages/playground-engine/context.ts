/*
 * Loads an engine build on demand and stands between it and the page: commands go in, notices come
 * out to listeners. `show` starts the loading, and what is sent before it ends is queued. `quit`
 * lets go of engine and element, which also tells a load still under way that it is no longer
 * wanted.
 */
import type {
  EngineAddresses,
  EngineCommand,
  EngineHost,
  EngineLoader,
  EngineMessage,
  RunningEngine,
} from './protocol';

interface Notices {
  progress: number;
  message: EngineMessage;
  error: unknown;
}

/** One engine build, known only by its four addresses. Commands wait here until it has been loaded. */
export class EngineContext {
  private engine: RunningEngine | undefined;
  private element: HTMLElement | undefined;
  private waiting: EngineCommand[] = [];
  private isFullscreen = false;
  private readonly listeners: { [Name in keyof Notices]: Set<(value: Notices[Name]) => void> } = {
    progress: new Set(),
    message: new Set(),
    error: new Set(),
  };

  constructor(readonly config: EngineAddresses) {}

  /** Answers the operation that ends the listening. */
  on<Name extends keyof Notices>(name: Name, listener: (value: Notices[Name]) => void): () => void {
    this.listeners[name].add(listener);
    return () => void this.listeners[name].delete(listener);
  }

  private tell<Name extends keyof Notices>(name: Name, value: Notices[Name]): void {
    // Goes through a copy, so a listener that adds or ends listening during the call does not
    // change this round.
    for (const listener of [...this.listeners[name]]) listener(value);
  }

  /** Loads the build and lets it draw into the element. A failure is told as an error notice. */
  async show(element: HTMLElement, host: EngineHost): Promise<HTMLCanvasElement | undefined> {
    this.element = element;
    // Applies a choice made before there was an element to carry the class.
    this.setFullscreen(this.isFullscreen);
    try {
      const loader: EngineLoader = await import(/* @vite-ignore */ this.config.loaderUrl);
      const engine = await loader.loadEngine({
        ...this.config,
        ...host,
        element,
        onProgress: (fraction) => this.tell('progress', fraction),
        onMessage: (message) => this.tell('message', message),
        onError: (error) => this.tell('error', error),
      });
      // During the loading `quit` or a `show` with another element may have run. The late engine
      // is then ended and never stored.
      if (this.element !== element) {
        engine.quit();
        return undefined;
      }
      this.engine = engine;
      // `splice(0)` empties the queue while handing it over in the order of sending, so no command
      // is sent twice.
      for (const command of this.waiting.splice(0)) engine.send(command);
      return engine.surface;
    } catch (error) {
      this.tell('error', error);
      return undefined;
    }
  }

  /** The engine fills its page. */
  setFullscreen(isFullscreen: boolean): void {
    this.isFullscreen = isFullscreen;
    this.element?.classList.toggle('is_fullscreen', isFullscreen);
  }

  send(command: EngineCommand): void {
    if (this.engine) this.engine.send(command);
    else this.waiting.push(command);
  }

  screenshot(): string | null {
    // `||` also turns an empty string into null.
    return this.engine?.screenshot() || null;
  }

  retranslate(): void {
    this.engine?.retranslate();
  }

  quit(): void {
    this.engine?.quit();
    this.engine = undefined;
    this.element = undefined;
  }
}
