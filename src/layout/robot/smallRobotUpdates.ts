/** The updates of a small robot: those that a person starts in a browser, and those that a tablet app runs by itself. */
import { MODALCONTROL } from '../../controls/dialogs';
import { ok } from '../../controls/dialogs/buttons';
import type {
  PelloDibbitInterface,
  UpdateKind,
} from '../../HardwareInterface/PelloDibbit/PelloDibbitInterface';
import { UpdateNeededOptions, UpdateResultCodes } from '../../HardwareInterface/types/HWEnums';
import type { RobotInfo } from '../../HardwareInterface/types/RobotInfo';
import { i18n } from '../../i18n';
import { PlatformIsAndroid, PlatformIsIOS } from '../../platformInfo';
import { targetIsPello } from '../../targetPlatform';

const { NeedsUpdate } = UpdateNeededOptions;
const { SUCCESS } = UpdateResultCodes;

/** Says what is new. Firmware that had to wait for the bootloader is offered at once. */
function install(robot: PelloDibbitInterface, kind: UpdateKind): void {
  // Afterwards nobody may know, where the server has gone.
  const isFirmwareNext =
    kind === 'bootloader' && robot.getRobotInfo()?.robotNeedsFirmwareUpdate === NeedsUpdate;
  void MODALCONTROL.startFWUpdateBrain({
    updateFirmware: (report) =>
      kind === 'firmware' ? robot.updateFirmware(report) : robot.updateBootloader(report),
    tellDone() {
      if (!robot.isBrainConnected()) MODALCONTROL.alert(i18n.t('robot.updatedButAway'));
      else if (isFirmwareNext)
        MODALCONTROL.showFirmwareUpdatePrompt(i18n.t('robot.softwareNext'), () => install(robot, 'firmware'));
      else MODALCONTROL.alert(i18n.t('Update done'));
    },
  });
}

/** The bootloader goes first, since new firmware may need it. */
export function startUpdate(robot: PelloDibbitInterface): void {
  if (robot.getRobotInfo()?.robotNeedsBootloaderUpdate !== NeedsUpdate) {
    install(robot, 'firmware');
    return;
  }
  const start = () => install(robot, 'bootloader');
  MODALCONTROL.showBLPrompt(i18n.t('robot.bootloaderQuestion'), i18n.t('Keep update going'), start, () => {});
}

/** The page cannot update this robot: says who can. */
export function explainNoUpdate(info: RobotInfo | undefined): void {
  const isTooOld = info?.canUpdate === false && info.robotNeedsBootloaderUpdate === NeedsUpdate;
  if (PlatformIsAndroid || PlatformIsIOS) MODALCONTROL.alert(i18n.t('host.robotUpdates'));
  else if (targetIsPello && isTooOld) MODALCONTROL.showPelloOutOfDate();
  else MODALCONTROL.alert(i18n.t('Out of Date Firmware Kelda'));
}

/** Nobody is asked there, so people must at least see what goes on, and how it ended. */
export function showHostUpdates(robot: PelloDibbitInterface): void {
  robot.onHostUpdateEvent.registerCallback(async ({ kind, ended }) => {
    const product = robot.getRobotInfo()?.deviceType ?? 0;
    const message = i18n.t(robot.firmwareUpdateMessage[kind]);
    const dialog = MODALCONTROL.showPelloUpdateProgress(robot.onUpdateProgressEvent, message);
    const result = await ended;
    MODALCONTROL.close(dialog);
    if (result !== SUCCESS) MODALCONTROL.showUpdateFailed(product);
    else MODALCONTROL.renderPrompt({ message: i18n.t('Update done'), buttons: [ok()], closeOnClick: true });
  });
}
