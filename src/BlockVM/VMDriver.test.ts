// @vitest-environment jsdom
import { readFileSync } from 'node:fs';
import { setVMLog } from '@pelmora/blockvm';
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { pass } from '../../tests/clock';
import { BlockEditor } from '../BlockEditor/BlockEditorAccess';
import { createDibbitBlocks } from '../BlockEditor/Blocks/Dibbit/Dibbit_Blocks';
import { type DibbitRobot, OrvaneDibbitBlocks } from '../BlockEditor/Extensions/OrvaneDibbitBlocks';
import { PRINTCONSOLECONTROLLER } from '../controls/console';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { OrvaneDibbitPelloSensors } from '../HardwareInterface/controllers/OrvaneDibbitPelloSensors';
import type { SmallRobotStatus } from '../HardwareInterface/PelloDibbit/status';
import { DeviceConnectionState } from '../HardwareInterface/types/HWEnums';
import type { LiveLine } from './liveLine';
import { type RunEnd, VMDriver } from './VMDriver';

/** A robot that takes its time: each move lasts 100 ms, and a stop ends it at once. */
class SlowRobot implements DibbitRobot {
  /**
   * Calls in the order they arrive, as the name and its arguments with spaces between. Because the
   * log also holds `STOP` and `stopped`, a test can check the order of moves and stops with one
   * comparison.
   */
  readonly lines: string[] = [];
  readonly sensorValues = new OrvaneDibbitPelloSensors();
  /**
   * Entries are never taken out. That does no harm: rejecting a promise that is already settled
   * changes nothing.
   */
  private readonly waiting = new Set<(error?: unknown) => void>();

  /**
   * `move` and `order` must stand above the fields that call them, because class fields are
   * initialised from top to bottom. The line is logged as soon as the move is called; the promise
   * stays open for 100 ms unless `stop` rejects it first.
   */
  private move =
    (name: string) =>
    (...args: number[]) =>
      new Promise<void>((resolve, reject) => {
        this.lines.push([name, ...args].join(' '));
        this.waiting.add(reject);
        setTimeout(resolve, 100);
      });
  /**
   * An order is logged and done at once, so a script goes straight on to its next block. It never
   * enters `waiting`, and a stop has nothing to break off.
   */
  private order =
    (name: string) =>
    async (...args: number[]) =>
      void this.lines.push([name, ...args].join(' '));

  driveFor = this.move('driveFor');
  driveUntil = this.move('driveUntil');
  turnFor = this.move('turnFor');
  turnTo = this.move('turnTo');
  act = this.move('act');
  drive = this.order('drive');
  driveStop = this.order('driveStop');
  turn = this.order('turn');
  setHeading = this.order('setHeading');
  /**
   * This is a member, reached through `this`. The bare `setTimeout` calls in `move` and `stop`
   * still mean the global timer.
   */
  setTimeout = this.order('setTimeout');
  setSensorLed = this.order('setSensorLed');
  glow = this.order('glow');
  playSound = this.order('playSound');

  /** Takes 50 ms until the robot has been told. */
  async stop(): Promise<void> {
    // Logged before the first `await`, so a test sees it right after `stopVM()` without letting
    // time pass. `stopped` follows 50 ms later, and whatever is logged between the two came before
    // the robot had been told.
    this.lines.push('STOP');
    // The moves fail without an error value. Their 100 ms timers still fire, but resolving a
    // rejected promise has no effect.
    for (const reject of this.waiting) reject();
    await new Promise((resolve) => setTimeout(resolve, 50));
    this.lines.push('stopped');
  }
}

let robot: SlowRobot;
let driver: VMDriver;
/**
 * `ends` and `events` get new arrays before each test. The listeners look the variables up when
 * they are called, so they write to the current array although they are registered once.
 */
let ends: RunEnd[];
let events: string[];
let loads: number;
let loadFault: Error | undefined;
let variables: { name: string; value: unknown }[] = [];

const highlighter = {
  start: vi.fn(),
  reset: vi.fn(),
  activeHighlight: vi.fn(),
  nextHighlight: vi.fn(),
  unhighlight: vi.fn(),
};

