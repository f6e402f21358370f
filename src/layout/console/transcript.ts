/** Takes the console's text out of the program: to the clipboard, into a file, or to a phone's share sheet. */
import { PRINTCONSOLECONTROLLER, shareTextPort } from '../../controls/console';
import { MODALCONTROL } from '../../controls/dialogs';
import { projectManager } from '../../FileSys/ProjectManager';
import { i18n } from '../../i18n';
import { drivesRobot } from '../../lines';
import { getLogger } from '../../logger';
import { PlatformIsAndroid, PlatformIsIOS } from '../../platformInfo';
import type { TextKey } from '../../textKeys';

const log = getLogger('PrintConsole');

/** Answers whether it worked; when it did not, the person hears what else they can do. */
async function attempt(action: () => Promise<boolean>, failureKey: TextKey): Promise<boolean> {
  try {
    return await action();
  } catch (error) {
    log.warn(error);
    MODALCONTROL.alert(i18n.t(failureKey));
    return false;
  }
}

export const copyConsole = (): Promise<boolean> =>
  attempt(async () => {
    await navigator.clipboard.writeText(PRINTCONSOLECONTROLLER.consoleToString());
    return true;
  }, 'console.notCopied');

async function saveConsoleMobile(text: string): Promise<boolean> {
  const host = shareTextPort.current;
  if (!host) throw new Error('this host shares no texts');
  await host.shareText(text, `${projectManager.projectName}_Logs`, '.txt');
  return true;
}

/** Answers false too when the person chose no place for the file. */
export const saveConsole = (): Promise<boolean> =>
  attempt(() => {
    const text = PRINTCONSOLECONTROLLER.consoleToString();
    const isShared = drivesRobot && (PlatformIsIOS || PlatformIsAndroid);
    if (isShared) return saveConsoleMobile(text);
    return projectManager.saveLogFile(text, () => MODALCONTROL.alert(i18n.t('console.notSaved')));
  }, 'console.notSaved');
