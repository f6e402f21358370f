import { Blockly } from '../library';

const { dom, Rect, Svg } = Blockly.utils;

const farClass = 'far_stack';
const placeClass = 'far_stack_place';

/**
 * An SVG element with an empty `systemLanguage` is not rendered at all. With `display: none`, browsers would still lay out every
 * group.
 */
const absent = 'systemLanguage';

/**
 * Chromium reliably notices the attribute only when the element is inserted again. Otherwise it may leave a shown stack undrawn,
 * and works out styles for hidden ones.
 */
const putInAnew = (stack: Element) => stack.parentNode?.insertBefore(stack, stack.nextSibling);

function markPlace(block: Blockly.BlockSvg): void {
  const stack = block.getSvgRoot();
  stack.querySelector(`:scope > .${placeClass}`)?.remove();
  const origin = block.getRelativeToSurfaceXY();
  const place = block.getBoundingRectangle();
  const size = { width: place.getWidth(), height: place.getHeight() };
  const start = { x: place.left - origin.x, y: place.top - origin.y };
  dom.createSvgElement(Svg.RECT, { class: placeClass, ...start, ...size }, stack);
  putInAnew(stack);
}

function hide(block: Blockly.BlockSvg): void {
  const stack = block.getSvgRoot();
  if (stack.classList.contains(farClass)) return;
  for (const part of stack.children) part.setAttribute(absent, '');
  stack.classList.add(farClass);
  markPlace(block);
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

/** Stacks that lie further from the view than this part of its size are far. */
const margin = 0.5;

function isFar(block: Blockly.BlockSvg): boolean {
  const { top, left, width, height } = block.workspace.getMetricsManager().getViewMetrics(true);
  const [wide, high] = [width * margin, height * margin];
  const near = new Rect(top - high, top + height + high, left - wide, left + width + wide);
  return !near.intersects(block.getBoundingRectangle());
}

/** Chrome 109, the last one for Windows 7 and 8, says of every part of a drawing that it is out of view and has no size. */
const isMismeasured = ({ boundingClientRect, target }: IntersectionObserverEntry): boolean =>
  boundingClientRect.width === 0 && target.getBoundingClientRect().width > 0;

/**
 * Browsers lay out and paint a whole drawing, however little of it can be seen: among thousands of blocks each press would take
 * seconds. Of stacks that are far out of sight only the place is left until they come near.
 */
export function hideFarStacks(workspace: Blockly.WorkspaceSvg): void {
  const canvas = workspace.getCanvas();
  const blockOf = (stack: Element) => workspace.getBlockById(stack.getAttribute('data-id') ?? '');
  const nearness = new IntersectionObserver(
    (stacks) => {
      for (const stack of stacks) {
        const { target, isIntersecting } = stack;
        const isGone = target.parentNode !== canvas || target.contains(document.activeElement);
        const block = isIntersecting || isGone || isMismeasured(stack) ? null : blockOf(target);
        if (block) hide(block);
        else show(target);
      }
    },
    { root: workspace.getParentSvg(), rootMargin: `${100 * margin}%` },
  );

  /** Shows the stack until it is known anew whether it is far. */
  const lookAgain = (stack: Element) => {
    show(stack);
    nearness.unobserve(stack);
    if (stack.parentNode === canvas) nearness.observe(stack);
  };

  const known = new WeakSet<Element>();
  new MutationObserver((changes) => {
    const moved = changes.flatMap(({ addedNodes, removedNodes }) => [...addedNodes, ...removedNodes]);
    for (const stack of new Set(moved)) {
      if (!(stack instanceof Element)) continue;
      // Undo may have taken it out of a stack that is hidden.
      stack.removeAttribute(absent);
      // It is dragged, or has joined another stack.
      if (stack.parentNode !== canvas) lookAgain(stack);
      else {
        const block = known.has(stack) ? null : blockOf(stack);
        known.add(stack);
        // When a program is opened, its far stacks are never laid out.
        if (block && isFar(block)) hide(block);
        nearness.observe(stack);
      }
    }
  }).observe(canvas, { childList: true });

  const lookAtBlock = (id = '') => {
    const stack = workspace.getBlockById(id)?.getRootBlock().getSvgRoot();
    if (stack?.classList.contains(farClass)) lookAgain(stack);
  };
  // Undo may bring back or expand blocks, so that the stack reaches into view.
  workspace.addChangeListener((event) => {
    if (event.isUiEvent || !(event instanceof Blockly.Events.BlockBase)) return;
    const block = workspace.getBlockById(event.blockId ?? '')?.getRootBlock();
    if (block?.getSvgRoot().classList.contains(farClass)) markPlace(block);
  });
  // The caller may show a bubble on the block right after this, and needs the block's size for it.
  const centerOnBlock = workspace.centerOnBlock.bind(workspace);
  workspace.centerOnBlock = (id, ...how) => {
    lookAtBlock(id ?? undefined);
    centerOnBlock(id, ...how);
  };
}
