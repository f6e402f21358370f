import type { TextLanguage } from '../../lines/types';
import { indentUnits } from './placeCommand';

/**
 * Some keyboards, pages and files bring blanks that look like any other and are none: no language takes those that do not break
 * a line, and Python refuses a tab beside the blanks with which the editor begins the next line. Signs that nobody sees are worse:
 * the line looks right, and fails.
 */
export const plainBlanks = (text: string, language: TextLanguage): string =>
  text
    .replaceAll('\u00a0', ' ')
    .replace(/[\u00ad\u200b\u2060\ufeff]/g, '')
    .replace(/^[ \t]+/gm, (indent) => indent.replaceAll('\t', indentUnits[language]));
