// @vitest-environment jsdom
import type { EngineCommand } from '@pelmora/playground-engine';
import type { PythonWorker } from '@pelmora/python-runtime';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { type SimNotice, SimInterpreterStateEnum as State } from '../messages';
import { Actions, AiVision, Drivetrain } from '../SimMessageHelper';

/** The window has one bus and one bridge for its life: each test gets a window of its own. */
async function openWindow(scene = 'OpenGrid') {
  // Must precede the imports below: they then load fresh modules that share one new bus and bridge
  // among themselves, with nothing left from an earlier test.
  vi.resetModules();
  const { connect } = await import('./wiring');
  const { SimWorld } = await import('./SimWorld');
  const { settings } = await import('../../settings');
  const { SimPythonInterpreterController } = await import('./SimInterpreterController');
  const toWorker: string[] = [];
  const workers: PythonWorker[] = [];
  const createWorker = () => {
    // The fake worker notes the names of the commands it gets and never answers; a test speaks for
    // it through `workerSays`.
    const postMessage: PythonWorker['postMessage'] = ({ command }) => toWorker.push(command);
    workers.push({ postMessage, terminate: vi.fn(), onmessage: null, onerror: null });
    return workers.at(-1)!;
  };
  const host = new SimPythonInterpreterController({ createWorker });
  const notices: SimNotice[] = [];
  const wiring = connect(scene, host, (notice) => notices.push(notice));
  const toEngine: EngineCommand[] = [];
  // Caught on the context object of this moment, hence after `connect` has been given the scene. A
  // context that `setScene` builds later would not be spied on.
  vi.spyOn(SimWorld.getWorldContext(), 'send').mockImplementation((command) => void toEngine.push(command));
  // Looks up the worker at each call, so it reaches a standby that has taken over, and does
  // nothing while there is no worker.
  const workerSays = (data: object) => host.webworker?.onmessage?.({ data } as MessageEvent);
  host.startAhead();
  workerSays({ command: 'PythonReady', isReady: true });
  const engineIsReady = (isReady: boolean) => SimWorld.onMessageReceived({ kind: 'ready', isReady });
  const programCommands = () =>
    toEngine.flatMap((each) => ('device' in each && each.device === 'program' ? each.command : []));
  async function run(): Promise<void> {
    wiring.receive({ command: 'SetGeneratedCode', language: 'python', code: '' });
    wiring.receive({ command: 'StartInterpreter' });
    // Moves no time, but lets pending promises and timers of 0 ms finish.
    await vi.advanceTimersByTimeAsync(0);
    // Without a ready playground no `RunProgram` has been sent and the worker stays silent. The
    // list grows over the runs of a test, so in a second run the first one's entry is enough.
    if (toWorker.includes('RunProgram')) workerSays({ command: 'InterpreterStatus', status: State.running });
  }
  return {
    ...wiring,
    SimWorld,
    settings,
    host,
    workers,
    notices,
    toEngine,
    toWorker,
    workerSays,
    engineIsReady,
    programCommands,
    run,
  };
}

beforeEach(() => {
  vi.useFakeTimers();
  // Makes a new Response for each request, because a body can be read only once.
  vi.stubGlobal('fetch', async () => new Response("one of Python's files"));
});
afterEach(() => void vi.useRealTimers());

