// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { BlockEditor } from '..';

/**
 * The block stands alone in a fresh workspace, so a field that asks its socket about `keepsWords`
 * finds none. The parsed text still passes through `setValue`, so the result includes the field's
 * own validation.
 */
function typedInto(type: string, typed: string): unknown {
  const field = new BlockEditor.Workspace().newBlock(type).getField('NUM');
  // The method is protected, hence the cast.
  const editor = field as unknown as { getValueFromEditorText_(text: string): unknown };
  field?.setValue(editor.getValueFromEditorText_(typed));
  return field?.getValue();
}

/** What the field is held by reads it in `basics`. */
test.each([
  ['math_number', '0,5', 0.5],
  ['math_number', '12,500', 12500],
  ['math_number', '−٢٥ ', -25],
  ['math_number_string', '１２．５', '12.5'],
  ['math_number_string', '٢٥ سم', '٢٥ سم'],
  ['math_number_string', '1, 2, 3', '1, 2, 3'],
])('in %s %j is %j', (type, typed, value) => {
  expect(typedInto(type, typed)).toBe(value);
});
