/** SVG of robots that look up at 0 degrees. They are about 70 wide. */
export function robot(
  x: number,
  y: number,
  look?: { turn?: number; size?: number; light?: string; mouth?: string },
): string;
export function wheeledRobot(x: number, y: number, turn?: number, front?: string): string;
export function line(path: string, color?: string, width?: number): string;
export function disc(x: number, y: number, radius: number, fill: string): string;
export const ink: string;
export const blue: string;
