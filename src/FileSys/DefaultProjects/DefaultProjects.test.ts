// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest';

afterEach(() => vi.unstubAllEnvs());

/** The module as the build of that line has it. */
async function inLine(line: string) {
  // The table of projects is built while its module loads. The variable must therefore be set, and
  // the loaded modules dropped, before the import; otherwise the line of an earlier test would
  // remain.
  vi.stubEnv('VITE_PRODUCT_LINE', line);
  vi.resetModules();
  const { defaultProjects, getDefaultProjectData } = await import('.');
  const { readProject } = await import('../ProjectData/readProject');
  return { defaultProjects, getDefaultProjectData, readProject };
}

test.each([
  ['dibbit', 1],
  ['pello', 2],
  ['mibo', 3],
  ['torra', 5],
  ['kelda', 5],
  ['sarvik', 2],
  ['flenn', 2],
  ['lumora', 34],
])('every default project of %s opens in its own program', async (line, count) => {
  const { defaultProjects, readProject } = await inLine(line);
  expect(Object.keys(defaultProjects)).toHaveLength(count);
  for (const [key, entry] of Object.entries(defaultProjects)) {
    // Goes through JSON text, as a stored project would, so the reader's own checks apply.
    const { project } = await readProject(JSON.stringify(await entry.getData()), () => {});
    expect(project.isOlderVersion()).toBe(false);
    expect(key).toContain(project.mode === 'Blocks' ? 'blocks' : project.textLanguage);
    if (project.mode === 'Text') {
      // The place for generated code must exist and must not be empty.
      const { start, end } = project.findGeneratedCodeInjectPoint();
      expect(start < end).toBe(true);
    }
  }
});

test('what a line does not have answers nothing; callers may change what they get', async () => {
  const { getDefaultProjectData } = await inLine('dibbit');
  expect(await getDefaultProjectData('Text', 'python')).toBeUndefined();
  const first = await getDefaultProjectData('Blocks', null);
  // Changes the first answer. If getData handed out the loaded module's own object, the second
  // answer would contain "changed".
  if (first) first.workspace = 'changed';
  expect((await getDefaultProjectData('Blocks', null))?.workspace).toContain('dibbit_events_when_started');
});
