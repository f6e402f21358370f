/** Joins the window to a small robot on Bluetooth, which runs its programs live: connecting, parting, reports and updates. */
import type { LiveLink } from '../../BlockVM/blockRunner';
import { MODALCONTROL } from '../../controls/dialogs';
import { ROBOT_TOOLBAR_CONTROL } from '../../controls/toolbar';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { getInterface, untilInterfaceIsLoaded } from '../../HardwareInterface/HWInterface';
import type { PelloDibbitInterface } from '../../HardwareInterface/PelloDibbit/PelloDibbitInterface';
import type { SmallRobotStatus } from '../../HardwareInterface/PelloDibbit/status';
import { DeviceConnectionState, UpdateNeededOptions } from '../../HardwareInterface/types/HWEnums';
import type { RobotInfo } from '../../HardwareInterface/types/RobotInfo';
import { waitms } from '../../helpers';
import { i18n } from '../../i18n';
import { getLogger } from '../../logger';
import { currentTargetName } from '../../targetPlatform';
import { tellNoRobot } from '../tellNoRobot';
import { runControl } from '../toolbar/runs';
import { createUpdateOffer } from '../toolbar/updateOffer';
import { isReady, isThere, robotStore, showConnection, showRobotInfo } from './robotLink';
import { explainNoUpdate, showHostUpdates, startUpdate } from './smallRobotUpdates';

const log = getLogger('smallRobot');
log.setHistoryLogger('Hardware');

/** Held from the start: browsers show their list of robots only when it is asked for inside the click itself. */
let robot: PelloDibbitInterface | undefined;
/** A robot that somebody has asked for, until it is ready or will not come. */
let arrival: Promise<boolean> | undefined;
/** The person ended the connection: the robot is not lost. */
let isParting = false;

/** In milliseconds. A connected robot reports what it is within moments; after this time it counts as silent. */
const introductionLimit = 8000;

/** Settles when the robot can take a program, has gone again, or says nothing. */
const robotIsReady = (): Promise<boolean> =>
  new Promise((resolve) => {
    const finish = (answer: boolean) => {
      clearTimeout(timer);
      stopListening();
      resolve(answer);
    };
    const look = () => {
      if (isReady() || !isThere(robotStore.get().connection)) finish(isReady());
    };
    const timer = setTimeout(() => finish(false), introductionLimit);
    const stopListening = robotStore.subscribe(look);
    look();
  });

async function arrive(from: PelloDibbitInterface): Promise<boolean> {
  if (!(await from.openConnection())) return false;
  if (await robotIsReady()) return true;
  if (isThere(robotStore.get().connection)) throw new Error('Robot does not answer');
  return false;
}

async function holdRobot(): Promise<void> {
  // Only the lines of the small robots come here.
  const found = (await getInterface()) as PelloDibbitInterface | undefined;
  if (found && found !== robot) showHostUpdates(found);
  robot = found;
}

/** Browsers take a click for five seconds as leave to show their list of robots; loading may use up most of them. */
const loadingLimit = 4000;

async function robotInTime(): Promise<PelloDibbitInterface | undefined> {
  const loading = holdRobot().catch((error: unknown) =>
    log.warn('the robot link could not be loaded', error),
  );
  await Promise.race([loading, waitms(loadingLimit)]);
  return robot;
}

/** Tells why there is no robot. Errors of the robot's link carry the key of a text for people. */
function explainRobotError(error: unknown): void {
  log.warn(error);
  const key = error instanceof Error ? error.message : '';
  tellNoRobot(i18n.exists(key) ? key : 'Robot does not answer');
}

/**
 * Lets the person choose a robot; answers whether it is there. `whenNoneCame` runs when none was chosen, or it was sent away
 * again. Must be called inside a click.
 */
export async function connectRobot(whenNoneCame?: () => void): Promise<boolean> {
  const found = robot ?? (await robotInTime());
  if (!found) {
    explainRobotError(new Error('robot.notReady'));
    return false;
  }
  // The robot that was chosen a moment ago is on its way. Choosing again would send it back.
  const isChosen = robotStore.get().connection === DeviceConnectionState.Connecting;
  const asked = (isChosen && arrival) || arrive(found);
  arrival = asked;
  try {
    if (await asked) return true;
    whenNoneCame?.();
  } catch (error) {
    explainRobotError(error);
  } finally {
    if (arrival === asked) arrival = undefined;
  }
  return false;
}

