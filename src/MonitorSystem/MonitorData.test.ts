/*
 * Checks how the monitor joins what the user chose with what the robot reports. Choices are kept
 * as sensor keys and variable ids, while reports arrive by variable name, so the name lookup given
 * to the constructor ties the two together. Adding or removing an item also calls the project's
 * callbacks, which are mocks here. Each test gets a new monitor, but the table of names is shared
 * by all of them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { monitorProjectLink } from '../controls/monitor';
import { MonitorData } from './MonitorData';
import type { MonitorRow } from './rows';

const row = (label: string): MonitorRow => ({ label, value: '1', group: 'robot' });
/**
 * The monitor looks names up here through getVariableName, so changing an entry during a test acts
 * as a rename and deleting it as a deletion. Nothing restores the table afterwards.
 */
const names: Record<string, string> = { v1: 'score', v2: 'places', v3: 'found' };
let monitor: MonitorData;

const link = {
  uuid: 'project',
  onAddSensor: vi.fn(),
  onRemoveSensor: vi.fn(),
  onAddVariable: vi.fn(),
  onRemoveVariable: vi.fn(),
  onAddComplex: vi.fn(),
  onRemoveComplex: vi.fn(),
};

beforeEach(() => {
  monitor = new MonitorData({
    getSensorValues: () => ({ heading: row('Heading'), timer: row('Timer') }),
    getVariableName: (id) => names[id],
    isTruth: (id) => id === 'v3',
  });
  monitorProjectLink.monitorDataCallbacks = link;
});
afterEach(() => {
  // Clearing the mocks sets their call counts back to zero, which the exact count of three and the
  // "not called" check rely on.
  monitorProjectLink.monitorDataCallbacks = null;
  vi.clearAllMocks();
});

test('sensors stand in the order of the choice; one that is chosen again moves to the end', () => {
  for (const key of ['heading', 'timer', 'heading']) monitor.addAnItemToSensor(key);
  expect(monitor.getData().sensors.map(({ name }) => name)).toEqual(['timer', 'heading']);
  // The repeated "heading" is reported to the project as well, hence three calls for two sensors.
  expect(link.onAddSensor).toHaveBeenCalledTimes(3);
  monitor.removeAnItemFromSensor('timer');
  expect(monitor.sensorList).toEqual(['heading']);
  expect(link.onRemoveSensor).toHaveBeenCalledWith('timer');
});

test('a key that this robot lacks is kept with the project and not shown', () => {
  monitor.loadVariableMonitorSettings(['motor1Positiondeg', 'heading']);
  expect(monitor.getData().sensors.map(({ label }) => label)).toEqual(['Heading']);
  expect(monitor.sensorList).toHaveLength(2);
  // Loading takes over what the project already holds, so it must not report the keys back as new
  // choices.
  expect(link.onAddSensor).not.toHaveBeenCalled();
});

// The text "false" is truthy in JavaScript, so a plain conversion would fail the second row. Only
// v3 counts as a truth value; v1 gets the same value in the same report and must return it
// unchanged.
test.each([
  ['true', true],
  ['false', false],
  [0, false],
  [true, true],
])('a yes or no that is reported as %j is %s', (value, expected) => {
  monitor.loadVariableMonitorSettings([], ['v3', 'v1']);
  monitor.updateVariables(['found', 'score'].map((name) => ({ name, label: name, value })));
  expect(monitor.getData().variables.map((variable) => variable.value)).toEqual([expected, value]);
});

// Without a type the value's own form decides. A type that is given outweighs it: 5 called a list
// goes to complexVars, and 5 with the unknown type "bar" is dropped.
test.each([
  ['a number', { value: 3 }, 'variables'],
  ['a list', { value: [1, 2] }, 'complexVars'],
  ['a number that is called a list', { value: 5, type: 'list' }, 'complexVars'],
  ['a table', { value: [[1], [2]], type: 'array2d' }, 'complexVars'],
  ['something else', { value: 5, type: 'bar' }, null],
])('the report of %s', (_name, record, expected) => {
  monitor.updateVariables([{ name: 'a', label: 'a', ...record }]);
  const { variables, complexVars } = monitor;
  expect({ variables, complexVars }).toEqual({
    variables: expected === 'variables' ? [expect.objectContaining(record)] : [],
    complexVars: expected === 'complexVars' ? [expect.objectContaining(record)] : [],
  });
});

test('a variable is shown before the program has run, under its new name, and no longer once it is deleted', () => {
  monitor.addAnItemToVariables('v1');
  monitor.addAnItemToVariables('lost');
  expect(monitor.variableList).toEqual(['v1']);
  // An id without a name stays out of the list, yet the project is still told of it.
  expect(link.onAddVariable).toHaveBeenCalledWith('lost');
  expect(monitor.getVariables()).toEqual([{ id: 'v1', name: 'score', label: 'score', value: undefined }]);

  // The report carries only the new name; it reaches v1 because the name is looked up again and
  // not remembered from the choice.
  names.v1 = 'points';
  monitor.updateVariables([{ name: 'points', label: 'points', value: 7 }]);
  expect(monitor.getVariables()).toMatchObject([{ label: 'points', value: 7 }]);

  delete names.v1;
  expect(monitor.getVariables()).toEqual([]);
});

test('the project hears when a list leaves the monitor', () => {
  monitor.addAnItemToComplexVariables('v2');
  monitor.removeAnItemFromComplexVariables('v2');
  expect(monitor.complexVarList).toEqual([]);
  expect(link.onRemoveComplex).toHaveBeenCalledWith('v2');
});
