import { type SyntheticEvent, useRef } from 'react';

/** Children press everything twice. Whether what is happening is the second click of a double click. */
export const isSecondClick = () => window.event instanceof MouseEvent && window.event.detail > 1;

/** Milliseconds. */
const doubleClickTime = 500;

/**
 * For what covers the window. Who double-clicks what opens it means only that: the second click must neither close nor answer
 * it, choose from it, nor take the keyboard out of its field.
 */
export function useOneClick() {
  const shownAt = useRef(performance.now());
  const refuseSecondClick = (event: SyntheticEvent) => {
    if (!isSecondClick() || performance.now() - shownAt.current > doubleClickTime) return;
    event.preventDefault();
    event.stopPropagation();
  };
  return { onMouseDownCapture: refuseSecondClick, onClickCapture: refuseSecondClick };
}
