/** Joins the window to the controller of a line whose programs are downloaded. */
import { appState } from '../../AppInfo';
import { compilerSettings } from '../../Compiler/compilerSettings';
import { downloadPort } from '../../controls/toolbar';
import { untilInterfaceIsLoaded } from '../../HardwareInterface/HWInterface';
import { OrvaneConnectionMethod } from '../../HardwareInterface/types/HWEnums';
import { getLogger } from '../../logger';
import { runControl } from '../toolbar/runs';
import { addLineTools } from '../topMenu/lineTools';
import { controllerStore, holdPlatform } from './controllerLink';
import { downloadOrBuild, downloadStore, offersBuild } from './download';
import { createControllerOffer } from './firmware';
import { hardwareTools } from './hardwareMenu';
import { currentSlot } from './program';
import { followPrograms, programStore } from './programWatch';
import { followSlots, holdsOpenProgram, slotStore, wasOpenProgramSent } from './slotPrograms';

const log = getLogger('followController');

export async function followController(): Promise<void> {
  // The shell's own compiler needs no internet.
  if (globalThis.desktopAPI?.compiler) compilerSettings.useCloud = false;
  followPrograms();
  followSlots();
  downloadPort.connect({
    downloadOrBuild,
    offersBuild,
    isSent: () => holdsOpenProgram(currentSlot()),
    wasSent: wasOpenProgramSent,
    subscribe: slotStore.subscribe,
  });
  // Stop goes away with the page. Some links cannot tell whether a program runs, so the run need not be shown any more.
  globalThis.addEventListener?.('pagehide', () => programStore.get().runs !== 'no' && runControl.stop());
  addLineTools(hardwareTools);
  const updatePromptOnConnect = createControllerOffer(() => downloadStore.get().isBusy);
  for (const store of [controllerStore, runControl.store, downloadStore])
    store.subscribe(updatePromptOnConnect);

  await untilInterfaceIsLoaded();
  const platform = await holdPlatform();
  const takesCable =
    platform?.connectionMethods.includes(OrvaneConnectionMethod.USB) && platform.hasSerialPorts;
  // A controller that is plugged in and was chosen on an earlier day is there without a question.
  if (takesCable && appState.getAppState().hardwareTarget === 'brain')
    await platform
      ?.openEstablishedConnection()
      .catch((error: unknown) => log.info('no known controller:', error));
}
