import { nextChance } from './lateFiles';

/** The rules of the page's own fonts. */
export const fontRules = (): CSSFontFaceRule[] =>
  [...document.styleSheets]
    .filter((sheet) => !sheet.href || new URL(sheet.href).origin === location.origin)
    .flatMap((sheet) => [...sheet.cssRules])
    .filter((rule) => rule instanceof CSSFontFaceRule);

/** A browser keeps a font that has failed as failed, and takes only a new rule as a new question. */
function writeAnew(rule: CSSFontFaceRule): void {
  const sheet = rule.parentStyleSheet;
  const place = [...(sheet?.cssRules ?? [])].indexOf(rule);
  sheet?.deleteRule(place);
  sheet?.insertRule(rule.cssText, place);
}

/** Fonts that do not arrive are asked for again, as all late files are. Called once. */
export const insistOnFonts = (): void =>
  document.fonts.addEventListener('loadingerror', async ({ fontfaces }) => {
    await nextChance();
    const failed = fontfaces.map(({ unicodeRange }) => unicodeRange);
    for (const rule of fontRules()) {
      // The system's own fonts are there or not.
      const isFile = rule.style.getPropertyValue('src').includes('url(');
      if (isFile && failed.includes(rule.style.getPropertyValue('unicode-range'))) writeAnew(rule);
    }
  });
