import { isStopped, startComposing, startPresses } from '@pelmora/basics';
import { followKeys } from '../Accessibility/byKeys';
import { appState } from '../AppInfo';
import { followTyping } from '../controls/dialogs/inTurn';
import { loadPageAgainPort } from '../controls/missingFiles';
import { ON_NAME_CHANGE } from '../controls/projectName';
import { TOPMENU_FUNCS } from '../controls/topMenu';
import { projectManager } from '../FileSys/ProjectManager';
import { loadPageAgain } from '../FileSys/projectOperations';
import { i18n } from '../i18n';

/**
 * No frame hears the mouse while a button is down in the page. `:active` does not tell: in Firefox no block is ever active. A finger
 * stays with the page by itself, and the other hand may want the frame.
 */
function followMouse(): void {
  const follow = ({ buttons, pointerType }: PointerEvent) =>
    document.documentElement.classList.toggle('has_mouse_down', buttons > 0 && pointerType !== 'touch');
  for (const type of ['pointerdown', 'pointermove', 'pointerup', 'pointercancel'] as const)
    addEventListener(type, follow, true);
}

/** Browsers let a frame take the keyboard from the page around it, where somebody may be writing. It takes it only from itself. */
function leaveKeyboardToPage(): void {
  if (window.parent === window) return;
  // A press brings the keyboard here, but only after a menu that opens under it has asked for it.
  let isPressed = false;
  addEventListener(
    'pointerdown',
    () => {
      isPressed = true;
      setTimeout(() => (isPressed = false));
    },
    true,
  );
  for (const { prototype } of [HTMLElement, SVGElement]) {
    const { focus } = prototype;
    prototype.focus = function (options) {
      if (isPressed || document.hasFocus()) focus.call(this, options);
    };
  }
}

/**
 * Where nothing scrolls, or not sideways, Chrome lets the place roll on all the same, unseen, and takes a tap within the next second for
 * one that halts it: no button would hear that.
 */
function holdWhatCannotScroll(): void {
  let isHeld = (_touches: TouchList): boolean => false;
  const waysOf = (place: Element) => getComputedStyle(place).touchAction;
  const scrolls = (place: Element) =>
    place.scrollHeight > place.clientHeight && getComputedStyle(place).overflowY === 'auto';
  const onDown = ({ target, pointerType, clientX, clientY }: PointerEvent) => {
    if (pointerType !== 'touch') return;
    const place = target as Element;
    let pulled: Element | null = place;
    while (pulled && waysOf(pulled) !== 'none') pulled = scrolls(pulled) ? null : pulled.parentElement;
    // A slider follows the finger.
    const goesSideways = place.matches('input') || waysOf(place) === 'manipulation';
    isHeld = ([touch, other]) =>
      !!pulled ||
      (!goesSideways && !other && Math.abs(touch!.clientX - clientX) > Math.abs(touch!.clientY - clientY));
  };
  const onMove = (move: TouchEvent) => move.cancelable && isHeld(move.touches) && move.preventDefault();
  addEventListener('pointerdown', onDown, true);
  // Browsers hear too late of a listener that comes with the finger.
  addEventListener('touchmove', onMove, { capture: true, passive: false });
}

const menu = '.dropdownmenu_popover';

/** A press beside an open menu only closes it. Who has pressed Start there means that, too. */
function startBesideMenu(click: MouseEvent): void {
  const { target, clientX, clientY } = click;
  if (!document.querySelector(menu) || (target as Element).closest(`${menu}, .tool_play`)) return;
  // By then the menu has gone. A question that it was opened in has not, and lets nobody reach Start.
  setTimeout(() => {
    const start = document.elementFromPoint(clientX, clientY)?.closest<HTMLElement>('.tool_play');
    if (!isStopped(click)) start?.click();
  });
}

/** Joins the window to what it shows. Called once. */
export function startWindow(): void {
  appState.registerEventListener(TOPMENU_FUNCS.updateAppMode);
  loadPageAgainPort.connect(loadPageAgain);
  // A project that nobody has named yet is called so in each language.
  i18n.on('languageChanged', () => {
    if (projectManager.currentProject) ON_NAME_CHANGE.updateProjectName(projectManager.projectName);
  });
  leaveKeyboardToPage();
  followMouse();
  holdWhatCannotScroll();
  followTyping();
  startPresses();
  addEventListener('click', startBesideMenu, true);
  startComposing();
  followKeys();
}
