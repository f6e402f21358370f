/*
 * Turns a key press into the action of the first shortcut that matches and is available. `placeOf`
 * tells where the press happened, and `decide` weighs that against the shortcut's reach: the key
 * is left to the page, swallowed or run. The listener lives from the first `getInstance` to
 * `destroy`, after which a new instance can be made.
 */
import { isDialogShown } from '../controls/dialogs';
import { sceneWindowStore } from '../controls/scenes';
import { matches } from '../keyCombinations';
import { buildShortcuts, type KeyboardShortcut } from './KeyboardShortcuts';
import { orvaneSpeechSynthesis } from './OrvaneSpeechSynthesis';
import { decide, type KeyboardPlace } from './reach';

/**
 * `closest` also finds these around the target, so a press deep inside an editor counts.
 */
const editors =
  'input, textarea, select, [contenteditable], .monaco-editor, .injectionDiv, .blocklyWidgetDiv, .blocklyDropDownDiv';

const placeOf = ({ target }: KeyboardEvent): KeyboardPlace => ({
  isInEditor: target instanceof Element && target.closest(editors) !== null,
  isCovered: isDialogShown() || sceneWindowStore.get().scene !== null,
});

/** Listens to the keyboard for the whole window. */
export class KeyboardShortcutManager {
  private static instance?: KeyboardShortcutManager;

  static getInstance(): KeyboardShortcutManager {
    KeyboardShortcutManager.instance ??= new KeyboardShortcutManager();
    return KeyboardShortcutManager.instance;
  }

  private constructor() {
    // Before everybody else: the block editor's text fields let no key press out.
    window.addEventListener('keydown', this.onKeyDown, true);
  }

  destroy(): void {
    window.removeEventListener('keydown', this.onKeyDown, true);
    KeyboardShortcutManager.instance = undefined;
  }

  /**
   * An arrow function in a field keeps `this`, and gives `destroy` the same function to remove
   * that was added.
   */
  private readonly onKeyDown = (event: KeyboardEvent): void => {
    // Does not end the handling: Escape may still be a shortcut's key.
    if (event.key === 'Escape' && orvaneSpeechSynthesis.isSpeaking) orvaneSpeechSynthesis.stop();
    const isPressed = ({ keys, isAvailable }: KeyboardShortcut) => matches(event, keys) && isAvailable();
    // The list is built at each press, so it fits the present state. The first match wins.
    const shortcut = buildShortcuts().find(isPressed);
    if (!shortcut) return;
    const decision = decide(shortcut.reach, placeOf(event));
    if (decision === 'leave') return;
    // Held-down keys are swallowed as well, though they run nothing.
    event.preventDefault();
    event.stopPropagation();
    // A key that is held down counts once.
    if (decision === 'run' && !event.repeat) shortcut.callback();
  };
}
