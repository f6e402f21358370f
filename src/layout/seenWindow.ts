/** A keyboard on the screen takes more than this, in pixels. What is less are the browser's own bars. */
const leastKeyboard = 100;

/**
 * How much of the window can be seen. On many tablets the keyboard on the screen lies over the page, which stays as high as it
 * was and is pushed up behind it. The window and its dialogs keep to what is left: `--seen-top` and `--seen-height`.
 * Where somebody has zoomed in, it is marked `is_zoomed`.
 */
export function followSeenWindow(): void {
  const { visualViewport: seen } = window;
  if (!seen) return;
  const page = document.documentElement;
  const look = () => {
    // Zooming in also shrinks the visible part, so that is taken out of the height.
    const height = seen.height * seen.scale;
    const isCovered = page.clientHeight - height > leastKeyboard;
    page.style.setProperty('--seen-height', isCovered ? `${height}px` : null);
    page.style.setProperty('--seen-top', isCovered && seen.scale === 1 ? `${seen.offsetTop}px` : null);
    page.classList.toggle('is_zoomed', seen.scale > 1);
  };
  seen.addEventListener('resize', look);
  seen.addEventListener('scroll', look);
}
