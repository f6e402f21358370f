/**
 * What lies below a script goes down as that gets longer, and what stands beside it goes aside as it gets wider. Else it would lie hidden
 * behind the script, and take the blocks that are meant for that.
 */
import { inOneStep, withoutEvents } from '../events';
import { Blockly } from '../library';
import { notePlace } from '../patches/givingWay';
import { scriptGap } from '../toolbox/takenByKeys';
import { areHandsFree, handsCheck } from './handsFree';

type Way = 'x' | 'y';
interface Span {
  begin: number;
  end: number;
}
/** "x" counts in the direction of reading, and "y" down. */
type Box = Record<Way, Span>;
/** Those of the blocks that hang below one another, by their ids. */
type Boxes = Map<string, Box>;

/** What a block takes with all that is in it, before the change and now. Others may stand beside the short ones. */
interface Row {
  old: Box;
  now: Box;
}
interface Piece {
  element: Blockly.BlockSvg | Blockly.comments.RenderedWorkspaceComment;
  rows: Row[];
  /** Who explains a script puts the note at its side. */
  explained?: Piece;
}

/** Others keep this distance to a script that grows, if they had it. Loose blocks that are nearer would take its next block. */
const leastGap: Record<Way, number> = { x: 24, y: scriptGap };

const meets = (one: Span, other: Span) => one.begin < other.end && one.end > other.begin;

function boxesOf(script: Blockly.BlockSvg): Boxes {
  const notch = script.workspace.getRenderer().getConstants().NOTCH_HEIGHT;
  const start = script.getRelativeToSurfaceXY();
  const left = script.RTL ? -start.x : start.x;
  let top = start.y;
  const boxes: Boxes = new Map();
  for (let block: Blockly.BlockSvg | null = script; block; block = block.getNextBlock()) {
    const bottom = top + block.height - notch;
    boxes.set(block.id, { x: { begin: left, end: left + block.width }, y: { begin: top, end: bottom } });
    top = bottom;
  }
  return boxes;
}

function scriptPiece(element: Blockly.BlockSvg, now: Boxes, before: Boxes = now): Piece {
  const [place, oldPlace] = [now.get(element.id)!, before.get(element.id)];
  // One that somebody has moved lies where they want it.
  const isThere = place.x.begin === oldPlace?.x.begin && place.y.begin === oldPlace.y.begin;
  const known = isThere ? before : now;
  let last = place;
  const rows = [...now].map(([id, box]) => {
    // A new block was no more than the lower edge of the one before it.
    last = known.get(id) ?? { x: last.x, y: { begin: last.y.end, end: last.y.end } };
    return { old: last, now: box };
  });
  return { element, rows };
}

/** Where it was with all its rows. */
function oldBoxOf({ rows }: Piece): Box {
  const spanOf = (way: Way) => ({
    begin: rows[0]!.old[way].begin,
    end: Math.max(...rows.map(({ old }) => old[way].end)),
  });
  return { x: spanOf('x'), y: spanOf('y') };
}

function notePiece(element: Blockly.comments.RenderedWorkspaceComment, scripts: readonly Piece[]): Piece {
  const { top, bottom, left, right } = element.getBoundingRectangle();
  const x = element.workspace.RTL ? { begin: -right, end: -left } : { begin: left, end: right };
  const box = { x, y: { begin: top, end: bottom } };
  const note: Piece = { element, rows: [{ old: box, now: box }] };
  let nearest = scriptGap;
  for (const script of scripts) {
    const { x: beside, y: rows } = oldBoxOf(script);
    const distance = Math.max(beside.begin - x.end, x.begin - beside.end);
    if (distance >= nearest || !meets(rows, box.y)) continue;
    nearest = distance;
    note.explained = script;
  }
  return note;
}

const beginOf = ({ rows }: Piece, way: Way) => rows[0]!.now[way].begin;
/** How far it was moved. */
const wentBy = ({ rows }: Piece, way: Way) => rows[0]!.now[way].begin - rows[0]!.old[way].begin;

