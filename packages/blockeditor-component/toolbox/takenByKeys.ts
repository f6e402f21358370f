/** Where new scripts come to lie, and blocks that are taken with the keyboard before any arrow key is pressed. */
import { Blockly } from '../library';

/** Between one script and the next, in workspace units: room for a block or two more. */
export const scriptGap = 96;

interface Place {
  local: Blockly.Connection;
  neighbour: Blockly.Connection;
  distance: number;
}

/** The library offers the place at the block that had the keyboard last. Where none had, it offers nothing. */
interface Offering {
  getInitialCandidate(): Place | null;
}

const scriptsBeside = (block: Blockly.BlockSvg) =>
  block.workspace.getTopBlocks(true).filter((each) => each !== block);

function endOfFirstScript(block: Blockly.BlockSvg): Place | null {
  const local = block.previousConnection;
  const neighbour = scriptsBeside(block)
    .find((each) => each.isHatBlock())
    ?.lastConnectionInStack(true);
  return local && neighbour ? { local, neighbour, distance: 0 } : null;
}

/** Goes below the others, which have room to grow. The library puts a new script into the first free corner. */
export function putBelowScripts(hat: Blockly.BlockSvg): void {
  const scripts = scriptsBeside(hat).map((each) => each.getBoundingRectangle());
  const [first] = scripts;
  if (!first) return;
  const edge = hat.RTL ? 'right' : 'left';
  const now = hat.getBoundingRectangle();
  hat.moveBy(first[edge] - now[edge], Math.max(...scripts.map(({ bottom }) => bottom)) + scriptGap - now.top);
}

export function placeTakenBlock(block: Blockly.BlockSvg): void {
  if (block.isHatBlock()) putBelowScripts(block);
  const strategy = block.getDragStrategy() as unknown as Offering;
  const atLastBlock = strategy.getInitialCandidate.bind(strategy);
  strategy.getInitialCandidate = () => {
    strategy.getInitialCandidate = atLastBlock;
    return atLastBlock() ?? endOfFirstScript(block);
  };
}

/** The library's advice on moving a block would stay for seconds after the block is down. */
export function endAdviceWithMove(workspace: Blockly.WorkspaceSvg): void {
  workspace.addChangeListener((event) => {
    if (!(event instanceof Blockly.Events.BlockDrag) || event.isStart) return;
    for (const id of ['constrainedMoveHint', 'unconstrainedMoveHint']) Blockly.Toast.hide(workspace, id);
  });
}
