import { defaultPackages } from '../blocks';
import type { ServiceRegistry } from '../extension-support/service-registry';
import { Clock } from '../io/clock';
import { MouseWheel } from '../io/mouse-wheel';
import { UserData } from '../io/user-data';
import { Video } from '../io/video';
import type { AssetStorage } from '../sprites/assets';
import type { StageRenderer } from '../sprites/renderer';
import { type Cancel, every } from '../util/pulse';
import { StringUtil } from '../util/string-util';
import { Sequencer } from './sequencer';
import type { Target } from './target';
import { TargetList } from './target-list';
import { Thread, ThreadStatus } from './thread';
import type { BlockRecord } from './types';
import { SCALAR_TYPE, Variable, type VariableType } from './variable';

/** Milliseconds between two steps. A loop that does nothing makes some 200 passes a second. */
const STEP_INTERVAL = 5;
/** Milliseconds between two reports of the running blocks. People cannot follow more, and drawing costs time. */
const GLOW_INTERVAL = 50;

/** The hats that start with a program, line by line. Only those of loaded extensions start anything. */
const startHatsInOrder = [
  'miboBlocks_mibo_events_when_started',
  'keldaBlocks_kelda_events_when_started',
  'pgBlocks_pg_events_when_started',
  'pelloBlocks_pello_events_when_started',
  'orvaneDibbitBlocks_dibbit_events_when_started',
  'wendalBlocks_torra_events_when_started',
  'wendalBlocks_wendal_events_when_started',
  'sarvikBlocks_sarvik_events_when_started',
  'tesselBlocks_tessel_events_when_started',
];

/** Starts, steps and stops the scripts of a program. */
export class Runtime extends TargetList {
  /** Running scripts, in the order in which they have their turn. */
  threads: Thread[] = [];
  /** The time at the start of the step. Every timer of a program reads it, so time moves once a step. */
  currentMSecs = performance.now();
  /** Milliseconds of one step; nothing before the first one. */
  currentStepTime?: number;
  /** Something has changed in this step that a stage would show. */
  redrawRequested = false;
  /** What a host may attach for sprites. The programs of robots need none of it. */
  storage?: AssetStorage;
  renderer?: StageRenderer;
  audioEngine?: { getLoudness(): number };
  readonly sequencer = new Sequencer(this);
  /** What blocks can ask by name. */
  readonly ioDevices: Record<string, object>;
  private readonly clock = new Clock(this);
  private stepMode = false;
  private stopStepping: Cancel | null = null;
  private runningThreadCount = 0;
  private lastGlow = { at: 0, text: '' };
  private started = false;

  constructor(services?: ServiceRegistry) {
    super();
    this.ioDevices = {
      clock: this.clock,
      mouseWheel: new MouseWheel(this),
      userData: new UserData(),
      video: new Video(this),
    };
    this.registerBlockPackages(defaultPackages(this));
    services?.setServiceSync('runtime', this);
    const forget = () => {
      for (const target of this.targets) target.blocks.resetCache();
    };
    this.on('EXTENSION_ADDED', forget);
    this.on('BLOCKSINFO_UPDATE', forget);
  }

  // The program.

  createNewGlobalVariable(wanted: string, id?: string, type: VariableType = SCALAR_TYPE): Variable {
    const taken = this.targets.flatMap((target) => target.getAllVariableNamesInScopeByType(type, true));
    const variable = new Variable(id, StringUtil.unusedName(wanted, taken), type);
    this.getTargetForStage()?.variables.set(variable.id, variable);
    return variable;
  }

  emitProjectChanged(): void {
    this.emit('PROJECT_CHANGED');
  }

  /** Back to a machine without a program. What runs the blocks stays registered. */
  dispose(): void {
    this.stopAll();
    for (const target of this.targets) this.disposeTarget(target);
    this.emit('RUNTIME_DISPOSED');
    this.clock.resetProjectTimer();
  }

