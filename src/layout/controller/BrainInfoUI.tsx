/*
 * Shows the brain's section of the device panel: rows about a connected brain, or a hint on how to
 * reach one, with the connection buttons below. `BrainInfoUI` reads the controller store and
 * chooses between the two. `BrainRows` draws the rows and sends changes of name and team to
 * `changeSetting`, which writes to the platform and compares what it then reports. Buttons and
 * pencils act through `leaveFor`, which closes the drop-down first; clicks on the firmware label
 * do not, so that several can follow each other.
 */
import { whyNoRobots } from '@pelmora/host-detection';
import { MODALCONTROL } from '../../controls/dialogs';
import { changedFrom } from '../../controls/dialogs/textChecks';
import type { DownloadPlatformInterface } from '../../HardwareInterface/DownloadPlatform/DownloadPlatformInterface';
import {
  DeviceConnectionState,
  NimbrelFirmwareChannelType,
  OrvaneConnectionMethod,
  OrvaneDeviceType,
  UpdateNeededOptions,
} from '../../HardwareInterface/types/HWEnums';
import type { RobotInfo } from '../../HardwareInterface/types/RobotInfo';
import { i18n } from '../../i18n';
import { currentLine } from '../../lines';
import { getLogger } from '../../logger';
import { PlatformIsDesktop } from '../../platformInfo';
import { createStore } from '../../store';
import { currentTargetName } from '../../targetPlatform';
import type { TextKey } from '../../textKeys';
import { useAppState } from '../../useAppState';
import { useStore } from '../../useStore';
import { hasBothRobots, playgroundInstead } from '../playground/otherRobot';
import { BatteryIndicator } from '../robot/BatteryIndicator';
import { isBatteryLow } from '../toolbar/robotWords';
import { createLogoClicks } from '../topMenu/logoClicks';
import { BLEConnectSnippet } from './BLEConnectSnippet';
import { BrainInfoSnippet, type DevicePanelProps, firmwareStatus, PanelButton } from './BrainInfoSnippet';
import {
  connectByBluetooth,
  connectByCable,
  connectUserPort,
  disconnect,
  plugInKey,
  waysTo,
} from './connect';
import { brainNeedsUpdate, controllerStore } from './controllerLink';
import { chooseChannel, updateBrain } from './firmware';

const log = getLogger('BrainInfoUI');
const { USB, BLE } = OrvaneConnectionMethod;

/** What fits on a brain's screen. */
const longestSetting = 15;

/**
 * The keys are also property names of `RobotInfo`: `brain[name]` and the comparison after a write
 * find the value by the same key, so a new entry needs a property of that name.
 */
const settings = {
  name: {
    label: 'controller.name' as const,
    write: (to: DownloadPlatformInterface, text: string) => to.setBrainName(text),
  },
  team: {
    label: 'controller.team' as const,
    write: (to: DownloadPlatformInterface, text: string) => to.setTeamNumber(text),
  },
};

/** The brain reads the setting back, so a change that it did not take is known. */
function changeSetting(
  platform: DownloadPlatformInterface,
  setting: keyof typeof settings,
  start: string,
): void {
  const { label, write } = settings[setting];
  // Counts the text as typed, before `answer` trims it: 15 characters pass and 16 are refused,
  // spaces at the ends included.
  const check = (text: string) =>
    text.length > longestSetting
      ? i18n.t('controller.tooLong', { most: longestSetting })
      : changedFrom(start)(text);
  async function change(text: string): Promise<void> {
    // A failed write is only logged, so that the comparison below still runs. It then finds a
    // value other than `text`, or no robot at all, and one alert serves for each of these
    // failures.
    await write(platform, text).catch((error: unknown) => log.warn(error));
    if (platform.getRobotInfo()?.[setting] !== text) MODALCONTROL.alert(i18n.t('controller.notChanged'));
  }
  // Null ends here without a write. An empty text is not null, so it is written if the check lets
  // it pass.
  const answer = (text: string | null) => text !== null && void change(text.trim());
  MODALCONTROL.showValuePrompt('', i18n.t(label), start, answer, check);
}

/**
 * Kept outside the component, so the choice is still there when the rows are taken away and drawn
 * again.
 */
const betaStore = createStore({ showBetaLabel: false });

/** Five quick clicks on the firmware's label change between released and trial versions. */
const handleClickLabelHack = createLogoClicks(() => {
  // One flag sets both the label and the channel, so they change together: the first switch
  // chooses BETA, the next one PUBLIC.
  const showBetaLabel = !betaStore.get().showBetaLabel;
  betaStore.set({ showBetaLabel });
  chooseChannel(showBetaLabel ? NimbrelFirmwareChannelType.BETA : NimbrelFirmwareChannelType.PUBLIC, false);
});

