/*
 * Draws the handheld controller's section of the device panel from what `controllerStore` holds.
 * With a connection it lists the firmware versions and their status, and offers an update when one
 * is needed; without one it offers to recover the controller and, outside the desktop shell, to
 * connect it. The search on mounting may set `handheldWaits`, and that change redraws the section
 * with a warning and with recovery as the main button. The actions are wrapped in `leaveFor`, so
 * the panel can go before they start.
 */
import { useEffect } from 'react';
import { MODALCONTROL } from '../../controls/dialogs';
import { DeviceConnectionState } from '../../HardwareInterface/types/HWEnums';
import { i18n } from '../../i18n';
import { currentLine } from '../../lines';
import { PlatformIsDesktop } from '../../platformInfo';
import { useStore } from '../../useStore';
import { classes } from '../../widget/ButtonBase';
import { BrainInfoSnippet, type DevicePanelProps, firmwareStatus, PanelButton } from './BrainInfoSnippet';
import { connectHandheld, isInApp } from './connect';
import { controllerNeedsUpdate, controllerStore, lookForWaitingHandheld } from './controllerLink';
import { recoverController, updateControllerFirmware } from './firmware';

/** Where this program has no firmware for the handheld controller, it says what to do. */
const recover =
  currentLine.handheld === 'explained' ? MODALCONTROL.showFirmwareInstructions : recoverController;

/** The handheld controller. Hidden while there is nothing to show: in the apps, and when a brain is connected but no handheld. */
export function ControllerInfo({ leaveFor }: DevicePanelProps) {
  const state = useStore(controllerStore);
  const { connection, handheldWaits, brainData } = state;
  // Runs once per mount, even when nothing is drawn below. `void` keeps the promise from React,
  // which expects an effect to return a clean-up function or nothing.
  useEffect(() => void lookForWaitingHandheld(), []);
  const connected = connection === DeviceConnectionState.Connected;
  const versions = brainData?.controllerFirmwareVersion;
  // Stays below the hooks, which React needs in the same order on every render.
  if (isInApp || (connected && !versions)) return null;
  const { atmel, radio } = versions ?? {};
  // An unknown state also gives false here, so the status row is told separately whether the value
  // is known.
  const fwNeedsUpdate = controllerNeedsUpdate(state);
  return (
    <section className="device_info" aria-labelledby="controller_info_title">
      <h2 id="controller_info_title">{i18n.t('controller.handheld')}</h2>
      {connected ? (
        <dl>
          <BrainInfoSnippet
            label={i18n.t('Firmware')}
            value={atmel && radio ? `${atmel.toUserString()} / ${radio.toUserString()}` : i18n.t('N/A')}
          />
          <BrainInfoSnippet
            label={i18n.t('Firmware Status')}
            value={firmwareStatus(brainData?.controllerNeedsFirmwareUpdate !== undefined, fwNeedsUpdate)}
            isWarning={fwNeedsUpdate}
            action={fwNeedsUpdate ? leaveFor(() => updateControllerFirmware()) : undefined}
          />
        </dl>
      ) : (
        <>
          <p className={classes(handheldWaits && 'device_warning')}>
            {i18n.t(handheldWaits ? 'controller.waitsForRecovery' : 'controller.throughHandheld')}
          </p>
          <div className="device_buttons">
            {!PlatformIsDesktop && (
              <PanelButton label={i18n.t('Connect')} onPress={leaveFor(connectHandheld)} />
            )}
            <PanelButton
              label={i18n.t('Recover Controller')}
              isMain={handheldWaits}
              onPress={leaveFor(recover)}
            />
          </div>
        </>
      )}
    </section>
  );
}
