// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import { type Part, partsOf, press, send } from '../../tests/hand';
import { startPresses } from './presses';

// Once for all tests. It listens on the window and while capturing, so it can stop an event before
// the elements below hear of it, and it outlives the page that each test replaces.
startPresses();
// A click gives its press an infinite end until a timeout dates it with performance.now(). With
// this clock a test decides whether that timeout has run yet.
vi.useFakeTimers();

let heard: string[] = [];
/** Each test has its own time. */
let later = 0;
const find = (id: string) => document.getElementById(id) as HTMLElement;
/**
 * Empties the list too, so a later call tells only of what has come since. Many tests call it just
 * for that, after their first press.
 */
const told = () => heard.splice(0).join(', ');

// Ten seconds run out the timeouts of the last test and are far more than the 450 ms in which a
// press repeats another. Without them the first press here could count as a second one.
beforeEach(() => {
  heard = [];
  vi.advanceTimersByTime(10_000);
  later = performance.now();
  document.body.innerHTML = `
    <button id="plain"></button><button id="other"></button><input id="field"><input id="box" type="checkbox">
    <button id="undo" data-each-press></button><button id="stop" data-each-press="always"></button>
    <div id="text" data-each-press><a id="link"></a></div>
    <div id="space"></div>`;
  // What bubbles up is left out: a press on the link would otherwise be noted for the text around
  // it as well.
  for (const each of document.querySelectorAll('[id]'))
    for (const type of ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click', 'dblclick'])
      each.addEventListener(type, ({ target }) => target === each && heard.push(`${each.id} ${type}`));
});

/**
 * An event with just the touch lists that the listeners read. The empty `touches` says that no
 * finger is left on the glass, which also ends any scrolling in `tellOfAllFingers`.
 */
const sendTouch = (type: string, place: Element) =>
  place.dispatchEvent(
    Object.assign(new Event(type, { bubbles: true }), {
      touches: [],
      changedTouches: [{ clientX: 50, clientY: 0 }],
    }),
  );

/**
 * `at` counts milliseconds from the beginning of the test, and `clicks` is what the browser would
 * count in `detail`. A second press with 1 there is one that the computer takes for new.
 */
const mouse = (place: string, at: number, clicks = 1) => [place, { at, clicks }] as const;
/**
 * Two places with the same x mean that something else has come under the finger. Taps may lie 30
 * pixels apart: from 50, 70 is still the same place, and 90 is not.
 */
const finger = (place: string, at: number, x = 50) => [place, { at, x, by: 'touch' }] as const;

// Each case names the places that are heard. Time runs from the last press that was heard, not
// from one that was silenced: of clicks at 0, 300 and 600, the second is 300 ms late and dropped,
// the third 600 ms and heard. At exactly 450 a tap still repeats. A mouse that slips 6 pixels is
// within the 8 of one place, but beyond the 2 within which a new count of 1 makes a press of its
// own.
test.each<[what: string, presses: (readonly [place: string, part: Part])[], heard: string]>([
  ['a double click is one press', [mouse('plain', 0), mouse('plain', 120, 2)], 'plain'],
  ['so are three', [mouse('plain', 0), mouse('plain', 120, 2), mouse('plain', 240, 3)], 'plain'],
  [
    'who goes on clicking is heard again',
    [mouse('plain', 0), mouse('plain', 300, 2), mouse('plain', 600, 3)],
    'plain, plain',
  ],
  ['what has come under the hand hears nothing', [mouse('plain', 0), mouse('other', 120, 2)], 'plain'],
  ['neither does a field that has', [mouse('plain', 0), mouse('field', 120, 2)], 'plain'],
  ['nor what wants each press', [mouse('plain', 0), mouse('undo', 120, 2)], 'plain'],
  ['the computer counts the clicks of its mouse', [mouse('plain', 0), mouse('other', 400)], 'plain, other'],
  ['but not where a hand slips', [mouse('plain', 0), ['other', { at: 100, x: 56 }]], 'plain'],
  ['who waits means another press', [mouse('plain', 0), mouse('plain', 500, 2)], 'plain, plain'],
  ['two slow taps of a child are one press', [finger('plain', 0), finger('other', 450, 70)], 'plain'],
  ['so is a mouse right after a finger', [finger('plain', 0), mouse('other', 200)], 'plain'],
  ['taps on two places are two', [finger('plain', 0), finger('other', 200, 90)], 'plain, other'],
  ['who misses a button can tap it at once', [finger('space', 0), finger('plain', 200, 70)], 'space, plain'],
  ['who has pressed no button has pressed once, too', [finger('space', 0), finger('space', 200)], 'space'],
  ['Undo hears each press', [mouse('undo', 0), mouse('undo', 120, 2)], 'undo, undo'],
  ['so does a field', [mouse('field', 0), mouse('field', 120, 2)], 'field, field'],
  ['a check box does not', [mouse('box', 0), mouse('box', 120, 2)], 'box'],
  ['nor does a button right beside one that does', [mouse('undo', 0), mouse('plain', 120, 2)], 'undo'],
  ['nor does a link within text', [mouse('link', 0), mouse('link', 120, 2)], 'link'],
  ['a mouse goes on from Stop at once', [mouse('stop', 0), ['plain', { at: 50, x: 200 }]], 'stop, plain'],
  ['Stop hears all', [finger('plain', 0), finger('stop', 120), finger('stop', 240)], 'plain, stop, stop'],
])('%s', (_what, presses, expected) => {
  for (const [place, { at = 0, ...part }] of presses) {
    // The clock has to move before the press, so that the timeout of the click before it runs.
    // Otherwise that press would have no end yet, and all that follows at its place would repeat
    // it.
    vi.advanceTimersByTime(later + at - performance.now());
    press(find(place), { at: later + at, ...part });
  }
  // The first press decides which events are expected of every place, so a case that mixes finger
  // and mouse can only expect the first one to be heard.
  const parts = partsOf(presses[0]?.[1]);
  // A press is heard whole and in order or not at all. One that lost only its click, or whose held
  // events came late, would fail here.
  const all = expected.split(', ').flatMap((each) => parts.map((type) => `${each} ${type}`));
  expect(told()).toBe(all.join(', '));
});

test('a second press that pulls is a drag from its beginning', () => {
  press(find('plain'), { at: later });
  told();
  // This comes 120 ms after the first press and is held back. The move to 54 is 2 pixels and
  // changes nothing; the one to 70 is 18, more than 8, and releases it.
  send('pointerdown', find('other'), { at: later + 120, x: 52 });
  send('mousedown', find('other'), { at: later + 120, x: 52, clicks: 2 });
  send('pointermove', find('other'), { at: later + 140, x: 54, buttons: 1 });
  expect(told()).toBe('');
  // Added only now, and it still hears the press come down, since that is sent again at the first
  // long move. It must tell of 52, where the pull began, and not of 70.
  find('other').addEventListener('pointerdown', ({ clientX }) => heard.push(`from ${clientX}`));
  send('pointermove', find('other'), { at: later + 160, x: 70, buttons: 1 });
  send('pointerup', find('other'), { at: later + 180, x: 70 });
  expect(told()).toBe('other pointerdown, from 52, other pointerup');
});

test('who has pulled something is heard at once', () => {
  send('pointerdown', find('plain'), { at: later });
  // A move of more than 8 pixels with the button down marks the press as a pull, and nothing
  // repeats a pull. The count of 2 below makes sure that the computer's own counting is not the
  // reason.
  send('pointermove', find('plain'), { at: later + 50, x: 90, buttons: 1 });
  send('pointerup', find('plain'), { at: later + 100, x: 90 });
  told();
  press(find('plain'), { at: later + 200, clicks: 2 });
  expect(told()).toMatch('plain pointerdown');
});

test('what takes a late press for itself keeps it from the mouse, too', () => {
  press(find('plain'), { at: later });
  find('other').addEventListener('pointerdown', (event) => event.preventDefault());
  send('pointerdown', find('other'), { at: later + 100 });
  expect(send('mousedown', find('other'), { at: later + 100 }).defaultPrevented).toBe(true);
});

// Nobody moves the clock here, so the first press has not ended yet. That is why even 2000 ms, far
// more than 450, do not make the second one new.
test('who presses again while the page is still busy with the first press means the same', () => {
  press(find('plain'), { at: later });
  told();
  press(find('other'), { at: later + 2000 });
  expect(told()).toBe('');
});

test('a busy page hears the first click, which comes after both touches', () => {
  const by = 'touch';
  for (const at of [0, 200])
    for (const type of ['pointerdown', 'pointerup']) send(type, find('plain'), { at: later + at, by });
  // Its time of 10 ms lies before the second touch at 200, so it is matched with the first press
  // and heard. The click dated 210 belongs to the second press and is silenced.
  send('click', find('plain'), { at: later + 10, by });
  // By now the first one has opened something there.
  send('click', find('other'), { at: later + 210, by });
  expect(told()).toBe('plain pointerdown, plain pointerup, plain click');
});

test.each([
  ['another finger of that hand', ['plain', 'stop'], 20],
  ['another finger of that hand, which comes last', ['stop', 'plain'], 20],
  ['a thumb that has rested elsewhere', ['plain', 'stop'], 600],
])('who comes down on Stop wants no click of %s', (_what, order, gap) => {
  const part = (id: string, at: number) => ({
    at: later + at,
    // Stop lies at the edge, where hands hold the tablet.
    x: id === 'stop' ? 1000 : 50,
    by: 'touch' as const,
    isSecond: id === order[1],
  });
  // The fingers come down in the given order, the later one after 20 or 600 ms, and only that one
  // is marked as second.
  for (const [nth, id] of order.entries()) send('pointerdown', find(id), part(id, nth * gap));
  for (const id of ['stop', 'plain']) {
    send('pointerup', find(id), part(id, 700));
    sendTouch('touchend', find(id));
  }
  expect(told()).not.toMatch('click');
});

test('who comes down on Stop wants no earlier click either, which a busy page hears only then', () => {
  for (const [id, at, x] of [
    ['plain', 0, 50],
    ['stop', 200, 1000],
  ] as const)
    for (const type of ['pointerdown', 'pointerup']) send(type, find(id), { at: later + at, x, by: 'touch' });
  // Dated 10 ms, this belongs to the press on the plain button and not to the newer one on Stop.
  // It repeats nothing, so only the finger on Stop can be what silences it.
  send('click', find('plain'), { at: later + 10, by: 'touch' });
  expect(told()).not.toMatch('click');
});

test('what listens to touches hears no second press, and no finger that only comes with another one', () => {
  const hear = vi.fn();
  document.addEventListener('touchstart', hear);
  press(find('plain'), { at: later, by: 'touch' });
  send('pointerdown', find('other'), { at: later + 100, by: 'touch' });
  sendTouch('touchstart', find('other'));
  send('pointerup', find('other'), { at: later + 140, by: 'touch' });

  // At 200 the first finger is 150 pixels from the earlier tap and so a press of its own. What has
  // to keep the touch from the page is the second finger, which only comes with it.
  for (const isSecond of [false, true])
    send('pointerdown', find('plain'), { at: later + 1000, x: isSecond ? 400 : 200, by: 'touch', isSecond });
  sendTouch('touchstart', find('plain'));
  expect(hear).not.toHaveBeenCalled();
  // Both fingers go up again, because the listeners on the window stay for the next tests.
  for (const isSecond of [false, true]) send('pointerup', find('plain'), { by: 'touch', isSecond });
});

test('a slow press, of which browsers make no click, is a first press, too', () => {
  const place = find('plain');
  send('pointerdown', place, { at: later, by: 'touch' });
  send('pointerup', place, { at: later + 600, by: 'touch' });
  vi.advanceTimersByTime(600);
  sendTouch('touchend', place);
  vi.advanceTimersByTime(200);
  // Nobody has sent this click: the page makes it after the touch has ended. The press then ends
  // with its click, not at 0, so the tap at 800 is within 450 ms and repeats it.
  expect(told()).toBe('plain pointerdown, plain pointerup, plain click');
  press(place, { at: later + 800, by: 'touch' });
  expect(told()).toBe('');
});

test('a tap that only halts a rolling list is no first press', () => {
  for (const type of ['pointerdown', 'pointerup']) send(type, find('plain'), { at: later, by: 'touch' });
  told();
  press(find('plain'), { at: later + 200, by: 'touch' });
  // The first tap brought no click, so at its mousedown the second one is let through. By then its
  // pointer has come down and gone up, and both held events are sent before the mouse's.
  expect(told()).toBe('plain pointerdown, plain pointerup, plain mousedown, plain mouseup, plain click');
});

test('a browser may find the button that a finger has missed: then the next tap is its second', () => {
  for (const type of ['pointerdown', 'pointerup']) send(type, find('space'), { at: later, by: 'touch' });
  // The click lands on another element than the pointer did. So the finger has not missed the
  // button, and the tap 20 pixels beside it counts as a repeat.
  send('click', find('plain'), { at: later, by: 'touch' });
  told();
  press(find('plain'), { at: later + 200, x: 70, by: 'touch' });
  expect(told()).toBe('');
});

// Some browsers count one click where a screen reader makes it.
test.each([0, 1])('a key or a screen reader that follows is no second press, with %s clicks', (clicks) => {
  press(find('plain'), { at: later });
  press(find('plain'), { at: later + 100, clicks: 2 });
  told();
  // The second press already has its click, so this one belongs to no press and passes, whatever
  // it counts.
  send('click', find('plain'), { at: later + 200, clicks });
  expect(told()).toBe('plain click');
});

test('a key is heard after a second press of which the browser has made no click', () => {
  press(find('plain'), { at: later });
  for (const type of ['pointerdown', 'pointerup']) send(type, find('plain'), { at: later + 100 });
  told();
  // Here the silenced press still waits for a click and would take this one. Only the count of 0
  // tells that a key has made it.
  send('click', find('plain'), { at: later + 700, clicks: 0 });
  expect(told()).toBe('plain click');
});

test("the mouse's right button is heard after a double click", () => {
  for (const clicks of [1, 2]) press(find('plain'), { at: later, clicks });
  told();
  // Button 2 is never noted as a press, and its mousedown finds a newest press that has had its
  // click. So nothing holds these back, though they come within 450 ms.
  for (const type of ['pointerdown', 'mousedown', 'pointerup', 'mouseup'])
    send(type, find('plain'), { at: later + 200, button: 2 });
  expect(told()).toBe('plain pointerdown, plain mousedown, plain pointerup, plain mouseup');
});

test('a mouse that moves between two clicks pulls nothing', () => {
  press(find('plain'), { at: later });
  told();
  // The 20 pixels would be enough for a pull, but no button is down. If this counted as one, the
  // second click would be heard.
  send('pointermove', find('plain'), { at: later + 60, x: 70 });
  press(find('plain'), { at: later + 120, clicks: 2 });
  expect(told()).toBe('');
});

test.each([
  ['plain', 'plain dblclick'],
  ['other', ''],
])('only what was pressed twice hears of a double click: %s', (second, expected) => {
  press(find('plain'), { at: later });
  press(find(second), { at: later + 100, clicks: 2 });
  told();
  // The double click passes where both presses met the same thing. On another one, which came
  // there after the first press, it is silenced.
  send('dblclick', find(second), { at: later + 100, clicks: 2 });
  expect(told()).toBe(expected);
});

// Safari 16 tells of the mouse with an earlier time than of its pointer.
test.each([0, 5])('the second press takes the keyboard from nobody, dated back by %s ms', (back) => {
  press(find('plain'), { at: later });
  send('pointerdown', find('field'), { at: later + 100 });
  // With 5 ms back, the mouse seems to come before its own pointer. It must still find that press,
  // because a mousedown that is not prevented would move the keyboard into the field.
  const down = send('mousedown', find('field'), { at: later + 100 - back, clicks: 2 });
  expect(down.defaultPrevented).toBe(true);
});
