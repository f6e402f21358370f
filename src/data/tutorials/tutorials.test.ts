import { expect, test } from 'vitest';
import { i18n } from '../../i18n';
import { allLines } from '../../lines';

// Their keys are put together from names of steps, which no type sees.
test('every step of every tutorial has its words', async () => {
  const lists = await Promise.all(Object.values(allLines).map(({ tutorials }) => tutorials?.() ?? []));
  const keys = lists
    .flat()
    .flatMap(({ description, summary, steps }) => [
      description,
      summary,
      ...steps.flatMap(({ title, text }) => [title, text]),
    ]);
  expect(keys.length).toBeGreaterThan(50);
  expect(keys.filter((key) => !i18n.exists(key))).toEqual([]);
});
