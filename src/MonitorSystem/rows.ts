/** What one line of the monitor is made of, and what a product line brings to it. */
import type { OrvaneDibbitPelloSensors } from '../HardwareInterface/controllers/OrvaneDibbitPelloSensors';
import { i18n } from '../i18n';
import type { TextKey } from '../textKeys';

/** The part of the monitor that a value stands in. */
export type MonitorGroup = 'robot' | 'sensors';

export interface MonitorRow {
  label: string;
  value: string;
  /** The value is an answer, and this is it. */
  isTrue?: boolean;
  /** The unit's sign, shown smaller behind the value. */
  unit?: string;
  group: MonitorGroup;
  /** Its monitor key; set when the row is chosen for display. */
  name?: string;
  isSensor?: true;
}

/** The rows of a product line by their monitor keys, with the values of this moment. */
export type RowSet = Record<string, MonitorRow>;

/** Which monitor keys a product line has, and which blocks they belong to. */
export interface MonitorLine {
  getSensorValues(): RowSet;
  /** The key of a sensing block with these drop-down values; nothing for a block without one. */
  getKey(blockType: string, fields: Readonly<Record<string, string>>): string | undefined;
  /** Chosen for whoever has chosen none. */
  defaultKeys?: string[];
  /** Asks a robot that reports nothing by itself. Called again and again while the monitor can be seen. */
  refresh?(): Promise<void>;
  /** False where no sensing block has a box in the palette, and where no program reports its variables. */
  hasCheckBoxes?: boolean;
  hasVariables?: boolean;
  /** Why a value can be unknown although the robot is there. */
  whyUnknown?: TextKey;
}

/** Stands where a value is not known: there is no robot, or no program has run yet. */
export const noValue = '–';

export const getTranslatedTrueAndFalse = (flag: boolean): string =>
  i18n.t(flag ? 'blockeditor:com_true' : 'blockeditor:com_false');

/** A number with at most so many decimals, and no "-0". */
export const rounded = (value: number, decimals: number): string =>
  Number.isFinite(value) ? (Number(value.toFixed(decimals)) + 0).toFixed(decimals) : noValue;

/** What the rows of a robot that runs live are read from. */
export interface SmallRobotReadings {
  robot: OrvaneDibbitPelloSensors;
  /** Without a robot, its last readings say nothing. */
  isConnected: boolean;
  /** The robot bumped into something a moment ago. */
  isCrashed: boolean;
  /** Seconds on the program's timer, which runs with or without a robot. */
  timer: number;
}

/** Signs of units, and the decimals that can still be read while the value moves. */
const decimalsOf = { '°': 0, '%': 0, mm: 0, in: 1, g: 2, s: 1, turns: 2 };
export type MonitorUnit = keyof typeof decimalsOf;

/** A value without a unit is an answer or a whole number. Not-a-number stands for one that is not known. */
export const valueRow = (
  label: string,
  value: number | boolean,
  unit: MonitorUnit | undefined,
  group: MonitorGroup,
): MonitorRow => ({
  label,
  value:
    typeof value === 'boolean'
      ? getTranslatedTrueAndFalse(value)
      : rounded(value, unit ? decimalsOf[unit] : 0),
  isTrue: typeof value === 'boolean' ? value : undefined,
  unit: unit && i18n.t(`unit.${unit}`),
  group,
});
