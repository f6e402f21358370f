/** How a program that runs in the page prints. */

/** Decimals of a number when the program asks for something strange. */
const ALL_DIGITS = 6;

/** A number that somebody has typed. Until the program rounds, it is printed as it was typed. */
export class TypedNumber extends Number {
  constructor(
    value: number,
    readonly typed: string,
  ) {
    super(value);
  }
}

export function printed(value: unknown, precision: unknown): string {
  if (typeof value === 'boolean') return value ? 'TRUE' : 'FALSE';
  if (typeof value !== 'number') return String(value);
  const wanted = Number(precision);
  const decimals = Number.isInteger(wanted) && wanted >= 0 ? wanted : ALL_DIGITS;
  const factor = 10 ** decimals;
  return (Math.round(value * factor) / factor).toFixed(decimals);
}

/** The console prints what a program writes in one of these. */
export const getPrintConsoleColor = (name: unknown): string =>
  ['red', 'green', 'blue'].find((known) => known === name) ?? 'black';
