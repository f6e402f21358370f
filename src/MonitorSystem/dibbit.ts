/** The values of the Dibbit floor robot that can be watched, and the sensing blocks that they belong to. */
import { MM_PER_INCH } from '@pelmora/basics';
import { orvaneAxis, orvaneDibbitButtons } from '../HardwareInterface/types/HWEnums';
import { i18n } from '../i18n';
import { type MonitorLine, type MonitorUnit, type RowSet, type SmallRobotReadings, valueRow } from './rows';

/** `block` is the type without the line's prefix, `field` the value of its drop-down if it has one. */
type Row = [
  key: string,
  block: string,
  read: (readings: SmallRobotReadings) => number | boolean,
  unit?: MonitorUnit,
  field?: string,
];

/**
 * The name becomes the end of the key and the field must equal the block's drop-down value: the
 * call for LEFT gives the key "buttonPressedLeftPressed" and the field "leftPressed". The read
 * function compares the robot's single button code with the one given here.
 */
const button = (name: string, field: string, code: orvaneDibbitButtons): Row => [
  `buttonPressed${name}`,
  'sensing_brain_button_pressed',
  ({ robot }) => robot.button === code,
  undefined,
  field,
];

/**
 * Being in this table also puts a row into the group "robot", since the monitor looks the row up
 * here again.
 */
const robotRows: Row[] = [
  ['drivetrainDriveHeading', 'sensing_drive_heading', ({ robot }) => robot.drivetrain.heading, '°'],
  ['drivetrainDriveVelocity', 'sensing_drive_velocity', ({ robot }) => robot.drivetrain.velocityPercent, '%'],
  ['drivetrainDriveIsMoving', 'sensing_drive_is_moving', ({ robot }) => robot.drivetrain.isMoving],
  ['drivetrainDriveIsDone', 'sensing_drive_is_done', ({ robot }) => robot.drivetrain.isDone],
  ['drivetrainDriveCurrent', 'sensing_drive_current', ({ robot }) => robot.drivetrain.current, '%'],
  button('MovePressed', 'movePressed', orvaneDibbitButtons.UP),
  button('LeftPressed', 'leftPressed', orvaneDibbitButtons.LEFT),
  button('RightPressed', 'rightPressed', orvaneDibbitButtons.RIGHT),
  button('SoundPressed', 'soundPressed', orvaneDibbitButtons.SOUND),
  ['timerValue', 'sensing_timer_value', ({ timer }) => timer, 's'],
];

/**
 * The capital letter is for the key alone. With "x" the key is "gyroAccelerationX", while the
 * field stays "x" to match the block's drop-down.
 */
const push = (field: string, axis: orvaneAxis): Row => [
  `gyroAcceleration${field.toUpperCase()}`,
  'sensing_acceleration',
  ({ robot }) => robot.gyroSensor.getAcceleration(axis),
  'g',
  field,
];
/**
 * The length of the acceleration vector, so its direction and sign are lost: 0.6, 0 and 0.8 g read
 * as 1 g.
 */
const wholePush: Row[2] = ({ robot: { gyroSensor } }) =>
  Math.hypot(gyroSensor.accelXG, gyroSensor.accelYG, gyroSensor.accelZG);

/**
 * Several rows may share a block as long as their fields differ. The eye reports its distance in
 * millimetres, so 254 mm shows as 10 in the row for inches.
 */
const sensorRows: Row[] = [
  ['eyeNearObject', 'sensing_near_object', ({ robot }) => robot.eye.foundObject],
  ['eyeDistanceInMM', 'sensing_distance', ({ robot }) => robot.eye.distance, 'mm', 'mm'],
  ['eyeDistanceInIN', 'sensing_distance', ({ robot }) => robot.eye.distance / MM_PER_INCH, 'in', 'in'],
  ['eyeDetectsRed', 'sensing_eye_detect', ({ robot }) => robot.eye.detectsRed, undefined, 'red'],
  ['eyeDetectsGreen', 'sensing_eye_detect', ({ robot }) => robot.eye.detectsGreen, undefined, 'green'],
  ['eyeDetectsBlue', 'sensing_eye_detect', ({ robot }) => robot.eye.detectsBlue, undefined, 'blue'],
  ['eyeHue', 'sensing_hue', ({ robot }) => robot.eye.hue, '°'],
  ['eyeBrightness', 'sensing_eye_brightness', ({ robot }) => robot.eye.brightness, '%'],
  ['eyeBrightObject', 'sensing_bright_object', ({ robot }) => robot.eye.seesBright],
  ['lineDetected', 'sensing_line_detecting', ({ robot }) => robot.lineDetected],
  ['crashDetected', 'sensing_crash', ({ isCrashed }) => isCrashed],
  ['gyroAcceleration', 'sensing_acceleration', wholePush, 'g'],
  push('x', orvaneAxis.X),
  push('y', orvaneAxis.Y),
  push('z', orvaneAxis.Z),
];

/**
 * The order matters twice: rows are added to the monitor in it, and a lookup takes the first row
 * that fits.
 */
const allRows = [...robotRows, ...sensorRows];

/** Blocks are called "dibbit_...", in older projects "orvanedibbit_...". */
function find(blockType: string, wantedField?: string): string | undefined {
  // Both prefixes lead to the same row: "dibbit_sensing_hue" and "orvanedibbit_sensing_hue" both
  // become "sensing_hue".
  const type = blockType.replace(/^(orvane)?dibbit_/, '');
  // The field is compared strictly, also when it is undefined. "sensing_acceleration" without a
  // field therefore finds "gyroAcceleration", but "sensing_distance" without one finds nothing, as
  // both of its rows have a unit.
  return allRows.find(([, block, , , field]) => block === type && field === wantedField)?.[0];
}

/** The key of a block without a drop-down, or of all that a block can tell. */
export const orvaneDibbitSensorLookup = (blockType: string): string | undefined => find(blockType);

/** The key of a block with this drop-down value; the empty text when there is none. */
export const orvaneDibbitSensorLookUpSingleField = (blockType: string, field: string): string =>
  find(blockType, field) ?? '';

export const createDibbitMonitor = (getReadings: () => SmallRobotReadings): MonitorLine => ({
  getSensorValues() {
    const readings = getReadings();
    const rows: RowSet = {};
    for (const row of allRows) {
      const [key, , read, unit] = row;
      // The timer has a value without a connection too. The other rows get NaN then, and their
      // read functions aren't called.
      const isKnown = readings.isConnected || key === 'timerValue';
      const value = isKnown ? read(readings) : Number.NaN;
      // The group is found by the identity of the row, so the row must be the very array that
      // stands in robotRows; a copy would land in "sensors".
      rows[key] = valueRow(
        i18n.t(`monitor.${key}`),
        value,
        unit,
        robotRows.includes(row) ? 'robot' : 'sensors',
      );
    }
    return rows;
  },
  getKey(blockType, fields) {
    // Just the first field counts, so a block with several drop-downs is told apart by its first
    // one alone.
    const [field] = Object.values(fields);
    const ofField = field !== undefined && orvaneDibbitSensorLookUpSingleField(blockType, field);
    // Needs || and not ??, because a failed field lookup gives the empty text. A block whose field
    // no row mentions then still gets the key of its row without a field.
    return ofField || orvaneDibbitSensorLookup(blockType);
  },
});
