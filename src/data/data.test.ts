/*
 * Exercises the example lists, their categories, the tutorial filter and the credits, with a
 * mocked `fetch` that answers from the `files` table. A test puts data under the path that will be
 * asked for, lets `build` import the modules afresh for one product line, and then reads through
 * the functions it returns. `files` is shared and not emptied between tests, so the pello test
 * depends on no earlier test having written its file. Paths on disk are relative to the folder the
 * tests are started from.
 */
import { spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { AppStateRecord } from '../AppInfo';
import type { ExampleRecord } from './ExamplesData';
import { forHost, type TutorialRecord } from './TutorialsData';

/** The data files of the server; the catalogues ask it as the page does. */
const files: Record<string, unknown> = {};
/**
 * The table is read at the time of the call, so a file added after a failed request is found by
 * the next one. A path without an entry gets a 404 answer, not a rejected promise.
 */
const asked = vi.fn(async (path: string) => {
  if (!(path in files)) return new Response('', { status: 404 });
  return Response.json(files[path]);
});

/** The modules as a build for that line has them. */
async function build(line: string, state: Partial<AppStateRecord> = {}) {
  vi.stubEnv('VITE_PRODUCT_LINE', line);
  // Without the reset a second build would get the cached modules, with the state and the lists of
  // the line before. Both imports below come after it and therefore share one `appState`.
  vi.resetModules();
  const { appState } = await import('../AppInfo');
  await appState.setAppState(state);
  const { getSamplesData, getCategories } = await import('./ExamplesData');
  return { appState, getExamples: getSamplesData, getCategories };
}

beforeEach(() => {
  // Clearing drops the recorded calls but keeps the implementation, so a count of requests covers
  // one test.
  asked.mockClear();
  vi.stubGlobal('fetch', asked);
});

const example = (name: string, target?: string) => ({ name, file: { target }, filter_secondary: [] });

describe('the examples', () => {
  it('are those for the robot and the language at hand, loaded once', async () => {
    // 'plain' has no target and is in both block lists, yet it is expected for the physical robot
    // alone. 'virtual' is never expected: virtual mode reads `blocksskills` instead of `blocks`.
    files['static/sample_files/sampleFilesDataKelda.json'] = {
      blocks: [example('plain'), example('real', 'Physical'), example('virtual', 'Virtual')],
      blocksskills: [example('plain'), example('skills', 'Virtual')],
      python: [example('text')],
    };
    const { appState, getExamples } = await build('kelda');
    const names = async () => (await getExamples()).map(({ name }) => name);
    // Both calls start before the file has arrived, so they must share one load.
    expect(await Promise.all([names(), names()])).toEqual([
      ['plain', 'real'],
      ['plain', 'real'],
    ]);
    await appState.setAppState({ targetMode: 'Virtual' });
    expect(await names()).toEqual(['skills']);
    await appState.setAppState({ targetMode: 'Physical', mode: 'Text', lang: 'python' });
    expect(await names()).toEqual(['text']);
    // The file has no `cpp` list; that means no examples, not an error.
    await appState.setAppState({ lang: 'cpp' });
    expect(await names()).toEqual([]);
    // Changes of mode, target and language choose from the file already loaded, so all the reads
    // above cost one request.
    expect(asked).toHaveBeenCalledOnce();
  });

  it('are those of the workcell arm while the project is for it', async () => {
    files['static/sample_files/sampleFilesDataTorra.json'] = { blocks: [example('robot')] };
    files['static/sample_files/sampleFilesDataWendal.json'] = { blocks: [example('arm')] };
    const { appState, getExamples, getCategories } = await build('torra');
    expect((await getExamples())[0]?.name).toBe('robot');
    await appState.setAppState({ hardwareTarget: 'arm' });
    expect((await getExamples())[0]?.name).toBe('arm');
    // 'arm' is among wendal's categories and not among torra's, so finding it shows that the
    // categories have switched along with the examples.
    expect(getCategories()).toContain('arm');
  });

  it('have the words in their programs in the language of the reader', async () => {
    const file = { workspace: '<field name="LIST" id="path">{{path}}</field>' };
    files['static/sample_files/sampleFilesDataDibbit.json'] = { blocks: [{ ...example('list'), file }] };
    const { getExamples } = await build('dibbit');
    // Imported after `build`, so that the language changes in the same fresh modules that the
    // examples use. Only `{{path}}` is replaced; the id "path" has no braces and stays.
    const { i18n } = await import('../i18n');
    await i18n.changeLanguage('de');
    expect((await getExamples())[0]?.file.workspace).toBe('<field name="LIST" id="path">Weg</field>');
  });

  it('fail with a reason when the file is missing, and are asked for again', async () => {
    const { getExamples } = await build('pello');
    await expect(getExamples()).rejects.toThrow('sampleFilesDataPello.json');
    // The file appears only after the first failure. A rejected promise that was kept would fail
    // the second call as well.
    files['static/sample_files/sampleFilesDataPello.json'] = { blocks: [example('late')] };
    expect(await getExamples()).toHaveLength(1);
  });
});

describe('the examples that come with the program', () => {
  it('are what their tool makes', () => {
    const { status, stderr } = spawnSync('node', ['tools/examples.mjs', '--check'], { encoding: 'utf8' });
    // Compared as one object, so a failure also prints what the tool wrote to stderr.
    expect({ status, stderr }).toEqual({ status: 0, stderr: '' });
  });

  // wendal has no row of its own: its examples are read through a line that has an arm, such as
  // torra.
  it.each(['dibbit', 'pello', 'kelda', 'mibo', 'torra', 'sarvik', 'flenn', 'lumora'])(
    'can each be found by a category on %s',
    async (line) => {
      const { appState, getCategories } = await build(line);
      const { robots } = (await import('../lines')).currentLine;
      for (const hardwareTarget of robots.arm ? (['brain', 'arm'] as const) : (['brain'] as const)) {
        const file = `webapp/public/static/sample_files/sampleFilesData${robots[hardwareTarget]?.examples}.json`;
        const lists: Record<string, ExampleRecord[]> = JSON.parse(readFileSync(file, 'utf8'));
        for (const [key, list] of Object.entries(lists)) {
          // The key of a list holds the state it belongs to: 'blocksskills' gives Blocks and
          // Virtual, 'cpp' gives Text, cpp and Physical. For blocks `lang` is 'python' too, which
          // `languageKey` ignores.
          await appState.setAppState({
            hardwareTarget,
            mode: key.startsWith('blocks') ? 'Blocks' : 'Text',
            lang: key.startsWith('cpp') ? 'cpp' : 'python',
            targetMode: key.endsWith('skills') ? 'Virtual' : 'Physical',
          });
          const known: string[] = getCategories();
          const lost = list.filter(({ filter_primary }) => !known.includes(filter_primary));
          // Names with their list key make a failure say which example has a category that its
          // robot does not offer.
          expect(lost.map(({ name }) => `${name} (${key})`)).toEqual([]);
        }
      }
    },
  );
});

it('lists a tutorial on the hosts that it is for', () => {
  const tutorial = (description: string, platform?: TutorialRecord['platform']) =>
    ({ description, platform }) as TutorialRecord;
  // A tutorial without `platform` is for all hosts; one with a list is dropped where the host is
  // not in it.
  const listed = forHost([tutorial('everywhere'), tutorial('phones', ['iOS', 'Android'])], 'Web');
  expect(listed.map(({ description }) => description)).toEqual(['everywhere']);
});

it('credits every package that the page is made of', async () => {
  const read = (path: string) => JSON.parse(readFileSync(path, 'utf8'));
  // The real notice file goes through the mocked `fetch`, so the test covers the shipped data as
  // well as its loading.
  files['static/ThirdPartyNotice.json'] = read('webapp/public/static/ThirdPartyNotice.json');
  const { getCreditsData } = await import('./CreditsData');
  const credits = await getCreditsData();
  const credited = credits.map(({ name }) => name);
  expect(Object.keys(read('package.json').dependencies).filter((name) => !credited.includes(name))).toEqual(
    [],
  );
  expect(credits.filter(({ licenses, licenseText }) => !licenses || !licenseText)).toEqual([]);
});
