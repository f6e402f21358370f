/**
 * What a script grows into makes room. Else it would lie hidden behind the script, and take the blocks that are meant for that. It does not
 * matter what makes a script grow: a block, a longer word, one more branch.
 */
import { Blockly } from '../library';
import { scriptGap } from '../toolbox/takenByKeys';
import { areHandsFree } from './handsFree';

/** Nearer than that, what lies below a script looks like a part of it. In workspace units. */
const leastGap = 24;

const { Rect } = Blockly.utils;
type Place = Blockly.utils.Rect;
type Piece = Blockly.BlockSvg | Blockly.comments.RenderedWorkspaceComment;

/** What each block takes with all that is in it, seen from where the script begins: others may stand beside the short ones. */
function outlineOf(script: Blockly.BlockSvg): Place[] {
  const notch = script.workspace.getRenderer().getConstants().NOTCH_HEIGHT;
  const outline: Place[] = [];
  let top = 0;
  for (let block: Blockly.BlockSvg | null = script; block; block = block.getNextBlock()) {
    const { height, width } = block;
    const bottom = top + height - notch;
    outline.push(new Rect(top, bottom, script.RTL ? -width : 0, script.RTL ? 0 : width));
    top = bottom;
  }
  return outline;
}

const isSame = (one: readonly Place[], other: readonly Place[]) =>
  one.length === other.length && one.every((each, index) => Rect.equals(each, other[index]));

const placed = (outline: readonly Place[], { x, y }: Blockly.utils.Coordinate) =>
  outline.map(({ top, bottom, left, right }) => new Rect(top + y, bottom + y, left + x, right + x));

/** Others may also lie beside its short blocks, so the rectangle around it all would not do. */
const placesOf = (piece: Piece) =>
  piece instanceof Blockly.BlockSvg
    ? placed(outlineOf(piece), piece.getRelativeToSurfaceXY())
    : [piece.getBoundingRectangle()];

/** How much of a place lies behind others. */
const hiddenBy = (others: readonly Place[], { top, bottom, left, right }: Place) =>
  others.reduce((area, each) => {
    const height = Math.min(bottom, each.bottom) - Math.max(top, each.top);
    const width = Math.min(right, each.right) - Math.max(left, each.left);
    return area + Math.max(0, height) * Math.max(0, width);
  }, 0);

const lowest = (places: readonly Place[]) => Math.max(...places.map(({ bottom }) => bottom));

/** Who explains a script puts the note at its side. */
const notesBeside = (workspace: Blockly.WorkspaceSvg, { top, bottom, left, right }: Place) => {
  const around = new Rect(top, bottom, left - scriptGap, right + scriptGap);
  return workspace.getTopComments().filter((note) => around.intersects(note.getBoundingRectangle()));
};

const inTheWayOf = ({ left, right }: Place, places: readonly Place[]) =>
  places.filter((each) => each.left < right && each.right > left);

const sharesRows =
  ({ top, bottom }: Place) =>
  (each: Place) =>
    each.top < bottom && each.bottom + leastGap > top;

const isNear = (place: Place, places: readonly Place[]) => inTheWayOf(place, places).some(sharesRows(place));

const spanOf = (one: Place, other: Place) =>
  new Rect(
    Math.min(one.top, other.top),
    Math.max(one.bottom, other.bottom),
    Math.min(one.left, other.left),
    Math.max(one.right, other.right),
  );

/** What lies below a script goes down, and what lies beside it aside, each with its notes. It pushes on what it meets. */
function makeRoom(script: Blockly.BlockSvg, before: readonly Place[], now: readonly Place[]): void {
  const { workspace, RTL } = script;
  const begin = script.getRelativeToSurfaceXY();
  const [old, taken] = [placed(before, begin), placed(now, begin)];
  // What begins lower than its last block lies below it, also where it is half hidden.
  const lastBegin = Math.max(...old.map(({ top }) => top));
  const aside: Place[] = [];
  // What was as near before, or as much hidden but for a rounding, lies there because somebody wants it so.
  const isReached = (place: Place) =>
    hiddenBy(taken, place) > hiddenBy(old, place) + 1 || (isNear(place, taken) && !isNear(place, old));

  function wayOf(around: Place): [x: number, y: number] {
    if (around.top > lastBegin && !isNear(around, aside))
      return [0, lowest(inTheWayOf(around, taken)) + scriptGap - around.top];
    const rows = taken.filter(sharesRows(around));
    return RTL
      ? [Math.min(...rows.map(({ left }) => left)) - leastGap - around.right, 0]
      : [Math.max(...rows.map(({ right }) => right)) + leastGap - around.left, 0];
  }

  const others = new Set(workspace.getTopBoundedElements(true) as Piece[]);
  others.delete(script);
  const findReached = () => [...others].find((piece) => placesOf(piece).some(isReached));
  for (let piece = findReached(); piece; piece = findReached()) {
    const around = piece.getBoundingRectangle();
    const way = wayOf(around);
    const notes = notesBeside(workspace, around).filter((note) => others.has(note));
    for (const each of new Set([piece, ...notes])) {
      const places = placesOf(each);
      each.moveBy(...way);
      others.delete(each);
      old.push(...places);
      // It passes none that lies on its way.
      const swept = placesOf(each).map((place, index) => spanOf(place, places[index]!));
      taken.push(...swept);
      if (way[0]) aside.push(...swept);
    }
  }
}

export function makeRoomForGrowth(workspace: Blockly.WorkspaceSvg): void {
  let known = new Map<string, Place[]>();
  let isKnown = true;
  let change: Blockly.Events.Abstract | undefined;

  const look = () => {
    // Nothing moves under a hand. One more event tells that it has let go.
    if (isKnown || !areHandsFree()) return;
    const { Events } = Blockly;
    const scripts = workspace.getTopBlocks(true);
    const outlines = new Map(scripts.map((script) => [script.id, outlineOf(script)]));
    // What was opened or undone lies where it lay.
    if (change && change === workspace.getUndoStack().at(-1) && !workspace.getRedoStack().length) {
      const outer = Events.getGroup();
      Events.setGroup(change.group);
      for (const script of scripts) {
        const [before, now] = [known, outlines].map((each) => each.get(script.id));
        if (before && now && !isSame(before, now)) makeRoom(script, before, now);
      }
      Events.setGroup(outer);
    }
    known = outlines;
    isKnown = true;
    change = undefined;
  };

  workspace.addChangeListener((event) => {
    if (!event.isUiEvent) isKnown = false;
    if (event.recordUndo) change = event;
    // What belongs together is told in one go.
    if (!isKnown) queueMicrotask(look);
  });
}
