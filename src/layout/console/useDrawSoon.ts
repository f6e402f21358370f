import { useEffect, useReducer } from 'react';
import type { Store } from '../../store';

/** Milliseconds between two drawings: quick to the eye, and the page stays free in between. */
const drawingPause = 50;

/**
 * Draws a component again soon after the store has changed, however often it changes: for what running programs and robots
 * report. Nothing is drawn while the component cannot be seen.
 */
export function useDrawSoon<T>(store: Store<T>, isShowing: boolean): void {
  const [, draw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    if (!isShowing) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const drawSoon = () => {
      timer ??= setTimeout(() => {
        timer = undefined;
        draw();
      }, drawingPause);
    };
    drawSoon();
    const stopListening = store.subscribe(drawSoon);
    return () => {
      stopListening();
      clearTimeout(timer);
    };
  }, [store, isShowing]);
}
