/** Walks over the program that keep its blocks in step with the configuration. None of them leaves a step to undo. */
import {
  type ConfigData,
  RCSettings,
  RerozIonfigManager,
  VirtualRerozIonfigManager,
} from '@pelmora/robot-config';
import { appState } from '../../AppInfo';
import { getLogger } from '../../logger';
import { BlockEditor, type Blockly } from '../BlockEditorAccess';
import { programBlocks } from '../Core/registry';

const log = getLogger('ConfigData');

function pass(visit: (block: Blockly.Block) => void): void {
  const blocks = programBlocks();
  if (blocks.length > 0) BlockEditor.Events.withoutEvents(() => blocks.forEach(visit));
}

const isTextProject = () => appState.getAppState().mode === 'Text';

/** The field's rows as they are now, and not as it remembers them. */
const freshRows = (field: Blockly.Field) => (field as Blockly.FieldDropdown).getOptions?.(false) ?? [];

/** Lets every block that has both fields show the label that its stored value has by now. */
function relabel(deviceField: string, labelField: string): void {
  pass((block) => {
    const field = block.getField(deviceField) && block.getField(labelField);
    const row = field && freshRows(field).find(([, value]) => value === field.getValue());
    if (!row || row[0] === field.getText()) return;
    field.forceRerender();
    block.describeAgain();
  });
}

export const updateDirectionNames = (): void => relabel('MOTOR', 'DIRECTION');
export const updatePneumaticCylinderNames = (): void => relabel('PNEUMATIC', 'CYLINDER');

function updateLabels(): void {
  updateDirectionNames();
  updatePneumaticCylinderNames();
}

/** The first of these fields that the block has. */
export function getDeviceField(block: Blockly.Block, fieldNames: readonly string[]) {
  for (const name of fieldNames) {
    const field = block.getField(name);
    if (field) return { field, name };
  }
  return undefined;
}

/** Makes a line's lookup from device class to field names. The `plain` classes have a field named like themselves. */
export const fieldNameLookup =
  (named: Record<string, string[]>, plain: string[], level: 'warn' | 'debug' = 'warn') =>
  (deviceClass: string): [string, ...string[]] => {
    const key = deviceClass.toLowerCase();
    const [first = key.toUpperCase(), ...others] = named[key] ?? [];
    if (!named[key] && !plain.includes(key))
      log[level]('Cannot find field name for unknown class: ', deviceClass);
    return [first, ...others];
  };

/** Blocks keep these devices in a field that they share with another class. */
const sharedFields: Record<string, string[]> = {
  aivision: ['VISION'],
  quellor: ['MOTOR'],
  inertial: ['GYRO'],
  controller: ['TARGET'],
};

type BlockTest = (block: Blockly.Block) => boolean;

/** Blocks of a device of which there is only one have no field for it: their type or their style tells. */
export const belongsTo =
  (words: RegExp): BlockTest =>
  (block) =>
    words.test(block.type) || words.test(block.getStyleName() ?? '');

export const isDrivetrainBlock = belongsTo(/drive(?!r)/);

/** For the lines whose robot has one drivetrain and one controller at most. */
export function singleDeviceBlocks(deviceClass: string): BlockTest | undefined {
  if (deviceClass === 'smartdrive') return isDrivetrainBlock;
  // The motor controllers of the 3-wire ports are something else.
  return deviceClass === 'controller' ? belongsTo(/^(?!.*motor).*controller/) : undefined;
}

interface UpkeepRules {
  fieldNames(deviceClass: string): string | string[];
  /** The blocks that need a device of this class without naming it. */
  unnamed?(deviceClass: string): BlockTest | undefined;
  /** Scripts of a deleted device keep their hats switched on. */
  keepsHats?(deviceClass: string): boolean;
}

/** What a line's configuration data does when a device is renamed or deleted. */
export function blockUpkeep({ fieldNames, unnamed, keepsHats }: UpkeepRules) {
  const fieldsOf = (deviceClass: string) => [fieldNames(deviceClass), sharedFields[deviceClass] ?? []].flat();
  const holding = (block: Blockly.Block, fields: string[], name: string) =>
    fields.map((each) => block.getField(each)).find((field) => field?.getValue() === name);

  const hooks = {
    updateDeviceNames(oldName: string, newName: string, deviceClass: string): void {
      if (oldName === newName) {
        log.debug('skipping the device rename logic as the names are the same');
        return;
      }
      if (isTextProject()) {
        log.debug('skipping the device rename logic as this is a text project...');
        return;
      }
      const fields = fieldsOf(deviceClass);
      pass((block) => {
        const field = !block.isHatBlock() && holding(block, fields, oldName);
        if (!field) return;
        const rows = freshRows(field);
        if (!rows.some(([, value]) => value === newName)) {
          log.warn('the block does not have the device option', newName, rows);
        }
        field.setValue(newName);
        block.describeAgain();
      });
      updateLabels();
    },

    disableBlocksWithDeletedDevices(name: string, deviceClass: string): void {
      if (isTextProject()) {
        log.debug('skipping the device delete logic as this is a text project...');
        return;
      }
      const fields = fieldsOf(deviceClass);
      const needsIt = unnamed?.(deviceClass);
      pass((block) => {
        if (block.isShadow() || (block.isHatBlock() && keepsHats?.(deviceClass))) return;
        if (!holding(block, fields, name) && !needsIt?.(block)) return;
        block.setEnabled(false);
        block.describeAgain();
      });
    },
  } satisfies ConfigData;

  return {
    ...hooks,
    onRerozIonfigChange: updateLabels,
    /** From now on the blocks follow the configuration. Calling it again changes nothing. */
    init(): void {
      RCSettings.configData = hooks;
      RerozIonfigManager.addDeviceChangeListener(updateLabels);
      VirtualRerozIonfigManager.addModelChangeListener(updateLabels);
    },
  };
}
