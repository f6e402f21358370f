/**
 * What hands mean on the blocks. The library follows one finger until that has gone, takes any second one for a zoom, and makes up its
 * mind too early. Several of these rules look at the same event, so they stand together: the first that knows what it means decides.
 */
import { isMoving } from '@pelmora/basics';
import { Blockly } from '../library';

interface Gesture {
  flyout: Blockly.IFlyout | null;
  targetBlock: Blockly.BlockSvg | null;
  currentDragDeltaXY: Blockly.utils.Coordinate;
  mostRecentEvent: PointerEvent;
  dragger: unknown;
  dragging: boolean;
  multiTouch: boolean;
  hasExceededDragRadius: boolean;
  calledUpdateIsDragging: boolean;
  workspaceDragger: { endDrag(way: Blockly.utils.Coordinate): void } | null;
  cancel(): void;
  doBlockClick(): void;
  isFieldClick(): boolean;
  handleRightClick(event: PointerEvent): void;
  handleFlyoutStart(event: PointerEvent, flyout: Blockly.IFlyout): void;
  handleTouchStart(event: PointerEvent): void;
  handleMove(event: PointerEvent): void;
  handleUp(event: PointerEvent): void;
  updateIsDragging(event: PointerEvent): void;
  updateIsDraggingWorkspace(): void;
  /** How the finger came down that has rested long enough to ask for a menu. */
  rested?: PointerEvent;
  /** When something came down on the palette, and where that was scrolled to. */
  began?: { at: number; scrollY: number };
  hasScrolled?: boolean;
  isZooming?: boolean;
}

const gesture = Blockly.Gesture.prototype as unknown as Gesture;
const { doBlockClick, handleFlyoutStart, handleMove, handleRightClick, handleUp, updateIsDragging } = gesture;

/** Up or down rather than sideways: the hand wants to see more of the palette. */
const isSteep = ({ x, y }: Blockly.utils.Coordinate) => Math.abs(y) > 1.5 * Math.abs(x);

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

/** What the hand has moved so far goes to that place and stays there. */
function endScrolling(scrolling: Gesture, way: Blockly.utils.Coordinate): void {
  scrolling.workspaceDragger?.endDrag(way);
  scrolling.workspaceDragger = null;
}

/** Any other finger than the first: a hand that holds the tablet, or one that zooms. */
const isOther = (event: PointerEvent) => !Blockly.Touch.checkTouchIdentifier(event);

Object.assign(gesture, {
  handleFlyoutStart(event, flyout) {
    this.began = { at: event.timeStamp, scrollY: flyout.getWorkspace().scrollY };
    handleFlyoutStart.call(this, event, flyout);
  },

  /** A finger that has rested gets the menu as it is lifted. Until then it may yet pull. */
  handleRightClick(event) {
    if (Blockly.browserEvents.isRightButton(event)) handleRightClick.call(this, event);
    else this.rested = event;
  },

  handleMove(event) {
    // In the frame of another page the mouse can be let go outside. The pull ends where it was seen last.
    if (event.pointerType === 'mouse' && !event.buttons) return this.cancel();
    if (!this.isZooming && (this.multiTouch || isOther(event))) {
      if (this.dragger || !isMoving(event)) return;
      this.isZooming = true;
      // The other one had only rested so far, and this one may have moved the program.
      endScrolling(this, this.currentDragDeltaXY);
      this.dragging = false;
      for (const each of [this.mostRecentEvent, event]) this.handleTouchStart(each);
    }
    if (this.workspaceDragger && wantsBlock(this, event)) {
      // The palette goes back to where it was.
      endScrolling(this, new Blockly.utils.Coordinate(0, 0));
      this.calledUpdateIsDragging = false;
      updateIsDragging.call(this, event);
    }
    handleMove.call(this, event);
    this.hasScrolled ||= this.flyout?.getWorkspace().scrollY !== this.began?.scrollY;
  },

  updateIsDragging(event) {
    const isScrolling = event.pointerType === 'touch' && !this.rested && isSteep(this.currentDragDeltaXY);
    if (isScrolling && this.flyout?.isScrollable()) this.updateIsDraggingWorkspace();
    else updateIsDragging.call(this, event);
  },

  handleUp(event) {
    if (!this.isZooming) {
      if (isOther(event)) return;
      this.multiTouch = false;
    }
    // In the program, who rests on a list or a number wants to change it.
    const isOnField = !this.flyout && this.isFieldClick();
    if (this.rested && !isOnField && !this.hasExceededDragRadius && !this.multiTouch)
      handleRightClick.call(this, this.rested);
    else handleUp.call(this, event);
  },

  /** A press on a block of the palette asks what it does. Where the palette closes by itself, the library would drop a copy. */
  doBlockClick() {
    this.flyout = null;
    doBlockClick.call(this);
  },
} satisfies Partial<Gesture> & ThisType<Gesture>);