  // Scripts.

  projectStart(): void {
    this.stopAll();
    this.currentMSecs = performance.now();
    this.emit('PROJECT_START');
    this.clock.resetProjectTimer();
    for (const target of this.targets) target.clearEdgeActivatedValues();
    for (const target of this.targets) target.onProjectStart();
    for (const opcode of startHatsInOrder) this.startHats(opcode);
    this.started = true;
    this.start();
  }

  /** A program has been started and not stopped, even if none of its scripts runs right now. */
  get isStarted(): boolean {
    return this.started;
  }

  stopAll(): void {
    this.emit('PROJECT_STOP_ALL');
    for (const target of this.targets) {
      target.onStopAll();
      if (!target.isOriginal) this.disposeTarget(target);
    }
    const { threads } = this;
    this.threads = [];
    this.started = false;
    for (const thread of threads) this.sequencer.retireThread(thread);
  }

  stopForTarget(target: Target, spared?: Thread): void {
    this.emit('STOP_FOR_TARGET', target, spared);
    for (const thread of this.threads) {
      if (thread.target === target && thread !== spared) this.sequencer.retireThread(thread);
    }
  }

  /** Starts every script under such a hat whose fields have the given values. Answers the started scripts. */
  startHats(opcode: string, matchFields: Record<string, unknown> = {}, target?: Target): Thread[] {
    const hat = this.hats.get(opcode);
    const started: Thread[] = [];
    if (!hat) return started;
    this.allScriptsByOpcodeDo(
      opcode,
      (script, owner) => {
        if (!fieldsMatch(script, matchFields)) return;
        const running = this.findThread(script.id, (thread) => thread.target === owner && !thread.stackClick);
        if (!running) started.push(this.pushThread(new Thread(script.id, owner)));
        else if (hat.restartExistingThreads) started.push(this.restartThread(running));
      },
      target,
    );
    return started;
  }

  /** Targets that stand in front come first. */
  private ownersOfScripts(only?: Target): Target[] {
    return only ? [only] : [...this.executableTargets].reverse();
  }

  allScriptsDo(action: (topBlockId: string, target: Target) => void, target?: Target): void {
    for (const owner of this.ownersOfScripts(target)) {
      for (const id of owner.blocks.getScripts()) action(id, owner);
    }
  }

  allScriptsByOpcodeDo(
    opcode: string,
    action: (script: BlockRecord, target: Target) => void,
    target?: Target,
  ): void {
    for (const owner of this.ownersOfScripts(target)) {
      for (const script of owner.blocks.getScriptsByOpcode(opcode)) action(script, owner);
    }
  }

  /** Stops the script if it runs, else starts it. */
  toggleScript(topBlockId: string, { target = this.getEditingTarget(), stackClick = false } = {}): void {
    if (!target) return;
    const opcode = target.blocks.getBlock(topBlockId)?.opcode ?? '';
    const isEdgeActivated = this.getIsEdgeActivatedHat(opcode);
    const running = this.findThread(
      topBlockId,
      (thread) => !isEdgeActivated || thread.stackClick === stackClick,
    );
    if (running) this.sequencer.retireThread(running);
    else this.pushThread(new Thread(topBlockId, target, stackClick));
  }

  /** Whether the script does nothing more in this step. */
  isWaitingThread(thread: Thread): boolean {
    return thread.status !== ThreadStatus.running || !this.threads.includes(thread);
  }

  private findThread(topBlockId: string, accepts: (thread: Thread) => boolean): Thread | undefined {
    return this.threads.find(
      (thread) => thread.topBlock === topBlockId && thread.status !== ThreadStatus.done && accepts(thread),
    );
  }

  private pushThread(thread: Thread): Thread {
    this.threads.push(thread);
    this.start();
    return thread;
  }

