// @vitest-environment jsdom
import { type ConfigurableLine, DeviceTypes, RerozIonfigManager } from '@pelmora/robot-config';
import { afterEach, describe, expect, test, vi } from 'vitest';
import {
  buildEveryBlock,
  filledBlock,
  paletteEntries,
  paletteTypes,
  registeredTypes,
} from '../../../../tests/blocks/everyBlock';
import { addDevice, configureRobot, emptyRobot, lineTypes } from '../../../../tests/robots/configured';
import { type AppStateRecord, appState } from '../../../AppInfo';
import { i18n, languagesWithTexts } from '../../../i18n';
import type { BlockSet } from '../../../lines/types';
import { BlockEditor } from '../../BlockEditorAccess';
import { PG_ConfigData } from '../../ConfigData/PG_ConfigData';
import { blockSet as kelda } from '../Kelda';
import { blockSet as mibo } from '../Mibo';
import { armBlockSet, blockSet as torra } from '../Torra';
import { createThemes } from '../theme';

/**
 * Runs the palettes and registered blocks of Kelda, Torra, Mibo and the arm under several app
 * states, and checks texts, tooltips, colours, saved values and what is offered. `cases` pairs a
 * line and its block set with a state, and `start` applies these in a fixed order: the state, then
 * the robot, then the creation of the blocks. The tests share one workspace and one app state,
 * which `afterEach` clears and puts back.
 */
const { Xml, Themes } = BlockEditor;
const workspace = new BlockEditor.Workspace();
/**
 * Read before a test changes the state, so that `afterEach` can return to it.
 */
const usual = appState.getAppState();
const virtual = { targetMode: 'Virtual' } as const;

type Case = [name: string, line: ConfigurableLine, set: BlockSet, state: Partial<AppStateRecord>];

/**
 * The line decides on the robot and on the prefix of the types, the set on the palette. The arm is
 * a Torra with another set. A case whose name equals its line also runs in the tests over `lines`
 * further down.
 */
const cases: Case[] = [
  ['Kelda', 'Kelda', kelda, {}],
  ['a virtual Kelda', 'Kelda', kelda, virtual],
  ['Torra', 'Torra', torra, {}],
  ['a virtual Torra', 'Torra', torra, virtual],
  ['the arm', 'Torra', armBlockSet, { hardwareTarget: 'arm' }],
  ['Mibo', 'Mibo', mibo, {}],
  ['the first Mibo', 'Mibo', mibo, { targetGen: 'First' }],
  ['a virtual Mibo', 'Mibo', mibo, virtual],
];

// Without restoring the mocks, the spy that `missingTexts` puts on `i18n.t` would still be there
// in the next test.
afterEach(async () => {
  BlockEditor.Events.withoutEvents(() => workspace.clear());
  vi.restoreAllMocks();
  await appState.setAppState(usual);
});

/**
 * Torra also answers for the types under the prefix `wendal`, so the arm's blocks are checked in
 * its cases too.
 */
const typesOf = (line: string) =>
  registeredTypes(line.toLowerCase(), ...(line === 'Torra' ? ['wendal'] : []));

/** Such a name stands for itself where a line has no text for it. */
const isVirtualDevice = (key: string) =>
  ['bumper', 'optical', 'distance', 'location', 'motor', 'rotation', 'line'].some((kind) =>
    PG_ConfigData.listMapping(kind)?.some(([name]) => name === key),
  );

/** The keys that were asked for in the meantime, and that no catalogue has. */
function missingTexts(): () => string[] {
  // The spy lets the calls through, so texts come out as usual. The calls are evaluated when the
  // returned function runs, which therefore has to happen after the last text was asked for.
  const asked = vi.spyOn(i18n, 't');
  return () =>
    [...new Set(asked.mock.calls.map(([key]) => key))].filter(
      (key) => !i18n.exists(key) && !isVirtualDevice(key),
    );
}

/** A text with a placeholder too many or too few makes way for the type's name. */
const speechless = (types: string[]) =>
  BlockEditor.Events.withoutEvents(() =>
    types.filter((type) => workspace.newBlock(type).toStringCustom().includes(type)),
  );

