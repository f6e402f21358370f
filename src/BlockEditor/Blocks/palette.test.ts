// @vitest-environment jsdom
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { settled } from '../../../tests/blocks/workspacePage';
import { appState } from '../../AppInfo';
import { i18n } from '../../i18n';
import { BlockEditor, type Blockly } from '../BlockEditorAccess';
import { createDibbitBlocks } from './Dibbit/Dibbit_Blocks';
import { dibbitToolbox } from './Dibbit/Dibbit_Toolbox';
import { createThemes } from './theme';

const { Blocks, Xml, Themes } = BlockEditor;
const { SCALAR_VARIABLE_TYPE, BOOL_VARIABLE_TYPE, LIST_VARIABLE_TYPE, ARRAY2D_VARIABLE_TYPE } = BlockEditor;
let workspace: Blockly.Workspace;

// Hooks run after the file is collected, so the block table lacks these types while the
// `test.each` rows are built. Types and palettes are therefore read inside the tests.
beforeAll(() => {
  createThemes();
  createDibbitBlocks();
  workspace = new BlockEditor.Workspace();
});

// The test of both layouts reads its first palette without setting a layout, so it relies on the
// null put back here.
afterEach(() => {
  workspace.clear();
  void appState.setAppState({ logicCategoryExpanded: null });
});

const types = () => Object.keys(Blocks).filter((type) => typeof Blocks[type] === 'object');

test('every block can be made, says its words and names all that it asks for', () => {
  const asked = vi.spyOn(i18n, 't');
  // Making the blocks fills the spy's record, so this has to run before `missing` is worked out. A
  // block without a tooltip passes here, because a missing key gives the empty text.
  const faults = types().filter((type) => {
    const block = workspace.newBlock(type);
    // A text with a placeholder too many or too few makes way for the type's name.
    return block.toStringCustom().includes(type) || block.getTooltip().includes('tooltip');
  });
  const missing = asked.mock.calls.map(([key]) => key).filter((key) => !i18n.exists(key));
  expect({ faults, missing }).toEqual({ faults: [], missing: [] });
});

// The plural rules of each language pick the form: 0.5 is "other" in English but "one" in French,
// hence "seconds" and "seconde". In Arabic 2 is "two", 5 and 10 are "few", 12 and 90 are "many".
test.each([
  ['en', 'dibbit_control_wait', '1', 'wait 1 second'],
  ['en', 'dibbit_control_wait', '0.5', 'wait 0.5 seconds'],
  ['de', 'dibbit_operator_round', '1', '3.14 gerundet auf 1 Kommastelle'],
  ['fr', 'dibbit_control_wait', '0.5', 'attendre 0.5 seconde'],
  ['ar', 'dibbit_control_repeat', '5', 'كرّر 5 مرات'],
  ['ar', 'dibbit_control_repeat', '12', 'كرّر 12 مرة'],
  ['ar', 'dibbit_drivetrain_drive_for', '2', '2 خطوتين'],
  ['ar', 'dibbit_drivetrain_drive_for', '12', '12 خطوة'],
  ['ar', 'dibbit_drivetrain_turn_for', '10', '10 درجات'],
  ['ar', 'dibbit_drivetrain_turn_for', '90', '90 درجة'],
  ['en', 'dibbit_drivetrain_turn_for', '1', '1 degree'],
  ['fr', 'dibbit_drivetrain_turn_to_heading', '1', '1 degré'],
  ['zh-CN', 'dibbit_control_wait', '1', '等待 1 秒'],
])('in %s, the words of %s go with a typed %s', async (language, type, typed, words) => {
  await i18n.changeLanguage(language);
  const value = (name: string, number: string) =>
    `<value name="${name}"><shadow type="math_number"><field name="NUM">${number}</field></shadow></value>`;
  // Made just to learn the names of its value sockets (kind 1). The last one gets the typed number
  // and the others 3.14.
  const probe = workspace.newBlock(type);
  const sockets = probe.inputList
    .filter(({ type: kind, name }) => name && kind === 1)
    .map(({ name }) => name);
  const values = sockets.map((name, index) => value(name, index === sockets.length - 1 ? typed : '3.14'));
  const block = Xml.domToBlock(Xml.textToDom(`<block type="${type}">${values.join('')}</block>`), workspace);
  expect(block.toString()).toContain(words);
  // `getText` looks at the socket on each call, so the block that exists already must change its
  // words too.
  block.getInputTargetBlock(sockets.at(-1)!)?.setFieldValue('7', 'NUM');
  expect(block.toString()).not.toContain(words);
  await i18n.changeLanguage('en');
});

test('undo brings every kind of block back as it was', async () => {
  const written = (id: string) => {
    const block = workspace.getBlockById(id);
    return block && Xml.domToText(Xml.blockToDom(block));
  };
  const ids = types().map((type) => workspace.newBlock(type).id);
  // Blockly records a change for undo when it delivers the event, which is later than the change
  // itself. Hence the wait here and again before the undo.
  await settled();
  const before = ids.map(written);
  BlockEditor.Events.inOneStep(() => {
    for (const id of ids) workspace.getBlockById(id)?.dispose(false);
  });
  await settled();
  // Without this, a disposal that did nothing would let the comparison below pass.
  expect(workspace.getTopBlocks(false)).toEqual([]);
  workspace.undo(false);
  expect(ids.map(written)).toEqual(before);
});

