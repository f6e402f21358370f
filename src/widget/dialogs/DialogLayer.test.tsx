// @vitest-environment jsdom
import { startPresses } from '@pelmora/basics';
import { act } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { press } from '../../../tests/hand';
import { BLOCKEDITOR_MODAL_CONTROL as EDITOR, MODALCONTROL as MODAL } from '../../controls/dialogs';
import { DispatcherEvent } from '../../dispatcher';
import { lockCodeValidator } from '../../HardwareInterface/DownloadPlatform/lockCode';
import { applySettings, settings } from '../../settings';
import { BlockEditorModals } from '../BlockEditorModals';
import { Modal } from '../Modal';
import { followFocus } from './focus';

// Both are started once for the whole file, not per test: beforeEach builds just the page and the
// React root anew.
startPresses();
followFocus();
/**
 * Made anew in beforeEach and unmounted in afterEach, so a test never draws into the tree of the
 * one before.
 */
let root: Root;
beforeEach(() => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  // The page is not laid out here, so everything counts as visible.
  vi.spyOn(Element.prototype, 'getClientRects').mockReturnValue([{}] as unknown as DOMRectList);
  // The opener stands outside React's root, as something on the page from which a dialog was
  // opened. Setting innerHTML also clears away the menu or list that a test has put into the body.
  document.body.innerHTML = '<button id="opener">Open</button><main></main>';
  root = createRoot(document.querySelector('main')!);
  act(() =>
    root.render(
      <>
        <Modal />
        <BlockEditorModals />
      </>,
    ),
  );
  // Dialogs give the keyboard back to whatever had it before, so the opener must have it before a
  // test opens one.
  document.getElementById('opener')?.focus();
});
// MODAL lives as long as the module, so a dialog left open would show up in the next test. It is
// closed while the tree is still mounted. EDITOR is not closed here: a test that uses it does so
// itself.
afterEach(() => {
  act(() => MODAL.close());
  act(() => root.unmount());
});

/**
 * Looks the field up on each call, because a new prompt brings a new element and a kept one would
 * be stale.
 */
const input = () => document.querySelector('input')!;
/**
 * Matches the whole text. The exclamation mark only quiets the type checker: without a match the
 * result is undefined, and the test of the help buttons relies on that.
 */
const button = (label: string) =>
  [...document.querySelectorAll('button')].find((each) => each.textContent === label)!;
const type = (text: string) =>
  act(() => {
    // Writing past React is what a key press looks like.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(input(), text);
    // React listens at its root, so the event has to bubble. The prototype's setter is used above
    // because React watches the element's own value property: after a plain assignment it would
    // see no change and call no handler.
    input().dispatchEvent(new Event('input', { bubbles: true }));
  });
/**
 * A made keydown event does not submit a form, so Enter is played by requestSubmit, which fires
 * the submit event as a browser would.
 */
const enter = () => act(() => input().form!.requestSubmit());
/**
 * Sends the key to whatever has the focus, or to the body. A made Tab moves nothing by itself, so
 * where the focus changes after one, a handler has moved it.
 */
const key = (name: string, options: KeyboardEventInit = {}) =>
  act(() => {
    const event = new KeyboardEvent('keydown', { key: name, bubbles: true, cancelable: true, ...options });
    (document.activeElement ?? document.body).dispatchEvent(event);
  });
const ask = (answer: (text: string | null) => void, start = '') =>
  act(() => MODAL.showBlockEditorPrompt('Make a variable', 'Name', start, answer));

// The functions open the dialog twice, before and after the address is set. The first row reads
// the setting inside its function, so its second call passes the new address.
test.each([
  ['Learn More >', () => MODAL.showGenConversion('', settings.knowledgeBase, () => {})],
  ['More about this', () => MODAL.showFieldwardenPrompt()],
  ['My computer does not find the robot', () => MODAL.showWebSerialPrompt('', '', () => {})],
  ['Open help', () => MODAL.showPelloOutOfDate()],
  ['Show me the steps', () => MODAL.showFirmwareInstructions()],
])('“%s” is there once it leads somewhere', (label, show) => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  act(show);
  expect(button(label)).toBeUndefined();
  applySettings({ knowledgeBase: 'https://x.test/articles' });
  act(show);
  act(() => button(label).click());
  // The settings outlast a test, so this comes before the expectations: one that throws would
  // otherwise leave the address to the next row.
  applySettings({ knowledgeBase: '' });
  expect(open.mock.lastCall?.[0]).toContain('https://x.test/articles');
  expect(document.querySelector('[role=dialog]')).not.toBeNull();
});

// The second prompt opens while the first is still there with “speed” typed in it. Keeping the old
// field would show “speed” instead of the new start, “steps”.
test('each prompt is a fresh one', () => {
  ask(() => {});
  type('speed');
  ask(() => {}, 'steps');
  expect(input().value).toBe('steps');
});

