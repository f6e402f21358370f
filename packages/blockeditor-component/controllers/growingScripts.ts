/**
 * What a script grows into makes room. Else it would lie hidden behind the script, and take the blocks that are meant for that. It does not
 * matter what makes a script grow: a block, a longer word, one more branch.
 */
import { Blockly } from '../library';
import { giveFreePlace } from '../pasting';
import { scriptGap } from '../toolbox/takenByKeys';
import { areHandsFree } from './handsFree';

/** Nearer than that, what lies below a script looks like a part of it. In workspace units. */
const leastGap = 24;

const { Rect } = Blockly.utils;
type Place = Blockly.utils.Rect;
type Piece = Blockly.BlockSvg | Blockly.comments.RenderedWorkspaceComment;

/** A block of a script, with all that is in it. Counted from where the script begins. */
interface Row {
  top: number;
  bottom: number;
  width: number;
}

function rowsOf(script: Blockly.BlockSvg): Row[] {
  const notch = script.workspace.getRenderer().getConstants().NOTCH_HEIGHT;
  const rows: Row[] = [];
  let top = 0;
  for (let block: Blockly.BlockSvg | null = script; block; block = block.getNextBlock()) {
    rows.push({ top, bottom: top + block.height, width: block.width });
    top += block.height - notch;
  }
  return rows;
}

const isSame = (before: readonly Row[], now: readonly Row[]) =>
  before.length === now.length &&
  before.every(({ bottom, width }, index) => bottom === now[index]?.bottom && width === now[index].width);

function placesOf(rows: readonly Row[], script: Blockly.BlockSvg): Place[] {
  const { x, y } = script.getRelativeToSurfaceXY();
  return rows.map(({ top, bottom, width }) => {
    const left = script.RTL ? x - width : x;
    return new Rect(y + top, y + bottom, left, left + width);
  });
}

const lowest = (places: readonly Place[]) => Math.max(...places.map(({ bottom }) => bottom));

/** Who explains a script puts the note beside it. */
const notesBeside = ({ top, bottom, left, right }: Place, workspace: Blockly.WorkspaceSvg) =>
  workspace
    .getTopComments()
    .filter((note) =>
      new Rect(top, bottom, left - scriptGap, right + scriptGap).intersects(note.getBoundingRectangle()),
    );

function makeRoom(script: Blockly.BlockSvg, before: readonly Row[], now: readonly Row[]): void {
  const { workspace } = script;
  const [old, taken] = [placesOf(before, script), placesOf(now, script)];
  const end = lowest(old);
  for (const piece of workspace.getTopBoundedElements(true) as Piece[]) {
    if (piece === script) continue;
    const place = piece.getBoundingRectangle();
    const inItsWay = (places: readonly Place[]) =>
      places.filter(({ left, right }) => left < place.right && right > place.left);
    const isReached = (places: readonly Place[], gap: number) =>
      inItsWay(places).some(({ top, bottom }) => top < place.bottom && bottom + gap > place.top);
    // What was as near before lies there because somebody wants it so.
    if (![leastGap, 0].some((gap) => isReached(taken, gap) && !isReached(old, gap))) continue;
    const isBelow = place.top >= end;
    if (isBelow) {
      const way = lowest(inItsWay(taken)) + scriptGap - place.top;
      for (const each of new Set([piece, ...notesBeside(place, workspace)])) each.moveBy(0, way);
    } else giveFreePlace(piece);
    const { top, bottom, left, right } = piece.getBoundingRectangle();
    old.push(place);
    // It passes none that lies below it.
    taken.push(new Rect(isBelow ? place.top : top, bottom, left, right));
  }
}

export function makeRoomForGrowth(workspace: Blockly.WorkspaceSvg): void {
  let known = new Map<string, Row[]>();
  let isNew = false;
  let change: Blockly.Events.Abstract | undefined;

  const look = () => {
    // Nothing moves under a hand. One more event tells that it has let go.
    if (!isNew || !areHandsFree()) return;
    const scripts = workspace.getTopBlocks(true);
    const rows = new Map(scripts.map((script) => [script.id, rowsOf(script)]));
    // What was opened or undone lies where it lay.
    if (change && change === workspace.getUndoStack().at(-1) && !workspace.getRedoStack().length) {
      const { Events } = Blockly;
      const outer = Events.getGroup();
      Events.setGroup(change.group);
      for (const script of scripts) {
        const [before, now] = [known.get(script.id), rows.get(script.id)];
        if (before && now && !isSame(before, now)) makeRoom(script, before, now);
      }
      Events.setGroup(outer);
    }
    known = rows;
    isNew = false;
    change = undefined;
  };

  workspace.addChangeListener((event) => {
    if (!event.isUiEvent) {
      isNew = true;
      if (event.recordUndo) change = event;
    }
    // What belongs together is told in one go.
    if (isNew) queueMicrotask(look);
  });
}
