/*
 * Drives the run control with a fake runner and fake services, so that no robot, dialog or page is
 * needed. Tests that press buttons get a fresh control from setUp with its runner already loaded;
 * report then plays the robot's part, and the phase and the spies show what came of it. Promises
 * that a test resolves by hand hold a press at one point, while Stop, another project or another
 * runner comes in between.
 */
import { expect, test, vi } from 'vitest';
import { consoleLines, PRINTCONSOLECONTROLLER } from '../../controls/console';
import type { RunListener, Runner, RunReport } from '../../lines/types';
import { createRunControl, enabledButtons, type RunPhase, type RunServices } from './runControl';

/**
 * What is given replaces a function in the runner but not among the returned spies: a test that
 * passes its own start cannot count calls on runner.start. Since step is there and canStep is not,
 * the control takes the program as one that can be stepped.
 */
const fakeRunner = (given: Partial<Runner> = {}) => {
  let hear: RunListener = () => {};
  const spies = { prepare: vi.fn(async () => true), start: vi.fn(), step: vi.fn(), stop: vi.fn() };
  const whole: Runner = {
    ...spies,
    isReady: () => true,
    connect: async () => true,
    // Only one listener is kept, and unsubscribing puts a silent one in its place, so a report
    // after the control has let go of this runner reaches nobody.
    onReport(listener) {
      hear = listener;
      return () => {
        hear = () => {};
      };
    },
    ...given,
  };
  return { ...spies, load: async () => whole, report: (what: RunReport) => hear(what) };
};

const setUp = async (given: Partial<RunServices & Runner> = {}) => {
  const runner = fakeRunner(given);
  const services: RunServices = {
    whenProgramIsThere: async () => true,
    hasUnsavedChanges: () => false,
    askToSave: vi.fn(async () => ({ save: false, showAgain: true })),
    save: vi.fn(async () => {}),
    explain: vi.fn(),
    explainEnd: vi.fn(),
    ...given,
  };
  const control = createRunControl(services);
  // Awaited, so that the runner is in place before the first press. Otherwise play would first
  // wait for the load and could not reach connect at once.
  await control.choose(runner.load);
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
  // The names are joined in the order of the keys that enabledButtons returns, so the table has to
  // list them as play, step, stop.
  const enabled = Object.entries(enabledButtons(phase, { isConnected, canStep }));
  expect(enabled.flatMap(([name, isEnabled]) => (isEnabled ? [name] : [])).join(' ')).toBe(expected);
});

test('Start without a robot asks for one inside the press, then runs the program', async () => {
  let isThere = false;
  const connect = vi.fn(async () => {
    isThere = true;
    return true;
  });
  const { control, runner, phase } = await setUp({ isReady: () => isThere, connect });
  const played = control.play();
  // Checked before played is awaited: any await that slipped in ahead of connect would make this
  // fail.
  expect(connect).toHaveBeenCalled();
  expect(phase()).toBe('preparing');
  await played;
  expect(runner.prepare).toHaveBeenCalledOnce();
  expect(runner.start).toHaveBeenCalledOnce();
  expect(phase()).toBe('running');
});

test('a program begins in black and in a line of its own, whatever the last one has left', async () => {
  const start = () => PRINTCONSOLECONTROLLER.addText('hello');
  const { control } = await setUp({ start });
  // The colour stays red and the text has no line end. Only beginOutput, which runs just before
  // start, keeps the next text from taking over either.
  PRINTCONSOLECONTROLLER.setConsoleTextColor('red');
  PRINTCONSOLECONTROLLER.addText('ouch');
  await control.play();
  expect(consoleLines().at(-1)?.text).toEqual([{ text: 'hello', color: 'black' }]);
});

test('nothing runs when no robot was chosen', async () => {
  const { control, runner, phase } = await setUp({ isReady: () => false, connect: async () => false });
  await control.play();
  expect(runner.start).not.toHaveBeenCalled();
  expect(phase()).toBe('idle');
});

