/** Takes a person from "no robot" to a connected one, by whatever way the line and the host have. */
import { whyNoDevice, whyNoRobots, whyNotAllowed } from '@pelmora/host-detection';
import { MODALCONTROL } from '../../controls/dialogs';
import { serialPromptTexts } from '../../controls/dialogs/devices';
import type { DownloadPlatformInterface } from '../../HardwareInterface/DownloadPlatform/DownloadPlatformInterface';
import { DeviceConnectionState, OrvaneConnectionMethod } from '../../HardwareInterface/types/HWEnums';
import { ConnectionFailedError } from '../../HardwareInterface/types/HWErrors';
import { currentLine } from '../../lines';
import { getLogger } from '../../logger';
import { PlatformIsAndroid, PlatformIsDesktop, PlatformIsIOS } from '../../platformInfo';
import type { TextKey } from '../../textKeys';
import { playgroundInstead } from '../playground/otherRobot';
import { tellNoRobot } from '../tellNoRobot';
import { brainInfoStore, idValidatorMibo } from './brainInfoStore';
import { controllerStore, holdPlatform } from './controllerLink';

const log = getLogger('connect');
log.setHistoryLogger('Hardware');

const { USB, BLE } = OrvaneConnectionMethod;
const { Connecting, Disconnected } = DeviceConnectionState;
type Platform = DownloadPlatformInterface;

export const isInApp = PlatformIsAndroid || PlatformIsIOS;

/** A brain that was chosen and does not come within so many milliseconds is off, or too far away. */
const arrivalLimit = 20_000;

/** The drone itself has no cable: its controller does. */
export const plugInKey = (): TextKey =>
  currentLine.cableGoesTo === 'handheld' ? 'WebSerial Will Connect 1 - Flenn' : 'controller.plugIn';

/**
 * Explains the list; the confirming click then opens it. Settles when what the person chose is done. Answers false when they
 * chose nothing, when its words have become untrue meanwhile, which `isOver` says, or when the run that asked is stopped.
 */
function promptForPort(
  texts: [string, string],
  isOver: () => boolean,
  open: () => Promise<unknown>,
  signal?: AbortSignal,
  openBluetooth?: () => Promise<unknown>,
): Promise<unknown> {
  if (signal?.aborted) return Promise.resolve(false);
  let stopListening = () => {};
  const answer = new Promise<unknown>((resolve) => {
    const dialog = MODALCONTROL.showWebSerialPrompt(...texts, () => resolve(open()), {
      onLeave: () => resolve(false),
      useBluetooth: openBluetooth && (() => resolve(openBluetooth())),
    });
    signal?.addEventListener('abort', () => MODALCONTROL.close(dialog));
    stopListening = controllerStore.subscribe(() => {
      if (isOver()) MODALCONTROL.close(dialog);
    });
  });
  return answer.finally(stopListening);
}

/** Set after Disconnect: people may want another robot next, so the browser shows its list again. */
let wantsToChoose = false;

/** Answers whether a robot is there whose ports the browser was allowed to open before. */
async function reopenGranted(platform: Platform): Promise<boolean> {
  if (wantsToChoose || !platform.hasSerialPorts) return false;
  await platform.openEstablishedConnection().catch((error: unknown) => {
    if (whyNoDevice(error) === 'notAllowed')
      throw new ConnectionFailedError(whyNotAllowed('controller.notAllowed'));
    log.info('no known controller:', error);
  });
  return platform.isUSBConnected;
}

/** The ways to the robot that this browser has. The tablet apps bring their own Bluetooth. */
export const waysTo = (platform: Platform): OrvaneConnectionMethod[] =>
  platform.connectionMethods.filter((method) =>
    method === USB ? platform.hasSerialPorts : isInApp || 'bluetooth' in navigator,
  );

/** Answers false when no robot was chosen, even if one connected by itself: it must not drive off while it is being plugged in. */
async function overCable(
  platform: Platform,
  deviceWord: TextKey,
  offersBluetooth: boolean,
  signal?: AbortSignal,
): Promise<unknown> {
  if (!platform.hasSerialPorts) throw new ConnectionFailedError(whyNoRobots('controller.noSerial'));
  const bluetooth = offersBluetooth ? () => overBluetooth(platform) : undefined;
  const isThere = await reopenGranted(platform);
  // The shell opens the ports by itself when the cable is plugged in.
  if (!isThere && PlatformIsDesktop) throw new ConnectionFailedError(plugInKey());
  const [first, second] = serialPromptTexts('admin', deviceWord);
  const choice =
    isThere ||
    (await promptForPort(
      [first, [second, playgroundInstead()].filter(Boolean).join('\n\n')],
      // A robot that the browser knows has been plugged in.
      () => platform.isUSBConnected && !platform.needsUserPort,
      () => platform.onControlButtonClick(),
      signal,
      bluetooth,
    ));
  if (platform.isUSBConnected) wantsToChoose = false;
  if (choice !== false && platform.needsUserPort) await openUserPort(platform, signal);
  return choice;
}

/** The list names what the cable leads to. */
const openUserPort = (platform: Platform, signal?: AbortSignal) =>
  promptForPort(
    serialPromptTexts('user', platform.isControllerConnected ? 'controller.handheld' : platform.deviceName),
    // The cable has been pulled.
    () => !platform.needsUserPort,
    () => platform.openConnectionUserPort(),
    signal,
  );

