import { type CSSProperties, type RefObject, useLayoutEffect, useState } from 'react';

/** A side panel that is narrower than this, in pixels, or fills the page, cannot share its column with the playground. */
const leastColumn = 380;

/**
 * Until it is moved, the view keeps to the window's lower corner, above the console; in its compact size the style sheet gives
 * it the closed side panel's column. When it `mayDock` and the side panel is open, the two share the panel's column, so that
 * program, values and robot are all in sight. The top bar, in as many rows as it has, stays free.
 */
export function useCorner(view: RefObject<HTMLElement | null>, isWanted: boolean, mayDock: boolean) {
  const [{ bar, bottom, column }, setCorner] = useState({ bar: 0, bottom: 0, column: 0 });
  useLayoutEffect(() => {
    const topBar = document.querySelector<HTMLElement>('.topmenu');
    const area = document.querySelector('.app_body_program')?.firstElementChild;
    const panel = document.getElementById('right_panel');
    const shown = view.current;
    if (!isWanted || !topBar || !area || !panel || !shown) return;
    function measure(): void {
      if (!topBar || !area || !panel || !shown) return;
      const width = panel.offsetWidth;
      const isDocked = mayDock && width >= leastColumn && width < innerWidth * 0.6;
      panel.style.marginBlockEnd = isDocked ? `calc(${shown.offsetHeight}px + var(--space-2))` : '';
      setCorner({
        bar: topBar.offsetHeight,
        bottom: innerHeight - area.getBoundingClientRect().bottom,
        column: isDocked ? width : 0,
      });
    }
    measure();
    // The panel's own size is changed here, so it is not watched: the program's area changes with its width.
    const observer = new ResizeObserver(measure);
    for (const each of [area, shown]) observer.observe(each);
    return () => {
      observer.disconnect();
      panel.style.marginBlockEnd = '';
    };
  }, [view, isWanted, mayDock]);
  const style = {
    '--bar-height': `${bar}px`,
    '--corner-bottom': `${bottom}px`,
    '--column': `${column}px`,
  } as CSSProperties;
  return { style, isDocked: isWanted && column > 0 };
}
