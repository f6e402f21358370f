import type { ProgramLanguage } from '../lines/types';
import { getLogger } from '../logger';
import { refuseDuplicateVariables } from './duplicateVariables';
import { refuseOtherLine, runGenerator } from './runEntry';

const log = getLogger('codeGen');

/** Short names for the controller's own operations, as the step-wise runner offers them. */
const getJSConstructorList = (): string[] => [
  'var robotDrivetrain = orvanedibbitapiDrivetrain;',
  'var robotBrain = orvanedibbitapiBrain;',
];

/** @public */
export const genDibbitConstructors = (): string => `${getJSConstructorList().join('\n')}\n`;

/** Dibbit programs run live from their blocks: there is no program text. */
export function genDibbitCode(_highlight = false, language?: ProgramLanguage): string | undefined {
  refuseOtherLine('dibbit', 'Not Dibbit');
  refuseDuplicateVariables();
  if (language === 'python') return undefined;
  log.warn('JS code generation is no longer supported for Dibbit');
  return '';
}

export const runDibbitCode = (highlight = false, language?: ProgramLanguage): string | undefined =>
  runGenerator(() => genDibbitCode(highlight, language));
