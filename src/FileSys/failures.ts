/** What went wrong with a project, in words that tell people what to do. */
import { MODALCONTROL } from '../controls/dialogs';
import { tellMissing } from '../controls/missingFiles';
import { EditorNotLoadedError } from '../controls/textEditor';
import { i18n } from '../i18n';
import { MissingFileError } from '../lateFiles';
import { currentLine } from '../lines';
import { PlatformIsDesktop } from '../platformInfo';
import type { TextKey } from '../textKeys';
import {
  ErrorFS,
  ErrorFSAccessBlocked,
  ErrorFSAccessDenied,
  ErrorFSChangedElsewhere,
  ErrorFSFileAlreadyExists,
  ErrorFSFileNotFound,
  ErrorFSReadOnly,
  ErrorFSWrongExtension,
} from './FileSystem/errors';
import { DamagedProjectError, NoProjectError } from './ProjectData/ProjectRecord';
import { NewerProjectError, WrongPlatformError } from './ProjectData/readProject';

type ErrorClass = abstract new (...args: never[]) => Error;

export type Task = 'open' | 'save';

const messages: [ErrorClass, opening: TextKey, saving?: TextKey][] = [
  [EditorNotLoadedError, 'text.notLoaded'],
  [MissingFileError, 'panel.missing'],
  [WrongPlatformError, 'project.otherRobot'],
  [NewerProjectError, 'project.newer'],
  [NoProjectError, 'project.wrongExtension'],
  [DamagedProjectError, 'project.damaged'],
  [ErrorFSWrongExtension, 'project.wrongExtension'],
  [ErrorFSFileNotFound, 'project.fileGone', 'project.ownFileGone'],
  [ErrorFSFileAlreadyExists, 'project.nameTaken'],
  [ErrorFSAccessBlocked, 'project.readBlocked', 'project.writeBlocked'],
  // Only browsers ask people for leave.
  PlatformIsDesktop
    ? [ErrorFSAccessDenied, 'project.notReadable', 'project.onlyReadable']
    : [ErrorFSAccessDenied, 'project.readDenied', 'project.writeDenied'],
  [ErrorFSReadOnly, 'project.notReadable', 'project.onlyReadable'],
  [ErrorFSChangedElsewhere, 'project.changedElsewhere'],
  [ErrorFS, 'project.notReadable', 'project.notWritten'],
];

const otherwise: Record<Task, TextKey> = {
  open: 'project.failed',
  save: 'project.notWritten',
};

export type Failure =
  /**
   * The message is in plain words. The code is for whoever looks after the computer and its permissions. `isMissing` when a
   * part of the program could not be fetched.
   */
  | { message: string; errorCode?: string; isMissing?: boolean }
  /** The name that was typed for the file has lost this ending. */
  | { lostExtension: string };

/** What “Save the code as a file” makes is no project. Only a text project of the same language can take it. */
function isOwnCode(error: unknown): boolean {
  if (!(error instanceof ErrorFSWrongExtension)) return false;
  const kind = ({ py: 'python', cpp: 'cpp' } as const)[error.message.toLowerCase()];
  return kind !== undefined && Object.values(currentLine.robots).some(({ kinds }) => kinds.includes(kind));
}

export function describeFailure(error: unknown, task: Task, extension = ''): Failure {
  if (task === 'save' && error instanceof ErrorFSWrongExtension) return { lostExtension: `.${extension}` };
  if (isOwnCode(error)) return { message: i18n.t('text.isCode', { newProject: i18n.t('text.newProject') }) };
  const [, opening, saving = opening] = messages.find(([kind]) => error instanceof kind) ?? [];
  const message = i18n.t((task === 'open' ? opening : saving) ?? otherwise[task]);
  const isRefused = error instanceof ErrorFSAccessDenied || error instanceof ErrorFSAccessBlocked;
  if (error instanceof MissingFileError) return { message, isMissing: true };
  return task === 'save' && isRefused ? { message, errorCode: error.name } : { message };
}

export function tellFailure(failure: Failure): void {
  if ('lostExtension' in failure)
    MODALCONTROL.showInvalidExtensionPrompt(() => {}, undefined, failure.lostExtension);
  else if (failure.errorCode)
    MODALCONTROL.showNoWriteAccessPrompt(failure.message, () => {}, undefined, failure.errorCode);
  else if (failure.isMissing) void tellMissing(failure.message);
  else MODALCONTROL.alert(failure.message);
}