export async function disconnectRobot(): Promise<void> {
  isParting = true;
  // Otherwise the program would end because its robot is gone, and say so.
  ROBOT_TOOLBAR_CONTROL.stopProject();
  try {
    await robot?.closeConnection();
  } catch (error) {
    log.warn('the connection did not close well:', error);
  } finally {
    isParting = false;
  }
}

export function updateRobot(): void {
  // The update looks for a robot that was lost while somebody was asked.
  if (robot && (robot.canUpdateFirmware() || !robot.isBrainConnected())) {
    // Otherwise the program would end because its robot is gone, and say so.
    ROBOT_TOOLBAR_CONTROL.stopProject();
    startUpdate(robot);
  } else explainNoUpdate(robot?.getRobotInfo());
}

/** Makes the connected robot show itself among those of the class. */
export function locateRobot(): void {
  robot?.locateDevice().catch(explainRobotError);
}

const isBusy = () => !runControl.isIdle();

/** Follows the robot from now on. The first click on Connect must find its link loaded. */
export async function followRobot(): Promise<void> {
  /** One that the link gets back by itself is still the same: nobody wants to say "Not now" again. */
  const isThereStill = () => isThere(robotStore.get().connection);
  const isDue = () =>
    robotStore.get().updateNeed === UpdateNeededOptions.NeedsUpdate && robot?.canUpdateFirmware() === true;
  const updatePromptOnConnect = createUpdateOffer(
    [{ question: 'robot.updateQuestion', isDue, start: updateRobot }],
    isThereStill,
  );
  let fakeBattery: number | undefined;
  GlobalEventSystem.on('DEV.setFakeBattery', (percent) => {
    fakeBattery = percent;
  });
  GlobalEventSystem.on('HWInterface.ConnectionStateChange', (state: DeviceConnectionState) => {
    showConnection(state, isParting);
    if (!isThereStill()) fakeBattery = undefined;
    updatePromptOnConnect();
  });
  GlobalEventSystem.on('HWInterface.BLEBrainInfoUpdate', (info: RobotInfo) => {
    showRobotInfo(info);
    robotStore.set({ troubleKey: robot?.isBootloadMode ? 'robot.needsUpdate' : undefined });
    updatePromptOnConnect();
  });
  GlobalEventSystem.on('HWInterface.PelloStatusUpdate', ({ battery, drivetrain }: SmallRobotStatus) =>
    robotStore.set({ battery: fakeBattery ?? battery, isMoving: drivetrain.velocity !== 0 }),
  );
  GlobalEventSystem.on('HWInterface.CommandRefused', () => robotStore.set({ hasMissedPart: true }));
  // Its link ends with the app in the background. Leaving the app counts as sending the robot away.
  GlobalEventSystem.on('NATIVE.appSuspend', () => {
    if (isBusy()) ROBOT_TOOLBAR_CONTROL.stopProject();
  });
  runControl.store.subscribe(() => {
    if (runControl.store.get().phase === 'preparing') robotStore.set({ hasMissedPart: false });
    updatePromptOnConnect();
  });
  await untilInterfaceIsLoaded();
  await holdRobot();
}

/** One without software takes none. */
const takesPrograms = () => isReady() && !robot?.isBootloadMode;

/** For the runners of these robots. */
export const smallRobotLink: LiveLink = {
  isReady: takesPrograms,
  async connect() {
    if (isReady()) {
      const question = i18n.t('robot.updateQuestion', { robot: currentTargetName });
      if (robot?.canUpdateFirmware()) MODALCONTROL.showFirmwareUpdatePrompt(question, updateRobot);
      else explainNoUpdate(robot?.getRobotInfo());
      return false;
    }
    // No message after Stop was pressed: people know then why nothing drives.
    const explain = () => isBusy() && MODALCONTROL.alert(i18n.t('run.noRobot'));
    return (await connectRobot(explain)) && takesPrograms();
  },
  subscribe: robotStore.subscribe,
};
