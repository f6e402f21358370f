// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest';
import { BlockEditor } from '../BlockEditor/BlockEditorAccess';
import * as registry from '../BlockEditor/Core/registry';
import { InvalidDeviceError } from '../codeGenErrors';
import { MODALCONTROL } from '../controls/dialogs';
import { Actions } from '../flux';
import { getLogger, LoggerLevels } from '../logger';
import { runDibbitCode } from './dibbit';
import { runGenerator } from './runEntry';

const showDuplicates = vi.fn();
const showAlert = vi.fn();

beforeEach(() => {
  getLogger('codeGen').setLevel(LoggerLevels.SILENT);
  vi.spyOn(MODALCONTROL, 'showDuplicateVariablesError').mockImplementation(showDuplicates);
  vi.spyOn(Actions, 'showAlertMessage').mockImplementation(showAlert);
});

// Without a language genDibbitCode answers an empty text, and for Python undefined; neither may be
// taken for an error.
test('Dibbit programs have no text, and nobody is bothered with that', () => {
  expect([runDibbitCode(), runDibbitCode(false, 'python')]).toEqual(['', undefined]);
  expect(showAlert).not.toHaveBeenCalled();
});

// The two names differ in case only, which is enough for a clash. It is reported once, under the
// first spelling and with both kinds; the variable made without a type comes out as “Variable”.
test('a name that two kinds of variable share is shown in its dialog', () => {
  const workspace = new BlockEditor.Workspace();
  workspace.getVariableMap().createVariable('Steps', 'list');
  workspace.getVariableMap().createVariable('steps');
  vi.spyOn(registry, 'getMainWorkspace').mockReturnValue(workspace as never);
  // Undefined instead of the empty text seen in the test above: the check for duplicates ends
  // genDibbitCode before it looks at the language.
  expect(runDibbitCode()).toBeUndefined();
  expect(showDuplicates).toHaveBeenCalledWith([{ name: 'Steps', sources: ['List', 'Variable'] }]);
  expect(showAlert).not.toHaveBeenCalled();
});

// The first message reaches the user as it is, the second is replaced by advice, of which only the
// hint is pinned here.
test.each([
  ['no drivetrain configured', 'no drivetrain configured'],
  ['drivetrain configured without gyro', expect.stringContaining('Choose one under “Devices”.')],
])('any other reason is shown in words: %s', (message, words) => {
  const generate = () => {
    throw new InvalidDeviceError(message);
  };
  expect(runGenerator(generate)).toBeUndefined();
  expect(showAlert).toHaveBeenCalledWith(words, 'error');
});
