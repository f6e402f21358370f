/**
 * Who owns the keyboard: of the windows that lie over the others, such as dialogs and lists of examples, the newest one. What lies
 * behind it hears no key, is passed over by screen readers and takes no focus, whatever wants to give it some. Only the toolbar's
 * Stop stays in reach. When the window has gone, the keyboard is where it was, or where it came from to get there.
 */
import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
// Menus use it, too. Of two that hide the same things, each would show what the other has yet to hide.
import { ariaHideOutside } from 'react-aria/private/overlays/ariaHideOutside';

/** The newest comes last. */
const windows: HTMLElement[] = [];

/** Where the keyboard has been, each with what lies around it, the latest first. */
let places: Element[] = [];
/** More than the blocks of any group in the palette. Before them, the keyboard was on the group. */
const mostPlaces = 300;

/** What gets the keyboard back in place of something else, until somebody goes there again. */
const standIns = new WeakMap<Element, Element>();

/** No window gives the keyboard back to the others: the place gets it instead. */
export function letStandIn(place: Element, others: Iterable<Element>): void {
  for (const each of others) standIns.set(each, place);
}

/** Called once. Notes where the keyboard is from now on, until the answered operation is called. */
export function followFocus(): () => void {
  const note = (event: FocusEvent) => {
    const [target, ...around] = event.composedPath().filter((each) => each instanceof Element);
    const latest = [target, ...around.filter((each) => each.matches('[tabindex]'))].filter((each) => !!each);
    places = [...new Set([...latest, ...places.filter((each) => each.isConnected)])].slice(0, mostPlaces);
    for (const each of latest) standIns.delete(each);
  };
  document.addEventListener('focusin', note);
  return () => document.removeEventListener('focusin', note);
}

const isVisible = (element: Element) => element.getClientRects().length > 0;

/** Something had the keyboard, is there yet and could keep it: somebody has pressed elsewhere. */
const hasLeft = () =>
  document.activeElement === document.body &&
  places[0]?.isConnected &&
  isVisible(places[0]) &&
  !places[0].closest('[inert]');

/** A drawing cannot be switched off, only hidden from screen readers: its blocks would still take the keyboard. */
const isBehind = (at: Element | null) => !!at?.closest('svg[aria-hidden="true"]');

/** Unless something else has it by now. Stop may have had it in between. */
function giveBack(way: Element[]): void {
  const at = document.activeElement;
  if (at !== document.body && !at?.closest('.always_in_reach')) return;
  for (const each of way) {
    const place = standIns.get(each) ?? each;
    if (place instanceof HTMLElement || place instanceof SVGElement) place.focus({ preventScroll: true });
    if (document.activeElement !== at || at === place) return;
  }
}

const focusable =
  'a[href], button:not([disabled]), input:not([disabled]), select:not([disabled]), textarea:not([disabled]), [tabindex]:not([tabindex="-1"])';

const stops = (root: HTMLElement) => [...root.querySelectorAll<HTMLElement>(focusable)].filter(isVisible);

/** The button that Enter presses: a field beside it, such as the newsletter's below the news, is by the way. */
const answerOf = (root: HTMLElement) => root.querySelector<HTMLElement>('[data-default]');

/** Brings the keyboard into a window, unless something in it has it. Content may arrive after its window. */
export function claimFocus(root: HTMLElement | null): void {
  const at = document.activeElement;
  if (!root || (at !== root && root.contains(at))) return;
  // Without a button or a field it is the window itself, so that its text is read out.
  const start =
    answerOf(root) ??
    root.querySelector<HTMLElement>('input:not([disabled]):not([type="checkbox"]), textarea') ??
    root;
  start.focus({ preventScroll: true });
  if (start instanceof HTMLInputElement) start.select();
}

/** For the button that a dialog's content brings along later, in place of what had the keyboard until then. */
export const takeFocus = (button: HTMLButtonElement | null): void => button?.focus({ preventScroll: true });

/** Gives the keyboard to a window for as long as it is shown. */
export function useKeyboard(root: RefObject<HTMLElement | null>, onEscape: (() => void) | undefined): void {
  const way = useRef<Element[]>([]);
  // Before what the window holds opens a field of its own: nothing may note that the keyboard was behind.
  useLayoutEffect(() => {
    const own = root.current;
    if (!own) return;
    if (hasLeft()) places = [];
    way.current = places;
    windows.push(own);
    const showOthers = ariaHideOutside([own], { shouldUseInert: true });
    claimFocus(own);

    /** A field that closes, a button that has gone and a press beside the window leave the keyboard nowhere. */
    const keep = () => {
      const at = document.activeElement;
      if ((at === document.body || isBehind(at)) && windows.at(-1) === own)
        (answerOf(own) ?? own).focus({ preventScroll: true });
    };
    // Not before the key has done all that it does: Enter would press the button at once.
    const keepSoon = () => setTimeout(keep);
    own.addEventListener('focusout', keepSoon);
    // On a slow computer the next key may come sooner.
    addEventListener('keydown', keep, true);
    // Only Chrome tells of a focus that goes with its place.
    addEventListener('keyup', keepSoon);
    // In another page's frame the keyboard may come later.
    const onReturn = () => document.activeElement === document.body && claimFocus(own);
    addEventListener('focus', onReturn);
    return () => {
      removeEventListener('focus', onReturn);
      removeEventListener('keyup', keepSoon);
      removeEventListener('keydown', keep, true);
      own.removeEventListener('focusout', keepSoon);
      windows.splice(windows.indexOf(own), 1);
      showOthers();
    };
  }, [root]);
  // Runs once the page is changed: buttons hear nothing of a focus that comes before, and show no ring.
  useEffect(() => () => giveBack(way.current), []);

  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.defaultPrevented || !root.current || windows.at(-1) !== root.current) return;
      if (event.key === 'Escape' && !event.repeat && onEscape) {
        // The next window hears only the next press.
        event.preventDefault();
        onEscape();
      }
      if (event.key === 'Tab') keepInside(event, root.current);
    };
    document.addEventListener('keydown', onKeyDown);
    return () => document.removeEventListener('keydown', onKeyDown);
  }, [root, onEscape]);
}

/** Tab goes round in the window. The toolbar's Stop comes between the last and the first. */
function keepInside(event: KeyboardEvent, root: HTMLElement): void {
  const at = document.activeElement;
  // A tour about the window leads through its own card.
  if (at?.closest('[data-react-aria-top-layer]:not(.always_in_reach)')) return;
  const all = stops(root);
  const stop = document.querySelector<HTMLElement>('.always_in_reach .active');
  const first = all[0];
  const last = all.at(-1);
  const leaves = !root.contains(at) || at === root || at === (event.shiftKey ? first : last);
  if (!leaves) return;
  event.preventDefault();
  (stop && at !== stop && at !== root ? stop : event.shiftKey ? last : first)?.focus();
}
