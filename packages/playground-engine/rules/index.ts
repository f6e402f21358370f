/*
 * Maps each rules name to a function that builds the rules for a field, so that callers need not
 * know whether a class or a function lies behind it.
 */
import type { RulesName } from '../scene';
import type { Field, Rules } from '../world/Field';
import { Dustrun } from './dustrun';
import { keepsmash } from './keepsmash';
import { tallyrun } from './tallyrun';
import { carry, maze, stations } from './tasks';

export const makeRules: Record<RulesName, (field: Field) => Rules> = {
  carry,
  maze,
  stations,
  keepsmash,
  tallyrun,
  dustrun: (field) => new Dustrun(field),
};
