// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { BlockEditor } from '..';

function typedInto(type: string, typed: string): unknown {
  const field = new BlockEditor.Workspace().newBlock(type).getField('NUM');
  const editor = field as unknown as { getValueFromEditorText_(text: string): unknown };
  field?.setValue(editor.getValueFromEditorText_(typed));
  return field?.getValue();
}

test.each([
  ['0,5', 0.5],
  ['-2,75', -2.75],
  ['0,125', 0.125],
  ['0.5', 0.5],
  ['1,5 ', 1.5],
  ['12,500', 12500],
  ['1,250,000.5', 1250000.5],
  // In Arabic and in Persian.
  ['-٢٥', -25],
  ['٠٫٥', 0.5],
  ['۱۲', 12],
])('who types %j means %d', (typed, meant) => {
  expect(typedInto('math_number', typed)).toBe(meant);
});

test('where a number or words may stand, only a number gets other digits', () => {
  expect(typedInto('math_number_string', '٢٥')).toBe('25');
  expect(typedInto('math_number_string', '٢٥ سم')).toBe('٢٥ سم');
});
