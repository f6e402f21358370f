// @vitest-environment jsdom
import { type ConfigurableLine, RerozIonfigManager } from '@pelmora/robot-config';
import { afterEach, expect, test, vi } from 'vitest';
import { everyVariant, paletteTypes, registeredTypes } from '../../../../tests/blocks/everyBlock';
import { addDevice, configureRobot, emptyRobot } from '../../../../tests/robots/configured';
import { type AppStateRecord, appState } from '../../../AppInfo';
import { limitedEvents } from '../../../FileSys/ProjectData/limitedEvents';
import { projectManager } from '../../../FileSys/ProjectManager';
import { i18n } from '../../../i18n';
import { BlockEditor, type Blockly, type EditorBlock, setTargetLang } from '../../BlockEditorAccess';
import { hasMiboGen2Blocks } from '../../Core/miboGenerations';
import * as registry from '../../Core/registry';
import { blockSet as Kelda } from '../Kelda';
import { blockSet as Mibo } from '../Mibo';
import { blockSet as Torra } from '../Torra';
import { toolbox_wendal_move_to } from '../Wendal/Wendal_Toolbox';

/**
 * Checks single rules of the blocks: what dropdowns offer, how dependent fields follow their
 * device, which variables are declared, and which blocks a palette holds for given devices. Most
 * tests call `start`, which sets the app state, configures the robot and creates the line's blocks
 * in that order, and then add devices and make blocks in the shared workspace. `afterEach` undoes
 * the mocks, the fake timers and the state, so a test can change them freely.
 */
const { Xml, Blocks } = BlockEditor;
const workspace = new BlockEditor.Workspace();
const usual = appState.getAppState();
const sets = { Kelda, Torra, Mibo };
/**
 * Only names that are both a key of `sets` and a configurable line, so that one value can pick the
 * block set and configure the robot.
 */
type Line = keyof typeof sets & ConfigurableLine;

afterEach(async () => {
  workspace.clear();
  vi.restoreAllMocks();
  // Real timers come back before the state is awaited, so that the restore cannot hang on a clock
  // that stands still.
  vi.useRealTimers();
  await appState.setAppState(usual);
});

/**
 * Whatever begins with neither kelda nor mibo belongs to Torra, which also covers the `wendal`
 * types of the arm.
 */
const lineOf = (type: string): Line =>
  type.startsWith('kelda') ? 'Kelda' : type.startsWith('mibo') ? 'Mibo' : 'Torra';

async function start(
  line: Line,
  robot: typeof emptyRobot | typeof configureRobot,
  state: Partial<AppStateRecord> = {},
) {
  // The state comes first because lists can depend on it while they are created: a list of Torra
  // stays as it was made, as a test below shows.
  await appState.setAppState(state);
  await robot(line, { generation: state.targetGen });
  sets[line].create();
}

/**
 * Passing false makes Blockly build the options anew instead of taking its cached ones. Of each
 * option the value is kept, not the label.
 */
const offered = (block: Blockly.Block, field: string) =>
  (block.getField(field) as Blockly.FieldDropdown).getOptions(false).map(([, value]) => value);

const first = { targetGen: 'First' } as const;
const virtual = { targetMode: 'Virtual' } as const;
const none = 'NO OPTIONS';

