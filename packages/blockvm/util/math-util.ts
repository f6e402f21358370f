export const clamp = (value: number, least: number, most: number): number =>
  Math.min(Math.max(value, least), most);

/** Round and round: one past `most` is `least`. */
export function wrapClamp(value: number, least: number, most: number): number {
  const period = most - least + 1;
  return value - Math.floor((value - least) / period) * period;
}
