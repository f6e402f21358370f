/*
 * Checks the borders of the three validators with tables of accepted and refused input: maze
 * length and tiles, the fields a playground needs, and picture size.
 */
import { expect, test } from 'vitest';
import { isValidMaze, isValidPlaygroundConfig, lumoraImageValidator } from './LumoraDataValidator';

// Both ends, 289 and 295, count as valid. The last row has a good length and fails on its tile
// alone.
test.each([
  [288, '0', false],
  [289, '0', true],
  [295, '9', true],
  [296, '0', false],
  [290, '6', false],
])('a maze of %i times "%s" is valid: %s', (size, tile, isValid) => {
  expect(isValidMaze(tile.repeat(size))).toBe(isValid);
});

// An orientation of 0 counts as given. 'toString' is refused because only the rule table's own
// keys count, not inherited ones.
test.each([
  [
    {
      playground_id: 'dibbit',
      activity_id: 'a',
      robot_starting_location: [1, 1],
      robot_starting_orientation: 0,
    },
    true,
  ],
  [{ playground_id: 'dibbit', activity_id: 'a', robot_starting_location: [1, 1] }, false],
  [{ playground_id: 'dibbit', activity_id: 'a', robot_starting_orientation: 0 }, false],
  [{ playground_id: 'hoc_2024', playground_specific_data: {} }, true],
  [{ playground_id: 'pello_mars' }, false],
  [{ playground_id: 'toString', activity_id: 'a' }, false],
  [{}, false],
])('the configuration %o is valid: %s', (config, isValid) => {
  expect(isValidPlaygroundConfig(config)).toBe(isValid);
});

test('a picture of exactly one megabyte is not too large', () => {
  expect([1048576, 1048577].map(lumoraImageValidator.fileTooLarge)).toEqual([false, true]);
});
