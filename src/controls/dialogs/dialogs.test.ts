/*
 * Tests the dialogs through their hosts, without drawing them: a test opens one through MODAL or
 * EDITOR, reads its content from the store and presses buttons by label. The rule behind many
 * cases is that a caller hears one answer, whether its dialog is answered, closed or replaced.
 * Both hosts outlive a single test, so they are emptied before each. The firmware cases use plain
 * objects as robot or arm and follow the attempts from dialog to dialog.
 */
import { FirmwarePackageError } from '@pelmora/device-vocabulary';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { DispatcherEvent } from '../../dispatcher';
import { Actions } from '../../flux';
import {
  armUpdaterPort,
  BLOCKEDITOR_MODAL_CONTROL as EDITOR,
  MODALCONTROL as MODAL,
  type UpdatableRobot,
} from '.';
import type { ReconnectRequest, UpdateProgress } from './bodies';
import type { ArmUpdater } from './firmware';

const shown = () => MODAL.store.get().dialog;
/**
 * Throws when the shown dialog lacks the button, so vi.waitFor can repeat a call until the dialog
 * with that button is up.
 */
const press = (label: string) => {
  const dialog = shown();
  const button = dialog?.buttons?.find((each) => each.label === label);
  if (!dialog || !button) throw new Error(`no button "${label}" in ${JSON.stringify(dialog)}`);
  MODAL.press(dialog, button);
};

beforeEach(() => {
  MODAL.close();
  EDITOR.close();
});

type Callback = (...answer: unknown[]) => void;
/**
 * Each row holds a name, a call that opens the dialog, and the arguments the callback must get
 * when nobody answers. An empty array means a call without arguments, not the absence of a call.
 * Handlers that must stay silent are expect.unreachable, which throws.
 */
const questions: [string, (callback: Callback) => void, unknown[]][] = [
  ['alertAndWait', (done) => MODAL.alertAndWait('hi', done), []],
  ['showCustomPrompt', (done) => MODAL.showCustomPrompt('?', 'a', 'b', done), [false]],
  [
    'showDoubleActionPrompt',
    (done) => MODAL.showDoubleActionPrompt('?', 'a', 'b', expect.unreachable, expect.unreachable, done),
    [],
  ],
  ['showDeletePrompt', (done) => MODAL.showDeletePrompt('?', done), [false]],
  ['showNoWriteAccessPrompt', (done) => MODAL.showNoWriteAccessPrompt('!', done), []],
  ['showBlockEditorConfirm', (done) => MODAL.showBlockEditorConfirm('?', done), [false, true]],
  ['showBlockEditorPrompt', (done) => MODAL.showBlockEditorPrompt('', '', '', done), [null]],
  ['showValuePrompt', (done) => MODAL.showValuePrompt('', '', '', done), [null]],
  ['showBlockEditorListPrompt', (done) => MODAL.showBlockEditorListPrompt('', '', '', 3, done), [null]],
  ['showRenamePrompt', (done) => MODAL.showRenamePrompt('', done), [null]],
  ['showCloudCompileNoInternetError', (done) => MODAL.showCloudCompileNoInternetError(done), [false]],
  ['showPythonError', (done) => MODAL.showPythonError(done), [false]],
  ['showBLPrompt', (done) => MODAL.showBLPrompt('', '', expect.unreachable, expect.unreachable, done), []],
  ['showAndroidLocationOnPrompt', (done) => MODAL.showAndroidLocationOnPrompt(0, () => {}, done), []],
  ['showBrainLockCodePrompt', (done) => MODAL.showBrainLockCodePrompt(() => null, done), [null]],
  ['showShareDownloadStartedPrompt', (done) => MODAL.showShareDownloadStartedPrompt(done), [false]],
  ['showGenConversion', (done) => MODAL.showGenConversion('', 'https://x.test', done), ['cancel']],
  ['showGyroConversionOptions', (done) => MODAL.showGyroConversionOptions(done), [false]],
  ['showOldTallyrunGameProjectPrompt', (done) => MODAL.showOldTallyrunGameProjectPrompt(done), [false]],
  ['ShowMyBlocks', (done) => MODAL.ShowMyBlocks(null, done, false), [null]],
];

