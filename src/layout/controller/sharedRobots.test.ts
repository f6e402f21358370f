/** Others use a robot too, and answers get lost: what the top bar says of it is true all the same, and it never drives without a word. */
import { afterEach, expect, it, vi } from 'vitest';
import { outcome, pass } from '../../../tests/clock';
import { setUpDesk } from '../../../tests/controllers/connected';
import type { CommandName, Trouble } from '../../../tests/controllers/device';
import { mibo1Image, OtherComputer, textInSlot } from '../../../tests/controllers/otherComputer';
import { switchLine } from '../../../tests/switchLine';
import type { LineId } from '../../lines/types';

/**
 * The line to switch to, then the type of the simulated device. Mibo comes twice because its
 * generations differ in language and in what the brain can tell.
 */
const robots = [
  ['kelda', 'Kelda'],
  ['torra', 'Torra'],
  ['mibo', 'Mibo'],
  ['mibo', 'Mibo2'],
  ['sarvik', 'Sarvik'],
  ['flenn', 'FlennController'],
] as const;

/** So many for each robot. */
const walks = 170;
const steps = 20;
/** Milliseconds until the next step. After the longest pause every answer has come, or is lost. */
const pauses = [15, 300, 900, 8000, 8000];
/**
 * Marks the steps after which a walk may judge whether the robot drives. Two of the five pauses
 * have this length.
 */
const longest = Math.max(...pauses);

/**
 * So few that a walk often returns to a text that a slot already holds.
 */
const texts = ['print(1)', 'print(2)', 'print(3)'];
/** Answers that get lost or come late, requests that get lost or are refused, and a cable that goes just then. */
const troubles: Trouble[] = ['torn', 'torn', 1300, 'silence', 'refuse', 'unplug'];
const starts: CommandName[] = ['FILE_LOAD', 'PLAY_SLOT'];
/**
 * Kept apart from the starts so that a walk can choose between the two lists first. Each start
 * command then gets about a quarter of the troubles, and each of these eleven about one in 22.
 */
const others: CommandName[] = [
  'SYS_FLAGS',
  'FILE_GET_INFO',
  'FILE_ERASE',
  'FILE_INIT',
  'FILE_WRITE',
  'FILE_EXIT',
  'QUERY1',
  'STOP_PROGRAM',
  'USER_SLOT_GET',
  'FLASH_ERASE',
  'FLASH_WRITE',
];

/** The same choices for the same seed. */
function choicesFrom(seed: number) {
  let state = seed;
  return <Option>(options: readonly Option[]): Option => {
    // Math.imul keeps the low 32 bits of the product, and the mask leaves a number from 0 to 2^31
    // - 1. Seed 1 gives 1103527590 first.
    state = (Math.imul(state, 1_103_515_245) + 12_345) & 0x7fff_ffff;
    // The division gives a fraction below 1, so the index stays inside a list that is not empty.
    // 1103527590 is about 0.514 of the range and picks the second of three options.
    return options[Math.floor((state / 0x8000_0000) * options.length)]!;
  };
}

