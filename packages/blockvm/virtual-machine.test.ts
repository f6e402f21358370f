/*
 * Runs small programs on a real VirtualMachine under a pretended clock and compares what their
 * scripts noted with what was expected. Nested block calls describe the scripts, install turns
 * them into a target and loads the test extension with it, and start also sets the program going.
 * The blocks of that extension and the tests share the variables notes, moves and condition, which
 * are reset before each test. A block that waits leaves its promise in moves, so a test decides by
 * hand when and how the script goes on.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { pass } from '../../tests/clock';
import type { BlockUtility } from './engine/block-utility';
import type { BlockGlow } from './engine/runtime-events';
import type { BlockArgs, MutationRecord } from './engine/types';
import { BROADCAST_MESSAGE_TYPE } from './engine/variable';
import { BlockType, type Extension, type ExtensionInfo } from './extension-support/types';
import { type BlockNode, block, buildProgram } from './program-builder';
import { setVMLog } from './util/log';
import { VirtualMachine } from './virtual-machine';

const warn = vi.fn();
/** What the scripts did, in order. */
let notes: unknown[] = [];
/** Moves of the pretended robot that are still under way. */
let moves: { end(value?: unknown): void; fail(error?: unknown): void }[] = [];

class TestBlocks implements Extension {
  getInfo(): ExtensionInfo {
    const command = (opcode: string, func: string) => ({ opcode, func, blockType: BlockType.COMMAND });
    // Scripts name these blocks with the extension id in front, as in orvaneDibbitBlocks_note. The
    // command "move" and the reporter "ask" run the same method, so both leave an entry in moves,
    // and for "ask" the value given to end becomes the answer.
    return {
      id: 'orvaneDibbitBlocks',
      blocks: [
        { opcode: 'dibbit_events_when_started', blockType: BlockType.EVENT },
        { opcode: 'when_true', blockType: BlockType.HAT, func: 'isTrue' },
        command('note', 'note'),
        command('move', 'move'),
        command('broken', 'fail'),
        { opcode: 'ask', blockType: BlockType.REPORTER, func: 'move' },
      ],
    };
  }
  /**
   * Reads the variable anew at each call, so a test can change the condition while the program
   * runs.
   */
  isTrue = () => condition;
  note({ TEXT }: BlockArgs): void {
    notes.push(TEXT);
  }
  move(_args: BlockArgs, _util: BlockUtility): Promise<unknown> {
    // The promise stays open until a test calls end or fail on the entry, in the order in which
    // the blocks were reached: moves[0] belongs to the first.
    return new Promise((end, fail) => void moves.push({ end, fail }));
  }
  fail(): void {
    throw new Error('no');
  }
}

let condition = false;
let vm: VirtualMachine;
const started = () => block('orvaneDibbitBlocks_dibbit_events_when_started');
const note = (text: string | number | BlockNode) => block('orvaneDibbitBlocks_note', { TEXT: text });
const move = () => block('orvaneDibbitBlocks_move');
/**
 * The field that names the variable with the id x, for blocks that read, set or count with it.
 */
const x = { VARIABLE: { id: 'x' } };

/**
 * The record hands over the class itself, not an instance. The target is returned so that a test
 * can add variables or click on its blocks before anything runs.
 */
async function install(...scripts: BlockNode[][]) {
  const target = buildProgram(vm.runtime, ...scripts);
  const record = { id: 'orvaneDibbitBlocks', load: async () => TestBlocks };
  await vm.installTargets([target], record, true);
  return target;
}

/**
 * For programs that need no more preparation. Tests that must create a message first call install
 * and then projectStart themselves.
 */
async function start(...scripts: BlockNode[][]) {
  const target = await install(...scripts);
  vm.projectStart();
  return target;
}

// The timers are replaced before the machine is built, so that what it schedules obeys the test.
// Warnings and errors go to the same mock, which outlives a single test and therefore has to be
// emptied here.
beforeEach(() => {
  vi.useFakeTimers();
  notes = [];
  moves = [];
  condition = false;
  warn.mockClear();
  setVMLog({ debug: () => {}, info: () => {}, warn, error: warn });
  vm = new VirtualMachine();
});
// The machine is taken out before the real timers return, while the functions it scheduled with
// are still in place.
afterEach(() => {
  vm.clear();
  vi.useRealTimers();
});

