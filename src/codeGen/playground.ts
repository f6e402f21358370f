/** Programs of the simulator edition. */
import { playgroundApi } from '@pelmora/robot-api/playground';
import { defineCommonBlocksToPython } from '../BlockEditor/Generators/python';
import { defineKeldaBlocksToPython } from '../BlockEditor/Generators/python/Kelda';
import { defineMiboBlocksToPython } from '../BlockEditor/Generators/python/Mibo';
import { definePGBlocksToPython } from '../BlockEditor/Generators/python/PG';
import type { Generate, ProgramLanguage } from '../lines/types';
import { javaScriptProgram } from './javaScript';
import { checkProgram, once } from './pass';
import { refuseOtherLine, runBlocks } from './runEntry';
import { genPGPythonUserCode, virtualProgram, virtualText } from './virtualRobot';

export { genPGConstructors, genPGHeaders, genPGPythonUserCode } from './virtualRobot';

/**
 * Writes Python or JavaScript for the simulator from the blocks of Kelda, Mibo and the playground
 * itself, so the generators of all three are defined together. A request passes the line check,
 * the set-up and the program check before a language is chosen, and the run entry reports any
 * refusal.
 */
export const setUpGenerators = once(() => {
  defineCommonBlocksToPython(playgroundApi());
  defineKeldaBlocksToPython();
  defineMiboBlocksToPython();
  definePGBlocksToPython();
});

/** A Python program that is to run has its blocks lit and a header; without, it is the code that people read. */
export function genPGCode(highlight = false, language?: ProgramLanguage): string {
  refuseOtherLine('lumora', 'Not Playgrounds');
  setUpGenerators();
  checkProgram();
  // Whatever is not "python" becomes JavaScript, including a language left out.
  if (language !== 'python') return javaScriptProgram(highlight);
  return highlight ? virtualProgram(true) : genPGPythonUserCode();
}

/**
 * The callback keeps the checks inside runBlocks, so what they throw becomes an alert and an
 * undefined answer.
 */
export const generate: Generate = (language, highlight) => runBlocks(() => genPGCode(highlight, language));

export const text = virtualText(setUpGenerators);
