/** What the frames of the three languages share. */
import type { Handler } from '@pelmora/blockeditor-component';

/** Lines, each with its line break. */
export const lines = (texts: readonly string[]): string => texts.map((text) => `${text}\n`).join('');

/** The parts that are not empty, with an empty line between them. */
export const paragraphs = (parts: readonly string[]): string => parts.filter(Boolean).join('\n');

/** Lines under a comment; nothing when there are none. */
export const headed = (comment: string, texts: readonly string[]): string =>
  texts.length ? lines([comment, ...texts]) : '';

export const ofKind = (handlers: readonly Handler[], ...kinds: Handler['kind'][]): Handler[] =>
  handlers.filter(({ kind }) => kinds.includes(kind));

/** The calls that attach handlers to their events and messages. */
export const attachments = (handlers: readonly Handler[]): string[] =>
  ofKind(handlers, 'system', 'user').map(
    ({ event, name, argument }) => `${event}(${argument === undefined ? name : `${name}, ${argument}`})`,
  );
