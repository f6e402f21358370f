import type { Blockly } from '../library';

/** The stylesheet hides stacks with this class. */
const farClass = 'far_stack';

/**
 * Browsers paint a whole drawing, however little of it can be seen: among 1,000 blocks that is most of the work of each frame.
 * Stacks that lie more than a view away are hidden until they come near. They keep their places and sizes.
 */
export function hideFarStacks(workspace: Blockly.WorkspaceSvg): void {
  const canvas = workspace.getCanvas();
  const nearness = new IntersectionObserver(
    (stacks) => {
      for (const { target, isIntersecting } of stacks)
        target.classList.toggle(farClass, !isIntersecting && target.parentNode === canvas);
    },
    { root: workspace.getInjectionDiv(), rootMargin: '100%' },
  );
  new MutationObserver((changes) => {
    const moved = changes.flatMap(({ addedNodes, removedNodes }) => [...addedNodes, ...removedNodes]);
    for (const stack of new Set(moved)) {
      if (!(stack instanceof Element)) continue;
      if (stack.parentNode === canvas) nearness.observe(stack);
      else {
        // It is dragged, or has joined another stack.
        nearness.unobserve(stack);
        stack.classList.remove(farClass);
      }
    }
  }).observe(canvas, { childList: true });
}
