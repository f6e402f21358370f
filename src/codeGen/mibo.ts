/** Programs of the classroom controller, in its two generations. */

import { miboApi, miboApiOf, miboFirstApi } from '@pelmora/robot-api/mibo';
import { playgroundApi } from '@pelmora/robot-api/playground';
import { appState } from '../AppInfo';
import { Mibo_ConfigData } from '../BlockEditor/ConfigData/Mibo_ConfigData';
import { defineCommonBlocksToCPP } from '../BlockEditor/Generators/cpp';
import { defineMiboBlocksToCPP } from '../BlockEditor/Generators/cpp/Mibo';
import { defineCommonBlocksToPython } from '../BlockEditor/Generators/python';
import { defineMiboBlocksToPython } from '../BlockEditor/Generators/python/Mibo';
import type { Generate, ProgramLanguage } from '../lines/types';
import { colorWheel, generateColorToStringHelperFunc } from './colorNames';
import {
  builtInInertial,
  type ControllerLine,
  calibrationFunc,
  controllerCode,
  controllerProgram,
  controllerText,
  cppHeader,
  declarations,
  initialCode,
  runControllerCode,
} from './controllers';
import {
  cppMiboSetRandomSeedFunc,
  initFunction,
  pythonHeader,
  pythonMiboSetRandomSeedFunc,
} from './controllerTexts';
import { once } from './pass';

/**
 * Assembles C++ or Python programs for Mibo, whose content depends on the generation held in the
 * application state. The state is read again for each program, while the generators are defined
 * once for both languages. The mibo record passes this line's functions to the shared controller
 * module, which makes the program, the run entry and the text support from them.
 */
export const setUpGenerators = once(() => {
  // Registers both APIs without looking at the current generation: the set-up runs once, so a
  // choice made here would stick after a switch to the other one.
  defineCommonBlocksToCPP(miboFirstApi, miboApi);
  defineCommonBlocksToPython(miboApi, playgroundApi());
  defineMiboBlocksToCPP();
  defineMiboBlocksToPython();
});

export const genMiboHeaders = (language: ProgramLanguage = 'cpp'): string =>
  language === 'python'
    ? pythonHeader(['from orvane import *', 'import urandom', 'import math'])
    : cppHeader();

export const genPelmoraInitMibo = (calibration: string): string =>
  initFunction(calibration, '// Initializing random seed.');

export function genMiboConstructors(language: ProgramLanguage = 'cpp'): string {
  // Read at each call, so a switch of generation shows in the next program.
  const { targetGen } = appState.getAppState();
  const calibration = calibrationFunc(language);
  // The C++ seed text depends on the generation, the Python one does not.
  const seed = { cpp: cppMiboSetRandomSeedFunc(targetGen), python: pythonMiboSetRandomSeedFunc(), js: '' };
  // Only the second generation adds the built-in inertial sensor to the declarations; otherwise
  // the extra list is empty. The init function stays last, behind the texts it may refer to.
  return [
    declarations(language, targetGen === 'Second' ? builtInInertial(language) : []),
    seed[language],
    generateColorToStringHelperFunc(language, colorWheel),
    calibration,
    language === 'cpp' ? genPelmoraInitMibo(calibration) : '',
  ].join('');
}

export const genMiboControllerCode = controllerCode;
export const genMiboInitialCode = initialCode;

const mibo: ControllerLine = {
  prefix: 'mibo',
  setUp: setUpGenerators,
  // Looks the generation up when asked. A fixed API here would keep the one that was current when
  // the module loaded.
  api: () => miboApiOf(appState.getAppState().targetGen),
  header: [genMiboHeaders, genMiboConstructors, genMiboControllerCode],
  pieces: [genMiboInitialCode],
  hasVisionSensor: () => Mibo_ConfigData.hasVisionSensor(),
};

/** @public */
export const genMiboCode = (highlight: boolean, language: ProgramLanguage): string =>
  controllerProgram(mibo, highlight, language);

/**
 * The language comes first here and the highlight second, the reverse of genMiboCode. This order
 * is also the one that generate needs, so it can be the same function.
 */
export const runMiboCode = (language = 'cpp', highlight = false): string | undefined =>
  runControllerCode(mibo, language, highlight);

export const generate: Generate = runMiboCode;

export const text = controllerText(mibo);
