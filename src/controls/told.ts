/** What people were told of their mistakes. A panel opens by itself only for a new one: who has closed it knows the others. */

type Panel = 'console' | 'problems';

const told = new Map<Panel, readonly string[]>();
let isFaultless = true;

/** Whether one of these is new, now that the panel says them. */
export function isNews(panel: Panel, words: readonly string[]): boolean {
  const known = told.get(panel) ?? [];
  told.set(panel, words);
  isFaultless = false;
  return words.some((each) => !known.includes(each));
}

/** Somebody has pressed Start, Download or Build. What was mended the last time is news when it comes back. */
export function beginTry(): void {
  if (isFaultless) told.clear();
  isFaultless = true;
}
