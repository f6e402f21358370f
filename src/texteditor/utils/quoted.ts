/** What is no code though it may look like it, as patterns. Each also takes what is still open at the end. */
import type { TextLanguage } from '../../lines/types';

const inOneLine = String.raw`"(?:\\[\s\S]|[^"\\\n])*"?|'(?:\\[\s\S]|[^'\\\n])*'?`;

export const strings: Record<TextLanguage, string> = {
  python: String.raw`(?<mark>"""|''')[\s\S]*?(?:\k<mark>|(?![\s\S]))|${inOneLine}`,
  cpp: String.raw`R"(?<mark>\w*)\([\s\S]*?(?:\)\k<mark>"|(?![\s\S]))|${inOneLine}`,
};

export const remarks: Record<TextLanguage, string> = {
  python: '#.*',
  cpp: String.raw`//.*|/\*[\s\S]*?(?:\*/|(?![\s\S]))`,
};
