/**
 * Program texts of the product lines. Each line has a module of its own here, which its description loads when a text is
 * first needed. Its run entry point answers the whole text, or nothing; it never fails.
 */
export { genDibbitCode, runDibbitCode } from './dibbit';
export { checkForDuplicateVariables } from './duplicateVariables';
export { runGenerator } from './runEntry';
