/**
 * A block that changes its place in the drawing keeps the keyboard. An element that is taken out of the page loses it, and the library
 * gives it back each time: whoever began to pull a block waited until the browser had laid out the whole program five times.
 */

/** Older browsers cannot move an element in one step. */
const moveBefore = globalThis.Element?.prototype.moveBefore as Element['moveBefore'] | undefined;

if (moveBefore)
  SVGGElement.prototype.appendChild = function <Part extends Node>(this: SVGGElement, part: Part): Part {
    if (!this.isConnected || !part.isConnected) return Node.prototype.appendChild.call(this, part) as Part;
    moveBefore.call(this, part, null);
    return part;
  };
