// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { BlockEditor } from '..';

test.each([
  ['0,5', 0.5],
  ['-2,75', -2.75],
  ['0,125', 0.125],
  ['0.5', 0.5],
  ['1,5 ', 1.5],
  ['12,500', 12500],
  ['1,250,000.5', 1250000.5],
])('who types %j means %d', (typed, meant) => {
  const field = new BlockEditor.Workspace().newBlock('math_number').getField('NUM');
  const editor = field as unknown as { getValueFromEditorText_(text: string): unknown };
  field?.setValue(editor.getValueFromEditorText_(typed));
  expect(field?.getValue()).toBe(meant);
});
