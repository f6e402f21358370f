/*
 * Shows the buttons that connect the camera and update its firmware, with the version, any
 * connection problem and the progress below. The updater holds the state and does the work, while
 * isBusy comes from the parent, because a running model update must block these buttons as well.
 * For a built-in camera the firmware button and the version are left out.
 */
import { RCSettings, translate as t } from '../../settings';
import { Button } from '../../UI_wizard/controls';
import type { FirmwareUpdater } from '../FirmwareUpdater';
import { IconButton, UpdateStatus } from './parts';

/** The camera's link and its firmware. `isBusy`: an update of either kind runs. */
export function AIVisionUpdater({ updater, isBusy }: { updater: FirmwareUpdater; isBusy: boolean }) {
  const { isConnected, firmwareVersion, updateNeeded, updateResult, updateProgress, connectProblem } =
    updater.getState();
  // The updater's own condition is not enough: an update that the session runs also has to end
  // first.
  const canUpdate = updater.canUpdate && !isBusy;
  // Shown only when connected and with updateNeeded known. While that is null the button reads
  // Firmware Update, as neither answer would be true yet.
  const checked = updateNeeded ? t('New Update Available') : t('Firmware is Up to Date');
  // Such a camera gets its updates with its robot.
  const isBuiltIn = RCSettings.builtInCamera !== null;
  return (
    <section className="rc_list" id="vision_camera">
      <div className="rc_row">
        <IconButton
          icon={isConnected ? 'unlink' : 'link'}
          className={isConnected ? 'rc_plain' : 'action_btn blue'}
          isEnabled={!isBusy}
          onClick={updater.onConnectClick}
        >
          {isConnected ? t('Disconnect') : t('Connect')}
        </IconButton>
        {!isBuiltIn && (
          <Button
            className={canUpdate ? 'action_btn blue' : 'rc_plain'}
            isEnabled={canUpdate}
            onClick={updater.updateFirmware}
          >
            {isConnected && updateNeeded !== null ? checked : t('Firmware Update')}
          </Button>
        )}
        {!isBuiltIn && isConnected && !isBusy && (
          <small className={updateNeeded ? 'vision_version' : 'vision_note'}>
            {t('appVersion')}: <bdi>{firmwareVersion?.toInternalString()}</bdi>
          </small>
        )}
      </div>
      <p className="vision_problem" role="alert">
        {connectProblem && t(connectProblem)}
      </p>
      <UpdateStatus result={updateResult} progress={updateProgress} isBusy={isBusy} />
    </section>
  );
}