/** Ends when the brain takes programs, when it is given up, or when it does not come. Choosing and unlocking take any time. */
const arrival = (platform: Platform): Promise<void> =>
  new Promise((resolve, reject) => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const giveUp = () => {
      stopListening();
      reject(new ConnectionFailedError('Robot does not answer'));
      void disconnect();
    };
    const look = () => {
      clearTimeout(timer);
      if (platform.connectionState === Connecting) timer = setTimeout(giveUp, arrivalLimit);
      if (!platform.isBrainConnected() && platform.connectionState !== Disconnected) return;
      stopListening();
      resolve();
    };
    const stopListening = controllerStore.subscribe(look);
    look();
  });

export const askForBrainId = (): Promise<number | undefined> =>
  new Promise((resolve) => {
    MODALCONTROL.showBrainIdPrompt(idValidatorMibo, (id) =>
      resolve((id && Number.parseInt(id, 10)) || undefined),
    );
  });

async function callByNumber(platform: Platform, given?: number): Promise<void> {
  const id = given ?? brainInfoStore.get().ids[0] ?? (await askForBrainId());
  if (id === undefined) return;
  await platform.openConnectionToRobot(id);
  await arrival(platform);
  // A number that was mistyped is asked for again the next time.
  if (platform.isBrainConnected()) brainInfoStore.use(id);
}

async function overBluetooth(platform: Platform): Promise<unknown> {
  if (PlatformIsDesktop) MODALCONTROL.showDesktopBrainScanList(() => {});
  if (!isInApp) return platform.openConnection(BLE);
  if (platform.isCalledByNumber) return callByNumber(platform);
  // The app may still try to reconnect to the last brain. Choosing a new one ends that.
  if (platform.connectionState !== Disconnected) await platform.closeConnection(BLE);
  MODALCONTROL.showBrainScanList();
  const searching = platform.openConnection(BLE).catch((error: unknown) => {
    log.warn(error);
    throw new ConnectionFailedError('Robots cannot be looked for');
  });
  // The app may answer only when the search is over.
  const arrived = arrival(platform);
  return Promise.race([arrived, searching.then(() => arrived)]);
}

/** Says why, if that is not the person's own choice. Answers whether a brain takes programs afterwards. */
async function tryWay(way: (platform: Platform) => Promise<unknown>): Promise<boolean> {
  try {
    const platform = controllerStore.get().platform ?? (await holdPlatform());
    if (!platform) throw new ConnectionFailedError('robot.notReady');
    return (await way(platform)) !== false && platform.isBrainConnected();
  } catch (error) {
    log.warn('no connection:', error);
    tellNoRobot(error instanceof ConnectionFailedError ? error.messageKey : 'Robot does not answer');
    return false;
  }
}

/** The latest attempt, until it is over. */
let underWay: Promise<boolean> | undefined;

function attempt(way: (platform: Platform) => Promise<unknown>): Promise<boolean> {
  const tried = tryWay(way).finally(() => {
    if (underWay === tried) underWay = undefined;
  });
  underWay = tried;
  return tried;
}

/** Whoever wants the brain, and has connected a controller that finds none, is told what is missing. */
function lookBehindHandheld(platform: Platform): void {
  if (platform.isControllerConnected && !platform.isBrainConnected())
    throw new ConnectionFailedError('controller.noBrainBehind');
}

/** For Download and Run, which need a brain and leave the way to the person. One that was chosen a moment ago is waited for. */
export const connectBrain = (signal?: AbortSignal): Promise<boolean> =>
  underWay ??
  attempt(async (platform) => {
    const ways = waysTo(platform);
    if (ways.length === 0) throw new ConnectionFailedError(whyNoRobots('controller.noSerial'));
    if (!ways.includes(USB)) return overBluetooth(platform);
    const choice =
      platform.isControllerConnected ||
      (await overCable(platform, platform.deviceName, ways.includes(BLE), signal));
    lookBehindHandheld(platform);
    return choice;
  });

export const connectByCable = (): Promise<boolean> =>
  attempt(async (platform) => {
    const choice = await overCable(platform, platform.deviceName, false);
    lookBehindHandheld(platform);
    return choice;
  });
export const connectHandheld = (): Promise<boolean> =>
  attempt((platform) => overCable(platform, 'controller.handheld', false));
export const connectByBluetooth = (): Promise<boolean> => attempt(overBluetooth);
export const connectUserPort = (): Promise<boolean> => attempt(openUserPort);
export const connectToNumber = (id: number): Promise<boolean> =>
  attempt(async (platform) => {
    await disconnect();
    await callByNumber(platform, id);
  });

/** A program that runs on the brain goes on. */
export async function disconnect(): Promise<void> {
  const { platform } = controllerStore.get();
  if (!platform || platform.connectionState === Disconnected) return;
  wantsToChoose = true;
  const { isUSBConnected, isBLEConnected } = platform;
  const close = (method: OrvaneConnectionMethod) =>
    platform
      .closeConnection(method)
      .catch((error: unknown) => log.warn('the connection did not close well:', error));
  controllerStore.set({ isSentAway: true });
  // The camera robot may have both links.
  if (isBLEConnected || !isUSBConnected) await close(BLE);
  if (isUSBConnected) await close(USB);
  controllerStore.set({ isSentAway: false });
}
