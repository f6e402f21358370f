import { type SyntheticEvent, useRef } from 'react';

/** Children press everything twice. Whether what is happening is the second click of a double click. */
export const isSecondClick = () => window.event instanceof MouseEvent && window.event.detail > 1;

/** Milliseconds. */
const doubleClickTime = 500;
/** Pixels between the two clicks of a hand that means one place. */
const samePlace = 8;
/** The same for two taps of a finger. */
const sameTapPlace = 30;
/** What lies over the window until something in it, or the dimmed window beside it, is pressed. A tutorial's card steps aside. */
const covers = '.mir_lightbox, [role="dialog"], [role="menu"], [role="listbox"], .tutorial_card';

/**
 * An iPad tells of each tap as of a first one, and other tablets do so when the second comes no sooner than a child's. They are
 * counted here, as every computer counts the clicks of its mouse.
 */
export function countTaps(): void {
  let isMouse = false;
  window.addEventListener('pointerdown', ({ pointerType }) => (isMouse = pointerType === 'mouse'), true);
  for (const type of ['mousedown', 'click'] as const) {
    let last: MouseEvent | undefined;
    const count = (event: MouseEvent) => {
      // Keys click too, and count no clicks.
      if (event.detail === 0 || isMouse) return;
      if (
        last &&
        event.timeStamp - last.timeStamp <= doubleClickTime &&
        Math.hypot(event.clientX - last.clientX, event.clientY - last.clientY) <= sameTapPlace
      )
        Object.defineProperty(event, 'detail', { value: last.detail + 1 });
      last = event;
    };
    window.addEventListener(type, count, true);
  }
}

/** What was covered does not hear the second click of the double click that has taken the cover away, or moved it. */
export function spareWhatWasCovered(): void {
  let first: MouseEvent | undefined;
  let cover: Element | null | undefined;
  let allCovers: Element[] = [];
  let isSecondHalf = false;
  const hear = (event: MouseEvent) => {
    const isUncovered = !!cover && !cover.contains(event.target as Element);
    if (event.type === 'pointerdown') {
      const place = (event.target as Element).closest(covers);
      // What has opened since then has its own rule.
      isSecondHalf =
        isUncovered &&
        (!place || allCovers.includes(place)) &&
        event.timeStamp - first!.timeStamp <= doubleClickTime &&
        Math.hypot(event.clientX - first!.clientX, event.clientY - first!.clientY) <= samePlace;
      if (!isSecondHalf) {
        first = event;
        cover = place;
        allCovers = [...document.querySelectorAll(covers)];
      }
    } else if (isUncovered && event.detail > 1) {
      // A busy tablet tells of both touches before it tells of their clicks.
      isSecondHalf = true;
    }
    // Keys click too, and count no clicks.
    if (!isSecondHalf || (event.type === 'click' && event.detail === 0)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  for (const type of ['pointerdown', 'mousedown', 'click'] as const)
    window.addEventListener(type, hear, true);
  // Who has typed in between begins anew.
  window.addEventListener('keydown', () => (cover = null), true);
}

/**
 * For what covers the window. Who double-clicks what opens it means only that: the second click must neither close nor answer
 * it, choose from it, nor take the keyboard out of its field.
 */
export function useOneClick() {
  const shownAt = useRef(performance.now());
  const refuseSecondClick = (event: SyntheticEvent) => {
    if (!isSecondClick() || event.timeStamp - shownAt.current > doubleClickTime) return;
    event.preventDefault();
    event.stopPropagation();
  };
  return { onMouseDownCapture: refuseSecondClick, onClickCapture: refuseSecondClick };
}
