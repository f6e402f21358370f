/** The values of the construction kit that can be watched. Its rows follow the robot's configuration. */
import { MM_PER_INCH } from '@pelmora/basics';
import type { Port } from '../HardwareInterface/controllers/OrvaneDibbitPelloSensors';
import type { PelloLayout, PortDevice } from '../HardwareInterface/controllers/pelloLayout';
import { i18n } from '../i18n';
import {
  type MonitorGroup,
  type MonitorLine,
  type MonitorUnit,
  type RowSet,
  type SmallRobotReadings,
  valueRow,
} from './rows';

/**
 * What the rows depend on besides the readings. The monitor asks for it again whenever it builds
 * rows or looks up a device's key, so a changed configuration needs no new monitor.
 */
export interface PelloKit extends PelloLayout {
  hasEye: boolean;
  /** A build's parts are known by their names, single devices by their ports. */
  isPreset: boolean;
}

/** `block` is the type after "pello_sensing_", `field` the value of its drop-down if it has one. */
type Row<From> = [
  key: string,
  block: string,
  read: (from: From) => number | boolean,
  unit?: MonitorUnit,
  field?: string,
];

/**
 * These rows appear only if the kit has a drivetrain. An empty block means that no sensing block
 * leads to the row; "driveYaw", for one, is reached through Python's command. "gyroCrash" belongs
 * here despite its beginning, so removing a drivetrain has to name it separately.
 */
const driveRows: Row<SmallRobotReadings>[] = [
  ['driveHeading', 'drive_heading', ({ robot }) => robot.drivetrain.heading, '°'],
  ['driveRotation', 'drive_rotation', ({ robot }) => robot.drivetrain.rotation, '°'],
  ['driveVelocityInpct', 'drive_velocity', ({ robot }) => robot.drivetrain.velocityPercent, '%'],
  ['driveCurrent', 'drive_current', ({ robot }) => robot.drivetrain.current, '%'],
  ['driveDone', 'drive_is_done', ({ robot }) => robot.drivetrain.isDone],
  ['driveMoving', 'drive_is_moving', ({ robot }) => robot.drivetrain.isMoving],
  ['driveYaw', '', ({ robot }) => robot.gyroSensor.yaw, '°'],
  ['driveRoll', '', ({ robot }) => robot.gyroSensor.roll, '°'],
  ['drivePitch', '', ({ robot }) => robot.gyroSensor.pitch, '°'],
  ['gyroCrash', 'crash', ({ isCrashed }) => isCrashed],
];

/**
 * Added last and for any kit, as they need no device on a port. Of the four acceleration rows, the
 * one without a field is the length of the whole vector.
 */
const brainRows: Row<SmallRobotReadings>[] = [
  ['brainTimer', 'timer_value', ({ timer }) => timer, 's'],
  ['gyroHeading', 'gyro_heading', ({ robot }) => robot.gyroSensor.heading, '°'],
  ['gyroRotation', 'gyro_rotation', ({ robot }) => robot.gyroSensor.rotation, '°'],
  ['gyroYaw', '', ({ robot }) => robot.gyroSensor.yaw, '°'],
  ['gyroRoll', '', ({ robot }) => robot.gyroSensor.roll, '°'],
  ['gyroPitch', '', ({ robot }) => robot.gyroSensor.pitch, '°'],
  [
    'gyroAccel',
    'acceleration',
    ({ robot: { gyroSensor: gyro } }) => Math.hypot(gyro.accelXG, gyro.accelYG, gyro.accelZG),
    'g',
  ],
  ['gyroAccelX', 'acceleration', ({ robot }) => robot.gyroSensor.accelXG, 'g', 'x'],
  ['gyroAccelY', 'acceleration', ({ robot }) => robot.gyroSensor.accelYG, 'g', 'y'],
  ['gyroAccelZ', 'acceleration', ({ robot }) => robot.gyroSensor.accelZG, 'g', 'z'],
];

/**
 * The distance is read in millimetres and divided for the row in inches. "eyeDetectsNone" is true
 * whenever the colour is empty or otherwise falsy.
 */
