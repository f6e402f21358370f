/** With a renderer that the host has attached, and for an editor of sprites. */
import { expect, test, vi } from 'vitest';
import type { Video } from '../io/video';
import { block, buildProgram } from '../program-builder';
import { VirtualMachine } from '../virtual-machine';
import type { Point } from './assets';
import type { RenderedTarget } from './rendered-target';
import type { Looks, StageRenderer } from './renderer';
import { Sprite } from './sprite';

/** Draws nothing, and remembers how each drawable is to look. Its pictures are 100 by 50 dots, and stay within 200 of the middle. */
function pretendToDraw() {
  const drawn: Looks[] = [];
  const order: number[] = [];
  const images: unknown[] = [];
  const renderer: Partial<StageRenderer> = {
    // push answers the new length, so the first drawable has id 0, a value that careless checks
    // would take for none.
    createDrawable: () => drawn.push({}) - 1,
    updateDrawable: (id, looks) => void Object.assign(drawn[id]!, looks),
    // Leaves a hole in the array, so the other ids stay valid.
    destroyDrawable: (id) => void delete drawn[id],
    setDrawableOrder(id, place, _layer, isRelative) {
      order[id] = isRelative ? (order[id] ?? 0) + place : place;
      return order[id];
    },
    // Holds back large values only: 500 becomes 200, negative ones pass.
    getFencedPosition: (_, place) => place.map((each) => Math.min(each, 200)) as Point,
    // Wider than the stage, so whatever has a drawing touches the edge.
    getBounds: () => ({ left: -300, right: 300, top: 10, bottom: -10 }),
    // An empty list, as for a sprite that does not exist, touches nothing.
    isTouchingDrawables: (id, others) => others.some((other) => other !== id),
    getSkinSize: () => [100, 50],
    // Answers the length after adding, so the first skin has id 1.
    createImageSkin: (image) => images.push(image),
    updateImageSkin: (_, image) => void images.push(image),
  };
  return { renderer: renderer as StageRenderer, drawn, order, images };
}

/**
 * Sets up a stage and two sprites, still without a renderer. The stage's one block names Fox, so
 * that a rename can be followed into another target's blocks.
 */
function onStage() {
  const vm = new VirtualMachine();
  const { runtime } = vm;
  const looksAtFox = buildProgram(runtime, [block('sensing_of', {}, { OBJECT: 'Fox' })]);
  const [stage, fox, hen] = [
    new Sprite(runtime, 'Stage', looksAtFox.blocks).createClone({ isStage: true }),
    new Sprite(runtime, 'Fox').createClone(),
    new Sprite(runtime, 'Hen').createClone(),
  ] as [RenderedTarget, RenderedTarget, RenderedTarget];
  for (const target of [stage, fox, hen]) runtime.addTarget(target);
  return { vm, runtime, stage, fox, hen };
}

test('what changes a sprite is drawn, and told where it can be seen', () => {
  const { runtime, fox, hen } = onStage();
  const { renderer, drawn, order } = pretendToDraw();
  const isSeen = vi.fn();
  fox.events.on('EVENT_TARGET_VISUAL_CHANGE', isSeen);
  fox.setSize(50);
  // Without a renderer the size stays at 100, no edge is touched and no change is told.
  expect([fox.size, fox.isTouchingEdge(), isSeen.mock.calls.length]).toEqual([100, false, 0]);

  runtime.renderer = renderer;
  // The fox is drawn first and gets id 0, the hen gets id 1.
  for (const sprite of [fox, hen]) sprite.updateAllDrawableProperties();
  fox.addCostume({ name: 'sits', skinId: 3 });
  fox.setCostume(0);
  fox.setXY(500, 20);
  fox.setRotationStyle('left-right');
  fox.setDirection(-90);
  // The picture is 50 high and must keep 5 dots, so 1 percent ends at 10.
  fox.setSize(1);
  fox.setEffect('ghost', 40);
  expect(fox).toMatchObject({ x: 200, y: 20, size: 10 });
  expect(drawn[0]).toMatchObject({
    ...{ position: [200, 20], direction: 90, scale: [-10, 10], skinId: 3, effects: { ghost: 40 } },
  });
  expect([fox.isTouchingEdge(), fox.isTouchingObject('Hen'), fox.isTouchingObject('Cat')]).toEqual([
    ...[true, true, false],
  ]);
  hen.goToFront();
  // The hen's place is read by moving it 0 places, Infinity + 0, and the fox is given the same.
  fox.goBehindOther(hen);
  expect(order).toEqual([Infinity, Infinity]);

  isSeen.mockClear();
  // Hiding is not told either, because the target already counts as hidden when the change would
  // be sent.
  fox.setVisible(false);
  fox.setXY(0, 0);
  expect(isSeen).not.toHaveBeenCalled();
  runtime.disposeTarget(fox);
  expect(drawn[0]).toBeUndefined();
});

