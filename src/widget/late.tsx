import { type ComponentType, lazy } from 'react';
import type { Load } from '../lines/types';

/** A part of the window has not arrived. `PanelGuard` says so, and offers to try again. */
export class MissingPartError extends Error {
  override readonly name = 'MissingPartError';
  constructor(
    /** The next drawing then fetches the part anew. */
    readonly forget: () => void,
    cause: unknown,
  ) {
    super('a part of the window has not arrived', { cause });
  }
}

/** A part of the window that is fetched when it is first drawn. It wants a `PanelGuard` and a `Suspense` around it. */
export function late<Props extends object>(load: Load<ComponentType<Props>>): ComponentType<Props> {
  const fresh = () =>
    lazy(async () => {
      try {
        return { default: await load() };
      } catch (cause) {
        throw new MissingPartError(() => {
          Part = fresh();
        }, cause);
      }
    }) as unknown as ComponentType<Props>;
  let Part = fresh();
  return (props: Props) => <Part {...props} />;
}
