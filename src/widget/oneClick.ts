import { type PointerEvent as Press, type SyntheticEvent, useEffect, useRef } from 'react';

/** Children press everything twice. Whether what is happening is the second click of a double click. */
export const isSecondClick = () => window.event instanceof MouseEvent && window.event.detail > 1;

/** Milliseconds. */
const doubleClickTime = 500;
/** How long a slow computer may keep the second click waiting, in milliseconds. */
const longestWait = 3000;
/** Pixels between the two clicks of a hand that means one place. */
const samePlace = 8;

const presses = ['pointerdown', 'mousedown', 'click'] as const;

/** What was covered does not hear the second click of the double click that has taken the cover away. */
function refuseSecondHalf(first: PointerEvent): void {
  const refuse = (event: MouseEvent) => {
    const distance = Math.hypot(event.clientX - first.clientX, event.clientY - first.clientY);
    if (distance > samePlace || event.timeStamp - first.timeStamp > doubleClickTime) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  for (const type of presses) window.addEventListener(type, refuse, true);
  setTimeout(() => {
    for (const type of presses) window.removeEventListener(type, refuse, true);
  }, longestWait);
}

/**
 * For what covers the window. Who double-clicks what opens it means only that: the second click must neither close nor answer
 * it, choose from it, nor take the keyboard out of its field. Nor does it reach what lies behind once the first one has closed it.
 */
export function useOneClick() {
  const shownAt = useRef(performance.now());
  const lastPress = useRef<PointerEvent>(undefined);
  useEffect(() => () => lastPress.current && refuseSecondHalf(lastPress.current), []);
  const refuseSecondClick = (event: SyntheticEvent) => {
    if (!isSecondClick() || performance.now() - shownAt.current > doubleClickTime) return;
    lastPress.current = undefined;
    event.preventDefault();
    event.stopPropagation();
  };
  const onPointerDownCapture = ({ nativeEvent }: Press) => {
    lastPress.current = nativeEvent;
  };
  return { onPointerDownCapture, onMouseDownCapture: refuseSecondClick, onClickCapture: refuseSecondClick };
}