describe('scripts', () => {
  it('run side by side, in the order in which they stand', async () => {
    // The first script runs until it ends before the second gets its turn, hence a, b, c and not
    // a, c, b.
    await start([started(), note('a'), note('b')], [started(), note('c')]);
    await pass(20);
    expect(notes).toEqual(['a', 'b', 'c']);
  });

  it('wait for a command and take the answer of a reporter', async () => {
    // Here moves[0] is the command and moves[1] the reporter inside the slot of a note. That note
    // runs only once its slot has a value, and it takes 42 as a number, not as text. The long
    // passes show that waiting alone never lets the script go on.
    await start([started(), move(), note('moved'), note(block('orvaneDibbitBlocks_ask')), note('end')]);
    await pass(1000);
    expect(notes).toEqual([]);
    moves[0]?.end();
    await pass(1000);
    expect(notes).toEqual(['moved']);
    moves[1]?.end(42);
    await pass(20);
    expect(notes).toEqual(['moved', 42, 'end']);
  });

  it('evaluate each slot once, also when one of them has to wait', async () => {
    const changes = block('control_get_counter');
    await start([
      started(),
      block('control_incr_counter'),
      note(block('operator_join', { STRING1: changes, STRING2: block('orvaneDibbitBlocks_ask') })),
    ]);
    await pass(20);
    moves[0]?.end('!');
    await pass(20);
    expect(notes).toEqual(['1!']);
    // Had the slots been evaluated again after the wait, "ask" would have left a second entry
    // here.
    expect(moves).toHaveLength(1);
  });

  it('go on after a block that fails, with a warning', async () => {
    await start([started(), block('orvaneDibbitBlocks_broken'), move(), note('still here')]);
    await pass(20);
    // A rejection without a reason must count as a failure too. Together with the block that
    // throws at once this makes two warnings.
    moves[0]?.fail(undefined);
    await pass(20);
    expect(notes).toEqual(['still here']);
    expect(warn).toHaveBeenCalledTimes(2);
  });

  it('go on when somebody who watches them fails', async () => {
    vm.runtime.on('PROJECT_RUN_START', () => {
      throw new Error('not drawn');
    });
    await start([started(), block('control_wait', { DURATION: 0.1 }), note('still here')]);
    // The error of the listener comes out where the clock is moved on, so it is not swallowed, yet
    // the script has to survive it and finish its wait.
    await expect(pass(200)).rejects.toThrow('not drawn');
    await pass(200);
    expect(notes).toEqual(['still here']);
  });

  it('stay stopped when a command ends later', async () => {
    await start([started(), move(), note('too late')]);
    await pass(20);
    vm.stopAll();
    // The command fails only after the stop. The script is gone by then, so neither the next note
    // nor a warning may follow.
    moves[0]?.fail(undefined);
    await pass(100);
    expect(notes).toEqual([]);
    expect(warn).not.toHaveBeenCalled();
  });

  it('start at a click on them, and stop at the next', async () => {
    const { blocks } = await install([note('a'), move(), note('never')]);
    const click = { element: 'stackclick', blockId: blocks.getScripts()[0] };
    // Null and a click without a block id have to be ignored. The first full click starts the
    // script, which notes "a" and waits in the move; the second stops it there, so ending the move
    // later brings no further note.
    for (const event of [null, { element: 'stackclick' }, click, click]) {
      blocks.blockEditorListen(event);
      await pass(20);
    }
    moves[0]?.end();
    await pass(20);
    expect(notes).toEqual(['a']);
  });

  it('tell once that they run and once that the last has ended', async () => {
    const events: string[] = [];
    vm.runtime.on('PROJECT_RUN_START', () => events.push('start'));
    vm.runtime.on('PROJECT_RUN_STOP', () => events.push('stop'));
    await start([started(), block('control_wait', { DURATION: 0.1 })], [started(), move()]);
    // After 200 ms the script with the wait of 0.1 seconds is over, but the other still waits for
    // its move, so no stop may be told yet.
    await pass(200);
    expect(events).toEqual(['start']);
    moves[0]?.end();
    await pass(20);
    expect(events).toEqual(['start', 'stop']);
    // Once nothing runs, the machine must not leave a timer ticking.
    expect(vi.getTimerCount()).toBe(0);
  });
});

