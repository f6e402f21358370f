/** Takes the digits RRGGBBAA. The opacity comes in percent. */
export function getColorFromHex(hex: string): { r: number; g: number; b: number; a: number } {
  const pair = (start: number) => Number.parseInt(hex.slice(start, start + 2), 16);
  return { r: pair(0), g: pair(2), b: pair(4), a: Math.ceil((pair(6) * 100) / 255) };
}
