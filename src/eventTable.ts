import type { Logger } from './logger';

type Lists<Events extends { [Name in keyof Events]: unknown[] }> = {
  [Name in keyof Events]: ((...args: Events[Name]) => void)[];
};

/** A module's own small table of events: a fixed set of names, each with the arguments that its listeners get. */
export class EventTable<Events extends { [Name in keyof Events]: unknown[] }> {
  private readonly lists: Lists<Events>;

  constructor(
    names: readonly (keyof Events)[],
    private readonly log: Logger,
  ) {
    this.lists = Object.fromEntries(names.map((name) => [name, []])) as unknown as Lists<Events>;
  }

  on<Name extends keyof Events>(name: Name, callback: (...args: Events[Name]) => void): void {
    this.log.debug('on event', name);
    const list = this.lists[name];
    if (list?.includes(callback)) this.log.warn('Duplicate callback.', name, callback.name);
    else list?.push(callback);
  }

  off<Name extends keyof Events>(name: Name, callback: (...args: Events[Name]) => void): void {
    this.log.debug('off event', name);
    const index = this.lists[name]?.indexOf(callback) ?? -1;
    if (index < 0) this.log.warn('Unknown callback.', name, callback.name);
    else this.lists[name].splice(index, 1);
  }

  /** As `on`. Answers the end of the listening. */
  subscribe<Name extends keyof Events>(name: Name, callback: (...args: Events[Name]) => void): () => void {
    this.on(name, callback);
    return () => this.off(name, callback);
  }

  fireEvent<Name extends keyof Events>(name: Name, ...args: Events[Name]): void {
    for (const callback of [...(this.lists[name] ?? [])]) callback(...args);
  }
}
