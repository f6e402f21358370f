/** Which examples the list shows, and in which order. */
import type { AppStateRecord } from '../../AppInfo';
import type { ExampleProject, ExampleRecord } from '../../data/ExamplesData';
import { i18n } from '../../i18n';

type Generation = 'gen1' | 'gen2';

/** What decides about examples that cannot be used everywhere. */
export interface ExampleTarget {
  state: Pick<AppStateRecord, 'mode' | 'lang' | 'targetMode' | 'targetGen'>;
  hasGenerations: boolean;
  isSarvikOnIOS: boolean;
  isPhoneApp: boolean;
}

const generationOf = ({ targetGen }: Pick<AppStateRecord, 'targetGen'>): Generation =>
  targetGen === 'Second' ? 'gen2' : 'gen1';

/** The project that an example opens: that of the controller's generation, where it has one for each. */
export const projectOf = (
  { file, files }: ExampleRecord,
  state: Pick<AppStateRecord, 'targetGen'>,
): ExampleProject => files?.[generationOf(state)] ?? file;

/** The first category stands for all examples. */
export function filterByCategory(
  categories: readonly string[],
  active: number,
  examples: readonly ExampleRecord[],
): ExampleRecord[] {
  const category = categories[active];
  if (active === 0 || category === undefined) return [...examples];
  return examples.filter(
    ({ filter_primary, filter_secondary }) =>
      filter_primary === category || filter_secondary.includes(category),
  );
}

/** Real Mibo robots run blocks and C++ of their own generation only. */
export function filterByGenAndRobot(
  examples: readonly ExampleRecord[],
  { state, hasGenerations }: ExampleTarget,
): ExampleRecord[] {
  const isPythonText = state.mode === 'Text' && state.lang === 'python';
  if (!hasGenerations || isPythonText || state.targetMode === 'Virtual') return [...examples];
  return examples.filter(({ files }) => files && generationOf(state) in files);
}

/** The phone and tablet apps cannot save logs, and the iOS app has no blocks that hold Python text. */
export function filterByPlatform(
  examples: readonly ExampleRecord[],
  { isSarvikOnIOS, isPhoneApp }: ExampleTarget,
): ExampleRecord[] {
  if (isSarvikOnIOS) return examples.filter(({ filter_primary }) => filter_primary !== 'sarvik_switch');
  return examples.filter(({ name }) => !isPhoneApp || name !== 'Console Data Logging');
}

const byCode = (a: string, b: string) => (a < b ? -1 : Number(a > b));
const shownName = ({ name }: ExampleRecord) => i18n.nameOf(name);

/** By the names as people read them; with a category chosen, the examples that are mainly about it come first. */
export function sortExampleList(
  categories: readonly string[],
  active: number,
  examples: readonly ExampleRecord[],
): ExampleRecord[] {
  const sorted = [...examples].sort((a, b) => byCode(shownName(a), shownName(b)));
  if (active === 0) return sorted;
  const isOther = ({ filter_primary }: ExampleRecord) => Number(filter_primary !== categories[active]);
  return sorted.sort(
    (a, b) =>
      isOther(a) - isOther(b) ||
      a.filter_primary.localeCompare(b.filter_primary) ||
      shownName(a).localeCompare(shownName(b)),
  );
}

export function getFilteredList(
  categories: readonly string[],
  active: number,
  examples: readonly ExampleRecord[],
  target: ExampleTarget,
): ExampleRecord[] {
  const chosen = filterByCategory(categories, active, examples);
  return sortExampleList(categories, active, filterByPlatform(filterByGenAndRobot(chosen, target), target));
}

/** A category is offered that narrows the list down to several examples for this robot, language and host. */
export const offeredCategories = <Category extends string>(
  categories: readonly Category[],
  examples: readonly ExampleRecord[],
  target: ExampleTarget,
): Category[] =>
  categories.filter(
    (_, index) => index === 0 || getFilteredList(categories, index, examples, target).length > 1,
  );
