import { createStore } from '@pelmora/basics';

/** An object with a store of its own, which only its operations change. */
export class Observable<State extends object> {
  private readonly observed;
  readonly getState: () => State;
  readonly subscribe: (listener: () => void) => () => void;

  constructor(state: State) {
    this.observed = createStore(state);
    this.getState = this.observed.get;
    this.subscribe = this.observed.subscribe;
  }

  protected get state(): State {
    return this.observed.get();
  }

  protected set(changes: Partial<State>): void {
    this.observed.set(changes);
  }
}