test('a robot that goes while a question is open is missed, and nothing counts as run', async () => {
  let isThere = true;
  // The robot is ready at the first check and gone at the one that follows prepare, so begin
  // returns before start and its finally block leads from preparing back to idle.
  const askToSave = async () => {
    isThere = false;
    return { save: false, showAgain: true };
  };
  const { control, runner, services, phase } = await setUp({
    isReady: () => isThere,
    hasUnsavedChanges: () => true,
    askToSave,
  });
  await control.play();
  expect(runner.start).not.toHaveBeenCalled();
  expect(services.explainEnd).toHaveBeenCalledExactlyOnceWith('run.robotLost');
  expect(phase()).toBe('idle');
});

test('Stop while the program is still being prepared keeps it from starting', async () => {
  let connected = (_there: boolean) => {};
  // The executor runs inside play, so connected is already the real resolve when it is called
  // below.
  const connect = () => new Promise<boolean>((resolve) => (connected = resolve));
  const { control, runner, phase } = await setUp({ isReady: () => false, connect });
  const played = control.play();
  control.stop();
  connected(true);
  await played;
  expect(runner.start).not.toHaveBeenCalled();
  // This one call comes from Stop itself, which does not ask whether anything has started. The
  // aborted signal then makes begin return as soon as connect has answered.
  expect(runner.stop).toHaveBeenCalledOnce();
  expect(phase()).toBe('idle');
});

test('Stop stops the robot even when the window fails to show it', async () => {
  const { control, runner } = await setUp();
  await control.play();
  // The listener throws out of the change to idle, the last thing stop does. By then the runner
  // has been stopped and the press aborted.
  control.store.subscribe(() => {
    throw new Error('a button could not be drawn');
  });
  expect(() => control.stop()).toThrow();
  expect(runner.stop).toHaveBeenCalledOnce();
});

test.each([
  ['comes', 'there', 1],
  ['comes', 'still being connected', 1],
  ['does not come', 'there', 0],
])(
  'Start while a project is being opened that %s, with a robot %s, runs it %i times',
  async (comes, robot, runs) => {
    let arrive = (_comes: boolean) => {};
    const arrived = new Promise<boolean>((resolve) => (arrive = resolve));
    let connected = (_there: boolean) => {};
    const connection = new Promise<boolean>((resolve) => (connected = resolve));
    const {
      control,
      runner: former,
      phase,
    } = await setUp({
      whenProgramIsThere: () => arrived,
      isReady: () => robot === 'there',
      connect: () => connection,
    });
    const played = control.play();
    const next = fakeRunner();
    // The press still waits for its project, so giveWay leaves it alone, here and again inside
    // choose. Once the project has come, begin sees that its runner is no longer the current one
    // and goes on with the next.
    control.giveWay();
    await control.choose(next.load);
    arrive(comes === 'comes');
    // The wait for the project ends here while connect may still be open, which is the harder
    // order: the press must go on although it no longer counts as waiting.
    await arrived;
    connected(true);
    await played;
    expect([former.start, next.start].map(({ mock }) => mock.calls.length)).toEqual([0, runs]);
    expect(phase()).toBe(runs ? 'running' : 'idle');
    // What runs from now on ends with the next project.
    control.giveWay();
    expect(phase()).toBe('idle');
  },
);

test('a project that is opened after the press, while a robot is being connected, ends the run', async () => {
  const { control, runner, phase } = await setUp({
    isReady: () => false,
    connect: () => new Promise(() => {}),
  });
  void control.play();
  // One turn is enough for whenProgramIsThere to settle and for the press to stop counting as
  // waiting. Without it giveWay would take the project for the one that was meant and keep the
  // run.
  await Promise.resolve();
  expect(phase()).toBe('preparing');
  control.giveWay();
  expect(runner.stop).toHaveBeenCalledOnce();
  expect(phase()).toBe('idle');
});

test('a program that cannot be loaded is explained, and Start can be pressed again', async () => {
  const { control, runner, services, phase } = await setUp();
  const error = new Error('broken');
  runner.prepare.mockRejectedValueOnce(error);
  await control.play();
  expect(services.explain).toHaveBeenCalledWith(error);
  expect(phase()).toBe('idle');
  await control.play();
  expect(phase()).toBe('running');
});

