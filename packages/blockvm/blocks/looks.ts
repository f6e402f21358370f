/*
 * Makes the primitives for bubbles, costumes, backdrops, effects, size and layers. Speech takes a
 * detour: a block emits SAY on the runtime, and the listener set up in the constructor writes the
 * words into the bubble kept as custom state on the target, so other code can speak through the
 * same event. That listener has to run within the emit, because the timed blocks read the bubble's
 * new usageId straight afterwards. Costume and backdrop blocks share one way to find what is
 * wanted, and a backdrop switch then starts the scripts that wait for the backdrop now shown.
 */
import type { BlockUtility } from '../engine/block-utility';
import type { Runtime } from '../engine/runtime';
import type { Target } from '../engine/target';
import type { Thread } from '../engine/thread';
import type { BlockArgs, BlockPackage, HatInfo, MonitoredInfo, Primitive } from '../engine/types';
import type { RenderedTarget } from '../sprites/rendered-target';
import { spriteOf } from '../sprites/sprite-of';
import { Cast } from '../util/cast';
import { Clone } from '../util/clone';
import { getMonitorIdForBlockWithArgs } from '../util/get-monitor-id';
import { clamp } from '../util/math-util';
import { after } from '../util/pulse';
import { uid } from '../util/uid';
import { forSprites, ofEachSprite, retired } from './stage-blocks';

const { toNumber } = Cast;

export interface Bubble {
  type: 'say' | 'think';
  /** Empty while there is none. */
  text: string;
  onSpriteRight: boolean;
  /** New for each thing that is said. */
  usageId: string | null;
}

export const BUBBLE_STATE = 'looks';
/**
 * A pattern to copy from: bubbles are changed in place, so a target that held this very object
 * would share its words with the others.
 */
const noBubble: Bubble = { type: 'say', text: '', onSpriteRight: true, usageId: null };

export const SAY_BUBBLE_LIMIT = 330;
/**
 * Effects without an entry here may take any value.
 */
const effectLimits: Record<string, [min: number, max: number]> = { ghost: [0, 100], brightness: [-100, 100] };

const WHEN_BACKDROP = 'event_whenbackdropswitchesto';

/**
 * The first look at a target's bubble also creates it. Code that must not leave a bubble behind
 * has to ask getCustomState itself.
 */
const bubbleOf = (target: Target): Bubble =>
  target.getCustomState<Bubble>(BUBBLE_STATE) ?? target.setCustomState(BUBBLE_STATE, Clone.simple(noBubble));

/**
 * Only real numbers are rounded: 3.14159 becomes 3.14, while the text "3.14159" stays whole. Whole
 * numbers get no decimals, and fractions nearer to 0 than 0.01 keep their digits, since two
 * decimals would show 0.001 as 0.00. The cut to the limit comes last and counts JavaScript
 * characters.
 */
function formatBubbleText(text: unknown): string {
  const hasDecimals = typeof text === 'number' && !Number.isInteger(text) && Math.abs(text) >= 0.01;
  return (hasDecimals ? text.toFixed(2) : String(text)).slice(0, SAY_BUBBLE_LIMIT);
}

/**
 * Clearing a bubble goes through here as well and also gives it a new usageId, so a timed block
 * that still waits can tell that its own words are gone.
 */
function updateBubble(target: Target, type: Bubble['type'], text: unknown): void {
  Object.assign(bubbleOf(target), { type, text: formatBubbleText(text), usageId: uid() });
}

/**
 * An absent message becomes empty text, which takes the bubble away, instead of the word
 * "undefined".
 */
const saying =
  (type: Bubble['type']): Primitive =>
  ({ MESSAGE }, { runtime, target }) =>
    runtime.emit('SAY', target, type, MESSAGE ?? '');

