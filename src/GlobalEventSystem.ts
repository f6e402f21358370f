/**
 * The program-wide bus. A name is an area and an event joined by a dot, such as "ProjectManager.ProjectLoad"; it exists
 * as soon as somebody registers for it or fires it.
 */
// biome-ignore lint/suspicious/noExplicitAny: each event has arguments of its own, named by the module that fires it
export type BusCallback = (...args: any[]) => void;

export class EventBus {
  private callbacks = new Map<string, BusCallback[]>();

  on(name: string, callback: BusCallback): void {
    const list = this.callbacks.get(name);
    if (!list) this.callbacks.set(name, [callback]);
    else if (!list.includes(callback)) list.push(callback);
  }

  off(name: string, callback: BusCallback): void {
    const rest = this.callbacks.get(name)?.filter((each) => each !== callback);
    if (rest) this.callbacks.set(name, rest);
  }

  /** Every callback has run when this returns. It walks a copy, so that one-shot waiters may remove themselves. */
  fireEvent(name: string, ...args: unknown[]): void {
    for (const callback of [...(this.callbacks.get(name) ?? [])]) callback(...args);
  }
}

export const GlobalEventSystem = new EventBus();
