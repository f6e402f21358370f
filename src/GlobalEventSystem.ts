import type { BusEvents } from './events';
import { getLogger } from './logger';

const log = getLogger('events');

type Callback<Arguments extends unknown[]> = (...args: Arguments) => void;

/** A bus for news. `Events` gives each name, an area and an event joined by a dot, with the arguments that it carries. */
export class EventBus<Events extends { [Name in keyof Events]: unknown[] }> {
  private readonly callbacks: { [Name in keyof Events]?: Callback<Events[Name]>[] } = {};

  on<Name extends keyof Events>(name: Name, callback: Callback<Events[Name]>): void {
    const list = this.callbacks[name] ?? [];
    if (!list.includes(callback)) this.callbacks[name] = [...list, callback];
  }

  off<Name extends keyof Events>(name: Name, callback: Callback<Events[Name]>): void {
    this.callbacks[name] = this.callbacks[name]?.filter((each) => each !== callback);
  }

  /** As `on`; answers the end of the listening. */
  subscribe<Name extends keyof Events>(name: Name, callback: Callback<Events[Name]>): () => void {
    this.on(name, callback);
    return () => this.off(name, callback);
  }

  /**
   * Every callback has run when this returns. Lists are replaced and never changed, so one-shot waiters may remove themselves.
   * A callback's failure is its own: the next one may be the runner that has to hear that its robot is gone.
   */
  fireEvent<Name extends keyof Events>(name: Name, ...args: Events[Name]): void {
    for (const callback of this.callbacks[name] ?? []) {
      try {
        callback(...args);
      } catch (error) {
        log.error(`a listener of ${String(name)} has failed`, error);
      }
    }
  }
}

/** The program-wide bus. */
export const GlobalEventSystem = new EventBus<BusEvents>();