const eyeRows: Row<SmallRobotReadings>[] = [
  ['eyeFoundObject', 'eye_found_object', ({ robot }) => robot.eye.foundObject],
  ['eyeDetectsRed', 'eye_detect', ({ robot }) => robot.eye.detectsRed, undefined, 'red'],
  ['eyeDetectsGreen', 'eye_detect', ({ robot }) => robot.eye.detectsGreen, undefined, 'green'],
  ['eyeDetectsBlue', 'eye_detect', ({ robot }) => robot.eye.detectsBlue, undefined, 'blue'],
  ['eyeDetectsNone', 'eye_detect', ({ robot }) => !robot.eye.color, undefined, 'none'],
  ['eyeColor', '', ({ robot }) => robot.eye.color],
  ['eyeDistanceInMM', 'eye_distance', ({ robot }) => robot.eye.distance, 'mm', 'mm'],
  ['eyeDistanceInIN', 'eye_distance', ({ robot }) => robot.eye.distance / MM_PER_INCH, 'in', 'in'],
  ['eyeBrightness', 'eye_brightness', ({ robot }) => robot.eye.brightness, '%'],
  ['eyeHue', 'eye_hue', ({ robot }) => robot.eye.hue, '°'],
];

/** Their keys begin with the device's own beginning, such as "motor1". */
const portRows: Record<PortDevice['kind'], Row<Port>[]> = {
  motor: [
    ['IsDone', 'motor_is_done', (port) => port.isDone],
    ['IsSpinning', 'motor_is_spinning', (port) => port.isSpinning],
    ['Positiondeg', 'motor_position', (port) => port.position, '°', 'deg'],
    ['Positionrev', 'motor_position', (port) => port.positionTurns, 'turns', 'rev'],
    ['Velocity', 'motor_velocity', (port) => port.velocity, '%'],
    ['Current', 'motor_current', (port) => port.current, '%'],
  ],
  bumper: [['Pressed', 'bumper', (port) => port.bumperPressed]],
  magnet: [],
};

/**
 * Ports count from 0 in the device but from 1 in the keys. A motor named "arm" on port 1 gives
 * "motor2", or "armMotor" in a preset build; a bumper in such a build gives its bare name. Rows
 * and lookups both use this function, which keeps their keys equal.
 */
const beginningOf = ({ kind, name, port }: PortDevice, isPreset: boolean): string => {
  if (!isPreset) return `${kind}${port + 1}`;
  return kind === 'motor' ? `${name}Motor` : name;
};

/** Python's commands for the same values. */
const commandKeys: Record<string, string> = {
  pello_drivetrain_is_stopped: 'driveDone',
  pello_drivetrain_velocity: 'driveVelocityInpct',
  pello_drivetrain_get_yaw: 'driveYaw',
  pello_drivetrain_get_roll: 'driveRoll',
  pello_drivetrain_get_pitch: 'drivePitch',
  pello_drivetrain_get_crashed: 'gyroCrash',
  pello_inertial_get_heading: 'gyroHeading',
  pello_inertial_get_yaw: 'gyroYaw',
  pello_inertial_get_roll: 'gyroRoll',
  pello_inertial_get_pitch: 'gyroPitch',
  pello_get_color: 'eyeColor',
  pello_get_hue: 'eyeHue',
  pello_get_brightness: 'eyeBrightness',
  pello_is_object_detected: 'eyeFoundObject',
};

/**
 * Gives the first element of the row: a whole key for the fixed tables, but just an ending for the
 * tables of ports. The field must match strictly, so a row with a drop-down value isn't found
 * without it.
 */
const find = <From>(rows: Row<From>[], blockType: string, wanted?: string) =>
  rows.find(([, block, , , field]) => `pello_sensing_${block}` === blockType && field === wanted)?.[0];

/**
 * The rows of ports are left out, since their keys aren't complete without a device.
 */
const fixedRows = [...driveRows, ...brainRows, ...eyeRows];

/**
 * Blocks are tried first, then Python's commands. The check for an own property keeps a name such
 * as "constructor" from returning what every object inherits.
 */
export const pelloSensorLookup = (blockType: string, field?: string): string | undefined =>
  find(fixedRows, blockType, field) ??
  (Object.hasOwn(commandKeys, blockType) ? commandKeys[blockType] : undefined);

/** The key of a motor's or a bumper's block; the empty text when there is none. */
export function pelloSensorLookUpTwoFields(
  kit: PelloKit,
  blockType: string,
  name: string,
  unit?: string,
): string {
  // Blocks know a device by its name. If two devices have the same name, the first in the list is
  // used.
  const device = kit.devices.find((each) => each.name === name);
  // The kind of the device chooses the table, so a motor's block with the name of a bumper finds
  // no ending.
  const ending = device && find(portRows[device.kind], blockType, unit);
  // For the motor "arm" on port 1, "pello_sensing_motor_position" with "rev" gives "motor2" and
  // "Positionrev", joined to "motor2Positionrev".
  return device && ending ? beginningOf(device, kit.isPreset) + ending : '';
}

