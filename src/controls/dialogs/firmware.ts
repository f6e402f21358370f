/**
 * Firmware updates, wherever they are started from. A starter shows the progress, tells a failure and offers another try.
 * Its promise never fails: it answers, once the update is over, whether the robot has its new firmware. Only the arm's
 * fails in place of answering no.
 */
import { askBeforeLeaving } from '@pelmora/basics';
import { whyNoRobots } from '@pelmora/host-detection';
import { DispatcherEvent } from '../../dispatcher';
import type { AskReconnect } from '../../HardwareInterface/types/FirmwareUpdate';
import { i18n } from '../../i18n';
import { getLogger } from '../../logger';
import type { TextKey } from '../../textKeys';
import { createPort } from '../port';
import type { ReconnectRequest, UpdateProgress } from './bodies';
import { accept, decline, ok } from './buttons';
import type { DialogHost } from './host';
import type { createProgressDialogs } from './progress';

const log = getLogger('firmware update');

export type { AskReconnect };

/**
 * What the starters need of the platform interface. Each operation fails with the reason when the update fails; a
 * result code other than 0 and the answer false count as failures too.
 */
export interface UpdatableRobot {
  updateFirmware(
    onProgress: (progress: UpdateProgress) => void,
    askReconnect: AskReconnect,
  ): Promise<unknown>;
  updateControllerFirmware?(
    onProgress: (progress: UpdateProgress) => void,
    askReconnect: AskReconnect,
    force: boolean,
  ): Promise<unknown>;
  forcePythonVMDownload?(onProgress: (record: { progress: number }) => void): Promise<boolean>;
  /** The key of the text that says what to do about a failure. Without it, the advice is for a robot on Bluetooth. */
  adviceFor?(error: unknown): TextKey;
  /** Says what is new, in place of the usual sentence, and may offer what comes next. */
  tellDone?(): void;
}

/** The workcell arm's updater. */
export interface ArmUpdater {
  /** The next firmware that is loaded is the older one. */
  downgradeMode: boolean;
  loadFirmware(): Promise<unknown>;
  update(onProgress: (progress: UpdateProgress) => void, askReconnect: AskReconnect): Promise<unknown>;
}
export const armUpdaterPort = createPort<ArmUpdater>();

/** By the name of the failure. For all others the way to the robot is the first thing to look at. */
const advice: Record<string, TextKey> = {
  FirmwarePackageError: 'firmware.noPackage',
  NoTrialVersionError: 'firmware.noTrial',
  WebUSBUnsupportedError: whyNoRobots('firmware.noUsb'),
  UpdateCanceled: 'firmware.cancelled',
};
const adviceOver = (otherwise: TextKey) => (error: unknown) =>
  (error instanceof Error && advice[error.name]) || otherwise;
export const adviceOverCable = adviceOver('firmware.checkCable');
const adviceOverBluetooth = adviceOver('Update failed advice');

const wentWell = (result: unknown) => result === undefined || result === true || result === 0;

type Progress = ReturnType<typeof createProgressDialogs>;
type ShowUpdate = Progress['showWebBrainUpdateProgress'];

