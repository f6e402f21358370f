/*
 * Draws a battery filled to the given percentage, with the same level in words beside it. A
 * negative level leaves the bar out and is worded as unknown.
 */
import { clamp } from '@pelmora/basics';
import { i18n } from '../../i18n';

interface BatteryIndicatorProps {
  /** -1 while no level is known. */
  percent: number;
  /**
   * Changes only the class; the caller decides what counts as low.
   */
  isLow?: boolean;
}

/** A battery that is filled as far as the robot's is. */
export function BatteryIndicator({ percent, isLow = false }: BatteryIndicatorProps) {
  const isKnown = percent >= 0;
  // Keeps the bar inside its outline: 104 counts as 100 and fills all 22 units, 50 fills 11.
  const level = clamp(Math.round(percent), 0, 100);
  const words = isKnown ? `${level} %` : i18n.t('battery.unknown');
  return (
    <span className={`battery ${isLow ? 'battery_low' : ''}`}>
      <svg viewBox="0 0 34 18" aria-hidden="true" focusable="false">
        <rect x="1" y="1" width="28" height="16" rx="4" fill="none" stroke="currentColor" strokeWidth="2" />
        <path d="M32 6.5v5" stroke="currentColor" strokeWidth="3" strokeLinecap="round" />
        {isKnown && (
          <rect className="battery_level" x="4" y="4" width={(22 * level) / 100} height="10" rx="2" />
        )}
      </svg>
      <span className="only_spoken">{i18n.t('Battery')}: </span>
      <span dir="auto">{words}</span>
    </span>
  );
}
