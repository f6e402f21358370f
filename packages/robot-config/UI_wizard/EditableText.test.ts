// @vitest-environment jsdom
import { act, createElement } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { EditableText, type EditableTextProps } from './EditableText';
import { TextErrorType, TextValidationType } from './textRules';

let root: Root;
const calls = {
  onChangeCallback: vi.fn(),
  onSubmitCallback: vi.fn(),
  onErrorCallback: vi.fn(),
  onEscapeCallback: vi.fn(),
};

beforeEach(() => {
  // React warns about state updates under act() unless this global flag is set.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  document.body.innerHTML = '<main></main>';
  root = createRoot(document.querySelector('main')!);
  // The mocks are shared by the tests, so earlier calls have to go before the "once" and "not
  // called" checks can mean anything.
  for (const call of Object.values(calls)) call.mockClear();
});
afterEach(() => act(() => root.unmount()));

const input = () => document.querySelector('input')!;
const show = (props: Partial<EditableTextProps> = {}) =>
  act(() => root.render(createElement(EditableText, { defaultText: 'open', size: 10, ...calls, ...props })));
const focus = () => act(() => input().focus());
const leave = () => act(() => input().blur());
const type = (text: string) =>
  act(() => {
    // React listens to the element's own value; writing past it is what a key press looks like.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(input(), text);
    // React listens at the root's container, so the event has to bubble to reach onChange.
    input().dispatchEvent(new Event('input', { bubbles: true }));
  });
/**
 * Unlike submit(), requestSubmit() fires the submit event that the component's handler waits for.
 */
const enter = () => act(() => input().form!.requestSubmit());
const pressEscape = (repeat = false) =>
  act(
    () => void input().dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, repeat })),
  );

it('submits a changed text once on Enter, also when leaving submits', () => {
  show({ submitOnBlur: true });
  focus();
  type('wide');
  enter();
  // A submit takes the focus away by itself. That blur is marked as not submitting; otherwise
  // submitOnBlur would handle the same text a second time.
  expect(calls.onSubmitCallback).toHaveBeenCalledExactlyOnceWith('wide', 'open');
  expect(calls.onChangeCallback).toHaveBeenLastCalledWith('wide');
  expect(document.activeElement).not.toBe(input());
  focus();
  type('shut');
  leave();
  expect(calls.onSubmitCallback).toHaveBeenLastCalledWith('shut', 'wide');
});

it('keeps a text that is left without a submit, and reports nothing of it', () => {
  show();
  focus();
  type('wide');
  leave();
  // Leaving has already made "wide" the accepted text, so Enter now finds nothing changed and
  // stays silent.
  enter();
  expect(input().value).toBe('wide');
  expect(calls.onSubmitCallback).not.toHaveBeenCalled();
});

it('gives the old text back on Escape, once', () => {
  show({ submitOnBlur: true });
  focus();
  type('wide');
  pressEscape();
  // A held key repeats its keydown; the handler skips the repeats, so the callback runs once.
  pressEscape(true);
  expect(input().value).toBe('open');
  expect(calls.onEscapeCallback).toHaveBeenCalledOnce();
  expect(calls.onSubmitCallback).not.toHaveBeenCalled();
});

it.each([
  [TextValidationType.posFloat, '25,5', '25.5'],
  [TextValidationType.float, '−٢٥٫٥ ', '-25.5'],
  [TextValidationType.label, '25,5', '25,5'],
])('takes in a field for a %s "%s" as "%s"', (validateFor, typed, text) => {
  show({ validateFor });
  focus();
  type(typed);
  // The callback gets the plain number at once, while the field keeps the typed characters until
  // it is left.
  expect(calls.onChangeCallback).toHaveBeenLastCalledWith(text, TextErrorType.none);
  expect(input().value).toBe(typed);
  leave();
  expect(input().value).toBe(text);
});

it.each([
  [true, '4', TextErrorType.none],
  [false, '4x', TextErrorType.invalidCharacter],
])('after a refused text, with revertToLastValid %s, shows "%s"', (revertToLastValid, text, error) => {
  show({ defaultText: '4', validateFor: TextValidationType.float, revertToLastValid });
  focus();
  type('4x');
  expect(input().getAttribute('aria-invalid')).toBe('true');
  enter();
  leave();
  expect(input().value).toBe(text);
  // With the revert, the last report is the error going back to none. Without it, text and error
  // both stay, so the last report is still the one from typing.
  expect(calls.onErrorCallback).toHaveBeenLastCalledWith(error);
  expect(calls.onSubmitCallback).not.toHaveBeenCalled();
});

it('shows another default text', () => {
  show();
  show({ defaultText: 'close' });
  expect(input().value).toBe('close');
});
