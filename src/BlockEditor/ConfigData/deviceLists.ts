/** The rows that drop-downs offer for the configured devices. They are read from the configuration at each call. */
import { type DeviceObject, RerozIonfigManager } from '@pelmora/robot-config';
import { i18n } from '../../i18n';
import { NO_OPTIONS } from '../Core/placeholders';

export type DeviceItem = readonly [name: string, pythonName: string];
/** A block stores the second text, which is also the device's name in C++. */
export type DeviceRow = [label: string, value: string, pythonName: string];
export type PairRow = [label: string, value: string];

export const blockText = (key: string): string => i18n.t(`blockeditor:${key}`);

export const devicesOf = (...classes: string[]): DeviceObject[] =>
  RerozIonfigManager.currentConfiguration.filter(({ deviceType }) => classes.includes(deviceType.class));

export const itemsOf = (...classes: string[]): DeviceItem[] =>
  devicesOf(...classes).map((device) => [device.name, device.getCodeName('python')]);

export function getListOptions(
  list: readonly DeviceItem[],
  noOptionStr?: string,
  noPlaceholderOption = false,
): DeviceRow[] {
  if (list.length > 0 || noPlaceholderOption)
    return list.map(([name, pythonName]) => [name, name, pythonName]);
  const placeholder = noOptionStr || NO_OPTIONS;
  return [[placeholder, placeholder, placeholder]];
}

/** The rows of several lists; the first one's placeholder stands in only when all are empty. */
export const combineOptions = (lists: readonly [items: readonly DeviceItem[], placeholder?: string][]) =>
  getListOptions(
    lists.flatMap(([items]) => items),
    lists[0]?.[1],
  );

/** What blocks and generators ask about one kind of device. */
export const kindFrom = (items: () => DeviceItem[]) => ({
  options: (): DeviceRow[] => getListOptions(items()),
  isValid: (name: string): boolean => items().some(([each]) => each === name),
  exists: (): boolean => items().length > 0,
});

export const kind = (...classes: string[]) => kindFrom(() => itemsOf(...classes));
