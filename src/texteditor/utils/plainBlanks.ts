import type { TextLanguage } from '../../lines/types';
import { indentUnits } from './placeCommand';

/**
 * Some keyboards, pages and files bring blanks that look like any other and are none: no language takes those that do not break
 * a line, and Python refuses a tab beside the blanks with which the editor begins the next line.
 */
export const plainBlanks = (text: string, language: TextLanguage): string =>
  text
    .replaceAll('\u00a0', ' ')
    .replace(/^[ \t]+/gm, (indent) => indent.replaceAll('\t', indentUnits[language]));
