/** The monitor keys of the camera robot's and the drone's sensing blocks. */
import { getLogger } from '../logger';

const log = getLogger('MonitorKeys');

type Line = 'sarvik' | 'flenn';

/**
 * The map is built once for each line and kept by the returned function. Both time blocks lead to
 * the same key, so they share one row and one choice in the monitor.
 */
function lookupOf(line: Line) {
  const keys = new Map([
    [`${line}_sensing_drivetrain_is_moving`, `${line}IsDrivetrainMoving`],
    [`${line}_sensing_drivetrain_is_done`, `${line}IsDrivetrainDone`],
    [`${line}_sensing_drivetrain_heading`, `${line}DrivetrainHeading`],
    [`${line}_timer_get_time`, 'brainTimer'],
    [`${line}_logic_get_time`, 'brainTimer'],
    [`${line}_sensing_gyro_heading`, 'gyroHeading'],
  ]);
  return (blockType: string): string | undefined => keys.get(blockType);
}

/**
 * Block fields start with a small letter and keys with a capital: centerX leads to
 * aiVisionObjectCenterX. The id stands apart because its key ends in two capitals.
 */
const objectKeys = new Map([
  ...['Width', 'Height', 'CenterX', 'CenterY', 'OriginX', 'OriginY', 'Rotation', 'Bearing'].map(
    (name) => [name.replace(/^./, (first) => first.toLowerCase()), `aiVisionObject${name}`] as const,
  ),
  ['id', 'aiVisionObjectID'],
]);

/**
 * Answers with an empty text where lookupOf answers undefined, so a caller that chains the two has
 * to convert it.
 */
const twoFieldLookupOf =
  (line: Line) =>
  (blockType: string, sensor?: string, property = ''): string => {
    log.debug(`${line}SensorLookUpTwoFields`);
    const isCamera = blockType === `${line}_aivision_object` && sensor === 'AIVision';
    return (isCamera && objectKeys.get(property)) || '';
  };

export const sarvikSensorLookup = lookupOf('sarvik');
export const flennSensorLookup = lookupOf('flenn');
export const sarvikSensorLookUpTwoFields = twoFieldLookupOf('sarvik');
export const flennSensorLookUpTwoFields = twoFieldLookupOf('flenn');
