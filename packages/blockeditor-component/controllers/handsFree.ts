import { Blockly } from '../library';
import { isTypingNote } from '../notes';

/** Milliseconds between two looks whether a block was let go. */
export const handsCheck = 150;

/** Nobody holds a block, or types into one. */
export const areHandsFree = (): boolean =>
  !Blockly.Gesture.inProgress() &&
  !Blockly.KeyboardMover.mover.isMoving() &&
  !Blockly.getFocusManager().ephemeralFocusTaken();

/**
 * For whatever rebuilds blocks by itself, such as a font that arrives late: it would drop the dragged block, and take the keyboard away
 * from the typed number or note, so that the next Backspace deletes the program.
 */
export function whenHandsAreFree(rebuild: () => void): void {
  if (areHandsFree() && !isTypingNote()) rebuild();
  else setTimeout(whenHandsAreFree, handsCheck, rebuild);
}
