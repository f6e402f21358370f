// @vitest-environment jsdom
import { readdirSync, readFileSync } from 'node:fs';
import { BlockEditor } from '@pelmora/blockeditor-component';
import { expect, test } from 'vitest';
import type { ExampleRecord } from '../src/data/ExamplesData';

/**
 * Checks in the example files that a note such as "{{Change both 90s}}" names a value that is on
 * the blocks as often as it says. The visible field texts of a program are collected, the count
 * word and the value are taken from its first matching note, and the two are compared. Programs
 * without such a note are passed over.
 */
const folder = 'webapp/public/static/sample_files/';

/** What is to be read on the blocks, without what lies hidden under others. */
function shown(program: string): string[] {
  const fields = [...BlockEditor.Xml.textToProgram(program).querySelectorAll('field')];
  return fields.flatMap((field) => {
    const socket = field.parentElement?.nodeName === 'shadow' && field.parentElement.parentElement;
    // A shadow is covered as soon as a real block sits beside it in the same socket.
    const isHidden = socket && [...socket.children].some(({ nodeName }) => nodeName === 'block');
    const isNote = ['comment', 'LED'].includes(field.getAttribute('name') ?? '');
    return isHidden || isNote ? [] : `${field.textContent}`;
  });
}

const timesOf: Record<string, number> = { both: 2, the: 1, '': 1 };

test.each(readdirSync(folder).filter((name) => name.endsWith('.json')))(
  'the notes in %s name what is there as often as they say',
  (file) => {
    const lists: Record<string, ExampleRecord[]> = JSON.parse(readFileSync(`${folder}${file}`, 'utf8'));
    for (const { name, file } of Object.values(lists).flat()) {
      const program = String(file.workspace ?? '');
      const [note, which = '', thing = ''] =
        /{{Change (?:(the|each|both) )?(-?\d+|red|orange|yellow|green|blue|left|right|happy)s?\b(?! of ).*?}}/.exec(
          program,
        ) ?? [];
      if (!note) continue;
      // The value must stand alone: 90 is found in "90", but not in "190" or "900".
      const times = shown(program).filter((text) =>
        new RegExp(`(^|\\W)${thing}(?!\\d)`, 'i').test(text),
      ).length;
      if (which === 'each') expect(times, `${name}: ${note}`).toBeGreaterThan(1);
      else expect(times, `${name}: ${note}`).toBe(timesOf[which]);
    }
  },
);
