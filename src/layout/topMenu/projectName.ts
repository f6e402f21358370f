import { isFileName } from '../../FileSys/FileSystem/FileReference';

const shownLength = 16;

/** Long names are cut, so that the top bar keeps its shape. */
export function shortenedName(name: string): string {
  // An emoji is one character to people and two to a text.
  const characters = [...name];
  return characters.length > shownLength ? `${characters.slice(0, shownLength).join('')}...` : name;
}

/** What is wrong with a new project name, as a text key; nothing when it will do. */
export function nameComplaint(name: string): string | undefined {
  const text = name.trim();
  if (text === '') return 'Name Required';
  return isFileName(text) ? undefined : 'project.badName';
}
