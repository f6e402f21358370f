/** Programs of the competition controller. */
import { keldaApi } from '@pelmora/robot-api/kelda';
import { playgroundApi } from '@pelmora/robot-api/playground';
import { setTargetLang } from '../BlockEditor/BlockEditorAccess';
import { Kelda_ConfigData } from '../BlockEditor/ConfigData/Kelda_ConfigData';
import { defineCommonBlocksToCPP } from '../BlockEditor/Generators/cpp';
import { defineKeldaBlocksToCPP } from '../BlockEditor/Generators/cpp/Kelda';
import { defineCommonBlocksToPython } from '../BlockEditor/Generators/python';
import { defineKeldaBlocksToPython } from '../BlockEditor/Generators/python/Kelda';
import type { Generate, ProgramLanguage } from '../lines/types';
import { generateColorToStringHelperFunc } from './colorNames';
import {
  type ControllerLine,
  calibrationFunc,
  checkWorkspaceForCategoryBlocks,
  controllerCode,
  controllerProgram,
  controllerText,
  cppHeader,
  declarations,
  durationCode,
  initialCode,
  runControllerCode,
} from './controllers';
import {
  cppKeldaSetRandomSeedFunc,
  initFunction,
  keldaMacros,
  pythonHeader,
  pythonKeldaSetRandomSeedFunc,
  pythonKeldaSound,
} from './controllerTexts';
import { once } from './pass';

/**
 * Assembles C++ or Python programs for Kelda from a header, constructors and the code of the
 * blocks. The kelda record hands this line's own functions to the shared controller module, which
 * makes the program, the run entry and the text support from it. The generators of both languages
 * are defined together on first use, so a change of language needs no second set-up.
 */
export const setUpGenerators = once(() => {
  defineCommonBlocksToCPP(keldaApi);
  defineCommonBlocksToPython(keldaApi, playgroundApi());
  defineKeldaBlocksToCPP();
  defineKeldaBlocksToPython();
});

export const genKeldaHeaders = (language: ProgramLanguage = 'cpp'): string =>
  language === 'python'
    ? pythonHeader(['from orvane import *', 'import urandom', 'import math']) + pythonKeldaSound
    : cppHeader({ macroBlock: keldaMacros });

export const genPelmorainitKelda = (calibration: string): string =>
  initFunction(calibration, '//Initializing random seed.');

export function genKeldaConstructors(language: ProgramLanguage = 'cpp'): string {
  // Made once and used twice in C++: it is written out by itself and also passed to the init
  // function.
  const calibration = calibrationFunc(language);
  const seed = { cpp: cppKeldaSetRandomSeedFunc(), python: pythonKeldaSetRandomSeedFunc(), js: '' };
  // The order counts. The Python pause comes straight after the declarations, before any later
  // text can use the sensors, and the C++ init function comes last because C++ wants a function
  // declared ahead of its first call.
  return [
    declarations(language),
    language === 'python' ? '# wait for rotation sensor to fully initialize\nwait(30, MSEC)\n\n' : '',
    seed[language],
    calibration,
    generateColorToStringHelperFunc(language),
    language === 'cpp' ? genPelmorainitKelda(calibration) : '',
  ].join('');
}

const competionBlocksKelda = ['kelda_events_when_autonomous', 'kelda_events_when_driver'];

/** In Python the object is made later, from the functions of the two periods. */
export function genKeldaCompetitionCode(language: ProgramLanguage = 'cpp'): string {
  // Sets the shared target language before the blocks are looked at, and does so for Python too,
  // although the answer is then empty.
  setTargetLang(language);
  // Python stops at the first condition, so the workspace is searched for the two event blocks
  // only in the other languages.
  const isNeeded = language !== 'python' && checkWorkspaceForCategoryBlocks('events', competionBlocksKelda);
  return isNeeded ? 'competition Competition;\n\n' : '';
}

export const genKeldaDurationCode = (language: ProgramLanguage = 'cpp'): string =>
  durationCode(Kelda_ConfigData, language);
export const genKeldaControllerCode = controllerCode;
export const genKeldaInitialCode = initialCode;

const kelda: ControllerLine = {
  prefix: 'kelda',
  setUp: setUpGenerators,
  // Header and pieces are listed as functions, not texts, so loading this module generates
  // nothing.
  api: () => keldaApi,
  header: [genKeldaHeaders, genKeldaConstructors, genKeldaControllerCode],
  pieces: [genKeldaCompetitionCode, genKeldaDurationCode, genKeldaInitialCode],
  // Asks at the time of the call, so a vision sensor added between two programs counts for the
  // second one.
  hasVisionSensor: () => Kelda_ConfigData.hasVisionSensor(),
};

/** @public */
export const genKeldaCode = (highlight: boolean, language: ProgramLanguage): string =>
  controllerProgram(kelda, highlight, language);

/**
 * Takes the language first, whereas genKeldaCode takes the highlight first. Answers undefined when
 * there is no program, for example while a motor has no port.
 */
export const runKeldaCode = (language = 'cpp', highlight = false): string | undefined =>
  runControllerCode(kelda, language, highlight);

export const generate: Generate = runKeldaCode;

export const text = controllerText(kelda);
