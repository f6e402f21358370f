/** The updates of a small robot: those that a person starts in a browser, and those that a tablet app runs by itself. */
import { MODALCONTROL } from '../../controls/dialogs';
import { ok } from '../../controls/dialogs/buttons';
import type { PelloDibbitInterface } from '../../HardwareInterface/PelloDibbit/PelloDibbitInterface';
import type { ReportUpdate } from '../../HardwareInterface/types/FirmwareUpdate';
import { UpdateNeededOptions, UpdateResultCodes } from '../../HardwareInterface/types/HWEnums';
import { i18n } from '../../i18n';

const { NeedsUpdate } = UpdateNeededOptions;
const { SUCCESS } = UpdateResultCodes;

const needsBootloader = (robot: PelloDibbitInterface) =>
  robot.getRobotInfo()?.robotNeedsBootloaderUpdate === NeedsUpdate;

/** The bootloader goes first, since new firmware may need it. Two updates share the one bar. */
async function updateWhatIsDue(
  robot: PelloDibbitInterface,
  report: ReportUpdate,
): Promise<UpdateResultCodes> {
  if (!needsBootloader(robot)) return robot.updateFirmware(report);
  if (robot.getRobotInfo()?.robotNeedsFirmwareUpdate !== NeedsUpdate) return robot.updateBootloader(report);
  const half =
    (start: number): ReportUpdate =>
    (record) =>
      report({ ...record, percent: start + record.percent / 2 });
  const result = await robot.updateBootloader(half(0));
  return result === SUCCESS ? robot.updateFirmware(half(0.5)) : result;
}

export function startUpdate(robot: PelloDibbitInterface): void {
  const start = () =>
    void MODALCONTROL.startFWUpdateBrain({ updateFirmware: (report) => updateWhatIsDue(robot, report) });
  if (!needsBootloader(robot)) start();
  else
    MODALCONTROL.showBLPrompt(
      i18n.t('robot.bootloaderQuestion'),
      i18n.t('Keep update going'),
      start,
      () => {},
    );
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