describe('loops and decisions', () => {
  const times = (count: number | string, ...body: BlockNode[]) =>
    block('control_repeat', { TIMES: count, SUBSTACK: body });

  // 2.5 gives three passes. Zero, a negative count and a text that is no number give none, and the
  // script still goes on to its end.
  it.each([
    [3, 3],
    [2.5, 3],
    [0, 0],
    [-1, 0],
    ['many', 0],
  ])('repeats %s times', async (count, passes) => {
    await start([started(), times(count, note('pass')), note('end')]);
    await pass(100);
    expect(notes).toEqual([...Array(passes).fill('pass'), 'end']);
  });

  it('leaves time between the passes of a loop, to the page and to other scripts', async () => {
    await start([started(), block('control_forever', { SUBSTACK: [note('a')] })], [started(), note('b')]);
    await pass(1000);
    // More than 50 notes in 1000 ms means less than 20 ms for a pass on average, and fewer than
    // 210 means nearly 5 ms or more. A loop without pauses would never let the clock get this far.
    expect(notes.length).toBeGreaterThan(50);
    expect(notes.length).toBeLessThan(210);
    expect(notes).toContain('b');
  });

  it('counts with its own index', async () => {
    const target = await start([
      started(),
      block('control_for_each', { VALUE: 2.5, SUBSTACK: [block('data_setvariableto', { VALUE: 9 }, x)] }, x),
      note('end'),
    ]);
    await pass(20);
    expect(notes).toEqual(['end']);
    expect(target.variables.get('x')?.value).toBe(9);
  });

  it('takes the first branch whose condition holds, else the last', async () => {
    const isBigger = (limit: number) =>
      block('operator_comparison', { NUM1: block('data_variable', {}, x), NUM2: limit }, { COMPARISON: '>' });
    const choice = block('control_if_elseif_else', {
      CONDITION1: isBigger(2),
      CONDITION2: isBigger(1),
      CONDITION3: isBigger(0),
      SUBSTACK1: [note('2')],
      SUBSTACK2: [note('1')],
      SUBSTACK3: [],
      SUBSTACK_ELSE: [note('else')],
    });
    // At first x is not above 0, so the else branch runs. After adding 2, the test x > 2 fails and
    // x > 1 holds, which notes "1". The third condition, x > 0, holds as well but comes too late.
    await start([started(), choice, block('data_changevariableby', { VALUE: 2 }, x), choice, note('end')]);
    await pass(20);
    expect(notes).toEqual(['else', '1', 'end']);
  });

  it('keeps the page responsive while a script only computes', async () => {
    // Only the real clock can show how long the loop keeps the thread to itself.
    vi.useRealTimers();
    // So many passes cannot finish during the test. The timeouts below and the other script get
    // their turn only if the machine interrupts the loop.
    const busy = block('control_for_each', { VALUE: 1e12, SUBSTACK: [] }, x);
    await start([started(), busy], [started(), note('other')]);
    const waits: number[] = [];
    for (let i = 0, last = performance.now(); i < 11; i += 1) {
      await new Promise((next) => setTimeout(next, 0));
      waits.push(performance.now() - last);
      last = performance.now();
    }
    vm.stopAll();
    // The middle one, and not too strictly: this machine may have other things to do.
    expect(waits.sort((a, b) => a - b)[5]).toBeLessThan(200);
    expect(notes).toEqual(['other']);
  });
});

