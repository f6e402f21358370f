import { EventTable } from '@pelmora/basics';
import type { BusEvents } from './events';
import { getLogger } from './logger';

const log = getLogger('events');

/** A bus for news. `Events` gives each name, an area and an event joined by a dot, with the arguments that it carries. */
export class EventBus<Events extends { [Name in keyof Events]: unknown[] }> extends EventTable<Events> {
  /** A listener's failure is its own: the next one may be the runner that has to hear that its robot is gone. */
  protected override call<Name extends keyof Events>(
    name: Name,
    callback: (...args: Events[Name]) => void,
    args: Events[Name],
  ): void {
    try {
      callback(...args);
    } catch (error) {
      log.error(`a listener of ${String(name)} has failed`, error);
    }
  }
}

/** The program-wide bus. */
export const GlobalEventSystem = new EventBus<BusEvents>();
