/** The Python modules that programs for the virtual robots import. */
import { virtualModels, virtualModule } from '@pelmora/robot-config';

const sources = import.meta.glob<string>('./*.py', { query: '?raw', import: 'default', eager: true });

/**
 * Every robot's module offers the same names; which devices there are is a matter of the program's declarations. A program
 * that was written for a controller has `urandom` from there.
 */
const everything = ['words', 'program', 'motion', 'senses', 'dustrun']
  .map((part) => `from playground_${part} import *\n`)
  .join('')
  .concat('import urandom\n');

export const robotModules: Record<string, string> = {
  ...Object.fromEntries(
    Object.entries(sources).map(([path, source]) => [path.slice('./'.length, -'.py'.length), source]),
  ),
  // A module with a path can have modules of its own.
  ...Object.fromEntries(virtualModels.map((model) => [virtualModule(model), `__path__ = []\n${everything}`])),
  'pelmora_halvard.events': 'def get_Task_func(function):\n    return function\n',
  // A text project that was written for a real controller.
  orvane: everything,
};
