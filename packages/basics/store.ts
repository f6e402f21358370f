/** A plain value with listeners: what a control object keeps, so that it works and can be tested without a page. */
export interface Store<T> {
  get(): T;
  /** Replaces the value, or merges a partial record into it, and tells every listener. Nothing happens if nothing changed. */
  set(next: Partial<T> | ((current: T) => T)): void;
  /** Calls the listener after every change. Answers the operation that ends this. */
  subscribe(listener: () => void): () => void;
}

export function createStore<T extends object>(initial: T): Store<T> {
  let value = initial;
  const listeners = new Set<() => void>();
  return {
    get: () => value,
    set(next) {
      const merged = typeof next === 'function' ? next(value) : { ...value, ...next };
      const changed =
        typeof next === 'function'
          ? merged !== value
          : Object.keys(next).some((key) => !Object.is(merged[key as keyof T], value[key as keyof T]));
      if (!changed) return;
      value = merged;
      for (const listener of [...listeners]) listener();
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}