  /** Begins a script anew in its old place, so that the order of the scripts stays. */
  private restartThread(old: Thread): Thread {
    const fresh = new Thread(old.topBlock, old.target, old.stackClick);
    this.threads[this.threads.indexOf(old)] = fresh;
    this.sequencer.retireThread(old);
    return fresh;
  }

  // Step by step.

  get isStepMode(): boolean {
    return this.stepMode;
  }

  enableStepMode(): void {
    this.stepMode = true;
  }

  disableStepMode(): void {
    this.stepMode = false;
  }

  /** Lets each held script go on: by one block in step mode, else freely. A script that has just started counts as held. */
  resumeStep(): void {
    for (const thread of this.threads) {
      const isNew = thread.peekStack() === thread.topBlock;
      // A step that has not been taken yet stays due.
      thread.pauseOnNextBlock = this.stepMode && (thread.pauseOnNextBlock || thread.isPausedForStep || isNew);
      thread.isPausedForStep = false;
    }
  }

  // Time.

  /** Begins to step. Without anything to run the stepping ends by itself, so that an idle page costs nothing. */
  start(): void {
    if (this.stopStepping) return;
    this.currentStepTime = STEP_INTERVAL;
    this.stopStepping = every(STEP_INTERVAL, () => this.step());
    this.emit('RUNTIME_STARTED');
  }

  requestRedraw(): void {
    this.redrawRequested = true;
  }

  private step(): void {
    this.redrawRequested = false;
    this.currentMSecs = performance.now();
    const areHatsWaiting = this.startEdgeActivatedHats();
    const held = this.countHeld();
    this.sequencer.stepThreads();
    if (this.threads.some((thread) => thread.status === ThreadStatus.done)) {
      this.threads = this.threads.filter((thread) => thread.status !== ThreadStatus.done);
    }
    this.reportGlow();
    this.emitProjectRunStatus();
    if (this.countHeld() > held) this.emit('STEP_HELD');
    if (this.threads.length === 0 && !areHatsWaiting) this.rest();
  }

  /** Lets each hat with a condition look at it again. Answers whether the program has such hats. */
  private startEdgeActivatedHats(): boolean {
    if (!this.started) return false;
    let found = false;
    for (const [opcode, { edgeActivated }] of this.hats) {
      if (edgeActivated && this.startHats(opcode).length > 0) found = true;
    }
    return found;
  }

  private rest(): void {
    this.stopStepping?.();
    this.stopStepping = null;
  }

  private countHeld(): number {
    return this.stepMode ? this.threads.filter((thread) => thread.isPausedForStep).length : 0;
  }

  private emitProjectRunStatus(): void {
    const before = this.runningThreadCount;
    this.runningThreadCount = this.threads.length;
    if (before === 0 && this.runningThreadCount > 0) this.emit('PROJECT_RUN_START');
    if (before > 0 && this.runningThreadCount === 0) this.emit('PROJECT_RUN_STOP');
  }

  private reportGlow(): void {
    const active: string[] = [];
    const queued: string[] = [];
    for (const thread of this.threads) {
      const id = thread.isPausedForStep ? thread.peekStack() : thread.blockGlowInFrame;
      if (id !== null) (thread.isPausedForStep ? queued : active).push(id);
    }
    const text = `${active.join(' ')}|${queued.join(' ')}`;
    const isSoon = this.currentMSecs - this.lastGlow.at < GLOW_INTERVAL;
    // A program that stops or waits is shown at once. While blocks keep changing, an update now and then is enough.
    if (text === this.lastGlow.text || (isSoon && active.length > 0)) return;
    this.lastGlow = { at: this.currentMSecs, text };
    this.emit('BLOCK_GLOW', { active, queued });
  }
}

/** Names of messages are the same in any case; numbers and their text forms are the same too. */
function fieldsMatch({ fields }: BlockRecord, wanted: Record<string, unknown>): boolean {
  return Object.entries(wanted).every(
    ([name, value]) => String(fields[name]?.value).toLowerCase() === String(value).toLowerCase(),
  );
}
