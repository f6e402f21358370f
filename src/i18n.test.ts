/*
 * Holds back the preparation for one language while a second is chosen, and checks that the late
 * one neither becomes current nor puts its texts in place.
 */
import { expect, it } from 'vitest';
import { i18n } from './i18n';

it('stays in the language that was chosen last, whichever texts arrive first', async () => {
  let arrive = () => {};
  const german = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  const inPlace: string[] = [];
  i18n.beforeChange(async (language) => {
    if (language === 'de') await german;
    return () => inPlace.push(language);
  });
  const first = i18n.changeLanguage('de');
  await i18n.changeLanguage('fr');
  arrive();
  await first;
  expect([i18n.language, inPlace]).toEqual(['fr', ['fr']]);
});
