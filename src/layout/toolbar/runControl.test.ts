import { expect, test, vi } from 'vitest';
import { createRunControl, enabledButtons, type RunPhase, type RunServices } from './runControl';

const setUp = (given: Partial<RunServices> = {}) => {
  const runner = { setVMCode: vi.fn(async () => {}), startVM: vi.fn(), stepVM: vi.fn(), stopVM: vi.fn() };
  const services: RunServices = {
    runner,
    isConnected: () => true,
    connect: vi.fn(async () => true),
    getProgram: () => '<xml/>',
    hasUnsavedChanges: () => false,
    askToSave: vi.fn(async () => ({ save: false, showAgain: true })),
    save: vi.fn(async () => {}),
    explain: vi.fn(),
    explainLostRobot: vi.fn(),
    ...given,
  };
  const control = createRunControl(services);
  return { runner, services, control, phase: () => control.store.get().phase };
};

test.each<[RunPhase, boolean, boolean, string]>([
  ['idle', false, true, 'play'],
  ['idle', true, true, 'play step'],
  ['idle', true, false, 'play'],
  ['preparing', false, true, 'stop'],
  ['running', true, true, 'stop'],
  ['stepping', true, true, 'stop'],
  ['paused', true, true, 'play step stop'],
  ['finished', true, true, 'play step stop'],
])('%s, connected %s, can step %s: %s', (phase, isConnected, canStep, expected) => {
  const enabled = Object.entries(enabledButtons(phase, { isConnected, canStep }));
  expect(enabled.flatMap(([name, isEnabled]) => (isEnabled ? [name] : [])).join(' ')).toBe(expected);
});

test('Start without a robot asks for one inside the press, then runs the program', async () => {
  let isThere = false;
  const connect = vi.fn(async () => {
    isThere = true;
    return true;
  });
  const { control, runner, phase } = setUp({ isConnected: () => isThere, connect });
  const played = control.play();
  expect(connect).toHaveBeenCalled();
  expect(phase()).toBe('preparing');
  await played;
  expect(runner.setVMCode).toHaveBeenCalledWith('<xml/>');
  expect(runner.startVM).toHaveBeenCalledOnce();
  expect(phase()).toBe('running');
});

test('nothing runs when no robot was chosen', async () => {
  const { control, runner, phase } = setUp({ isConnected: () => false, connect: async () => false });
  await control.play();
  expect(runner.startVM).not.toHaveBeenCalled();
  expect(phase()).toBe('idle');
});

test('a robot that goes while a question is open is missed, and nothing counts as run', async () => {
  let isThere = true;
  const askToSave = async () => {
    isThere = false;
    return { save: false, showAgain: true };
  };
  const { control, runner, services, phase } = setUp({
    isConnected: () => isThere,
    hasUnsavedChanges: () => true,
    askToSave,
  });
  await control.play();
  expect(runner.startVM).not.toHaveBeenCalled();
  expect(services.explainLostRobot).toHaveBeenCalledOnce();
  expect(phase()).toBe('idle');
});

test('Stop while the program is still being prepared keeps it from starting', async () => {
  let connected = (_there: boolean) => {};
  const connect = () => new Promise<boolean>((resolve) => (connected = resolve));
  const { control, runner, phase } = setUp({ isConnected: () => false, connect });
  const played = control.play();
  control.stop();
  connected(true);
  await played;
  expect(runner.startVM).not.toHaveBeenCalled();
  expect(runner.stopVM).toHaveBeenCalledOnce();
  expect(phase()).toBe('idle');
});

test('Stop stops the robot even when the window fails to show it', async () => {
  const { control, runner } = setUp();
  await control.play();
  control.store.subscribe(() => {
    throw new Error('a button could not be drawn');
  });
  expect(() => control.stop()).toThrow();
  expect(runner.stopVM).toHaveBeenCalledOnce();
});

test('a program that cannot be loaded is explained, and Start can be pressed again', async () => {
  const { control, runner, services, phase } = setUp();
  const error = new Error('broken');
  runner.setVMCode.mockRejectedValueOnce(error);
  await control.play();
  expect(services.explain).toHaveBeenCalledWith(error);
  expect(phase()).toBe('idle');
  await control.play();
  expect(phase()).toBe('running');
});

test('steps follow one another without loading again, and Start lets the rest run', async () => {
  const { control, runner, phase } = setUp();
  await control.step();
  expect(phase()).toBe('stepping');
  await control.step();
  expect(runner.stepVM).toHaveBeenCalledOnce();
  control.onPaused();
  await control.step();
  control.onPaused();
  await control.play();
  expect(runner.setVMCode).toHaveBeenCalledOnce();
  expect(runner.stepVM).toHaveBeenCalledTimes(2);
  expect(phase()).toBe('running');
  control.onStopped();
  expect(phase()).toBe('idle');
});

test('after the last block Start first stops what the robot still does, then runs the program as it is now', async () => {
  const { control, runner, phase } = setUp();
  await control.play();
  control.onFinished();
  expect(phase()).toBe('finished');
  await control.play();
  expect(runner.stopVM.mock.invocationCallOrder[0]).toBeLessThan(
    runner.setVMCode.mock.invocationCallOrder[1] ?? 0,
  );
  expect(runner.startVM).toHaveBeenCalledTimes(2);
});

test('the question to save comes for unsaved work only, not between steps, and not after it was switched off', async () => {
  let isDirty = false;
  const askToSave = vi.fn(async () => ({ save: false, showAgain: true }));
  const { control } = setUp({ hasUnsavedChanges: () => isDirty, askToSave });
  await control.play();
  expect(askToSave).not.toHaveBeenCalled();
  control.stop();

  isDirty = true;
  await control.step();
  control.onPaused();
  await control.step();
  expect(askToSave).toHaveBeenCalledTimes(1);
  control.stop();

  askToSave.mockResolvedValueOnce({ save: false, showAgain: false });
  await control.play();
  control.stop();
  await control.play();
  expect(askToSave).toHaveBeenCalledTimes(2);
});