test("the camera's picture is shown with each step, as transparent as it was set before", () => {
  vi.useFakeTimers();
  // The test needs only an object it can recognise, so an empty class stands in for the browser's.
  vi.stubGlobal('ImageData', class {});
  const { runtime } = onStage();
  const { renderer, drawn, images } = pretendToDraw();
  const video = runtime.ioDevices.video as Video;
  // Returns early without a renderer. The ghost value set below is kept until there is a drawable
  // to apply it to.
  video._setupPreview();
  runtime.renderer = renderer;
  video.setPreviewGhost(30);
  let frame: ImageData | null = null;
  video.provider = { enableVideo: async () => {}, disableVideo() {}, getFrame: () => frame };
  runtime.currentStepTime = 5;
  video._setupPreview();
  // The second call must neither add a drawable nor start a second timer.
  video._setupPreview();
  expect(drawn).toEqual([{ skinId: 1, effects: { ghost: 30 }, visible: true }]);
  vi.advanceTimersByTime(5);
  // Two pictures: the empty one the skin began with, and an empty one for the step without a
  // frame, which asks for no redraw.
  expect([images.length, runtime.redrawRequested]).toEqual([2, false]);
  frame = new ImageData(1, 1);
  vi.advanceTimersByTime(5);
  expect([images.at(-1) === frame, images.length, runtime.redrawRequested]).toEqual([true, 3, true]);
  video.postData({ forceTransparentPreview: true });
  video.setPreviewGhost(20);
  // Hiding wins over the 20 set afterwards.
  expect(drawn[0]?.effects).toEqual({ ghost: 100 });
  video.disableVideo();
  // Ten steps' worth of time, in which no picture may be added.
  vi.advanceTimersByTime(50);
  expect(images).toHaveLength(3);
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test('an editor renames, moves and drags sprites, and hears what there is now', () => {
  const { vm, runtime, stage, fox, hen } = onStage();
  const heard = vi.fn();
  vm.on('targetsUpdate', heard);
  const names = () => heard.mock.lastCall?.[0].targetList.map(({ name }: { name: string }) => name);
  expect(() => vm.renameSprite('gone', 'Cat')).toThrow('No target with the provided id.');
  expect(() => vm.renameSprite(stage.id, 'Cat')).toThrow('Cannot rename non-sprite targets.');
  // A reserved name is passed over silently: no error and no update.
  vm.renameSprite(fox.id, '_mouse_');
  expect(heard).not.toHaveBeenCalled();
  vm.renameSprite(fox.id, 'Hen');
  // Hen is taken, so the fox becomes Hen2, and the stage's block follows.
  expect(names()).toEqual(['Stage', 'Hen2', 'Hen']);
  expect(Object.values(stage.blocks.toJSON())[0]?.fields.OBJECT?.value).toBe('Hen2');

  // A place past the end means the last one; the second call moves nothing and says so.
  expect([vm.reorderTarget(1, 99), vm.reorderTarget(5, 2)]).toEqual([true, false]);
  expect(names()).toEqual(['Stage', 'Hen', 'Hen2']);

  vm.startDrag(hen.id);
  // The message names no sprite. It reaches the hen because she is being dragged, and force lets
  // it past the drag.
  vm.postSpriteInfo({ x: 7, force: true });
  vm.stopDrag(hen.id);
  expect([hen.x, fox.x, runtime.getEditingTarget()]).toEqual([7, 0, hen]);
  expect(vm.setVariableValue(stage.id, 'gone', 1)).toBe(false);
});
