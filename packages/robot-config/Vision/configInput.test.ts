/*
 * Checks the way of a vision configuration from pasted or stored text to program text and back.
 */
import { expect, test } from 'vitest';
import { parseVision, readConstructors, validateConfig } from './configInput';
import { generateVisionHeaders, getDefaultConfig, readVisionConfig } from './visionConfig';

const good = { ...getDefaultConfig().config, codes: [{ name: 'FLAG', code: 'SIG_1, SIG_2' }] };
/**
 * Goes through `readVisionConfig` and not `validateConfig`, as a record stored earlier would, so
 * the second expectation tests the filtering on its own.
 */
const declared = (config: unknown) =>
  generateVisionHeaders(
    { name: 'Eye', id: 'Eye', port: 3, config: readVisionConfig(JSON.stringify({ config })) },
    true,
  );

test.each([
  [null],
  [{ ...good, brightness: 0 }],
  [{ ...good, signatures: 'many' }],
  [{ ...good, signatures: [{ name: 'a(); evil' }] }],
  [{ ...good, codes: [{ name: 'FLAG', code: 'evil()' }] }],
])('a bad paste is refused, and reaches no program if it was stored before: %#', (config) => {
  expect(validateConfig(JSON.stringify(config)).isValid).toBe(false);
  expect(declared(config)).not.toContain('evil');
});

test('the declarations of a program are read back', () => {
  const read = readConstructors(declared(good));
  expect(validateConfig(JSON.stringify(read)).isValid).toBe(true);
  // Compares the program texts, because the objects differ: `rgb` is 0 in the default
  // configuration and an empty string once read back.
  expect(declared(read)).toBe(declared(good));
});

// Only the text with neither a port prefix nor digits gives "#".
test.each([
  ['PORT3', 3],
  ['orvane::PORT12', 12],
  ['7', 7],
  ['port', '#'],
])('the port of %s', (text, port) => {
  expect(parseVision('', `vision(${text}, 50)`).data).toEqual({ port, brightness: 50 });
});