/** How far one pushes the other. */
function pushOf(pusher: Piece, piece: Piece, way: Way): number {
  const across = way === 'x' ? 'y' : 'x';
  const begin = beginOf(piece, way);
  // What somebody has laid over a script stays there.
  const met = pusher.rows.filter(
    ({ old, now }) =>
      old[way].end - Blockly.config.snapRadius < begin &&
      piece.rows.some((own) => [old, now].some((each) => meets(each[across], own.now[across]))),
  );
  if (met.length === 0) return 0;
  const was = Math.max(...met.map(({ old }) => old[way].end));
  const is = Math.max(...met.map(({ now }) => now[way].end));
  // What lies farther off than it has to lets it come nearer.
  return is - was - Math.max(0, begin - was - leastGap[way]);
}

/** Tells of it at once. The library would do so later, and Undo might come in between. */
function move(element: Piece['element'], way: Way, far: number): void {
  const { BlockMove, CommentMove } = Blockly.Events;
  const event = element instanceof Blockly.BlockSvg ? new BlockMove(element) : new CommentMove(element);
  const aside = element.workspace.RTL ? -far : far;
  withoutEvents(() => (way === 'y' ? element.moveBy(0, far) : element.moveBy(aside, 0)));
  if (element instanceof Blockly.BlockSvg) notePlace(element);
  event.recordNew();
  element.workspace.fireChangeListener(event);
}

/** Nothing goes farther than those before it have grown, and nothing passes another one. */
function makeRoom(pieces: readonly Piece[], way: Way): void {
  // A note comes after what it explains.
  const orderOf = (piece: Piece) => Math.max(beginOf(piece, way), beginOf(piece.explained ?? piece, way));
  const pushing: Piece[] = [];
  for (const piece of [...pieces].sort((one, other) => orderOf(one) - orderOf(other))) {
    const { element, rows, explained } = piece;
    const pushes = pushing.map((each) => pushOf(each, piece, way));
    const far = Math.max(0, explained ? wentBy(explained, way) : 0, ...pushes);
    if (far) {
      move(element, way, far);
      for (const row of rows) {
        const { begin, end } = row.now[way];
        row.now = { ...row.now, [way]: { begin: begin + far, end: end + far } };
      }
    }
    if (rows.some(({ old, now }) => now[way].end > old[way].end)) pushing.push(piece);
  }
}

export function makeRoomForGrowth(workspace: Blockly.WorkspaceSvg): void {
  let known = new Map<string, Boxes>();
  let change: Blockly.Events.Abstract | undefined;
  let isDue = false;
  let again: ReturnType<typeof setTimeout> | undefined;

  const look = () => {
    clearTimeout(again);
    if (!isDue) return;
    // Nothing moves under a hand, and nobody tells when it has let go of the ground.
    if (!areHandsFree()) {
      again = setTimeout(look, handsCheck);
      return;
    }
    isDue = false;
    const before = known;
    const scripts = workspace.getTopBlocks(true);
    known = new Map(scripts.map((script) => [script.id, boxesOf(script)]));
    // What was opened or undone lies where it lay.
    if (change && change === workspace.getUndoStack().at(-1)) {
      const pieces = scripts.map((script) =>
        scriptPiece(script, known.get(script.id)!, before.get(script.id)),
      );
      pieces.push(...workspace.getTopComments().map((note) => notePiece(note, pieces)));
      inOneStep(() => {
        makeRoom(pieces, 'y');
        makeRoom(pieces, 'x');
      }, change.group);
    }
    change = undefined;
  };

  workspace.addChangeListener((event) => {
    if (event.recordUndo) change = event;
    if (!event.isUiEvent) isDue = true;
    // What belongs together is told in one go.
    if (isDue) queueMicrotask(look);
  });
}