/** A window with a text project open, and its robot on the desk. */
async function openWindow(line: LineId, type: (typeof robots)[number][1]) {
  // Comes before the imports below, because modules may read the current line while they load, as
  // the hardware menu does for its first key.
  switchLine(line);
  const { brain } = setUpDesk({ type, granted: true });
  const { appState } = await import('../../AppInfo');
  const { MODALCONTROL } = await import('../../controls/dialogs');
  const { projectManager } = await import('../../FileSys/ProjectManager');
  const { runControl } = await import('../toolbar/runs');
  const { disconnect } = await import('./connect');
  const { controllerStore, holdPlatform } = await import('./controllerLink');
  const { createControllerRunner } = await import('./controllerRunner');
  const { controllerWords } = await import('./controllerWords');
  const { download } = await import('./download');
  const { chooseSlot, currentSlot } = await import('./program');
  const { followPrograms, programStore } = await import('./programWatch');
  const { followSlots, lookAtOpenProgram, slotStore } = await import('./slotPrograms');

  const isFirstMibo = type === 'Mibo';
  // Holds just what the tests need of a project. Tests change its text and UUID in place, and the
  // mocked getter hands out this same object each time.
  const project = {
    mode: 'Text',
    textLanguage: isFirstMibo ? 'cpp' : 'python',
    projectName: 'Ours',
    UUID: 'ours',
    slot: 0,
    text: texts[0]!,
    // Reads the text when called, so a download after typing gets the new one.
    getShareFileContentString: async () => project.text,
    keepChoice() {},
  };
  vi.spyOn(projectManager, 'currentProject', 'get').mockReturnValue(project as never);
  await appState.setAppState({ mode: 'Text', targetGen: isFirstMibo ? 'First' : 'Second' });
  if (isFirstMibo) {
    const { compilerSettings } = await import('../../Compiler/compilerSettings');
    const { cppCloudCompiler } = await import('../../Compiler/cppCloudCompiler');
    vi.spyOn(compilerSettings, 'hasCompiler', 'get').mockReturnValue(true);
    Object.assign(navigator, { onLine: true });
    // Builds the image from the code itself, so that textInSlot can later be compared with the
    // project's text without a real compiler.
    vi.spyOn(cppCloudCompiler, 'compileMiboProgram').mockImplementation(async (_, code, slot) => ({
      result: 0,
      messages: [],
      image: Buffer.from(mibo1Image(slot, code)).toString('base64'),
    }));
  }
  // Nobody is there to choose a port.
  vi.spyOn(MODALCONTROL, 'showWebSerialPrompt').mockImplementation((_message, _more, _open, further) => {
    // Leaves the prompt at once, as if it had been closed without a choice.
    further?.onLeave?.();
    return 0;
  });
  // Only watched here, so the real dialog opens. The random walks put their own answers in its
  // place.
  const askAboutOlder = vi.spyOn(MODALCONTROL, 'showOlderProgram');
  // Subscribed before the robot connects, so that its first arrival is noticed and the controller
  // is asked whether a program runs.
  followPrograms();
  followSlots();
  await outcome(runControl.choose(createControllerRunner));
  const platform = (await holdPlatform())!;
  await outcome(platform.openEstablishedConnection());
  // What a first download fetches would come in its own time, and not by the clock of the walks.
  await outcome(download());
  return {
    brain,
    project,
    askAboutOlder,
    word: () => controllerWords().key,
    slot: currentSlot,
    isLinked: () => platform.isBrainConnected(),
    stores: [controllerStore, programStore, slotStore, runControl.store],
    async type(text: string) {
      project.text = text;
      // The project is a plain object that reports no change, so its new text has to be looked at
      // explicitly.
      await lookAtOpenProgram();
    },
    async plugInAgain() {
      brain.unplug();
      await pass(100);
      brain.plug();
      await pass(2000);
    },
    /** As after a reload, with an empty robot that rests. */
    async startAfresh() {
      // One window serves all seeds of a robot, so whatever the last walk left running is ended
      // before anything is reset.
      runControl.stop();
      brain.calm();
      brain.stop();
      await pass(4000);
      // Walks choose only between these two slots. Taking the first option each time keeps the
      // emptying the same for every seed.
      for (const slot of [0, 1]) new OtherComputer(brain, ([first]) => first!).empty(slot);
      // What the window remembers of the slots would outlive the walk and no longer match the
      // emptied robot.
      slotStore.set({ sent: new Map(), held: new Map() });
      programStore.set({ runs: 'no' });
      chooseSlot(0);
      await this.type(texts[0]!);
      // Comes last: the new arrival makes the window ask the robot again, now with the reset slot
      // and text.
      await this.plugInAgain();
    },
    acts: {
      download,
      start: () => void runControl.play(),
      stop: () => runControl.stop(),
      disconnect,
      unplug: () => brain.unplug(),
      /** The program is over by itself. */
      end: () => brain.stop(),
    },
    chooseSlot,
  };
}

afterEach(() => vi.useRealTimers());

it.each(robots)('%s: nobody is asked about their own program after a drive (%s)', async (line, type) => {
  const window = await openWindow(line, type);
  const { brain, askAboutOlder, acts, word } = window;
  // Some robots start the program with the download, so it is ended before the test starts its
  // own.
  brain.stop();
  await pass(1000);
  acts.start();
  await pass(1000);
  // The cable goes while the program runs, so the window no longer knows its state and must look
  // at the slot again on return.
  await window.plugInAgain();
  acts.stop();
  await pass(1000);
  // A first-generation brain cannot say what it holds.
  const tells = type !== 'Mibo';
  expect(word()).toBe(tells ? 'download.sent' : 'robot.ready');
  acts.start();
  await pass(1000);
  // A robot that tells what it holds starts slot 0 without a question. The first Mibo asks once,
  // after the drive, and as nobody answers, nothing runs.
  expect([askAboutOlder.mock.calls.length, brain.running?.slot]).toEqual(tells ? [0, 0] : [1, undefined]);
});

it.each(robots)(
  '%s: a program that has arrived and is not started is no success (%s)',
  async (line, type) => {
    const window = await openWindow(line, type);
    const { MODALCONTROL } = await import('../../controls/dialogs');
    const { brain, project, acts } = window;
    brain.stop();
    await pass(1000);
    const message = () => MODALCONTROL.store.get().dialog?.message;
    // Makes sure that the message read below comes from the refused start and not from an earlier
    // dialog.
    expect(message()).toBeUndefined();
    await window.type(texts[1]!);
    // The request that starts a program differs: PLAY_SLOT on the first Mibo, FILE_LOAD on the
    // others.
    brain.trouble(type === 'Mibo' ? 'PLAY_SLOT' : 'FILE_LOAD', 'refuse');
    await outcome(acts.download());
    // The others start theirs with Download.
    if (line === 'sarvik' || line === 'flenn') acts.start();
    await pass(1000);
    expect([textInSlot(brain, 0), brain.running, message()]).toEqual([
      project.text,
      undefined,
      'The program is on the robot, but it did not start. Press “Stop”, then “Run”.',
    ]);
  },
);

