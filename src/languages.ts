import { currentLine } from './lines';

export { allLocales } from './lines/shared/texts';

/** The languages of this line, as far as its texts are translated. */
export const supportedLanguages = (): string[] => currentLine.languages;
