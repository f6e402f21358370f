/*
 * Hooks the camera utilities into the robot configuration: one opens in the app's own dialog, the
 * other is made by a registered factory and started after that. The promise settles only once the
 * serial port part has loaded, and rejects if that fails.
 */
import { RCSettings, RerozIonfigManager, registerVisionUtility } from '@pelmora/robot-config';
import { OrvaneVisionUtility } from '@pelmora/robot-config/VisionUtility';
import { loadSerialPort } from '../../AIVisionUtility/AIVisionSerialPort';
import { settings } from '../../settings';
import { AI_VISION_MODAL_CONTROL } from '../../widget/AIVisionModal';

/** Gives the wizard's two camera cards their utilities. */
export async function followVisionSensors(): Promise<void> {
  RCSettings.AIVisionUtility = (config, callback) =>
    void AI_VISION_MODAL_CONTROL.showVisionUtility(config, callback);
  RCSettings.visionWebUtilityUrl = settings.visionWebUtility;
  registerVisionUtility((onConfig) => new OrvaneVisionUtility(onConfig));
  RerozIonfigManager.initVisionUtility();
  await loadSerialPort();
}
