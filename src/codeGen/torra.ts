/** Programs of the education controller, and Python programs for the workcell's arm on its own. */
import { torraApi } from '@pelmora/robot-api/torra';
import { wendalApi } from '@pelmora/robot-api/wendal';
import { isForArm } from '../AppInfo';
import { devicesOf } from '../BlockEditor/ConfigData/deviceLists';
import { Torra_ConfigData } from '../BlockEditor/ConfigData/Torra_ConfigData';
import { defineCommonBlocksToCPP } from '../BlockEditor/Generators/cpp';
import { defineTorraBlocksToCPP } from '../BlockEditor/Generators/cpp/Torra';
import { defineCommonBlocksToPython } from '../BlockEditor/Generators/python';
import { defineTorraBlocksToPython } from '../BlockEditor/Generators/python/Torra';
import type { Generate, ProgramLanguage } from '../lines/types';
import { generateColorToStringHelperFunc } from './colorNames';
import {
  builtInInertial,
  type ControllerLine,
  calibrationFunc,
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
  baseHeadersPart2b,
  cppMiboSetRandomSeedFunc,
  initFunction,
  pythonHeader,
  pythonMiboSetRandomSeedFunc,
} from './controllerTexts';
import { once } from './pass';

/**
 * Defines the blocks for both languages at once, whichever one is asked for later. Python also
 * takes the arm's API, because an arm on its own is programmed in Python.
 */
export const setUpGenerators = once(() => {
  defineCommonBlocksToCPP(torraApi);
  defineCommonBlocksToPython(torraApi, wendalApi);
  defineTorraBlocksToCPP();
  defineTorraBlocksToPython();
});

/** The devices whose classes come from the workcell's own library. */
export const hasWendalDevice = (): boolean => devicesOf('wendal_arm', 'signal_tower', 'pneumatic').length > 0;

/**
 * Every language except Python gets the C++ header, js included. For Python the order of the
 * checks matters: a configured workcell device needs both libraries, so it is looked for before
 * the case of the arm alone.
 */
export function genTorraHeaders(language: ProgramLanguage = 'cpp'): string {
  if (language !== 'python') return cppHeader(hasWendalDevice() ? { part2: baseHeadersPart2b } : {});
  const header = (...imports: string[]) => pythonHeader(imports, 'brain = Brain()');
  if (hasWendalDevice())
    return header('from orvane import *', 'from wendal import *', 'import urandom', 'import math');
  // Here the imports name random, where the two headers for the brain import urandom.
  if (isForArm()) return header('from wendal import *', 'import math', 'import random');
  return header('from orvane import *', 'import urandom', 'import math');
}

/** Brings each configured arm into its start position. */
export function genWendalInitialCode(language: ProgramLanguage = 'cpp'): string {
  // An arm named lift gives "lift.initialize_arm()" in Python and "  lift.initializeArm();" in
  // C++. The C++ lines are indented because genPelmoraInit puts them into a function.
  const calls = devicesOf('wendal_arm').map((arm) =>
    language === 'python'
      ? `${arm.getCodeName('python')}.initialize_arm()`
      : `  ${arm.getCodeName('cpp')}.initializeArm();`,
  );
  const comment = language === 'python' ? '#' : '  //';
  // Without an arm the answer is empty, not a lone comment, so that genTorraConstructors can leave
  // the whole part out.
  return calls.length ? [`${comment} Bring the arm into its start position`, ...calls].join('\n') : '';
}

/**
 * In C++ the arms start inside the init function, while Python starts them at the top level of the
 * program.
 */
export const genPelmoraInit = (calibration: string): string =>
  initFunction(calibration, '// Initializing random seed.', genWendalInitialCode('cpp'));

/** An arm that runs the program by itself has no ports to configure. */
const armObjects = '# Robot configuration code\narm = Arm()\nsignal_tower = SignalTower()\n';

/** The brain has an inertial sensor built in, as the second Mibo has, and seeds its random numbers in the same way. */
export function genTorraConstructors(language: ProgramLanguage = 'cpp'): string {
  // Leaves before anything is declared from the configuration: neither calibration nor a random
  // seed goes into a program for the arm alone.
  if (language === 'python' && isForArm()) return armObjects;
  const calibration = calibrationFunc(language);
  // Has an entry for each language, so that the lookup below never puts the word "undefined" into
  // a program.
  const seed = { cpp: cppMiboSetRandomSeedFunc('Second'), python: pythonMiboSetRandomSeedFunc(), js: '' };
  // Stays empty for C++, where genPelmoraInit already holds the same calls; otherwise they would
  // stand in the program twice.
  const armStart = language === 'python' ? genWendalInitialCode(language) : '';
  // The order is that of the finished program: the devices are declared first, because the start
  // of the arms calls methods on them. Parts that don't apply are empty strings and vanish in the
  // join.
  return [
    declarations(language, builtInInertial(language)),
    seed[language],
    generateColorToStringHelperFunc(language),
    calibration,
    armStart && `\n${armStart}\n`,
    language === 'cpp' ? genPelmoraInit(calibration) : '',
  ].join('');
}

export const genTorraDurationCode = (language: ProgramLanguage = 'cpp'): string =>
  durationCode(Torra_ConfigData, language);

const torra: ControllerLine = {
  prefix: 'torra',
  setUp: setUpGenerators,
  // Asked at each call, so that the API follows isForArm and is not fixed when the module loads.
  api: () => (isForArm() ? wendalApi : torraApi),
  header: [genTorraHeaders, genTorraConstructors, controllerCode],
  pieces: [genTorraDurationCode, initialCode],
  hasVisionSensor: () => Torra_ConfigData.hasVisionSensor(),
};

/** @public */
export const genTorraCode = (highlight: boolean, language: ProgramLanguage): string =>
  controllerProgram(torra, highlight, language);

/**
 * Highlighting is passed on only for the arm; for the brain the request is dropped without a word.
 * genTorraCode passes it on as it is.
 */
export const runTorraCode = (language = 'cpp', highlight = false): string | undefined =>
  runControllerCode(torra, language, highlight && isForArm());

export const generate: Generate = runTorraCode;

export const text = controllerText(torra);
