import { Blockly } from '../library';

const { dom, Svg } = Blockly.utils;

const farClass = 'far_stack';
const placeClass = 'far_stack_place';

/**
 * By the standard, a part of a drawing that is for no language is not there. A style's `display` would leave browsers all groups to
 * lay out.
 */
const absent = 'systemLanguage';

/**
 * Chromium is sure to follow only what comes into the page anew. Else it may overlook what is there again, and it works out styles
 * for what is not.
 */
const putInAnew = (stack: Element) => stack.parentNode?.insertBefore(stack, stack.nextSibling);

function hide(stack: Element, { x, y, width, height }: DOMRect): void {
  for (const part of stack.children) part.setAttribute(absent, '');
  stack.classList.add(farClass);
  dom.createSvgElement(Svg.RECT, { class: placeClass, x, y, width, height }, stack);
  putInAnew(stack);
}

function show(stack: Element): void {
  if (!stack.classList.contains(farClass)) return;
  stack.classList.remove(farClass);
  for (const part of [...stack.children]) {
    if (part.classList.contains(placeClass)) part.remove();
    else part.removeAttribute(absent);
  }
  putInAnew(stack);
}

/** A copy that shows all, wherever the stack is. */
export function cloneStack(stack: SVGGElement): SVGGElement {
  const copy = stack.cloneNode(true) as SVGGElement;
  show(copy);
  return copy;
}

// Browsers give the keyboard only to what is drawn.
const { focusNode } = Blockly.FocusManager.prototype;
Blockly.FocusManager.prototype.focusNode = function (this: Blockly.FocusManager, node) {
  const stack = node.getFocusableElement().closest(`.${farClass}`);
  if (stack) show(stack);
  focusNode.call(this, node);
};

/**
 * Browsers lay out and paint a whole drawing, however little of it can be seen: among thousands of blocks each press would take
 * seconds. Of stacks that lie more than a view away only the place is left until they come near.
 */
export function hideFarStacks(workspace: Blockly.WorkspaceSvg): void {
  const canvas = workspace.getCanvas();
  const nearness = new IntersectionObserver(
    (stacks) => {
      const isFar = ({ isIntersecting, target }: IntersectionObserverEntry) =>
        !isIntersecting && target.parentNode === canvas && !target.contains(document.activeElement);
      for (const stack of stacks) if (!isFar(stack)) show(stack.target);
      // All are measured before the first is hidden, or the browser would lay out the others again for each.
      const far = stacks.filter(isFar).map(({ target }) => ({
        stack: target,
        place: (target as SVGGElement).getBBox(),
      }));
      for (const { stack, place } of far) hide(stack, place);
    },
    { root: workspace.getInjectionDiv(), rootMargin: '100%' },
  );

  /** Shows the stack until it is known anew whether it is far. */
  const lookAgain = (stack: Element) => {
    show(stack);
    nearness.unobserve(stack);
    if (stack.parentNode === canvas) nearness.observe(stack);
  };

  new MutationObserver((changes) => {
    const moved = changes.flatMap(({ addedNodes, removedNodes }) => [...addedNodes, ...removedNodes]);
    for (const stack of new Set(moved)) {
      if (!(stack instanceof Element)) continue;
      if (stack.parentNode === canvas) nearness.observe(stack);
      // It is dragged, or has joined another stack.
      else lookAgain(stack);
    }
  }).observe(canvas, { childList: true });

  const lookAtBlock = (id = '') => {
    const stack = workspace.getBlockById(id)?.getRootBlock().getSvgRoot();
    if (stack?.classList.contains(farClass)) lookAgain(stack);
  };
  // With more blocks, such as those that Undo brings back, the stack may reach into view.
  workspace.addChangeListener((event) => {
    if (event instanceof Blockly.Events.BlockMove && event.newParentId) lookAtBlock(event.blockId);
  });
  // Whoever brings a block into view may show a bubble on it at once, for which it is measured.
  const centerOnBlock = workspace.centerOnBlock.bind(workspace);
  workspace.centerOnBlock = (id, ...how) => {
    lookAtBlock(id ?? undefined);
    centerOnBlock(id, ...how);
  };
}
