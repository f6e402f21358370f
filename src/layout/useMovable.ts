import { fingerSlip } from '@pelmora/basics';
import { type KeyboardEvent, type PointerEvent, type RefObject, useState } from 'react';

/** The left and the top edge in the page, in pixels. */
export interface Place {
  xpos: number;
  ypos: number;
}

/** In pixels. */
const keyStep = 32;
/** A press by a shaky hand slips less far with the mouse, in pixels. */
const mouseSlip = 5;
const arrows: Record<string, [number, number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

const within = (value: number, most: number) => Math.max(0, Math.min(value, most));

/** The nearest place at which all of the element is on the page. */
export const keptOnPage = (element: HTMLElement, { xpos, ypos }: Place): Place => ({
  xpos: within(xpos, innerWidth - element.offsetWidth),
  ypos: within(ypos, innerHeight - element.offsetHeight),
});

/**
 * Lets a floating element be moved by its grip, with a pointer or the arrow keys. It has no place until it has been moved.
 * `keep` answers the nearest place that is allowed.
 */
export function useMovable(
  moved: RefObject<HTMLElement | null>,
  keep: (element: HTMLElement, place: Place) => Place,
) {
  const [place, setPlace] = useState<Place>();
  /** Where the pointer holds the element. */
  const [held, setHeld] = useState<Place>();
  const placeNow = (): Place => {
    const { left = 0, top = 0 } = moved.current?.getBoundingClientRect() ?? {};
    return place ? kept(place) : { xpos: left, ypos: top };
  };
  const kept = (wanted: Place) => (moved.current ? keep(moved.current, wanted) : wanted);

  const grip = {
    onPointerDown({ currentTarget, pointerId, clientX, clientY }: PointerEvent): void {
      const { xpos, ypos } = placeNow();
      currentTarget.setPointerCapture(pointerId);
      setHeld({ xpos: clientX - xpos, ypos: clientY - ypos });
    },
    onPointerMove({ clientX, clientY, pointerType }: PointerEvent): void {
      if (!held) return;
      const slip = pointerType === 'touch' ? fingerSlip : mouseSlip;
      const wanted = { xpos: clientX - held.xpos, ypos: clientY - held.ypos };
      const { xpos, ypos } = placeNow();
      if (place || Math.hypot(wanted.xpos - xpos, wanted.ypos - ypos) > slip) setPlace(kept(wanted));
    },
    onLostPointerCapture: () => setHeld(undefined),
    onKeyDown(event: KeyboardEvent): void {
      const [right, down] = arrows[event.key] ?? [];
      if (right === undefined || down === undefined) return;
      event.preventDefault();
      const { xpos, ypos } = placeNow();
      setPlace(kept({ xpos: xpos + right * keyStep, ypos: ypos + down * keyStep }));
    },
  };
  return { place, setPlace, isHeld: held !== undefined, grip };
}