describe.each(questions)('the caller of %s', (_name, ask, declined) => {
  test.each([
    ['left', () => MODAL.close(shown()?.id)],
    ['replaced', () => MODAL.alert('something else')],
  ])('hears once that its dialog was %s', (_way, end) => {
    const done = vi.fn<Callback>();
    ask(done);
    end();
    // After the first way nothing is shown and this does nothing; after the second it closes the
    // alert. A second answer to the caller would show up in the compared list of calls.
    MODAL.close();
    expect(done.mock.calls).toEqual([declined]);
  });
});

test('a dialog that a button opens stays, and the button answers only once', () => {
  const answer = vi.fn(() => MODAL.alert('next'));
  MODAL.showPrompt('first?', answer);
  const first = shown();
  press('Yes');
  expect(shown()?.message).toBe('next');
  // Goes around the helper, which knows only the dialog on the screen. The old id no longer
  // matches, so finish returns before the action.
  if (first) MODAL.press(first, first.buttons?.[1] ?? { label: '', color: first.buttons![0]!.color });
  expect(answer).toHaveBeenCalledTimes(1);
});

test('whoever closes a dialog of its own leaves a later one alone', () => {
  const mine = MODAL.showGenericProgress('Calibrating', new DispatcherEvent<number>());
  MODAL.alert('The robot is gone');
  MODAL.close(mine);
  expect(shown()?.message).toBe('The robot is gone');
});

test('the newest dialog wins, also over what the caller of the replaced one has to say', () => {
  MODAL.showCustomPrompt('Save?', 'Yes', 'No', (yes) => {
    if (!yes) MODAL.alert('Not saved');
  });
  // The alert closes "Save?", whose callback gets false and opens "Not saved". renderPrompt looks
  // again, closes that one in its second round, and then shows its own message.
  MODAL.alert('The robot is gone');
  expect(shown()?.message).toBe('The robot is gone');
});

test('a program that cannot be made is told in an alert', () => {
  Actions.showAlertMessage('There is nothing under "when started".');
  expect(shown()?.message).toMatch('nothing under');
});

test('the two hosts do not disturb each other', () => {
  const name = vi.fn();
  EDITOR.showBlockEditorPrompt('Make a variable', 'Name', '', name);
  // In a shared host this alert would replace the prompt, and its callback would get null.
  MODAL.alert('The battery is low');
  MODAL.close();
  expect(name).not.toHaveBeenCalled();
});

test('a phone step that fails keeps its dialog for another try', async () => {
  const step = vi.fn().mockRejectedValueOnce(new Error('refused')).mockResolvedValue(undefined);
  const done = vi.fn();
  MODAL.showAndroidEnableServicePrompt('Bluetooth is off', '', step, done);
  press('Open settings');
  await vi.waitFor(() => expect(step).toHaveBeenCalledTimes(1));
  expect(done).not.toHaveBeenCalled();
  // Finds the button only if the dialog survived the rejected step. This time the step resolves,
  // so done may run.
  press('Open settings');
  await vi.waitFor(() => expect(done).toHaveBeenCalledTimes(1));
  expect(shown()).toBeNull();
});

test.each([
  [65, /Dibbit/],
  [49, /Pello/],
  [7, /Coder/],
])('a failed update of product %i names it', (product, name) => {
  MODAL.showUpdateFailed(product);
  expect(shown()?.message).toMatch(name);
});

