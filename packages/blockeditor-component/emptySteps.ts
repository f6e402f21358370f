/**
 * Undo takes back what people see. The library also counts a block that came out of the palette and went back there, or that was
 * let go where it hung before: Undo would do nothing, and a child would press on.
 */
import { unrecorded } from './events';
import { Blockly } from './library';

const { BlockCreate, BlockDelete, BlockMove, VarCreate } = Blockly.Events;

/** More than one block that somebody moves, and whatever gives way to it. */
const longest = 30;

const asText = (parent?: string, input?: string, place?: Blockly.utils.Coordinate) =>
  [parent, input, place && Math.round(place.x), place && Math.round(place.y)].join();

/** Whether all is where it was before these changes, but for a variable that a block has brought along. */
function cancelOut(events: readonly Blockly.Events.Abstract[]): boolean {
  const made = new Set<string>();
  const places = new Map<string, { before: string; after: string }>();
  for (const event of events) {
    if (event instanceof BlockCreate) {
      for (const id of event.ids ?? []) made.add(id);
    } else if (event instanceof BlockDelete) {
      for (const id of event.ids ?? []) {
        if (!made.delete(id)) return false;
        places.delete(id);
      }
    } else if (event instanceof BlockMove) {
      const { blockId = '', oldParentId, oldInputName, oldCoordinate } = event;
      const before = places.get(blockId)?.before ?? asText(oldParentId, oldInputName, oldCoordinate);
      places.set(blockId, {
        before,
        after: asText(event.newParentId, event.newInputName, event.newCoordinate),
      });
    } else if (!(event instanceof VarCreate && events.some((each) => each instanceof BlockDelete)))
      return false;
  }
  return made.size === 0 && [...places.values()].every(({ before, after }) => before === after);
}

export function dropEmptySteps(workspace: Blockly.Workspace): void {
  const steps = workspace.getUndoStack();
  const undone = workspace.getRedoStack();
  // The library forgets with every change what Redo could bring back. It fits only behind the same step.
  let kept = { behind: steps.at(-1), undone: [...undone] };
  workspace.addChangeListener((event) => {
    if (event.group && event === steps.at(-1)) {
      const begin = steps.findLastIndex(({ group }) => group !== event.group) + 1;
      if (steps.length - begin <= longest && cancelOut(steps.slice(begin))) {
        const brought = steps.splice(begin).filter((each) => each instanceof VarCreate);
        unrecorded(() => {
          for (const variable of brought) variable.run(false);
        });
        if (steps.at(-1) === kept.behind) undone.push(...kept.undone);
      }
    }
    if (undone.length > 0 || steps.length === 0) kept = { behind: steps.at(-1), undone: [...undone] };
  });
}
