/**
 * Children press everything twice, and mean it once. Nobody hears the second of two presses: neither the button itself, nor what
 * the first press has opened, moved or uncovered under the hand.
 *
 * What wants each press says so where it is made, with the attribute `data-each-press`. It still hears no second press that was meant
 * for something else. Only `data-each-press="always"` does.
 */

/** Milliseconds from one press to the next. A child's taps are slow. */
const twiceWithin = 500;
/** Pixels between two presses that mean one place. A pointer that moves farther while it is down drags something. */
const samePlace = 8;
/** The same for two taps of a finger. */
const sameTapPlace = 30;
/** Computers count the clicks of a mouse: within the time that a person has chosen, which is no longer than this, ... */
const countedWithin = 5000;
/** ... and only where it hardly moves. */
const countedPlace = 2;

/** The innermost of these is what was pressed. */
const things = '[data-each-press], a, button, label, summary, input, textarea';
/** People go on pressing in what they write in, and on what they slide. */
const wantingEach = '[data-each-press], textarea, input:not([type="checkbox"], [type="radio"])';

interface Press {
  down: PointerEvent;
  thing: Element;
  isSecond: boolean;
}

const pressedBy = ({ target }: Event) => {
  const element = target as Element;
  return element.closest(things) ?? element;
};

const wayBetween = (one: MouseEvent, other: MouseEvent) =>
  Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY);

/** Called once in each page, before anything else listens. */
export function startPresses(): void {
  /** The newest comes first. A busy page hears of a press before it hears of the click that belongs to the one before. */
  let presses: Press[] = [];
  let isLettingThrough = false;

  const lastHeard = () => presses.find(({ isSecond }) => !isSecond);

  function isTwice(down: PointerEvent, thing: Element): boolean {
    const first = lastHeard();
    const isMouse = down.pointerType === 'mouse';
    return (
      first !== undefined &&
      thing.getAttribute('data-each-press') !== 'always' &&
      down.timeStamp - first.down.timeStamp <= (isMouse ? countedWithin : twiceWithin) &&
      wayBetween(down, first.down) <= (isMouse ? samePlace : sameTapPlace) &&
      !(thing.matches(wantingEach) && first.thing.matches(wantingEach))
    );
  }

  function onDown(down: PointerEvent): void {
    // Other fingers on the page, and other buttons of the mouse, have a meaning of their own.
    if (isLettingThrough || !down.isPrimary || down.button !== 0) return;
    const thing = pressedBy(down);
    const isSecond = isTwice(down, thing);
    presses = [{ down, thing, isSecond }, ...presses.slice(0, 9)];
    if (isSecond) down.stopImmediatePropagation();
  }

  /** It turns out to be a press of its own, and begins late. */
  function letThrough(press: Press): void {
    press.isSecond = false;
    isLettingThrough = true;
    press.down.target?.dispatchEvent(new PointerEvent('pointerdown', press.down));
    isLettingThrough = false;
  }

  /** A child taps a block, and at once pulls it. */
  function onMove(move: PointerEvent): void {
    const [press] = presses;
    if (press?.isSecond && move.isPrimary && move.buttons && wayBetween(move, press.down) > samePlace)
      letThrough(press);
  }

  /** Keys click too, and count no clicks. */
  const isMeant = (event: MouseEvent) =>
    event.button !== 0 ||
    (event.type === 'click' && event.detail === 0) ||
    // This says itself that there were two presses.
    (event.type === 'dblclick' && pressedBy(event) === lastHeard()?.thing) ||
    (event.type === 'pointerup' && !(event as PointerEvent).isPrimary);

  /** The first event that knows the count is the one after "pointerdown". Who goes on clicking is heard again after a while. */
  function isOneMore({ down }: Press, clicks: number): boolean {
    const first = lastHeard()?.down ?? down;
    const isLate = down.timeStamp - first.timeStamp > twiceWithin;
    if (clicks === 1) return isLate || wayBetween(down, first) <= countedPlace;
    return isLate && clicks > 2;
  }

  function onRest(event: MouseEvent | TouchEvent): void {
    const press = presses.find(({ down }) => down.timeStamp <= event.timeStamp);
    if (!press?.isSecond || (event instanceof MouseEvent && isMeant(event))) return;
    const isMouse = press.down.pointerType === 'mouse';
    if (isMouse && event.type === 'mousedown' && isOneMore(press, event.detail)) letThrough(press);
    else {
      // The keyboard stays where the first press has put it.
      if (event.type === 'mousedown' || event.type === 'click') event.preventDefault();
      event.stopImmediatePropagation();
    }
  }

  addEventListener('pointerdown', onDown, true);
  addEventListener('pointermove', onMove, true);
  for (const type of ['touchstart', 'mousedown', 'pointerup', 'mouseup', 'click', 'dblclick'] as const)
    addEventListener(type, onRest, true);
}
