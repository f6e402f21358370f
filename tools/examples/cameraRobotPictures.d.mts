/** Without a mood it has no face. `gaze` is how far to the right it looks. */
export function sarvik(
  x: number,
  y: number,
  mood?: string,
  size?: number,
  colors?: string[],
  gaze?: number,
): string;
export function tag(x: number, y: number, id: number, cell: number): string;
