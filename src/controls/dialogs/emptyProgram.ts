import { i18n } from '../../i18n';
import { blockEditorPort } from '../blockEditor';
import { MODALCONTROL } from './index';

/** For all that runs or sends blocks: whether they would do anything. If not, people learn why. */
export function hasAttachedBlocks(): boolean {
  const isAttached = blockEditorPort.current?.hasAttachedBlocks() === true;
  if (!isAttached) MODALCONTROL.alert(i18n.t('run.nothingAttached'));
  return isAttached;
}
