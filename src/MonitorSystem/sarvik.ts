/** The camera robot reports no readings to the page. What a live run has to show, beside its variables, is its timer. */
import { i18n } from '../i18n';
import { monitorDataManager } from '.';
import { sarvikSensorLookUpTwoFields, sarvikSensorLookup } from './cameraRobotKeys';
import { type MonitorLine, valueRow } from './rows';

export const sarvikMonitor: MonitorLine = {
  getSensorValues: () => ({
    brainTimer: valueRow(i18n.t('category_timer'), monitorDataManager.brainTime, 's', 'robot'),
  }),
  getKey: (blockType, { SENSOR, PROPERTY }) =>
    sarvikSensorLookup(blockType) ?? sarvikSensorLookUpTwoFields(blockType, SENSOR, PROPERTY),
};
