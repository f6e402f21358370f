/** Blocks of the simulator edition that only some playgrounds and robots can run. */
import type { Blockly } from '@pelmora/blockeditor-component';
import { BlockEditor } from '../BlockEditorAccess';
import { programBlocks } from './registry';

type Block = Blockly.Block;

/** Types that need the robot with all sensors and all colours. */
const enhancedOnlyTypes = new Set([
  'pg_sensing_optical_rgb_plus',
  'pg_sensing_optical_color_plus',
  'pg_looks_set_pen_color_plus',
  'pg_looks_fill_color_plus',
]);
const distanceTypes = new Set(['pg_sensing_distance_found', 'pg_sensing_distance_distance']);
const opticalTypes = new Set([
  'pg_events_optical_detect_object',
  'pg_sensing_optical_near_object',
  'pg_sensing_optical_color',
  'pg_sensing_optical_brightness',
]);
const bumperTypes = new Set(['pg_events_when_bumper', 'pg_sensing_bumper']);
const brickwindPlusDistances = new Set(['leftdistance', 'rightdistance']);

const hasFrontEye = (block: Block): boolean => block.getFieldValue('OPTICAL') === 'fronteye';
const needsBrickwindPlus = (block: Block): boolean =>
  block.isEnabled() &&
  distanceTypes.has(block.type) &&
  brickwindPlusDistances.has(block.getFieldValue('DISTANCE'));

/** The fields that make two uses different: each use is told once. The first row that fits a block decides. */
const missingUses: { isUse: (block: Block) => boolean; fields: string[] }[] = [
  {
    isUse: (block) => block.isEnabled() && opticalTypes.has(block.type) && hasFrontEye(block),
    fields: ['OPTICAL', 'OPTIONS'],
  },
  { isUse: (block) => block.isEnabled() && bumperTypes.has(block.type), fields: ['BUMPER'] },
  { isUse: (block) => block.type === 'pg_magnet_set_magnet_state', fields: ['ACTION'] },
  { isUse: (block) => block.isEnabled() && enhancedOnlyTypes.has(block.type), fields: [] },
];

/** Disables the blocks and answers what they do in words, each use once. No listener hears of it. */
function disable(blocks: { block: Block; fields: string[] }[]): string[] {
  const uses = new Map<string, string>();
  BlockEditor.Events.withoutEvents(() => {
    for (const { block, fields } of blocks) {
      const use = [block.type, ...fields.map((field) => block.getFieldValue(field))].join('_');
      if (!uses.has(use)) uses.set(use, block.toStringCustom());
      block.setEnabled(false);
    }
  });
  return [...uses.values()];
}

const needsEnhanced = (block: Block): boolean =>
  block.isEnabled() &&
  (enhancedOnlyTypes.has(block.type) ||
    (distanceTypes.has(block.type) && block.getFieldValue('DISTANCE') === 'reardistance'));

export const hasEnhancedBlocks = (): boolean => programBlocks().some(needsEnhanced);

const disableEnhancedBlocks = (): string[] =>
  disable(
    programBlocks()
      .filter(needsEnhanced)
      .map((block) => ({ block, fields: ['DISTANCE'] })),
  );

export const hasBrickwindPlusBlocks = (): boolean => programBlocks().some(needsBrickwindPlus);

export const disableBrickwindPlusBlocks = (): string[] =>
  disable(
    programBlocks()
      .filter(needsBrickwindPlus)
      .map((block) => ({ block, fields: ['DISTANCE', 'UNITS'] })),
  );

/** Magnets are not counted: every playground's program may hold them. */
export const hasNonBrickwindPlusBlocks = (): boolean =>
  programBlocks().some(
    (block) => block.type !== 'pg_magnet_set_magnet_state' && missingUses.some(({ isUse }) => isUse(block)),
  );

export const disableNonBrickwindPlusBlocks = (): string[] =>
  disable(
    programBlocks().flatMap((block) => {
      const use = missingUses.find(({ isUse }) => isUse(block));
      return use ? [{ block, fields: use.fields }] : [];
    }),
  );

/** Switches off the blocks that this robot model has no device for, and answers them in words. */
export const disableMisfits = (model: string): string[] => [
  ...(model === 'lumoraEnhMaze' ? disableNonBrickwindPlusBlocks() : disableBrickwindPlusBlocks()),
  ...(model === 'lumoraEnh' || model === 'lumoraAdv' ? [] : disableEnhancedBlocks()),
];
