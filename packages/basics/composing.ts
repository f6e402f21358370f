/**
 * Chinese and many other words are composed of several keys. These belong to the input method until the word is done: its Enter takes
 * the word, and its Escape gives it up. The browser sees to both, and nobody else hears of them. Called once in each page, before
 * anything else listens.
 */
export function startComposing(): void {
  const keep = (event: KeyboardEvent) => {
    // Safari tells of the last key when the word is done already, and with the number that stands for an input method.
    const isLast = event.keyCode === 229 && ['Enter', 'Escape'].includes(event.key);
    if (event.isComposing || isLast) event.stopImmediatePropagation();
  };
  addEventListener('keydown', keep, true);
}