/** What was said meanwhile by another script stays. */
const sayingFor =
  (type: Bubble['type']): Primitive =>
  (args, util) => {
    const { target } = util;
    saying(type)(args, util);
    // The id is copied out of the bubble. Keeping the bubble itself would not do: it is changed in
    // place and would later be compared with itself.
    const { usageId } = bubbleOf(target);
    return new Promise<void>((resolve) =>
      after(toNumber(args.SECS) * 1000, () => {
        // If another script has spoken since, the ids differ and its words stay. The promise
        // resolves either way, so this script goes on after its time.
        if (bubbleOf(target).usageId === usageId) updateBubble(target, type, '');
        resolve();
      }),
    );
  };

/** A number counts from 1. Words are a name first, then a step, then a number. */
function wear(target: RenderedTarget, wanted: unknown, word: 'costume' | 'backdrop'): void {
  // The number 2 means the second costume even if another one is named "2", whereas the text "2"
  // finds that name first and counts only if there is none. The text "3" then gives index 2. Blank
  // text is shut out at the end because Number turns it into 0, which would ask for index -1.
  // Anything else leaves the costume as it is.
  const named = typeof wanted === 'number' ? -1 : target.getCostumeIndexByName(String(wanted));
  if (named >= 0) target.setCostume(named);
  else if (wanted === `next ${word}`) target.setCostume(target.currentCostume + 1);
  else if (wanted === `previous ${word}`) target.setCostume(target.currentCostume - 1);
  else if (!Number.isNaN(Number(wanted)) && !Cast.isWhiteSpace(wanted)) target.setCostume(Number(wanted) - 1);
}

const stageOf = ({ runtime }: BlockUtility) => spriteOf(runtime.getTargetForStage());

/** Answers the scripts that the new backdrop has started. */
function switchBackdrop(wanted: unknown, util: BlockUtility): Thread[] {
  const stage = stageOf(util);
  // With no stage there are no scripts to wait for, so the waiting block ends at once.
  if (!stage) return [];
  wear(stage, wanted, 'backdrop');
  // The name is read from the stage after the switch, not taken from what was wanted, which may be
  // a number or a step such as "next backdrop".
  return util.startHats(WHEN_BACKDROP, { BACKDROP: stage.getCostumes()[stage.currentCostume]?.name });
}

function switchBackdropAndWait({ BACKDROP }: BlockArgs, util: BlockUtility): void {
  const { stackFrame, runtime } = util;
  // The block runs again after each yield. The list in the stack frame keeps it from switching and
  // starting the scripts anew each time; an empty list counts as set, too.
  stackFrame.startedThreads ??= switchBackdrop(BACKDROP, util);
  const left = (stackFrame.startedThreads as Thread[]).filter((thread) => runtime.threads.includes(thread));
  // Has to come before the next test, since every is true for an empty list and the block would
  // then never end.
  if (left.length === 0) return;
  if (left.every((thread) => runtime.isWaitingThread(thread))) util.yieldTick();
  else util.yield();
}

/**
 * Both effect blocks come here, so both keep the limits: ghost at 80 changed by 50 gives 130 and
 * is held at 100. Names count in any case, and one that is not the sprite's own effect, such as
 * "constructor", changes nothing.
 */
function setEffect(sprite: RenderedTarget, name: unknown, valueFrom: (now: number) => number): void {
  const effect = String(name).toLowerCase();
  if (!Object.hasOwn(sprite.effects, effect)) return;
  sprite.setEffect(
    effect,
    clamp(valueFrom(sprite.effects[effect] ?? 0), ...(effectLimits[effect] ?? [-Infinity, Infinity])),
  );
}

/**
 * Anything but "number" asks for the name. The stored index starts at 0, the reported number at 1.
 */
const worn = (target: RenderedTarget | undefined, { NUMBER_NAME }: BlockArgs) =>
  target &&
  (NUMBER_NAME === 'number' ? target.currentCostume + 1 : target.getCostumes()[target.currentCostume]?.name);

