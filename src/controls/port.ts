/**
 * A service that a higher layer offers to lower ones. The higher layer connects its implementation when it loads; until
 * then callers find nothing, or wait for it.
 */
export interface Port<Service> {
  readonly current: Service | undefined;
  connect(service: Service): void;
  /** Settles as soon as the service is there. */
  ready(): Promise<Service>;
  /** Begins to listen as soon as the service is there. Answers the end, which may come before that. */
  follow(listen: (service: Service) => () => void): () => void;
}

export function createPort<Service>(): Port<Service> {
  let service: Service | undefined;
  let announce: (service: Service) => void = () => {};
  const whenReady = new Promise<Service>((resolve) => {
    announce = resolve;
  });
  const ready = () => (service ? Promise.resolve(service) : whenReady);
  return {
    get current() {
      return service;
    },
    connect(given) {
      service = given;
      announce(given);
    },
    ready,
    follow(listen) {
      let stop = () => {};
      let isWanted = true;
      void ready().then((found) => {
        if (isWanted) stop = listen(found);
      });
      return () => {
        isWanted = false;
        stop();
      };
    },
  };
}
