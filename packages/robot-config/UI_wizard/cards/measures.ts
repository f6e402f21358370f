/** The sums behind the cards of the drivetrain and the GPS sensor. */
import { MM_PER_INCH } from '@pelmora/basics';

/** The same length in the other unit: whole millimetres, or inches to a hundredth. */
export function convertLength(text: string, toUnit: string): string {
  const length = Number.parseFloat(text);
  if (Number.isNaN(length)) return text;
  // 12.5 in are 317.5 mm, which binary numbers miss by a hair.
  const exact = (value: number) => Number(value.toPrecision(12));
  return String(
    toUnit === 'mm'
      ? Math.round(exact(length * MM_PER_INCH))
      : Math.round((length / MM_PER_INCH) * 100) / 100,
  );
}

/** An offset of this many millimetres reaches the edge of the robot in the picture. */
const OFFSET_SCALE = 130;
/** In percent of the marker's own size. */
const X_BOUND = 150;
const Y_BOUND = 150;
const THETA_BOUND = 360;

const clamp = (value: number, bound: number) => Math.max(-bound, Math.min(bound, value || 0));

/** Where the picture shows the sensor. On the screen, y grows downward. */
export function markerPlace(x: number, y: number, theta: number) {
  const angle = clamp(theta, THETA_BOUND);
  return {
    x: clamp((x / OFFSET_SCALE) * X_BOUND, X_BOUND),
    y: clamp((-y / OFFSET_SCALE) * Y_BOUND, Y_BOUND),
    angle,
    showsGuides: [0, 180].includes(Math.abs(angle)),
  };
}
