/*
 * Moves and turns sprites. Directions are in degrees clockwise from straight up, so 90 points
 * right, and the sums here translate between that and the mathematical angle. Most blocks compute
 * a new place or direction and hand it to the sprite in one go. A glide takes many passes instead:
 * it keeps its timer, start and end in the stack frame and yields until the time is up.
 */
import type { BlockUtility } from '../engine/block-utility';
import type { BlockPackage, MonitoredInfo, Primitive } from '../engine/types';
import type { Point } from '../sprites/assets';
import type { RenderedTarget } from '../sprites/rendered-target';
import { STAGE_HEIGHT, STAGE_WIDTH } from '../sprites/stage';
import { Cast } from '../util/cast';
import type { Timer } from '../util/timer';
import { forSprites, ofEachSprite, pointOf, retired } from './stage-blocks';

const { toNumber } = Cast;
/**
 * Degrees times this are radians; radians divided by it are degrees.
 */
const PER_DEGREE = Math.PI / 180;

/**
 * Spreads around the middle of the stage, which is 0: a length of 100 gives whole numbers from -50
 * to 50.
 */
const anywhere = (length: number): number => Math.round(length * (Math.random() - 0.5));

/**
 * Undefined when the name leads to no point; each caller then leaves the sprite where it is.
 */
const getTargetXY = (name: unknown, util: BlockUtility): Point | undefined =>
  name === '_random_' ? [anywhere(STAGE_WIDTH), anywhere(STAGE_HEIGHT)] : pointOf(name, util);

/**
 * Math.atan2 counts from the right and against the clock, hence 90 minus its angle: a point
 * straight above gives 90 and so direction 0, one to the left gives 180 and so -90. Without a
 * point the sprite keeps its direction.
 */
function pointTowards(sprite: RenderedTarget, name: unknown, util: BlockUtility): void {
  const point = pointOf(name, util);
  if (name === '_random_') sprite.setDirection(Math.round(Math.random() * 360) - 180);
  else if (point) sprite.setDirection(90 - Math.atan2(point[1] - sprite.y, point[0] - sprite.x) / PER_DEGREE);
}

/** The end is fixed when the glide begins. */
function glide(
  sprite: RenderedTarget,
  seconds: unknown,
  findEnd: () => Point | undefined,
  util: BlockUtility,
): void {
  // True on the first pass only. The end comes from a function so that a random point is drawn
  // once, and not anew on each pass. Without an end the block is over before any timer starts.
  if (util.stackTimerNeedsInit()) {
    const end = findEnd();
    if (!end) return;
    util.startStackTimer(toNumber(seconds) * 1000);
    Object.assign(util.stackFrame, { start: [sprite.x, sprite.y], end });
  }
  // The timer and the duration have to be in the frame by the time startStackTimer returns; start
  // and end were put there just above.
  const { timer, duration, start, end } = util.stackFrame as {
    timer: Timer;
    duration: number;
    start: Point;
    end: Point;
  };
  // Tested before the share of the way is worked out, because late passes would give more than 1
  // and carry the sprite past its end.
  if (util.stackTimerFinished()) {
    sprite.setXY(...end);
    return;
  }
  // Half a second of two gives 0.25, so a glide from x 0 to x 100 stands at 25. Each place is
  // reckoned from the start and not from the last place, so rounding errors do not add up.
  const part = timer.timeElapsed() / duration;
  sprite.setXY(start[0] + part * (end[0] - start[0]), start[1] + part * (end[1] - start[1]));
  util.yield();
}

/** It comes back onto the stage, and leaves the edge at the angle at which it met it. */
function bounce(sprite: RenderedTarget): void {
  // No answer from keepInFence means that the sprite needs no correction, and neither turn below
  // happens.
  const [x, y] = sprite.keepInFence(sprite.x, sprite.y) ?? [sprite.x, sprite.y];
  // A side edge mirrors left and right, 60 to -60; the top or bottom mirrors up and down, 30 to
  // 150. In a corner both happen in turn: 45 becomes -45 and then 225, the way it came.
  if (x !== sprite.x) sprite.setDirection(-sprite.direction);
  if (y !== sprite.y) sprite.setDirection(180 - sprite.direction);
  sprite.setXY(x, y);
}

/** Hides the last digits of a rounding error. */
const tidy = (value: number): number =>
  Math.abs(value - Math.round(value)) < 1e-9 ? Math.round(value) : value;

/** Where a sprite stands, and where it points. */
export class BlockVMMotionBlocks implements BlockPackage {
  getPrimitives(): Record<string, Primitive> {
    return {
      ...forSprites({
        // Sine goes with x and cosine with y because direction 0 is up. Ten steps at 90 add 10 to
        // x and a tiny rounding error to y, which the position reporters hide.
        motion_movesteps(sprite, { STEPS }) {
          const [steps, angle] = [toNumber(STEPS), sprite.direction * PER_DEGREE];
          sprite.setXY(sprite.x + steps * Math.sin(angle), sprite.y + steps * Math.cos(angle));
        },
        motion_gotoxy: (sprite, { X, Y }) => sprite.setXY(toNumber(X), toNumber(Y)),
        // An unknown destination sets the sprite to its own place.
        motion_goto: (sprite, { TO }, util) =>
          sprite.setXY(...(getTargetXY(TO, util) ?? [sprite.x, sprite.y])),
        motion_turnright: (sprite, { DEGREES }) => sprite.setDirection(sprite.direction + toNumber(DEGREES)),
        motion_turnleft: (sprite, { DEGREES }) => sprite.setDirection(sprite.direction - toNumber(DEGREES)),
        motion_pointindirection: (sprite, { DIRECTION }) => sprite.setDirection(toNumber(DIRECTION)),
        motion_pointtowards: (sprite, { TOWARDS }, util) => pointTowards(sprite, TOWARDS, util),
        motion_glidesecstoxy: (sprite, { SECS, X, Y }, util) =>
          glide(sprite, SECS, () => [toNumber(X), toNumber(Y)], util),
        motion_glideto: (sprite, { SECS, TO }, util) =>
          glide(sprite, SECS, () => getTargetXY(TO, util), util),
        motion_ifonedgebounce: bounce,
        motion_setrotationstyle: (sprite, { STYLE }) => sprite.setRotationStyle(String(STYLE)),
        motion_changexby: (sprite, { DX }) => sprite.setXY(sprite.x + toNumber(DX), sprite.y),
        motion_setx: (sprite, { X }) => sprite.setXY(toNumber(X), sprite.y),
        motion_changeyby: (sprite, { DY }) => sprite.setXY(sprite.x, sprite.y + toNumber(DY)),
        motion_sety: (sprite, { Y }) => sprite.setXY(sprite.x, toNumber(Y)),
        // Tidied only for the reader; the sprite keeps its exact place for further moves.
        motion_xposition: ({ x }) => tidy(x),
        motion_yposition: ({ y }) => tidy(y),
        motion_direction: ({ direction }) => direction,
      }),
      ...retired(
        'motion_scroll_right',
        'motion_scroll_up',
        'motion_align_scene',
        'motion_xscroll',
        'motion_yscroll',
      ),
    };
  }

  getMonitored(): Record<string, MonitoredInfo> {
    return {
      motion_xposition: ofEachSprite('xposition'),
      motion_yposition: ofEachSprite('yposition'),
      motion_direction: ofEachSprite('direction'),
    };
  }
}
