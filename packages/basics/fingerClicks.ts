/**
 * Browsers make no click of a finger that presses slowly, that lies beside another one, or that has slipped off its button. Such clicks
 * are made here. The click of a hand that only holds the tablet is taken away.
 */
import { fingerSlip, isAtEdge, restAfter } from './fingers';
import {
  isButton,
  isByMouse,
  isStopped,
  type Press,
  presses,
  pressOfPointer,
  things,
  wayFrom,
} from './latestPresses';

/** Milliseconds. A hand that holds the tablet lies there for longer than anybody who presses. */
function longestPress(thing: Element): number {
  if (isButton(thing)) return 1500;
  return thing.matches(things) ? Number.POSITIVE_INFINITY : restAfter;
}

/** Of several fingers the newest one presses, and the others only hold. But a hand may just have gripped the tablet anew. */
const isNewest = (press: Press) =>
  presses.slice(0, presses.indexOf(press)).every(({ down, click }) => isAtEdge(down) && !click);

/** A finger means the button on which it came down. Browsers press what it has slipped to. */
const hasSlippedOff = (press: Press, { clientX, clientY }: PointerEvent | Touch) =>
  !!press.isPull &&
  !isByMouse(press) &&
  press.thing.matches('a, button') &&
  !press.thing.contains(document.elementFromPoint(clientX, clientY));

function makeClick(press: Press, isOff: boolean): void {
  const { down, thing, isAmongOthers } = press;
  // What the other hand holds down would take a lost focus for its end. But without one, a field keeps nothing of what was typed.
  const takesFocus = !isAmongOthers && !down.defaultPrevented;
  if (takesFocus || thing.matches('input, textarea')) (thing as HTMLElement).focus({ preventScroll: true });
  const { pointerId, pointerType, clientX, clientY } = down;
  // Of a finger that has slipped off, libraries hear nothing more. But they hear keys, which click without a pointer.
  const how = isOff ? {} : { detail: 1, pointerId, pointerType, clientX, clientY };
  const click = new PointerEvent('click', { bubbles: true, cancelable: true, composed: true, ...how });
  down.target?.dispatchEvent(click);
  // What comes after a press's click belongs to others, so it has none before that.
  press.click = click;
}

/** Called once in each page, before anything else listens. */
export function makeFingerClicks(): void {
  /** The press of the finger that has gone last. Touches do not say which one that is. */
  let lifted: Press | undefined;

  function onUp(up: PointerEvent): void {
    const press = pressOfPointer(up);
    lifted = press && isNewest(press) ? press : undefined;
    if (press) press.up ??= up.timeStamp;
  }

  /** One finger scrolls, and browsers take all others with it. But who is on a button yet means that. */
  function onCancel(cancel: PointerEvent): void {
    const press = pressOfPointer(cancel);
    if (press?.isAmongOthers && isButton(press.thing)) lifted = press;
  }

  /** Who scrolls there and back ends where it began, and has pressed nothing. */
  function onTouchMove({ target, targetTouches }: TouchEvent): void {
    for (const press of presses)
      press.hasLeft ||=
        press.down.target === target &&
        [...targetTouches].every((touch) => wayFrom(press, touch) > fingerSlip);
  }

  function onLift(end: TouchEvent | PointerEvent): void {
    const press = lifted;
    if (!press || press.repeats || press.hasLeft || isStopped(press.down)) return;
    if (end.defaultPrevented || end.target !== press.down.target) return;
    const touches = 'changedTouches' in end ? [...end.changedTouches] : [end];
    const touch = touches.find((each) => wayFrom(press, each) <= fingerSlip);
    if (!touch) return;
    const isOff = hasSlippedOff(press, touch);
    const rest = (press.up ?? end.timeStamp) - press.down.timeStamp;
    // Tablets make no click of a slow press, and children's are slow.
    const isSlow = end.type === 'touchend' && rest > restAfter && isButton(press.thing);
    // Its click would close what the other hand has just opened.
    const hasHeld = isAtEdge(press.down) && rest > longestPress(press.thing);
    if (press.click || hasHeld) end.preventDefault();
    else if (press.isAmongOthers || isOff || isSlow) {
      end.preventDefault();
      makeClick(press, isOff);
    }
  }

  addEventListener('pointerup', onUp, true);
  addEventListener('pointercancel', onCancel, true);
  addEventListener('touchmove', onTouchMove, { capture: true, passive: true });
  addEventListener('touchend', onLift);
  // While another finger rests in a playground, or in the page around it, this page hears of no touches.
  addEventListener('pointerup', onLift);
}
