/*
 * Runs one example through `inReadersLanguage`, whose escaping depends on the field's name.
 */
import { expect, test, vi } from 'vitest';
import { i18n } from '../i18n';
import { inReadersLanguage } from './ExamplesData';

test('the words of an example are escaped for where they stand, and braces of code stay', () => {
  vi.spyOn(i18n, 't').mockReturnValue('a "b" & <c>');
  // `{{5}}` matches the placeholder pattern and stays only because the catalogue has no such key;
  // `{{1, 2}` lacks the second closing brace.
  const example = {
    workspace: '<field>{{Help}}</field>',
    textContent: 'say("{{Help}}"); int a[][2] = {{1, 2}, {3, 4}}, b[][1] = {{5}};',
  };
  expect(inReadersLanguage(example)).toEqual({
    workspace: '<field>a &quot;b&quot; &amp; &lt;c&gt;</field>',
    textContent: 'say("a \\"b\\" & <c>"); int a[][2] = {{1, 2}, {3, 4}}, b[][1] = {{5}};',
  });
});