describe('a run', () => {
  test('waits for the playground, and never begins when Stop came meanwhile', async () => {
    const page = await openWindow();
    await page.run();
    expect(page.notices.at(-1)).toEqual({ kind: 'interpreterStatus', status: State.waiting });
    // The run is still waiting here; the readiness that follows must not release it.
    page.receive({ command: 'StopInterpreter' });
    page.engineIsReady(true);
    await vi.advanceTimersByTimeAsync(0);
    expect(page.toWorker).not.toContain('RunProgram');
    expect(page.notices).toContainEqual({ kind: 'runEnded', end: { reason: 'stopped' } });
  });

  test('that is wanted has Python load beside the playground, also on a Chromebook', async () => {
    // Has to come before `openWindow`, which calls `startAhead`: with this user agent no worker is
    // made there.
    vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Mozilla/5.0 (X11; CrOS x86_64 16093.68.0)');
    const page = await openWindow();
    expect(page.workers).toHaveLength(0);
    page.receive({ command: 'LoadInterpreter' });
    // The same message inside `openWindow` found no worker to deliver it, so it is given again.
    page.workerSays({ command: 'PythonReady', isReady: true });
    page.engineIsReady(true);
    await page.run();
    await vi.waitFor(() => expect(page.toWorker).toEqual(expect.arrayContaining(['Setup', 'RunProgram'])));
    expect(page.workers).toHaveLength(1);
  });

  test('is stopped in the engine at once, without a word of the worker; a reset sends no stop', async () => {
    const page = await openWindow();
    page.engineIsReady(true);
    await page.run();
    page.receive({ command: 'StopInterpreter' });
    // Checked before `StopDone` is sent, which proves that the stop does not wait for the worker.
    expect(page.programCommands()).toEqual(['start', 'stop']);
    page.workerSays({ command: 'StopDone' });
    await page.run();
    // The playground going unready ends the second run; the list below has a second start but no
    // second stop.
    page.engineIsReady(false);
    expect([page.host.isRunning, ...page.programCommands()]).toEqual([false, 'start', 'stop', 'start']);
  });

  test('whose worker is stuck stops the robot, and the standby takes over', async () => {
    const page = await openWindow();
    page.engineIsReady(true);
    await page.run();
    // Nothing comes from the worker in this time, so the watchdog ends the run.
    await vi.advanceTimersByTimeAsync(4500);
    expect(page.notices).toContainEqual({ kind: 'runEnded', end: { reason: 'watchdog' } });
    expect(page.programCommands()).toEqual(['start', 'stop']);
    expect(page.workers[0]?.terminate).toHaveBeenCalled();
    expect(page.host.webworker).toBe(page.workers[1]);
  });

  test('that repeats an open-ended command goes on each time, and the engine hears it once in each run', async () => {
    const page = await openWindow();
    page.engineIsReady(true);
    const call = (instruction: string, id: number) =>
      page.workerSays({ command: 'RerozIommand', device: 'drivetrain', instruction, param: {}, port: 1, id });
    await page.run();
    // `entries()` supplies the index as the id, so the calls carry 0 to 4.
    for (const [id, instruction] of ['drive', 'drive', 'driveFor', 'driveFor', 'drive'].entries())
      call(instruction, id);
    // Only the second `drive`, id 1, is answered by the window itself. Both `driveFor` calls go to
    // the engine, and so does the last `drive`, since another command came in between.
    expect(page.toWorker.filter((each) => each === 'RerozIommandStatus')).toHaveLength(1);
    page.workerSays({ command: 'ProgramEnded', end: { reason: 'finished' } });
    await page.run();
    call('drive', 5);
    // Id 5 shows that a new run forgets the earlier `drive`. `?? []` drops commands without an id,
    // such as the program's start, but keeps 0.
    expect(page.toEngine.flatMap(({ id }) => id ?? [])).toEqual([0, 2, 3, 4, 5]);
  });

  test('keeps its colours in their place between its words', async () => {
    const page = await openWindow();
    page.engineIsReady(true);
    await page.run();
    const actions = [
      { action: 'print', text: 'a' },
      { action: 'color', color: 1 },
      { action: 'print', text: 'b' },
    ];
    page.workerSays({ command: 'PrintUpdate', actions });
    // Joins the actions of all print notices, so the check holds their order and not how they are
    // divided among notices.
    expect(page.notices.flatMap((notice) => (notice.kind === 'print' ? notice.actions : []))).toEqual(
      actions,
    );
  });
});

test('a closing page is first stopped, then gone', async () => {
  const page = await openWindow();
  page.onWindowBeforeUnload();
  // The order counts: the stopped status has to go out before the notice that the window is gone.
  expect(page.notices.slice(-2)).toEqual([
    { kind: 'interpreterStatus', status: State.stopped },
    { kind: 'windowClosed' },
  ]);
});

test.each([
  ['onload', 0, true, null],
  ['onload', 404, false, 'access error file: <h1>Not</h1><p>here</p>'],
  ['onerror', 0, false, 'access error file: no answer'],
] as const)(
  'a file whose request ends by %s with status %i is reachable: %s',
  async (ending, status, isReachable, message) => {
    const { SimWorld } = await openWindow();
    vi.spyOn(XMLHttpRequest.prototype, 'open').mockImplementation(() => {});
    vi.spyOn(XMLHttpRequest.prototype, 'send').mockImplementation(function (this: XMLHttpRequest) {
      // Own properties on the request hide the read-only getters of the prototype.
      Object.defineProperties(this, {
        status: { value: status },
        responseText: { value: '<body><h1>Not</h1>\n<p>here</p>' },
      });
      // Ends the request within `send`, which works because `get` sets its handlers first. Only
      // the named handler is called.
      this[ending]?.(new ProgressEvent(ending));
    });
    expect([await SimWorld.checkAccessError('file'), SimWorld.accessErrorMessage]).toEqual([
      isReachable,
      message,
    ]);
  },
);