describe('My Blocks', () => {
  // The three lists are JSON inside strings. The id "n-id" is the key of the slot in a call, the
  // name "n" is what the argument reporter asks for, and the default is the text "7".
  const mutation = (proccode: string): MutationRecord => ({
    tagName: 'mutation',
    children: [],
    proccode,
    argumentids: '["n-id"]',
    argumentnames: '["n"]',
    argumentdefaults: '["7"]',
  });
  const n = () => block('argument_reporter_string_number', {}, { VALUE: 'n' });
  const define = (name: string, ...body: BlockNode[]) => [
    block('procedures_definition', { custom_block: block('procedures_prototype', {}, {}, mutation(name)) }),
    ...body,
  ];
  // Without a value the slot is left out altogether, which is what makes the default count.
  const call = (name: string, value?: number | BlockNode) =>
    block('procedures_call', value === undefined ? {} : { 'n-id': value }, {}, mutation(name));
  const less = (value: BlockNode) => block('operator_math', { NUM1: value, NUM2: 1 }, { MATH: '-' });

  it('take their inputs, call themselves and come back', async () => {
    const goesOn = block('operator_comparison', { NUM1: n(), NUM2: 0 }, { COMPARISON: '>' });
    const countdown = define(
      'count %n',
      block('control_if', {
        CONDITION: goesOn,
        SUBSTACK: [note(n()), call('count %n', less(n())), note(n())],
      }),
    );
    // Calling with 3 notes 3, 2 and 1 on the way down, does nothing at 0, and notes 1, 2 and 3 on
    // the way back, since each call keeps its own n. The second call, with 0, adds nothing.
    await start(countdown, [started(), call('count %n', 3), call('count %n', 0), note('end')]);
    await pass(20);
    expect(notes).toEqual([3, 2, 1, 1, 2, 3, 'end']);
  });

  it('use the default of an empty slot, and are left by "stop this script"', async () => {
    const stop = block('control_stop', {}, { STOP_OPTION: 'this script' });
    // The same stop block stands in both places. In the definition it leaves only that block, so
    // the caller still notes "end"; in the caller it ends the script before "no". The default
    // arrives as the text "7".
    await start(define('say', note(n()), stop, note('never')), [
      started(),
      call('say'),
      note('end'),
      stop,
      note('no'),
    ]);
    await pass(20);
    expect(notes).toEqual(['7', 'end']);
  });

  it.each([
    [false, 0, 20],
    [true, 100, 150],
  ])('with warp %s keep their turn for %d to %d ms, also in what they call', async (warp, least, most) => {
    const busy = block('control_for_each', { VALUE: 1e12, SUBSTACK: [] }, x);
    // Only the call of "outer" carries warp. The endless loop sits in "inner", whose call has
    // none, so the longer turn shows that warp reaches down into what is called.
    const outer = block('procedures_call', {}, {}, { ...mutation('outer'), warp });
    await start(define('outer', call('inner')), define('inner', busy), [started(), outer]);
    // Each look at the clock takes a millisecond.
    let now = 0;
    // The pretended clock goes up by one whenever it is read, so after a single timer "now" tells
    // how long the machine believed its turn to be: up to 20 without warp, over 100 with it.
    const clock = vi.spyOn(performance, 'now').mockImplementation(() => ++now);
    await vi.advanceTimersToNextTimerAsync();
    clock.mockRestore();
    expect(now).toBeGreaterThan(least);
    expect(now).toBeLessThan(most);
  });

  it('may call themselves for ever without holding the page or filling its memory', async () => {
    await start(define('again', call('again')), [started(), call('again')]);
    await pass(100);
    const depth = vm.runtime.threads[0]?.stack.length ?? 0;
    await pass(1000);
    // Only the growth between the two measurements counts. Fewer than 250 new entries in a second
    // means that the calls are spread over time instead of piling up in one turn.
    expect((vm.runtime.threads[0]?.stack.length ?? 0) - depth).toBeLessThan(250);
  });
});

describe('messages', () => {
  const go = { BROADCAST_OPTION: { id: 'go' } };
  const received = () => block('event_whenbroadcastreceived', {}, go);

  it('start the scripts that wait for them, and can wait for those', async () => {
    const target = await install(
      [received(), note('received'), move(), note('done')],
      [started(), block('event_broadcastandwait', {}, go), note('after')],
    );
    // The blocks know the message only by its id. Its variable has to be added between installing
    // and starting, which is why these tests do not use start.
    target.createVariable('go', 'Go', BROADCAST_MESSAGE_TYPE);
    vm.projectStart();
    await pass(50);
    // The sender must still be waiting here, because the script it woke has not passed its move.
    expect(notes).toEqual(['received']);
    moves[0]?.end();
    await pass(50);
    expect(notes).toEqual(['received', 'done', 'after']);
  });

  // The counter is shared by the scripts, so the limit holds for the whole exchange. With a limit
  // of 3 the notes are 1, 2 and 3, and the next blocks run after 1 and 2 only.
  const countUpTo = (limit: number, ...next: BlockNode[]) => [
    block('control_incr_counter'),
    note(block('control_get_counter')),
    block('control_if', {
      CONDITION: block('operator_lt', { OPERAND1: block('control_get_counter'), OPERAND2: limit }),
      SUBSTACK: next,
    }),
  ];

  it('may go to and fro between two scripts without holding the page', async () => {
    const come = { BROADCAST_OPTION: { id: 'come' } };
    const target = await install(
      [received(), ...countUpTo(500, block('event_broadcast', {}, come))],
      [block('event_whenbroadcastreceived', {}, come), ...countUpTo(500, block('event_broadcast', {}, go))],
      [started(), block('event_broadcast', {}, go)],
    );
    for (const id of ['go', 'come']) target.createVariable(id, id, BROADCAST_MESSAGE_TYPE);
    vm.projectStart();
    await pass(100);
    // Without pauses between the messages all 500 rounds would be over at once. Fewer than 50
    // notes in 100 ms shows that the exchange gives time away.
    expect(notes.length).toBeGreaterThan(5);
    expect(notes.length).toBeLessThan(50);
  });

  it('may begin the script anew that sends them, and whoever waits for it goes on', async () => {
    const call = block('event_broadcastandwait', {}, go);
    // The receiver sends the very message that started it, so it is begun anew at 1 and at 2 and
    // runs to its end at 3. The wait of the first sender must outlast these new beginnings.
    const target = await install([received(), ...countUpTo(3, call)], [started(), call, note('after')]);
    target.createVariable('go', 'go', BROADCAST_MESSAGE_TYPE);
    vm.projectStart();
    await pass(100);
    expect(notes).toContain('after');
  });
});

