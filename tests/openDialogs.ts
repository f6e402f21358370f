/** A test that waits behind a dialog fails with the time that has run out. This adds which dialog it was. */
import { readFileSync } from 'node:fs';
import type { Reporter, TestCase, TestResult } from '@playwright/test/reporter';

export default class OpenDialogs implements Reporter {
  onTestEnd(_: TestCase, { attachments, errors }: TestResult): void {
    // What the page looked like to a screen reader when the test failed.
    const path = attachments.find(({ name }) => name === 'error-context')?.path;
    const dialogs = path ? readFileSync(path, 'utf8').matchAll(/^ *- (?:alert)?dialog (".*?[^\\]")/gm) : [];
    for (const [, title] of dialogs) errors.push({ message: `A dialog is open: ${title}` });
  }
}