test("the engine's log keeps a loader's repeated words once, and survives an error without an inner one", async () => {
  const { SimWorld } = await openWindow();
  vi.setSystemTime(Date.UTC(2024, 0, 2, 3, 4, 5, 6));
  // The second call is dropped although its type differs: `add` looks at the type of the last
  // entry and at the text, not at the new type.
  for (const type of ['loader', 'other']) SimWorld.addWorldErrorLog('x', type);
  expect(SimWorld.getWorldErrorLogsAsString()).toBe(
    'World Error at 2024-01-02T03:04:05.006Z\nError type: loader\nx\n\n',
  );
  // Has no inner `error`; its message and stack become empty lines.
  SimWorld.addWorldLog({ filename: 'f', message: 'm' });
  expect(SimWorld.getWorldErrorLogsAsString()).toContain('Log type: loader\nFilename: f\nBase Message: m\n');
});

describe('services', () => {
  const score = { program: 'RENDAL', gameYear: 2026, score: 5, metadata: {} };

  test.each([
    ['no address is set', '', () => Promise.reject(new Error('asked')), [false, false]],
    [
      'the service is away',
      'https://scores.example',
      () => Promise.reject(new Error('away')),
      [false, false],
    ],
    ['it refuses', 'https://scores.example', async () => new Response('no', { status: 403 }), [true, false]],
    ['it accepts', 'https://scores.example', async () => Response.json({ accepted: true }), [true, true]],
  ])('the engine hears of its score when %s', async (_when, address, answer, [reached_server, submitted]) => {
    const { SimWorld, settings, toEngine } = await openWindow('RENDAL26');
    const asked = vi.fn((_url: string) => answer());
    vi.stubGlobal('fetch', asked);
    settings.scoreService = address;
    SimWorld.onMessageReceived({ kind: 'skillsScore', score });
    // With fake timers on, `vi.waitFor` moves them forward itself between tries.
    await vi.waitFor(() =>
      expect(toEngine).toMatchObject([
        { action: 'response_skills_score', data: { reached_server, submitted } },
      ]),
    );
    // Requests for Python's files are left out, so this tells whether the service was asked: with
    // no address, it must not be.
    expect(asked.mock.calls.some(([url]) => !url.includes('/python/'))).toBe(address !== '');
  });

  test.each([
    [2026, 60_000, true],
    [2026, -60_000, false],
    [2026, Number.NaN, false],
    ['2026', 60_000, false],
  ])('the game %j that ends in %i ms is active: %s', async (activeGame, left, isActive) => {
    (await openWindow()).settings.scoreService = 'https://scores.example';
    // With NaN the end becomes null in JSON, then NaN again through `??`, and the comparison gives
    // false.
    vi.stubGlobal('fetch', async () => Response.json({ activeGame, activeGameEnd: Date.now() + left }));
    // Imported after `openWindow`, so it is the module instance that reads the settings changed
    // above.
    expect(await (await import('./SkillsScoreServer')).isGameActive('RENDAL', 2026)).toBe(isActive);
  });

  test('a finished Dustrun becomes a certificate link', async () => {
    const { SimWorld, settings, notices } = await openWindow('Dustrun');
    settings.certificateHost = 'https://certificates.example';
    vi.stubGlobal('fetch', async () => Response.json({ data: { uuid: 'a&b' } }));
    // `xp` is missing from the metadata and is reported as '0'; `daysAlive` becomes '2.5'.
    SimWorld.onMessageReceived({ kind: 'runFinished', score: { score: 0, metadata: { daysAlive: 2.5 } } });
    SimWorld.onMessageReceived({ kind: 'certificateWanted' });
    await vi.waitFor(() =>
      expect(notices.slice(-3)).toMatchObject([
        { category: 'Hour of Code - Dustrun - days', value: '2.5' },
        { category: 'Hour of Code - Dustrun - xp', value: '0' },
        { address: 'https://certificates.example/dustrun/certificate/?id=a%26b' },
      ]),
    );
  });
});

test('device commands carry the flags of their kind', () => {
  // The round trip through JSON drops fields that are undefined, so only what would be written out
  // is compared.
  const inText = (built: unknown) => JSON.parse(JSON.stringify(built));
  expect(
    inText([
      Drivetrain.driveFor('forward', 200),
      Drivetrain.setDriveSpeed(5, 1),
      AiVision.takeSnapshot(),
      Actions.standby(35),
    ]),
  ).toEqual([
    {
      command: {
        device: 'drivetrain',
        command: 'driveFor',
        param: { direction: 'forward', distance: 200 },
        rejectAllDeviceCommands: true,
      },
      wait: true,
      preventDuplicate: false,
    },
    {
      command: { device: 'drivetrain', port: 1, command: 'driveSpeed', param: { speed: 5 } },
      wait: false,
      preventDuplicate: true,
    },
    {
      command: {
        device: 'aiVision',
        name: 'aiVision',
        command: 'takeSnapshot',
        param: { delay: 20 },
        rejectAllDeviceCommands: true,
      },
      wait: true,
      preventDuplicate: false,
    },
    {
      command: { device: 'Dustrun', command: 'hibernate', param: { battery: 35 }, skipIfExistingSent: true },
      wait: true,
      preventDuplicate: false,
    },
  ]);
});