const line: LiveLine = {
  extensionId: 'orvaneDibbitBlocks',
  printsAsTyped: true,
  timerHat: 'orvaneDibbitBlocks_dibbit_events_when_timer',
  buttonHat: 'orvaneDibbitBlocks_dibbit_events_when_button',
  // Takes 30 ms of the test clock, so a program cannot run before that time has passed. The tests
  // let 40 ms or more go by for it.
  async load() {
    // Counted before the wait, so a load that fails counts as well.
    loads += 1;
    await new Promise((resolve) => setTimeout(resolve, 30));
    // Looked at after the wait: a fault that is cleared before the next try lets that try succeed.
    if (loadFault) throw loadFault;
    // Holds on to the robot of this load. The extension and `stop` then keep addressing the same
    // one, even after `robot` has been given a new value for the next test.
    const current = robot;
    return {
      Extension: class extends OrvaneDibbitBlocks {
        constructor(runtime: ConstructorParameters<typeof OrvaneDibbitBlocks>[0]) {
          // Already resolved, so the extension finds its robot connected from the beginning.
          const connected = Promise.resolve(DeviceConnectionState.Connected);
          super(runtime, current, connected);
        }
      },
      stop: () => current.stop(),
    };
  },
};

const { Events, Workspace, Xml } = BlockEditor;

// Registered once for the whole run of tests, since doing it before each test would record every
// event several times.
beforeAll(() => {
  createDibbitBlocks();
  for (const state of ['Loading', 'Running', 'Stopped', 'Pause'] as const) {
    GlobalEventSystem.on(`LumoraWindow.Interpreter${state}`, () => events.push(state));
  }
  GlobalEventSystem.on('LumoraWindow.VariableValueUpdates', (values) => {
    variables = values;
  });
});

beforeEach(() => {
  // Comes first, so that the timers set from here on run on the test clock and move when `pass`
  // moves it.
  vi.useFakeTimers();
  robot = new SlowRobot();
  ends = [];
  events = [];
  loads = 0;
  loadFault = undefined;
  // The console is shared by all tests and keeps its text from one run to the next, so it is
  // emptied here.
  PRINTCONSOLECONTROLLER.clearConsoleNow();
  vi.clearAllMocks();
  driver = new VMDriver({
    line,
    highlighter,
    loadProgram(code) {
      const workspace = new Workspace();
      // Building the blocks would otherwise send editor events. A text that cannot be read throws
      // from here, and `setVMCode` then rejects.
      Events.withoutEvents(() => Xml.domToWorkspace(Xml.textToProgram(code), workspace));
      return workspace;
    },
  });
  driver.start();
  driver.onRunEnded((end) => ends.push(end));
});

afterEach(async () => {
  // The stop needs 50 ms to finish. It gets them while the test clock is still in use; timers left
  // on that clock would not fire after the change to real time.
  driver.stopVM();
  await pass(200);
  vi.useRealTimers();
});

const printed = () => PRINTCONSOLECONTROLLER.consoleToString();

// Programs as XML: blocks in a list follow one another.
const field = (name: string, value: string | number) => `<field name="${name}">${value}</field>`;
const number = (name: string, value: number) =>
  `<value name="${name}"><shadow type="math_number">${field('NUM', value)}</shadow></value>`;
const value = (name: string, reporter: string) => `<value name="${name}">${reporter}</value>`;
/**
 * The blocks are chained by `stack`, so the whole list hangs in one statement input.
 */
const inside = (name: string, ...blocks: string[]) =>
  `<statement name="${name}">${stack(...blocks)}</statement>`;
const block = (type: string, ...content: string[]) =>
  `<block type="dibbit_${type}">${content.join('')}</block>`;
/**
 * Works from the last block to the first and puts what follows inside the block before it. For A
 * and B, the first step gives B, the second gives A with `<next>B</next>` before its closing tag.
 * The pattern is tied to the end of the text, so blocks nested inside A are left alone. An empty
 * list gives an empty string.
 */
const stack = (...blocks: string[]): string =>
  blocks.reduceRight(
    (next, each) => (next ? each.replace(/<\/block>$/, `<next>${next}</next></block>`) : each),
    '',
  );
const program = (...scripts: string[]) => `<xml>${scripts.join('')}</xml>`;
const started = (...blocks: string[]) => stack(block('events_when_started'), ...blocks);
const print = (content: string) => block('console_print', content);
const printWord = (word: string) =>
  print(value('DATA', `<shadow type="math_number_string">${field('NUM', word)}</shadow>`));
