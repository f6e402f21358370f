import { log } from './log';

/** A set of handlers that hear every change. One that fails is logged and does not keep the others from hearing. */
export class ChangeDispatcher<Args extends unknown[]> {
  private readonly handlers = new Set<(...args: Args) => void>();

  register(handler: (...args: Args) => void): void {
    this.handlers.add(handler);
  }

  removeHandler(handler: (...args: Args) => void): void {
    if (!this.handlers.delete(handler)) log.debug('This handler was not registered:', handler.name);
  }

  onChange(...args: Args): void {
    for (const handler of [...this.handlers]) {
      try {
        handler(...args);
      } catch (error) {
        log.error('A handler of a configuration change failed:', error);
      }
    }
  }
}
