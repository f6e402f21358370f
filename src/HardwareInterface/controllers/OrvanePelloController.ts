/** The one controller of the construction kit: its commands, its remote control, and getting it ready after it connects. */
import { appState } from '../../AppInfo';
import { MODALCONTROL } from '../../controls/dialogs';
import { inTurn } from '../../controls/dialogs/inTurn';
import { DispatcherEvent } from '../../dispatcher';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { i18n } from '../../i18n';
import { getLogger } from '../../logger';
import { DeviceConnectionState, takesCommands } from '../types/HWEnums';
import { SAFE_DELAY } from './PelloConfigController';
import { PelloRemoteControl } from './PelloRemoteControl';
import { pelloLayout } from './pelloLayout';

const log = getLogger('OrvanePelloController');

/** Milliseconds: how long a calibration may take, how long one usually does, and how often its bar moves. */
const CALIBRATION_LIMIT = 7000;
const USUAL_GYRO_TIME = 2000;
const PROGRESS_INTERVAL = 100;

export class OrvanePelloController extends PelloRemoteControl {
  /** Of this connection, from the moment when it is due. */
  private calibration?: Promise<void>;

  /** From now on a robot that connects gets the project's configuration, and each change of it. */
  protected override listen(): void {
    super.listen();
    const config = this._configController;
    config.addRerozionfigListener();
    config.onUploaded.registerCallback(() => void this.calibrateOnce());
    GlobalEventSystem.on('HWInterface.ConnectionStateChange', (state: DeviceConnectionState) => {
      if (!takesCommands(state)) this.calibration = undefined;
      config.onBrainConnect(state);
    });
    let { tabMode } = appState.getAppState();
    appState.registerEventListener((state) => {
      if (state.tabMode === tabMode) return;
      tabMode = state.tabMode;
      if (tabMode === 'Drive') return;
      this.remoteControlStop();
      // A button that was still held is let go on the ports that it was for.
      void Promise.resolve(this.updating).then(config.onConfigChange);
    });
  }

  /** A drivetrain steers by the gyro, which has to find its rest once after the robot is switched on. */
  private calibrateOnce(): Promise<void> | undefined {
    const isDue = () =>
      !!pelloLayout().drivetrain &&
      takesCommands(this.connectionState) &&
      appState.getAppState().tabMode === 'Code';
    if (!isDue()) return undefined;
    this.calibration ??= inTurn(() => {
      if (isDue()) return this.resetSensorsWithProgress();
      this.calibration = undefined;
      return undefined;
    });
    return this.calibration;
  }

  /** Settles when a program may begin: the robot holds the configuration, has had its pause, and is calibrated. */
  async whenReadyForProgram(): Promise<void> {
    const config = this._configController;
    await this.start();
    await config.ensureCurrentConfig();
    await this.calibrateOnce();
    if (!config.isSafeToSendCommands()) await config.resolveWhenSafeToSendCommands();
    const { eyePower } = pelloLayout();
    if (eyePower !== undefined) await this.setSensorLed(eyePower);
  }

  async resetPelloSensors(progress: (fraction: number) => void): Promise<void> {
    const config = this._configController;
    const began = Date.now();
    const expected = USUAL_GYRO_TIME + (config.isSafeToSendCommands() ? 0 : SAFE_DELAY);
    // The robot does not say how far it is.
    const ticks = setInterval(
      () => progress(Math.min(0.95, (Date.now() - began) / expected)),
      PROGRESS_INTERVAL,
    );
    try {
      progress(0);
      await config.resolveWhenSafeToSendCommands();
      await this.calGyro();
      await this.setHeading(0);
      progress(1);
    } finally {
      clearInterval(ticks);
    }
  }

  /** Settles when its dialog has gone: with the reset, with the robot, or with the watchdog and its alert. */
  resetSensorsWithProgress(): Promise<void> {
    const progress = new DispatcherEvent<number>();
    const dialog = MODALCONTROL.showGenericProgress(i18n.t('Calibrating Pello'), progress);
    return new Promise((resolve) => {
      const end = () => {
        clearTimeout(watchdog);
        stopListening();
        MODALCONTROL.close(dialog);
        resolve();
      };
      const watchdog = setTimeout(() => {
        end();
        MODALCONTROL.alert(i18n.t('Pello Failed calibrating'));
        this.clearMessageQueue();
      }, CALIBRATION_LIMIT);
      const stopListening = GlobalEventSystem.subscribe('HWInterface.ConnectionStateChange', (state) => {
        if (takesCommands(state)) return;
        end();
        const { Connecting, Disconnected } = DeviceConnectionState;
        if (state === Connecting || state === Disconnected)
          MODALCONTROL.alert(i18n.t('pello.lostInCalibration'));
      });
      this.resetPelloSensors((fraction) => progress.fire(fraction)).then(end, (error: unknown) =>
        log.warn('the sensors were not reset', error),
      );
    });
  }
}

export const pelloController = new OrvanePelloController();
