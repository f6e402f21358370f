import { log } from './log';

/** One event: called in the order of registration, on a copy of the list, so that a callback may remove itself. */
export class DispatcherEvent<T> {
  private callbacks: ((data: T) => void)[] = [];

  registerCallback(callback: (data: T) => void): void {
    this.callbacks.push(callback);
  }

  unregisterCallback(callback: (data: T) => void): void {
    const index = this.callbacks.indexOf(callback);
    if (index >= 0) this.callbacks.splice(index, 1);
  }

  fire(data: T): void {
    for (const callback of [...this.callbacks]) callback(data);
  }
}

/** A set of handlers that hear every change. One that fails is logged and does not keep the others from hearing. */
export class ChangeDispatcher<Args extends unknown[]> {
  private readonly handlers = new Set<(...args: Args) => void>();

  register(handler: (...args: Args) => void): void {
    this.handlers.add(handler);
  }

  removeHandler(handler: (...args: Args) => void): void {
    if (!this.handlers.delete(handler)) log.debug('This handler was not registered:', handler.name);
  }

  onChange(...args: Args): void {
    for (const handler of [...this.handlers]) {
      try {
        handler(...args);
      } catch (error) {
        log.error('A handler of a configuration change failed:', error);
      }
    }
  }
}

/** A small table of named events, each with arguments of its own. */
export class EventTable<Events extends { [Name in keyof Events]: unknown[] }> {
  private readonly lists: { [Name in keyof Events]?: ((...args: Events[Name]) => void)[] } = {};

  on<Name extends keyof Events>(name: Name, callback: (...args: Events[Name]) => void): void {
    const list = this.lists[name] ?? [];
    if (list.includes(callback)) log.warn('Duplicate callback.', name, callback.name);
    else this.lists[name] = [...list, callback];
  }

  off<Name extends keyof Events>(name: Name, callback: (...args: Events[Name]) => void): void {
    const list = this.lists[name] ?? [];
    if (list.includes(callback)) this.lists[name] = list.filter((each) => each !== callback);
    else log.warn('Unknown callback.', name, callback.name);
  }

  fireEvent<Name extends keyof Events>(name: Name, ...args: Events[Name]): void {
    for (const callback of this.lists[name] ?? []) callback(...args);
  }
}
