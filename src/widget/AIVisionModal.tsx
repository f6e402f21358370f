import type { AIVisionUpdate } from '@pelmora/robot-config';
import { createDialogHost, MODALCONTROL } from '../controls/dialogs';
import { i18n } from '../i18n';
import { currentLine } from '../lines';
import { getLogger } from '../logger';
import { DialogLayer } from './dialogs/DialogLayer';

const log = getLogger('AIVisionModal');
const host = createDialogHost();

/** The robot's camera is set up in a dialog that can stay open under a question of the main window. */
export const AI_VISION_MODAL_CONTROL = {
  ...host,
  /** However the dialog ends, the callback is answered once: with the new settings, or with null. */
  async showVisionUtility(config: unknown, callback: AIVisionUpdate): Promise<void> {
    const port = await currentLine
      .camera?.()
      .catch((error: unknown) => void log.warn('no camera port:', error));
    if (!port) {
      MODALCONTROL.alert(i18n.t('No AI Vision'));
      return callback(null);
    }
    host.renderPrompt({
      title: i18n.t('vision.title'),
      body: { view: 'aiVision', port, config, onAccept: callback },
      onGone: () => callback(null),
    });
  },
};

export const AIVisionModal = () => <DialogLayer host={host} />;
