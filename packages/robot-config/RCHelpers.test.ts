/*
 * Checks how a drivetrain's gyro and other settings are read when values are pending, stored, old
 * or missing. One table sends each setting through three functions, because the stored kind, the
 * kind being edited and the port list may differ for the same input. The product line is global
 * state, so it is put back after each test.
 */
import { afterEach, describe, expect, it } from 'vitest';
import { GyroTypes, PortTypes } from './enumerations';
import {
  getComputedDrivetrainGyroSetting,
  getComputedSetting,
  getGyroType,
  getSubPortTypeMap,
  sanitizeSettingDict,
} from './RCHelpers';
import { RCSettings, type TargetPlatform } from './settings';

const { smart, adi } = PortTypes;
/**
 * `type` goes into the defaults and not into `setting`, because the port map counts motors from
 * the device type. The defaults always hold a gyro kind, so the tests can tell a stored 'none'
 * from a default one.
 */
const device = (setting: Record<string, string>, type = '2-motor') => ({
  setting,
  deviceType: { defaultSettings: { type, gyroType: 'none', width: '320' } },
});

afterEach(() => {
  RCSettings.TARGET_PLATFORM = 'Kelda';
});

describe("a drivetrain's gyro", () => {
  // The columns after the type are the stored kind, the kind while editing, and the ports. With
  // `hasGyro` 'false' beside 'gps', the stored reading obeys the old key and the editing one the
  // new key. An integrated gyro on Kelda has no port type, hence the null at the end.
  it.each<[TargetPlatform, Record<string, string>, string, string, string, unknown[]]>([
    ['Kelda', { hasGyro: 'true' }, '2-motor', GyroTypes.threewire, GyroTypes.threewire, [smart, smart, adi]],
    ['Torra', { hasGyro: 'true' }, '2-motor', GyroTypes.smart, GyroTypes.threewire, [smart, smart, smart]],
    [
      'Kelda',
      { hasGyro: 'false', gyroType: 'gps' },
      '2-motor',
      GyroTypes.none,
      GyroTypes.gps,
      [smart, smart, smart],
    ],
    [
      'Mibo',
      { gyroType: 'inertial' },
      '2-motor',
      GyroTypes.inertial,
      GyroTypes.inertial,
      [smart, smart, smart],
    ],
    [
      'Kelda',
      { gyroType: 'integrated' },
      '4-motor',
      'integrated',
      'integrated',
      [smart, smart, smart, smart, null],
    ],
    ['Kelda', {}, '2-motor', GyroTypes.none, GyroTypes.none, [smart, smart, null]],
  ])('on %s with %o (%s)', (line, setting, type, storedKind, computedKind, ports) => {
    RCSettings.TARGET_PLATFORM = line;
    expect(getGyroType(setting)).toBe(storedKind);
    expect(getComputedDrivetrainGyroSetting(null, device(setting, type))).toBe(computedKind);
    expect(getSubPortTypeMap({}, device(setting, type))).toEqual(ports);
  });
});

// The text '0' is not empty, so it wins over the default '320'.
it('takes the pending setting, then the stored one, then the default; an empty text is none of them', () => {
  expect(getComputedSetting({ setting: { width: '' } }, device({ width: '0' }), 'width')).toBe('0');
  expect(getComputedSetting(null, device({}), 'width')).toBe('320');
  expect(getComputedSetting(null, null, 'width', 'none')).toBe('none');
});

// `hasGyro` goes because the defaults lack it; the empty width and the absent type are filled from
// them.
it('cuts settings down to the keys of the type and fills in what is missing', () => {
  const settings = sanitizeSettingDict({ hasGyro: 'true', width: '', gyroType: 'gps' }, device({}));
  expect(settings).toEqual({ type: '2-motor', gyroType: 'gps', width: '320' });
});
