import { appState } from '../../AppInfo';
import { appVersionString, isNewerVersion } from '../../appVersionInfo';
import type { MediaSlot } from '../../controls/projectMedia';
import { BlocksProjectData } from './BlocksProjectData';
import type { DirtyCallback } from './ProjectData';
import { DamagedProjectError, readProjectRecord } from './ProjectRecord';
import { readProjectFile } from './projectFile';
import { TextProjectData } from './TextProjectData';

export type Project = BlocksProjectData | TextProjectData;

/** The project was made for another robot. */
export class WrongPlatformError extends Error {
  override readonly name = 'WrongPlatformError';
}

/** The project needs a newer program. */
export class NewerProjectError extends Error {
  override readonly name = 'NewerProjectError';
}

function refuseNewer(minVersion: string): void {
  if (isNewerVersion(minVersion, appVersionString())) throw new NewerProjectError();
}

/** Makes a project of a file's content, brought up to date. A file that cannot be opened here is refused and leaves nothing. */
export async function readProject(
  content: string | ArrayBuffer,
  dirtyCallback: DirtyCallback,
): Promise<{ project: Project; media: MediaSlot[] }> {
  const { text, media } = await readProjectFile(content, refuseNewer);
  const record = readProjectRecord(text);
  const project =
    record.mode === 'Blocks'
      ? new BlocksProjectData(record, dirtyCallback)
      : new TextProjectData(record, dirtyCallback);
  if (!project.isCorrectPlatform()) throw new WrongPlatformError(project.platform);
  if (project.isNewerVersion()) throw new NewerProjectError(project.minVersion);
  if (project.mode === 'Text' && !appState.getTextEnabled(true))
    throw new DamagedProjectError('This product line has no text projects.');
  if (project.isOlderVersion()) project.updateProject();
  project.checkProgram();
  return { project, media };
}