export const createFirmwareDialogs = (host: DialogHost, progress: Progress) => {
  const question = (message: string, label: string, callback: () => unknown): void => {
    host.renderPrompt({
      message,
      buttons: [decline(i18n.t('Not now')), accept(label, () => void callback())],
    });
  };

  const askToTryAgain = (message: TextKey): Promise<boolean> =>
    new Promise((resolve) => {
      host.renderPrompt({
        title: i18n.t('The update did not work'),
        message: i18n.t(message),
        buttons: [
          decline(i18n.t('Close'), () => resolve(false)),
          accept(i18n.t('Try again'), () => resolve(true)),
        ],
        onGone: () => resolve(false),
      });
    });

  /** One attempt after the other until one succeeds or the person has had enough. */
  async function attempt(
    run: () => Promise<unknown>,
    { adviceFor = adviceOverBluetooth, tellDone }: Pick<UpdatableRobot, 'adviceFor' | 'tellDone'>,
    done: TextKey = 'Update done',
  ): Promise<boolean> {
    let failure: unknown;
    do {
      try {
        failure = await run();
        if (wentWell(failure)) {
          if (tellDone) tellDone();
          else host.renderPrompt({ message: i18n.t(done), buttons: [ok()], closeOnClick: true });
          return true;
        }
      } catch (error) {
        log.error('the update failed:', error);
        failure = error;
      }
    } while (await askToTryAgain(adviceFor(failure)));
    return false;
  }

  /** Shows the progress dialog while the operation runs, and joins its questions to the dialog's answers. */
  const withDialog =
    (
      show: ShowUpdate,
      operation: (report: (record: UpdateProgress) => void, ask: AskReconnect) => Promise<unknown>,
    ) =>
    async (): Promise<unknown> => {
      const progressEvent = new DispatcherEvent<UpdateProgress>();
      const reconnectEvent = new DispatcherEvent<ReconnectRequest>();
      let answer: ((goOn: boolean) => void) | undefined;
      const dialog = show(progressEvent, reconnectEvent, (goOn) => {
        answer?.(goOn);
        answer = undefined;
      });
      // Until its first report the dialog would offer to close.
      progressEvent.fire({ state: 0, percent: -1, msg: '' });
      // A tab that is closed in the middle leaves the robot with half a firmware.
      const stopAsking = askBeforeLeaving(() => true);
      try {
        return await operation(
          (record) => progressEvent.fire(record),
          (request) =>
            new Promise((resolve) => {
              if (host.store.get().dialog?.id !== dialog) return resolve(false);
              answer = resolve;
              reconnectEvent.fire(request);
            }),
        );
      } finally {
        stopAsking();
        host.close(dialog);
      }
    };

  return {
    /** The message is translated already. The callback runs only when the person agrees. */
    showFirmwareUpdatePrompt: (message: string, callback: () => unknown): void =>
      question(message, i18n.t('Update now'), callback),

    showPythonVMSystemFileUpdatePrompt: (callback: () => unknown): void =>
      question(i18n.t('Python files question'), i18n.t('Install'), callback),

    startFWUpdateBrain: (robot: UpdatableRobot): Promise<boolean> =>
      attempt(
        withDialog(progress.showWebBrainUpdateProgress, (report, ask) => robot.updateFirmware(report, ask)),
        robot,
      ),

    /** `force` also installs a firmware that the controller has already. */
    startFWUpdateController: (robot: UpdatableRobot, force = false): Promise<boolean> =>
      attempt(
        withDialog(progress.showWebControllerUpdateProgress, async (report, ask) => {
          if (!robot.updateControllerFirmware) throw new Error('this robot has no handheld controller');
          return robot.updateControllerFirmware(report, ask, force);
        }),
        robot,
        'firmware.controllerDone',
      ),

    /** A downgrade that fails must not stay: the next ordinary update would install the old firmware. */
    async startFWUpdateWendal(): Promise<void> {
      const arm = armUpdaterPort.current;
      if (!arm) throw new Error('this line has no arm');
      const run = withDialog(progress.showArmUpdateProgress, (report, ask) => arm.update(report, ask));
      if (await attempt(run, { adviceFor: adviceOverCable }, 'arm.updateDone')) return;
      arm.downgradeMode = false;
      throw new Error('the arm has not been updated');
    },

    startPythonSystemFileUpdate: (robot: UpdatableRobot): Promise<boolean> =>
      attempt(async () => {
        if (!robot.forcePythonVMDownload) throw new Error('this robot takes no Python files');
        const event = new DispatcherEvent<{ progress: number }>();
        const dialog = progress.showPythonFilesUpdateProgress(event);
        try {
          return await robot.forcePythonVMDownload((record) => event.fire(record));
        } finally {
          host.close(dialog);
        }
      }, robot),
  };
};
