// @vitest-environment jsdom
/** A name somewhere in a project file is damaged: the file is refused, or everything else is still there after the next save. */
import type { ConfigurableLine } from '@pelmora/robot-config';
import { expect, test, vi } from 'vitest';
import type { LineId } from '../src/lines/types';
import { switchLine } from './switchLine';

/** Opens a file, and answers what the next save writes and whether people were told of a loss. */
async function startLine(line: LineId, devices?: ConfigurableLine) {
  // Static imports are evaluated before any statement of the test, so the program's modules are
  // loaded with `import()` here, after the line has been switched.
  switchLine(line);
  const { loadBlockSets, createBlockSet } = await import('../src/BlockEditor/blockSet');
  const { BlockEditor } = await import('../src/BlockEditor/BlockEditorAccess');
  const { blockEditorPort } = await import('../src/controls/blockEditor');
  const { MODALCONTROL } = await import('../src/controls/dialogs');
  const { textEditorPort } = await import('../src/controls/textEditor');
  const { FakeBlockEditor } = await import('../src/FileSys/testHost');
  const { readProject } = await import('../src/FileSys/ProjectData/readProject');
  const { openProgram } = await import('./judges/openProgram');
  // Only the rows that name a configurable line get a robot, and it is there before the block sets
  // are loaded.
  if (devices) await (await import('./robots/configured')).emptyRobot(devices);
  await loadBlockSets();
  createBlockSet();
  const { Xml } = BlockEditor;
  const editor = new FakeBlockEditor();
  // Parsing and trying the program throws on text that it cannot take. That is one way for a
  // damaged workspace to end as a refusal.
  editor.checkProgram = (text) => Xml.tryProgram(Xml.textToProgram(text));
  // The text goes through a real program and back, so `editor.program` holds what survived the
  // loading and not the text that came in. A copy of the input would hide every loss.
  editor.loadProgram = async (text) => {
    editor.program = Xml.programToText(openProgram(text));
  };
  blockEditorPort.connect(editor);
  let source = '';
  // The program text lives in `source`: opening writes it there, and saving reads it back through
  // `getValue`.
  textEditorPort.connect({
    open: async () => (text: string) => {
      source = text;
    },
    getValue: () => source,
    getGeneratedCode: () => '',
  } as never);
  // An alert is how people are told of a loss. The spy only counts the calls, and the mock keeps
  // the dialog from opening.
  const tell = vi.spyOn(MODALCONTROL, 'alert').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});

  // One editor and one spy serve all files of a line, so the count is cleared before each file and
  // the files have to be opened one after another. An error from reading or loading rejects the
  // promise, and the caller sorts it.
  return async (file: string): Promise<{ saved: string; isTold: boolean }> => {
    tell.mockClear();
    const { project } = await readProject(file, () => {});
    await project.loadData();
    // The text is taken before the project is released.
    const saved = project.toText();
    project.release();
    return { saved, isTold: tell.mock.calls.length > 0 };
  };
}

/**
 * Dots belong to a word, so `4.60.0` stays in one piece. A set knows neither order nor number: a
 * word that moved, or that is left once out of two, does not count as lost. Text without a word
 * gives an empty set, because `match` then answers null.
 */
const wordsOf = (text: string): Set<string> => new Set(text.match(/[\w.]+/g));

const versions = { fileFormat: '4.60.0', appVersion: '4.67.0', minVersion: '4.60.0' };
/**
 * Each number used is different and is in the id too, so a lost 45 shows as both `45` and
 * `typed45` missing.
 */
const typed = (number: number) =>
  `<shadow type="math_number" id="typed${number}"><field name="NUM">${number}</field></shadow>`;
const monitorList = { sensorList: ['heading'], variableList: ['speed'], complexVarList: ['points'] };

/**
 * A loop with a turn inside it and an assignment after it: damage to one block can cost what is
 * nested in it or follows it. `speedId` stands at the variable and at the field that uses it, and
 * damaging both alike keeps them matched.
 */
const dibbit = {
  ...versions,
  mode: 'Blocks',
  platform: 'Dibbit',
  monitorList,
  workspace: `<xml><variables><variable id="speedId">speed</variable></variables>
    <block type="dibbit_events_when_started" id="hat" x="1" y="1"><next>
    <block type="dibbit_control_repeat" id="loop"><value name="TIMES">${typed(7)}</value>
    <statement name="SUBSTACK"><block type="dibbit_drivetrain_turn_for" id="turn">
    <field name="TURNDIRECTION">left</field><value name="AMOUNT">${typed(45)}</value></block></statement>
    <next><block type="data_setvariableto" id="set"><field name="VARIABLE" id="speedId">speed</field>
    <value name="VALUE">${typed(12)}</value></block></next></block></next></block></xml>`,
};