// Each row gives a type, its dropdown, the app state, the devices to add and the values expected,
// in order. Several pairs differ in one thing only: with a gyro added, a usual Mibo offers
// BrainInertial and Gyro1, one of the first generation just Gyro1. Where nothing fits, the list
// still has one entry, NO OPTIONS.
test.each<[string, string, Partial<AppStateRecord>, string[], string[]]>([
  ['kelda_motion_spin', 'MOTOR', {}, ['Motor'], ['Motor1']],
  ['mibo_motion_spin', 'MOTOR', {}, ['Motor'], ['Motor1']],
  ['mibo_motion_spin', 'MOTOR', {}, [], [none]],
  ['kelda_sensing_heading_of_gyro', 'GYRO', {}, [], [none]],
  ['torra_sensing_heading_of_gyro', 'GYRO', {}, ['Inertial'], ['Inertial1']],
  ['torra_motion_spin', 'MOTOR', virtual, ['Motor'], ['ForkMotorGroup']],
  [
    'torra_sensing_distance_found_object',
    'DISTANCE',
    virtual,
    [],
    ['DistanceLeft', 'DistanceRight', 'DistanceCenter'],
  ],
  ['torra_looks_print', 'TARGET', {}, [], ['Brain', 'Console']],
  ['torra_looks_print', 'TARGET', virtual, [], ['Brain']],
  ['wendal_arm_move_for', 'ARM', { hardwareTarget: 'arm' }, [], ['arm']],
  ['wendal_arm_move_for', 'ARM', {}, [], [none]],
  ['mibo_sensing_heading_of_gyro', 'GYRO', {}, ['Gyro'], ['BrainInertial', 'Gyro1']],
  ['mibo_sensing_heading_of_gyro', 'GYRO', first, ['Gyro'], ['Gyro1']],
  ['mibo_sensing_rate_of_gyro', 'GYRO', {}, [], [none]],
  ['mibo_sensing_rate_of_gyro', 'GYRO', virtual, [], ['BrainInertial']],
  ['mibo_looks_print_new', 'TARGET', first, [], ['Brain']],
  ['mibo_looks_clear_row_new', 'TARGET', {}, [], ['Brain']],
  ['mibo_events_when_brain_button', 'BUTTON', {}, [], ['Up', 'Down', 'Check']],
  ['kelda_sounds_play_sound', 'SOUND', {}, [], ['siren2']],
])(
  '%s offers in %s, in the state %o and with the devices %o: %o',
  async (type, field, state, devices, values) => {
    // The project is given an empty list of sounds, which leaves 'siren2' as the one sound on
    // offer.
    vi.spyOn(projectManager, 'currentProject', 'get').mockReturnValue({ keldaSounds: [] } as never);
    await start(lineOf(type), emptyRobot, state);
    // The devices come after the blocks were created, so the lists have to read the configuration
    // later than that. Port 1 can be used for all, as no row adds more than one device.
    for (const device of devices) addDevice(device, [1]);
    const block = workspace.newBlock(type);
    expect(offered(block, field)).toEqual(values);
    // A new block selects the first option, so the order of a list also decides on the default.
    expect(block.getFieldValue(field)).toBe(values[0]);
  },
);

// Torra's blocks are created in the usual state, and neither set is created again after the switch
// to virtual. A list shows the change only if it looks at the state when it is opened.
test('a list of Kelda follows the target, one of Torra stays as it was made', async () => {
  Torra.create();
  await start('Kelda', emptyRobot);
  const [kelda, torra] = ['kelda', 'torra'].map((line) =>
    workspace.newBlock(`${line}_sensing_pressing_bumper`),
  );
  await appState.setAppState(virtual);
  expect(offered(kelda as Blockly.Block, 'BUMPER')).toContain('leftbumper');
  expect(offered(torra as Blockly.Block, 'BUMPER')).toEqual([none]);
});

test('a direction takes the name that its motor has for it, and keeps its value', async () => {
  await start('Kelda', emptyRobot);
  addDevice('Motor', [1], { name: 'Lift', setting: { fwd: 'raise', rev: 'lower' } });
  addDevice('Motor', [2], { name: 'Claw', setting: { fwd: 'open', rev: 'close' } });
  // The clock is stopped after `start` has been awaited. From here on, a field that is updated by
  // a timer changes only when the test moves the clock.
  vi.useFakeTimers();
  const [block, deleted] = [workspace.newBlock('kelda_motion_spin'), workspace.newBlock('kelda_motion_spin')];
  // The value stays 'rev' throughout while its label changes with the motor: 'lower' for Lift,
  // 'close' for Claw.
  block.setFieldValue('rev', 'DIRECTION');
  expect(block.toStringCustom()).toBe('spin Lift lower');
  for (const each of [block, deleted]) each.setFieldValue('Claw', 'MOTOR');
  // This block goes while its update may still be waiting. The update must cope with a block that
  // no longer exists when the clock moves on.
  deleted.dispose(false);
  vi.advanceTimersByTime(10);
  expect([block.toStringCustom(), block.getFieldValue('DIRECTION')]).toEqual(['spin Claw close', 'rev']);
  // A saved block is right at once: nothing flickers when a project opens.
  expect(Xml.domToBlock(Xml.blockToDom(block, true) as Element, workspace).toStringCustom()).toBe(
    'spin Claw close',
  );
});