it('starts a hat with a condition each time that comes true, while the program runs', async () => {
  await start([block('orvaneDibbitBlocks_when_true'), note('true')]);
  // Only a change from false to true counts. The sequence has two of them, at the second and the
  // fifth value; the repeated true starts nothing.
  for (const value of [false, true, true, false, true]) {
    condition = value;
    await pass(20);
  }
  expect(notes).toEqual(['true', 'true']);
  // After the stop the same change from false to true must have no effect.
  vm.stopAll();
  condition = false;
  await pass(20);
  condition = true;
  await pass(20);
  expect(notes).toHaveLength(2);
});

describe('step by step', () => {
  it('runs one block for each step, then runs freely', async () => {
    const glows: BlockGlow[] = [];
    let held = 0;
    vm.runtime.on('BLOCK_GLOW', (glow) => glows.push(glow));
    vm.runtime.on('STEP_HELD', () => {
      held += 1;
    });
    await install([
      started(),
      block('control_repeat', { TIMES: 2, SUBSTACK: [note('a'), block('control_wait', { DURATION: 0.1 })] }),
      note('b'),
      note('c'),
    ]);
    // Step mode is switched on before the start, so that the script does not run away before the
    // first step.
    vm.runtime.enableStepMode();
    vm.projectStart();
    const step = async () => {
      vm.runtime.resumeStep();
      await pass(200);
    };
    await step();
    expect(notes).toEqual(['a']);
    expect(held).toBe(1);
    // Between steps no block is active, and the one that would run next is shown as queued.
    expect(glows.at(-1)).toEqual({ active: [], queued: [expect.stringContaining('control_wait')] });
    await step();
    expect(notes).toEqual(['a']);
    await step();
    expect(notes).toEqual(['a', 'a']);
    // The five steps are note, wait, note, wait and note "b". The hat and the loop itself use up
    // none. Each step lets 200 ms pass, enough for the wait of 0.1 seconds.
    await step();
    await step();
    expect(notes).toEqual(['a', 'a', 'b']);
    // With step mode off, a single resume lets the held script run to its end, and the glow is
    // cleared.
    vm.runtime.disableStepMode();
    vm.runtime.resumeStep();
    await pass(20);
    expect(notes).toEqual(['a', 'a', 'b', 'c']);
    expect(glows.at(-1)).toEqual({ active: [], queued: [] });
  });
});

describe('extensions', () => {
  it('can be asked for again after they could not be loaded', async () => {
    const target = buildProgram(vm.runtime, [started(), note('a')]);
    const offline = { id: 'orvaneDibbitBlocks', load: () => Promise.reject(new Error('offline')) };
    await expect(vm.installTargets([target], offline, true)).rejects.toThrow('offline');
    // The same extension id is loaded again here, so a failed attempt must not be remembered as
    // the final result.
    await start([started(), note('b')]);
    await pass(20);
    expect(notes).toEqual(['b']);
  });

  it('keep their blocks when a menu cannot be read', async () => {
    class BadMenu extends TestBlocks {
      /**
       * A number is no valid menu entry. It may cost one warning, but not the blocks of the
       * extension.
       */
      override getInfo = () => ({ ...super.getInfo(), menus: { odd: [7 as never] } });
    }
    await vm.extensionManager.loadExtension({ id: 'orvaneDibbitBlocks', load: async () => BadMenu });
    await start([started(), note('a')]);
    await pass(20);
    expect([notes, warn.mock.calls.length]).toEqual([['a'], 1]);
  });

  it('need an id of letters and digits', async () => {
    class Broken implements Extension {
      constructor(
        _runtime: unknown,
        private readonly id = 'with_underscore',
      ) {}
      getInfo(): ExtensionInfo {
        return { id: this.id };
      }
    }
    // The id of the record is a plain word. The refused one comes from getInfo, so that is the id
    // being checked. An underscore separates the extension from the block in names such as
    // orvaneDibbitBlocks_note.
    const record = { id: 'broken', load: async () => Broken };
    await expect(vm.installTargets([], record, true)).rejects.toThrow('Invalid extension id');
  });
});
