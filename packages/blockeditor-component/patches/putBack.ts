/** Escape puts back what somebody is pulling, as it does where keys move a block. The library would leave it in the hand. */
import { Blockly } from '../library';

interface Dragger {
  /** It has come out of the palette. */
  revertShouldDelete: boolean;
  wouldDeleteDraggable(): boolean;
}

interface Gesture {
  dragger: Dragger | null;
  mouseDownXY: Blockly.utils.Coordinate;
  mostRecentEvent: PointerEvent;
  handleMove(event: PointerEvent): void;
  handleUp(event: PointerEvent): void;
}

/** It is let go where it was taken. The palette may have closed since, or opened. */
function putBack(gesture: Gesture, dragger: Dragger): void {
  const { x: clientX, y: clientY } = gesture.mouseDownXY;
  const { pointerId, pointerType } = gesture.mostRecentEvent;
  const place = { clientX, clientY, pointerId, pointerType };
  dragger.wouldDeleteDraggable = () => dragger.revertShouldDelete;
  gesture.handleMove(new PointerEvent('pointermove', { ...place, buttons: 1 }));
  gesture.handleUp(new PointerEvent('pointerup', place));
}

globalThis.window?.addEventListener(
  'keydown',
  (event) => {
    if (event.key !== 'Escape') return;
    for (const workspace of Blockly.common.getAllWorkspaces()) {
      const gesture = (workspace as Blockly.WorkspaceSvg).currentGesture_ as unknown as Gesture | null;
      if (!gesture?.dragger) continue;
      event.stopImmediatePropagation();
      putBack(gesture, gesture.dragger);
    }
  },
  true,
);
