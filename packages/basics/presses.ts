/**
 * Children press everything twice, and mean it once. So a press is not heard that follows another one at once and at the same place:
 * neither by the button itself, nor by what the first press has opened, moved or uncovered under the hand.
 *
 * Who pulls something means it. Such a press is heard from its beginning, and the next one, too.
 *
 * What wants each press says so where it is made, with the attribute `data-each-press`. It still hears no second press that was meant
 * for something else. Only `data-each-press="always"` does.
 */
import { fingerSlip, followFingers, isAtEdge, isFirstFinger, restAfter } from './fingers';
import { tellOfAllFingers } from './untoldFingers';

/** Milliseconds from the end of one press to the next. A child's taps are slow. */
const twiceWithin = 450;
/** Pixels between two presses that mean one place. A pointer that moves farther while it is down pulls something. */
const samePlace = 8;
/** The same for two taps of a finger. */
const sameTapPlace = 30;

/** The innermost of these is what was pressed. */
const things =
  '[data-each-press], a, button, label, summary, input, textarea, [role^="menuitem"], [role="treeitem"]';
/** People go on pressing in what they write in, and on what they slide. */
const wantingEach = '[data-each-press], textarea, input:not([type="checkbox"], [type="radio"])';

interface Press {
  down: PointerEvent;
  thing: Element;
  /** When the page had done what was asked. Before that, nobody can have seen it and pressed something new. */
  end: number;
  /** Browsers may find the button that a finger has missed. */
  click?: MouseEvent;
  isPull?: boolean;
  /** The press that this one only repeats. */
  first?: Press | undefined;
  /** When the finger went. A busy page may tell the button later. */
  up?: number;
  /** What nobody has heard of it yet. */
  held: PointerEvent[];
  /** Other fingers lie on the screen, too, and browsers make no click. */
  isAmongOthers?: boolean;
  /** It has once been too far away for a press, as who scrolls is. */
  hasLeft?: boolean;
}

const pressedBy = ({ target }: Event) => {
  const element = target as Element;
  return element.closest(things) ?? element;
};

const hearsAll = (thing: Element) => thing.getAttribute('data-each-press') === 'always';
const isButton = (thing: Element) =>
  thing.matches('a, button, label, summary, [role="button"], [type="checkbox"], [type="radio"]') &&
  !hearsAll(thing);
/** Milliseconds. A hand that holds the tablet lies there for longer than anybody who presses. */
const longestPress = (thing: Element) => {
  if (isButton(thing)) return 1500;
  return thing.matches(things) ? Number.POSITIVE_INFINITY : restAfter;
};
const isByMouse = ({ down }: Press) => down.pointerType === 'mouse';
const wayFrom = ({ down }: Press, { clientX, clientY }: MouseEvent | Touch) =>
  Math.hypot(clientX - down.clientX, clientY - down.clientY);

/** Who has pressed what only lies beside a button, and lies there yet, has missed it and tries again. */
const hasMissed = ({ thing, down, click }: Press, button: Element) =>
  button.matches(things) &&
  !thing.matches(things) &&
  click?.target === down.target &&
  document.elementFromPoint(click.clientX, click.clientY) === click.target;

const isRepeated = (first: Press, { thing, down }: Press) =>
  !first.isPull &&
  down.timeStamp - first.end <= twiceWithin &&
  wayFrom(first, down) <= (isByMouse(first) ? samePlace : sameTapPlace) &&
  !hearsAll(thing) &&
  !hasMissed(first, thing) &&
  !(thing.matches(wantingEach) && first.thing.matches(wantingEach));

/** Either a mouse has lain still, and the computer yet counts a new click; or the first tap only halted a rolling list, and made none. */
const isMeant = (first: Press, press: Press, clicks: number) =>
  isByMouse(press)
    ? isByMouse(first) && first.end < press.down.timeStamp && clicks === 1 && wayFrom(first, press.down) <= 2
    : !first.click && first.thing === press.thing;

