/**
 * While one finger scrolls, browsers tell of no new one but by its touches, and the page listens to pointers. A thumb that holds a tablet
 * scrolls easily, and the other hand would press and pull in vain. So such a touch gets its pointer here.
 */

const pointerTypes = { touchstart: 'pointerdown', touchmove: 'pointermove', touchend: 'pointerup' } as const;

/** Called once in each page. */
export function tellOfAllFingers(): void {
  let isScrolling = false;
  /** The browser has just told of a finger itself. */
  let isTold = false;
  const untold = new Set<number>();

  function tell({ type, target, touches, changedTouches }: TouchEvent): void {
    const isStart = type === 'touchstart';
    const pointerType = pointerTypes[type as keyof typeof pointerTypes];
    for (const { identifier, clientX, clientY } of changedTouches) {
      if (isStart && isScrolling && !isTold) untold.add(identifier);
      if (!untold.has(identifier)) continue;
      if (type === 'touchend') untold.delete(identifier);
      const way = { bubbles: true, cancelable: true, composed: true, clientX, clientY };
      // Browsers count their own from 0 or 1.
      const finger = {
        pointerId: -1 - identifier,
        pointerType: 'touch',
        buttons: type === 'touchend' ? 0 : 1,
      };
      target?.dispatchEvent(new PointerEvent(pointerType, { ...way, ...finger }));
    }
    isTold = false;
    if (touches.length === 0) isScrolling = false;
  }

  addEventListener('pointerdown', ({ isTrusted }) => (isTold ||= isTrusted), true);
  addEventListener('pointercancel', () => (isScrolling = true), true);
  for (const type of ['touchstart', 'touchmove', 'touchend'] as const)
    addEventListener(type, tell, { capture: true, passive: true });
}
