/** The XML text of block programs, for the block editor and for those who read stored projects without it. */

/** Characters that XML can't hold, even escaped. They come in with pasted texts, and older versions wrote them. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: these are the ones to look for
const forbiddenCharacters = /[\x00-\x08\x0B\x0C\x0E-\x1F\uFFFE\uFFFF]|&#(?:[0-8]|1[124-9]|2\d|3[01]);/g;

export const withoutForbiddenCharacters = (text: string): string => text.replace(forbiddenCharacters, '');

/**
 * The browser's parser does not fail on broken text but answers an error document. Taken for a program, the next save
 * would store that in the program's place. `Fault` is what the caller throws for a text that holds no program.
 */
export function parseProgramText(text: string, Fault: new (message?: string) => Error): XMLDocument {
  const document = new DOMParser().parseFromString(
    withoutForbiddenCharacters(text),
    'text/xml',
  ) as XMLDocument;
  const broken = document.getElementsByTagName('parsererror')[0];
  if (broken) throw new Fault(broken.textContent ?? 'not well-formed');
  const { nodeName } = document.documentElement;
  if (nodeName.toLowerCase() !== 'xml') throw new Fault(`the text begins with <${nodeName}>`);
  return document;
}