/** Called once in each page, before anything else listens. */
export function startPresses(): void {
  /** The newest comes first. */
  let presses: Press[] = [];
  let isLettingThrough = false;
  /** What the finger has pressed that has gone last. Touches do not say which one that is. */
  let lifted: Press | undefined;
  /** What came down last only came with another finger. */
  let isBeside = false;

  function onDown(down: PointerEvent): void {
    if (isLettingThrough) return;
    const isAmongOthers = !down.isPrimary;
    const [newest] = presses;
    if (isAmongOthers && newest) newest.isAmongOthers = true;
    const thing = pressedBy(down);
    const isOnButton = isButton(thing);
    // Of two fingers that come together, the first one on a button presses. Elsewhere they zoom.
    isBeside = !isFirstFinger(down) && (!isOnButton || !!newest?.thing.matches(things));
    if (isBeside) {
      if (newest?.first) letThrough(newest);
      if (isOnButton) down.stopImmediatePropagation();
      return;
    }
    // The mouse's other buttons have a meaning of their own.
    if (down.button !== 0) return;
    const press: Press = { down, thing, end: down.timeStamp, held: [down], isAmongOthers };
    const heard = presses.find(({ first }) => !first);
    if (heard && isRepeated(heard, press)) {
      press.first = heard;
      down.stopImmediatePropagation();
    }
    presses = [press, ...presses.slice(0, 9)];
  }

  /** It turns out to be a press of its own, and begins late. Answers whether the browser may go on with it. */
  function letThrough(press: Press): boolean {
    press.first = undefined;
    isLettingThrough = true;
    const answers = press.held.map((held) => held.target?.dispatchEvent(new PointerEvent(held.type, held)));
    isLettingThrough = false;
    return !answers.includes(false);
  }

  function pull(press: Press): void {
    if (press.first) letThrough(press);
    press.isPull = true;
  }

  function onMove(move: PointerEvent): void {
    const [press] = presses;
    const isSame = press?.down.pointerId === move.pointerId;
    if (press && isSame && !press.isPull && move.buttons && wayFrom(press, move) > samePlace) pull(press);
  }

  /** Of several fingers the newest one presses, and the others only hold. But a hand may just have gripped the tablet anew. */
  const isNewest = (press: Press) =>
    presses.slice(0, presses.indexOf(press)).every(({ down, click }) => isAtEdge(down) && !click);

  function onRest(event: MouseEvent | TouchEvent): void {
    // Keys click too, and count no clicks.
    if (event.type === 'click' && event.detail === 0) return;
    if (event instanceof MouseEvent && event.button !== 0) return;
    if (event.type === 'touchstart' && isBeside) {
      // It closes no list in which the first one chooses.
      event.stopImmediatePropagation();
      return;
    }
    const press = presses.find((each) =>
      event.type === 'pointerup'
        ? each.down.pointerId === (event as PointerEvent).pointerId
        : // A busy page hears of the second touch before it hears of the first one's click.
          isByMouse(each) || each.down.timeStamp <= event.timeStamp,
    );
    if (event.type === 'pointerup') lifted = press && isNewest(press) ? press : undefined;
    if (!press) return;
    if (event.type === 'pointerup') press.up ??= event.timeStamp;
    if (event.type === 'click') {
      press.click = event as MouseEvent;
      press.end = Number.POSITIVE_INFINITY;
      setTimeout(() => (press.end = performance.now()));
    }
    const { first } = press;
    // The double click itself is no second press for what was pressed twice.
    if (!first || (event.type === 'dblclick' && first.thing === pressedBy(event))) return;
    if (event.type === 'mousedown' && isMeant(first, press, event.detail) && letThrough(press)) return;
    if (event.type === 'pointerup') press.held.push(event as PointerEvent);
    // The keyboard stays where the first press has put it.
    if (event.type === 'mousedown' || event.type === 'click') event.preventDefault();
    event.stopImmediatePropagation();
  }

  /** One finger scrolls, and browsers take all others with it. But who is on a button yet means that. */
  function onCancel({ pointerId }: PointerEvent): void {
    const press = presses.find(({ down }) => down.pointerId === pointerId);
    if (press?.isAmongOthers && isButton(press.thing)) lifted = press;
  }

  /** Who scrolls there and back ends where it began, and has pressed nothing. */
  function onTouchMove({ target, targetTouches }: TouchEvent): void {
    for (const press of presses)
      press.hasLeft ||=
        press.down.target === target &&
        [...targetTouches].every((touch) => wayFrom(press, touch) > fingerSlip);
  }

  /** A finger means the button on which it came down. Browsers press what it has slipped to. */
  const hasSlippedOff = (press: Press, { clientX, clientY }: PointerEvent | Touch) =>
    press.isPull &&
    !isByMouse(press) &&
    press.thing.matches('a, button') &&
    !press.thing.contains(document.elementFromPoint(clientX, clientY));

  /** Makes the clicks that browsers don't make. The button itself has heard of the touch before: Stop waits for no click. */
  function onLift(end: TouchEvent | PointerEvent): void {
    const press = lifted;
    if (!press || press.first || press.hasLeft || end.defaultPrevented || end.target !== press.down.target)
      return;
    const touches = 'changedTouches' in end ? [...end.changedTouches] : [end];
    const touch = touches.find((each) => wayFrom(press, each) <= fingerSlip);
    if (!touch) return;
    const isOff = hasSlippedOff(press, touch);
    const rest = (press.up ?? end.timeStamp) - press.down.timeStamp;
    const hasHeld = isAtEdge(press.down) && rest > longestPress(press.thing);
    // Tablets make no click of a slow press, and children's are slow.
    const isSlow = end.type === 'touchend' && rest > restAfter && isButton(press.thing);
    if (!press.click && !press.isAmongOthers && !isOff && !hasHeld && !isSlow) return;
    end.preventDefault();
    // The click of a hand that has held the tablet would close what the other one has just opened.
    if (press.click || hasHeld) return;
    // What the other hand holds down would take a lost focus for its end. But without one, a field keeps nothing of what was typed.
    const takesFocus = !press.isAmongOthers && !press.down.defaultPrevented;
    if (takesFocus || press.thing.matches('input, textarea'))
      (press.thing as HTMLElement).focus({ preventScroll: true });
    const any = { bubbles: true, cancelable: true, composed: true };
    const { pointerId, pointerType, clientX, clientY } = press.down;
    // Of a finger that has slipped off, libraries hear nothing more. But they hear keys, which click without a pointer.
    const how = isOff ? {} : { detail: 1, pointerId, pointerType, clientX, clientY };
    press.click = new PointerEvent('click', { ...any, ...how });
    end.target?.dispatchEvent(press.click);
  }

  /** The browser's own menu would come out under a slow press. */
  function onMenu(event: MouseEvent): void {
    const isByTouch = (event as PointerEvent).pointerType === 'touch';
    if (isByTouch && pressedBy(event).matches('button')) event.preventDefault();
  }

  followFingers();
  tellOfAllFingers();
  addEventListener('touchmove', onTouchMove, { capture: true, passive: true });
  addEventListener('touchend', onLift);
  addEventListener('contextmenu', onMenu);
  // While another finger rests in a playground, or in the page around it, this page hears of no touches.
  addEventListener('pointerup', onLift);
  addEventListener('pointerdown', onDown, true);
  addEventListener('pointermove', onMove, true);
  addEventListener('pointercancel', onCancel, true);
  for (const type of ['touchstart', 'mousedown', 'pointerup', 'mouseup', 'click', 'dblclick'] as const)
    addEventListener(type, onRest, true);
}
