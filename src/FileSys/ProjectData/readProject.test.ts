// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { dibbitProject } from '../testHost';
import { DamagedProjectError } from './ProjectRecord';
import { readProject } from './readProject';

test('a blocks project without its blocks is refused, and not opened blank', async () => {
  await expect(readProject(dibbitProject({ workspace: undefined }), () => {})).rejects.toThrow(
    DamagedProjectError,
  );
});
