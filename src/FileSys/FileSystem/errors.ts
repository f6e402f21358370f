/** What can go wrong with a file, on every host. The name of an error is the name of its class. */
export class ErrorFS extends Error {
  constructor(message?: string) {
    super(message);
    this.name = new.target.name;
  }
}

export class ErrorFSOperationNotSupported extends ErrorFS {}
/** The user dismissed a file dialog. */
export class ErrorFSUserCanceledOperation extends ErrorFS {}
export class ErrorFSReadError extends ErrorFS {}
export class ErrorFSWriteError extends ErrorFS {}
export class ErrorFSRenameError extends ErrorFS {}
export class ErrorFSFileNotFound extends ErrorFS {}
export class ErrorFSFileAlreadyExists extends ErrorFS {}
/** The browser refused a permission without asking the user. */
export class ErrorFSAccessBlocked extends ErrorFS {}
export class ErrorFSAccessDenied extends ErrorFS {}
/** The reference lacks what the operation needs: path data, a name or an extension. */
export class ErrorFSFileRefInvalidData extends ErrorFS {}
export class ErrorFSWrongExtension extends ErrorFS {}
/** Somebody else wrote the file since this page last read or wrote it: writing now would lose their work. */
export class ErrorFSChangedElsewhere extends ErrorFS {}
