/** The construction kit under a gamepad: it is told the layout once, then gets the sticks and buttons at a fixed rate. */
import { waitms } from '../../helpers';
import { getLogger } from '../../logger';
import { PlatformIsAndroid, PlatformIsIOS } from '../../platformInfo';
import type { PelloDibbitInterface } from '../PelloDibbit/PelloDibbitInterface';
import {
  type DeviceConnectionState,
  orvaneButtonValues,
  orvaneDriveStickType,
  orvanePortConfigFlags,
  orvanePortDeviceID,
} from '../types/HWEnums';
import { CommandRefusedError } from '../types/HWErrors';
import { PelloBrakeMode, PelloCommandController, PelloCommands } from './PelloCommands';
import {
  type ButtonName,
  drivetrainRecords,
  PelloConfigController,
  type PelloControllerButton,
  type PelloControllerConfig,
} from './PelloConfigController';
import { pelloLayout } from './pelloLayout';
import { pelloUnits } from './pelloUnits';

const log = getLogger('PelloRemoteControl');

const { Bumper, Magnet, Motor } = orvanePortDeviceID;
const { F_UP, F_DOWN, E_UP, E_DOWN } = orvaneButtonValues;
const { setSwitchLED, magBoost, magDrop, spin, stopMotor, noCommand } = PelloCommands;

/** Milliseconds for which a button boosts the magnet, and lets go. */
export const BOOST_TIME = 500;
export const DROP_TIME = 1000;
const SETTLE_TIME = 200;
const updatePeriod = () => (PlatformIsAndroid ? 150 : PlatformIsIOS ? 100 : 185);

/** Sticks run from -100 to 100: right and forward are positive. */
export interface PelloControllerUpdate {
  leftX: number;
  leftY: number;
  rightX: number;
  rightY: number;
  /** By `orvaneButtonValues`. */
  buttons: boolean[];
}

export interface PelloRemoteControlData {
  /** These six are for a view to note the devices' values in. They are not sent: the robot goes by `updateData`. */
  leftMotor: number;
  rightMotor: number;
  motor2: number;
  motor3: number;
  bumperColor: 'green' | 'red' | undefined;
  magnetState: 'boost' | 'drop' | undefined;
  controllerConfig: PelloControllerConfig;
  updateData: PelloControllerUpdate;
  port2Device: orvanePortDeviceID;
  port3Device: orvanePortDeviceID;
  /** No updates go out meanwhile. */
  sendingConfig: boolean;
}

const button = (
  buttonValue: orvaneButtonValues,
  device: orvanePortDeviceID,
  buttonCommand: string,
  releaseCommand: string = noCommand,
): PelloControllerButton => ({ buttonValue, buttonCommand, releaseCommand, device });

const motorButton = (value: orvaneButtonValues, port: number, sign: number) =>
  button(
    value,
    Motor,
    `${spin} ${port} ${sign * pelloUnits.motorVelocity}`,
    `${stopMotor} ${port} ${PelloBrakeMode.Hold}`,
  );
const lightButton = (value: orvaneButtonValues, power: number) =>
  button(value, Bumper, `${setSwitchLED} 1 ${power}`, `${setSwitchLED} 1 0`);

const controllerConfigFor = (
  port2IsMotor = false,
  port3IsMotor = false,
  driveMode = orvaneDriveStickType.Tank,
): PelloControllerConfig => ({
  leftGreenButton: port2IsMotor ? motorButton(F_UP, 1, 1) : lightButton(F_UP, 100),
  leftRedButton: port2IsMotor ? motorButton(F_DOWN, 1, -1) : lightButton(F_DOWN, -100),
  rightGreenButton: port3IsMotor
    ? motorButton(E_UP, 2, 1)
    : button(E_UP, Magnet, `${magBoost} 2 ${BOOST_TIME}`),
  rightRedButton: port3IsMotor
    ? motorButton(E_DOWN, 2, -1)
    : button(E_DOWN, Magnet, `${magDrop} 2 ${DROP_TIME}`),
  driveMode,
});

