/** The robot runs each of these scripts on its own; a program may hold this many of a kind. */
export const mostOfLimitedEvent = 50;

const lines = ['dibbit', 'pello', 'mibo', 'torra', 'kelda', 'pg'];
const hats = [
  'started',
  'timer',
  'broadcasted',
  'bumper',
  'limit',
  'button',
  'brain_button',
  'controller_button',
  'controller_axis',
];

export const limitedEvents = lines.flatMap((line) => hats.map((hat) => `${line}_events_when_${hat}`));
