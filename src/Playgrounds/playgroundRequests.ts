/** What the playground asks of the main window: files to open and to offer, and links. */
import { MODALCONTROL } from '../controls/dialogs';
import { projectManager } from '../FileSys/ProjectManager';
import * as files from '../FileSys/playgroundFileOperations';
import { sendGAEvent } from '../GA';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { openLink, safeLink } from '../helpers';
import { i18n } from '../i18n';
import { getLogger } from '../logger';
import { isSafari } from '../platformInfo';
import { simWindowController } from '../SimWindow/SimWindowController';
import { settings } from '../settings';
import type { TextKey } from '../textKeys';

const log = getLogger('playgroundRequests');

const logFailure = (work: Promise<unknown>): void =>
  void work.catch((error: unknown) => log.warn("the playground's request has failed", error));

/**
 * Browsers open file dialogs and links only right after a click in this window. Safari does not count one in the frame, and
 * no browser one in a separate window: there a question supplies the click.
 */
function afterClick(question: TextKey, action: () => Promise<unknown>): void {
  if (!isSafari && navigator.userActivation?.isActive !== false) logFailure(action());
  else {
    window.focus();
    MODALCONTROL.showPrompt(i18n.t(question), () => logFailure(action()));
  }
}

const keepProject = () => projectManager.saveProjectToLocalStorage();

async function openLumoraImage(): Promise<void> {
  const image = await files.openLumoraImageFile();
  if (image) {
    simWindowController.sendImageData(image);
    GlobalEventSystem.fireEvent('Playground.Image', image);
  }
  await keepProject();
}

async function openMazeDataFile(): Promise<void> {
  const maze = await files.openMazeDataFile();
  if (maze) {
    simWindowController.sendMazeData(maze);
    GlobalEventSystem.fireEvent('Playground.Maze', maze);
  }
  await keepProject();
}

function downloadMazeFromWorld(maze: string): void {
  sendGAEvent('Download Maze - Brickwind', 'Interpreter Actions');
  logFailure(files.downloadMazeDataFileFromWorld(maze));
}

function downloadImageFromWorld(category: string, image: string): void {
  const [kind, ending] = category === 'canvas' ? ['Drawfield', 'Canvas'] : ['Screenshot', 'Screenshot'];
  sendGAEvent(`Download Playground Image - ${kind}`, 'Interpreter Actions');
  logFailure(files.downloadImageFileFromWorld(`${projectManager.projectName}-${ending}`, image));
}

/** The address is taken as the browser would take it, so that no "/../" leads out of the certificate site. */
export function isCertificateLink(link: string): boolean {
  const host = settings.certificateHost;
  return host !== '' && !!safeLink(link)?.startsWith(new URL(`${host}/`).href);
}

function openCertificationLink(link: string): void {
  if (isCertificateLink(link)) afterClick('confirm open cert link', () => openLink(link));
  else log.warn('a link that is no certificate was not opened');
}

/** Called once. */
export function answerPlaygroundRequests(): void {
  const bus = GlobalEventSystem;
  bus.on('LumoraWindow.WorldCertificate', openCertificationLink);
  bus.on('LumoraWindow.WorldImageDownload', downloadImageFromWorld);
  bus.on('LumoraWindow.WorldImageRequest', () => afterClick('Load playground image', openLumoraImage));
  bus.on('LumoraWindow.WorldMazeDownload', downloadMazeFromWorld);
  bus.on('LumoraWindow.WorldMazeRequestUpload', () => afterClick('Load playground maze', openMazeDataFile));
  // The project hears of its new maze after this.
  bus.on('LumoraWindow.WorldSetProjectData', () => logFailure(Promise.resolve().then(keepProject)));
}