// `defineBlocks` puts style names together from text, such as a category with "_blocks" and
// "_hat", so the type checker can't tell that a theme lacks one.
test('every style has its colours in each theme', () => {
  const styles = new Set(types().map((type) => workspace.newBlock(type).getStyleName()));
  for (const { name, blockStyles } of Object.values(Themes)) {
    const unknown = [...styles].filter((style) => !(style in blockStyles));
    expect(unknown, name).toEqual([]);
  }
});

/** Brightness as the eye takes it, from 0 to 1. */
function luminance(colour: string): number {
  // Takes colours as "#rrggbb". For "#ff8000" the parts are 1, 0.502 and 0; the curve makes them
  // 1, 0.216 and 0, and the weighted sum is 0.367.
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((start) => {
    const part = Number.parseInt(colour.slice(start, start + 2), 16) / 255;
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

test('words on blocks are easy to read in every theme', () => {
  for (const { name, suffix, blockStyles } of Object.values(Themes)) {
    const words = suffix === '_DARK' ? 0 : 1;
    // The contrast ratio, with the brighter of the two on top. A colour of luminance 0.367 under
    // white words gives 1.05 / 0.417, about 2.5, and is faint; under black words it gives 0.417 /
    // 0.05, about 8.3.
    const isFaint = (colour: string) => {
      const [bright, dark] = [luminance(colour), words].sort((one, other) => other - one) as [number, number];
      return (bright + 0.05) / (dark + 0.05) < 4.5;
    };
    const faint = Object.entries(blockStyles).filter(
      ([, { colourPrimary, colourSecondary }]) => isFaint(colourPrimary) || isFaint(colourSecondary),
    );
    expect(faint, name).toEqual([]);
  }
});

/**
 * Parsed anew on each call, so it follows the layout of the moment. Blocks nested in sockets are
 * not direct children of a category and are left out.
 */
const palette = () => [...Xml.textToDom(dibbitToolbox()).querySelectorAll('category > block')];

test.each([null, 'enabled'])(
  'the palette holds only blocks that exist, with a value in every number socket (%s)',
  async (layout) => {
    await appState.setAppState({ logicCategoryExpanded: layout });
    const open: string[] = [];
    for (const element of palette()) {
      const block = Xml.domToBlock(element, workspace);
      for (const { name, connection } of block.inputList) {
        // A socket without a check takes anything and is passed over. An ordinary block in a
        // number socket counts as open like an empty one: only a shadow comes back when a reporter
        // is taken out.
        const wanted = connection?.getCheck() ?? [];
        const typed = connection?.targetBlock();
        if (wanted.some((kind) => kind.startsWith('Number')) && !typed?.isShadow())
          open.push(`${block.type} ${name}`);
      }
    }
    expect(open).toEqual([]);
    // An empty palette would pass the check above.
    expect(palette().length).toBeGreaterThan(60);
  },
);

test('every block of the palette explains itself', () => {
  const silent = palette().filter((element) => {
    const tooltip = Xml.domToBlock(element, workspace).tooltip;
    return typeof tooltip !== 'function' || !tooltip();
  });
  expect(silent.map((element) => element.getAttribute('type'))).toEqual([]);
});

test('both layouts of the logic blocks offer the same', async () => {
  const offered = () => palette().map((element) => element.getAttribute('type'));
  const collapsed = offered();
  await appState.setAppState({ logicCategoryExpanded: 'enabled' });
  expect(offered()).toEqual(collapsed);
});

test.each([
  [SCALAR_VARIABLE_TYPE, 3],
  [BOOL_VARIABLE_TYPE, 2],
  [LIST_VARIABLE_TYPE, 4],
  [ARRAY2D_VARIABLE_TYPE, 4],
])('the palette offers blocks for a variable of type "%s"', (type, count) => {
  // `addBlock` is not called as a hook. The others all run, whatever the variable's type, so the
  // blocks are then narrowed to those whose first variable is this one.
  const { addBlock: _, ...hooks } = BlockEditor.VariablesTyped;
  const variable = workspace.getVariableMap().createVariable('score', type) as Parameters<
    NonNullable<typeof hooks.addDataVariable>
  >[1];
  const elements: Element[] = [];
  for (const hook of Object.values(hooks)) hook(elements, variable);
  const blocks = elements.map((element) => Xml.domToBlock(element.cloneNode(true) as Element, workspace));
  const fitting = blocks.filter((block) => block.getVarModels()[0] === variable);
  expect(fitting).toHaveLength(count);
  // Even those that fill a whole list come with a value in every socket.
  const open = fitting.filter((block) => !block.allInputsFilled());
  expect(open.map((block) => block.type)).toEqual([]);
  const sockets = fitting.map((block) => block.inputList.filter(({ connection }) => connection).length);
  // One of the list's blocks must have as many sockets as the list has elements.
  if (type === LIST_VARIABLE_TYPE) expect(sockets).toContain(variable.arrayLength);
});