test('a name is taken with Enter once it is new and not empty, also after leaving the field', () => {
  const answer = vi.fn();
  ask(answer, 'speed');
  enter();
  type('');
  enter();
  type('steps');
  act(() => button('Cancel').focus());
  act(() => input().focus());
  // Covers three steps at once: Enter on the unchanged “speed”, Enter on the emptied field, and
  // leaving the field with “steps” in it and coming back.
  expect(answer).not.toHaveBeenCalled();
  enter();
  expect(answer.mock.calls).toEqual([['steps']]);
  expect(document.querySelector('.dialog')).toBeNull();
});

test("a robot's code may be typed in the digits of Arabic", () => {
  const answer = vi.fn();
  // The prompt's check gets null where the validator gives undefined. The code stays text
  // throughout, so the leading zero of 0427 survives.
  act(() => MODAL.showBrainLockCodePrompt((text) => lockCodeValidator(text) ?? null, answer));
  type('٠٤٢٧');
  enter();
  expect(answer.mock.calls).toEqual([['0427']]);
});

test("the cursor stays where a picture's name is typed, and what is being composed is left alone", () => {
  act(() => MODAL.showRenameFlennAssetPrompt('Picture 1', () => {}, 'MY_CAT'));
  // Like type, but with a place for the cursor. The cursor is set after the value, since writing a
  // value moves it to the end.
  const typeAt = (text: string, cursor: number, isComposing = false) =>
    act(() => {
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(input(), text);
      input().setSelectionRange(cursor, cursor);
      input().dispatchEvent(new InputEvent('input', { bubbles: true, isComposing }));
    });
  // The cursor stands behind the new “b”. Making it a capital changes no length, so it stays at 4.
  typeAt('MY_bCAT', 4);
  expect([input().value, input().selectionStart]).toEqual(['MY_BCAT', 4]);
  // The cursor stands at 7, behind the “i”. Two spaces become one underscore, so the text before
  // the cursor is one shorter and the cursor has to go to 6.
  typeAt('MY_B  iCAT', 7);
  expect([input().value, input().selectionStart]).toEqual(['MY_B_ICAT', 6]);
  // While composing, the small “n” must stay: changing the field then would disturb the input
  // method. The compositionend below is what makes it “N”.
  typeAt('MY_B_InCAT', 7, true);
  expect(input().value).toBe('MY_B_InCAT');
  act(() => void input().dispatchEvent(new CompositionEvent('compositionend', { bubbles: true })));
  expect([input().value, input().selectionStart]).toEqual(['MY_B_INCAT', 7]);
});

test('Escape declines from anywhere, once', () => {
  const answer = vi.fn();
  ask(answer);
  // Moves the focus out of the dialog, so the key starts at the opener and is still expected to
  // reach the dialog. The second Escape finds nothing open, hence a single null.
  act(() => document.getElementById('opener')?.focus());
  key('Escape');
  key('Escape');
  expect(answer.mock.calls).toEqual([[null]]);
});

test('the keyboard starts in the field, stays in the dialog and goes back afterwards', () => {
  ask(() => {});
  expect(document.activeElement).toBe(input());
  // The field is the first stop and OK the last, so going back from the field must wrap round to
  // OK, and going on from OK must return to the field.
  key('Tab', { shiftKey: true });
  expect(document.activeElement).toBe(button('OK'));
  key('Tab');
  expect(document.activeElement).toBe(input());
  key('Escape');
  expect(document.activeElement?.id).toBe('opener');
});

test('a key that comes right after a field has closed is for its dialog', () => {
  ask(() => {});
  // Leaves the body as the active element, so the Enter below is sent there and not into the
  // dialog.
  act(() => input().blur());
  key('Enter');
  expect(document.activeElement).toBe(document.querySelector('.dialog'));
});

test('a field beside the news does not take the keyboard from their OK', () => {
  act(() => MODAL.alert(<input type="email" />));
  expect(document.activeElement).toBe(button('OK'));
});

// Each row has the markup and the id that must have the focus in the end: for the menu the button
// that labels it, for the list the list itself, which tabindex -1 lets take the focus.
test.each([
  ['a menu', '<div role="menu" aria-labelledby="opener"><button id="row">Credits</button></div>', 'opener'],
  ['a list', '<div id="list" tabindex="-1"><button id="row">Make a variable</button></div>', 'list'],
])('after a dialog from %s whose row is gone, the keyboard is not lost', (_from, place, back) => {
  document.body.insertAdjacentHTML('beforeend', place);
  const row = document.getElementById('row');
  row?.focus();
  ask(() => {});
  // The row had the focus when the dialog opened and goes while it is open, so closing cannot
  // simply return there.
  row?.remove();
  key('Escape');
  expect(document.activeElement?.id).toBe(back);
});

