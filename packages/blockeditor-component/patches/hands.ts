/**
 * The library follows one finger until that has gone. But that may be the thumb of a hand that holds the tablet, and no block or group
 * would hear the other hand.
 */
import { fingerSlip, isFirstFinger } from '@pelmora/basics';
import { Blockly } from '../library';

/** How it came down, if that was on the library's own ground. */
let first: PointerEvent | undefined;

/** Pixels. What moves less is a press. */
const mouseSlip = 10;

/** Hears each press in the page before the library does. Whoever holds a block keeps it. */
export function giveWayToFinger(event: PointerEvent): void {
  const slip = event.pointerType === 'touch' ? fingerSlip : mouseSlip;
  Object.assign(Blockly.config, { dragRadius: slip, flyoutDragRadius: slip });
  if (isFirstFinger(event)) {
    const gestures = Blockly.common
      .getAllWorkspaces()
      .flatMap((each) => (each instanceof Blockly.WorkspaceSvg && each.currentGesture_) || []);
    if (gestures.some((each) => each.getCurrentDragger() instanceof Blockly.dragging.Dragger)) return;
    for (const each of gestures) each.cancel();
    Blockly.Touch.clearTouchIdentifier();
    const isHere =
      event.target instanceof Element && event.target.closest('.injectionDiv, .blocklyDropDownDiv');
    first = isHere ? event : undefined;
  }
  // What comes down together with it begins nothing, also where the library does not wait for its end.
  if (first) Blockly.Touch.checkTouchIdentifier(first);
}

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
  onMouseDownHandle(event: PointerEvent): void;
  onMouseMoveHandle(event: PointerEvent): void;
  onMouseUpHandle(event: PointerEvent): void;
}

const bar = Blockly.Scrollbar.prototype as unknown as Bar;
const { onMouseDownHandle, onMouseMoveHandle, onMouseUpHandle } = bar;

/** What has come down on a scroll bar. */
const holders = new WeakMap<Bar, number>();

/** A thumb may lie there. The bar would follow the finger that pulls a block, and the block would hear nothing of the end. */
bar.onMouseDownHandle = function (this: Bar, event) {
  holders.set(this, event.pointerId);
  onMouseDownHandle.call(this, event);
};
bar.onMouseMoveHandle = function (this: Bar, event) {
  if (holders.get(this) === event.pointerId) onMouseMoveHandle.call(this, event);
};
bar.onMouseUpHandle = function (this: Bar, event) {
  if (holders.get(this) === event.pointerId) onMouseUpHandle.call(this, event);
};
