import * as blockEditor from '@pelmora/blockeditor-component';
import { vi } from 'vitest';
import type { LineId } from '../src/lines/types';

/** What is imported after this belongs to the line. The block library can be set up only once, so all lines share it. */
export function switchLine(line: LineId): void {
  vi.stubEnv('VITE_PRODUCT_LINE', line);
  vi.resetModules();
  vi.doMock('@pelmora/blockeditor-component', () => blockEditor);
}
