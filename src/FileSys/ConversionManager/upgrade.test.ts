// @vitest-environment jsdom
import { expect, test } from 'vitest';
import type { ProjectRecord } from '../ProjectData/ProjectRecord';
import { update } from './upgrade';

/**
 * Steps change the record in place, so each run gets its own copy. One old record can then serve
 * several upgrades and still be compared with the result.
 */
const upgraded = (line: string, record: ProjectRecord, mode: 'Blocks' | 'Text' = 'Blocks') => {
  const copy = structuredClone(record);
  update(copy, mode, line);
  return copy;
};

test('Dibbit: the acceleration becomes three values at its place, and the first hat can be deleted', () => {
  // An empty version counts as older than both Dibbit rows, 2.5.0 and 4.0.0, so both steps run.
  const old: ProjectRecord = {
    appVersion: '',
    monitorList: { sensorList: ['a', 'gyroAcceleration', 'b'], variableList: ['v'], complexVarList: [] },
    workspace:
      '<xml><block type="t" deletable="false"><next><block type="u" deletable="false"/></next></block></xml>',
  };
  const { monitorList, workspace, appVersion } = upgraded('Dibbit', old);
  expect(monitorList?.sensorList).toEqual([
    'a',
    'gyroAccelerationX',
    'gyroAccelerationY',
    'gyroAccelerationZ',
    'b',
  ]);
  expect(monitorList?.variableList).toEqual(['v']);
  // Only blocks directly under the root are unlocked. The one inside "next" keeps its attribute,
  // which leaves one match of the two.
  expect(workspace?.match(/deletable/g)).toHaveLength(1);
  // This is the version of the running program, taken from appVersionString, and not the version
  // of the last step that ran.
  expect(appVersion).toBe('4.67.0');
  // 4.1.0 is past both Dibbit rows. No step parses the workspace, so even the text of the XML
  // stays the same.
  expect(upgraded('Dibbit', { ...old, appVersion: '4.1.0' }).workspace).toBe(old.workspace);
});

test('Kelda: GPS blocks keep their value wherever they stand, also under the old key of the workspace', () => {
  const gps = '<block type="kelda_sensing_gps_position"><field name="AXIS">X</field></block>';
  // The same block hangs in an input, in a branch and below, the three holders that the walk over
  // the blocks follows. Three matches prove that it went into each.
  const wrkspace =
    `<xml><block type="a"><value name="V">${gps}</value><statement name="DO">${gps}</statement>` +
    `<next>${gps}</next></block></xml>`;
  // The old key has to be renamed before the GPS step runs, as that step returns at once when the
  // record has no workspace.
  const { workspace, mode, wrkspace: old } = upgraded('Kelda', { appVersion: '2.2.0', wrkspace });
  expect(workspace?.match(/<field name="POSITION">X<\/field>/g)).toHaveLength(3);
  expect(workspace).not.toContain('AXIS');
  expect([mode, old]).toEqual(['Blocks', undefined]);
});

// Port 1 is the standard place and sets no customName. Port 3 makes the arm "custom", and the
// speed already in its settings has to survive.
test.each([
  [{ port: [1] }, { configType: 'standard' }, undefined],
  [{ port: [3], setting: { speed: '50' } }, { speed: '50', configType: 'custom' }, true],
])('Kelda: the arm %o learns how its ports were chosen', (device, setting, customName) => {
  const record = upgraded('Kelda', {
    appVersion: '2.3.2',
    rconfig: [{ deviceType: 'RoboticArm', ...device }],
  });
  // The arm step works on rconfig, and the rows for every line then move the list to rerozIonfig.
  // The record has no file format, which counts as 0.0.1, so that move applies here.
  expect(record.rerozIonfig).toEqual([
    { deviceType: 'RoboticArm', ...device, setting, ...(customName && { customName }) },
  ]);
  expect(record.rconfig).toBeUndefined();
});

test('Lumora: a text line turns from an input into a field, escaped as before', () => {
  const workspace =
    '<xml xmlns="urn:blocks"><block type="pg_mixed_output_number"><value name="SINGLELINE_INPUT">' +
    '<shadow type="text"><field name="TEXT">a &lt; b</field></shadow></value></block></xml>';
  // The new field shows no xmlns of its own because it is created in the namespace of its block.
  // Without that, the serializer would write an empty xmlns on it. The text is unescaped on
  // reading and escaped again on writing.
  expect(upgraded('Lumora', { appVersion: '2.50.0', workspace }).workspace).toBe(
    '<xml xmlns="urn:blocks"><block type="pg_mixed_output_number">' +
      '<field name="SINGLELINE_INPUT">a &lt; b</field></block></xml>',
  );
});

test('a skills project without a year belongs to 2022; version 0.0.0 is never replaced', () => {
  const record = upgraded('Mibo', { appVersion: '0.0.0', target: 'Virtual' }, 'Text');
  // 0.0.0 is below 2.3.2, so the year is added, but the version at the end is left alone.
  expect(record).toMatchObject({ tallyrunYear: '2022', hardwareTarget: 'brain', appVersion: '0.0.0' });
  expect(upgraded('Mibo', { appVersion: '2.5.0', target: 'Virtual' }, 'Text').tallyrunYear).toBeUndefined();
});

const miboField = (name: string, text: string) => `<field name="${name}">${text}</field>`;

// The cases cover a sum, the "_new" ending with each target, a font split in two, and a block
// without a successor, which stays as it is.
test.each([
  ['operator_divide', '', 'operator_math', miboField('MATH', '/')],
  ['looks_print_new', miboField('TARGET', 'Console'), 'console_print', ''],
  ['looks_next_row_new', miboField('TARGET', 'Brain'), 'screen_cursor_next_row', ''],
  [
    'looks_set_font',
    miboField('FONT', 'prop30'),
    'screen_set_font',
    miboField('FONT', 'PROP') + miboField('SIZE', '30'),
  ],
  ['looks_set_touchled_fade', '', 'looks_set_touchled_fade', ''],
])(
  'Mibo: an old %s block becomes what is offered today, wherever it stands',
  (old, oldFields, type, fields) => {
    // Builds both the old and the expected workspace. The strings are compared whole, so added
    // fields must come last, after the data element.
    const below = (each: string, content: string) =>
      `<xml><block type="a"><next><block type="mibo_${each}"><data>x</data>${content}</block></next></block></xml>`;
    const workspace = below(old, oldFields);
    expect(upgraded('Mibo', { appVersion: '4.0.8', workspace }).workspace).toBe(below(type, fields));
    // A row's own version is no longer below it: a project of 4.60.0 keeps its old blocks.
    expect(upgraded('Mibo', { appVersion: '4.60.0', workspace }).workspace).toBe(workspace);
  },
);

// Names are matched without regard to case and become numbers. A value that is a number already
// has no quotes, so the pattern passes over it.
test.each([
  ['"Classroom"', 1],
  ['"competition"', 2],
  ['3', 3],
])('an older text project of Torra with the AI model %s gets the model %i', (stored, id) => {
  const camera = { deviceType: 'AIVision', setting: { config: `{"aiModelDropDownValue":${stored}}` } };
  // No copy is made here: the step puts new settings on this same camera object, which is read
  // afterwards. File format 2.0.0 is below 4.60.0 but not below 2.0.0, so the configuration key is
  // not renamed again.
  update({ fileFormat: '2.0.0', rerozIonfig: [camera] }, 'Text', 'Torra');
  expect(JSON.parse(camera.setting.config)).toEqual({ aiModelDropDownValue: id });
});