function BrainRows({
  brain,
  platform,
  leaveFor,
}: DevicePanelProps & { brain: RobotInfo; platform: DownloadPlatformInterface }) {
  const state = useStore(controllerStore);
  const { showBetaLabel } = useStore(betaStore);
  const needsUpdate = brainNeedsUpdate(state);
  const version = brain.robotFirmwareVersion.toUserString();
  const isFirstGeneration = brain.deviceType === OrvaneDeviceType.ORVANEMIBO;
  // `editable` is passed as false rather than left out, because `BrainInfoSnippet` draws its
  // Update button when it is undefined. With false the row has neither pencil nor button, and the
  // action cannot be reached. An empty value reads as N/A, but the prompt still starts from the
  // real, empty text.
  const setting = (name: keyof typeof settings) => (
    <BrainInfoSnippet
      label={i18n.t(settings[name].label)}
      value={brain[name] || i18n.t('N/A')}
      editable={platform.canSetName && !isFirstGeneration}
      action={leaveFor(() => changeSetting(platform, name, brain[name]))}
    />
  );
  // Several rows depend on what is known. A battery below 0 has no row, while 0 percent does. A
  // running update step takes the place of the version, and version 0.0.0 reads as N/A. While the
  // need for an update is unsure, `firmwareStatus` answers undefined, and `BrainInfoSnippet` then
  // draws no row.
  return (
    <dl>
      {setting('name')}
      {platform.kind.hasTeam && setting('team')}
      {currentLine.generations && (
        <BrainInfoSnippet
          label={i18n.t('Brain Generation')}
          value={i18n.t(isFirstGeneration ? 'controller.firstGeneration' : 'controller.secondGeneration')}
        />
      )}
      {brain.battery >= 0 && (
        <BrainInfoSnippet
          label={i18n.t('Battery')}
          value={<BatteryIndicator percent={brain.battery} isLow={isBatteryLow(brain)} />}
        />
      )}
      <BrainInfoSnippet
        label={showBetaLabel ? 'Nimbrel (BETA)' : i18n.t('Nimbrel')}
        value={
          state.updateStep ? i18n.nameOf(state.updateStep) : version === '0.0.0' ? i18n.t('N/A') : version
        }
        isWarning={needsUpdate}
        labelOnlyClickable
        action={handleClickLabelHack}
      />
      <BrainInfoSnippet
        label={i18n.t('Firmware Status')}
        value={firmwareStatus(brain.robotNeedsFirmwareUpdate !== UpdateNeededOptions.Unsure, needsUpdate)}
        isWarning={needsUpdate}
        action={needsUpdate ? leaveFor(updateBrain) : undefined}
      />
    </dl>
  );
}

/** The brain: who it is while one is there, else the ways to it. Over Bluetooth its rows cannot be changed. */
export function BrainInfoUI({
  platform,
  leaveFor,
}: DevicePanelProps & { platform: DownloadPlatformInterface }) {
  const { connection, brainConnected, controllerConnected, needsUserPort, brainData } =
    useStore(controllerStore);
  // The ways to a Mibo brain depend on the project's generation.
  useAppState();
  // False while a connection is still being made, too. In that state the last button below reads
  // Cancel instead of Disconnect.
  const isAway = connection === DeviceConnectionState.Disconnected;
  // The desktop shell opens and closes its ports with the cable.
  const isShellsOwn = PlatformIsDesktop && platform.isUSBConnected;
  // These ways decide both the hint and the buttons. With Bluetooth alone, the hint is to switch
  // the robot on, and the Bluetooth button becomes the main one, labelled Connect.
  const ways = waysTo(platform);
  const hasCable = ways.includes(USB);
  const wayIn = hasCable ? plugInKey() : 'controller.switchOn';
  // The order matters: a controller that is connected without a brain has its own hint, whatever
  // the ways are. Only when there is no controller and no way at all does `whyNoRobots` choose the
  // words.
  const hint = controllerConnected
    ? 'controller.noBrainBehind'
    : ways.length > 0
      ? wayIn
      : whyNoRobots('controller.noSerial');
  const button = (key: TextKey, action: () => unknown, isMain = false) => (
    <PanelButton label={i18n.t(key)} isMain={isMain} onPress={leaveFor(action)} />
  );
  // The rows need `brainData` as well as the connected flag; until both are there, the hint stays.
  // As an example of the buttons, a disconnected brain with both ways, outside the desktop shell,
  // gets a blue Connect for the cable and a grey button for Bluetooth. In the shell the cable
  // button is left out, and a cable connection offers no Disconnect.
  return (
    <section className="device_info" aria-labelledby="brain_info_title">
      <h2 id="brain_info_title">{i18n.t(platform.deviceName)}</h2>
      {brainConnected && brainData ? (
        <BrainRows brain={brainData} platform={platform} leaveFor={leaveFor} />
      ) : (
        <p>{i18n.t(hint, { robot: currentTargetName, platform: currentTargetName })}</p>
      )}
      {isAway && hasBothRobots && <p>{playgroundInstead()}</p>}
      {needsUserPort && <p>{i18n.t('controller.consoleMissing')}</p>}
      {platform.isCalledByNumber && <BLEConnectSnippet leaveFor={leaveFor} />}
      <div className="device_buttons">
        {isAway && hasCable && !PlatformIsDesktop && button('Connect', connectByCable, true)}
        {isAway &&
          ways.includes(BLE) &&
          button(hasCable ? 'controller.useBluetooth' : 'Connect', connectByBluetooth, !hasCable)}
        {needsUserPort && !PlatformIsDesktop && button('controller.connectConsole', connectUserPort, true)}
        {!isAway &&
          !isShellsOwn &&
          button(connection === DeviceConnectionState.Connected ? 'Disconnect' : 'Cancel', disconnect)}
      </div>
    </section>
  );
}
