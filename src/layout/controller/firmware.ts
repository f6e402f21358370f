/** Where the window starts the updates of brain and handheld controller, and offers them once for each connection. */
import { whyNoRobots } from '@pelmora/host-detection';
import { MODALCONTROL, type UpdatableRobot } from '../../controls/dialogs';
import { articleAddress, connectingArticle } from '../../controls/dialogs/articles';
import { adviceOverCable } from '../../controls/dialogs/firmware';
import type { DownloadPlatformInterface } from '../../HardwareInterface/DownloadPlatform/DownloadPlatformInterface';
import type { ReportUpdate } from '../../HardwareInterface/types/FirmwareUpdate';
import {
  DeviceConnectionState,
  NimbrelFirmwareChannelType,
  OrvaneDeviceType,
} from '../../HardwareInterface/types/HWEnums';
import { waitms } from '../../helpers';
import { i18n } from '../../i18n';
import { currentLine, robotName } from '../../lines';
import { getLogger } from '../../logger';
import { currentTargetName } from '../../targetPlatform';
import type { TextKey } from '../../textKeys';
import { createUpdateOffer } from '../toolbar/updateOffer';
import {
  brainNeedsUpdate,
  controllerNeedsUpdate,
  controllerStore,
  lookForWaitingHandheld,
} from './controllerLink';

const log = getLogger('controller firmware');
log.setHistoryLogger('Hardware');

const outOfDateKeys: Record<string, TextKey> = {
  Kelda: 'Out of Date Firmware Torra',
  Mibo: 'Out of Date Firmware Mibo',
  Torra: 'Out of Date Firmware Torra',
  Sarvik: 'Out of Date Firmware Sarvik iOS',
};
const OUT_OF_DATE_BRAIN_KEY = outOfDateKeys[robotName] ?? 'Out of Date Firmware Kelda';

/** Set once a trial version was installed: the released one is not offered afterwards. */
let hideFirmwareUpdateModal = false;

/** The window shows the step that runs. Once the try has ended nothing is updated, whatever people are asked then. */
async function followed<T>(report: ReportUpdate, run: (report: ReportUpdate) => Promise<T>): Promise<T> {
  try {
    return await run((record) => {
      controllerStore.set({ updateStep: record.msg });
      report(record);
    });
  } finally {
    controllerStore.set({ updateStep: undefined });
  }
}

const updatable = (platform: DownloadPlatformInterface): UpdatableRobot => ({
  updateFirmware: (report, ask) => followed(report, (each) => platform.updateFirmware(each, ask)),
  updateControllerFirmware: (report, ask, force) =>
    followed(report, (each) => platform.updateControllerFirmware(each, ask, force)),
  forcePythonVMDownload: (report) => platform.forcePythonVMDownload(report),
  adviceFor: adviceOverCable,
});

async function update(start: (robot: UpdatableRobot) => Promise<boolean>): Promise<boolean> {
  const { platform } = controllerStore.get();
  return platform !== undefined && start(updatable(platform));
}

/** Each answers whether the device has its new firmware. */
export async function updateBrain(): Promise<boolean> {
  if (controllerStore.get().platform?.canUpdateFirmware()) return update(MODALCONTROL.startFWUpdateBrain);
  // A first-generation Mibo brain takes firmware from the maker's own utility only.
  if (controllerStore.get().brainData?.deviceType === OrvaneDeviceType.ORVANEMIBO)
    MODALCONTROL.showFirmwareInstructions();
  else MODALCONTROL.alert(i18n.t(OUT_OF_DATE_BRAIN_KEY));
  return false;
}
export async function updateControllerFirmware(force = false): Promise<boolean> {
  const { controllerConnected } = controllerStore.get();
  const isUpdated = await update((robot) => MODALCONTROL.startFWUpdateController(robot, force));
  // A handheld that was connected and has not come back is in its update mode.
  await lookForWaitingHandheld(!isUpdated && controllerConnected);
  return isUpdated;
}

export function recoverController(): void {
  if (!navigator.usb) {
    MODALCONTROL.showWebSerialUpdateError(
      i18n.t(whyNoRobots('firmware.noUsb')),
      undefined,
      articleAddress(connectingArticle),
    );
    return;
  }
  MODALCONTROL.showFirmwareUpdatePrompt(
    i18n.t('controller.recoverQuestion', { platform: currentTargetName }),
    () => updateControllerFirmware(true),
  );
}

export const updatePythonFiles = (): void =>
  MODALCONTROL.showPythonVMSystemFileUpdatePrompt(() => update(MODALCONTROL.startPythonSystemFileUpdate));

let chosenChannel = NimbrelFirmwareChannelType.PUBLIC;

/** The check against the new channel needs no answer here; without the internet it fails. */
export function chooseChannel(channel: NimbrelFirmwareChannelType, skipChecks: boolean): void {
  chosenChannel = channel;
  controllerStore
    .get()
    .platform?.setFirmwareChannel(channel, skipChecks)
    .catch((error: unknown) => log.warn('the firmware could not be checked:', error));
}

/** However it ends, the next update is an ordinary one again: there may be no trial version at all. */
export async function updateBrainToBeta(): Promise<void> {
  const channelBefore = chosenChannel;
  log.info('setting firmware channel to beta');
  chooseChannel(NimbrelFirmwareChannelType.BETA, false);
  hideFirmwareUpdateModal = true;
  try {
    await waitms(1000);
    hideFirmwareUpdateModal = await updateBrain();
    if (!hideFirmwareUpdateModal)
      log.error('Error starting beta firmware update:', 'the brain was not updated');
    await waitms(200);
  } finally {
    chooseChannel(channelBefore, true);
  }
}

const brainQuestions = {
  robot: 'controller.updateRobotQuestion',
  handheld: 'controller.updateHandheldQuestion',
  brain: 'controller.updateBrainQuestion',
} as const;

/** The handheld controller comes first: the brain may be reached through it. */
const updates = [
  {
    question: 'controller.updateHandheldQuestion',
    isDue: () => controllerNeedsUpdate(controllerStore.get()),
    start: () => updateControllerFirmware(),
  },
  {
    question: brainQuestions[currentLine.cableGoesTo ?? 'brain'],
    isDue: () =>
      brainNeedsUpdate(controllerStore.get()) && controllerStore.get().brainData?.canUpdate === true,
    start: updateBrain,
  },
] as const;

/** Answers the check, to be run whenever anything changes. */
export const createControllerOffer = (isBusy: () => boolean): (() => void) =>
  createUpdateOffer(
    updates,
    () => controllerStore.get().connection !== DeviceConnectionState.Disconnected,
    () => hideFirmwareUpdateModal || isBusy() || !!controllerStore.get().updateStep,
  );
