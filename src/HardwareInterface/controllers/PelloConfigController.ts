/** Tells the construction kit what is on its ports, and knows when it takes commands again after that. */
import { RerozIonfigManager } from '@pelmora/robot-config';
import { Mutex } from 'async-mutex';
import { appState } from '../../AppInfo';
import { MODALCONTROL } from '../../controls/dialogs';
import { inTurn } from '../../controls/dialogs/inTurn';
import { DispatcherEvent } from '../../dispatcher';
import { waitms } from '../../helpers';
import { i18n } from '../../i18n';
import { getLogger } from '../../logger';
import type { PelloDibbitInterface } from '../PelloDibbit/PelloDibbitInterface';
import {
  DeviceConnectionState,
  type orvaneButtonValues,
  type orvaneDriveStickType,
  orvanePortConfigFlags,
  orvanePortDeviceID,
  takesCommands,
} from '../types/HWEnums';
import { type PelloLayout, PORT_COUNT, pelloLayout } from './pelloLayout';

const log = getLogger('PelloConfigController');

/** Milliseconds: after each port's record, and after the last one until the robot takes commands again. */
const RECORD_GAP = 25;
export const SAFE_DELAY = 3100;
const SAFE_CHECK_INTERVAL = 100;
const SAFE_LIMIT = 10_000;
const CONTROLLER_CONFIG_LIMIT = 20_000;
const LISTENER_RETRY = 500;

export interface PelloPortConfig {
  port: number;
  device: orvanePortDeviceID;
  /** Bits of `orvanePortConfigFlags`. */
  drivetrainSide: number;
}

export interface PelloControllerButton {
  buttonValue: orvaneButtonValues;
  /** Lines that the robot runs when the button goes down and up; "NONE" for none. */
  buttonCommand: string;
  releaseCommand: string;
  device: orvanePortDeviceID;
}

const buttonNames = ['leftGreenButton', 'leftRedButton', 'rightGreenButton', 'rightRedButton'] as const;
export type ButtonName = (typeof buttonNames)[number];

export type PelloControllerConfig = Record<ButtonName, PelloControllerButton> & {
  driveMode: orvaneDriveStickType;
};

/** What the upload asks of the live controller, whose turns on the link it shares. */
export interface ConfigTarget {
  readonly connectionState: DeviceConnectionState | undefined;
  withLink<Result>(message: (link: PelloDibbitInterface) => Promise<Result>): Promise<Result>;
  setControllerDriveMode(driveMode: orvaneDriveStickType): Promise<void>;
  setControllerButtonCommand(
    command: string,
    button: orvaneButtonValues,
    whenPressed?: boolean,
  ): Promise<void>;
  saveControllerConfig(): Promise<void>;
}

const { FLAG_ENABLED, FLAG_DRV_LEFT, FLAG_DRV_RIGHT } = orvanePortConfigFlags;
const deviceIds = {
  motor: orvanePortDeviceID.Motor,
  bumper: orvanePortDeviceID.Bumper,
  magnet: orvanePortDeviceID.Magnet,
};

export const drivetrainRecords = (left: number, right: number): PelloPortConfig[] => [
  { port: left, device: orvanePortDeviceID.DriveTrain, drivetrainSide: FLAG_ENABLED | FLAG_DRV_LEFT },
  { port: right, device: orvanePortDeviceID.DriveTrain, drivetrainSide: FLAG_ENABLED | FLAG_DRV_RIGHT },
];

/** All four ports: an empty one must forget what an earlier project had there. */
function portRecords({ drivetrain, devices }: PelloLayout): PelloPortConfig[] {
  const used = [
    ...(drivetrain ? drivetrainRecords(drivetrain.left, drivetrain.right) : []),
    ...devices.map(({ kind, port }) => ({
      port,
      device: deviceIds[kind],
      drivetrainSide: FLAG_ENABLED,
    })),
  ];
  return Array.from(
    { length: PORT_COUNT },
    (_, port) =>
      used.find((record) => record.port === port) ?? {
        port,
        device: orvanePortDeviceID.Unknown,
        drivetrainSide: 0,
      },
  );
}

const isOnDriveTab = () => appState.getAppState().tabMode === 'Drive';

export class PelloConfigController {
  /** The project's configuration is about to be sent, and it has been. */
  readonly onUploadBegins = new DispatcherEvent();
  readonly onUploaded = new DispatcherEvent();
  private safeToSend = true;
  private delayTimer?: ReturnType<typeof setTimeout>;
  private readonly uploads = new Mutex();
  /** The records of the project's configuration that the robot holds or is being sent, as text. */
  private held?: string;

