/** The monitor's rows of the workcell's arm. */
import { MM_PER_INCH } from '@pelmora/basics';
import { VariableMonitorController } from '../controls/monitor';
import { armInterface as arm } from '../HardwareInterface/Wendal/armInterface';
import { i18n } from '../i18n';
import { monitorDataManager } from '.';
import { type MonitorLine, type MonitorUnit, type RowSet, valueRow } from './rows';

/**
 * Builds the monitor rows from the arm's status and finds, for a sensing block, the key of its
 * row. Both sides take their keys from the same tables of axes, angles and units, so a new word
 * there reaches rows and lookups together. The line that followArmValues returns offers both, and
 * the arm's events have the monitor redrawn.
 */
const BUTTON = 'wendalSensingSignalTowerBumperPressed';
const IS_DONE = 'wendalArmIsDone';

const axes = { xaxis: 'X', yaxis: 'Y', zaxis: 'Z' } as const;
const angles = { pitch: 'Pitch', roll: 'Roll', yaw: 'Yaw' } as const;
const units = { mm: 'InMM', in: 'InInches' } as const;

/**
 * Only the table's own keys count: a field value such as "constructor" gives undefined, not
 * something inherited.
 */
const wordOf = (table: Record<string, string>, value = '') =>
  Object.hasOwn(table, value) ? table[value] : undefined;

export function wendalSensorLookUpTwoFields(blockType: string, device?: string, angle?: string): string {
  const word = blockType === 'wendal_sensing_arm_orientation' && device === 'arm' && wordOf(angles, angle);
  return word ? `wendalArmOrientationSensing${word}` : '';
}

export function wendalSensorLookUpThreeFields(
  blockType: string,
  device?: string,
  axis?: string,
  unit?: string,
): string {
  const words = [wordOf(units, unit), wordOf(axes, axis)];
  // One unknown word spoils the whole key. The unit stands before the axis, as in the rows: mm and
  // xaxis make wendalArmPositionSensingInMMX.
  const isKnown = blockType === 'wendal_sensing_arm_position' && device === 'arm' && words.every(Boolean);
  return isKnown ? `wendalArmPositionSensing${words.join('')}` : '';
}

export function getAllWendalSensorValues(): RowSet {
  const rows: RowSet = {};
  // Without a status, answers too become not-a-number, so the row shows a dash instead of a false
  // that nobody measured.
  const add = (key: string, label: string, value: number | boolean, unit?: MonitorUnit) => {
    rows[key] = valueRow(
      label,
      arm.hasStatus() ? value : Number.NaN,
      unit,
      key === BUTTON ? 'sensors' : 'robot',
    );
  };
  for (const unit of ['mm', 'in'] as const) {
    for (const axis of Object.values(axes)) {
      // The arm answers in millimetres: 254 is shown as 10.0 in the row for inches.
      const value = arm[`get${axis}`]() / (unit === 'in' ? MM_PER_INCH : 1);
      add(
        `wendalArmPositionSensing${units[unit]}${axis}`,
        i18n.t('arm.monitor.position', { axis }),
        value,
        unit,
      );
    }
  }
  for (const angle of Object.values(angles)) {
    add(`wendalArmOrientationSensing${angle}`, i18n.t(`arm.monitor.${angle}`), arm[`get${angle}`](), '°');
  }
  add(IS_DONE, i18n.t('arm.monitor.isDone'), arm.isDone());
  add(BUTTON, i18n.t('arm.monitor.button'), arm.SignalTower.pressing());
  // Does not go through add, because the timer's value is known without an arm.
  rows.brainTimer = valueRow(i18n.t('monitor.timerValue'), monitorDataManager.brainTime, 's', 'robot');
  return rows;
}

export function followArmValues(): MonitorLine {
  let shown = '';
  const redraw = () => {
    // An arm that stands still says the same twenty times a second.
    const now = JSON.stringify([arm.hasStatus(), arm._status]);
    // The status flag is compared as well, so losing the arm redraws even if its last values stay
    // the same.
    if (now !== shown) VariableMonitorController.updateData();
    shown = now;
  };
  arm.on('armInformationUpdate', redraw);
  arm.on('connectionStateChange', redraw);
  const plainKeys = { wendal_sensing_arm_is_done: IS_DONE, torra_sensing_timer_value: 'brainTimer' };
  return {
    getSensorValues: getAllWendalSensorValues,
    getKey: (type, { ARM, AXIS, UNITS }) =>
      wendalSensorLookUpThreeFields(type, ARM, AXIS, UNITS) ||
      wendalSensorLookUpTwoFields(type, ARM, AXIS) ||
      wordOf(plainKeys, type),
    hasCheckBoxes: false,
    defaultKeys: [BUTTON, ...Object.values(axes).map((axis) => `wendalArmPositionSensingInMM${axis}`)],
  };
}
