/** What has to be true of a block program before it runs in a playground, or is stepped there. */
import { VirtualRCManager } from '@pelmora/robot-config';
import type { Blockly } from '../BlockEditor/BlockEditorAccess';
import { getMainWorkspace, hasMixedModeBlocks } from '../BlockEditor/BlockEditorController';
import type { Finding } from '../ErrorProcessor/Finding';
import { i18n } from '../i18n';

type Block = Blockly.Block;

/** One script can be followed block by block; Python text has no blocks to follow. */
export function checkIfCanStep(): boolean {
  const hats =
    getMainWorkspace()
      ?.getTopBlocks(false)
      .filter(({ type }) => type.includes('events')) ?? [];
  return hats.length === 1 && !hasMixedModeBlocks();
}

/** Whether the block belongs to a script or a definition that can run. */
export function isActiveBlock(block: Block): boolean {
  const top = block.getRootBlock();
  const canRun = top.type === 'procedures_definition' || top.category === 'event';
  return canRun && top.isEnabled() && block.isEnabled();
}

/** By category: the fields that name a device, and its type. The first that a block has counts. */
const deviceFields: Record<string, Record<string, string>> = {
  motion: { MOTOR: 'motor' },
  sensing: {
    MOTOR: 'motor',
    BUMPER: 'bumper',
    OPTICAL: 'optical',
    SONAR: 'distance',
    COLORSENSOR: 'color',
    DISTANCE: 'distance',
    GPS: 'location',
    ROTATION: 'rotation',
  },
};

function checkDevice(block: Block, type: string, name: string): Finding[] {
  const devices = VirtualRCManager.getDevicesOfType(type);
  if (devices.some(({ instanceName }) => instanceName.toLowerCase() === name.toLowerCase())) return [];
  return [
    { type: 'error', line: 0, column: 0, blockId: block.id, message: i18n.t('simulator.noDevice', { name }) },
  ];
}

/** The blocks that name a device which the playground's robot does not have. */
export const missingDevices = (): Finding[] =>
  (getMainWorkspace()?.getAllBlocks(true) ?? []).filter(isActiveBlock).flatMap((block) => {
    const fields = Object.entries(deviceFields[block.category ?? ''] ?? {});
    const [field, type] = fields.find(([name]) => block.getFieldValue(name)) ?? [];
    return field && type ? checkDevice(block, type, String(block.getFieldValue(field))) : [];
  });
