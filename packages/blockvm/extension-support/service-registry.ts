/**
 * Keeps providers by name and calls their methods by name. Setting a name again replaces its
 * provider, and a call without a matching method throws.
 */
type Provider = object;

/** Lets the machine's parts call each other by name. */
export class ServiceRegistry {
  readonly services = new Map<string, Provider>();

  setServiceSync(name: string, provider: Provider): void {
    this.services.set(name, provider);
  }

  async setService(name: string, provider: Provider): Promise<void> {
    this.setServiceSync(name, provider);
  }

  callSync(name: string, method: string, ...args: unknown[]): unknown {
    const provider = this.services.get(name) as Record<string, unknown> | undefined;
    const operation = provider?.[method];
    if (typeof operation !== 'function') throw new Error(`No service offers ${name}.${method}`);
    return operation.apply(provider, args);
  }

  /**
   * Being async, it turns an exception from `callSync` into a rejected promise.
   */
  async call(name: string, method: string, ...args: unknown[]): Promise<unknown> {
    return this.callSync(name, method, ...args);
  }
}
