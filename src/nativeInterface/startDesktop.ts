import { formatAppVersionString } from '../appVersionInfo';
import { desktopUpdatePort } from '../controls/desktopUpdate';
import { MODALCONTROL } from '../controls/dialogs';
import { inTurn } from '../controls/dialogs/inTurn';
import { getInterface } from '../FileSys/FileSystem/FileSystem';
import { desktopUpdateController } from '../updater/DesktopUpdateController';

function tellOfUpdate(address: string): void {
  const { currentAppVersion, checkForUpdateResult, changeLogs } = desktopUpdateController;
  const [running, newer] = [currentAppVersion, checkForUpdateResult.updateInfo?.version];
  MODALCONTROL.showUpdateAvailable(
    formatAppVersionString(running),
    formatAppVersionString(newer),
    address,
    changeLogs,
  );
}

/** Joins the program to the desktop shell that it runs in. The shell hears when the first project is there. */
export async function startDesktop(firstProject: Promise<unknown>): Promise<void> {
  desktopUpdatePort.connect(desktopUpdateController);
  desktopUpdateController.updateIsReady.registerCallback(() => {
    void inTurn(MODALCONTROL.showUpdateAvailableDesktop);
  });
  desktopUpdateController.updateIsToFetch.registerCallback(
    (address) => void inTurn(() => tellOfUpdate(address)),
  );
  globalThis.addEventListener?.('pagehide', () => desktopUpdateController.destroy());
  const [fileSystem] = await Promise.all([getInterface(), firstProject.catch(() => {})]);
  await Promise.allSettled([fileSystem?.markPelmoraReady(), desktopUpdateController.init()]);
}
