import { type AppStateRecord, appState } from '../AppInfo';
import { i18n } from '../i18n';
import { fetchJSON, type Late, loadOnce } from '../lateFiles';
import { currentLine, robotFor } from '../lines';
import { isSafari } from '../platformInfo';
import { languageKey } from './categories';

export { getCategories } from './categories';

/** A project as the project manager's example loaders take it. */
export interface ExampleProject extends Record<string, unknown> {
  /** The robot that the example is for; one without it is for real robots. */
  target?: 'Physical' | 'Virtual';
}

export interface ExampleRecord {
  /** The name and the description are keys of the text catalogue. */
  name: string;
  description?: string;
  /** The address of its picture. */
  image?: string;
  file: ExampleProject;
  /** One project for each controller generation of the Mibo line. */
  files?: { gen1?: ExampleProject; gen2?: ExampleProject };
  filter_primary: string;
  filter_secondary: string[];
}

/** The examples of one platform: a list for each language, and for virtual robots one under the same key with "skills". */
type PlatformExamples = Record<string, ExampleRecord[]>;

/** These draw with a pen, which Safari shows too slowly. */
const tooSlowForSafari = ['Drawing Squares', 'Drawing Circles'];

const withoutSlowOnes = (examples: PlatformExamples): PlatformExamples =>
  Object.fromEntries(
    Object.entries(examples).map(([key, list]) => [
      key,
      ['blocks', 'python'].includes(key) ? list.filter(({ name }) => !tooSlowForSafari.includes(name)) : list,
    ]),
  );

const load = async (platform: string): Promise<PlatformExamples> => {
  const examples = (await fetchJSON(
    `static/sample_files/sampleFilesData${platform}.json`,
  )) as PlatformExamples;
  return currentLine.virtualOnly && isSafari ? withoutSlowOnes(examples) : examples;
};

const platforms = new Map<string, Late<PlatformExamples>>();

/** `platform` is what a robot calls its examples. */
export function examplesOf(platform: string): Late<PlatformExamples> {
  const examples = platforms.get(platform) ?? loadOnce(() => load(platform));
  platforms.set(platform, examples);
  return examples;
}

const entities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };

/** How words are written into the fields of a project that are not plain text. */
const escapes: Record<string, (words: string) => string> = {
  workspace: (words) => words.replace(/[&<>"]/g, (sign) => entities[sign] ?? sign),
  textContent: (words) => words.replace(/["'\\]/g, '\\$&').replace(/\n/g, '\\n'),
};

/** In an example's program, the words that people read stand as {{key of the text catalogue}}. Other braces are code. */
export const inReadersLanguage = <Examples>(examples: Examples): Examples =>
  JSON.parse(JSON.stringify(examples), (field, value: unknown) =>
    typeof value === 'string'
      ? value.replace(/\{\{([^{}]+)\}\}/g, (whole, key: string) =>
          i18n.exists(key) ? (escapes[field] ?? String)(i18n.t(key)) : whole,
        )
      : value,
  );

/** Those for the kind of project that the user works with now. */
export function offeredExamples(examples: PlatformExamples, state: AppStateRecord): ExampleRecord[] {
  const isVirtual = state.targetMode === 'Virtual';
  const list = examples[`${languageKey(state)}${isVirtual ? 'skills' : ''}`] ?? [];
  return inReadersLanguage(
    list.filter(({ file }) => (file.target ? file.target === state.targetMode : !isVirtual)),
  );
}

export async function getSamplesData(): Promise<ExampleRecord[]> {
  const state = appState.getAppState();
  return offeredExamples(await examplesOf(robotFor(state).examples)(), state);
}
