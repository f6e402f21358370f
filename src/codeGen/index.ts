/** Program texts of the product lines. A line's run entry point answers the whole text, or nothing; it never fails. */
export { genDibbitCode, type ProgramLanguage, runDibbitCode } from './dibbit';
export { checkForDuplicateVariables } from './duplicateVariables';
export { runGenerator } from './runEntry';
