/** The name of a project until it is saved or named, and the key of its translations. */
export const DEFAULTPROJECTNAME = 'My Project';

/** Kinds of message on the action channel. */
export const AlertTypes = { info: 'info', error: 'error' } as const;
export type AlertType = (typeof AlertTypes)[keyof typeof AlertTypes];

/** A line of a robot's output that begins so asks the computer to play one of the project's sounds, and is not shown. */
export const soundRequest = 'PelmoraPlaySound:';