/**
 * The block's MOTOR field refers to the device by its name, `Lift`. Both places are renamed
 * together, which is why that damage is expected to end as whole.
 */
const kelda = {
  ...versions,
  mode: 'Blocks',
  platform: 'Kelda',
  slot: 3,
  keldaSounds: [{ name: 'siren', url: 'static/alarm.wav' }],
  keldaSoundsEnabled: true,
  rerozIonfig: [
    {
      port: [8],
      name: 'Lift',
      customName: true,
      deviceType: 'Motor',
      deviceClass: 'motor',
      setting: { gear: 'ratio36_1' },
      triportSourcePort: 22,
    },
  ],
  workspace: `<xml><block type="kelda_events_when_started" id="hat" x="1" y="1"><next>
    <block type="kelda_motion_set_motor_stopping" id="stopping"><field name="MOTOR">Lift</field><field name="MODE">hold</field>
    </block></next></block></xml>`,
};

/**
 * In a text project the program is `textContent` itself, with no workspace beside it.
 */
const pello = {
  ...versions,
  mode: 'Text',
  platform: 'Pello',
  textLanguage: 'python',
  textContent: 'drivetrain.drive(FORWARD)',
};

const lumora = {
  ...versions,
  mode: 'Text',
  platform: 'Lumora',
  target: 'Virtual',
  textLanguage: 'python',
  textContent: 'wait(5, SECONDS)',
  robotModel: 'Stickle',
  playground: 'BrickwindPlus',
  canvasImage: 'data:image',
  mazeData: { mazeData: '0123459' },
};

/**
 * Refused means that opening failed with a project or platform error, told that an alert came up,
 * and whole that no other word went missing without one.
 */
type Ending = 'refused' | 'told' | 'whole';

// The keys of the last column are the names to damage, and their values the endings expected.
test.each<[LineId, ConfigurableLine | undefined, object, Record<string, Ending>]>([
  [
    'dibbit',
    undefined,
    dibbit,
    {
      dibbit_control_repeat: 'refused',
      math_number: 'refused',
      TIMES: 'refused',
      AMOUNT: 'told',
      SUBSTACK: 'refused',
      TURNDIRECTION: 'told',
      left: 'whole',
      VARIABLE: 'told',
      speedId: 'whole',
      workspace: 'refused',
      platform: 'refused',
      mode: 'whole',
      fileFormat: 'whole',
      minVersion: 'whole',
      monitorList: 'whole',
      sensorList: 'whole',
    },
  ],
  [
    'kelda',
    'Kelda',
    kelda,
    {
      MOTOR: 'told',
      Lift: 'whole',
      rerozIonfig: 'whole',
      port: 'whole',
      deviceType: 'whole',
      Motor: 'whole',
      deviceClass: 'whole',
      setting: 'whole',
      gear: 'whole',
      triportSourcePort: 'whole',
      keldaSounds: 'whole',
      siren: 'whole',
      url: 'refused',
    },
  ],
  ['pello', 'Pello', pello, { textContent: 'refused', textLanguage: 'whole', python: 'whole' }],
  [
    'lumora',
    undefined,
    lumora,
    {
      playground: 'whole',
      BrickwindPlus: 'whole',
      robotModel: 'whole',
      canvasImage: 'whole',
      mazeData: 'whole',
    },
  ],
])('%s', async (line, devices, file, damages) => {
  const open = await startLine(line, devices);
  const text = JSON.stringify(file);
  // The measure is what a save of the undamaged file writes, not the file itself, so whatever
  // saving changes anyway does not count as a loss.
  const whole = wordsOf((await open(text)).saved);
  const endings: Record<string, unknown> = {};
  for (const name of Object.keys(damages)) {
    // The word boundaries keep longer names out of it: `port` becomes `portZ`, while
    // `triportSourcePort` stays as it is. Case counts too, so `Motor` leaves `MOTOR` alone.
    const damaged = text.replaceAll(new RegExp(`\\b${name}\\b`, 'g'), `${name}Z`);
    // A name that is no longer in the file would change nothing, and its ending would pass as
    // whole without a test.
    expect(damaged).not.toBe(text);
    endings[name] = await open(damaged).then(
      ({ saved, isTold }) => {
        const kept = wordsOf(saved);
        // The damaged name itself is bound to be missing, so it is left out.
        const lost = [...whole].filter((word) => word !== name && !kept.has(word));
        // An alert counts before any lost words. Without one the lost words themselves become the
        // ending, so that a failure lists them; an unexpected error is kept in the same way.
        return isTold ? 'told' : lost.length > 0 ? lost : 'whole';
      },
      (error: Error) => (/Project|Platform/.test(error.name) ? 'refused' : error),
    );
  }
  // Compared in one go, all wrong endings of a line show up together.
  expect(endings).toEqual(damages);
});
