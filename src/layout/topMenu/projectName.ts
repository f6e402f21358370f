const shownLength = 16;

/** Long names are cut, so that the top bar keeps its shape. */
export const shortenedName = (name: string): string =>
  name.length > shownLength ? `${name.slice(0, shownLength)}...` : name;

/** Characters that a file name cannot hold on some system. */
const pathCharacters = /[\\/:*?"<>|]/;

/** What is wrong with a new project name, as a text key; nothing when it will do. */
export function nameComplaint(name: string): string | undefined {
  const text = name.trim();
  if (text === '') return 'Name Required';
  if (pathCharacters.test(text) || text.startsWith('.')) return 'Invalid Character';
  return text.length > 80 ? 'Name too long' : undefined;
}
