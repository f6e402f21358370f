/** The block library alone, with plain blocks of the same shapes: what our editor is measured against. */
import * as Blockly from 'blockly';
import { benchProgram, timed } from './program';

const statement = { previousStatement: null, nextStatement: null, colour: 210 };
const options = (name: string, ...values: string[]) => ({
  type: 'field_dropdown',
  name,
  options: values.map((value) => [value, value]),
});

Blockly.defineBlocksWithJsonArray([
  { type: 'dibbit_events_when_started', message0: 'when started', nextStatement: null, colour: 40 },
  {
    ...statement,
    type: 'dibbit_drivetrain_drive_for',
    message0: 'drive %1 for %2 %3',
    args0: [
      options('DIRECTION', 'fwd', 'rev'),
      { type: 'input_value', name: 'AMOUNT', check: 'Number' },
      options('UNITS', 'step', 'mm'),
    ],
    inputsInline: true,
  },
  {
    ...statement,
    type: 'dibbit_drivetrain_turn_for',
    message0: 'turn %1 for %2 degrees',
    args0: [
      options('TURNDIRECTION', 'left', 'right'),
      { type: 'input_value', name: 'AMOUNT', check: 'Number' },
    ],
    inputsInline: true,
  },
  {
    ...statement,
    type: 'dibbit_act_act',
    message0: 'act %1',
    args0: [options('ACT', 'happy', 'sad', 'crazy')],
  },
]);

const workspace = Blockly.inject('editor', {
  renderer: 'zelos',
  media: './static/blockeditor/',
  toolbox: {
    kind: 'categoryToolbox',
    contents: ['Drive', 'Act'].map((name) => ({
      kind: 'category',
      name,
      contents: [
        { kind: 'block', type: 'dibbit_drivetrain_drive_for' },
        { kind: 'block', type: 'dibbit_act_act' },
      ],
    })),
  },
  grid: { spacing: 20, length: 3, colour: '#ccc', snap: true },
  zoom: { controls: true, wheel: true, startScale: 0.8 },
  move: { drag: true, wheel: true, scrollbars: true },
});

window.bench = {
  openProject: (blockCount) =>
    timed(() => {
      workspace.clear();
      Blockly.Xml.domToWorkspace(Blockly.utils.xml.textToDom(benchProgram(blockCount)), workspace);
    }),
};
