/** Lets one write at a time through; the others wait in the order in which they came. */
export class WriteLock {
  private last: Promise<unknown> = Promise.resolve();

  run<T>(write: () => Promise<T>): Promise<T> {
    const result = this.last.then(write);
    this.last = result.catch(() => {});
    return result;
  }
}