/**
 * One step reaches the robot as 78, so two steps are logged as `driveFor 156 75`.
 */
const driveFor = (steps: number) =>
  block('drivetrain_drive_for', field('DIRECTION', 'fwd'), field('UNITS', 'step'), number('AMOUNT', steps));
const drive = block('drivetrain_drive', field('DIRECTION', 'fwd'));
/**
 * The name serves as the id too, which is how `named` refers to the same variable. `size` is put
 * in as ready-made attributes.
 */
const variable = (name: string, type = '', size = '') =>
  `<variable type="${type}" id="${name}" ${size}>${name}</variable>`;
const named = (fieldName: string, name: string, type = '') =>
  `<field name="${fieldName}" id="${name}" variabletype="${type}">${name}</field>`;

/**
 * The promise of `setVMCode` must not be awaited before `pass`: the load waits for the test clock,
 * and that would stand still. Starting while the load is under way is allowed; the run begins when
 * it is done. 40 ms cover the load but not a first move of 100 ms.
 */
async function start(...scripts: string[]) {
  const loaded = driver.setVMCode(program(...scripts));
  driver.startVM();
  await pass(40);
  await loaded;
}

describe('a program', () => {
  it('runs two scripts side by side and waits for each move', async () => {
    await start(started(driveFor(2), driveFor(1)), started(printWord('hello')));
    expect(robot.lines).toEqual(['driveFor 156 75']);
    expect(printed()).toBe('hello');
    // The first move began at about 30 ms and ends at about 130. At 160 the second is under way,
    // and the log shows that it did not start earlier.
    await pass(120);
    expect(robot.lines).toEqual(['driveFor 156 75', 'driveFor 78 75']);
  });

  it('leaves a loop from within nested decisions', async () => {
    // Both decisions are true, so the break is reached in the first round. `no` stands behind it
    // and must not be printed; a second `in ` would mean that the loop went on.
    const yes = value('CONDITION', `<block type="bool_input">${field('VALUE', 'true')}</block>`);
    await start(
      started(
        block(
          'control_forever',
          inside(
            'SUBSTACK',
            printWord('in '),
            block(
              'control_if',
              yes,
              inside(
                'SUBSTACK',
                block('control_if', yes, inside('SUBSTACK', block('control_break'), printWord('no'))),
              ),
            ),
          ),
        ),
        printWord('out'),
      ),
    );
    await pass(100);
    expect(printed()).toBe('in out');
  });

  // Each condition would keep its loop going for ever: while true, and until false. Reaching `out`
  // therefore proves that the break worked.
  it.each([
    ['control_while', 'true'],
    ['control_repeat_until', 'false'],
  ])('leaves a %s with break', async (loop, condition) => {
    const test = value('CONDITION', `<block type="bool_input">${field('VALUE', condition)}</block>`);
    const body = inside('SUBSTACK', printWord('in '), block('control_break'));
    await start(started(block(loop, test, body), printWord('out')));
    await pass(100);
    expect(printed()).toBe('in out');
  });

  it('takes a step when Step comes twice in one moment', async () => {
    void driver.setVMCode(program(started(printWord('a'), printWord('b'), printWord('c'))));
    driver.stepVM();
    await pass(200);
    // Each word is one letter, so the length of the output counts the print blocks that ran. Two
    // calls in the same moment must add one letter, neither none nor two.
    const before = printed();
    driver.stepVM();
    driver.stepVM();
    await pass(200);
    expect(printed().length).toBe(before.length + 1);
  });

  it('repeats once for each crash while it is asked to repeat "while crashed"', async () => {
    const crashed = value('CONDITION', block('sensing_crash'));
    const loop = block('control_while', crashed, inside('SUBSTACK', printWord('ouch ')));
    await start(started(block('control_forever', inside('SUBSTACK', loop))));
    for (let crash = 0; crash < 2; crash += 1) {
      // The test never sets this back to false. If the flag stayed up, the inner loop would print
      // on for the whole 100 ms; two crashes must give two words.
      robot.sensorValues.imu.crash = true;
      await pass(100);
    }
    expect(printed()).toBe('ouch ouch ');
  });

  it('keeps lists and tables in the sizes that they were given', async () => {
    // The declarations go before the scripts and carry the sizes: two items, and two rows of three
    // columns.
    const variables_ = `<variables>${variable('list', 'list', 'arraylength="2"')}${variable('table', 'array2d', 'arraylength="2" arraywidth="3"')}</variables>`;
    await start(
      variables_,
      started(
        block(
          'variables_set_item_of_array',
          number('INDEX', 2),
          named('LIST', 'list', 'list'),
          number('ITEM', 5),
        ),
        block(
          'variables_set_item_of_2d_array',
          number('ROW', 2),
          number('COLUMN', 3),
          named('ARRAY', 'table', 'array2d'),
          number('VALUE', 7),
        ),
        print(
          value('DATA', block('variables_item_of_array', number('INDEX', 3), named('LIST', 'list', 'list'))),
        ),
      ),
    );
    await pass(200);
    // Places count from 1: item 2 is the last of the list, and row 2, column 3 the last cell of
    // the table. Cells that were not set are 0. Reading item 3 of two gives 0 as well, printed
    // with two decimals.
    expect(variables).toEqual([
      { name: 'list', label: 'list', value: [0, 5] },
      {
        name: 'table',
        label: 'table',
        value: [
          [0, 0, 0],
          [0, 0, 7],
        ],
      },
    ]);
    expect(printed()).toBe('0.00');
  });

  it('calls My Blocks with a number, also from within themselves', async () => {
    const signature = `<mutation proccode="count down from %n" argumentids='["id1"]' argumentnames='["n"]' argumentdefaults="[0]" warp="false"></mutation>`;
    // These types have no `dibbit_` prefix. `replace` with a string changes the first match, which
    // is the outer block's own type, so blocks nested in the content keep theirs.
    const plain = (type: string, ...content: string[]) => block(type, ...content).replace('dibbit_', '');
    const n = plain('argument_reporter_string_number', field('VALUE', 'n'));
    const call = (given: string) => plain('procedures_call', signature, value('id1', given));
    const oneLess = block('operator_math', field('MATH', '-'), value('NUM1', n), number('NUM2', 1));
    const isLeft = block(
      'operator_comparison',
      field('COMPARISON', '&gt;'),
      value('NUM1', n),
      number('NUM2', 0),
    );
    // Prints n and calls itself with n - 1 while n is above 0. From 3 that prints 3, 2 and 1, and
    // the call with 0 prints nothing. The `!` shows that the caller goes on after the innermost
    // call has returned.
    const countDown = block(
      'control_if',
      value('CONDITION', isLeft),
      inside('SUBSTACK', print(value('DATA', n)), call(oneLess)),
    );
    await start(
      stack(
        plain('procedures_definition', value('PROTOTYPE', plain('procedures_prototype', signature))),
        countDown,
      ),
      started(
        block('console_set_print_precision', field('PRECISION', '0')),
        call(`<block type="math_number">${field('NUM', 3)}</block>`),
        printWord('!'),
      ),
    );
    await pass(50);
    expect(printed()).toBe('321!');
  });

  it('sends a message and waits for those who hear it', async () => {
    const go = named('BROADCAST_OPTION', 'go', 'broadcast');
    await start(
      `<variables>${variable('go', 'broadcast')}</variables>`,
      started(block('events_broadcast_and_wait', go), printWord('after')),
      stack(block('events_when_broadcasted', go), driveFor(1), printWord('moved ')),
    );
    // About 100 ms after the start the move is still running, so neither script has printed. After
    // another 100 ms the listener has finished, and `after` must come behind its word.
    await pass(60);
    expect(printed()).toBe('');
    await pass(100);
    expect(printed()).toBe('moved after');
  });

  it('starts each timer script once, when its time has come, in every run', async () => {
    const whenTimer = (seconds: number, word: string) =>
      stack(
        block(
          'events_when_timer',
          value('AMOUNT', `<shadow type="math_positive_number_only">${field('NUM', seconds)}</shadow>`),
        ),
        printWord(word),
      );
    // The order in the list is not the order of the times. Scripts with the same time, `a` and
    // `b`, start in the order of the list.
    const scripts = [whenTimer(1, 'a'), whenTimer(1, 'b'), whenTimer(0, '0'), whenTimer(2, 'c')];
    await start(...scripts);
    await pass(500);
    expect(printed()).toBe('0');
    await pass(600);
    expect(printed()).toBe('0ab');
    await pass(3000);
    expect(printed()).toBe('0abc');
    driver.stopVM();
    driver.startVM();
    // The second run counts from zero again: 1500 ms reach the scripts for 0 and 1 seconds but not
    // the one for 2. The console was not emptied, so the new output follows the old.
    await pass(1500);
    expect(printed()).toBe('0abc0ab');
  });

  it('starts the script of a button when that goes down', async () => {
    await start(stack(block('events_when_button', field('BUTTONS', 'soundPressed')), printWord('beep')));
    const drivetrain = { heading: 0, velocity: 0, current: 0 };
    const report = { slots: [], ports: [], drivetrain } as unknown as SmallRobotStatus;
    // The script starts when the value becomes 4. The second 4 is the same press still held, 0 and
    // 1 start nothing, and the last 4 is a new press: two beeps from five reports.
    for (const button of [4, 4, 0, 1, 4]) {
      robot.sensorValues.button = button;
      GlobalEventSystem.fireEvent('HWInterface.PelloStatusUpdate', report);
      await pass(50);
    }
    expect(printed()).toBe('beepbeep');
    // It has not come to its end: it waits for the next press.
    expect(driver.store.get().hasScripts).toBe(true);
  });

  it('is ended by its own "stop project"', async () => {
    // The second script would never end by itself, so the run can finish only because the block
    // ends the whole project.
    await start(started(drive, block('control_stop_project')), started(block('control_forever')));
    expect(robot.lines).toContain('STOP');
    expect(ends).toEqual([{ reason: 'finished' }]);
    expect(events.at(-1)).toBe('Stopped');
  });
});

