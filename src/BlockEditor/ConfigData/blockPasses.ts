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
import { followNames, type Need, setNeeds, settleNames } from '../Core/namesInUse';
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

function followConfiguration(): void {
  updateDirectionNames();
  updatePneumaticCylinderNames();
  settleNames();
}

/** The first of these fields that the block has. */
export function getDeviceField(block: Blockly.Block, fieldNames: readonly string[]) {
  for (const name of fieldNames) {
    const field = block.getField(name);
    if (field) return { field, name };
  }
  return undefined;
}

/** Makes a line's lookup from device class to field names. Classes that are not `named` have a field called like themselves. */
export const fieldNameLookup =
  (named: Record<string, string[]>, level: 'warn' | 'debug' = 'warn') =>
  (deviceClass: string): [string, ...string[]] => {
    const key = deviceClass.toLowerCase();
    const [first = key.toUpperCase(), ...others] = named[key] ?? [];
    if (!named[key] && !RerozIonfigManager.getClassLabel(deviceClass))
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

type BlockTest = Need['isNeededBy'];

/** Blocks of a device of which there is only one have no field for it: their type or their style tells. */
export const belongsTo =
  (words: RegExp): BlockTest =>
  (block) =>
    words.test(block.type) || words.test(block.getStyleName() ?? '');

export const isDrivetrainBlock = belongsTo(/drive(?!r)/);

/** The motor controllers of the 3-wire ports are something else. */
export const isControllerBlock = belongsTo(/^(?!.*motor).*controller/);

interface UpkeepRules {
  fieldNames(deviceClass: string): string | string[];
  /** The devices that blocks need without naming them. */
  needs?: Need[];
}

/** What a line's configuration data does when a device is renamed or deleted. */
export function blockUpkeep({ fieldNames, needs = [] }: UpkeepRules) {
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
      const fields = [fieldNames(deviceClass), sharedFields[deviceClass] ?? []].flat();
      followNames({ newNames: new Map([[oldName, newName]]), fields });
      followConfiguration();
    },
    /** Which blocks lack their device follows from the configuration. */
    disableBlocksWithDeletedDevices: settleNames,
  } satisfies ConfigData;

  return {
    ...hooks,
    onRerozIonfigChange: followConfiguration,
    /** From now on the blocks follow the configuration. Calling it again changes nothing. */
    init(): void {
      RCSettings.configData = hooks;
      setNeeds(needs);
      RerozIonfigManager.addDeviceChangeListener(followConfiguration);
      VirtualRerozIonfigManager.addModelChangeListener(followConfiguration);
    },
  };
}