describe.each(cases)('%s', (_, line, set, state) => {
  // The generation is undefined in the cases whose state names none; here just the first Mibo has
  // one.
  async function start(robot: typeof emptyRobot | typeof configureRobot) {
    await appState.setAppState(state);
    await robot(line, { generation: state.targetGen });
    set.create();
  }

  test.each([
    ['no device', emptyRobot],
    ['every device', configureRobot],
  ])(
    'with %s, every block says its words, and the palette holds filled blocks that explain themselves',
    async (_, robot) => {
      await start(robot);
      // Spying begins after `start`, so keys that are asked for while the blocks are being created
      // do not count.
      const missing = missingTexts();
      const faults = speechless(typesOf(line));
      // Each palette entry becomes a real block, filled as a user would get it. The words NO
      // OPTIONS in its text mean that a dropdown found nothing to offer, so the palette shows a
      // block whose device is absent.
      for (const entry of paletteEntries(set.toolbox())) {
        const block = BlockEditor.Events.withoutEvents(() => Xml.domToBlock(entry, workspace));
        if (!block.getTooltip()) faults.push(`${block.type} has no tooltip`);
        if (block.toStringCustom().includes('NO OPTIONS')) faults.push(`${block.type} has no device`);
      }
      expect({ faults, missing: missing() }).toEqual({ faults: [], missing: [] });
    },
  );

  test('both layouts of the logic blocks offer the same, each block once', async () => {
    await start(configureRobot);
    const collapsed = paletteTypes(set.toolbox());
    await appState.setAppState({ logicCategoryExpanded: 'enabled' });
    // The order counts as well, since the arrays are compared place by place. The next check rules
    // out duplicates in the first layout, which the `Set` here would otherwise hide.
    expect(paletteTypes(set.toolbox())).toEqual([...new Set(collapsed)]);
    expect(new Set(collapsed).size).toBe(collapsed.length);
  });

  test('a program of every block comes back as it was saved, also after its devices were removed', async () => {
    await start(configureRobot);
    const prefix = line.toLowerCase();
    buildEveryBlock(workspace, typesOf(line), {
      startHat: `${prefix}_events_when_started`,
      print: `${prefix}_console_print`,
    });
    // Values are kept by block id, so the comparison works only if a load gives the blocks their
    // old ids. Blockly does so when an id is not taken, which is why `open` clears the workspace
    // first.
    const values = () =>
      Object.fromEntries(
        workspace
          .getAllBlocks(false)
          .map((block) => [
            block.id,
            [...block.getFields()].filter(({ name }) => name).map((field) => field.getValue()),
          ]),
      );
    const open = (program: Element) =>
      BlockEditor.Events.withoutEvents(() => {
        workspace.clear();
        // A copy is loaded because `saved` is opened twice, and nothing that one load does to the
        // elements may reach the next.
        Xml.domToWorkspace(program.cloneNode(true) as Element, workspace);
      });
    // The blocks that set a whole list get as many values as that has.
    open(Xml.workspaceToDom(workspace));
    const before = values();
    const saved = Xml.workspaceToDom(workspace);
    // The first round changes nothing and checks the plain round trip. The second takes all
    // devices away, after which the dropdowns hold names that the configuration no longer knows
    // and still have to keep them.
    for (const change of [() => {}, () => RerozIonfigManager.loadDevices([])]) {
      change();
      open(saved);
      expect(values()).toEqual(before);
    }
  });
});

/**
 * Leaves the three plain cases: 'the arm' has the line 'Torra' and drops out, as do the virtual
 * ones.
 */
const lines = cases.filter(([name, line]) => name === line);

test.each(lines)(
  'every block of %s can be made in every language, and has its colours',
  async (_, line, set) => {
    createThemes();
    await configureRobot(line);
    set.create();
    // Going backwards ends on the first language of the list. That one stays set for later tests,
    // as `afterEach` does not reset the language.
    for (const language of [...languagesWithTexts()].reverse()) {
      await i18n.changeLanguage(language);
      expect(speechless(typesOf(line)), language).toEqual([]);
    }
    // Collects the style names that the blocks use; each theme must then define all of them.
    const styles = new Set(typesOf(line).map((type) => filledBlock(workspace, type).getStyleName()));
    for (const { blockStyles } of Object.values(Themes))
      expect([...styles].filter((style) => !(style in blockStyles))).toEqual([]);
  },
);

/** Blocks that older programs hold, and those of another target, are known but not offered. */
const notOffered =
  /_variables_|_virtual$|^(torra|mibo)_looks_(?!set_(led|touchled|color_sensor))|^mibo_(events_(bumper_|buttonpressed)|sensing_color_\d)|^wendal_console|_remainder_image$|_sounds_play_sound$/;

// A new type fails here until it is in the palette or matches `notOffered`. That pattern excuses
// `torra_looks_print`, for instance, but not a type that begins with `torra_looks_set_led`,
// because of its negative lookahead.
test.each(lines)('a %s with every device is offered all of its blocks', async (_, line, set) => {
  await configureRobot(line);
  set.create();
  const offered = paletteTypes(set.toolbox());
  expect(typesOf(line).filter((type) => !offered.includes(type) && !notOffered.test(type))).toEqual([]);
});

test.each([
  ['Kelda', kelda],
  ['Torra', torra],
] as const)('%s offers blocks projects only devices that have blocks', async (line, { toolbox }) => {
  await emptyRobot(line);
  // What the palette holds without devices is the measure: a device type is idle if adding it
  // brings no block type beyond these.
  const none = paletteTypes(toolbox());
  const idle = [];
  // An expander has ports in place of blocks.
  for (const type of lineTypes().filter((each) => each.class !== 'triport')) {
    // The robot is emptied for each type, so that blocks of the device before do not count and the
    // ports from 1 on are free.
    await emptyRobot(line);
    // A device that needs two ports gets [1, 2].
    const ports = Array.from({ length: type.portRequirement }, (_, index) => index + 1);
    addDevice(type.label ?? type.name, ports);
    if (paletteTypes(toolbox()).every((each) => none.includes(each))) idle.push(type.name);
  }
  // The list in the device data has to name exactly the idle types, in the same order.
  expect(idle).toEqual(DeviceTypes.lineDevices()?.withoutBlocks);
});
