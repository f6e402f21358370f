/** The desktop shell's files: its main process owns them and the dialogs. */

import { failAfter } from '@pelmora/basics';
import type { DesktopFileSystem } from '../../../applications/desktop/FileSystemTypes';
import { errorFS } from './errors';

export class ErrorDesktopFSOperationNotSupported extends errorFS('ErrorDesktopFSOperationNotSupported') {}
export class ErrorDesktopFSAccessDenied extends errorFS('ErrorDesktopFSAccessDenied') {}
export class ErrorDesktopFSWriteError extends errorFS('ErrorDesktopFSWriteError') {}
/** A network drive that is away holds whoever touches it. */
export class ErrorDesktopFSNoAnswer extends errorFS('ErrorDesktopFSNoAnswer') {}

const kinds = { ErrorDesktopFSOperationNotSupported, ErrorDesktopFSAccessDenied, ErrorDesktopFSWriteError };

/** On its way from the shell's process an error loses its class; the name of its kind stays in its text. */
function withKind(error: unknown): unknown {
  const text = String(error);
  const Kind = Object.entries(kinds).find(([name]) => text.includes(name))?.[1];
  return Kind ? new Kind(text) : error;
}

/** Milliseconds within which the shell answers, except where a person is choosing. */
const answerLimit = 30_000;

const tooLate = () => new ErrorDesktopFSNoAnswer();

type Call = (...args: never[]) => Promise<unknown>;

function forward<Name extends keyof DesktopFileSystem>(
  name: Name,
  isChoice = false,
): DesktopFileSystem[Name] {
  const call = async (...args: never[]) => {
    try {
      const files = globalThis.desktopAPI?.fileSystem;
      if (!files) throw new ErrorDesktopFSOperationNotSupported('the desktop shell is not there');
      const answer = (files[name] as Call)(...args);
      return await (isChoice ? answer : failAfter(answerLimit, answer, tooLate));
    } catch (error) {
      throw withKind(error);
    }
  };
  return call as unknown as DesktopFileSystem[Name];
}

export class OrvaneDesktopFileSystemProxy implements DesktopFileSystem {
  selectFileToOpen = forward('selectFileToOpen', true);
  selectFileToSave = forward('selectFileToSave', true);
  fileHasWriteAccess = forward('fileHasWriteAccess');
  writeFile = forward('writeFile');
  readFile = forward('readFile');
  readFileAsBuffer = forward('readFileAsBuffer');
  checkFileExists = forward('checkFileExists');
  markPelmoraReady = forward('markPelmoraReady');
}
