/** Numbers as people type them. Each field reads them here; whatever comes after it knows plain ones only, such as "-2.5". */

/** In English and Chinese "2,125" is more than two thousand, elsewhere a little more than two. */
let commaPartsThousands = true;
export const setNumberLanguage = (language: string): void => {
  commaPartsThousands = /^(en|zh)\b/.test(language);
};

/** Keyboards for Arabic and Chinese type digits and signs of their own. Programs, and all that reads numbers, know 0 to 9. */
export const latinDigits = (text: string): string =>
  text
    .replace(/[\u0660-\u0669\u06f0-\u06f9]/g, (digit) => String(digit.charCodeAt(0) & 15))
    .replace(/[\uff0b-\uff19]/g, (sign) => String.fromCharCode(sign.charCodeAt(0) - 0xfee0))
    .replace(/\u066b/g, '.');

/** The Arabic sign between thousands, and marks that are copied along with a number and only tell in which direction it runs. */
const withoutMeaning = /[\u066c\u061c\u200e\u200f\u202a-\u202e\u2066-\u2069]/g;
/** "12,500", "1.250.000,5" or "1 250": what stands before each three digits is no decimal point. */
const parted = /^[-+]?[1-9]\d{0,2}([\s.,])\d{3}(?:\1\d{3})*(?:(?!\1)[.,]\d*)?$/;
const plain = /^[-+]?(\d+\.?\d*|\.\d+)(e[-+]?\d+)?$/i;

/**
 * The number in a typed text, with a point and nothing else that programs would not know; undefined when it is none. Programs write
 * a point, so a single one is a decimal point in every language: who means thousands by "1.250" sees that it became 1.25.
 */
export function plainNumber(typed: string): string | undefined {
  const text = latinDigits(typed)
    .replace(withoutMeaning, '')
    .replace(/\u060c/g, ',')
    .replace(/\u3002/g, '.')
    .replace(/[\u2010-\u2013\u2212]/g, '-')
    .trim();
  const [, sign = ''] = parted.exec(text) ?? [];
  const isParted = /\s/.test(sign) || /[.,].*[.,]/.test(text) || (sign === ',' && commaPartsThousands);
  const number = (isParted && sign ? text.replaceAll(sign, '') : text).replace(',', '.');
  return plain.test(number) ? number.replace(/\.0*$|(\.\d*?)0+$/, '$1') : undefined;
}

/** "007", "0170 123" and "+49 170 123" name something. Nobody counts with them, and each sign matters. */
const name = /^\+|^-?0\d/;

/**
 * What a field for a number or words keeps of a typed text: its number as programs write it, and words as they are. Names made of
 * digits are words.
 */
export function plainValue(typed: string): string {
  const number = plainNumber(typed) ?? typed;
  return name.test(number) ? latinDigits(typed).trim() : number;
}

/** The number that such a field holds; undefined when it holds words. */
export function numberOf(value: string): number | undefined {
  const text = value.trim();
  return plain.test(text) && !name.test(text) ? Number(text) : undefined;
}

/** Where "-5", "3 - 5" or "12/5" begins, but not the 2 of "robot-2". */
const calculations = /(^|[^\p{L}\p{N}_.-])([-+\u2212]\d|\d[\d.,]*\s?[-+\u2212=×÷*/<>]+\s?[-+\u2212]?\d)/gu;

/** Whether the first letter of a text is one that is written from right to left. */
export const beginsAtRight = (text: string): boolean => /^\P{L}*(?=\p{L})\p{Script=Arabic}/u.test(text);

/**
 * For drawing only: among Arabic words "-5" would look like "5-", and "3 - 5" like "5 - 3". Marks that nobody sees keep the numbers in
 * their own direction, and the words in theirs.
 */
export function withNumbersApart(text: string, isAtRight = beginsAtRight(text)): string {
  const apart = isAtRight ? text.replace(calculations, '$1\u200e$2') : text;
  // A text that begins with a number would follow that.
  return apart === text ? text : `\u200f${apart}`;
}