const atRest = (): PelloControllerUpdate => ({
  leftX: 0,
  leftY: 0,
  rightX: 0,
  rightY: 0,
  buttons: Array(8).fill(false),
});

const defaults = () => ({
  leftMotor: 0,
  rightMotor: 0,
  motor2: 0,
  motor3: 0,
  bumperColor: undefined,
  magnetState: undefined,
  controllerConfig: controllerConfigFor(),
  updateData: atRest(),
  port2Device: Bumper,
  port3Device: Magnet,
});

export abstract class PelloRemoteControl extends PelloCommandController {
  readonly _configController: PelloConfigController = new PelloConfigController(this);
  readonly remoteControlData: PelloRemoteControlData = { ...defaults(), sendingConfig: false };
  remoteControlActive = false;
  remoteControlTimer?: ReturnType<typeof setInterval>;
  /** Rises with each start and stop: a start that has been overtaken begins no updates. */
  private session = 0;
  private isUpdateDue = false;
  protected updating?: Promise<void>;

  /** Nothing while there is no link. */
  get connectionState(): DeviceConnectionState | undefined {
    return this.link?.connectionState;
  }

  remoteControlReset(): void {
    Object.assign(this.remoteControlData, defaults());
  }

  setDefaultControllerConfig(): void {
    this.remoteControlData.controllerConfig = controllerConfigFor();
  }

  setDefaultUpdateDate(): void {
    this.remoteControlData.updateData = atRest();
  }

  async remoteControlStart(port2IsMotor: boolean, port3IsMotor: boolean, driveMode: orvaneDriveStickType) {
    const session = ++this.session;
    this.remoteControlActive = true;
    this.remoteControlData.sendingConfig = true;
    try {
      await this.sendPorts(port2IsMotor, port3IsMotor, true);
      await this.remoteControlSendConfig(port2IsMotor, port3IsMotor, driveMode);
      await waitms(SETTLE_TIME);
      await this._configController.resolveWhenSafeToSendCommands();
    } finally {
      if (session === this.session) this.remoteControlData.sendingConfig = false;
    }
    if (session !== this.session) return;
    clearInterval(this.remoteControlTimer);
    this.remoteControlTimer = setInterval(() => void this.remoteControlSendUpdate(), updatePeriod());
  }

  /** The robot is told to stand still, unless it is busy with an update: then `tellsRobot` is false. */
  remoteControlStop(tellsRobot = true): void {
    const wasActive = this.remoteControlActive;
    this.session += 1;
    this.remoteControlActive = false;
    this.remoteControlData.sendingConfig = false;
    clearInterval(this.remoteControlTimer);
    this.remoteControlTimer = undefined;
    this.setDefaultUpdateDate();
    // An update that is still due tells the robot to stand still, too: whoever stops it again must not withdraw that.
    if (!tellsRobot) this.isUpdateDue = false;
    else if (wasActive && this.link?.connected) void this.remoteControlSendUpdate();
  }

  /** Ports are sent only when they change, since the robot needs its pause after them. */
  async remoteControlSendConfig(
    port2IsMotor: boolean,
    port3IsMotor: boolean,
    driveMode: orvaneDriveStickType,
  ) {
    const data = this.remoteControlData;
    const isSent = await this.sendPorts(port2IsMotor, port3IsMotor, false);
    data.controllerConfig = controllerConfigFor(port2IsMotor, port3IsMotor, driveMode);
    await this._configController.sendControllerConfigWithTimeout(data.controllerConfig);
    if (isSent) await this._configController.resolveWhenSafeToSendCommands();
  }

  sendDefaultControllerConfig(): Promise<void> {
    return this.remoteControlSendConfig(false, false, orvaneDriveStickType.Tank);
  }

