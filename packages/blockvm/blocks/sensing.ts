/*
 * Answers what scripts ask about the world around them, and runs the queue of questions to the
 * user. Asking adds a question and leaves its script waiting on a promise; the first in the queue
 * is shown through SAY and QUESTION events, and an ANSWER event stores the answer, lets that
 * script go on and brings up the next question. Stopping the project or one target takes its
 * questions out of the same queue. Most other blocks just read a sprite, the clock or an input
 * device at the moment they run.
 */
import type { BlockUtility } from '../engine/block-utility';
import type { Runtime } from '../engine/runtime';
import type { Target } from '../engine/target';
import type { BlockArgs, BlockPackage, MonitoredInfo, Primitive } from '../engine/types';
import type { RenderedTarget } from '../sprites/rendered-target';
import { spriteOf } from '../sprites/sprite-of';
import { Cast } from '../util/cast';
import { getMonitorIdForBlockWithArgs } from '../util/get-monitor-id';
import { forSprites, mousePoint, pointOf, retired } from './stage-blocks';

/** Farther than anything on the stage. */
const NOWHERE = 10_000;
/** Percent of loudness above which it is loud. */
const LOUD = 10;
const MS_PER_DAY = 86_400_000;

/**
 * A Map has no inherited names, so a menu value such as "constructor" finds nothing.
 */
type Readings<Of> = Map<string, (of: Of) => unknown>;

/**
 * Read in the local time zone. JavaScript counts months and weekdays from 0, so 1 is added:
 * January is 1 and Sunday is 1.
 */
const dateParts: Readings<Date> = new Map([
  ['year', (date) => date.getFullYear()],
  ['month', (date) => date.getMonth() + 1],
  ['date', (date) => date.getDate()],
  ['dayofweek', (date) => date.getDay() + 1],
  ['hour', (date) => date.getHours()],
  ['minute', (date) => date.getMinutes()],
  ['second', (date) => date.getSeconds()],
]);

const costumeNumber = ({ currentCostume }: RenderedTarget) => currentCostume + 1;
const costumeName = ({ sprite, currentCostume }: RenderedTarget): unknown =>
  sprite.costumes[currentCostume]?.name;

/**
 * Kept apart from the sprites' readings, so that asking the stage for "x position" looks for a
 * variable of that name.
 */
const ofStage: Readings<RenderedTarget> = new Map([
  ['backdrop name', costumeName],
  ['background #', costumeNumber],
  ['backdrop #', costumeNumber],
  ['volume', ({ volume }) => volume],
]);

const ofSprite: Readings<RenderedTarget> = new Map([
  ['costume name', costumeName],
  ['costume #', costumeNumber],
  ['x position', ({ x }) => x],
  ['y position', ({ y }) => y],
  ['direction', ({ direction }) => direction],
  ['size', ({ size }) => size],
  ['volume', ({ volume }) => volume],
]);

/** Any other name is that of one of the target's own variables. */
function getAttributeOf({ OBJECT, PROPERTY }: BlockArgs, { runtime }: BlockUtility): unknown {
  const target =
    OBJECT === '_stage_' ? runtime.getTargetForStage() : runtime.getSpriteTargetByName(String(OBJECT));
  const sprite = spriteOf(target);
  const read = (target?.isStage ? ofStage : ofSprite).get(String(PROPERTY));
  // A built-in reading comes before a variable of the same name.
  if (sprite && read) return read(sprite);
  // An unknown target or variable gives 0, while a variable that holds empty text keeps it.
  return target?.lookupVariableByNameAndType(String(PROPERTY), '', true)?.value ?? 0;
}

function distanceTo({ DISTANCETOMENU }: BlockArgs, util: BlockUtility): number {
  const sprite = spriteOf(util.target);
  const point = pointOf(DISTANCETOMENU, util);
  // A sprite at 0, 0 is 5 away from a point at 3, 4. The stage has no place of its own, so it gets
  // the far value, as does a name without a point.
  return sprite && !sprite.isStage && point ? Math.hypot(point[0] - sprite.x, point[1] - sprite.y) : NOWHERE;
}

interface Question {
  text: string;
  target: Target;
  /** A sprite that can be seen asks in a bubble. */
  isSpoken: boolean;
  /**
   * Resolves the promise on which the asking script waits. Only an answer calls it, not a stop.
   */
  release(): void;
}

/** Questions, distances, date and time, loudness, the timer, mouse and keys. */
export class BlockVMSensingBlocks implements BlockPackage {
  /**
   * One answer for all sprites: the latest replaces the one before, whoever asked.
   */
  private answer = '';
  /** The first one is being asked. */
  private questions: Question[] = [];
  /**
   * The time of minus infinity makes the first request measure.
   */
  private loudness = { value: -1, at: -Infinity };

  constructor(private readonly runtime: Runtime) {
    const forgetAnswer = () => {
      this.answer = '';
    };
    runtime.on('ANSWER', (answer) => this.onAnswer(answer));
    runtime.on('PROJECT_START', forgetAnswer);
    runtime.on('RUNTIME_DISPOSED', forgetAnswer);
    runtime.on('PROJECT_STOP_ALL', () => this.dropQuestions(() => true));
    // Questions of other targets keep their places in the queue.
    runtime.on('STOP_FOR_TARGET', (stopped) => this.dropQuestions(({ target }) => target === stopped));
  }

