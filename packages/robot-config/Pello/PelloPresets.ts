import { orvaneRerozIonfigPreset } from '../enumerations';
import type { PelloPreset } from '../Manager/DeviceTypes';

/** The builds that the construction kit's brain knows. `parts` says what is plugged into each of `ports`. */
export const PelloPresets: PelloPreset[] = [
  {
    name: 'Trundle',
    class: 'trundle',
    configPreset: orvaneRerozIonfigPreset.PELLO_TRUNDLE,
    ports: [1, 2, 3, 4],
    parts: ['Left Motor', 'device.LEDBumper', 'device.Magnet', 'Right Motor'],
    devices: ['smartdrive', 'eye', 'bumper', 'magnet'],
  },
  {
    name: 'Arm',
    class: 'arm',
    configPreset: orvaneRerozIonfigPreset.PELLO_ARM,
    ports: [1, 3, 4],
    parts: ['Arm Motor', 'device.Magnet', 'Base Motor'],
    devices: ['motor', 'eye', 'magnet'],
  },
  {
    name: 'Zipster',
    class: 'zipster',
    configPreset: orvaneRerozIonfigPreset.PELLO_ZIPSTER,
    ports: [4, 1],
    parts: ['Left Motor', 'Right Motor'],
    devices: ['smartdrive'],
  },
];
