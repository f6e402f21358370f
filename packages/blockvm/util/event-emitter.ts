import { EventTable } from '@pelmora/basics';

/** The machine's objects tell their news under these two names. */
export class EventEmitter<Events extends { [Name in keyof Events]: unknown[] }> {
  private readonly events = new EventTable<Events>();

  /** Answers the operation that ends the listening. */
  on<Name extends keyof Events>(name: Name, listener: (...args: Events[Name]) => void): () => void {
    return this.events.subscribe(name, listener);
  }

  emit<Name extends keyof Events>(name: Name, ...args: Events[Name]): void {
    this.events.fireEvent(name, ...args);
  }
}
