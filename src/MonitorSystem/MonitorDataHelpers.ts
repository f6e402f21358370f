/** Turns the readings of a playground's robot into rows of the monitor. */
import { capitalised, MM_PER_INCH } from '@pelmora/basics';
import { colorNames, type DeviceRecord, type Readings } from '@pelmora/playground-engine';
import { VirtualRCManager } from '@pelmora/robot-config';
import { i18n } from '../i18n';
import { getTranslatedTrueAndFalse, type MonitorGroup, type RowSet, rounded } from './rows';

/** By port. Nothing before the playground has reported. */
export type RawData = Record<number, DeviceRecord> | undefined;
/**
 * A builder writes into the row set it is given and returns nothing, so several builders can fill
 * one set. Where two write the same key, the later row replaces the earlier one.
 */
export type RowBuilder = (rows: RowSet, raw: RawData) => void;

/** Of several devices of that name the last one counts. */
export function getDeviceData<Kind extends keyof Readings>(
  raw: RawData,
  name: string,
  type: Kind,
): Partial<Readings[Kind]> | undefined {
  const devices = VirtualRCManager.getDevicesOfType(type);
  // Case does not count in the comparison, so the fixed name "GPS" used below also finds a device
  // configured as "gps".
  const device = devices.findLast((each) => each.name.toLowerCase() === name.toLowerCase());
  // Undefined when no such device is configured and also when its port has no record yet; callers
  // treat both alike. The cast gives the record its type without checking it, so the port must
  // really belong to a device of that type.
  return device && (raw?.[device.port] as Partial<Readings[Kind]> | undefined);
}

const restingDrivetrain = { heading: 0, rotation: 0, velocity: 0, isMoving: false, isDone: true };

/**
 * The resting values are spread first, so that reported fields overwrite them and a partial report
 * still yields a full record. A report of heading 90 alone gives heading 90, velocity 0 and isDone
 * true. The name is that of the first configured drivetrain.
 */
export const getDrivetrainData = (raw: RawData): Readings['drivetrain'] => ({
  ...restingDrivetrain,
  ...getDeviceData(raw, VirtualRCManager.getDevicesOfType('drivetrain')[0]?.name ?? '', 'drivetrain'),
});

/**
 * A missing code is read as 0, and a code that has no name gives "none", so the result can always
 * be put into a translation key.
 */
export const colorName = (code: number | undefined): string => colorNames[code ?? 0] ?? 'none';

/** The decimals that can still be read while the value moves. */
const decimals = { '°': 0, '%': 0, mm: 0, in: 2, s: 2, turns: 2, rpm: 0 };
export type Unit = keyof typeof decimals;

/** A reading that is missing counts as 0, unless it is an answer. */
export type Value = number | boolean | string | undefined;
/** The key after the device's monitor name, and the label's key after "monitor.pg.". */
export type Row<Data> = [key: string, label: string, read: (data: Partial<Data>) => Value, unit?: Unit];

/**
 * Text is kept as it comes, a number is rounded to the decimals of its unit, and a boolean becomes
 * a translated word. A row already stored under the key is replaced.
 */
export function addRow(
  rows: RowSet,
  key: string,
  label: string,
  value: Value,
  unit?: Unit,
  group: MonitorGroup = 'sensors',
): void {
  // Stays undefined for numbers and text, so that an answer of no can be told from a row that is
  // no answer at all.
  const isTrue = typeof value === 'boolean' ? value : undefined;
  // A missing value becomes 0 here. A number without a unit is rounded to a whole one, while
  // 12.345 in inches keeps two decimals. For a boolean this result is computed too but not shown.
  const text = typeof value === 'string' ? value : rounded(Number(value ?? 0), unit ? decimals[unit] : 0);
  rows[key] = {
    label,
    value: isTrue === undefined ? text : getTranslatedTrueAndFalse(isTrue),
    isTrue,
    unit: unit && i18n.t(`unit.${unit}`),
    group,
  };
}

/** Makes the builder for one device from the rows of its kind. */
export const deviceRows =
  <Kind extends keyof Readings>(type: Kind, table: Row<Readings[Kind]>[], group?: MonitorGroup) =>
  (deviceName: string, monitorName: string, labelName = deviceName): RowBuilder =>
  (rows, raw) => {
    // With an empty record in place of a missing one, each row of the table is still written and
    // its reader sees undefined fields. The keys therefore do not depend on whether the device has
    // reported.
    const data = getDeviceData(raw, deviceName, type) ?? {};
    // The prefix "gps" and the row key "Heading" give gpsHeading. Labels are translated when the
    // builder runs, not when the table is made.
    for (const [key, label, read, unit] of table) {
      addRow(
        rows,
        monitorName + key,
        i18n.t(`monitor.pg.${label}`, { name: capitalised(i18n.nameOf(labelName)) }),
        read(data),
        unit,
        group,
      );
    }
  };

/** A length in millimetres, and in inches. */
const lengthRows = <Data>(
  key: (unit: string) => string,
  label: string,
  read: (data: Partial<Data>) => number | undefined,
): Row<Data>[] => [
  [key('MM'), label, read, 'mm'],
  [key('IN'), label, (data) => (read(data) ?? 0) / MM_PER_INCH || '0', 'in'],
];

/**
 * A missing state compares as false, so the row shows a no before the first report instead of the
 * number 0.
 */
export const buildBumperDataFunction = deviceRows('bumper', [
  ['IsPressed', 'pressed', ({ state }) => state === 1],
]);

