/**
 * What a finger means that has come down on a block. The library makes up its mind too early: it opens the menu while the finger
 * still rests there, and who pulls only then gets no block.
 */
import { Blockly } from '../library';

interface Gesture {
  flyout: Blockly.IFlyout | null;
  targetBlock: Blockly.BlockSvg | null;
  currentDragDeltaXY: Blockly.utils.Coordinate;
  hasExceededDragRadius: boolean;
  calledUpdateIsDragging: boolean;
  workspaceDragger: { endDrag(way: Blockly.utils.Coordinate): void } | null;
  isFieldClick(): boolean;
  isMultiTouch(): boolean;
  handleRightClick(event: PointerEvent): void;
  handleFlyoutStart(event: PointerEvent, flyout: Blockly.IFlyout): void;
  handleMove(event: PointerEvent): void;
  handleUp(event: PointerEvent): void;
  updateIsDragging(event: PointerEvent): void;
  updateIsDraggingWorkspace(): void;
  /** How the finger came down that has rested long enough to ask for a menu. */
  rested?: PointerEvent;
  /** When something came down on the palette, and where that was scrolled to. */
  began?: { at: number; scrollY: number };
  hasScrolled?: boolean;
}

const gesture = Blockly.Gesture.prototype as unknown as Gesture;
const { handleRightClick, handleFlyoutStart, handleMove, handleUp, updateIsDragging } = gesture;

/** A finger that has rested gets the menu as it is lifted. Until then it may yet pull. */
gesture.handleRightClick = function (this: Gesture, event) {
  if (Blockly.browserEvents.isRightButton(event)) handleRightClick.call(this, event);
  else this.rested = event;
};

gesture.handleUp = function (this: Gesture, event) {
  // In the program, who rests on a list or a number wants to change it.
  const isOnField = !this.flyout && this.isFieldClick();
  if (this.rested && !isOnField && !this.hasExceededDragRadius && !this.isMultiTouch())
    handleRightClick.call(this, this.rested);
  else handleUp.call(this, event);
};

gesture.handleFlyoutStart = function (this: Gesture, event, flyout) {
  this.began = { at: event.timeStamp, scrollY: flyout.getWorkspace().scrollY };
  handleFlyoutStart.call(this, event, flyout);
};

/** Up or down rather than sideways: the hand wants to see more of the palette. */
const isSteep = ({ x, y }: Blockly.utils.Coordinate) => Math.abs(y) > 1.5 * Math.abs(x);

gesture.updateIsDragging = function (this: Gesture, event) {
  const isScrolling = event.pointerType === 'touch' && !this.rested && isSteep(this.currentDragDeltaXY);
  if (isScrolling && this.flyout?.isScrollable()) this.updateIsDraggingWorkspace();
  else updateIsDragging.call(this, event);
};

/** Milliseconds. By then a finger has swiped, and is gone. */
const swipe = 200;
/** Pixels. A thumb that scrolls strays less to the side. */
const straying = 80;

/** On a phone the palette lies over the whole program, and no way leads out at its side. */
function coversProgram(flyout: Blockly.IFlyout): boolean {
  const room = flyout.targetWorkspace?.getMetricsManager().getViewMetrics().width ?? 0;
  return flyout.autoClose && room - flyout.getWidth() < straying;
}

/** The hand goes on to the program, or it pulls there where the palette does not scroll: it wants the block after all. */
function wantsBlock(
  { flyout, targetBlock, currentDragDeltaXY, began, hasScrolled }: Gesture,
  { timeStamp }: Event,
): boolean {
  if (!flyout || !began || !targetBlock?.isMovable()) return false;
  const isStill = !hasScrolled && timeStamp - began.at > swipe;
  return Math.abs(currentDragDeltaXY.x) > straying || (isStill && coversProgram(flyout));
}

gesture.handleMove = function (this: Gesture, event) {
  if (this.workspaceDragger && wantsBlock(this, event)) {
    // The palette goes back to where it was.
    this.workspaceDragger.endDrag(new Blockly.utils.Coordinate(0, 0));
    this.workspaceDragger = null;
    this.calledUpdateIsDragging = false;
    updateIsDragging.call(this, event);
  }
  handleMove.call(this, event);
  this.hasScrolled ||= this.flyout?.getWorkspace().scrollY !== this.began?.scrollY;
};
