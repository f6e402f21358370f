/** The dialog that follows a firmware update through its restarts, and asks whenever the device must be chosen again. */
import {
  OrvaneArmUpdateStates,
  OrvaneBrainUpdateStates,
  OrvaneControllerUpdateStates,
} from '@pelmora/device-vocabulary';
import type { DispatcherEvent } from '../../dispatcher';
import { i18n } from '../../i18n';
import { getLogger } from '../../logger';
import { createStore } from '../../store';
import { articleAddress, connectingArticle } from './articles';
import type { ReconnectRequest, UpdateProgress, UpdateState } from './bodies';
import type { DialogHost } from './host';

const log = getLogger('update progress');

/**
 * What differs between the devices. The constant assertion keeps the titles as literal translation
 * keys, and each set of steps must have a done member, which updateDialog reads.
 */
const devices = {
  brain: { title: 'Robot update', steps: OrvaneBrainUpdateStates, firstMessage: '' },
  arm: { title: 'arm.updateTitle', steps: OrvaneArmUpdateStates, firstMessage: '' },
  controller: {
    title: 'firmware.controllerTitle',
    steps: OrvaneControllerUpdateStates,
    firstMessage: 'Loading Firmware File',
  },
} as const;

/**
 * The first call binds host and device; the second shows one dialog with a store of its own and
 * returns its id.
 */
export const updateDialog =
  (host: DialogHost, device: keyof typeof devices) =>
  (
    progressEvent: DispatcherEvent<UpdateProgress>,
    reconnectEvent: DispatcherEvent<ReconnectRequest>,
    reconnectCallback: (goOn: boolean) => void,
  ): number => {
    const { title, steps, firstMessage } = devices[device];
    const doneState = steps.done;
    // A percent of -1 lies below any real progress, so even a first report of 0 replaces it.
    const store = createStore<UpdateState>({ state: doneState, percent: -1, msg: firstMessage });

    const onProgressEvent = ({ state, percent, msg }: UpdateProgress) => {
      log.debug(steps[state], percent, msg);
      // The bar never runs backwards during an update: after 40, a report of 25 keeps 40, while
      // state and message still change.
      store.set({ state, msg, percent: Math.max(percent, store.get().percent) });
    };
    const onReconnectEvent = (request: ReconnectRequest) => store.set({ request });
    const onReconnect = (goOn: boolean) => {
      // A request is answered once at most, since a second call finds none.
      if (!store.get().request) return;
      // The request is cleared before the callback runs, so a new request raised by it is not
      // wiped out. A refusal also resets the percent to -1, which lets the bar start again from
      // the bottom.
      store.set({ request: undefined, ...(!goOn && { state: doneState, percent: -1, msg: '' }) });
      reconnectCallback(goOn);
    };
    // Registered before the dialog is shown, so that reports arriving meanwhile already reach the
    // store.
    progressEvent.registerCallback(onProgressEvent);
    reconnectEvent.registerCallback(onReconnectEvent);

    const helpAddress = device === 'controller' ? articleAddress(connectingArticle) : '';
    const id = host.renderPrompt({
      title: i18n.t(title),
      body: { view: 'updateProgress', device, store, onReconnect, helpAddress, doneState },
      closeOnEscape: false,
    });
    // Runs at each change of the host and does nothing while this dialog is still the one shown.
    // Stopping comes first: onReconnect may lead to another dialog, and that change must not start
    // the clean-up again.
    const stopWatching = host.store.subscribe(() => {
      if (host.store.get().dialog?.id === id) return;
      stopWatching();
      progressEvent.unregisterCallback(onProgressEvent);
      reconnectEvent.unregisterCallback(onReconnectEvent);
      // An update must not wait for the answer of a dialog that is gone.
      onReconnect(false);
    });
    return id;
  };
