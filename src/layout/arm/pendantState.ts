/** What the teach pendant shows, and the rules that follow from that alone. */
import { MM_PER_INCH, plainNumber } from '@pelmora/basics';
import { SAFE_POSITION } from '../../HardwareInterface/Wendal/Arm';
import * as errors from '../../HardwareInterface/Wendal/errors';
import { log } from '../../HardwareInterface/Wendal/log';
import { i18n } from '../../i18n';
import type { TextKey } from '../../textKeys';

export type Units = 'mm' | 'in';
export const AXES = ['X', 'Y', 'Z'] as const;
export type Axis = (typeof AXES)[number];
export type JogButton = `${Axis}${'+' | '-'}`;

/** Percent of the arm's speed. */
export const SPEEDS = { slow: 20, medium: 50, fast: 90 };

/** One jog, in the unit that is shown. */
export const INCREMENTS = {
  One: { mm: 1, in: 0.05 },
  Two: { mm: 5, in: 0.25 },
  Three: { mm: 10, in: 0.5 },
  Four: { mm: 20, in: 1 },
  Five: { mm: 50, in: 2 },
};
export type BtnID = keyof typeof INCREMENTS;

export interface PendantState extends Record<Axis | `moveTo${Axis}`, string> {
  units: Units;
  speed: keyof typeof SPEEDS;
  endEffector: 'magnet' | 'pen';
  incrementID: BtnID;
  /** The directions in which the arm has reached its limit. */
  disableJoggingBtnList: JogButton[];
  isManualMovementEnabled: boolean;
  isDone: boolean;
  needsZero: boolean;
  isMagnetOn: boolean;
  disableMoveToBtn: boolean;
  /** As typed, in the unit that is shown. */
  penOffset: string;
  errorMessage: string;
  /** What to do about the error, as the key of a text. */
  adviceKey?: TextKey;
  /** The arm has been brought to the safe position from here since the last reset. */
  userInitiated: boolean;
  isArmConnected: boolean;
  isProjectRunning: boolean;
  isTourModeEnabled: boolean;
  /** The arm's whole status, for those who repair it. */
  advancedData: string;
}

export const INITIAL_STATE_VALUE: PendantState = {
  units: 'mm',
  speed: 'medium',
  endEffector: 'magnet',
  incrementID: 'Three',
  disableJoggingBtnList: [],
  isManualMovementEnabled: false,
  isDone: true,
  needsZero: false,
  isMagnetOn: false,
  X: '0',
  Y: '0',
  Z: '0',
  moveToX: String(SAFE_POSITION[0]),
  moveToY: String(SAFE_POSITION[1]),
  moveToZ: String(SAFE_POSITION[2]),
  disableMoveToBtn: false,
  penOffset: '0',
  errorMessage: '',
  adviceKey: undefined,
  userInitiated: false,
  isArmConnected: false,
  isProjectRunning: false,
  isTourModeEnabled: false,
  advancedData: '',
};

const millimetresOf: Record<string, number | undefined> = { mm: 1, in: MM_PER_INCH };

export function convertUnitsFromTo(value: number, from = 'mm', to = 'in'): number {
  if (from === to) return value;
  const [source, target] = [millimetresOf[from], millimetresOf[to]];
  if (source && target) return (value * source) / target;
  log.error(`Failed to convert value: ${value} from: ${from} to ${to}`);
  return 0;
}

/** Whole millimetres or hundredths of an inch, and never "-0". */
export function lengthText(millimetres: number, units: Units): string {
  const decimals = units === 'in' ? 2 : 0;
  return (Number(convertUnitsFromTo(millimetres, 'mm', units).toFixed(decimals)) + 0).toFixed(decimals);
}

/** Millimetres; NaN when the text is not a number. */
export const typedLength = (typed: string, units: Units): number =>
  convertUnitsFromTo(Number(plainNumber(typed)), units, 'mm');

export const getIncrementLabel = (id: BtnID, isInches: boolean): string =>
  String(INCREMENTS[id][isInches ? 'in' : 'mm']);

/** The controls are locked. */
export const disableOnInitial = (state: PendantState): boolean =>
  !state.isTourModeEnabled && (!state.userInitiated || !state.isArmConnected || state.isProjectRunning);

export function getStatusMessage(state: PendantState): string {
  if (state.isTourModeEnabled) return i18n.t('Ready');
  if (state.errorMessage) return state.errorMessage;
  if (!state.userInitiated) return i18n.t('Move to Safe Position to continue');
  if (!state.isArmConnected) return i18n.t(state.isProjectRunning ? 'Running a project' : 'Not connected');
  if (state.isManualMovementEnabled) return i18n.t('Manual Mode Enabled');
  if (state.needsZero) return i18n.t('pendant.error.zero');
  return i18n.t(state.isDone ? 'Ready' : 'Moving');
}

export function convertErrorIntoMessage(error: unknown): Pick<PendantState, 'errorMessage' | 'adviceKey'> {
  const said = (key: TextKey, adviceKey?: TextKey, reason?: string) => ({
    errorMessage: i18n.t(key, { reason }),
    adviceKey,
  });
  if (error instanceof errors.ZeroNeededError) return said('pendant.error.zero', 'arm.zeroAdvice');
  if (error instanceof errors.InvalidPositionError)
    return said('pendant.error.position', 'Unreachable destination');
  if (error instanceof errors.CommandFailedError)
    return said('pendant.error.failed', undefined, error.message || 'unknown');
  if (error instanceof errors.ControlStopError)
    return said('pendant.error.controlStop', 'pendant.controlStopAdvice');
  log.error('An unexpected error occurred:', error);
  return said(
    'pendant.error.other',
    error instanceof errors.InvalidPathError ? 'Invalid path' : undefined,
    String(error),
  );
}