test('steps follow one another without loading again, and Start lets the rest run', async () => {
  const { control, runner, phase } = await setUp();
  await control.step();
  expect(phase()).toBe('stepping');
  // Ignored, because the last step has not reported paused yet: the count of step calls stays at
  // one.
  await control.step();
  expect(runner.step).toHaveBeenCalledOnce();
  runner.report('paused');
  await control.step();
  runner.report('paused');
  await control.play();
  expect(runner.prepare).toHaveBeenCalledOnce();
  expect(runner.step).toHaveBeenCalledTimes(2);
  expect(phase()).toBe('running');
  runner.report('stopped');
  expect(phase()).toBe('idle');
});

test('after the last block Start first stops what the robot still does, then runs the program as it is now', async () => {
  const { control, runner, phase } = await setUp();
  await control.play();
  runner.report('finished');
  expect(phase()).toBe('finished');
  await control.play();
  // The second prepare belongs to the second Start. Should it be missing, the 0 makes the
  // comparison fail instead of letting it pass.
  expect(runner.stop.mock.invocationCallOrder[0]).toBeLessThan(
    runner.prepare.mock.invocationCallOrder[1] ?? 0,
  );
  expect(runner.start).toHaveBeenCalledTimes(2);
});

test('the question to save comes for unsaved work only, not between steps, and not after it was switched off', async () => {
  let isDirty = false;
  const askToSave = vi.fn(async () => ({ save: false, showAgain: true }));
  const { control, runner } = await setUp({ hasUnsavedChanges: () => isDirty, askToSave });
  await control.play();
  expect(askToSave).not.toHaveBeenCalled();
  control.stop();

  isDirty = true;
  await control.step();
  runner.report('paused');
  // Goes on from paused without passing through begin, where the question is asked, so the count
  // stays at 1.
  await control.step();
  expect(askToSave).toHaveBeenCalledTimes(1);
  control.stop();

  // This answer makes the second question the last one: the work is still unsaved at the next
  // Start, yet the count stays at 2.
  askToSave.mockResolvedValueOnce({ save: false, showAgain: false });
  await control.play();
  control.stop();
  await control.play();
  expect(askToSave).toHaveBeenCalledTimes(2);
});

test.each([
  [false, 1],
  [true, 0],
])('Start before the program is there, with Stop %s, runs it %i times', async (isStopped, times) => {
  let arrive = (_comes: boolean) => {};
  const arrived = new Promise<boolean>((resolve) => (arrive = resolve));
  const { control, runner } = await setUp({ whenProgramIsThere: () => arrived });
  const played = control.play();
  // Stop aborts the signal of the press, and begin looks at it again once the project has arrived.
  if (isStopped) control.stop();
  arrive(true);
  await played;
  expect(runner.start).toHaveBeenCalledTimes(times);
});

test('another kind of project ends the run, and Stop does not wait for its runner to arrive', async () => {
  const { control, runner, phase } = await setUp();
  await control.play();
  const next = fakeRunner();
  let arrive = () => {};
  const arrived = new Promise<void>((resolve) => (arrive = resolve));
  // Not awaited, as it ends only with the load. The run before it is ended at once, ahead of any
  // waiting.
  void control.choose(() => arrived.then(next.load));
  expect(runner.stop).toHaveBeenCalledOnce();
  // Finds the load that choose has begun and waits for the same promise. Stop then has no runner
  // to call, but it still aborts the press and goes to idle.
  const played = control.play();
  control.stop();
  expect(phase()).toBe('idle');
  arrive();
  await played;
  expect(next.prepare).not.toHaveBeenCalled();
});

test('a runner that could not be loaded is explained at Start, and the next Start tries again', async () => {
  const { control, services, phase } = await setUp();
  const offline = new Error('offline');
  // The first failure meets choose, the second the first Start, and the third call loads for real.
  // That works only because a failed load is forgotten and not kept for the next press.
  const load = vi.fn(fakeRunner().load).mockRejectedValueOnce(offline).mockRejectedValueOnce(offline);
  await expect(control.choose(load)).rejects.toBe(offline);
  await control.play();
  expect(services.explain).toHaveBeenCalledWith(offline);
  await control.play();
  expect(phase()).toBe('running');
});
