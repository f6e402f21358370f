/** The Drive tab without its view: what is chosen, when the robot is told, and what the controls send. */
import { GlobalEventSystem } from '../../GlobalEventSystem';
import {
  BOOST_TIME,
  DROP_TIME,
  type PelloRemoteControl,
} from '../../HardwareInterface/controllers/PelloRemoteControl';
import { DeviceConnectionState, orvaneDriveStickType } from '../../HardwareInterface/types/HWEnums';
import { getLogger } from '../../logger';
import { createStore } from '../../store';
import type { TextKey } from '../../textKeys';

const log = getLogger('RemoteController');

/** Milliseconds from a connection to the start: the robot says who it is first. */
const START_DELAY = 1000;

export enum JoystickMode {
  Vertical = 0,
  Horizontal = 1,
  BothLeft = 2,
  BothRight = 3,
  None = 4,
}

export enum ArrowDirections {
  Up = 0,
  Down = 1,
  Neutral = 2,
}

export type Side = 'left' | 'right';

interface DriveMode {
  labelKey: TextKey;
  driveType: orvaneDriveStickType;
  /** The sticks on the screen. */
  left: JoystickMode;
  right: JoystickMode;
  /** Each stick on the screen feeds the robot's other one. */
  isCrossed?: boolean;
}

const { Vertical, Horizontal, BothLeft, BothRight, None } = JoystickMode;
const { Tank, Left_Stick, Right_Stick, Split_Stick_Right } = orvaneDriveStickType;

export const driveModes: readonly DriveMode[] = [
  { labelKey: 'Tank Drive', driveType: Tank, left: Vertical, right: Vertical },
  { labelKey: 'Left Arcade', driveType: Left_Stick, left: BothLeft, right: None },
  { labelKey: 'Right Arcade', driveType: Right_Stick, left: None, right: BothRight },
  {
    labelKey: 'Split Arcade',
    driveType: Split_Stick_Right,
    left: Vertical,
    right: Horizontal,
    isCrossed: true,
  },
];

export interface RemoteChoices {
  buttonId: number;
  port2IsMotor: boolean;
  port3IsMotor: boolean;
}

export interface RemoteState extends RemoteChoices {
  /** While it is `configuring` the overlay is shown. */
  phase: 'off' | 'configuring' | 'driving' | 'failed';
  /** The magnet is boosting or letting go. */
  port3Disabled: boolean;
}

