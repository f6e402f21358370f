/** Hands the open project to people who have no Pelmora, and tells how that went. */
import { loadDeviceInWords, RerozIonfigManager } from '@pelmora/robot-config';
import { isVirtualMode } from '../AppInfo';
import { blockEditorPort } from '../controls/blockEditor';
import { shareTextPort } from '../controls/console';
import { MODALCONTROL } from '../controls/dialogs';
import { hostFilesPort } from '../controls/hostFiles';
import { tellMissing } from '../controls/missingFiles';
import { bytesToBase64 } from '../helpers';
import { i18n } from '../i18n';
import { MissingFileError } from '../lateFiles';
import { getLogger } from '../logger';
import { downloadSharePdfFile, generateShareTextFile } from '../share';
import type { ProjectData } from './ProjectData/ProjectData';
import { projectManager } from './ProjectManager';

const log = getLogger('exportProject');
log.setHistoryLogger('ProjectManager');

/** What must be plugged in where, for whoever builds the robot from the paper. */
async function listDevices(): Promise<string[]> {
  const devices = RerozIonfigManager.currentConfiguration;
  if (devices.length === 0 || isVirtualMode()) return [];
  return devices.map(await loadDeviceInWords());
}

async function makePdf({ projectName }: ProjectData): Promise<ArrayBuffer> {
  const editor = await blockEditorPort.ready();
  const { createProjectPdf } = await import('../PdfExport');
  return createProjectPdf(projectName, await editor.getStackPictures(), [
    ['comments', editor.getNotes()],
    ['Devices', await listDevices()],
  ]);
}

/** The device has nothing to do with a part of the program that is missing. */
const tell = (error: unknown, tellFailure: () => void): unknown =>
  error instanceof MissingFileError ? tellMissing(i18n.t('panel.missing')) : tellFailure();

/** Nothing reports back whether the browser has kept the file, so people hear only that it is on its way. */
async function download(project: ProjectData): Promise<void> {
  try {
    const fileName = project.projectName + project.getShareFileExtension();
    if (project.mode === 'Blocks') downloadSharePdfFile(fileName, await makePdf(project));
    else if (!(await generateShareTextFile(project))) throw new Error('this host has no downloads');
    MODALCONTROL.showShareDownloadStartedPrompt(() => {});
  } catch (error) {
    log.warn('the project was not downloaded:', error);
    await tell(error, MODALCONTROL.showShareDownloadFailedPrompt);
  }
}

/** Through the share sheet of the phone or tablet. */
async function share(project: ProjectData): Promise<void> {
  const file = [project.projectName, project.getShareFileExtension()] as const;
  let tellFailure = MODALCONTROL.showShareFailedPrompt;
  try {
    const isText = project.mode === 'Text';
    const content = isText
      ? await project.getShareFileContentString()
      : bytesToBase64(await makePdf(project));
    tellFailure = MODALCONTROL.showShareUploadFailedPrompt;
    if (isText) await shareTextPort.current?.shareText(content, ...file);
    else await hostFilesPort.current?.sharePDF(content, ...file);
    MODALCONTROL.showShareUploadedPrompt();
  } catch (error) {
    log.warn('the project was not shared:', error);
    await tell(error, tellFailure);
  }
}

/** A blocks project becomes a PDF with pictures of its stacks, a text project its source file. Never fails. */
export async function exportProject(): Promise<void> {
  const project = projectManager.currentProject;
  if (project) await (hostFilesPort.current ? share(project) : download(project));
}
