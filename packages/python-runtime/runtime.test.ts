/*
 * Runs small Python programs in a loaded runtime and checks what they print, what they send and
 * how they end. One runtime is shared from test to test, so a run that leaves something behind can
 * break a later one; the tests that drive Python to a breakdown load their own. `run` puts an
 * import line before the code and answers the robot's requests, while `stopInTheMiddle` and `play`
 * steer a started program by hand. Tests that need a clock of their own fake it, and the real one
 * comes back after each test.
 */
import { afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import { pass, until } from '../../tests/clock';
import {
  loadPythonRuntime,
  type PrintAction,
  type PythonRuntime,
  PyWorkerPrintColorEnum,
  printedText,
  type RobotMessage,
} from '.';

/**
 * `move` waits for an answer and returns its value, so it stands for any call that holds up a
 * program. `honk` sends the same command without waiting, which lets a program report something
 * even where it could not wait.
 */
const robot = `
from pelmora_runtime import *
def move(name):
    return request("Move", name=name)["value"]
def honk(name):
    send("Move", name=name)
`;
/**
 * Shared because loading takes seconds. A test that exhausts Python's stack or memory should load
 * its own instead.
 */
let python: PythonRuntime;
beforeAll(async () => {
  python = await loadPythonRuntime();
});

// Runs after a failed test too. A faked clock left in place would stall the tests that wait in
// real time, such as those that use `vi.waitFor`.
afterEach(() => void vi.useRealTimers());

const program = (code: string) => ({ code: `from robot import *\n${code}`, modules: { robot } });
const run = (code: string) =>
  python.run(program(code), ({ command, uuid, name }, running) => {
    // Only a request has a `uuid`; what `honk` sends has none and gets no answer. The "!" shows
    // how often a value made the trip: `move(move("a"))` gives "a!!".
    if (command === 'Move' && uuid) running.receive({ command: 'CommandResult', uuid, value: `${name}!` });
  });

describe('calls that wait', () => {
  // Each case puts the wait behind another kind of call. In the constructor case `__init__` turns
  // "a" into "a!", and `__call__` sends that again for "a!!". The last case has no wait at all:
  // there Python itself calls the property, the generator and the sort key, and these must still
  // work as ordinary functions.
  it.each([
    ['at top level', 'print(move("a"))', 'a!'],
    ['in a function with defaults', 'def f(a="a", *, b="b"):\n return move(a + b)\nprint(f())', 'ab!'],
    [
      'in constructors and inherited methods',
      'class A:\n def __init__(s): s.v = move("a")\nclass B(A):\n def __init__(s): super().__init__()\n def __call__(s): return move(s.v)\nprint(B()())',
      'a!!',
    ],
    [
      'in a closure',
      'def f():\n n = "a"\n def g():\n  nonlocal n\n  n = move(n)\n g()\n return n\nprint(f())',
      'a!',
    ],
    ['in a comprehension and a formatted text', 'print([f"{move(n)}" for n in "ab"])', "['a!', 'b!']"],
    ['in a lambda', 'f = lambda n="a": move(n)\nprint(f())', 'a!'],
    [
      'behind a decorator',
      'import functools\ndef twice(f):\n @functools.wraps(f)\n def g(): return f() + f()\n return g\n@twice\ndef h(): return move("a")\nprint(h())',
      'a!a!',
    ],
    ['as time.sleep', 'import time\ntime.sleep(30)\nprint(now())', '30.0'],
    [
      'beside what Python calls itself',
      'class P:\n @property\n def x(s): return 1\n @x.setter\n def x(s, v): pass\ndef g():\n yield P().x\nprint(sorted([2, *g()], key=lambda n: -abs(n)), next(iter([]), 0))',
      '[2, 1] 0',
    ],
  ])('%s', async (_, code, printed) => {
    expect(await run(code)).toMatchObject({ end: { reason: 'finished' }, output: `${printed}\n` });
  });

  // Each program binds the name of a Python builtin in another way (def, class, import,
  // assignment, parameter, loop, lambda, pattern) to something that waits. The call must reach the
  // program's own object and still be able to wait, so each prints "a!".
  it.each([
    ['a function', 'def next(): return move("a")\nprint(next())'],
    ['a class', 'class vars:\n def __init__(s): s.v = move("a")\nprint(vars().v)'],
    ['an import', 'from robot import move as dir\nprint(dir("a"))'],
    ['a value', 'eval = move\nprint(eval("a"))'],
    ['a parameter', 'def f(exec): return exec("a")\nprint(f(move))'],
    ['a loop', 'for globals in [move]: print(globals("a"))'],
    ['a lambda', 'locals = lambda: move("a")\nprint(locals())'],
    ['a pattern', 'match move:\n case next: print(next("a"))'],
  ])("under one of Python's own names: %s", async (_, code) => {
    expect(await run(code)).toMatchObject({ end: { reason: 'finished' }, output: 'a!\n' });
  });

  // The methods `next` and `vars` belong to `Trip` alone, so the bare names in `f` are still the
  // builtins. `next` on an empty iterator raises StopIteration, and `vars()` must then give the
  // locals of `f` as the program wrote them: `{'x': 1}` and nothing added by the runtime.
  it("leaves Python's own meaning to a name that the program uses for something else elsewhere", async () => {
    const code =
      'class Trip:\n def next(s): return move("a")\n def vars(s): pass\ndef f():\n x = 1\n try: next(iter([]))\n except StopIteration: return vars()\nprint(Trip().next(), f())';
    expect(await run(code)).toMatchObject({ end: { reason: 'finished' }, output: "a! {'x': 1}\n" });
  });
});

it.each([
  ['x = 1\ndef f():\n  return 1 / 0\nf()', 'ZeroDivisionError', 4],
  ['x = (\nif', 'SyntaxError', 2],
  ['await move("a")', 'SyntaxError', 2],
  ['\nmove()', 'TypeError', 3],
  ['def t():\n  sleep(1)\n  nothing\nstart_thread(t)\nwhile True: sleep(1)', 'NameError', 4],
  ['def g():\n  yield move("a")\nlist(g())', 'RuntimeError', 3],
  ['def f(): f()\nf()', 'RecursionError', 2],
  ['def f():\n  f()\nf()', 'RecursionError', 3],
  ['input()', 'RuntimeError', 2],
])("an error names the program's own line: %j", async (code, name, line) => {
  const { end } = await run(code);
  expect(end).toMatchObject({ reason: 'error', error: { name, line } });
  // The whole end is searched, traceback included, so that neither the runtime's file nor its
  // inner names for the program's functions show up in what a user reads.
  expect(JSON.stringify(end)).not.toMatch(/twin|pelmora_runtime/);
});

// These programs go to the runtime without the import line, so the expected lines are those of the
// code as written.
it.each([
  ['class A:\n def __str__(self):\n  return str(self)\nprint("a")\nprint(A())', 'RecursionError', 3],
  ['def f(n):\n return sorted([1], key=f)\nprint("a")\nf(1)', 'RecursionError', 2],
  ['print("a")\nb = []\nwhile True:\n b.append([0] * 50)', 'MemoryError', 4],
  ['print("a")\nb = "b"\nwhile True:\n b = b + b', 'MemoryError', 4],
])('a program that takes all the room that Python has is told its own line: %j', async (code, name, line) => {
  // A fresh runtime for each case, because the program uses up its stack or memory and the shared
  // one must stay usable.
  const { end, output } = await (await loadPythonRuntime()).run({ code, timeLimit: 1000 });
  // Between the heading and the error's name only frames of main.py may stand, and at least one of
  // them must.
  const traceback = expect.stringMatching(
    new RegExp(`^Traceback.*\n(  File "main.py", line \\d+, in .*\n)+${name}\\b`),
  );
  expect(end).toEqual({ reason: 'error', error: { name, line, traceback, message: expect.any(String) } });
  // What was printed before the breakdown must still arrive.
  expect(output).toBe('a\n');
});

it('a program that breaks down is told its own line after another has caught its want of memory', async () => {
  const runtime = await loadPythonRuntime();
  const caught = 'b = "b"\ntry:\n while True:\n  b = b + b\nexcept MemoryError:\n b = ""';
  expect((await runtime.run({ code: caught, timeLimit: 1000 })).end).toEqual({ reason: 'finished' });
  const { end } = await runtime.run({
    code: 'class A:\n def __str__(self):\n  return str(self)\nprint(A())',
  });
  expect(end).toMatchObject({ reason: 'error', error: { name: 'RecursionError', line: 3 } });
});

// Halves go up, towards positive infinity: 4.5 gives 5 and -2.5 gives -2, where Python's `round`
// would give 4 for the first. -0.2 must print as 0 without a sign, and infinity must not raise an
// error. The cut to five characters only shortens 1e300.
it('rounds what it prints as blocks do', async () => {
  const values =
    '(4.5, 0), (2.5, 0), (-2.5, 0), (-0.2, 0), (0.125, 2), (7, 1), (1e300, 0), (float("inf"), 0)';
  const { output } = await run(`print(*(printed(*each)[:5] for each in (${values})))`);
  expect(output).toBe('5 3 -2 0 0.13 7.0 10000 inf\n');
});

// `busy` never waits, yet the timer at 0.01 s and the handler's sleep of 0.02 s must get their
// turns, in that order. `stop_program` has to pass through the bare `except`, so "too late" is not
// printed, and the run counts as finished although `busy` is still looping.
it('lets threads, timers and events take turns, also beside an endless loop', async () => {
  const { output, end } = await run(`
def busy():
    while True: pass
def handler():
    sleep(0.02)
    print("handled")
message = Event(handler)
start_thread(busy)
call_later(0.01, print, ("timer",))
message.broadcast_and_wait()
try:
    stop_program()
except:
    print("too late")
`);
  expect([output, end.reason]).toEqual(['timer\nhandled\n', 'finished']);
});

/** Begins the program, and stops it once it has told the robot "go". Answers all that is heard of it. */
async function stopInTheMiddle(code: string) {
  const heard: unknown[] = [];
  // A robot's message is kept by its name and a print by its actions. The listener goes on filling
  // the same array after the return, so a caller can look later for anything that came after Stop.
  const running = python.start(program(code), ({ name, actions }) => heard.push(name ?? actions));
  await vi.waitFor(() => expect(heard).toContain('go'));
  running.stop();
  expect(await running.ended).toEqual({ reason: 'stopped' });
  return heard;
}

/**
 * Keeps the program alive and waiting after "go", so that Stop finds it in the middle.
 */
const wait = 'honk("go")\nwhile True: sleep(1)';

describe('after Stop nothing of a program runs', () => {
  // No part of it may get to the robot, to the console or into the next run, and none may hold up the worker.
  const late = 'import math\ndef late(*_):\n honk("late")\n print("late")\n math.pi = 3\n';

  // Each case has code that Python would run while a program is being taken down. In the
  // destructor case `a` goes by its reference count, but `b` refers to itself and goes only when
  // the garbage collector finds the cycle.
  it.each([
    ['a finally', 'honk("go")\ntry:\n while True: pass\nfinally: late()'],
    ['an except that goes on', 'honk("go")\nwhile True:\n try: sleep(1)\n except: late()'],
    ['a finally that waits', 'honk("go")\ntry: sleep(9)\nfinally:\n while True:\n  sleep(0)\n  late()'],
    [
      'the end of a with block',
      'class A:\n def __enter__(s): honk("go")\n def __exit__(s, *_): late()\nwith A(): sleep(9)',
    ],
    ['a generator', `def f():\n try: yield\n finally: late()\ng = f()\nnext(g)\n${wait}`],
    ['a destructor', `class A:\n def __del__(s): late()\na = A()\nb = A()\nb.b = b\n${wait}`],
    ['a weak reference', `import weakref\nclass A: pass\na = A()\nr = weakref.ref(a, late)\n${wait}`],
    [
      'a thread',
      'def f():\n try: sleep(9)\n finally: late()\nstart_thread(f)\nsleep(0.01)\nhonk("go")\nsleep(9)',
    ],
    [
      'a thread that the program has stopped',
      `def f():\n try: sleep(9)\n finally: late()\nt = start_thread(f)\nsleep(0.01)\nt.stop()\n${wait}`,
    ],
    [
      'a callback of the event loop',
      `import asyncio\nasyncio.new_event_loop().call_later(0.1, late)\n${wait}`,
    ],
  ])('%s', async (_what, code) => {
    const heard = await stopInTheMiddle(late + code);
    // In virtual time that waits on, nothing that comes by the computer's clock would get in.
    const next = await python.run({
      code: 'import math, time\ntime.sleep(0.2)\nprint(math.pi)',
      virtualTime: false,
    });
    // `heard` is compared only after the next run, which sleeps longer than the 0.1 s of the event
    // loop's callback. The three values cover the three ways out for `late`: a message or print of
    // the stopped run, text in the next run's console, and a changed `math.pi`.
    expect([heard, next.output, next.messages]).toEqual([['go'], '3.141592653589793\n', []]);
  });
});

/** Two of them are more than Python's memory. */
describe('has room for the next program after large ones', () => {
  // Each case holds the large list in another place: a variable, a running loop, a thread and an
  // event of 2**24 entries each, a cache in `typing`, and modules that outlive a program.
  it.each([
    ['were stopped', 'honk("go")\na = [0] * 2**25\nsleep(9)'],
    ['were stopped in a loop over much', 'honk("go")\nfor a in [0] * 2**25: sleep(1)'],
    [
      'were stopped with threads and events',
      'honk("go")\ndef f(a):\n while True: sleep(1)\nstart_thread(f, ([0] * 2**24,))\nEvent(f, ([0] * 2**24,)).broadcast()\nsleep(9)',
    ],
    [
      'had classes that Python remembers',
      'honk("go")\nimport typing\nclass A: pass\nlist = typing.List[A]\na = [0] * 2**25\nsleep(9)',
    ],
    [
      'had changed Python',
      'honk("go")\nimport math\nmath.a = [0] * 2**25\nprint.__self__.a = math.a\nsleep(9)',
    ],
  ])('%s', async (_what, code) => {
    // The second round is the test. If the first list were still held, the second would end in a
    // MemoryError, and `stopInTheMiddle` accepts only "stopped".
    for (let times = 0; times < 2; times++) await stopInTheMiddle(code);
  });

  // Here the list hangs on the program's own remains. `f` refers to the globals that hold both `f`
  // and `a`, a cycle that reference counts alone do not free; in the failed case the error's
  // traceback holds the frame with the argument.
  it.each([
    ['finished', 'a = [0] * 2**25\ndef f(): return a'],
    ['failed', 'def f(a): 1 / 0\nf([0] * 2**25)'],
  ])('%s', async (reason, code) => {
    // "failed" is only this table's label, not a reason that a run ends with, so that case is
    // compared by its error.
    for (let times = 0; times < 2; times++)
      expect((await run(code)).end).toMatchObject(
        reason === 'failed' ? { error: { name: 'ZeroDivisionError' } } : { reason },
      );
  });
});

it.each([
  ['its names', 'a = crowd'],
  ['a module', 'import math\nmath.a = crowd'],
])(
  '20,000 destructors that are refused after the end do not hold up the next program: held by %s',
  async (_by, hold) => {
    // Measures a whole run and insists that it finished, so a run cut short cannot pass for a fast
    // one.
    const time = async (code: string) => {
      const start = performance.now();
      expect((await run(code)).end).toEqual({ reason: 'finished' });
      return performance.now() - start;
    };
    const made = await time(`class A:\n def __del__(s): pass\ncrowd = [A() for i in range(20000)]\n${hold}`);
    // To describe each takes a hundred times as long as to make it.
    expect(await time('')).toBeLessThan(20 * made);
  },
);

// The instance is dropped at once, so `__del__` runs during the program. Python cannot raise an
// error from there and only reports it, and that report must reach the console with the program's
// line.
it('tells what goes wrong in a destructor while the program runs', async () => {
  const { output } = await run('class A:\n def __del__(s): 1 / 0\nA()');
  expect(output).toMatch(/line 3, in __del__.*ZeroDivisionError/s);
});

// `look` runs once before any change, and its values for mean, recursion limit and `oct` are the
// standard for later. The random number is left out of that comparison: `change` seeds with 1 both
// times, so two equal numbers would mean that the seed had survived into the next run.
it('a program finds Python as if none had run before it', async () => {
  const look =
    'import random, sys, statistics\nprint(random.random(), statistics.mean([1, 3]), sys.getrecursionlimit(), oct(8))';
  const { output } = await run(look);
  const change =
    'import builtins, random, sys, statistics\nrandom.seed(1)\nsys.setrecursionlimit(99)\nstatistics.mean = builtins.oct = None';
  const lines = [];
  for (let times = 0; times < 2; times++) {
    expect((await run(change)).end).toEqual({ reason: 'finished' });
    lines.push((await run(look)).output);
  }
  const [first, second] = lines.map((line) => line.split(' '));
  expect(first!.slice(1)).toEqual(output.split(' ').slice(1));
  expect(first![0]).not.toBe(second![0]);
});

// The second run takes `compile` away before it imports `calendar`. It can print "loaded" only if
// the import does not need that function again after the first run.
it('a program that is started again does not wait until its imports are compiled', async () => {
  const load = 'import calendar\nprint("loaded")';
  await run(load);
  expect((await run(`import builtins\nbuiltins.compile = None\n${load}`)).output).toBe('loaded\n');
});

it('steps from block to block, and reports the variables', async () => {
  vi.useFakeTimers();
  const heard: RobotMessage[] = [];
  const code = 'highlight_block("a")\nn = [1]\nhighlight_block("b")\nn.append(2)\nhighlight_block("c")';
  const running = python.start({ code, stepping: true, reportsValues: true }, (message) =>
    heard.push(message),
  );
  const last = (command: string) => heard.findLast((message) => message.command === command);
  await pass(200);
  // State 2 is `queued`: the program is held before block "a" and has not run what follows it.
  expect(last('HighlightUpdates')?.updates).toEqual([{ id: 'a', state: 2 }]);
  running.step();
  await pass(200);
  expect(last('ValuesUpdate')?.variables).toEqual({ n: [1] });
  expect(last('HighlightUpdates')?.updates).toContainEqual({ id: 'b', state: 2 });
  expect(heard.filter(({ command }) => command === 'Paused')).toHaveLength(2);
  running.resume();
  await running.ended;
  // `resume` lets the rest run without further steps, so this also checks that the values are
  // reported at the end, with the 2 that was appended after block "b".
  expect(last('ValuesUpdate')?.variables).toEqual({ n: [1, 2] });
});

// The main thread is held at "a" while the other still has part of its 0.1 s to sleep, so a pause
// alone is not yet a standstill. That is told once the second thread is held at "b" too, and told
// once only.
it('tells when no thread does anything before the next step', async () => {
  vi.useFakeTimers();
  const heard: RobotMessage[] = [];
  const code = `from pelmora_runtime import *
def other():
    sleep(0.1)
    highlight_block("b")
start_thread(other)
highlight_block("a")`;
  const running = python.start({ code, stepping: true }, (message) => heard.push(message));
  const told = () => heard.flatMap(({ command, isOn }) => (command === 'Standstill' ? [isOn] : []));
  await pass(90);
  expect([heard.some(({ command }) => command === 'Paused'), told()]).toEqual([true, []]);
  await until(() => told().length > 0);
  expect(told()).toEqual([true]);
  running.resume();
  await running.ended;
});

describe("in the host's time", () => {
  // Plays the host: each "MomentOver" is answered with another quarter of a second, until
  // `moments` of them have come and the program is stopped. `rests` collects how long the program
  // said it would only wait.
  const play = async (code: string, moments: number) => {
    const rests: number[] = [];
    let output = '';
    let asked: RobotMessage | undefined;
    const running = python.start({ ...program(code), virtualTime: 'host' }, (message) => {
      if (message.command === 'PrintUpdate') output = printedText(message.actions as PrintAction[], output);
      if (message.command === 'Move') asked = message;
      if (message.command !== 'MomentOver') return;
      rests.push(Number(message.rest));
      if (rests.length < moments) pass();
      else running.stop();
    });
    /** The host's second message comes later than its first. */
    const pass = () => {
      // The request goes back unchanged as its own answer, since these programs do not use the
      // value. It goes before the next Moment, so the program has its answer when time moves on.
      if (asked) running.receive(asked);
      asked = undefined;
      setTimeout(() => running.receive({ command: 'Moment', id: rests.length, seconds: 0.25 }), 2);
    };
    pass();
    const { reason } = await running.ended;
    return { reason, output, rests };
  };

  it('a wait is over when the host says so, and short waits add up, whatever is reckoned between them', async () => {
    const work = 'for i in range(50): pass';
    const code = `for n in range(16):\n  ${work}\n  sleep(1 / 32)\nprint(now())\nsleep(0.375)\nprint(now())`;
    // The moments end at 0.25, 0.5 and 0.75. Eight waits of 1/32 fill the first, and the ninth has
    // just begun: rest 1/32. At 0.5 the wait of 0.375 begins, and at 0.75 there is 0.125 of it
    // left. All these fractions are exact in binary, so they can be compared without tolerance.
    expect(await play(code, 100)).toEqual({
      reason: 'finished',
      output: '0.5\n0.875\n',
      rests: [1 / 32, 0.375, 0.125],
    });
  });

  it('a wait after a move takes its full time', async () => {
    const code = 'sleep(0.25)\nfor n in range(4):\n  request("Move")\n  sleep(0.5)\n  print(now())';
    // Each round takes 0.75: one moment of 0.25 until the answer is in, then the full 0.5. The
    // first ends at 0.25 + 0.25 + 0.5 = 1.0.
    expect((await play(code, 100)).output).toBe('1.0\n1.75\n2.5\n3.25\n');
  });

  // None of these programs ever rests, so the runtime itself has to break off and report
  // "MomentOver". Otherwise `play` would never count to ten and stop them.
  it.each([
    ['reckons without end', 'while True: pass'],
    ['waits for no time at all', 'while True: sleep(0)'],
    ['prints without end', 'while True: print("a")'],
  ])('a program that %s holds up nothing', async (_what, code) => {
    expect((await play(code, 10)).rests).toHaveLength(10);
  });

  it('a slow computer changes nothing', async () => {
    // `iter` calls the lambda until it returns False, so each round burns `slowness` seconds of
    // reckoning; with 0 it ends at the first call. Output and rests must be equal both times,
    // since only the host moves the program's clock.
    const onComputer = (slowness: number) => {
      const work = `t = monotonic()\n  sum(1 for _ in iter(lambda: monotonic() - t < ${slowness}, False))`;
      const code = `for n in range(20):\n  sleep(1 / 32)\n  ${work}\n  for i in range(50): pass\nprint(now())`;
      return play(`from time import monotonic\n${code}`, 99);
    };
    expect(await onComputer(0.12)).toEqual(await onComputer(0));
  });
});

it('a program that prints without end waits for a page that is busy', async () => {
  vi.useFakeTimers();
  let printed = 0;
  const running = python.start({ code: 'while True: print("a")', hasListener: true }, ({ actions }) => {
    printed += ((actions ?? []) as unknown[]).length;
  });
  const pause = async () => {
    for (let turn = 0; turn < 20; turn++) await pass(20);
  };
  await pause();
  const before = printed;
  expect(before).toBeGreaterThan(0);
  await pause();
  // With no "Heard" the count must stand still through a whole second pause, not merely grow more
  // slowly.
  expect(printed).toBe(before);
  running.receive({ command: 'Heard' });
  await pause();
  expect(printed).toBeGreaterThan(before);
  running.stop();
});

// The listener moves the faked clock on by two seconds when it hears "a". The program sees that in
// its next line only if the text left during `print`; text held back until the step's end would
// make it print False.
it('lets printed text out at once, and not when the step is over', async () => {
  vi.useFakeTimers();
  const code = 'from time import monotonic\nt = monotonic()\nprint("a")\nprint(monotonic() - t > 1)';
  const heard: unknown[] = [];
  await python.start({ code }, ({ actions }) => {
    heard.push(...((actions ?? []) as { text?: string }[]).flatMap(({ text }) => text ?? []));
    // The program sees by its clock that somebody has heard it.
    vi.advanceTimersByTime(2000);
  }).ended;
  expect(heard).toEqual(['a', 'True']);
});

it('reads typed lines', async () => {
  const { output } = await python.run(
    { code: 'print("Hi", input("Name? "))', canInput: true },
    (message, running) => {
      if (message.command === 'InputWanted') running.receive({ command: 'Input', text: 'Ada' });
    },
  );
  // The prompt comes first because `input` is called before `print` has its arguments. The typed
  // text is not echoed, and the prompt ends without a line break.
  expect(output).toBe('Name? Hi Ada\n');
});

it('numbers the colours as the page does', async () => {
  // A numeric enum also maps its numbers back to names, so its values hold both. The number keys
  // come first and in ascending order, which leaves the names sorted by number once the numbers
  // are filtered out.
  const names = Object.values(PyWorkerPrintColorEnum).filter((name) => typeof name === 'string');
  expect((await run('print(*PRINT_COLORS)')).output).toBe(`${names.join(' ')}\n`);
});
