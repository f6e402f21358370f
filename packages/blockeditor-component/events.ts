/** The library's change events, with the move hook and a short way to record a change of a block. */
import { Blockly } from './library';

export type MoveCallback = (block: Blockly.Block | undefined) => void;

/** The event of a block that moves. Its hook hears of each block that begins to. */
class MoveEvent extends Blockly.Events.BlockMove {
  static moveCallback: MoveCallback | undefined;

  constructor(block?: Blockly.Block) {
    super(block);
    MoveEvent.moveCallback?.(block);
  }
}

Blockly.registry.register(
  Blockly.registry.Type.EVENT,
  Blockly.Events.BLOCK_MOVE,
  MoveEvent as unknown as typeof Blockly.Events.BlockMove,
  true,
);

/** Records an undoable change. Undo gives the old value back to what `element` names: a field, the mutation, the size. */
function fireBlockChange(
  block: object,
  element: string,
  name: string | null,
  oldValue: unknown,
  newValue: unknown,
): void {
  Blockly.Events.fire(
    new Blockly.Events.BlockChange(block as Blockly.Block, element, name, oldValue, newValue),
  );
}

/** Makes one undoable step of everything that `change` does, or adds it to the `earlier` one. */
export function inOneStep<Result>(change: () => Result, earlier = ''): Result {
  const outer = Blockly.Events.getGroup();
  if (earlier || !outer) Blockly.Events.setGroup(earlier || true);
  try {
    return change();
  } finally {
    Blockly.Events.setGroup(outer);
  }
}

/** Changes that no Undo takes back. The listeners hear of them. */
export function unrecorded<Result>(change: () => Result): Result {
  const wasRecording = Blockly.Events.getRecordUndo();
  Blockly.Events.setRecordUndo(false);
  try {
    return change();
  } finally {
    Blockly.Events.setRecordUndo(wasRecording);
  }
}

/**
 * Changes that neither the undo history nor the listeners shall hear of. No block gives way when these are drawn later. Events are
 * on again whatever happens.
 */
export function withoutEvents<Result>(change: () => Result): Result {
  Blockly.Events.disable();
  try {
    return unrecorded(change);
  } finally {
    Blockly.Events.enable();
  }
}

export const Events = { ...Blockly.Events, Move: MoveEvent, fireBlockChange, inOneStep, withoutEvents };
