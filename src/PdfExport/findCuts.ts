/** Leaves the outline of the block below on its own side of the cut. */
const outline = 1;

/** Heights at which a stack's picture can be cut between two blocks: where a block hangs straight below another. */
export function findCuts(svg: string): number[] {
  const cuts: number[] = [];
  const visit = (element: Element, above: number) => {
    const [, x = 0, y = 0] = /translate\(([-\d.]+)[ ,]+([-\d.]+)\)/
      .exec(element.getAttribute('transform') ?? '')
      ?.map(Number) ?? [0, 0, 0];
    const top = above + y;
    if (element.hasAttribute('data-id') && x === 0 && y > 0) cuts.push(top - outline);
    for (const child of element.children) visit(child, top);
  };
  visit(new DOMParser().parseFromString(svg, 'image/svg+xml').documentElement, 0);
  return cuts.sort((a, b) => a - b);
}
