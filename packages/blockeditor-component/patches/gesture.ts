/**
 * What hands mean on the blocks. The library follows one finger until that has gone, takes any second one for a zoom, and makes up its
 * mind too early. Several of these rules look at the same event, so they stand together: the first that knows what it means decides.
 */
import { fingerSlip, isAtEdge, isFirstFinger, isMoving } from '@pelmora/basics';
import { Blockly } from '../library';

interface Dragger {
  /** It has come out of the palette. */
  revertShouldDelete: boolean;
  wouldDeleteDraggable(): boolean;
}

interface Gesture {
  startWorkspace_: Blockly.WorkspaceSvg;
  flyout: Blockly.IFlyout | null;
  targetBlock: Blockly.BlockSvg | null;
  mouseDownXY: Blockly.utils.Coordinate;
  currentDragDeltaXY: Blockly.utils.Coordinate;
  mostRecentEvent: PointerEvent;
  dragger: Dragger | null;
  dragging: boolean;
  multiTouch: boolean;
  hasExceededDragRadius: boolean;
  calledUpdateIsDragging: boolean;
  workspaceDragger: { endDrag(way: Blockly.utils.Coordinate): void } | null;
  cancel(): void;
  dispose(): void;
  doBlockClick(): void;
  doStart(event: PointerEvent): void;
  isFieldClick(): boolean;
  handleRightClick(event: PointerEvent): void;
  handleFlyoutStart(event: PointerEvent, flyout: Blockly.IFlyout): void;
  handleStart(event: PointerEvent): void;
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
const { doBlockClick, doStart, handleFlyoutStart, handleMove, handleRightClick, handleStart, handleUp } =
  gesture;
const { updateIsDragging } = gesture;

/** All that go on: a workspace has one at most. */
const gestures = () =>
  Blockly.common
    .getAllWorkspaces()
    .flatMap((each) => ((each as Blockly.WorkspaceSvg).currentGesture_ as unknown as Gesture) ?? []);

/** Pixels. What moves less is a press. */
const mouseSlip = 10;

const ownGround = '.injectionDiv, .blocklyDropDownDiv';

/** How it came down, if that was on the library's own ground. */
let first: PointerEvent | undefined;

const isOn = (places: string, event?: PointerEvent) =>
  event?.target instanceof Element && !!event.target.closest(places);
const isOnRow = (event?: PointerEvent) => isOn('.blocklyMenuItem', event);

/** Whether it only holds the tablet, and touches nothing that is in the program. */
const isGrip = (event: PointerEvent) =>
  isAtEdge(event) &&
  (isOn('.blocklyMainBackground, .blocklyScrollbarVertical', event) || !isOn(ownGround, event));

/**
 * Hears each press in the page before the library does. That follows one finger, which may be the thumb of a hand that holds the tablet,
 * and no block or group would hear the other hand. Whoever holds a block keeps it. So does who rests on one, or on a row of a list, while
 * the other hand grips the tablet anew.
 */
export function giveWayToFinger(event: PointerEvent): void {
  const slip = event.pointerType === 'touch' ? fingerSlip : mouseSlip;
  Object.assign(Blockly.config, { dragRadius: slip, flyoutDragRadius: slip });
  // Of two that come together, the first one on a row of a list chooses it.
  if (isFirstFinger(event) || (isOnRow(event) && !isOnRow(first))) {
    const isHolding = isGrip(event);
    if (isHolding && Blockly.DropDownDiv.isVisible()) return;
    if (gestures().some(({ dragger, targetBlock }) => dragger || (isHolding && targetBlock))) return;
    for (const each of gestures()) each.cancel();
    Blockly.Touch.clearTouchIdentifier();
    first = isOn(ownGround, event) ? event : undefined;
  }
  // What comes down together with it begins nothing, also where the library does not wait for its end.
  if (first) Blockly.Touch.checkTouchIdentifier(first);
}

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

/** Lists, what is being typed, and a palette that lies over the program. */
const closeWhatIsOpen = ({ startWorkspace_, flyout }: Gesture) => startWorkspace_.hideChaff(!!flyout);

Object.assign(gesture, {
  handleFlyoutStart(event, flyout) {
    this.began = { at: event.timeStamp, scrollY: flyout.getWorkspace().scrollY };
    handleFlyoutStart.call(this, event, flyout);
  },

  /** The library closes what is open as soon as something comes down. But a hand may only grip the tablet anew. */
  doStart(event) {
    const { startWorkspace_: workspace } = this;
    if (event.pointerType === 'touch') workspace.hideChaff = () => {};
    try {
      doStart.call(this, event);
    } finally {
      Reflect.deleteProperty(workspace, 'hideChaff');
    }
  },

  /** Another finger has come, to zoom, or to hold the tablet. */
  handleStart(event) {
    if (!isAtEdge(event)) handleStart.call(this, event);
  },

  /** A finger that has rested gets the menu as it is lifted. Until then it may yet pull. */
  handleRightClick(event) {
    if (Blockly.browserEvents.isRightButton(event)) handleRightClick.call(this, event);
    else this.rested = event;
  },

  handleMove(event) {
    // Beside fingers, a mouse that only moves means nothing. Its own pull ends where it was seen last: in the frame of another page it can
    // be let go outside.
    if (event.pointerType === 'mouse' && !event.buttons) return isOther(event) ? undefined : this.cancel();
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
    closeWhatIsOpen(this);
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
    const rest = !isOnField && !this.hasExceededDragRadius && !this.multiTouch && this.rested;
    if (!rest) {
      if (!this.dragging) closeWhatIsOpen(this);
      try {
        handleUp.call(this, event);
      } catch (error) {
        // A menu that the other hand has just opened takes the keyboard from a list, which then fails. The program hears the next press.
        this.dispose();
        throw error;
      }
    } else if (isGrip(event)) this.cancel();
    else handleRightClick.call(this, rest);
  },

  /** A press on a block of the palette asks what it does. Where the palette closes by itself, the library would drop a copy. */
  doBlockClick() {
    this.flyout = null;
    doBlockClick.call(this);
  },
} satisfies Partial<Gesture> & ThisType<Gesture>);

/**
 * Escape puts back what somebody is pulling, as it does where keys move a block. It is let go where it was taken: the palette may have
 * closed since, or opened.
 */
function putBack(event: KeyboardEvent): void {
  if (event.key !== 'Escape') return;
  for (const each of gestures()) {
    const { dragger } = each;
    if (!dragger) continue;
    event.stopImmediatePropagation();
    const { x: clientX, y: clientY } = each.mouseDownXY;
    const { pointerId, pointerType } = each.mostRecentEvent;
    const place = { clientX, clientY, pointerId, pointerType };
    dragger.wouldDeleteDraggable = () => dragger.revertShouldDelete;
    each.handleMove(new PointerEvent('pointermove', { ...place, buttons: 1 }));
    each.handleUp(new PointerEvent('pointerup', place));
  }
}
globalThis.window?.addEventListener('keydown', putBack, true);

interface Menu {
  handleClick(event: PointerEvent): void;
}

const menu = Blockly.Menu.prototype as unknown as Menu;
const { handleClick } = menu;

/** Any finger that leaves a list would choose there. */
menu.handleClick = function (this: Menu, event) {
  if (!first || first.pointerId === event.pointerId) handleClick.call(this, event);
};

interface Bar {
  workspace: Blockly.WorkspaceSvg;
  onMouseDownHandle(event: PointerEvent): void;
  onMouseMoveHandle(event: PointerEvent): void;
  onMouseUpHandle(event: PointerEvent): void;
}

const bar = Blockly.Scrollbar.prototype as unknown as Bar;
const { onMouseDownHandle } = bar;

/** A thumb may lie on a scroll bar, which follows only who pulls it. It would follow the other hand, which then could not let go. */
bar.onMouseDownHandle = function (this: Bar, down) {
  const isSame = ({ pointerId }: PointerEvent) => pointerId === down.pointerId;
  const follow = () => {
    for (const part of ['onMouseMoveHandle', 'onMouseUpHandle'] as const)
      this[part] = (event) => isSame(event) && bar[part].call(this, event);
    onMouseDownHandle.call(this, down);
  };
  if (down.pointerType !== 'touch') return follow();
  // Until then the library listens to whoever comes next.
  Blockly.Touch.clearTouchIdentifier();
  const handle = down.currentTarget as SVGElement;
  handle.onpointermove = (move) => {
    if (!isSame(move) || !isMoving(move)) return;
    handle.onpointermove = null;
    this.workspace.hideChaff(true);
    giveWayToFinger(down);
    follow();
  };
};