test('a message that comes while a name is typed lies above it, has the keyboard, and gives it back', () => {
  act(() => EDITOR.showBlockEditorPrompt('Make a variable', 'Name', '', () => {}));
  act(() => MODAL.alert('The robot is gone'));
  // The style holds the layer as text, hence Number at the comparison. If no wrapper has the
  // words, the result is NaN and the expectation fails.
  const layer = (words: string) =>
    [...document.querySelectorAll<HTMLElement>('.modal_wrapper')].find((each) =>
      each.textContent?.includes(words),
    )?.style.zIndex;
  expect(Number(layer('The robot is gone'))).toBeGreaterThan(Number(layer('Make a variable')));
  key('Tab');
  expect(document.activeElement).toBe(button('OK'));
  act(() => button('OK').click());
  expect(document.activeElement).toBe(input());
  // The common afterEach closes MODAL only, so this prompt would stay open for the next test.
  act(() => EDITOR.close());
});

/** Some time `after` now: by then people have read what there is. */
const pressAt = (place: Element, x: number, clicks = 1, after = 1000) =>
  act(() => press(place, { x, clicks, at: performance.now() + after }));

// In turn: beside a question, nothing closes; on the notice's own message, nothing; beside it
// after 100 ms, nothing, as that is within the 600 ms in which Lightbox ignores clicks; beside it
// after 1000 ms, it closes.
test('a click beside closes a notice that can have been read, but not a question', () => {
  const clickBeside = (x: number, after?: number) =>
    pressAt(document.querySelector('.mir_lightbox')!, x, 1, after);
  act(() => MODAL.showCustomPrompt('Save?', 'Yes', 'No', () => {}));
  clickBeside(100);
  expect(document.querySelector('.dialog')).not.toBeNull();
  act(() => MODAL.alert('Saved'));
  pressAt(document.querySelector('.dialog_message')!, 200);
  expect(document.querySelector('.dialog')).not.toBeNull();
  clickBeside(300, 100);
  expect(document.querySelector('.dialog')).not.toBeNull();
  clickBeside(400);
  expect(document.querySelector('.dialog')).toBeNull();
});

test('the second click of a double click neither closes nor answers what the first one opened', () => {
  const yes = vi.fn();
  const opener = document.getElementById('opener')!;
  opener.onclick = () => MODAL.showPrompt('Open the link?', yes);
  pressAt(opener, 100);
  // This click and the next come about 1000 ms after the dialog, beyond Lightbox's 600 ms, so that
  // limit would let them through. They must be stopped as the second and third of one series.
  pressAt(document.querySelector('.mir_lightbox')!, 102, 2);
  pressAt(button('Yes'), 102, 3);
  expect(yes).not.toHaveBeenCalled();
  expect(document.querySelector('.dialog')).not.toBeNull();
  pressAt(button('Yes'), 300);
  expect(yes).toHaveBeenCalledOnce();
});

test.each([
  ['on an answer', () => button('OK')],
  ['beside a dialog', () => document.querySelector<HTMLElement>('.mir_lightbox')!],
])('the second click of a double click %s does not reach what lies behind', (_where, find) => {
  const behind = vi.fn();
  const opener = document.getElementById('opener')!;
  // Three kinds of event are counted by one mock, so a single press that gets through makes three
  // calls, as expected at the end.
  for (const type of ['pointerdown', 'mousedown', 'click']) opener.addEventListener(type, behind);
  act(() => MODAL.alert('Saved'));
  pressAt(find(), 500);
  expect(document.querySelector('.dialog')).toBeNull();
  pressAt(opener, 501, 2);
  expect(behind).not.toHaveBeenCalled();
  pressAt(opener, 700);
  expect(behind).toHaveBeenCalledTimes(3);
});

test.each([
  [-1, '0%'],
  [0, '0%'],
  [0.5, '50%'],
  [1, '100%'],
  [1.7, '100%'],
])('progress %d fills %s of the bar', (value, width) => {
  // The values are fired from outside the dialog and may lie beyond 0 to 1: -1 is held at 0% and
  // 1.7 at 100%, while 0.5 gives 50%.
  const event = new DispatcherEvent<number>();
  act(() => void MODAL.showGenericProgress('Calibrating', event));
  act(() => event.fire(value));
  expect(document.querySelector<HTMLElement>('.progress_bar_filled')?.style.inlineSize).toBe(width);
  act(() => MODAL.close());
  // Whoever reports progress may go on after the dialog has closed, so a late value must do no
  // harm.
  expect(() => event.fire(0.1)).not.toThrow();
});
