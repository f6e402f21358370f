/** The blocks of vision sensors and AI vision sensors, and the variables in which a program keeps what they saw. */
import type { OptionRow } from '../../BlockEditorAccess';
import { controllerOptions } from '../controllerOptions';
import { type Argument, type BlockRow, choice, dropdown, numberInput, row } from '../defineBlocks';
import {
  type CameraKind,
  cameraIndexVariable,
  cameraObjectVariables,
  type DeveloperVariable,
} from '../developerVariables';
import { type ControllerSet, marksOf, ofDevice, styled } from './controllerSet';
import { type Builder, realRows } from './dropdowns';

/**
 * Builds the rows for the blocks of both camera kinds, and the variables that these blocks need in
 * generated code. `visionRows` and `aiVisionRows` take their drop-downs from the lists and
 * configuration of the `ControllerSet`, then pass the rows through `styled` and `declaring`.
 * `declaring` attaches the providers from `cameraVariables` as functions, so the sensors are read
 * when the variables are asked for, not when the rows are built. The rows are only returned here;
 * registering them is left to the caller.
 */
const { statement, number, boolean } = row;

/** One record for each configured sensor, in the language that is being generated. */
export function cameraVariables({ config }: ControllerSet) {
  // The row that stands for "no device" is dropped, so a program without a sensor of this kind
  // gets no variables for it.
  const sensors = (kind: CameraKind) =>
    realRows(kind === 'vision' ? config.getVisionSensorOptions() : config.getAIVisionSensorOptions());
  const indexes = (kind: CameraKind) => () => sensors(kind).map((each) => cameraIndexVariable(kind, each));
  // A sensor has one index variable but a list of object variables, hence the flattening.
  const objects = (kind: CameraKind) => () =>
    sensors(kind).flatMap((each) => cameraObjectVariables(kind, each));
  return {
    getVisionIndexVars: indexes('vision'),
    getAIVisionIndexVars: indexes('aiVision'),
    getVisionVars: objects('vision'),
    getAIVisionVars: objects('aiVision'),
  };
}

/**
 * Every row gets the same combined provider, replacing one that it may already have. With two
 * sensors it gives their two index variables first, then the object variables of the first and of
 * the second.
 */
const declaring = (providers: (() => DeveloperVariable[])[], rows: BlockRow[]): BlockRow[] =>
  rows.map((each) => ({ ...each, developerVariables: () => providers.flatMap((provide) => provide()) }));

/** What a camera knows can go, or be renamed. */
const ofCamera = (name: string, sensors: Builder, rows: (camera: string) => OptionRow[]): Argument =>
  ofDevice(name, 'VISION', sensors, rows, 'thing');

/**
 * The arguments must include fields named `SIGNATURE` and `VISION`, since the refresh refers to
 * them by name.
 */
const snapshotRow = (type: string, ...args: Argument[]): BlockRow => ({
  ...statement(type, ...args),
  refresh: { field: 'SIGNATURE', follows: 'VISION' },
});

export function visionRows(set: ControllerSet): BlockRow[] {
  const { config, lists } = set;
  const { monitored } = marksOf(set);
  const { getVisionIndexVars, getVisionVars } = cameraVariables(set);
  const sensor = dropdown('VISION', lists.visonSensorList);
  // The options depend on the sensor chosen in `VISION`; while that is still empty, `ofDevice`
  // asks for those of the first sensor in the list.
  const signature = ofCamera('SIGNATURE', lists.visonSensorList, (name) =>
    config.getVisionSignatureOptions(name),
  );
  const rows = [
    snapshotRow('sensing_snapshot', sensor, signature),
    statement('sensing_set_vision_object_index', sensor, numberInput('VALUE')),
    monitored(number('sensing_object_count', sensor)),
    monitored(boolean('sensing_object_exists', sensor)),
    monitored(number('sensing_vision_object', sensor, choice('PROPERTY', controllerOptions.visionProperty))),
  ];
  return declaring([getVisionIndexVars, getVisionVars], styled('vision_blocks', rows));
}

/** Mibo has other names for these blocks. */
const miboActions: Record<string, string> = {
  snapshot: 'get_data',
  set_vision_object_index: 'set_object_index',
};

/** The type of an AI vision block after its prefix. */
export const aiVisionType = (prefix: ControllerSet['prefix'], action: string): string =>
  prefix === 'mibo' ? `aivision_${miboActions[action] ?? action}` : `sensing_aivision_${action}`;

/**
 * The rows are first listed by bare action, and the last step turns these into types: `snapshot`
 * becomes `sensing_aivision_snapshot`, or `aivision_get_data` for Mibo. The test for `snapshot`
 * and the lookup in `miboActions` both need the bare action, so nothing may rename it earlier.
 */
export function aiVisionRows(set: ControllerSet): BlockRow[] {
  const { config, lists, prefix } = set;
  const { monitored } = marksOf(set);
  const { getAIVisionIndexVars, getAIVisionVars } = cameraVariables(set);
  const sensor = dropdown('VISION', lists.aiVisionSensorList);
  const signature = ofCamera('SIGNATURE', lists.aiVisionSensorList, (name) =>
    config.getAIVisionSignatureOptions(name),
  );
  // Uses the same sensor list as the `game_element_is` row below. The two must agree, because the
  // first sensor of this list decides the names before the block has its device.
  const element = ofCamera('OBJECTNAME', lists.aiVisionSensorListModelList, (name) =>
    config.getAIVisionGameElementOptions(name),
  );
  const property = dropdown('PROPERTY', (name) => ({
    type: 'field_dropdown',
    name,
    options: config.getAIVisionObjectDropdowns(),
  }));
  // Mibo's snapshot has its arguments the other way round, so it gets no `textKey` of Torra. Its
  // `object_count`, in contrast, becomes `aivision_object_count` with the text of
  // `torra_sensing_aivision_object_count`.
  const rows: BlockRow[] = [
    snapshotRow('snapshot', ...(prefix === 'mibo' ? [signature, sensor] : [sensor, signature])),
    statement('set_vision_object_index', sensor, numberInput('VALUE')),
    monitored(number('object_count', sensor)),
    monitored(boolean('object_exists', sensor)),
    {
      ...boolean('game_element_is', dropdown('VISION', lists.aiVisionSensorListModelList), element),
      refresh: { field: 'OBJECTNAME', follows: 'VISION', ...set.elementRefresh },
    },
    boolean('detected_apriltag_is', sensor, numberInput('VALUE')),
    monitored(number('object', sensor, property)),
  ].map((each) => ({
    ...each,
    type: aiVisionType(prefix, each.type),
    // Mibo says the same as Torra, but for the block that has its sensor last.
    ...(prefix === 'mibo' &&
      each.type !== 'snapshot' && { textKey: `torra_${aiVisionType('torra', each.type)}` }),
  }));
  return declaring([getAIVisionIndexVars, getAIVisionVars], styled('ai_vision_blocks', rows));
}
