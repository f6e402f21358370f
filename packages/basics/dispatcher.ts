/** One typed event: its owner fires it, anyone may listen. Delivery is synchronous, in the order of registration. */
export class DispatcherEvent<T = void> {
  private callbacks: ((data: T) => void)[] = [];
  private enabled = true;

  registerCallback(callback: (data: T) => void): void {
    this.callbacks.push(callback);
  }

  unregisterCallback(callback: (data: T) => void): void {
    const index = this.callbacks.indexOf(callback);
    if (index >= 0) this.callbacks.splice(index, 1);
  }

  /** Walks a copy of the list, so that a callback may remove itself. A failing callback ends the delivery. */
  fire(data: T): void {
    if (!this.enabled) return;
    for (const callback of [...this.callbacks]) callback(data);
  }

  setEventsEnabled(enabled: boolean): void {
    this.enabled = enabled;
  }

  clearCallbacks(): void {
    this.callbacks = [];
  }
}
