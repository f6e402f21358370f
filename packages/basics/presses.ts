/**
 * Children press everything twice, and mean it once. So a press is not heard that follows another one at once and at the same place:
 * neither by the button itself, nor by what the first press has opened, moved or uncovered under the hand.
 *
 * Who pulls something means it. Such a press is heard from its beginning, and the next one, too.
 *
 * What wants each press says so where it is made, with the attribute `data-each-press`. It still hears no second press that was meant
 * for something else. Only `data-each-press="always"` does: that acts as soon as a finger comes down, and takes their clicks from others.
 */
import { makeFingerClicks } from './fingerClicks';
import { followFingers, isFirstFinger } from './fingers';
import {
  actsAtOnce,
  isButton,
  isByMouse,
  isStopped,
  note,
  type Press,
  presses,
  pressOfPointer,
  things,
  wayFrom,
} from './latestPresses';
import { tellOfAllFingers } from './untoldFingers';

/** Milliseconds from the end of one press to the next. A child's taps are slow. */
const twiceWithin = 450;
/** Pixels between two presses that mean one place. A pointer that moves farther while it is down pulls something. */
const samePlace = 8;
/** The same for two taps of a finger. */
const sameTapPlace = 30;

/** People go on pressing in what they write in, and on what they slide. */
const wantingEach = '[data-each-press], textarea, input:not([type="checkbox"], [type="radio"])';

const pressedBy = ({ target }: Event) => {
  const element = target as Element;
  return element.closest(things) ?? element;
};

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
  !actsAtOnce(thing) &&
  !hasMissed(first, thing) &&
  !(thing.matches(wantingEach) && first.thing.matches(wantingEach));

/** Either a mouse has lain still, and the computer yet counts a new click; or the first tap only halted a rolling list, and made none. */
const isMeant = (first: Press, press: Press, clicks: number) =>
  isByMouse(press)
    ? isByMouse(first) && first.end < press.down.timeStamp && clicks === 1 && wayFrom(first, press.down) <= 2
    : !first.click && first.thing === press.thing;

/** Called once in each page, before anything else listens. */
export function startPresses(): void {
  let isLettingThrough = false;
  /** What came down last only came with another finger. */
  let isBeside = false;

  function onDown(down: PointerEvent): void {
    if (isLettingThrough) return;
    const isAmongOthers = !down.isPrimary;
    const [newest] = presses;
    if (isAmongOthers && newest) newest.isAmongOthers = true;
    const thing = pressedBy(down);
    // Of two fingers that come together, the first one on a button presses. Elsewhere they zoom.
    isBeside =
      !actsAtOnce(thing) && !isFirstFinger(down) && (!isButton(thing) || !!newest?.thing.matches(things));
    if (isBeside) {
      if (newest?.repeats) letThrough(newest);
      if (isButton(thing)) down.stopImmediatePropagation();
      return;
    }
    // The mouse's other buttons have a meaning of their own.
    if (down.button !== 0) return;
    const press: Press = { down, thing, end: down.timeStamp, held: [down], isAmongOthers };
    const heard = presses.find(({ repeats }) => !repeats);
    if (heard && isRepeated(heard, press)) {
      press.repeats = heard;
      down.stopImmediatePropagation();
    }
    note(press);
  }

  /** It turns out to be a press of its own, and begins late. Answers whether the browser may go on with it. */
  function letThrough(press: Press): boolean {
    press.repeats = undefined;
    isLettingThrough = true;
    const answers = press.held.map((held) => held.target?.dispatchEvent(new PointerEvent(held.type, held)));
    isLettingThrough = false;
    return !answers.includes(false);
  }

  function onMove(move: PointerEvent): void {
    const [press] = presses;
    if (press?.down.pointerId !== move.pointerId) return;
    if (!move.buttons || wayFrom(press, move) <= samePlace) return;
    if (press.repeats) letThrough(press);
    press.isPull = true;
  }

  function onUp(up: PointerEvent): void {
    const press = pressOfPointer(up);
    if (!press?.repeats || up.button !== 0) return;
    press.held.push(up);
    up.stopImmediatePropagation();
  }

  /** What only came with another finger closes no list in which that one chooses. */
  function onTouch(touch: TouchEvent): void {
    if (isBeside || presses[0]?.repeats) touch.stopImmediatePropagation();
  }

  /** What browsers make of a press. After its click, they tell only of others: a screen reader clicks without a pointer. */
  const pressOf = ({ timeStamp }: MouseEvent) => {
    const press = presses.find(
      (each) =>
        // Safari 16 dates what it tells of a mouse back, to before the pointer came down.
        isByMouse(each) ||
        // A busy page hears of the second touch before it hears of the first one's click.
        each.down.timeStamp <= timeStamp,
    );
    return press?.click ? undefined : press;
  };

  /** The keyboard stays where the first press has put it. */
  function silence(event: MouseEvent): void {
    event.preventDefault();
    event.stopImmediatePropagation();
  }

  function onMouse(event: MouseEvent): void {
    const press = pressOf(event);
    if (!press?.repeats) return;
    if (!isMeant(press.repeats, press, event.detail) || !letThrough(press)) silence(event);
  }

  function onClick(click: MouseEvent): void {
    const press = pressOf(click);
    // Keys click too, and count no clicks.
    if (!press || click.detail === 0) return;
    press.click = click;
    press.end = Number.POSITIVE_INFINITY;
    setTimeout(() => (press.end = performance.now()));
    // Who comes down on Stop clicks nothing beside it. A mouse that has slipped off would click what lies around both places.
    const hasStopped = actsAtOnce(press.thing) || isStopped(press.down);
    if (press.repeats || (hasStopped && !actsAtOnce(pressedBy(click)))) silence(click);
  }

  /** What was pressed twice hears of it, and nothing that the first press has brought there. */
  function onDoubleClick(event: MouseEvent): void {
    const first = presses[0]?.repeats;
    if (first && first.thing !== pressedBy(event)) silence(event);
  }

  /** The browser's own menu would come out under a slow press. */
  function onMenu(event: MouseEvent): void {
    const isByTouch = (event as PointerEvent).pointerType === 'touch';
    if (isByTouch && pressedBy(event).matches('button')) event.preventDefault();
  }

  followFingers();
  tellOfAllFingers();
  makeFingerClicks();
  addEventListener('contextmenu', onMenu);
  addEventListener('pointerdown', onDown, true);
  addEventListener('pointermove', onMove, true);
  addEventListener('pointerup', onUp, true);
  addEventListener('touchstart', onTouch, true);
  for (const type of ['mousedown', 'mouseup'] as const) addEventListener(type, onMouse, true);
  addEventListener('click', onClick, true);
  addEventListener('dblclick', onDoubleClick, true);
}
