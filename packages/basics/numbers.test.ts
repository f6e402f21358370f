import { expect, test } from 'vitest';
import { numberOf, plainNumber, plainValue, setNumberLanguage } from '.';

/** What a text means in every language, or else in English and Chinese and in the others. */
test.each<[typed: string, number: string | undefined, elsewhere?: string]>([
  ['2.5', '2.5'],
  ['2,5', '2.5'],
  ['-2,75', '-2.75'],
  [',5', '.5'],
  ['2,', '2'],
  ['2.0', '2'],
  ['100', '100'],
  ['12,5 ', '12.5'],
  ['007', '007'],
  ['2e3', '2e3'],
  // What parts thousands.
  ['2,125', '2125', '2.125'],
  ['-12,500', '-12500', '-12.5'],
  ['0,125', '0.125'],
  ['1234,567', '1234.567'],
  ['1.250', '1.25'],
  ['1,250.5', '1250.5'],
  ['1.250,5', '1250.5'],
  ['1,250,000', '1250000'],
  ['1.250.000', '1250000'],
  ['1 250', '1250'],
  ['1\u202f250\u202f000,5', '1250000.5'],
  // From keyboards for Arabic, Persian and Chinese.
  ['-٢٥', '-25'],
  ['٠٫٥', '0.5'],
  ['٢،٥', '2.5'],
  ['١٬٢٥٠', '1250'],
  ['۱۲', '12'],
  ['１２', '12'],
  ['－１２．５', '-12.5'],
  ['２。５', '2.5'],
  // Copied from books and pages.
  ['−5', '-5'],
  ['–5', '-5'],
  ['\u200e-5\u200f', '-5'],
  ['\u061c\u2066-5\u2069', '-5'],
  // No numbers.
  ['', undefined],
  [' ', undefined],
  ['-', undefined],
  ['.', undefined],
  ['٢٥ سم', undefined],
  ['2,5 cm', undefined],
  ['1, 2, 3', undefined],
  ['1,2,3', undefined],
  ['12 5', undefined],
  ['3-5', undefined],
  ['12.5.2026', undefined],
  ['0x10', undefined],
  ['Infinity', undefined],
])('%j is the number %s', (typed, number, elsewhere = number) => {
  for (const language of ['en', 'zh-CN', 'de', 'fr', 'es', 'ar']) {
    setNumberLanguage(language);
    const isEnglishOrChinese = /en|zh/.test(language);
    expect([language, plainNumber(typed)]).toEqual([language, isEnglishOrChinese ? number : elsewhere]);
  }
});

/** What a field for a number or words keeps, and the number that it then holds. */
test.each<[typed: string, kept: string, number: number | undefined]>([
  ['2,5', '2.5', 2.5],
  ['1 250', '1250', 1250],
  ['-0,5', '-0.5', -0.5],
  ['0', '0', 0],
  ['٢٥', '25', 25],
  ['7 up', '7 up', undefined],
  ['', '', undefined],
  // Names made of digits.
  ['007', '007', undefined],
  ['٠٠٧', '007', undefined],
  ['0170 123', '0170 123', undefined],
  ['+49 170 123', '+49 170 123', undefined],
  ['+5', '+5', undefined],
])('%j is kept as %j, which is the number %s', (typed, kept, number) => {
  setNumberLanguage('en');
  expect([plainValue(typed), numberOf(plainValue(typed))]).toEqual([kept, number]);
});
