/** What the blocks and generators of the construction kit know of its configuration: a preset build, or single devices. */
import { RerozIonfigManager } from '@pelmora/robot-config';
import { PelloPresets } from '@pelmora/robot-config/Pello';
import { belongsTo, blockUpkeep, fieldNameLookup, updateDirectionNames } from './blockPasses';
import { blockText, type DeviceItem, getListOptions, itemsOf, kindFrom, type PairRow } from './deviceLists';
import { configuredDirections, directionRows } from './labels';

/**
 * Lets a preset build and single devices answer the same questions. `partsOf` unfolds configured
 * presets into devices, `kind` puts these before the single ones, and rows, checks and the needs
 * of blocks all rest on that joined list. Motor directions are chosen by the motor's name.
 */
const presetOf = (deviceClass: string) => PelloPresets.find((preset) => preset.class === deviceClass);
const selectedIsPreset = (deviceClass: string): boolean => presetOf(deviceClass) !== undefined;

/** The parts of a preset build have fixed names, which are also their names in the program. */
const partsOf = (deviceClass: string): DeviceItem[] =>
  RerozIonfigManager.currentConfiguration.flatMap(({ deviceType }): DeviceItem[] => {
    // A single device, or a preset without this class, adds nothing.
    if (!presetOf(deviceType.class)?.devices.includes(deviceClass)) return [];
    if (deviceClass === 'smartdrive') return [['Drivetrain', 'drivetrain']];
    // Motors are named by the configured device, and without such names there are none. Another
    // part is named after its class: `bumper` gives the row `bumper`, `bumper`.
    const names = deviceClass === 'motor' ? (deviceType.subDeviceNames ?? []) : [deviceClass];
    return names.map((name) => [name, name]);
  });

const kind = (deviceClass: string) => kindFrom(() => [...partsOf(deviceClass), ...itemsOf(deviceClass)]);

function getMotorDirectionOptions(motorName?: string | null): PairRow[] {
  // With null or an empty name, the stored value of the first motor row decides.
  const name = motorName || (kind('motor').options()[0]?.[1] ?? '');
  if (name.toLowerCase() === 'base') {
    return [
      [blockText('pello_motor_right'), 'rev'],
      [blockText('pello_motor_left'), 'fwd'],
    ];
  }
  // The arm skips its configured directions and gets up and down. Other motors get these two only
  // if nothing is configured for them.
  const configured = name.toLowerCase() === 'arm' ? undefined : configuredDirections(name);
  return configured ?? directionRows('pello_motor_up', 'pello_motor_down');
}

/**
 * Three classes share the field `DRIVE`. Others fall back to their own name in capitals, such as
 * `EYE` for `eye`.
 */
const fieldNames = fieldNameLookup({ smartdrive: ['DRIVE'], zipster: ['DRIVE'], trundle: ['DRIVE'] });

/** How the blocks of each kind of device are named. A crash is felt by the drivetrain. */
const blockWords: Record<string, string> = {
  smartdrive: 'drive|pello_sensing_crash',
  motor: 'motion|motor',
  bumper: 'bumper',
  magnet: 'magnet',
  eye: 'eye',
};

/**
 * The words are a pattern that may match anywhere in a block's type or style, so a type containing
 * `pello_sensing_crash` needs the `smartdrive`.
 */
const needs = Object.entries(blockWords).map(([deviceClass, words]) => ({
  isNeededBy: belongsTo(new RegExp(words)),
  isThere: kind(deviceClass).exists,
}));

export const Pello_ConfigData = {
  getMotorOptions: kind('motor').options,
  isValidMotor: kind('motor').isValid,
  hasMotor: kind('motor').exists,
  isValidDrivetrain: kind('smartdrive').isValid,
  hasDrivetrain: kind('smartdrive').exists,
  getBumperOptions: kind('bumper').options,
  isValidBumper: kind('bumper').isValid,
  hasBumper: kind('bumper').exists,
  getEyeOptions: kind('eye').options,
  isValidEye: kind('eye').isValid,
  hasEye: kind('eye').exists,
  getMagnetOptions: kind('magnet').options,
  isValidMagnet: kind('magnet').isValid,
  hasMagnet: kind('magnet').exists,
  getListOptions,
  selectedIsPreset,
  // An empty configuration counts as custom too, as `some` finds no preset in it.
  isCustomConfig: (): boolean =>
    !RerozIonfigManager.currentConfiguration.some(({ deviceType }) => selectedIsPreset(deviceType.class)),
  getMotorDirectionOptions,
  updateDirectionNames,
  getDeviceFieldNameByClass: (deviceClass: string): string => fieldNames(deviceClass)[0],
  ...blockUpkeep({ fieldNames, needs }),
};
