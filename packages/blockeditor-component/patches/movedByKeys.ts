/**
 * A block that is moved with the keyboard stays where people see it, whatever they press next. The library puts it back as soon as
 * something else gets the keyboard; a block from the palette is gone then, and a dialog that has just opened loses the keyboard.
 */
import { Blockly } from '../library';

interface Mover extends Pick<Blockly.KeyboardMover, 'isMoving' | 'finishMove' | 'abortMove'> {
  blurListener: () => void;
}

const mover = Blockly.KeyboardMover.mover as unknown as Mover;

/** Each move is a step of its own for Undo. Where the pointer moves a block, the library sees to that itself. */
for (const end of ['finishMove', 'abortMove'] as const) {
  const endMove = mover[end];
  mover[end] = function (this: Mover, event) {
    const hasEnded = endMove.call(this, event);
    Blockly.Events.setGroup(false);
    return hasEnded;
  };
}

/** Whoever has the keyboard by now keeps it. */
mover.blurListener = () => {
  const focusManager = Blockly.getFocusManager();
  focusManager.focusNode = () => {};
  try {
    mover.finishMove();
  } finally {
    Reflect.deleteProperty(focusManager, 'focusNode');
  }
};

const ownKeys = /^(Arrow|Shift$|Control$|Alt$|AltGraph$|Meta$)/;

/** Keys that lead out of the program, or ask something of it: Start must find the block in its place. */
function leadsOn({ key, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  return key === 'Tab' || /^F\d/.test(key) || ((ctrlKey || metaKey || altKey) && !ownKeys.test(key));
}

globalThis.window?.addEventListener(
  'keydown',
  (event) => {
    if (mover.isMoving() && leadsOn(event)) mover.finishMove();
  },
  true,
);