test('a signature that is stored before its sensor survives the load', async () => {
  await start('Mibo', configureRobot);
  const config = JSON.stringify({ colors: [{ id: 1, name: 'LIME' }] });
  addDevice('AIVision', [12], { name: 'Rear', setting: { config } });
  vi.useFakeTimers();
  // SIGNATURE stands before VISION, so LIME is read while the block does not yet point at Rear,
  // the sensor that has this colour. The value has to last until the sensor is known.
  const saved =
    '<block type="mibo_aivision_get_data"><field name="SIGNATURE">LIME</field><field name="VISION">Rear</field></block>';
  const block = Xml.domToBlock(Xml.textToDom(saved), workspace);
  vi.advanceTimersByTime(20);
  expect(block.toStringCustom()).toBe('get LIME data from Rear');
  // After the load the list is that of Rear alone, whose settings name no RED.
  expect(offered(block, 'SIGNATURE')).not.toContain('RED');
});

// Expected declarations are written as type, name and `=` start value, joined by spaces, with the
// parts left out that a record lacks. Device names keep their capitals in C++ and are lower case
// in Python: Eyes gives `int Eyes_objectIndex` there and `pelmora_eyes_object_index=0` here.
test.each([
  [
    'kelda_sensing_object_count',
    'pelmora_eyes_object_index=0 pelmora_eyes_objects=[]',
    'int Eyes_objectIndex',
  ],
  ['mibo_aivision_object', 'front_cam_index=0 front_cam_objects=[]', 'int Front_Cam_objectIndex'],
  ['kelda_screen_print', 'screen_precision', 'int Screen_precision'],
  ['kelda_console_set_print_precision', 'console_precision', 'int Console_precision'],
  ['kelda_controller_print', 'pad_precision', 'int Pad_precision'],
  ['kelda_sensing_controller_is_enabled', 'remote_control_code_enabled=True', ''],
  ['torra_sensing_controller_is_enabled', '', ''],
  ['torra_looks_print', 'screen_precision console_precision', 'int Screen_precision int Console_precision'],
  ['wendal_console_print', 'screen_precision', 'int Brain_precision'],
])('%s declares "%s" in Python and "%s" in C++', async (type, python, cpp) => {
  await start(lineOf(type), emptyRobot);
  addDevice('Vision', [1], { name: 'Eyes' });
  addDevice('AIVision', [2], { name: 'Front_Cam' });
  addDevice('Controller', [], { name: 'Pad' });
  const block = workspace.newBlock(type) as unknown as EditorBlock;
  const declared = (language: 'python' | 'cpp') => {
    // The language is set before the variables are asked for, since the answer depends on it.
    setTargetLang(language);
    // The method needs the block as its `this`. A type without it declares nothing and yields an
    // empty string.
    const records = (Blocks[type]?.getDeveloperVariables?.call(block) ?? []) as Record<string, string>[];
    return records
      .map(({ name, type, initValue }) => `${type ?? ''} ${name}${initValue ? `=${initValue}` : ''}`.trim())
      .join(' ');
  };
  expect([declared('python'), declared('cpp')]).toEqual([python, cpp]);
  // With the devices gone, the dropdowns may fall back on NO OPTIONS, which has a space and could
  // not be part of a variable's name.
  RerozIonfigManager.loadDevices([]);
  expect(declared('cpp')).not.toContain(none);
});

// A setting counts only as the boolean true: the text "true" in the second row brings no game
// element block. Settings that cannot be parsed, or that parse to null, bring neither test and
// must not make the palette fail.
test.each([
  ['{"AIObjects":true,"tags":false}', ['game_element_is']],
  ['{"AIObjects":"true","tags":true}', ['detected_apriltag_is']],
  ['{broken', []],
  ['null', []],
])('an AI vision sensor with the settings %s brings the tests %o', async (config, tests) => {
  await start('Torra', emptyRobot);
  addDevice('AIVision', [1], { setting: { config } });
  const types = paletteTypes(Torra.toolbox());
  expect(types).toContain('torra_sensing_aivision_snapshot');
  expect(types.filter((type) => type.includes('aivision') && type.endsWith('_is'))).toEqual(
    tests.map((each) => `torra_sensing_aivision_${each}`),
  );
});

