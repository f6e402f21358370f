// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { switchLine } from '../../../tests/switchLine';
import type { LineId } from '../../lines/types';
import { dibbitProject } from '../testHost';

// Each row switches to its own line and takes the program out of a project of that line, so both
// modes are covered.
test.each<[LineId, object]>([
  ['dibbit', { workspace: undefined }],
  ['pello', { platform: 'Pello', mode: 'Text', textKontent: 'drivetrain.drive(FORWARD)' }],
])('a %s project without its program is refused, and not opened blank', async (line, changes) => {
  switchLine(line);
  // The module is imported only after switchLine has run, so what it reads of the line while
  // loading belongs to this row.
  const { readProject } = await import('./readProject');
  await expect(readProject(dibbitProject(changes), () => {})).rejects.toThrow(/holds no (blocks|text)/);
});