  private askAndWait({ QUESTION }: BlockArgs, { target }: BlockUtility): Promise<void> {
    return new Promise((release) => {
      // Settled when the question is asked and kept with it, so its bubble is taken away later
      // even if the sprite has hidden in the meantime.
      const isSpoken = !target.isStage && !!spriteOf(target)?.visible;
      // push answers the new length. A length of 1 means that nothing else is being asked, so this
      // question is shown now; a later one waits until those before it are gone.
      if (this.questions.push({ text: Cast.toString(QUESTION), target, isSpoken, release }) === 1)
        this.askNextQuestion();
    });
  }

  /**
   * QUESTION carries the text if no bubble shows it, empty text if one does, and null when the
   * queue is empty and nothing is left to ask.
   */
  private askNextQuestion(): void {
    const [question] = this.questions;
    if (question?.isSpoken) this.runtime.emit('SAY', question.target, 'say', question.text);
    this.runtime.emit('QUESTION', question?.isSpoken ? '' : (question?.text ?? null));
  }

  private onAnswer(answer: string): void {
    // Stored before the script is released, so that it finds the new answer when it goes on. An
    // answer that comes while nothing is asked is stored too and changes nothing else.
    this.answer = answer;
    const [asked] = this.questions;
    asked?.release();
    this.dropQuestions((question) => question === asked);
  }

  /**
   * The prompt changes only if the question being asked is among those that go. The test runs
   * twice on that question and so must give the same result both times.
   */
  private dropQuestions(goes: (question: Question) => boolean): void {
    const [asked] = this.questions;
    this.questions = this.questions.filter((question) => !goes(question));
    if (!asked || !goes(asked)) return;
    // The old bubble has to go before the next question appears: the same sprite may ask both, and
    // the other order would wipe out the new words.
    if (asked.isSpoken) this.runtime.emit('SAY', asked.target, 'say', '');
    this.askNextQuestion();
  }

  /** Measured at most once in a step; -1 where nothing can hear. */
  private getLoudness(): number {
    const { audioEngine, currentStepTime } = this.runtime;
    if (!audioEngine || currentStepTime === undefined) return -1;
    const now = performance.now();
    // With steps of 30 ms, a second request 20 ms after a measurement gets the same value, so the
    // scripts of one step agree on how loud it is.
    if (now - this.loudness.at >= currentStepTime)
      this.loudness = { value: audioEngine.getLoudness(), at: now };
    return this.loudness.value;
  }

  getPrimitives(): Record<string, Primitive> {
    return {
      // The returned promise holds the script until the question is answered.
      sensing_askandwait: (args, util) => this.askAndWait(args, util),
      sensing_answer: () => this.answer,
      sensing_distanceto: distanceTo,
      sensing_of: getAttributeOf,
      sensing_timer: (_, util) => util.ioQuery('clock', 'projectTimer'),
      sensing_resettimer: (_, util) => util.ioQuery('clock', 'resetProjectTimer'),
      sensing_mousex: (_, util) => mousePoint(util)[0],
      sensing_mousey: (_, util) => mousePoint(util)[1],
      // Always a boolean, even if the device has nothing to report.
      sensing_mousedown: (_, util) => !!util.ioQuery('mouse', 'getIsDown'),
      sensing_keypressed: ({ KEY_OPTION }, util) => !!util.ioQuery('keyboard', 'getKeyIsDown', [KEY_OPTION]),
      sensing_username: (_, util) => util.ioQuery('userData', 'getUsername'),
      // The menu value counts in any case, and an unknown one gives 0.
      sensing_current: ({ CURRENTMENU }) =>
        dateParts.get(String(CURRENTMENU).toLowerCase())?.(new Date()) ?? 0,
      // Counted from midnight UTC with its fraction: 36 hours after the start are 1.5 days.
      sensing_dayssince2000: () => (Date.now() - Date.UTC(2000, 0, 1)) / MS_PER_DAY,
      sensing_loudness: () => this.getLoudness(),
      // The -1 of a machine that cannot hear lies below the limit, so it is never loud.
      sensing_loud: () => this.getLoudness() > LOUD,
      // Without a renderer there are no colours to touch.
      sensing_touchingcolor: () => false,
      sensing_coloristouchingcolor: () => false,
      ...forSprites({
        sensing_touchingobject: (sprite, { TOUCHINGOBJECTMENU }) =>
          sprite.isTouchingObject(String(TOUCHINGOBJECTMENU)),
        // Any value but "draggable" turns dragging off.
        sensing_setdragmode: (sprite, { DRAG_MODE }) => sprite.setDraggable(DRAG_MODE === 'draggable'),
      }),
      ...retired('sensing_userid'),
    };
  }

  /**
   * These ids name no target, because the values are the same for all sprites. The date block
   * passes its fields along, since its menu decides what is shown.
   */
  getMonitored(): Record<string, MonitoredInfo> {
    return {
      sensing_answer: { getId: () => 'answer' },
      sensing_loudness: { getId: () => 'loudness' },
      sensing_timer: { getId: () => 'timer' },
      sensing_current: { getId: (_, fields) => getMonitorIdForBlockWithArgs('current', fields) },
    };
  }
}
