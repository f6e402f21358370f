/** The camera robot reports no readings to the page. What a live run has to show, beside its variables, is its timer. */
import { i18n } from '../i18n';
import { monitorDataManager } from '.';
import { type MonitorLine, valueRow } from './rows';

export const sarvikMonitor: MonitorLine = {
  getSensorValues: () => ({
    brainTimer: valueRow(i18n.t('category_timer'), monitorDataManager.brainTime, 's', 'robot'),
  }),
  getKey: (blockType) => (blockType === 'sarvik_logic_get_time' ? 'brainTimer' : undefined),
};
