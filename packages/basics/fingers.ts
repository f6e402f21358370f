/**
 * Which fingers on the screen count. Children's hands rest on a tablet, and a hand that only lies there is no finger: whoever comes next
 * counts as the first one.
 */

/** Milliseconds. Two fingers that zoom come down sooner after each other, and who taps has gone. */
export const restAfter = 450;
/** Pixels. A finger slips so far on a button, a list or a number, and a thumb that holds a tablet. Tablets forgive as much. */
export const fingerSlip = 15;
/** Pixels. So near to its edge lies a thumb that holds a tablet. A phone has less room for it. */
const thumbReach = () => Math.min(80, innerWidth / 12);
/** Pixels. Two fingers of a child's hand that come down instead of one are nearer to each other. */
const handWidth = 60;

interface Finger {
  /** Where it lies, and since when. */
  x: number;
  y: number;
  since: number;
  hasMoved: boolean;
}

const fingers = new Map<number, Finger>();

const rests = ({ since }: Finger, now: number) => now - since > restAfter;

const isNearEdge = (x: number) => Math.min(x, innerWidth - x) < thumbReach();

/** Whether it came down where a hand holds the tablet. */
export const isAtEdge = ({ pointerType, clientX }: Pick<PointerEvent, 'pointerType' | 'clientX'>): boolean =>
  pointerType === 'touch' && isNearEdge(clientX);

/** Whether it lies there for a hand that holds the tablet, while another finger comes. */
const holds = ({ x, y, hasMoved }: Finger, { clientX, clientY }: PointerEvent) =>
  !hasMoved && isNearEdge(x) && Math.hypot(x - clientX, y - clientY) > handWidth;

/** Whether a finger comes alone or beside hands that only rest. */
export const isFirstFinger = (event: PointerEvent): boolean =>
  event.isPrimary ||
  [...fingers].every(
    ([id, finger]) => id === event.pointerId || holds(finger, event) || rests(finger, event.timeStamp),
  );

/** Whether it moves something, rather than lying there or pressing. */
export function isMoving({ pointerId, timeStamp }: PointerEvent): boolean {
  const finger = fingers.get(pointerId);
  return !!finger?.hasMoved && !rests(finger, timeStamp);
}

function follow({ type, pointerId, clientX: x, clientY: y, timeStamp: since }: PointerEvent): void {
  const before = fingers.get(pointerId);
  if (type === 'pointerdown') fingers.set(pointerId, { x, y, since, hasMoved: false });
  else if (before && Math.hypot(x - before.x, y - before.y) > fingerSlip)
    fingers.set(pointerId, { x, y, since, hasMoved: true });
}

const forget = ({ pointerId }: PointerEvent) => fingers.delete(pointerId);

/** Called once in each page, before anything else listens. */
export function followFingers(): void {
  for (const type of ['pointerdown', 'pointermove'] as const) addEventListener(type, follow, true);
  for (const type of ['pointerup', 'pointercancel'] as const) addEventListener(type, forget, true);
}
