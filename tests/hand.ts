/** Presses things in pages without a browser, as its mouse or a finger would: with every event, and the time at which it was made. */
export interface Part {
  /** Milliseconds. */
  at?: number;
  x?: number;
  /** Which of several quick clicks the computer takes it for. */
  clicks?: number;
  by?: 'mouse' | 'touch';
  buttons?: 0 | 1;
  /** The mouse's right one is 2. */
  button?: 0 | 2;
  /** A finger that comes beside another one. */
  isSecond?: boolean;
}

/** Where nothing is drawn, what was pressed lies in its place as long as it is there. */
const places = new Map<number, Element>();
document.elementFromPoint = (x) => [places.get(x)].find((each) => each?.isConnected) ?? null;

export function send(type: string, place: Element, part: Part = {}): Event {
  const { at = performance.now(), x = 50, clicks = 1, by = 'mouse', isSecond = false } = part;
  const { buttons = 0, button = 0 } = part;
  const detail = type.startsWith('pointer') ? 0 : clicks;
  const event = new PointerEvent(type, {
    ...{ bubbles: true, cancelable: true, isPrimary: !isSecond, pointerId: Number(isSecond) },
    ...{ clientX: x, pointerType: by, detail, buttons, button },
  });
  Object.defineProperty(event, 'timeStamp', { value: at });
  place.dispatchEvent(event);
  if (type === 'pointerdown') places.set(x, place);
  return event;
}

/** A finger is gone before a browser makes a mouse of it. */
export const partsOf = ({ by }: Part = {}) =>
  by === 'touch'
    ? ['pointerdown', 'pointerup', 'mousedown', 'mouseup', 'click']
    : ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click'];

export function press(place: Element, part?: Part): void {
  for (const type of partsOf(part)) send(type, place, part);
}
