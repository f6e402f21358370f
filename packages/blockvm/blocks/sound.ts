/*
 * Keeps pitch and pan for each sprite, hands changes to the sprite's sound bank, and supplies the
 * primitives that play, stop and tune sounds. The effects live in the sprite's custom state from
 * their first use; updateEffect writes into that record, and apply then passes the sprite to the
 * bank. The ids of sounds that scripts wait for are noted, so that stopping a target's scripts can
 * stop those sounds too.
 */
import type { Runtime } from '../engine/runtime';
import type { Target } from '../engine/target';
import type { BlockPackage, Primitive } from '../engine/types';
import type { RenderedTarget } from '../sprites/rendered-target';
import { spriteOf } from '../sprites/sprite-of';
import { Cast } from '../util/cast';
import { Clone } from '../util/clone';
import { clamp, wrapClamp } from '../util/math-util';
import { forSprites } from './stage-blocks';

const { toNumber } = Cast;

type Effects = Record<string, number>;

const SOUND_STATE = 'sound';
const noEffects: Effects = { pitch: 0, pan: 0 };
/** Pitch in tenths of a semitone, up to three octaves; pan from all left to all right. */
const EFFECT_RANGE: Record<string, [min: number, max: number]> = { pitch: [-360, 360], pan: [-100, 100] };

/**
 * Updates change the record in place and do not come back here, so sprite.soundEffects follows
 * them only while it is the same object as the custom state.
 */
function keepEffects(sprite: RenderedTarget, effects: Effects): Effects {
  sprite.soundEffects = sprite.setCustomState(SOUND_STATE, Clone.simple(effects));
  return sprite.soundEffects;
}

const effectsOf = (sprite: RenderedTarget): Effects =>
  sprite.getCustomState<Effects>(SOUND_STATE) ?? keepEffects(sprite, noEffects);

/** By name, else by a number that counts round from 1. -1 for none. */
function getSoundIndex(sprite: RenderedTarget, wanted: unknown): number {
  const sounds = sprite.getSounds();
  // A name wins over a number: a sound called "2" is found before the second sound. With three
  // sounds and no such names, "4" gives index 0 and "0" gives index 2.
  const named = sounds.findIndex(({ name }) => name === wanted);
  const number = Number.parseInt(String(wanted), 10);
  return named >= 0 || sounds.length === 0 || Number.isNaN(number)
    ? named
    : wrapClamp(number - 1, 0, sounds.length - 1);
}

/** The block ends in the next step, when the change can be heard. */
async function apply(sprite: RenderedTarget): Promise<void> {
  sprite.sprite.soundBank?.setEffects(sprite);
}

function updateEffect(sprite: RenderedTarget, name: unknown, valueFrom: (now: number) => number) {
  const effects = effectsOf(sprite);
  const effect = String(name).toLowerCase();
  // The hasOwn test keeps out inherited names such as "constructor", for which EFFECT_RANGE would
  // answer something that is no range.
  const range = Object.hasOwn(effects, effect) && EFFECT_RANGE[effect];
  if (!range) return undefined;
  // With pitch at 350, a change by 20 gives 370 and is kept as 360.
  effects[effect] = clamp(valueFrom(effects[effect] ?? 0), ...range);
  return apply(sprite);
}

/**
 * Answers no promise, so the block that clears effects has nothing to wait for.
 */
function clearEffects(sprite: RenderedTarget): void {
  keepEffects(sprite, noEffects);
  void apply(sprite);
}

function setVolume(sprite: RenderedTarget, volume: number): Promise<void> {
  sprite.volume = clamp(volume, 0, 100);
  return apply(sprite);
}

/** The sounds of sprites, their effects and their volume. */
export class BlockVMSoundBlocks implements BlockPackage {
  /** The sounds to whose end each target's scripts wait. */
  private readonly waitingSounds = new WeakMap<Target, Set<string>>();

  constructor(private readonly runtime?: Runtime) {
    runtime?.on('PROJECT_START', () => this.sprites.forEach(clearEffects));
    runtime?.on('PROJECT_STOP_ALL', () => {
      this.stopAllSounds();
      this.sprites.forEach(clearEffects);
    });
    runtime?.on('STOP_FOR_TARGET', (target) => this.stopWaitingSounds(target));
    runtime?.on('targetWasCreated', (made, source) => {
      // Both must be sprites. The values pass through Clone.simple, because a shared record would
      // let a later change to one sprite alter the other.
      const [clone, original] = [made, source].map(spriteOf);
      if (clone && original) keepEffects(clone, effectsOf(original));
    });
  }

  private get sprites(): RenderedTarget[] {
    return this.runtime?.targets.flatMap((target) => spriteOf(target) ?? []) ?? [];
  }

  private play(sprite: RenderedTarget, wanted: unknown, waits: boolean): Promise<void> | undefined {
    const { soundBank, sounds } = sprite.sprite;
    // The index comes from getSounds but is used on the sprite's own list, so both must have the
    // same order. An index of -1 finds nothing, and the block ends without a sound.
    const soundId = sounds[getSoundIndex(sprite, wanted)]?.soundId;
    if (!soundBank || soundId === undefined) return undefined;
    const waiting = this.waitingSounds.get(sprite) ?? new Set();
    this.waitingSounds.set(sprite, waiting);
    // Playing a sound without waiting takes its id out again, so stopping the target's scripts
    // then leaves it playing.
    waiting[waits ? 'add' : 'delete'](soundId);
    const over = soundBank.playSound(sprite, soundId);
    return waits ? over : undefined;
  }

  private stopWaitingSounds(target: Target): void {
    for (const soundId of this.waitingSounds.get(target) ?? [])
      spriteOf(target)?.sprite.soundBank?.stop(target, soundId);
    this.waitingSounds.delete(target);
  }

  private stopAllSounds(): void {
    // A WeakMap cannot be walked through, so the sprites lead to their entries.
    for (const each of this.sprites) {
      each.sprite.soundBank?.stopAllSounds(each);
      this.waitingSounds.delete(each);
    }
  }

  getPrimitives(): Record<string, Primitive> {
    return {
      // Stands outside forSprites because it acts on all sprites, whichever target runs it.
      sound_stopallsounds: () => this.stopAllSounds(),
      sound_sounds_menu: ({ SOUND_MENU }) => SOUND_MENU,
      sound_beats_menu: ({ BEATS }) => BEATS,
      sound_effects_menu: ({ EFFECT }) => EFFECT,
      ...forSprites({
        sound_play: (sprite, { SOUND_MENU }) => this.play(sprite, SOUND_MENU, false),
        sound_playuntildone: (sprite, { SOUND_MENU }) => this.play(sprite, SOUND_MENU, true),
        sound_seteffectto: (sprite, { EFFECT, VALUE }) => updateEffect(sprite, EFFECT, () => toNumber(VALUE)),
        sound_changeeffectby: (sprite, { EFFECT, VALUE }) =>
          updateEffect(sprite, EFFECT, (now) => now + toNumber(VALUE)),
        sound_cleareffects: clearEffects,
        sound_setvolumeto: (sprite, { VOLUME }) => setVolume(sprite, toNumber(VOLUME)),
        sound_changevolumeby: (sprite, { VOLUME }) => setVolume(sprite, sprite.volume + toNumber(VOLUME)),
        sound_volume: ({ volume }) => volume,
      }),
    };
  }
}
