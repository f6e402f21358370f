/**
 * While one finger scrolls, browsers tell of no new one but by its touches, and the page listens to pointers. A thumb that holds a tablet
 * scrolls easily, and the other hand would press and pull in vain. So such a touch gets its pointer here.
 */

const pointerTypes = {
  touchstart: 'pointerdown',
  touchmove: 'pointermove',
  touchend: 'pointerup',
  touchcancel: 'pointercancel',
} as const;

/** Such fingers, and what has captured them, if anything. */
const untold = new Map<number, Element | undefined>();

/** Browsers know nothing of these fingers, and would refuse to have them captured. */
function letThemBeCaptured(): void {
  const { prototype } = Element;
  const { setPointerCapture, hasPointerCapture, releasePointerCapture } = prototype;
  prototype.setPointerCapture = function (id) {
    if (untold.has(id)) untold.set(id, this);
    else setPointerCapture.call(this, id);
  };
  prototype.hasPointerCapture = function (id) {
    return untold.has(id) ? untold.get(id) === this : hasPointerCapture.call(this, id);
  };
  prototype.releasePointerCapture = function (id) {
    if (untold.has(id)) untold.set(id, undefined);
    else releasePointerCapture.call(this, id);
  };
}

/** Called once in each page. */
export function tellOfAllFingers(): void {
  let isScrolling = false;
  /** The browser has just told of a finger itself. */
  let isTold = false;

  function tell({ type, target, touches, changedTouches }: TouchEvent): void {
    const pointerType = pointerTypes[type as keyof typeof pointerTypes];
    const isStart = type === 'touchstart';
    const isEnd = type === 'touchend' || type === 'touchcancel';
    for (const { identifier, clientX, clientY } of changedTouches) {
      // Browsers count their own from 0 or 1.
      const pointerId = -1 - identifier;
      if (isStart) untold.delete(pointerId);
      if (isStart && isScrolling && !isTold) untold.set(pointerId, undefined);
      if (!untold.has(pointerId)) continue;
      const way = { bubbles: true, cancelable: true, composed: true, clientX, clientY };
      const finger = { ...way, pointerId, pointerType: 'touch', buttons: isEnd ? 0 : 1 };
      const holder = untold.get(pointerId);
      const under = holder ?? document.elementFromPoint(clientX, clientY);
      const hasLeft = !holder && !(target as Element).contains(under);
      // Who slides off a button lets it go, and does not press it.
      if (hasLeft) target?.dispatchEvent(new PointerEvent('pointerout', { ...finger, relatedTarget: under }));
      const place = holder ?? (hasLeft && isEnd ? under : target);
      place?.dispatchEvent(new PointerEvent(pointerType, finger));
      if (!isEnd) continue;
      untold.delete(pointerId);
      holder?.dispatchEvent(new PointerEvent('lostpointercapture', finger));
    }
    isTold = false;
    if (touches.length === 0) isScrolling = false;
  }

  letThemBeCaptured();
  const hearTold = ({ isTrusted, pointerType }: PointerEvent) =>
    (isTold ||= isTrusted && pointerType === 'touch');
  addEventListener('pointerdown', hearTold, true);
  addEventListener('pointercancel', () => (isScrolling = true), true);
  for (const type of ['touchstart', 'touchmove', 'touchend', 'touchcancel'] as const)
    addEventListener(type, tell, { capture: true, passive: true });
}