// The first generation has these blocks only once a gyro is added. The second has five of them
// without one, leaving out the rate and calibrating through `inertial_calibrate`. As the types are
// joined into one string, their order in the palette is checked too.
test.each([
  ['First', false, ''],
  [
    'First',
    true,
    'calibrate_gyro set_gyro_heading set_gyro_rotation heading_of_gyro rotation_of_gyro rate_of_gyro',
  ],
  ['Second', false, 'inertial_calibrate set_gyro_heading set_gyro_rotation heading_of_gyro rotation_of_gyro'],
] as const)(
  'the gyro blocks of a Mibo of the generation %s, with a gyro: %s',
  async (targetGen, hasGyro, blocks) => {
    await start('Mibo', emptyRobot, { targetGen });
    if (hasGyro) addDevice('Gyro', [1]);
    const types = paletteTypes(Mibo.toolbox()).filter((type) =>
      /^mibo_sensing_.*(gyro(_|$)|calibrate)/.test(type),
    );
    expect(types.join(' ').replaceAll('mibo_sensing_', '')).toBe(blocks);
  },
);

test('the first Mibo generation finds every block that only the second has', async () => {
  await start('Mibo', configureRobot, first);
  // Read before the second start, because the palette reflects the state at the time of the call.
  const ofFirst = paletteTypes(Mibo.toolbox());
  await start('Mibo', configureRobot, { targetGen: 'Second' });
  // Types that just the second generation offers, narrowed to those about the console, the
  // inertial sensor and the screen.
  const newer = paletteTypes(Mibo.toolbox()).filter(
    (type) => !ofFirst.includes(type) && /console|inertial|screen/.test(type),
  );
  const shown = vi.spyOn(registry, 'programBlocks');
  // One type can come out differently by its values: a heading block is newer with BrainInertial
  // chosen, but not with an added gyro. So each type is tried in its variants, and each block in
  // turn is made out to be the whole program.
  const wrong = registeredTypes('mibo')
    .flatMap((type) => everyVariant(workspace, type))
    .filter((block) => {
      shown.mockReturnValue([block as Blockly.BlockSvg]);
      const holdsNewer = [...block.getFields()].some((field) =>
        /^(BrainInertial|Button[LR]3|Console)$/.test(String(field.getValue())),
      );
      // Both directions count: a newer block that is not found, and an older one that is taken for
      // newer.
      return hasMiboGen2Blocks() !== (holdsNewer || newer.includes(block.type));
    });
  expect(wrong.map(({ type }) => type)).toEqual([]);
});

test('exactly the hats count as events of which a program may hold only so many', () => {
  // All sets are created, so that the types under all four prefixes are registered before they are
  // listed.
  for (const set of Object.values(sets)) set.create();
  const types = registeredTypes('kelda', 'torra', 'wendal', 'mibo');
  // Lists a hat that the pattern does not match as well as a match that is no hat.
  expect(types.filter((type) => limitedEvents.test(type) !== workspace.newBlock(type).isHatBlock())).toEqual(
    [],
  );
});

test('signs of markup in texts and in the place of the arm cut nothing short', async () => {
  await start('Torra', configureRobot);
  const count = paletteTypes(Torra.toolbox()).length;
  // Only the first text asked for gets the signs. Unescaped, they would break the XML around them,
  // and the palette would come out with fewer types.
  vi.spyOn(i18n, 't').mockReturnValueOnce(`l'écran <"&>`);
  expect(paletteTypes(Torra.toolbox())).toHaveLength(count);
  // The given X and Y are followed by the usual Z of 100, so '<1>', '-20' and '100' join to this
  // text.
  expect(Xml.textToDom(toolbox_wendal_move_to('<1>', -20)).textContent).toBe('<1>-20100');
});

test("the teach pendant finds the move's unit as the first field of its fourth row", async () => {
  await start('Torra', emptyRobot, { hardwareTarget: 'arm' });
  const block = Xml.domToBlock(Xml.textToDom(toolbox_wendal_move_to()), workspace);
  // The position is what matters here: another input before the unit, or another field in front of
  // it, would move it away from where the pendant looks.
  expect(block.inputList[3]?.fieldRow[0]?.name).toBe('UNITS');
  expect(block.toStringCustom()).toBe('move arm to x 120 y 0 z 100 mm');
});

test("Torra's variables have a check box only in a program for the arm", async () => {
  await start('Torra', emptyRobot);
  const variable = workspace.getVariableMap().createVariable('score', '') as never;
  // Makes a fresh block on each call, so the second answer cannot come from a block made under the
  // earlier state. A block without the property counts as having no box.
  const hasBox = () => {
    BlockEditor.VariablesTyped.addDataVariable?.([], variable);
    return workspace.newBlock('torra_variables_variable').checkboxInFlyout ?? false;
  };
  expect(hasBox()).toBe(false);
  await appState.setAppState({ hardwareTarget: 'arm' });
  expect(hasBox()).toBe(true);
});
