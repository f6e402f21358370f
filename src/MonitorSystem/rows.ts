/** What one line of the monitor is made of, and what a product line brings to it. */
import { i18n } from '../i18n';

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
}

/** Stands where a value is not known: there is no robot, or no program has run yet. */
export const noValue = '–';

export const getTranslatedTrueAndFalse = (flag: boolean): string =>
  i18n.t(flag ? 'blockeditor:com_true' : 'blockeditor:com_false');

/** A number with at most so many decimals, and no "-0". */
export const rounded = (value: number, decimals: number): string =>
  Number.isFinite(value) ? (Number(value.toFixed(decimals)) + 0).toFixed(decimals) : noValue;
