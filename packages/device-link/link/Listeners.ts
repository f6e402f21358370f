type Listener<Args extends unknown[]> = (...args: Args) => void;

/** Listener lists by event name. A listener may remove itself while it is called. */
export class Listeners<Events extends { [Name in keyof Events]: unknown[] }> {
  private readonly eventCallbacks: { [Name in keyof Events]?: Listener<Events[Name]>[] } = {};

  on<Name extends keyof Events>(name: Name, callback: Listener<Events[Name]>): void {
    this.eventCallbacks[name] = [...(this.eventCallbacks[name] ?? []), callback];
  }

  off<Name extends keyof Events>(name: Name, callback: Listener<Events[Name]>): void {
    this.eventCallbacks[name] = this.eventCallbacks[name]?.filter((each) => each !== callback);
  }

  fireEvent<Name extends keyof Events>(name: Name, ...args: Events[Name]): void {
    for (const callback of this.eventCallbacks[name] ?? []) callback(...args);
  }
}
