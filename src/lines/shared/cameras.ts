/** What the lines share that have a camera. Loaders only, as in the descriptions that use them. */
import type { Load, ProductLine } from '../types';

export const cameraOnItsCable: ProductLine['camera'] = async () =>
  (await import('../../AIVisionUtility/AIVisionSerialPort')).portForDialog();

export const cameraInTheRobot: ProductLine['camera'] = async () =>
  (await (await import('../../HardwareInterface/HWInterface')).getInterface())?.AIVisionPort;

export const followVisionSensors: Load<void> = async () =>
  (await import('../../layout/vision/followVisionSensors')).followVisionSensors();
