/*
 * Checks which examples the list shows, in which order, and which categories are offered. The
 * helpers build plain examples and a plain target, and a test changes only what it is about. Most
 * expectations compare names, which show choice and order at once.
 */
import { expect, test, vi } from 'vitest';
import type { ExampleRecord } from '../../data/ExamplesData';
import { i18n } from '../../i18n';
import { type ExampleTarget, getFilteredList, offeredCategories } from './exampleList';

/**
 * By default an example is about `events` and has no `files`, so it belongs to no generation.
 */
const example = (
  name: string,
  filter_primary = 'events',
  more: Partial<ExampleRecord> = {},
): ExampleRecord => ({
  name,
  filter_primary,
  filter_secondary: [],
  file: {},
  ...more,
});
/**
 * `more` replaces whole fields: a test that changes `state` has to give all of it.
 */
const target = (more: Partial<ExampleTarget> = {}): ExampleTarget => ({
  state: { mode: 'Blocks', lang: null, targetMode: 'Physical', targetGen: 'Second' },
  hasGenerations: false,
  isSarvikOnIOS: false,
  isPhoneApp: false,
  ...more,
});
const categories = ['all', 'drivetrain', 'events', 'sensing'];
/**
 * `active` is an index into `categories`: 0 shows all, 1 is `drivetrain`.
 */
const shown = (examples: ExampleRecord[], active = 0, more: Partial<ExampleTarget> = {}) =>
  getFilteredList(categories, active, examples, target(more)).map(({ name }) => name);

test('all examples stand in the order of their names, capitals first', () => {
  // Capitals have lower character codes, so `Alpha` comes before `alpha`.
  expect(shown([example('beta'), example('alpha'), example('Alpha')])).toEqual(['Alpha', 'alpha', 'beta']);
});

test('in another language the order is that of the names on the screen', () => {
  vi.spyOn(i18n, 'nameOf').mockImplementation((key) => (key === 'Square' ? 'Quadrat' : key));
  // `Quadrat` comes before `Race`, though the key `Square` would come after it. The result still
  // holds keys.
  expect(shown([example('Race'), example('Square')])).toEqual(['Square', 'Race']);
});

test('a category shows what is mainly about it first, then what only touches it', () => {
  const examples = [
    example('Aim', 'sensing', { filter_secondary: ['drivetrain'] }),
    example('Dance'),
    example('Zigzag', 'drivetrain'),
    example('Maze', 'drivetrain'),
  ];
  // `Dance` has no link to `drivetrain` and drops out. `Aim` has it only as a secondary category,
  // so it comes last despite its name.
  expect(shown(examples, 1)).toEqual(['Maze', 'Zigzag', 'Aim']);
});

test('an example that this robot or host cannot run is left out', () => {
  const ofSecond = example('Lift', 'events', { files: { gen2: {} } });
  const ofFirst = example('Claw', 'events', { files: { gen1: {} } });
  const log = example('Console Data Logging');
  const python = { ...target().state, mode: 'Text', lang: 'python' } as const;
  // The target's generation is `Second`, so `gen2` must be among the files. The log example has
  // none and goes, too.
  expect(shown([ofFirst, ofSecond, log], 0, { hasGenerations: true })).toEqual(['Lift']);
  // Python text passes both generations.
  expect(shown([ofFirst, ofSecond], 0, { hasGenerations: true, state: python })).toEqual(['Claw', 'Lift']);
  expect(shown([log, example('Square')], 0, { isPhoneApp: true })).toEqual(['Square']);
  const switches = example('Python in a block', 'sarvik_switch');
  // The `isSarvikOnIOS` case is decided first, so the log example stays although `isPhoneApp` is
  // set.
  expect(shown([log, switches], 0, { isSarvikOnIOS: true, isPhoneApp: true })).toEqual([
    'Console Data Logging',
  ]);
});

test('a category is offered when it narrows the list down to more than one example', () => {
  const examples = [example('Maze', 'drivetrain'), example('Zigzag', 'drivetrain'), example('Dance')];
  // `events` would leave only `Dance`, and `sensing` nothing. `all` stays whatever it holds.
  expect(offeredCategories(categories, examples, target())).toEqual(['all', 'drivetrain']);
});
