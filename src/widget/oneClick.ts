import { type MouseEvent, useRef } from 'react';

/** Milliseconds. */
const doubleClickTime = 500;

/**
 * For what covers the window. Who double-clicks what opens it means only that: the second click must neither close nor answer
 * it, choose from it, nor take the keyboard out of its field.
 */
export function useOneClick() {
  const shownAt = useRef(performance.now());
  const refuseSecondClick = (event: MouseEvent) => {
    if (event.detail < 2 || performance.now() - shownAt.current > doubleClickTime) return;
    event.preventDefault();
    event.stopPropagation();
  };
  return { onMouseDownCapture: refuseSecondClick, onClickCapture: refuseSecondClick };
}
