type Listeners<Events extends Record<keyof Events, unknown[]>> = {
  [Name in keyof Events]?: ((...args: Events[Name]) => void)[];
};

/** Named events, each with arguments of its own. Delivery is synchronous, on a copy of the list. */
export class EventEmitter<Events extends Record<keyof Events, unknown[]>> {
  private readonly listeners: Listeners<Events> = {};

  /** Answers the operation that ends the listening. */
  on<Name extends keyof Events>(name: Name, listener: (...args: Events[Name]) => void): () => void {
    this.listeners[name] = [...(this.listeners[name] ?? []), listener];
    return () => {
      this.listeners[name] = this.listeners[name]?.filter((each) => each !== listener);
    };
  }

  emit<Name extends keyof Events>(name: Name, ...args: Events[Name]): void {
    for (const listener of this.listeners[name] ?? []) listener(...args);
  }
}
