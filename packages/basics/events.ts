type Listener<Args extends unknown[]> = (...args: Args) => void;

/** Hears of a listener that is added twice, or taken away without being there. */
interface Warn {
  warn(...words: unknown[]): void;
}

/**
 * Named events, each with the arguments that its listeners get. A listener is there once, however often it is added. All are
 * called before `fireEvent` returns, in the order in which they were added. Changes to the list count from the next event on.
 */
export class EventTable<Events extends { [Name in keyof Events]: unknown[] }> {
  // The lists are replaced and never changed.
  private readonly lists: { [Name in keyof Events]?: Listener<Events[Name]>[] } = {};

  constructor(private readonly eventLog?: Warn) {}

  on<Name extends keyof Events>(name: Name, callback: Listener<Events[Name]>): void {
    const list = this.lists[name] ?? [];
    if (list.includes(callback)) this.eventLog?.warn('Duplicate callback.', name, callback.name);
    else this.lists[name] = [...list, callback];
  }

  off<Name extends keyof Events>(name: Name, callback: Listener<Events[Name]>): void {
    const list = this.lists[name] ?? [];
    if (list.includes(callback)) this.lists[name] = list.filter((each) => each !== callback);
    else this.eventLog?.warn('Unknown callback.', name, callback.name);
  }

  /** As `on`. Answers the end of the listening. */
  subscribe<Name extends keyof Events>(name: Name, callback: Listener<Events[Name]>): () => void {
    this.on(name, callback);
    return () => this.off(name, callback);
  }

  fireEvent<Name extends keyof Events>(name: Name, ...args: Events[Name]): void {
    for (const callback of this.lists[name] ?? []) this.call(name, callback, args);
  }

  /** A listener that fails ends the delivery, where a table has no other rule. */
  protected call<Name extends keyof Events>(
    _name: Name,
    callback: Listener<Events[Name]>,
    args: Events[Name],
  ) {
    callback(...args);
  }
}