it('Start says what is known of the slot, and fills an empty one without a question', async () => {
  const window = await openWindow('kelda', 'Kelda');
  const { MODALCONTROL } = await import('../../controls/dialogs');
  const { brain, acts } = window;
  // Answers every choice with "fill", so that use(0) puts another program into the slot.
  const others = new OtherComputer(brain, () => 'fill' as never);
  const question = async () => {
    brain.stop();
    // Connecting anew makes the window look at the slot again, so the question rests on what the
    // robot holds now.
    await window.plugInAgain();
    acts.start();
    await pass(1000);
    // Read before the stop below, since an aborted preparation closes its dialog. Without a dialog
    // both values are undefined.
    const { message, buttons } = MODALCONTROL.store.get().dialog ?? {};
    acts.stop();
    await pass(1000);
    return [message, buttons?.length];
  };
  await window.type(texts[1]!);
  // The slot still holds print(1) from the first download while the project has print(2).
  expect(await question()).toEqual([expect.stringContaining('holds an older program'), 3]);
  // What another project has sent may well be newer.
  window.project.UUID = 'another project';
  expect(await question()).toEqual([expect.stringContaining('may hold another program'), 3]);
  window.project.UUID = 'ours';
  others.use(0);
  expect(await question()).toEqual([expect.stringContaining('may hold another program'), 3]);
  others.empty(0);
  // The questions above count too, so only a further call would break the expectation.
  const asked = window.askAboutOlder.mock.calls.length;
  await question();
  expect([textInSlot(brain, 0), window.askAboutOlder.mock.calls.length]).toEqual([texts[1], asked]);
});

it.each(robots)('%s: random walks (%s)', async (line, type) => {
  const window = await openWindow(line, type);
  const { brain, project, word, slot, acts } = window;
  let way: string[] = [];
  const complaints: string[] = [];
  // Collects instead of throwing, because checkSlot runs inside store subscriptions, amid the code
  // under test.
  const complain = (what: string) => complaints.push(`${what}, after ${way.join(', ')}`);
  const checkSlot = () => {
    const text = textInSlot(brain, slot());
    if (word() === 'download.sent' && text !== project.text)
      complain(`the bar says that slot ${slot() + 1} has ${project.text}, and it has ${text}`);
  };
  // Checked at every change and not only after long pauses: the bar must not claim a sent program
  // even for a moment when the slot holds another.
  for (const store of window.stores) store.subscribe(checkSlot);

  for (let seed = 1; seed <= walks; seed++) {
    await window.startAfresh();
    way = [];
    const pick = choicesFrom(seed);
    const otherComputer = new OtherComputer(brain, pick);
    // Set anew for each walk so that the answers come from its own seed. Undefined stands for
    // leaving the dialog without a choice, which starts nothing.
    window.askAboutOlder.mockImplementation((_, answer) => {
      answer(pick(['send', 'older', undefined]));
      return 0;
    });
    const ways = {
      ...acts,
      type: () => window.type(pick(texts)),
      slot: () => window.chooseSlot(pick([0, 1])),
      trouble: () => brain.trouble(pick(pick([starts, others])), pick(troubles), pick([0, 0, 1, 2])),
    };
    /** What others have started while the robot was away from here. */
    let theirs = brain.running;
    for (let step = 0; step < steps; step++) {
      const act = pick(Object.keys(ways) as (keyof typeof ways)[]);
      way.push(act);
      // Not awaited, so that the next act can fall into the middle of this one.
      void ways[act]();
      const pause = pick(pauses);
      await pass(pause);
      // After a shorter pause an answer may still be on its way, and the bar may lag behind the
      // robot.
      if (pause < longest) continue;
      if (!window.isLinked()) {
        // Without a link the bar must still warn of a program that this window started. One that
        // the other computer started is unknown here and is excused.
        if (brain.running && brain.running !== theirs && word() !== 'controller.gone')
          complain(`it drives, and the bar says ${word()}`);
        // The link can be gone while the cable is still in, so it is pulled before the other
        // computer takes its turn.
        brain.unplug();
        way.push(otherComputer.use(slot()));
        theirs = brain.running;
        await window.plugInAgain();
      }
      // The link is asked for again because plugging in may have restored it. Uncertainty is
      // accepted here, but not a word that hides the drive.
      if (window.isLinked() && brain.running && !['robot.running', 'controller.mayRun'].includes(word()))
        complain(`it drives, and the bar says ${word()}`);
    }
    // Checked after each walk, so the first failing seed ends the test and its number and list of
    // acts can replay it.
    expect(complaints, `seed ${seed}`).toEqual([]);
  }
});
