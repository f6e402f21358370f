/** What the window knows of the arm, and the way from "no arm" to one that answers. */
import { whyNoRobots } from '@pelmora/host-detection';
import type { LiveLink } from '../../BlockVM/blockRunner';
import { MODALCONTROL } from '../../controls/dialogs';
import { whyNoPort } from '../../HardwareInterface/serialFailures';
import type { PortOutcome } from '../../HardwareInterface/Wendal/ArmPrivatePM';
import { armInterface as arm, armUpdater, loadArmLink } from '../../HardwareInterface/Wendal/armInterface';
import { log } from '../../HardwareInterface/Wendal/log';
import { i18n } from '../../i18n';
import { PlatformIsDesktop } from '../../platformInfo';
import { createStore } from '../../store';
import type { TextKey } from '../../textKeys';
import { tellNoRobot } from '../tellNoRobot';

export interface ArmState {
  /** The open project is for the arm, and an arm answers. */
  connected: boolean;
  connecting: boolean;
  isUpdating?: boolean;
  isMoving?: boolean;
  /** True once a run moves the arm. A run that was refused, for an empty or faulty program, never sets it. */
  isTaken?: boolean;
  /** Why it takes no moves, or what to beware of. */
  trouble?: 'movesOn' | 'zeroNeeded' | 'controlStop';
  version?: string;
  /** Not known without the internet. */
  needsUpdate?: boolean;
}

export const armStore = createStore<ArmState>({ connected: false, connecting: false });

export const isForArm = (): boolean => arm.lastHardwareTarget === 'arm';

function armTrouble(): ArmState['trouble'] {
  if (arm.ignoresHalt()) return 'movesOn';
  if (arm.isZeroNeeded()) return 'zeroNeeded';
  return arm.isControlStopEnabled() ? 'controlStop' : undefined;
}

export function lookAtArm(): void {
  const connected = isForArm() && arm.hasStatus();
  const { details, newestVersion } = armUpdater;
  armStore.set({
    connected,
    connecting: isForArm() && arm.isConnected() && !connected,
    isUpdating: armUpdater.isUpdating,
    isMoving: !arm.isDone(),
    trouble: armTrouble(),
    version: details?.version.toUserString(),
    needsUpdate: details && newestVersion ? armUpdater.doesNeedUpdate() : undefined,
  });
}

/** Connects without a question to an arm that was chosen on an earlier day. */
export async function findKnownArm(): Promise<boolean> {
  await loadArmLink();
  return arm._genericComm.isWendalSupported && !armUpdater.isUpdating && arm.openKnownPort();
}

/** Explains the browser's list; the confirming click then opens it. */
const askForPort = (key: 'arm.choose' | 'arm.chooseOther') =>
  new Promise<PortOutcome>((resolve) => {
    const open = () => {
      const shown = Date.now();
      return arm.openChosenPort().then(resolve, (error: unknown) => {
        log.info('no port was opened:', error);
        const reason = whyNoPort(error, shown, 'arm.portBusy');
        if (reason) tellNoRobot(reason);
        resolve('none');
      });
    };
    MODALCONTROL.showWebSerialPrompt(i18n.t(`${key} 1`), i18n.t(`${key} 2`), open, {
      onLeave: () => resolve('none'),
    });
  });

/** Answers the key of the reason why no arm was found, unless the person cancelled. */
async function findArm(): Promise<TextKey | undefined> {
  if (await findKnownArm()) return undefined;
  if (!arm._genericComm.isWendalSupported) return whyNoRobots('controller.noSerial');
  // The shell opens the ports by itself when the cable is plugged in.
  if (PlatformIsDesktop) return 'arm.plugIn';
  let outcome = await askForPort('arm.choose');
  if (outcome === 'silence') {
    // Most likely people chose the arm's admin port, which the updater needs.
    await armUpdater.device.openEstablishedConnectionAdmin();
    outcome = await askForPort('arm.chooseOther');
    if (outcome !== 'arm') await armUpdater.device.closeConnectionAdmin();
  }
  return ({ arm: undefined, none: undefined, brain: 'arm.isBrain', silence: 'arm.noAnswer' } as const)[
    outcome
  ];
}

let underWay: Promise<boolean> | undefined;

/** Answers whether an arm is there afterwards; if not, people know why. */
export function connectArm(): Promise<boolean> {
  underWay ??= findArm()
    .catch((error: unknown) => {
      log.warn('no connection:', error);
      return 'arm.noAnswer' as const;
    })
    .then((reason) => {
      underWay = undefined;
      if (reason) tellNoRobot(reason);
      lookAtArm();
      return armStore.get().connected;
    });
  return underWay;
}

/** The arm is stopped first: afterwards nobody could. */
export async function disconnectArm(): Promise<void> {
  await arm.halt();
  await arm._genericComm.close();
  await armUpdater.device.closeConnectionAdmin();
}

export const armLink: LiveLink = {
  isReady: () => armStore.get().connected,
  connect: connectArm,
  subscribe: armStore.subscribe,
};
