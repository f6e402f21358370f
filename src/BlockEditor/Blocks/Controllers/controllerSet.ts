/**
 * Kelda, Torra and Mibo have most blocks alike. The tables in this folder list each of them once, without a prefix; a
 * `ControllerSet` holds what differs.
 */
import { isVirtualRobot } from '../../../AppInfo';
import { currentLine } from '../../../lines';
import type { Naming, OptionRow } from '../../BlockEditorAccess';
import { type Argument, type BlockRow, type Category, defineBlocks, dependent } from '../defineBlocks';
import type { Choice } from '../options';
import {
  type Builder,
  type cameraDropdowns,
  type Devices,
  firstValue,
  type sharedDropdowns,
  type twinDropdowns,
} from './dropdowns';

type OwnLists = 'motorList' | 'opticalList' | 'distanceSensorList' | 'distanceObjectSize';

export interface ControllerSet {
  prefix: 'kelda' | 'torra' | 'mibo';
  lists: typeof sharedDropdowns &
    ReturnType<typeof cameraDropdowns> &
    Record<OwnLists | 'controllerButtons' | 'controllerAxies', Builder>;
  bumpers: Builder;
  /** Only Kelda can have two controllers, so only its blocks say which. */
  controllerField: Argument[];
  config: {
    getMotorDirectionOptions(motor: string): OptionRow[];
    getVisionSensorOptions: Devices;
    getAIVisionSensorOptions: Devices;
    getVisionSignatureOptions(sensor: string): OptionRow[];
    getAIVisionSignatureOptions(sensor: string): OptionRow[];
    getAIVisionGameElementOptions(sensor: string): OptionRow[];
    getAIVisionObjectDropdowns(): OptionRow[];
  };
  /** When a reporter has its check box in the palette, and when the monitor's extension. */
  watch: { checkboxInFlyout(): boolean; monitor(): boolean };
  /** When the names of game elements are drawn again. */
  elementRefresh: { always: boolean; afterCreation: number };
}

/** Kelda or Torra. */
export interface TwinSet extends ControllerSet {
  prefix: 'kelda' | 'torra';
  lists: ControllerSet['lists'] &
    ReturnType<typeof twinDropdowns> &
    Record<'lineTrackerList' | 'rotationList' | 'gpsSensorList', Builder>;
  digitalLevels: readonly Choice[];
}

/** The rule of Kelda and Mibo, whose blocks also serve the simulator edition. */
export const watchVirtualRobot: ControllerSet['watch'] = {
  checkboxInFlyout: isVirtualRobot,
  monitor: () => currentLine.virtualOnly === true,
};

/** `watched`: with a check box and the monitor's extension, each where the line has it. `monitored`: without the box. */
export const marksOf = ({ watch }: ControllerSet) => ({
  watched: (row: BlockRow): BlockRow => ({ ...row, ...watch }),
  monitored: (row: BlockRow): BlockRow => ({ ...row, monitor: watch.monitor }),
});

export const styled = (style: string, rows: BlockRow[]): BlockRow[] => rows.map((row) => ({ style, ...row }));

export const withText = (text: string, row: BlockRow): BlockRow => ({ ...row, text });

/** Registers the rows under the line's prefix. */
export function defineLineBlocks(prefix: string, category: Category, rows: BlockRow[]): void {
  defineBlocks(
    category,
    rows.map((row) => ({ ...row, type: `${prefix}_${row.type}` })),
  );
}

/** A drop-down that follows a device. Before the block has its device, that is the first of the list. */
export const ofDevice = (
  name: string,
  deviceField: string,
  devices: Builder,
  rows: (device: string) => OptionRow[],
  names?: Naming,
): Argument => dependent(name, deviceField, (device) => rows(device || firstValue(devices)), names);
