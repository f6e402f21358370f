/*
 * Checks how a logger's level, its history and its method factory work together, reading the
 * results from console spies, a named history and a collecting factory.
 */
import { expect, test, vi } from 'vitest';
import { getHistory, getLogger, LoggerLevels } from './logger';

test('a logger prints from its level up, and its history may keep more than the console shows', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const info = vi.spyOn(console, 'info').mockImplementation(() => {});
  const log = getLogger('level test');
  // `setHistoryLogger` returns the history, so DEBUG applies to that and not to `log`. A new
  // history starts at WARN and would drop the info line.
  log.setHistoryLogger('level test history').setLevel(LoggerLevels.DEBUG);
  log.setLevel(LoggerLevels.WARN);
  log.info('robot found', { name: 'Dibbit 7' });
  log.warn('robot lost');
  expect(info).not.toHaveBeenCalled();
  expect(warn).toHaveBeenCalledWith('robot lost');
  expect(
    getHistory('level test history')
      .lines()
      .map((line) => line.text),
  ).toEqual(['robot found {"name":"Dibbit 7"}', 'robot lost']);
  expect(getLogger('level test')).toBe(log);
});

test('a replaced method factory takes effect at the next level', () => {
  const lines: unknown[][] = [];
  const log = getLogger('factory test');
  log.methodFactory =
    (method, _level, name) =>
    (...values) =>
      lines.push([method, name, ...values]);
  // Assigning the factory changes no method; `setLevel` builds them anew with it. At INFO (2),
  // debug has index 1 and gets the empty function.
  log.setLevel(LoggerLevels.INFO);
  log.debug('dropped');
  log.info('kept');
  expect(lines).toEqual([['info', 'factory test', 'kept']]);
});
