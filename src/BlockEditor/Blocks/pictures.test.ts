// @vitest-environment jsdom
import { existsSync } from 'node:fs';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import type { BlockDescriptor } from '../../../packages/blockeditor-component/descriptor';
import { i18n } from '../../i18n';
import { BlockEditor } from '../BlockEditorAccess';
import { createDibbitBlocks } from './Dibbit/Dibbit_Blocks';
import { createThemes } from './theme';

/**
 * Runs the `init` of registered blocks against a stub and checks the pictures they ask for.
 * `descriptorOf` catches the description that a block hands to `jsonInit`; `rowsOf` and
 * `picturesOf` read drop-down rows and picture paths out of it. The tests hold these against the
 * files on disk, the theme and the writing direction. Themes and blocks have to be registered
 * before a test reads `Blocks` or `Themes`.
 */
const { Blocks, Themes } = BlockEditor;

beforeAll(() => {
  createThemes();
  createDibbitBlocks();
});
// Takes back the spy on `i18n.dir`, or a test that runs later would still read from right to left.
afterEach(() => vi.restoreAllMocks());

type Picture = { src: string; alt: string };

/** What a new block of the type asks the editor to draw, in a workspace of the given theme. */
function descriptorOf(type: string, theme?: { suffix?: string }): BlockDescriptor {
  let given: BlockDescriptor | undefined;
  // Without a theme the workspace has no `getTheme` at all, so an `init` also has to cope with
  // that.
  const block = {
    workspace: theme ? { getTheme: () => theme } : {},
    jsonInit: (descriptor: BlockDescriptor) => {
      given = descriptor;
    },
    inputList: [],
    getField: () => ({ getText() {}, getSize() {} }),
    setTooltip() {},
    setOutput() {},
  };
  Blocks[type]?.init.call(block as never);
  // Still undefined if the type is not registered or its `init` never calls `jsonInit`; the
  // readers then throw while destructuring, which fails the test.
  return given as BlockDescriptor;
}

const rowsOf = ({ args0 = [] }: BlockDescriptor, field: string) => {
  const argument = args0.find((each) => 'name' in each && each.name === field);
  if (argument?.type !== 'field_dropdown' || typeof argument.options === 'function') return [];
  return argument.options.map(([label, value]) => ({ ...(label as Picture), value }));
};

function picturesOf({ args0 = [], args1 = [], args2 = [] }: BlockDescriptor): string[] {
  // An image gives one path and a drop-down one for each label that is a picture. Options computed
  // by a function are passed over.
  return [...args0, ...args1, ...args2].flatMap((argument) => {
    if (argument.type === 'field_image') return [argument.src];
    if (argument.type !== 'field_dropdown' || typeof argument.options === 'function') return [];
    return argument.options.flatMap(([label]) => (typeof label === 'string' ? [] : [label.src]));
  });
}

test('every picture on a block is there, for each theme', () => {
  const types = Object.keys(Blocks).filter((type) => type.startsWith('dibbit_'));
  // Three cases: a workspace without a theme, a theme without a suffix, and the registered themes.
  const onBlocks = [undefined, {}, ...Object.values(Themes)].flatMap((theme) =>
    types.flatMap((type) => picturesOf(descriptorOf(type, theme))),
  );
  const all = [...new Set(onBlocks)];
  // An empty list would pass the next check, so this makes sure that pictures were found at all.
  // The paths there are relative to the working directory, which must be the folder that holds
  // `webapp`.
  expect(all.length).toBeGreaterThan(30);
  expect(all.filter((path) => !existsSync(`webapp/public/${path}`))).toEqual([]);
  const undrawn = types.filter(
    (type) => !existsSync(`webapp/public/static/img/blocks/blocks_media/${type}.svg`),
  );
  expect(undrawn, 'drawn by tools/pictures.mjs').toEqual([]);
});

test.each([
  [undefined, /\/ifbuttonlefthc\.svg$/, /-default\.svg$/],
  [{}, /\/ifbuttonleft\.svg$/, /-default\.svg$/],
  [{ suffix: '_DARK' }, /\/ifbuttonleft_DARK\.svg$/, /-hc\.svg$/],
])('a workspace with the theme %j shows its own pictures', (theme, button, sign) => {
  const [left] = rowsOf(descriptorOf('dibbit_sensing_brain_button_pressed', theme), 'BUTTONS');
  const [plus] = rowsOf(descriptorOf('dibbit_operator_math', theme), 'MATH');
  expect(left).toMatchObject({ src: expect.stringMatching(button), value: 'leftPressed' });
  expect(plus).toMatchObject({ src: expect.stringMatching(sign), value: '+' });
});

test('where people read from right to left, signs are mirrored and mean the same', () => {
  vi.spyOn(i18n, 'dir').mockReturnValue('rtl');
  // Joins the stored value to the sign's name in the file: a `src` with `math-equal-default` and
  // the value `==` gives `== equal`. Only the picture is swapped, so `<` shows the greater-than
  // sign.
  const signs = rowsOf(descriptorOf('dibbit_operator_comparison', {}), 'COMPARISON').map(
    ({ src, value }) => `${value} ${/math-(.*)-default/.exec(src)?.[1]}`,
  );
  expect(signs).toEqual([
    '== equal',
    '< greater-than',
    '<= greater-than-or-equal-to',
    '> less-than',
    '>= less-than-or-equal-to',
  ]);
});
