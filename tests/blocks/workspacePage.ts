/** What the block library measures and loads on a page, for tests without one: every letter is 8 wide, sounds are silent. */
import { onTestFinished, vi } from 'vitest';

export function stubWorkspacePage(): void {
  // What the library still has to tell of needs the page, which goes with the last test.
  onTestFinished(async () => {
    await settled();
    // The library says aloud what has happened 10 milliseconds later, and needs the page for that.
    await new Promise((resolve) => setTimeout(resolve, 20));
  });
  vi.stubGlobal(
    'fetch',
    vi.fn(async () => new Response(new ArrayBuffer(0))),
  );
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
    },
  );
  const pen = { measureText: (text: string) => ({ width: text.length * 8 }) };
  Object.assign(HTMLCanvasElement.prototype, { getContext: () => pen });
  // A note measures its frame.
  Object.assign(SVGElement.prototype, { getBBox: () => ({ x: 0, y: 0, width: 0, height: 0 }) });
  // A group of the palette comes into view when it gets the keyboard.
  Object.assign(HTMLElement.prototype, { scrollIntoView() {} });
  // Dragged blocks light up the place that they would take, and land with a little ring.
  const inSelector = (id: string) => id.replace(/\W/g, '\\$&').replace(/^\d/, '\\3$& ');
  vi.stubGlobal('CSS', { escape: inSelector });
  Object.assign(SVGElement.prototype, { beginElement() {} });
  // A palette's group that gets the keyboard comes into sight.
  Object.assign(Element.prototype, { scrollIntoView() {} });
}

export function createHost(): HTMLDivElement {
  const host = document.createElement('div');
  document.body.append(host);
  return host;
}

export const nextFrame = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

/** The library tells of changes after the next frame, and of what its listeners then change after one more. */
export async function settled(): Promise<void> {
  await nextFrame();
  await nextFrame();
}
