/**
 * The monitor's rows of the camera robot and the drone. Neither tells the page how it moves; their cameras say what they see
 * when they are asked.
 */
import { type DetectedObject, OrvaneAIObjectTypes } from '@pelmora/device-vocabulary';
import { VariableMonitorController } from '../controls/monitor';
import { isRobotConnected } from '../controls/toolbar';
import { getInterface } from '../HardwareInterface/HWInterface';
import { i18n } from '../i18n';
import { getLogger } from '../logger';
import { PlatformIsAndroid, PlatformIsIOS } from '../platformInfo';
import { monitorDataManager } from '.';
import * as keys from './cameraRobotKeys';
import { type MonitorLine, type MonitorUnit, type RowSet, valueRow } from './rows';

const log = getLogger('MonitorData');

/** The tablet apps cannot ask the camera. */
const hasCamera = !PlatformIsAndroid && !PlatformIsIOS;

/**
 * The angle of a code comes in hundredths of a degree, so 9000 means 90; other kinds of object
 * already give degrees.
 */
const degreesOf = ({ type, angle }: DetectedObject) =>
  type === OrvaneAIObjectTypes.OPTRIX_DETECT_TYPE_CODE ? angle / 100 : angle;

type Measure = [property: string, read: (seen: DetectedObject) => number, unit?: MonitorUnit];

/**
 * The centre is worked out from the origin and half the size: an origin of 100 and a width of 40
 * give 120.
 */
const measures: Measure[] = [
  ['width', ({ width }) => width],
  ['height', ({ height }) => height],
  ['centerX', ({ originX, width }) => originX + width / 2],
  ['centerY', ({ originY, height }) => originY + height / 2],
  ['originX', ({ originX }) => originX],
  ['originY', ({ originY }) => originY],
  ['rotation', degreesOf, '°'],
  ['id', ({ id }) => id],
];

const area = ({ width, height }: DetectedObject) => width * height;

/**
 * Null when there is no robot or its brain is not connected. A failing call is not caught here but
 * in refresh.
 */
async function askCamera(): Promise<DetectedObject[] | null> {
  const robot = await getInterface();
  return robot?.isBrainConnected() ? robot.grabDetectedObjects() : null;
}

/**
 * refresh stores the largest object and getSensorValues only reads it, so rows can be built at
 * once without waiting for the camera. Each call of watchCamera has its own stored object and its
 * own isAsking.
 */
function watchCamera(
  objectBlock: string,
  lookup: typeof keys.sarvikSensorLookup,
  lookUpTwoFields: typeof keys.sarvikSensorLookUpTwoFields,
): MonitorLine {
  // Without a camera the map stays empty. That leaves out the camera's rows and also keeps refresh
  // from asking, as no watched key can match.
  const rows = new Map(
    hasCamera ? measures.map((each) => [lookUpTwoFields(objectBlock, 'AIVision', each[0]), each]) : [],
  );
  let largest: DetectedObject | undefined;
  let isAsking = false;
  return {
    hasCheckBoxes: false,
    // The block type alone is tried first. The empty text of the second lookup is turned into
    // undefined, which stands for no key here.
    getKey: (blockType, { SENSOR, PROPERTY }) =>
      lookup(blockType) ?? (lookUpTwoFields(blockType, SENSOR, PROPERTY) || undefined),
    getSensorValues() {
      const values: RowSet = {};
      for (const [key, [property, read, unit]] of rows) {
        const measure =
          property === 'id' ? 'ID' : i18n.t(`blockeditor:com_options_vision_property_${property}`);
        // With a robot connected but nothing seen, each measure is 0. Without a robot NaN is
        // passed instead, so that the row has no value at all.
        const value = largest ? read(largest) : 0;
        const label = i18n.t('monitor.largestObject', { measure });
        values[key] = valueRow(label, isRobotConnected() ? value : Number.NaN, unit, 'sensors');
      }
      return values;
    },
    async refresh() {
      // A call that comes while an answer is awaited is dropped, not queued. The camera is also
      // left alone while none of its rows is being watched.
      if (isAsking || !monitorDataManager.sensorList.some((key) => rows.has(key))) return;
      isAsking = true;
      // The catch lets the next line run after a failure too. Otherwise isAsking would stay true
      // and no later refresh would ask again.
      const objects = await askCamera().catch((error: unknown) => log.debug('no word of the camera', error));
      isAsking = false;
      // Sorts a copy by falling area: of 20 by 10 and 15 by 20 the second is kept, as 300 exceeds
      // 200. An empty or missing answer clears the stored object, so an old one does not linger.
      [largest] = [...(objects ?? [])].sort((a, b) => area(b) - area(a));
      VariableMonitorController.updateData();
    },
  };
}

/** A live run has its timer on this page. A program on the robot keeps its own, and this page does not hear of it. */
export function createSarvikMonitor(): MonitorLine {
  const camera = watchCamera(
    'sarvik_aivision_object',
    keys.sarvikSensorLookup,
    keys.sarvikSensorLookUpTwoFields,
  );
  // The camera's members are spread first, so that the getSensorValues below replaces the camera's
  // own, which it then calls for the remaining rows. refresh is taken over unchanged.
  return {
    ...camera,
    whyUnknown: 'monitor.staysInRobot',
    getSensorValues() {
      // A time of 0 is falsy and becomes NaN, which is shown as a dash.
      const seconds = monitorDataManager.brainTime || Number.NaN;
      return {
        brainTimer: valueRow(i18n.t('monitor.timerValue'), seconds, 's', 'robot'),
        ...camera.getSensorValues(),
      };
    },
  };
}

/** The drone's programs run on its controller, and their variables stay there. */
export const createFlennMonitor = (): MonitorLine => ({
  ...watchCamera('flenn_aivision_object', keys.flennSensorLookup, keys.flennSensorLookUpTwoFields),
  hasVariables: false,
});
