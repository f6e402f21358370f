import { desktopUpdatePort } from '../controls/desktopUpdate';
import { MODALCONTROL } from '../controls/dialogs';
import { inTurn } from '../controls/dialogs/inTurn';
import { getInterface } from '../FileSys/FileSystem/FileSystem';
import { desktopUpdateController } from '../updater/DesktopUpdateController';

/** Joins the program to the desktop shell that it runs in. The shell hears when the first project is there. */
export async function startDesktop(firstProject: Promise<unknown>): Promise<void> {
  desktopUpdatePort.connect(desktopUpdateController);
  desktopUpdateController.updateIsReady.registerCallback(() => {
    void inTurn(MODALCONTROL.showUpdateAvailableDesktop);
  });
  globalThis.addEventListener?.('pagehide', () => desktopUpdateController.destroy());
  const [fileSystem] = await Promise.all([getInterface(), firstProject.catch(() => {})]);
  await Promise.allSettled([fileSystem?.markPelmoraReady(), desktopUpdateController.init()]);
}
