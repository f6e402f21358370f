/** Programs of the construction kit. They are Python, whatever language is asked for. */
import { pelloApi } from '@pelmora/robot-api/pello';
import { RerozIonfigManager } from '@pelmora/robot-config';
import { BlockEditor } from '../BlockEditor/BlockEditorAccess';
import { lines } from '../BlockEditor/Generators/frames';
import { defineCommonBlocksToPython } from '../BlockEditor/Generators/python';
import { definePelloBlocksToPython } from '../BlockEditor/Generators/python/Pello';
import { CodeGenError } from '../codeGenErrors';
import { i18n } from '../i18n';
import type { Generate, ProgramLanguage } from '../lines/types';
import { getLogger } from '../logger';
import {
  blockLights,
  checkProgram,
  inRegion,
  once,
  pythonText,
  refuseEmpty,
  userCode,
  withHighlight,
} from './pass';
import { refuseOtherLine, runBlocks } from './runEntry';

/**
 * Builds a Python program from a header of imports, built-in objects and configured devices,
 * followed by the code of the blocks. The full program refuses another line and unsound blocks
 * before it writes anything; the run entry turns such errors into an alert and answers nothing.
 * Text projects use the same header without its region markers.
 */
const log = getLogger('codeGen');
const { Python } = BlockEditor;

export const setUpGenerators = once(() => {
  defineCommonBlocksToPython(pelloApi);
  definePelloBlocksToPython();
});

export function genPelloHeaders(_language?: ProgramLanguage | null, withRegion = false): string {
  // Each name gives a comment, an assignment and a blank line: Timer becomes "# Timer
  // initialization", then "timer = Timer()".
  const builtIn = ['Timer', 'Console', 'Inertial'].flatMap((name) => [
    `# ${name} initialization`,
    `${name.toLowerCase()} = ${name}()`,
    '',
  ]);
  const header =
    lines(['import math', 'import random', 'from pello import *', '', '', ...builtIn]) +
    RerozIonfigManager.getConstructorList('python').join('');
  return withRegion ? inRegion(header) : header;
}

export function genPelloUserCode(
  _language: ProgramLanguage = 'python',
  withHeader = true,
  includeLoopWait = true,
): string {
  log.debug('Generating code for Pello platform...');
  setUpGenerators();
  // Both flags stay on the shared Python generator after the call, so each call sets them anew and
  // does not inherit the last caller's choice.
  Python.SHOW_HIDDEN_FUNCTIONS = withHeader;
  Python.INCLUDE_LOOP_WAIT = includeLoopWait;
  let code: string;
  try {
    code = userCode(Python);
  } catch (error) {
    // The log keeps the original error, since people are shown only the general message thrown
    // next.
    log.error(error);
    throw new CodeGenError(i18n.t('CodeGen Error'), { cause: error });
  }
  // Stands outside the try, so that its own reason, such as blocks without a start block, reaches
  // people and is not replaced by the general message.
  return refuseEmpty(code);
}

export function genPelloCode(highlight = false, language?: ProgramLanguage): string {
  refuseOtherLine('pello', 'Not Pello');
  checkProgram();
  const lights = highlight && blockLights;
  // The header is written inside the highlighted pass but gets no lights, as the prefix and suffix
  // apply to block statements only.
  return withHighlight(Python, lights, () => genPelloHeaders(language, true) + genPelloUserCode(language));
}

export const runPelloCode = (highlight = false, language?: ProgramLanguage): string | undefined =>
  runBlocks(() => genPelloCode(highlight, language));

/**
 * Swaps the arguments, because runPelloCode takes the highlight first.
 */
export const generate: Generate = (language, highlight) => runPelloCode(highlight, language);

export const text = pythonText({
  setUp: setUpGenerators,
  api: () => pelloApi,
  header: () => genPelloHeaders(),
});
