/** What went wrong with a project, in words that tell people what to do. */
import { i18n } from '../i18n';
import {
  ErrorFSAccessBlocked,
  ErrorFSAccessDenied,
  ErrorFSChangedElsewhere,
  ErrorFSFileAlreadyExists,
  ErrorFSFileNotFound,
  ErrorFSReadError,
  ErrorFSWriteError,
  ErrorFSWrongExtension,
} from './FileSystem/errors';
import { DamagedProjectError } from './ProjectData/ProjectRecord';
import { NewerProjectError, WrongPlatformError } from './ProjectData/readProject';

type ErrorClass = abstract new (...args: never[]) => Error;

const messages: [ErrorClass, string][] = [
  [WrongPlatformError, 'project.otherRobot'],
  [NewerProjectError, 'project.newer'],
  [DamagedProjectError, 'project.damaged'],
  [ErrorFSWrongExtension, 'project.wrongExtension'],
  [ErrorFSFileNotFound, 'project.fileGone'],
  [ErrorFSFileAlreadyExists, 'project.nameTaken'],
  [ErrorFSReadError, 'project.notReadable'],
  [ErrorFSAccessBlocked, 'project.accessBlocked'],
  [ErrorFSAccessDenied, 'project.accessDenied'],
  [ErrorFSWriteError, 'project.notWritten'],
  [ErrorFSChangedElsewhere, 'project.changedElsewhere'],
];

export function describeFailure(error: unknown, otherwise = 'project.failed'): string {
  return i18n.t(messages.find(([kind]) => error instanceof kind)?.[1] ?? otherwise);
}