  private async sendPorts(
    port2IsMotor: boolean,
    port3IsMotor: boolean,
    withWheels: boolean,
  ): Promise<boolean> {
    const data = this.remoteControlData;
    const wanted = { port2Device: port2IsMotor ? Motor : Bumper, port3Device: port3IsMotor ? Motor : Magnet };
    if (!withWheels && wanted.port2Device === data.port2Device && wanted.port3Device === data.port3Device)
      return false;
    if (withWheels) {
      // The wheels are on ports 1 and 4. Which of them is the left one, only the project can say.
      const { left, right } = pelloLayout().drivetrain ?? {};
      const isMirrored = left === 3 && right === 0;
      await this._configController.sendDeviceConfig(
        isMirrored ? drivetrainRecords(3, 0) : drivetrainRecords(0, 3),
      );
    }
    Object.assign(data, wanted);
    await this.remoteControlSendPort2and3Config();
    return true;
  }

  async remoteControlSendPort2and3Config(): Promise<void> {
    const { port2Device, port3Device } = this.remoteControlData;
    const drivetrainSide = orvanePortConfigFlags.FLAG_ENABLED;
    await this._configController.sendDeviceConfig([
      { port: 1, device: port2Device, drivetrainSide },
      { port: 2, device: port3Device, drivetrainSide },
    ]);
    log.info('the records of ports 2 and 3 have been sent');
  }

  /** Fails when the robot refuses the message, or never answers it. */
  private async whileActive(message: (link: PelloDibbitInterface) => Promise<boolean>): Promise<void> {
    if (!this.remoteControlActive || (await this.withLink(message))) return;
    throw new CommandRefusedError('the layout of the gamepad');
  }

  setControllerDriveMode(driveMode: orvaneDriveStickType, driveSensi = 50, turnSensi = 25): Promise<void> {
    return this.whileActive((link) => link.sendControllerJoystickPreset(driveMode, driveSensi, turnSensi));
  }

  setControllerButtonCommand(command: string, button: orvaneButtonValues, whenPressed = true): Promise<void> {
    return this.whileActive((link) => link.sendControllerButton(command, button, whenPressed));
  }

  saveControllerConfig(): Promise<void> {
    return this.whileActive((link) => link.saveControllerConfig());
  }

  /**
   * A robot must follow the sticks, so no update waits behind another: while one is under way, the next is put together when
   * that has arrived. Settles when the robot has the state of this moment or a newer one. A lost update needs no repair.
   */
  remoteControlSendUpdate(): Promise<void> {
    if (this.remoteControlData.sendingConfig) return Promise.resolve();
    this.isUpdateDue = true;
    this.updating ??= this.sendUpdates().finally(() => {
      this.updating = undefined;
    });
    return this.updating;
  }

  private async sendUpdates(): Promise<void> {
    while (this.isUpdateDue) {
      this.isUpdateDue = false;
      const { leftX, leftY, rightX, rightY, buttons } = this.remoteControlData.updateData;
      await this.link?.sendControllerValues(leftX, leftY, rightX, rightY, buttons).catch(() => {});
    }
  }

  private setButton(name: ButtonName, pressed: boolean): void {
    const { updateData, controllerConfig } = this.remoteControlData;
    updateData.buttons[controllerConfig[name].buttonValue] = pressed;
  }

  setLeftGreenButton = (pressed: boolean) => this.setButton('leftGreenButton', pressed);
  setLeftRedButton = (pressed: boolean) => this.setButton('leftRedButton', pressed);
  setRightGreenButton = (pressed: boolean) => this.setButton('rightGreenButton', pressed);
  setRightRedButton = (pressed: boolean) => this.setButton('rightRedButton', pressed);

  /** `motor` is the number on the robot: 2 or 3. */
  remoteControlUpdateMotor(motor: number, pressed: boolean, color: 'green' | 'red' | 'none'): void {
    const side = motor === 2 ? 'left' : 'right';
    this.setButton(`${side}GreenButton`, color === 'red' ? !pressed : pressed);
    this.setButton(`${side}RedButton`, color === 'green' ? !pressed : pressed);
  }
}
