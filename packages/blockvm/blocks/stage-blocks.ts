/** What the packages for sprites on a stage share. */
import type { BlockUtility } from '../engine/block-utility';
import type { BlockArgs, MonitoredInfo, Primitive } from '../engine/types';
import type { Point } from '../sprites/assets';
import type { RenderedTarget } from '../sprites/rendered-target';
import { spriteOf } from '../sprites/sprite-of';

export type SpritePrimitive = (sprite: RenderedTarget, args: BlockArgs, util: BlockUtility) => unknown;

/** In a robot's program, whose target has no place on a stage, these blocks do nothing. */
export const forSprites = (rows: Record<string, SpritePrimitive>): Record<string, Primitive> =>
  Object.fromEntries(
    Object.entries(rows).map(([opcode, run]): [string, Primitive] => [
      opcode,
      (args, util) => {
        const sprite = spriteOf(util.target);
        return sprite && run(sprite, args, util);
      },
    ]),
  );

/** Blocks of old projects that no longer mean anything. */
export const retired = (...opcodes: string[]): Record<string, Primitive> =>
  Object.fromEntries(opcodes.map((opcode) => [opcode, () => {}]));

export const ofEachSprite = (name: string): MonitoredInfo => ({
  isSpriteSpecific: true,
  getId: (targetId) => `${targetId}_${name}`,
});

/** Without a mouse it rests in the middle of the stage. */
export const mousePoint = (util: BlockUtility): Point => [
  Number(util.ioQuery('mouse', 'getStageX') ?? 0),
  Number(util.ioQuery('mouse', 'getStageY') ?? 0),
];

/** Where the mouse or the named sprite is; nothing when there is no such sprite. */
export function pointOf(name: unknown, util: BlockUtility): Point | undefined {
  if (name === '_mouse_') return mousePoint(util);
  const sprite = util.runtime.getSpriteTargetByName(String(name));
  return sprite && [sprite.x, sprite.y];
}
