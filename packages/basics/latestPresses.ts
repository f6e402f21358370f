/** What mice and fingers have pressed last, and what became of it. `presses.ts` notes it down, and `fingerClicks.ts` looks here, too. */

/** The innermost of these is what was pressed. */
export const things =
  '[data-each-press], a, button, label, summary, input, textarea, [role^="menuitem"], [role="treeitem"]';

export interface Press {
  down: PointerEvent;
  thing: Element;
  /** The press that this one only repeats. */
  repeats?: Press | undefined;
  /** What nobody has heard of it yet. */
  held: PointerEvent[];
  /** When the finger went. Where the page is busy, what was held is heard much later. */
  up?: number;
  /** It has moved too far for a press at one place. */
  isPull?: boolean;
  /** It has once been too far away for a finger that slips, as who scrolls is. */
  hasLeft?: boolean;
  /** Other fingers lie on the screen, too, and browsers make no click. */
  isAmongOthers?: boolean;
  /** Browsers may find the button that a finger has missed. */
  click?: MouseEvent;
  /** When the page had done what was asked. Before that, nobody can have seen it and pressed something new. */
  end: number;
}

/** The newest comes first. */
export const presses: Press[] = [];

export function note(press: Press): void {
  presses.unshift(press);
  presses.length = Math.min(presses.length, 10);
}

export const pressOfPointer = ({ pointerId }: PointerEvent): Press | undefined =>
  presses.find(({ down }) => down.pointerId === pointerId);

export const isByMouse = ({ down }: Press): boolean => down.pointerType === 'mouse';

export const wayFrom = ({ down }: Press, { clientX, clientY }: MouseEvent | Touch): number =>
  Math.hypot(clientX - down.clientX, clientY - down.clientY);

export const isButton = (thing: Element): boolean =>
  thing.matches('a, button, label, summary, [role="button"], [type="checkbox"], [type="radio"]');

/** It acts as a finger comes down, as Stop does, and needs no click. */
export const actsAtOnce = (thing: Element): boolean => thing.getAttribute('data-each-press') === 'always';

/** Milliseconds. So soon after each other do the fingers of one hand come down. */
const oneHand = 100;

/**
 * Whose finger comes down on Stop wants no click beside it: neither of another one that lies elsewhere, such as on Start, nor of an earlier
 * one that a busy page has yet to hear. A mouse presses one after the other, and means each.
 */
export const isStopped = ({ timeStamp }: Event): boolean =>
  presses.some(
    (press) => actsAtOnce(press.thing) && !isByMouse(press) && press.down.timeStamp > timeStamp - oneHand,
  );
