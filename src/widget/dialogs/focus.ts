/** Where the keyboard is while a dialog is shown: it starts inside, stays inside and goes back afterwards. */
import { type RefObject, useEffect } from 'react';

const focusable =
  'a[href], button:not([disabled]), input:not([disabled]), select:not([disabled]), textarea:not([disabled]), [tabindex]:not([tabindex="-1"])';

const isVisible = (element: HTMLElement) => element.getClientRects().length > 0;
const stops = (root: HTMLElement) => [...root.querySelectorAll<HTMLElement>(focusable)].filter(isVisible);

/**
 * The button that Enter presses: a field beside it, such as the newsletter's below the news, is by the way. Else the first
 * field, else the window itself, so that its text is read out.
 */
function focusFirst(root: HTMLElement): void {
  const start =
    root.querySelector<HTMLElement>('[data-default]') ??
    root.querySelector<HTMLElement>('input:not([disabled]):not([type="checkbox"]), textarea') ??
    root;
  start.focus({ preventScroll: true });
  if (start instanceof HTMLInputElement) start.select();
}

/** The block editor opens its fields and menus beside the dialog; they belong to it and look after themselves. */
const isEditorPopup = (element: Element | null) =>
  Boolean(element?.closest('.blocklyWidgetDiv, .blocklyDropDownDiv'));

/** Browsers let a frame take the keyboard from the page around it, where somebody may be writing. */
const isElsewhere = () => window.parent !== window && !document.hasFocus();

/** Brings the keyboard into a dialog, but never takes it from a field in use. Content may arrive after its window. */
export function claimFocus(root: HTMLElement | null): void {
  if (isElsewhere()) return;
  const at = document.activeElement;
  if (root && (at === root || !root.contains(at)) && !isEditorPopup(at)) focusFirst(root);
}

let lastFocused: Element | null = null;

/** Notes where the keyboard is from now on, until the answered operation is called. */
export function followFocus(): () => void {
  const note = ({ target }: FocusEvent) => {
    lastFocused = target instanceof Element ? target : null;
  };
  document.addEventListener('focusin', note);
  return () => document.removeEventListener('focusin', note);
}

/** The palette may close behind the dialog. Then the keyboard goes to the group that opens it again. */
const openGroup = (at: Element) =>
  at.matches('.blocklyToolboxFlyout')
    ? document.querySelector('.main_panel [role="treeitem"][aria-selected="true"]')
    : null;

/**
 * Notes where the keyboard is; the answered operation brings it back there when nothing else has it. If the place is gone by
 * then, the next one around it serves, and for a menu, or a panel that names its `data-opener`, the button that opens it.
 */
export function rememberFocus(): () => void {
  const places: Element[] = [];
  const isNowhere = document.activeElement === document.body;
  // A panel that closes as its button is pressed takes the keyboard with it.
  let at = isNowhere && lastFocused?.isConnected === false ? lastFocused : document.activeElement;
  while (at && at !== document.body) {
    places.push(at);
    const opener =
      at.closest('[role="menu"]')?.getAttribute('aria-labelledby') ?? at.getAttribute('data-opener');
    at = (opener && document.getElementById(opener)) || openGroup(at) || at.parentElement;
  }
  return () => {
    for (const place of places) {
      if (document.activeElement !== document.body) return;
      if (place instanceof HTMLElement || place instanceof SVGElement) place.focus({ preventScroll: true });
    }
  };
}

/** For the button that a dialog's content brings along later, in place of what had the keyboard until then. */
export const takeFocus = (button: HTMLButtonElement | null): void => button?.focus({ preventScroll: true });

export function useDialogKeys(root: RefObject<HTMLElement | null>, onEscape: (() => void) | undefined): void {
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      if (event.defaultPrevented || isEditorPopup(document.activeElement)) return;
      // A dialog of another host hears it too: one press leaves both.
      if (event.key === 'Escape' && !event.repeat) onEscape?.();
      if (event.key === 'Tab' && root.current) keepInside(event, root.current);
    };
    document.addEventListener('keydown', onKeyDown);
    return () => document.removeEventListener('keydown', onKeyDown);
  }, [root, onEscape]);
}

function keepInside(event: KeyboardEvent, root: HTMLElement): void {
  const at = document.activeElement;
  // The keyboard is in a dialog that lies above this one.
  if (!root.contains(at) && at?.closest('[role="dialog"]')) return;
  const all = stops(root);
  // The toolbar's Stop comes round between the last and the first.
  const stop = document.querySelector<HTMLElement>('.always_in_reach .active');
  const first = all[0];
  const last = all.at(-1);
  const leaves = !root.contains(at) || at === root || at === (event.shiftKey ? first : last);
  if (!leaves) return;
  event.preventDefault();
  (stop && at !== stop && at !== root ? stop : event.shiftKey ? last : first)?.focus();
}