describe('a firmware update', () => {
  // Each attempt takes the next result off the list. The async function turns a throw into a
  // rejection, and an exhausted list yields undefined, which counts as success.
  const robot = (...results: (() => unknown)[]): UpdatableRobot => ({
    updateFirmware: async () => results.shift()?.(),
  });
  const fail = () => {
    throw new Error('connection lost');
  };

  test('that fails says what to do, and can be tried again', async () => {
    const noFile = () => {
      throw new FirmwarePackageError();
    };
    const update = MODAL.startFWUpdateBrain(
      robot(
        noFile,
        fail,
        () => 2,
        () => 0,
      ),
    );
    // Three attempts fail: FirmwarePackageError has advice of its own, while the plain error and
    // the result code 2 both fall back to the Bluetooth advice. The fourth attempt gives 0, so the
    // update answers true.
    for (const advice of [/internet/, /robot close/, /robot close/]) {
      await vi.waitFor(() => expect(shown()?.message).toMatch(advice));
      press('Try again');
    }
    expect(await update).toBe(true);
    press('OK');
    expect(shown()).toBeNull();
  });

  test('ends when the person gives up', async () => {
    const update = MODAL.startFWUpdateBrain(robot(fail));
    await vi.waitFor(() => press('Close'));
    expect(await update).toBe(false);
  });

  test('does not wait for an answer from a dialog that is gone', async () => {
    const goesOn = vi.fn();
    void MODAL.startFWUpdateBrain({
      updateFirmware: async (_report, ask) => {
        // Takes the place of the progress dialog, so ask finds another id and resolves with false
        // at once. Otherwise the operation would wait for an answer that no button can give.
        MODAL.alert('something else');
        goesOn(await ask({ isFirstConnect: false, isDfu: false }));
      },
    });
    await vi.waitFor(() => expect(goesOn).toHaveBeenCalledWith(false));
  });

  test('keeps a question that is asked before the dialog is drawn, and Cancel answers it once', async () => {
    const answers: boolean[] = [];
    const [progress, reconnect] = [
      new DispatcherEvent<UpdateProgress>(),
      new DispatcherEvent<ReconnectRequest>(),
    ];
    MODAL.showWebControllerUpdateProgress(progress, reconnect, (goOn) => answers.push(goOn));
    reconnect.fire({ isFirstConnect: false, isDfu: true });
    // Both reports have state 3, and the lower one must not move the progress back: 0.4 stays.
    for (const percent of [0.4, 0.3]) progress.fire({ state: 3, percent, msg: 'Updating Firmware' });
    const body = shown()?.body;
    if (body?.view !== 'updateProgress') return expect.unreachable();
    expect(body.store.get()).toMatchObject({ percent: 0.4, request: { isDfu: true } });
    body.onReconnect(false);
    body.onReconnect(false);
    MODAL.close();
    // Two refusals and a close add up to one answer. For toEqual an undefined request and a
    // missing one are the same.
    expect([answers, body.store.get()]).toEqual([
      [false],
      { state: body.doneState, percent: -1, msg: '', request: undefined },
    ]);
  });

  test('of the arm to an older version does not come again by itself after a failure', async () => {
    const arm: ArmUpdater = { downgradeMode: true, loadFirmware: async () => {}, update: fail };
    armUpdaterPort.connect(arm);
    // The catch turns the rejection into its text, so a success would show up as undefined.
    // Attached at once, it leaves no rejection unhandled while the test waits.
    const update = MODAL.startFWUpdateWendal().catch((error: Error) => error.message);
    await vi.waitFor(() => press('Close'));
    expect(await update).toBe('the arm has not been updated');
    expect(arm.downgradeMode).toBe(false);
  });
});

test('a dialog that the answer to a conversion notice opens stays on the screen', () => {
  const answers: string[] = [];
  MODAL.showGenConversion('', 'https://x.test', (answer) => {
    answers.push(answer);
    MODAL.showVersionConversion('the next question', () => {});
  });
  press('Continue');
  // The notice is closed before its callback runs, so the follow-up is not swept away, and no
  // "cancel" joins the answers.
  expect([answers, shown()?.message]).toEqual([['continue'], 'the next question']);
});
