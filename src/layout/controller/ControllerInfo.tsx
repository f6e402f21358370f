import { MODALCONTROL } from '../../controls/dialogs';
import { DeviceConnectionState } from '../../HardwareInterface/types/HWEnums';
import { i18n } from '../../i18n';
import { currentLine } from '../../lines';
import { PlatformIsDesktop } from '../../platformInfo';
import { useStore } from '../../useStore';
import { BrainInfoSnippet, type DevicePanelProps, firmwareStatus, PanelButton } from './BrainInfoSnippet';
import { connectByCable, isInApp } from './connect';
import { controllerNeedsUpdate, controllerStore } from './controllerLink';
import { recoverController, updateControllerFirmware } from './firmware';

/** Where this program has no firmware for the handheld controller, it says what to do. */
const recover =
  currentLine.handheld === 'explained' ? MODALCONTROL.showFirmwareInstructions : recoverController;

/** The handheld controller. While a brain is connected without one, there is nothing to say of it. */
export function ControllerInfo({ leaveFor }: DevicePanelProps) {
  const state = useStore(controllerStore);
  const { connection, controllerConnected, brainData, platform } = state;
  const connected = connection === DeviceConnectionState.Connected;
  if (isInApp || (connected && !controllerConnected)) return null;
  const { atmel, radio } = brainData?.controllerFirmwareVersion ?? {};
  const fwNeedsUpdate = controllerNeedsUpdate(state);
  const withoutVersions = platform?.isInDFUMode ? 'DFU' : 'N/A';
  return (
    <section className="device_info" aria-labelledby="controller_info_title">
      <h2 id="controller_info_title">{i18n.t('controller.handheld')}</h2>
      {connected ? (
        <dl>
          <BrainInfoSnippet
            label={i18n.t('Firmware')}
            value={atmel && radio ? `${atmel.toUserString()} / ${radio.toUserString()}` : withoutVersions}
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
          <p>{i18n.t('controller.throughHandheld')}</p>
          <div className="device_buttons">
            {!PlatformIsDesktop && (
              <PanelButton
                label={i18n.t('Connect')}
                onPress={leaveFor(() => connectByCable('controller.handheld'))}
              />
            )}
            <PanelButton label={i18n.t('Recover Controller')} onPress={leaveFor(recover)} />
          </div>
        </>
      )}
    </section>
  );
}
