/** The order and the groups of the command toolbox. */
import { RerozIonfigManager } from '@pelmora/robot-config';
import { categorySigns } from '../../../../BlockEditor/Blocks/categorySigns';
import { colourOfStyle } from '../../../../BlockEditor/Blocks/theme';
import { i18n } from '../../../../i18n';
import { currentLine } from '../../../../lines';
import type { CommandRecord } from '../../help/catalogue';

/** In their order, each with the family of blocks whose colour and picture it has. */
const categories: Record<string, string> = {
  drivetrain: 'drivetrain',
  motion: 'motion',
  arm: 'arm',
  magnet: 'magnet',
  actions: 'actions',
  looks: 'looks',
  screen: 'screen',
  sound: 'sounds',
  sensing: 'sensing',
  '3-wire': 'sensing',
  controller: 'controller',
  vision: 'vision',
  ai_vision: 'ai_vision',
  console: 'console',
  events: 'event',
  control: 'control',
};

export const CATEGORY_PRIORITY = Object.keys(categories);

export const SUBCATEGORY_PRIORITY: Record<string, string[]> = {
  motion: ['motor', 'motor_group', 'motorkesh', 'pneumatic', 'electromagnet', 'magnet'],
  looks: ['screen', 'controller', 'signal_tower'],
  sensing: [
    'brain',
    'screen',
    'smartdrive',
    'motor',
    'motor_group',
    'controller',
    'inertial',
    'gyro',
    'bumper',
    'distance',
  ],
  '3-wire': ['bumper', 'limit', 'sonar', 'line', 'light', 'encoder'],
};

export interface CategoryGroup {
  key: string;
  directCommands: CommandRecord[];
  subCategories: { key: string; commandList: CommandRecord[] }[];
}

/** Each key once. Those that the list lacks come last, in their given order. */
function byPriority(keys: string[], priority: readonly string[] = []): string[] {
  const rank = (key: string) => (priority.includes(key) ? priority.indexOf(key) : priority.length);
  return [...new Set(keys)].sort((one, other) => rank(one) - rank(other));
}

/** No group is empty. A category of one kind of device needs no heading inside. */
export const groupCommands = (commands: readonly CommandRecord[]): CategoryGroup[] =>
  byPriority(
    commands.map(({ category }) => category),
    CATEGORY_PRIORITY,
  ).map((key) => {
    const own = commands.filter(({ category }) => category === key);
    const kinds = byPriority(
      own.map(({ sub_category }) => sub_category),
      SUBCATEGORY_PRIORITY[key],
    );
    const ofKind = (kind: string) => own.filter(({ sub_category }) => sub_category === kind);
    if (kinds.length === 1) return { key, directCommands: own, subCategories: [] };
    const subCategories = kinds.filter(Boolean).map((kind) => ({ key: kind, commandList: ofKind(kind) }));
    return { key, directCommands: ofKind(''), subCategories };
  });

/** The commands of a device that has no words of its own here stand under its name. */
export function groupName(key: string): string {
  // These robots move as a whole: they have no motors to speak to.
  if (key === 'motion' && currentLine.ownMedia) return i18n.t(currentLine.ownMedia.motion);
  const own = `text.group.${key}`;
  return (!i18n.exists(own) && RerozIonfigManager.getClassLabel(key)) || i18n.nameOf(own);
}

export function getCategoryIcon(key: string): { sign?: string; colour: string } {
  const style = categories[key] ?? 'actions';
  return { sign: categorySigns[style], colour: colourOfStyle(style) };
}
