/*
 * Sorts the names that a robot's API declares into one list per colour, spelt for the language
 * asked for. Classes and enums share a list, fields are split by whether they are static, and
 * functions and constants each get one fixed word besides.
 */
import { CALL, type RobotApi, type Spelling } from '@pelmora/robot-api';
import type { TextLanguage } from '../../lines/types';

/** The words of a robot's library, by the colour that they get. */
export type WordList = Record<Bucket, string[]>;
export type Bucket = 'orvaneclass' | 'orvaneclassinstance' | 'orvanefunctions' | 'orvaneenumglobals';

export function wordListOf(api: RobotApi, language: TextLanguage): WordList {
  // A qualified spelling counts as its parts: "a::b" gives "a" and "b". Missing spellings and CALL
  // give nothing, and doubles go within one call only.
  const words = (spellings: (Spelling | undefined)[]) => [
    ...new Set(
      spellings.flatMap((each) => each?.[language]?.split(/::|\./) ?? []).filter((word) => word !== CALL),
    ),
  ];
  const names = (rows: { name: Spelling }[]) => words(rows.map(({ name }) => name));
  const inClasses = api.classes.flatMap(({ members }) => members);
  const fields = inClasses.filter(({ kind }) => kind === 'field');
  return {
    orvaneclass: names([...api.classes, ...api.enums]),
    orvaneclassinstance: names(fields.filter(({ isStatic }) => !isStatic)),
    orvanefunctions: [
      ...names([...api.members, ...inClasses].filter(({ kind }) => kind === 'function')),
      language === 'python' ? 'convert_color_to_string' : 'convertColorToString',
    ],
    orvaneenumglobals: [
      ...words(api.enums.flatMap(({ values }) => values.map(({ bare }) => bare))),
      ...names([
        ...api.members.filter(({ kind }) => kind === 'field'),
        ...fields.filter(({ isStatic }) => isStatic),
      ]),
      'pi',
    ],
  };
}
