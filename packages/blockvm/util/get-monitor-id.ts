import type { FieldRecord } from '../engine/types';

/** A reporter with drop-downs has a monitor for each choice. Projects store the choice of "current" in either case. */
export const getMonitorIdForBlockWithArgs = (
  base: string,
  fields: Record<string, Pick<FieldRecord, 'value'>>,
): string =>
  Object.entries(fields).reduce(
    (id, [name, { value }]) => `${id}_${name === 'CURRENTMENU' ? String(value).toLowerCase() : value}`,
    base,
  );