/**
 * One reading in millimetres feeds two keys, ObjectDistanceInMM and ObjectDistanceInIN. In inches,
 * a distance that is 0 or missing is passed on as the text "0" and so skips the rounding to two
 * decimals.
 */
export const buildDistanceDataFunction = deviceRows('distance', [
  ...lengthRows<Readings['distance']>(
    (unit) => `ObjectDistanceIn${unit}`,
    'device',
    ({ distance }) => distance,
  ),
  ['ObjectFound', 'found', ({ isObjectFound }) => isObjectFound === 1],
]);

/**
 * GPS and Location share this table, because both read a device of type "location"; they differ in
 * the device name they look for and in the prefix of their keys.
 */
const locationRows = deviceRows(
  'location',
  [
    ...lengthRows<Readings['location']>(
      (unit) => `PositionIn${unit}X`,
      'x',
      ({ x }) => x,
    ),
    ...lengthRows<Readings['location']>(
      (unit) => `PositionIn${unit}Y`,
      'y',
      ({ y }) => y,
    ),
    ['Heading', 'positionAngle', ({ angle }) => angle, '°'],
  ],
  'robot',
);
export const buildGPSDataFunction = (): RowBuilder => locationRows('GPS', 'gps');
export const buildLocationDataFunction = (): RowBuilder => locationRows('Location', 'location');

export const buildLineTrackerDataFunction = deviceRows('linetracker', [
  ['Reflectivity', 'reflectivity', ({ reflectivity }) => reflectivity, '%'],
]);

/**
 * The key prefix is fixed, whatever the device is called. An empty list of points joins to an
 * empty text, which is falsy, so it shows the same word as a missing list.
 */
export const buildDataSensorDataFunction = (deviceName: string): RowBuilder =>
  deviceRows('datasensor', [
    ['StationConnected', 'stationConnected', (data) => data.is_station_connected === true],
    ['DataCount', 'dataCount', (data) => data.data_count],
    ['StationType', 'stationType', (data) => data.station_type],
    ['sDataPoints', 'dataPoints', (data) => data.data_point?.join(', ') || i18n.t('monitor.pg.undefined')],
  ])(deviceName, 'dataSensor');

export const buildOpticalDataFunction = deviceRows('optical', [
  ['NearObject', 'near', ({ isNearObject }) => isNearObject === 1],
  ['Color', 'color', ({ color }) => i18n.t(`blockeditor:com_colors_${colorName(color)}`)],
  ['Brightness', 'brightness', ({ brightness }) => brightness, '%'],
  ['Hue', 'hue', ({ hue }) => hue, '°'],
  ['RGB', 'rgb', ({ rgb = [0, 0, 0] }) => rgb.join(', ')],
]);

/**
 * The defaults describe a motor at rest: done and not spinning until a report says otherwise. The
 * position comes in degrees and fills two rows, so 720 is shown as 720° and as 2 turns.
 */
export const buildMotorDataFunction = deviceRows(
  'motor',
  [
    ['IsDone', 'done', ({ isDone }) => isDone ?? true],
    ['IsSpinning', 'spinning', ({ isMoving }) => isMoving ?? false],
    ['Positiondeg', 'position', ({ position }) => position, '°'],
    ['Positionrev', 'position', ({ position = 0 }) => position / 360, 'turns'],
    ['Velocity', 'velocity', ({ velocity }) => velocity, '%'],
  ],
  'robot',
);

/**
 * One turn a minute is 6 degrees a second, hence the division: a velocity of 90 gives 15 rpm.
 */
export const buildRotationDataFunction = deviceRows('rotation', [
  ['Angle', 'angle', ({ angle }) => angle, '°'],
  ['Positiondeg', 'position', ({ position }) => position, '°'],
  ['Positionrev', 'position', ({ position = 0 }) => position / 360, 'turns'],
  ['Velocity', 'velocity', ({ velocity = 0 }) => velocity / 6, 'rpm'],
]);

/** Of the largest object in the last snapshot. */
export const buildAIVisionDataFunction = deviceRows('aivision', [
  ['ObjectCount', 'objectCount', ({ objects }) => objects?.length],
  ['ObjectExists', 'found', ({ objects = [] }) => objects.length > 0],
  ...(['width', 'height', 'centerX', 'centerY', 'originX', 'originY'] as const).map(
    (property): Row<Readings['aivision']> => [
      `Object_${property}`,
      property,
      ({ objects }) => objects?.[0]?.[property],
    ],
  ),
]);

export const buildDrivetrainDataFunction = (): RowBuilder => (rows, raw) => {
  const { heading, rotation, velocity, isMoving, isDone } = getDrivetrainData(raw);
  // The key doubles as the last part of the label's translation key, so renaming one here needs
  // the same change in the translations.
  const add = (key: string, value: Value, unit?: Unit) =>
    addRow(rows, key, i18n.t(`monitor.pg.${key}`), value, unit, 'robot');
  add('driveHeading', heading, '°');
  add('driveRotation', rotation, '°');
  add('driveVelocity', velocity, '%');
  add('driveMoving', isMoving);
  add('driveDone', isDone);
};

/**
 * Not a RowBuilder: the time belongs to the program and not to a device, so the caller passes the
 * seconds instead of the raw data.
 */
export const buildTimerDataFunction =
  () =>
  (rows: RowSet, seconds: number): void =>
    addRow(rows, 'brainTimer', i18n.t('monitor.timerValue'), seconds, 's', 'robot');
