/** Which tables each line takes. */
import { cameraRows } from './cameras';
import { drivetrainRows } from './drivetrain';
import { eventRows } from './events';
import type { DeviceRow } from './family';
import { miboSensorRows } from './miboSensors';
import { motorRows } from './motors';
import type { Line } from './place';
import { roboticArmRows } from './roboticArm';
import { keldaOutputRows, screenRows, workcellConsoleRows } from './screens';
import { sensorRows } from './sensors';
import { twinSensorRows } from './twinSensors';
import { workcellRows } from './workcell';

/**
 * These tables are spread into each entry below, so a row added to one of them reaches every line
 * unless it carries a `lines` limit.
 */
const ofEveryLine = [drivetrainRows, motorRows, eventRows, sensorRows, cameraRows, screenRows];

/**
 * One `flat()` is enough, as each table is a plain array of rows. The Record type demands an entry
 * for each Line.
 */
export const deviceRows: Record<Line, DeviceRow[]> = {
  kelda: [...ofEveryLine, twinSensorRows, roboticArmRows, keldaOutputRows].flat(),
  torra: [...ofEveryLine, twinSensorRows, workcellRows, workcellConsoleRows].flat(),
  mibo: [...ofEveryLine, miboSensorRows].flat(),
};
