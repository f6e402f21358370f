import { useLayoutEffect, useReducer, useState } from 'react';
import { loadOnce } from './lateFiles';
import type { Load } from './lines/types';

/**
 * What the loader brings, or nothing until then. What is there already can be drawn at once, and what arrives as soon as it
 * does: React's own `lazy` would hold it back for 300 ms. A failure is for the `PanelGuard` around.
 */
export function useLate<Value>(load: Load<Value>): Value | undefined {
  const part = loadOnce(load);
  const [failure, setFailure] = useState<{ cause: unknown }>();
  const [, drawAgain] = useReducer((count: number) => count + 1, 0);
  useLayoutEffect(() => {
    if (part.now !== undefined) return;
    let isWanted = true;
    part().then(
      () => isWanted && drawAgain(),
      (cause: unknown) => isWanted && setFailure({ cause }),
    );
    return () => {
      isWanted = false;
    };
  }, [part]);
  if (failure) throw failure.cause;
  return part.now;
}
