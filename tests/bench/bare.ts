/**
 * The block library alone, as its own guide sets it up, with plain blocks of the same shapes: what our editor is measured
 * against. The page shows what a beginner finds in ours: as many categories, the first one open with as many blocks, and the
 * block that starts a program.
 */
import * as Blockly from 'blockly';
import { benchProgram, timed } from './program';

const drive = 210;
/**
 * Each value is both the label and the stored value: options('DIRECTION', 'fwd', 'rev') gives the
 * rows ['fwd', 'fwd'] and ['rev', 'rev']. What benchProgram writes into a field has to be among
 * them.
 */
const options = (name: string, ...values: string[]) => ({
  type: 'field_dropdown',
  name,
  options: values.map((value) => [value, value]),
});
const number = (name: string) => ({ type: 'input_value', name, check: 'Number' });
const spin = options('TURNDIRECTION', 'left', 'right');
const direction = options('DIRECTION', 'fwd', 'rev');

/** [type, words, arguments, number in the palette's socket] */
const statements: [type: string, message0: string, args0: object[], value?: number][] = [
  [
    'drivetrain_drive_for',
    'drive %1 for %2 %3',
    [direction, number('AMOUNT'), options('UNITS', 'step', 'mm')],
    1,
  ],
  ['drivetrain_turn_for', 'turn %1 for %2 degrees', [spin, number('AMOUNT')], 90],
  ['drivetrain_drive_until', 'drive until %1', [options('OBSTACLE', 'object', 'crash', 'line')]],
  ['drivetrain_drive', 'drive %1', [direction]],
  ['drivetrain_turn', 'turn %1', [spin]],
  ['drivetrain_stop_driving', 'stop driving', []],
  ['drivetrain_turn_to_heading', 'turn to heading %1 degrees', [number('AMOUNT')], 90],
  ['drivetrain_set_drive_heading', 'set drive heading to %1 degrees', [number('AMOUNT')], 0],
  ['drivetrain_set_drive_velocity', 'set drive velocity to %1 %%', [number('AMOUNT')], 50],
  ['drivetrain_set_turn_velocity', 'set turn velocity to %1 %%', [number('AMOUNT')], 50],
  ['drivetrain_set_drive_timeout', 'set drive timeout to %1 seconds', [number('AMOUNT')], 5],
  ['act_act', 'act %1', [options('ACT', 'happy', 'sad', 'crazy')]],
];

/**
 * The line becomes the prefix of each type, so 'dibbit' and 'drivetrain_drive' register
 * dibbit_drivetrain_drive, as benchProgram spells it. A row's fourth entry is dropped here, since
 * only the palette uses it. The start block has no previousStatement, so nothing can be joined
 * above it.
 */
const defined = (line: string, rows: typeof statements) => [
  { type: `${line}_events_when_started`, message0: 'when started', nextStatement: null, colour: 40 },
  ...rows.map(([type, message0, args0]) => ({
    type: `${line}_${type}`,
    message0,
    args0,
    inputsInline: true,
    previousStatement: null,
    nextStatement: null,
    colour: drive,
  })),
];

const motor = options('MOTOR', 'Lift', 'Claw');
const wait = options('anddontwait_mutator', 'false', 'true');

/** Those of the competition controller's program. Its switch is one more drop-down here. */
const keldaStatements: typeof statements = [
  [
    'drivetrain_drive_for',
    'drive %1 for %2 %3 %4',
    [direction, number('AMOUNT'), options('UNITS', 'mm', 'in'), wait],
  ],
  [
    'motion_spin_for',
    'spin %1 %2 for %3 %4 %5',
    [motor, direction, number('AMOUNT'), options('UNITS', 'deg', 'rev'), wait],
  ],
  ['motion_stop_motor', 'stop %1', [motor]],
];

// Has to come before the injection and the append below, which both make blocks by these type
// names.
Blockly.defineBlocksWithJsonArray([...defined('dibbit', statements), ...defined('kelda', keldaStatements)]);

/**
 * The number becomes a shadow block in the AMOUNT socket. It is compared with undefined because
 * the drive heading's number is 0, which a plain truth test would drop. Rows without a number get
 * no inputs at all.
 */
const blocks = statements.map(([type, , , value]) => ({
  kind: 'block',
  type: `dibbit_${type}`,
  ...(value !== undefined && {
    inputs: { AMOUNT: { shadow: { type: 'math_number', fields: { NUM: value } } } },
  }),
}));

/**
 * The first eleven rows of the list fill the open category, and the remaining one, act_act, fills
 * each of the other six. A new row placed before it shifts that split.
 */
const workspace = Blockly.inject('editor', {
  renderer: 'zelos',
  media: './',
  toolbox: {
    kind: 'categoryToolbox',
    contents: ['Drive', 'Act', 'Sound', 'Looks', 'Sensing', 'Console', 'Logic'].map((name, index) => ({
      kind: 'category',
      name,
      contents: index === 0 ? blocks.slice(0, 11) : blocks.slice(11),
    })),
  },
  grid: { spacing: 20, length: 3, colour: '#ccc', snap: true },
  zoom: { controls: true, wheel: true, startScale: 0.8 },
  trashcan: false,
  move: { drag: true, wheel: true, scrollbars: true },
});
const toolbox = workspace.getToolbox();
// getToolbox can also answer null or another kind of toolbox, and then no category is opened.
// Position 0 is the Drive category.
if (toolbox instanceof Blockly.Toolbox) toolbox.selectItemByPosition(0);
Blockly.serialization.blocks.append({ type: 'dibbit_events_when_started', x: 440, y: 100 }, workspace);

window.bench = {
  openProject: (blockCount, line) =>
    timed(() => {
      // Loading adds to what is already there, so without this the start block or the program of
      // an earlier round would stay and be drawn too.
      workspace.clear();
      Blockly.Xml.domToWorkspace(Blockly.utils.xml.textToDom(benchProgram(blockCount, line)), workspace);
    }),
};
