/**
 * A service that a higher layer offers to lower ones. The higher layer connects its implementation when it loads; until
 * then callers find nothing, or wait for it.
 */
export interface Port<Service> {
  readonly current: Service | undefined;
  connect(service: Service): void;
  /** Settles as soon as the service is there. */
  ready(): Promise<Service>;
}

export function createPort<Service>(): Port<Service> {
  let service: Service | undefined;
  let announce: (service: Service) => void = () => {};
  const whenReady = new Promise<Service>((resolve) => {
    announce = resolve;
  });
  return {
    get current() {
      return service;
    },
    connect(given) {
      service = given;
      announce(given);
    },
    ready: () => (service ? Promise.resolve(service) : whenReady),
  };
}
