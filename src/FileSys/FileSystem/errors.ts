/** What can go wrong with a file, on every host. */
export class ErrorFS extends Error {
  override readonly name: string = 'ErrorFS';
}

/** The names are written out: a built program has other names for its classes. */
export const errorFS = <Name extends string>(className: Name) =>
  class extends ErrorFS {
    override readonly name: Name = className;
  };

export class ErrorFSOperationNotSupported extends errorFS('ErrorFSOperationNotSupported') {}
/** The user dismissed a file dialog. */
export class ErrorFSUserCanceledOperation extends errorFS('ErrorFSUserCanceledOperation') {}
export class ErrorFSReadError extends errorFS('ErrorFSReadError') {}
export class ErrorFSWriteError extends errorFS('ErrorFSWriteError') {}
/** Everybody may read the file, and nobody may change it. */
export class ErrorFSReadOnly extends errorFS('ErrorFSReadOnly') {}
export class ErrorFSRenameError extends errorFS('ErrorFSRenameError') {}
export class ErrorFSFileNotFound extends errorFS('ErrorFSFileNotFound') {}
export class ErrorFSFileAlreadyExists extends errorFS('ErrorFSFileAlreadyExists') {}
/** The browser refused a permission without asking the user. */
export class ErrorFSAccessBlocked extends errorFS('ErrorFSAccessBlocked') {}
export class ErrorFSAccessDenied extends errorFS('ErrorFSAccessDenied') {}
/** The reference lacks what the operation needs: path data, a name or an extension. */
export class ErrorFSFileRefInvalidData extends errorFS('ErrorFSFileRefInvalidData') {}
/** The message is the extension of the file that was chosen. */
export class ErrorFSWrongExtension extends errorFS('ErrorFSWrongExtension') {}
/** The file holds something else than this page has read or written there: writing now would lose somebody's work. */
export class ErrorFSChangedElsewhere extends errorFS('ErrorFSChangedElsewhere') {}
/** The project was saved at an earlier visit. Whoever sits here now has not said yet that its file is theirs. */
export class ErrorFSOwnerUnknown extends errorFS('ErrorFSOwnerUnknown') {}