export function createRemoteSession(robot: PelloRemoteControl) {
  const store = createStore<RemoteState>({
    buttonId: 0,
    port2IsMotor: false,
    port3IsMotor: false,
    phase: 'off',
    port3Disabled: false,
  });
  let startNeeded = true;
  let startTimer: ReturnType<typeof setTimeout> | undefined;
  /** Rises whenever the robot goes or the tab is left: what was begun before says nothing any more. */
  let round = 0;

  const driveMode = () => driveModes[store.get().buttonId] ?? driveModes[0]!;
  const choices = () => [store.get().port2IsMotor, store.get().port3IsMotor, driveMode().driveType] as const;

  async function configure(how: 'remoteControlStart' | 'remoteControlSendConfig'): Promise<void> {
    const mine = round;
    const sent = choices();
    store.set({ phase: 'configuring' });
    try {
      await robot[how](...sent);
      if (mine !== round) return;
      if (String(sent) === String(choices())) store.set({ phase: 'driving' });
      else await configure('remoteControlSendConfig');
    } catch (error) {
      log.warn('the robot did not take its configuration', error);
      if (mine !== round) return;
      robot.remoteControlStop();
      store.set({ phase: 'failed' });
    }
  }

  function startRemote(): void {
    if (!startNeeded) return;
    startNeeded = false;
    store.set({ phase: 'configuring' });
    startTimer = setTimeout(() => {
      startTimer = undefined;
      void configure('remoteControlStart');
    }, START_DELAY);
  }

  function stopRemote(tellsRobot: boolean): void {
    clearTimeout(startTimer);
    startTimer = undefined;
    startNeeded = true;
    round += 1;
    robot.remoteControlStop(tellsRobot);
    GlobalEventSystem.fireEvent('RemoteControl.LetGo');
    store.set({ phase: 'off' });
  }

  function onConnectionStateChange(state: DeviceConnectionState | undefined): void {
    const { Connected, Disconnected, Connecting, UpdatingFirmware, UpdatingBootloader } =
      DeviceConnectionState;
    if (state === Connected) startRemote();
    else if (state === UpdatingFirmware || state === UpdatingBootloader) stopRemote(false);
    // A start that is still to come waits for the end of whatever the robot does, such as a look at its firmware.
    else if (state === Disconnected || state === Connecting || startTimer !== undefined) stopRemote(true);
  }

  /** Otherwise there is no Stop either. */
  const isDriving = () => store.get().phase === 'driving';

  /** Releases every control and tells the robot at once. Keys that are still held count again after a new press. */
  function release(): void {
    robot.setDefaultUpdateDate();
    GlobalEventSystem.fireEvent('RemoteControl.LetGo');
    if (isDriving()) void robot.remoteControlSendUpdate();
  }

  const motorButton = (direction: ArrowDirections) =>
    direction === ArrowDirections.Neutral ? 'none' : direction === ArrowDirections.Up ? 'green' : 'red';
  const controlMotor = (port: number, direction: ArrowDirections) =>
    robot.remoteControlUpdateMotor(port, direction !== ArrowDirections.Neutral, motorButton(direction));

  function holdMagnetButton(press: (pressed: boolean) => void, time: number): void {
    press(true);
    store.set({ port3Disabled: true });
    setTimeout(() => {
      store.set({ port3Disabled: false });
      press(false);
    }, time);
  }

  return {
    store,
    release,

    /** While the tab is shown. Answers what to call when it is left. */
    open(): () => void {
      const stopListening = GlobalEventSystem.subscribe(
        'HWInterface.ConnectionStateChange',
        onConnectionStateChange,
      );
      // The robot is stopped when the app goes to the background: a stick that is still held must not start it again.
      const stopWatchingApp = GlobalEventSystem.subscribe('NATIVE.appSuspend', release);
      onConnectionStateChange(robot.connectionState);
      return () => {
        stopListening();
        stopWatchingApp();
        stopRemote(true);
      };
    },

    retry(): void {
      stopRemote(true);
      onConnectionStateChange(robot.connectionState);
    },

    choose(choice: Partial<RemoteChoices>): void {
      const before = String(choices());
      store.set(choice);
      if (before === String(choices())) return;
      release();
      if (isDriving()) void configure('remoteControlSendConfig');
    },

    /** From -100 to 100: right and up are positive. */
    moveStick(side: Side, x: number, y: number): void {
      if (!isDriving()) return;
      const fed = (side === 'left') !== !!driveMode().isCrossed ? 'left' : 'right';
      const { updateData } = robot.remoteControlData;
      updateData[`${fed}X`] = x;
      updateData[`${fed}Y`] = y;
    },

    controlPort2(direction: ArrowDirections): void {
      if (!isDriving()) return;
      if (store.get().port2IsMotor) controlMotor(2, direction);
      else {
        robot.setLeftGreenButton(direction === ArrowDirections.Up);
        robot.setLeftRedButton(direction === ArrowDirections.Down);
      }
    },

    controlPort3(direction: ArrowDirections): void {
      const { port3Disabled, port3IsMotor } = store.get();
      if (port3Disabled || !isDriving()) return;
      if (port3IsMotor) controlMotor(3, direction);
      else if (direction === ArrowDirections.Up) holdMagnetButton(robot.setRightGreenButton, BOOST_TIME);
      else if (direction === ArrowDirections.Down) holdMagnetButton(robot.setRightRedButton, DROP_TIME);
    },
  };
}

export type RemoteSession = ReturnType<typeof createRemoteSession>;
