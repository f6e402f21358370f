/** Pictures of what moves. Their colours come from the style sheet. */
import { lineDevices } from '../../Manager/DeviceTypes';
import { translate as t } from '../../settings';

interface DirectionProps {
  isClockwise: boolean;
  /** The cartridge, whose colour shows beside the shaft. */
  gear?: string;
  /** The shaft and its arrow, without a motor. */
  isBare?: boolean;
}

/** A motor seen from its shaft, with the way it turns. The motors of the smaller lines are shown by their shaft alone. */
export function MotorDirectionGraphic({ isClockwise, gear, isBare }: DirectionProps) {
  const hasBody = lineDevices()?.hasLargeParts && !isBare;
  const x = hasBody ? 112 : 78;
  return (
    <svg
      className="rc_picture rc_motor"
      viewBox="0 0 157 80"
      role="img"
      aria-label={isClockwise ? t('Turns clockwise') : t('Turns counterclockwise')}
    >
      {hasBody && (
        <>
          <path className="body" d="M14 6h98a34 34 0 0 1 0 68H14a8 8 0 0 1-8-8V14a8 8 0 0 1 8-8Z" />
          <path className="part" d="M16 28h18v24H16v-6h-4V34h4Z" />
          <path className="faint" d="M44 24v32M52 24v32M60 24v32" />
        </>
      )}
      {gear && <path className={`cartridge_color ${gear}`} d="M84 18a36 36 0 0 0 0 44" strokeWidth="5" />}
      <g transform={`translate(${x} 40) scale(${hasBody ? 1 : 1.35})`}>
        <circle className="part" r="11" />
        <rect className="solid" x="-4" y="-4" width="8" height="8" />
        <path
          className="arrow"
          d="M-17 14A22 22 0 1 1 17 14M26 12l-9 2-1-9"
          transform={isClockwise ? undefined : 'scale(-1 1)'}
        />
      </g>
    </svg>
  );
}

/** A cylinder with its two hoses. When they are crossed, "extend" pulls the rod in unless the program swaps them back. */
export const CylinderPicture = ({ isReversed }: { isReversed: boolean }) => (
  <svg
    className="rc_picture rc_motor"
    viewBox="0 0 157 64"
    role="img"
    aria-label={isReversed ? t('Hoses crossed') : t('Hoses straight')}
  >
    <path className="part" d="M100 14h38v8h-38ZM138 9h8v18h-8Z" />
    <rect className="body" x="12" y="6" width="92" height="24" rx="6" />
    <path className="arrow" d={isReversed ? 'M32 31c0 16 52 4 52 20' : 'M32 31v20'} />
    <path className="hose" d={isReversed ? 'M84 31c0 16-52 4-52 20' : 'M84 31v20'} />
    <rect className="part" x="20" y="50" width="76" height="11" rx="4" />
  </svg>
);