  constructor(private readonly robot: ConfigTarget) {}

  addRerozionfigListener(retryLimit = 3): void {
    try {
      RerozIonfigManager.addDeviceChangeListener(this.onConfigChange);
    } catch (error) {
      log.error(`the configuration cannot be followed; tries left: ${retryLimit - 1}`, error);
      if (retryLimit > 0) setTimeout(() => this.addRerozionfigListener(retryLimit - 1), LISTENER_RETRY);
    }
  }

  /** Also called on the way back from the Drive tab. A new name for a device is nothing to the robot. */
  readonly onConfigChange = (): void => {
    this.ensureCurrentConfig().catch((error: unknown) => log.warn('the configuration was not sent', error));
  };

  onBrainConnect(state: DeviceConnectionState): void {
    // A firmware check ends here too. The robot still has its configuration then, and its pause goes on.
    if (takesCommands(state) && this.held !== undefined) return;
    this.safeToSend = true;
    this.held = undefined;
    if (state === DeviceConnectionState.Connected && !isOnDriveTab()) setTimeout(this.onConfigChange);
  }

  /** Settles once the robot holds the project's configuration, unless there is no robot or the Drive tab has it. */
  async ensureCurrentConfig(): Promise<void> {
    if (!takesCommands(this.robot.connectionState) || isOnDriveTab()) return;
    if (this.held === JSON.stringify(portRecords(pelloLayout()))) await this.uploads.waitForUnlock();
    else await this.sendCurrentConfigToBrain();
  }

  async sendCurrentConfigToBrain(): Promise<void> {
    log.info('sending the current configuration');
    const records = portRecords(pelloLayout());
    const text = JSON.stringify(records);
    this.onUploadBegins.fire();
    const sent = this.sendDeviceConfig(records);
    this.held = text;
    try {
      await sent;
    } catch (error) {
      if (this.held === text) this.held = undefined;
      throw error;
    }
    this.onUploaded.fire();
  }

  sendDeviceConfig(configs: readonly PelloPortConfig[]): Promise<void> {
    log.info(`sending ${configs.length} port records`);
    this.held = undefined;
    return this.uploads.runExclusive(async () => {
      for (const { port, device, drivetrainSide } of configs) {
        if (this.robot.connectionState !== undefined) {
          await this.robot.withLink((link) => link.setConfigForPort(port, device, drivetrainSide));
        }
        await waitms(RECORD_GAP);
      }
      this.resetDelayTimer();
    });
  }

  resetDelayTimer(): void {
    this.safeToSend = false;
    clearTimeout(this.delayTimer);
    this.delayTimer = setTimeout(() => {
      this.safeToSend = true;
      this.delayTimer = undefined;
    }, SAFE_DELAY);
  }

  isSafeToSendCommands(): boolean {
    return this.safeToSend;
  }

  async resolveWhenSafeToSendCommands(): Promise<void> {
    const deadline = Date.now() + SAFE_LIMIT;
    do {
      await waitms(SAFE_CHECK_INTERVAL);
      if (this.safeToSend) return;
    } while (Date.now() < deadline);
    throw new Error('The robot did not become ready for commands');
  }

  async sendControllerConfig(config: PelloControllerConfig): Promise<void> {
    await this.robot.setControllerDriveMode(config.driveMode);
    for (const name of buttonNames) {
      const { buttonValue, buttonCommand, releaseCommand } = config[name];
      await this.robot.setControllerButtonCommand(buttonCommand, buttonValue, true);
      await this.robot.setControllerButtonCommand(releaseCommand, buttonValue, false);
    }
    await this.robot.saveControllerConfig();
  }

  sendControllerConfigWithTimeout(config: PelloControllerConfig): Promise<void> {
    return new Promise((resolve, reject) => {
      const timer = setTimeout(() => {
        const state = this.robot.connectionState;
        if (
          state === DeviceConnectionState.UpdatingFirmware ||
          state === DeviceConnectionState.UpdatingBootloader
        ) {
          resolve();
          return;
        }
        void inTurn(() => MODALCONTROL.alert(i18n.t('Controller Config Timeout')));
        log.warn('sending config timed out');
        reject(new Error('Sending config timed out'));
      }, CONTROLLER_CONFIG_LIMIT);
      this.sendControllerConfig(config)
        .then(resolve, reject)
        .finally(() => clearTimeout(timer));
    });
  }
}
