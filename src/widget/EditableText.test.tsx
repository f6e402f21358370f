// @vitest-environment jsdom
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, test, vi } from 'vitest';
import { EditableText, TextErrorType, textValidators } from './EditableText';

// Typed text must outlast a redraw with the same defaultText and give way only to a different one.
test('a field keeps what is typed until it is given another text, and hands on only a text that will do', () => {
  // React's act warns unless this global flag is set.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  const place = document.body.appendChild(document.createElement('div'));
  const root = createRoot(place);
  const heard = { onErrorCallback: vi.fn(), onSubmitCallback: vi.fn() };
  const check = (text: string) => (text.includes(' ') ? TextErrorType.hasSpace : TextErrorType.none);
  const show = (text: string) =>
    act(() => root.render(<EditableText defaultText={text} initialDialogOpen check={check} {...heard} />));
  show('Maze');
  const input = place.querySelector('input')!;
  const enter = () => act(() => input.form?.requestSubmit());
  // "Maze" has four letters, so a selection from 0 to 4 is all of it.
  expect([document.activeElement, input.selectionStart, input.selectionEnd]).toEqual([input, 0, 4]);

  act(() => {
    // Past the setter by which React knows its own writes.
    Reflect.set(HTMLInputElement.prototype, 'value', 'My maze', input);
    // React listens at the root, so the event has to bubble.
    input.dispatchEvent(new Event('input', { bubbles: true }));
  });
  show('Maze');
  enter();
  expect(input.value).toBe('My maze');
  show('Dance');
  enter();
  // The first fault, none, is not reported, as the field tells only changes: hasSpace for "My
  // maze", then none for "Dance".
  expect(heard.onErrorCallback.mock.calls).toEqual([[TextErrorType.hasSpace], [TextErrorType.none]]);
  expect(heard.onSubmitCallback.mock.calls).toEqual([['Dance']]);
  act(() => root.unmount());
});

test.each([
  ['isValidVarName', ['speed_2'], ['2fast', 'my speed', '']],
  ['isValidNumber', ['-1.5', '.5', '0'], ['', '-', '1.2.3']],
  ['isValidPosFloat', ['0.1', '3'], ['0', '-1']],
] as const)('%s takes %j and refuses %j', (name, good, bad) => {
  // filter keeps the order, so the result equals the good list only if each bad text is refused.
  expect([...good, ...bad].filter(textValidators[name])).toEqual(good);
});
