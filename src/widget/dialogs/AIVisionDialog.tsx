/*
 * Sets the vision utility from the robot-config package into a dialog and lends it icons, file
 * download, model addresses and the tour. One port, taken from the dialog's body, serves the
 * utility, the wrong-sensor alert and the choice of the tour's steps. An accepted result goes
 * through finish, which is given the call of onAccept to run, while cancelling calls leave
 * directly.
 */
import {
  AIVisionUtility,
  getCommonTourSteps,
  TOUR_STATUS_STORAGE_KEY,
} from '@pelmora/robot-config/AIVisionUtility/views';
import { useEffect } from 'react';
import { MODALCONTROL } from '../../controls/dialogs';
import { i18n } from '../../i18n';
import { getLogger } from '../../logger';
import { settings } from '../../settings';
import { downloadFile } from '../../share';
import { tourController } from '../../Tour/TourController';
import { currentTargetName } from '../../targetPlatform';
import { Icon } from '../Icon';
import type { BodyProps } from './bodyProps';

const log = getLogger('AIVisionModal');

export function alertWrongAIVisionSensor(): void {
  log.warn('Wrong AI Vision sensor connected');
  MODALCONTROL.alert(i18n.t('vision.wrongSensor', { platform: currentTargetName }), i18n.t('Close'));
}

/** Its first step is the way to the camera. */
const tourFor = ({ isConnected }: BodyProps<'aiVision'>['body']['port']) =>
  getCommonTourSteps('AIVisionTour', isConnected ? 1 : 0) ?? undefined;

const services = {
  Icon,
  downloadFile,
  // A falsy contentServer is handed back as it is, so no address is built. Otherwise id 3 gives a
  // path ending in models/3.bin.
  modelAddress: (id: number) =>
    settings.contentServer && `${settings.contentServer}/nimbrel/public/AIVision/models/${id}.bin`,
};

export default function AIVisionDialog({
  body: { port, config, onAccept },
  finish,
  leave,
}: BodyProps<'aiVision'>) {
  // A changed port runs the cleanup first, so the old one loses its listener before the new one
  // gets it. Both calls must name the same function.
  useEffect(() => {
    port.on('connectedToWrongAIVision', alertWrongAIVisionSensor);
    void tourController.startTourIfNotSeen(tourFor(port), TOUR_STATUS_STORAGE_KEY, true);
    return () => port.off('connectedToWrongAIVision', alertWrongAIVisionSensor);
  }, [port]);
  return (
    <AIVisionUtility
      visionPort={port}
      config={config}
      services={{ ...services, startTour: () => void tourController.startTour(tourFor(port), true) }}
      onAccept={(result) => finish(() => onAccept(result))}
      onCancel={leave}
    />
  );
}
