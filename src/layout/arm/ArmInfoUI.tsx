/*
 * Tells how things stand with the arm, at two depths. ArmPanel turns the link, the trouble and the
 * phase of the run into one sentence with a tone and an icon, by way of robotWords. Its popover
 * holds ArmInfoUI, which adds advice and the firmware and offers to update, connect or disconnect.
 * Those actions are wrapped in leaveFor, which the popover hands in. Both read armStore and the
 * store of runControl.
 */
import { capitalised } from '@pelmora/basics';
import { DeviceConnectionState } from '../../HardwareInterface/types/HWEnums';
import { i18n } from '../../i18n';
import { currentPlatform, Platform } from '../../platformInfo';
import { useStore } from '../../useStore';
import {
  BrainInfoSnippet,
  type DevicePanelProps,
  firmwareStatus,
  PanelButton,
} from '../controller/BrainInfoSnippet';
import { DevicePopover } from '../controller/DevicePopover';
import { robotWords } from '../toolbar/robotWords';
import { runControl } from '../toolbar/runs';
import { updateArm } from './armFirmware';
import { armStore, connectArm, disconnectArm } from './armLink';

const { Connected, Connecting, Disconnected, UpdatingFirmware } = DeviceConnectionState;

/**
 * Keyed by the trouble in armStore, from which ArmPanel also builds a text key. So zeroNeeded
 * gives arm.zeroNeeded in the sentence and arm.zeroAdvice in the popover, and a new kind of
 * trouble needs both.
 */
const advice = {
  movesOn: 'arm.notStopped',
  zeroNeeded: 'arm.zeroAdvice',
  controlStop: 'arm.controlStopAdvice',
} as const;

/**
 * Decides whether the panel has a button to connect or disconnect; on the named platforms it has
 * none.
 */
const isInBrowser = currentPlatform === Platform.Unknown;

/**
 * The run is told to stop while the link still stands. Only the disconnecting is waited for.
 */
function leaveArm(): Promise<void> {
  runControl.stop();
  return disconnectArm();
}

/**
 * needsUpdate has three values: undefined while nothing is known, then false or true. They reach
 * firmwareStatus as (false, false), (true, false) and (true, true). An update is offered only
 * while no program runs.
 */
export function ArmInfoUI({ leaveFor }: DevicePanelProps) {
  const { connected, version, needsUpdate, trouble } = useStore(armStore);
  const isIdle = useStore(runControl.store).phase === 'idle';
  return (
    <section className="device_info">
      <h2>{i18n.t('device.WendalArm')}</h2>
      {!connected && <p>{i18n.t('arm.plugIn')}</p>}
      {trouble && <p>{i18n.t(advice[trouble])}</p>}
      <dl>
        <BrainInfoSnippet label={i18n.t('Firmware')} value={version ?? i18n.t('N/A')} />
        <BrainInfoSnippet
          label={i18n.t('Firmware Status')}
          value={firmwareStatus(needsUpdate !== undefined, !!needsUpdate)}
          isWarning={needsUpdate}
          action={needsUpdate && isIdle ? leaveFor(updateArm) : undefined}
        />
      </dl>
      {isInBrowser && (
        <div className="device_buttons">
          <PanelButton
            label={i18n.t(connected ? 'Disconnect' : 'Connect Arm')}
            isMain={!connected}
            onPress={leaveFor(connected ? leaveArm : connectArm)}
          />
        </div>
      )}
    </section>
  );
}

/** The arm in words and a picture. A press opens what is known of it. */
export function ArmPanel() {
  const { phase } = useStore(runControl.store);
  const { connected, connecting, isUpdating, isTaken, trouble, ...arm } = useStore(armStore);
  // Connecting goes before connected, and an update goes before both: an arm that is connected and
  // updating is shown as UpdatingFirmware.
  const link = connecting ? Connecting : connected ? Connected : Disconnected;
  const connection = isUpdating ? UpdatingFirmware : link;
  const troubleKey = trouble && (`arm.${trouble}` as const);
  // Between the moves to its start position it stands for moments.
  const isMoving = phase === 'preparing' ? isTaken : arm.isMoving;
  const facts = {
    connection,
    name: i18n.t('arm.inSentence'),
    linkIcon: 'link',
    isMoving,
    troubleKey,
  } as const;
  const { key, params, tone, icon } = robotWords(facts, phase);
  return (
    <DevicePopover words={capitalised(i18n.t(key, params))} textKey={key} tone={tone} icon={icon}>
      {(leaveFor) => <ArmInfoUI leaveFor={leaveFor} />}
    </DevicePopover>
  );
}