/** Speech bubbles, costumes, effects, size and layers. */
export class BlockVMLooksBlocks implements BlockPackage {
  constructor(runtime: Runtime) {
    const takeAway = (target: Target) => {
      // Asks for the state directly so that a target that never spoke does not get a bubble just
      // to have it emptied.
      if (target.getCustomState(BUBBLE_STATE)) updateBubble(target, 'say', '');
    };
    // The values emitted with SAY must stay in the order of updateBubble's parameters: target,
    // type, text.
    runtime.on('SAY', updateBubble);
    runtime.on('targetWasRemoved', takeAway);
    runtime.on('PROJECT_STOP_ALL', () => runtime.targets.forEach(takeAway));
  }

  getPrimitives(): Record<string, Primitive> {
    return {
      looks_say: saying('say'),
      looks_sayforsecs: sayingFor('say'),
      looks_think: saying('think'),
      looks_thinkforsecs: sayingFor('think'),
      // The started threads are dropped, so the script goes on without waiting for them.
      looks_switchbackdropto: ({ BACKDROP }, util) => void switchBackdrop(BACKDROP, util),
      looks_switchbackdroptoandwait: switchBackdropAndWait,
      // A number counts from 1, so the next backdrop is the current index plus 2: from index 0 it
      // asks for number 2, which is index 1.
      looks_nextbackdrop: (_, util) => void switchBackdrop((stageOf(util)?.currentCostume ?? 0) + 2, util),
      looks_backdropnumbername: (args, util) => worn(stageOf(util), args),
      ...forSprites({
        looks_show: (sprite) => sprite.setVisible(true),
        looks_hide: (sprite) => sprite.setVisible(false),
        looks_switchcostumeto: (sprite, { COSTUME }) => wear(sprite, COSTUME, 'costume'),
        looks_nextcostume: (sprite) => sprite.setCostume(sprite.currentCostume + 1),
        looks_costumenumbername: worn,
        looks_changeeffectby: (sprite, { EFFECT, CHANGE }) =>
          setEffect(sprite, EFFECT, (now) => now + toNumber(CHANGE)),
        looks_seteffectto: (sprite, { EFFECT, VALUE }) => setEffect(sprite, EFFECT, () => toNumber(VALUE)),
        looks_cleargraphiceffects: (sprite) => sprite.clearEffects(),
        looks_changesizeby: (sprite, { CHANGE }) => sprite.setSize(sprite.size + toNumber(CHANGE)),
        looks_setsizeto: (sprite, { SIZE }) => sprite.setSize(toNumber(SIZE)),
        // Only the report is rounded; a change of size starts from the size as it is stored.
        looks_size: ({ size }) => Math.round(size),
        looks_gotofrontback(sprite, { FRONT_BACK }) {
          if (!sprite.isStage) sprite[FRONT_BACK === 'front' ? 'goToFront' : 'goToBack']();
        },
        // Any word but "forward" turns the sign, so -2 layers backward are 2 layers forward.
        looks_goforwardbackwardlayers(sprite, { FORWARD_BACKWARD, NUM }) {
          if (!sprite.isStage)
            sprite.goForwardLayers(toNumber(NUM) * (FORWARD_BACKWARD === 'forward' ? 1 : -1));
        },
      }),
      ...retired('looks_hideallsprites', 'looks_changestretchby', 'looks_setstretchto'),
    };
  }

  getHats(): Record<string, HatInfo> {
    return { [WHEN_BACKDROP]: { restartExistingThreads: true } };
  }

  getMonitored(): Record<string, MonitoredInfo> {
    return {
      looks_size: ofEachSprite('size'),
      looks_costumenumbername: {
        isSpriteSpecific: true,
        // The target's id is part of the monitor's id, so two sprites can show their costumes side
        // by side. The backdrop's id below needs none.
        getId: (targetId, fields) => getMonitorIdForBlockWithArgs(`${targetId}_costumenumbername`, fields),
      },
      looks_backdropnumbername: {
        getId: (_, fields) => getMonitorIdForBlockWithArgs('backdropnumbername', fields),
      },
    };
  }
}