describe('starting and stopping', () => {
  it('waits for the installation, and loads what is needed once', async () => {
    driver.setVMCode(program(started(printWord('1'))));
    driver.startVM();
    // The start was asked for but the load is not done; the run has to wait for it. The later
    // count of one load shows that a second program uses what the first one loaded.
    expect(driver.isCodeLoaded()).toBe(false);
    await pass(50);
    expect([printed(), events]).toEqual(['1', ['Loading', 'Running']]);
    driver.stopVM();
    await driver.setVMCode(program(started(printWord('2'))));
    driver.startVM();
    await pass(100);
    expect([printed(), loads]).toEqual(['12', 1]);
  });

  it('says when the program cannot be installed, and can be tried again', async () => {
    loadFault = new Error('offline');
    // The expectation is attached before the clock moves. Otherwise the promise would reject with
    // nobody listening, and the test run would report an unhandled rejection.
    const loaded = expect(driver.setVMCode(program(started(drive)))).rejects.toThrow('offline');
    driver.startVM();
    await pass(50);
    await loaded;
    expect(ends).toMatchObject([{ reason: 'loadFailed', error: loadFault }]);
    loadFault = undefined;
    // No new `setVMCode`: the driver still has the program, and starting again repeats the failed
    // load.
    driver.startVM();
    await pass(50);
    expect(robot.lines).toEqual(['drive 75']);
  });

  it('refuses a text that is no program, and turns the editor events on again', async () => {
    // The first text is proper XML with an unknown block type, the second is no XML at all. Both
    // fail inside `withoutEvents`, which must turn the events on again even then.
    await expect(driver.setVMCode('<xml><block type="nonsense"/></xml>')).rejects.toThrow();
    await expect(driver.setVMCode('no program')).rejects.toThrow();
    expect(Events.isEnabled()).toBe(true);
    expect(driver.isCodeLoaded()).toBe(false);
  });

  it('stops a looping program and its robot at once', async () => {
    await start(started(block('control_forever', inside('SUBSTACK', driveFor(1)))));
    driver.stopVM();
    expect(robot.lines.at(-1)).toBe('STOP');
    expect(events).toEqual(['Loading', 'Running', 'Stopped']);
    await pass(1000);
    // The broken-off move must not let the loop go round again: no second `driveFor` appears in a
    // whole second. Stopping once more adds no further end.
    expect(robot.lines).toEqual(['driveFor 78 75', 'STOP', 'stopped']);
    driver.stopVM();
    expect(ends).toHaveLength(1);
  });

  it('begins anew only when the robot has been told to stop', async () => {
    await start(started(drive));
    driver.stopVM();
    // Called in the same moment as the stop. The second `drive` has to come after `stopped`, or
    // the late stop would halt the new run.
    driver.startVM();
    await pass(100);
    expect(robot.lines).toEqual(['drive 75', 'STOP', 'stopped', 'drive 75']);
  });

  it('stays alive when all scripts have ended: the robot still drives', async () => {
    await start(started(drive));
    await pass(200);
    // `drive` returns at once, so no script is left while the wheels still turn. The run stays
    // open, and a new start first stops the robot.
    expect(driver.store.get()).toEqual({ isRunning: true, hasScripts: false });
    expect(events.at(-1)).toBe('Running');
    driver.startVM();
    await pass(100);
    expect(robot.lines).toEqual(['drive 75', 'STOP', 'stopped', 'drive 75']);
  });

  it('stops the robot even when the page fails at that moment', async () => {
    await start(started(block('control_forever', inside('SUBSTACK', driveFor(1)))));
    driver.store.subscribe(() => {
      throw new Error('a button could not be drawn');
    });
    // The listener's error comes out of `stopVM`, yet the robot must still receive its stop.
    expect(() => driver.stopVM()).toThrow();
    await pass(500);
    expect(robot.lines).toEqual(['driveFor 78 75', 'STOP', 'stopped']);
  });

  it.each([
    DeviceConnectionState.Disconnected,
    // Its link is being made again.
    DeviceConnectionState.Connecting,
  ])('ends the run when the robot is lost, and says so', async (state) => {
    await start(started(driveFor(1), driveFor(1)));
    GlobalEventSystem.fireEvent('HWInterface.ConnectionStateChange', state);
    expect(ends).toEqual([{ reason: 'robotLost', messageKey: 'run.robotLost' }]);
    await pass(500);
    // One move was under way when the link was lost. The second must not follow, although half a
    // second passes.
    expect(robot.lines.filter((each) => each.startsWith('driveFor'))).toHaveLength(1);
  });
});

