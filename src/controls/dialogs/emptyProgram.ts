import { i18n } from '../../i18n';
import { blockEditorPort } from '../blockEditor';
import { MODALCONTROL } from './index';

/** For all that runs or sends blocks: whether they would do anything. If not, people learn why. */
export function hasAttachedBlocks(): boolean {
  const editor = blockEditorPort.current;
  if (editor?.hasAttachedBlocks()) return true;
  const category = editor?.lacksStart();
  MODALCONTROL.alert(category ? i18n.t('run.noStart', { category }) : i18n.t('run.nothingAttached'));
  return false;
}
