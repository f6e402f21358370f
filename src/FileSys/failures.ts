/** What went wrong with a project, in words that tell people what to do. */
import { i18n } from '../i18n';
import { PlatformIsDesktop } from '../platformInfo';
import {
  ErrorFS,
  ErrorFSAccessBlocked,
  ErrorFSAccessDenied,
  ErrorFSChangedElsewhere,
  ErrorFSFileAlreadyExists,
  ErrorFSFileNotFound,
  ErrorFSWrongExtension,
} from './FileSystem/errors';
import { DamagedProjectError, NoProjectError } from './ProjectData/ProjectRecord';
import { NewerProjectError, WrongPlatformError } from './ProjectData/readProject';

type ErrorClass = abstract new (...args: never[]) => Error;

export type Task = 'open' | 'save';

const messages: [ErrorClass, opening: string, saving?: string][] = [
  [WrongPlatformError, 'project.otherRobot'],
  [NewerProjectError, 'project.newer'],
  [NoProjectError, 'project.wrongExtension'],
  [DamagedProjectError, 'project.damaged'],
  [ErrorFSWrongExtension, 'project.wrongExtension', 'project.wrongEnding'],
  [ErrorFSFileNotFound, 'project.fileGone', 'project.ownFileGone'],
  [ErrorFSFileAlreadyExists, 'project.nameTaken'],
  [ErrorFSAccessBlocked, 'project.readBlocked', 'project.writeBlocked'],
  // Only browsers ask people for leave.
  PlatformIsDesktop
    ? [ErrorFSAccessDenied, 'project.notReadable', 'project.folderLocked']
    : [ErrorFSAccessDenied, 'project.readDenied', 'project.writeDenied'],
  [ErrorFSChangedElsewhere, 'project.changedElsewhere'],
  [ErrorFS, 'project.notReadable', 'project.notWritten'],
];

const otherwise: Record<Task, string> = {
  open: 'project.failed',
  save: 'project.notWritten',
};

export function describeFailure(error: unknown, task: Task): string {
  const [, opening, saving = opening] = messages.find(([kind]) => error instanceof kind) ?? [];
  return i18n.t((task === 'open' ? opening : saving) ?? otherwise[task]);
}