export const createPelloMonitor = (
  getReadings: () => SmallRobotReadings,
  getKit: () => PelloKit,
): MonitorLine => ({
  getSensorValues() {
    const readings = getReadings();
    const kit = getKit();
    const rows: RowSet = {};
    // Fills in one table. The source is the whole readings for fixed rows and a single port for a
    // device, whose name then also stands before the words. The words are looked up by the ending,
    // so two motors share one translation.
    const add = <From>(table: Row<From>[], from: From, group: MonitorGroup, device?: PortDevice) => {
      for (const [ending, , read, unit] of table) {
        const key = device ? beginningOf(device, kit.isPreset) + ending : ending;
        const words = i18n.t(`pello.monitor.${ending}`);
        // Without a connection the timer alone is read. The other values become NaN, which keeps
        // old readings from passing as current ones.
        const value = readings.isConnected || key === 'brainTimer' ? read(from) : Number.NaN;
        rows[key] = valueRow(device ? `${device.name} ${words}` : words, value, unit, group);
      }
    };
    // Rows are added in the order drivetrain, devices, eye, brain. Parts that the kit lacks add no
    // rows, though a lookup of their keys may still succeed.
    if (kit.drivetrain) add(driveRows, readings, 'robot');
    for (const device of kit.devices)
      add(portRows[device.kind], readings.robot.getPort(device.port), 'robot', device);
    if (kit.hasEye) add(eyeRows, readings, 'sensors');
    add(brainRows, readings, 'sensors');
    return rows;
  },
  // The device's name is taken out first, so that the first remaining field is the unit or axis:
  // "arm" and "rev" leave "rev".
  getKey(blockType, { MOTOR, BUMPER, ...rest }) {
    const [field] = Object.values(rest);
    const name = MOTOR ?? BUMPER;
    if (name === undefined) return pelloSensorLookup(blockType, field);
    // Turns the empty text into undefined, so that both branches report a missing key in the same
    // way.
    return pelloSensorLookUpTwoFields(getKit(), blockType, name, field) || undefined;
  },
});

// The choice follows the configuration. Ports count from 1 here, as they do there.

const keptWithoutBuild = ['brainTimer', 'bumperPressed', 'gyroAccelX', 'gyroAccelY', 'gyroAccelZ'];
/**
 * Connects the configuration's type names to the beginnings that keys have outside preset builds.
 * They must stay equal to the kinds used there, or chosen rows no longer follow their device.
 */
const portBeginnings: Record<string, string> = { Motor: 'motor', LEDBumper: 'bumper' };

/**
 * The order of the checks matters: whole builds and the eye are handled before the port is tested,
 * because they don't depend on one. Just the first port is used, and a new list is returned or the
 * given one unchanged.
 */
export function keysWithoutDevice(
  keys: string[],
  typeName: string,
  [port]: readonly (number | null)[],
): string[] {
  const without = (beginning: string) => keys.filter((key) => !key.startsWith(beginning));
  // Keys of a build's parts start with their names, not with a kind and port. So a short list says
  // what stays, and everything else goes, even the gyro's heading.
  if (['Robot Arm', 'Zipster', 'Trundle'].includes(typeName))
    return keys.filter((key) => keptWithoutBuild.includes(key));
  if (typeName === 'Eye') return without('eye');
  // A missing or null port leaves the choice as it was.
  if (!port) return keys;
  // The crash row comes and goes with the drivetrain but doesn't begin with "drive", so it needs
  // its own filter.
  if (typeName === 'Drivetrain') return without('drive').filter((key) => key !== 'gyroCrash');
  return portBeginnings[typeName] ? without(`${portBeginnings[typeName]}${port}`) : keys;
}

/**
 * Renames the keys of a motor or bumper that changes its port and keeps their places in the list.
 * Other types come back unchanged, since their keys hold no port number.
 */
export function keysWithMovedDevice(
  keys: string[],
  typeName: string,
  [from]: readonly (number | null)[],
  [to]: readonly (number | null)[],
): string[] {
  const kind = portBeginnings[typeName];
  if (!kind || !from || !to) return keys;
  // Just the first occurrence is replaced. That is the port, as the kind before it has no digit:
  // from 1 to 3, "motor1Positiondeg" becomes "motor3Positiondeg".
  return keys.map((key) => (key.startsWith(`${kind}${from}`) ? key.replace(`${from}`, `${to}`) : key));
}
