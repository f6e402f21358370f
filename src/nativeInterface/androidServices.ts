/** Before Android finds a robot, it wants its location and Bluetooth switched on, and both allowed for the app. */
import { MODALCONTROL } from '../controls/dialogs';
import { inTurn } from '../controls/dialogs/inTurn';
import { waitms } from '../helpers';
import { i18n } from '../i18n';
import { getLogger } from '../logger';
import type { TextKey } from '../textKeys';
import { nativeInterface as host } from './index';

const log = getLogger('androidServices');

/** Android's own screen covers the program meanwhile. Where it never tells its end, people go on after this time. */
const screenLimit = 60_000;
const onScreen = (request: Promise<unknown>): Promise<unknown> =>
  Promise.race([request.catch((error) => log.warn('Android did not ask:', error)), waitms(screenLimit)]);

const openSettings = (title: TextKey, message: TextKey, open: () => Promise<unknown>) => (done: () => void) =>
  MODALCONTROL.showAndroidEnableServicePrompt(i18n.t(title), i18n.t(message), () => onScreen(open()), done);

const needs = {
  locationOn: {
    isMet: host.isLocationOn,
    ask: openSettings('Android Location Service', 'host.locationOff', host.showLocationSettings),
  },
  locationAllowed: {
    isMet: host.hasLocation,
    ask: (done: () => void) =>
      MODALCONTROL.showAndroidLocationOnPrompt(undefined, () => onScreen(host.requestLocation()), done),
  },
  bluetoothAllowed: {
    isMet: host.hasBluetooth,
    ask: (done: () => void) =>
      MODALCONTROL.showAndroidPermissionPrompt(
        i18n.t('host.allowBluetoothTitle'),
        i18n.t('host.allowBluetooth'),
        () => onScreen(host.requestBluetooth()),
        done,
      ),
  },
  bluetoothOn: {
    isMet: host.isBluetoothOn,
    ask: openSettings('host.bluetoothTitle', 'host.bluetoothOff', host.showBluetoothSettings),
  },
};
type Need = keyof typeof needs;

/** Asks the app for one after the other. A question that it cannot answer is the last one. */
async function readAnswers(): Promise<Partial<Record<Need, boolean>>> {
  const answers: Partial<Record<Need, boolean>> = {};
  try {
    for (const need of Object.keys(needs) as Need[]) answers[need] = await needs[need].isMet();
  } catch (error) {
    log.warn('Android does not say what is missing:', error);
  }
  return answers;
}

/** Called once at each start: nobody is asked again for what they refused. */
export async function askForMissingServices(): Promise<void> {
  const answers = await readAnswers();
  const missing = (Object.keys(needs) as Need[]).filter((need) => answers[need] === false);
  await Promise.all(
    missing.map((need) => inTurn(() => new Promise<void>((resolve) => needs[need].ask(resolve)))),
  );
}