it('runs block by block, shows which is next, and runs on when asked', async () => {
  const step = async () => {
    driver.stepVM();
    // Longer than a move of 100 ms, so the block of one step has ended before the next step is
    // asked for.
    await pass(150);
  };
  void driver.setVMCode(program(started(driveFor(1), driveFor(2), drive, drive)));
  await step();
  expect(robot.lines).toEqual(['driveFor 78 75']);
  expect(events).toEqual(['Loading', 'Running', 'Pause']);
  expect(highlighter.nextHighlight).toHaveBeenCalledOnce();
  await step();
  await step();
  expect(robot.lines).toEqual(['driveFor 78 75', 'driveFor 156 75', 'drive 75']);
  expect(events.slice(3)).toEqual(['Running', 'Pause', 'Running', 'Pause']);
  // Goes on from the pause rather than beginning anew: the fourth block adds one line, with no
  // `STOP` before it.
  driver.startVM();
  await pass(50);
  expect(robot.lines).toHaveLength(4);
  expect(events.at(-1)).toBe('Running');
  driver.stopVM();
  expect(highlighter.reset).toHaveBeenCalled();
});

/**
 * Read while the tests are being collected, because `it.each` needs the list to make one test per
 * example. The path counts from the directory in which the tests are started.
 */
const { blocks: examples } = JSON.parse(
  readFileSync('webapp/public/static/sample_files/sampleFilesDataDibbit.json', 'utf8'),
) as { blocks: { name: string; file: { workspace: string } }[] };

it.each(examples)('runs the example "$name"', async ({ file }) => {
  const warn = vi.fn();
  // All levels go to the same mock, so a message of any kind from the VM makes the example fail.
  setVMLog({ debug: warn, info: warn, warn, error: warn });
  robot.sensorValues.reset();
  // Something green stands before the robot: the traffic light waits for it.
  Object.assign(robot.sensorValues.eye, { proximity: 200, hue: 120 });
  // Both are awaited together, since the load can finish only while the clock moves.
  await Promise.all([driver.setVMCode(file.workspace), pass(40)]);
  driver.startVM();
  await pass(3000);
  // Examples differ in what they do, so any line to the robot or any printed text counts as a sign
  // that the program ran.
  expect(robot.lines.length + printed().length).toBeGreaterThan(0);
  expect(warn).not.toHaveBeenCalled();
});
