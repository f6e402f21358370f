/** Programs of the camera robot. */
import { sarvikApi } from '@pelmora/robot-api/sarvik';
import { taughtSignatures } from '../BlockEditor/Blocks/Sarvik/Sarvik_Helpers';
import { defineCommonBlocksToPython } from '../BlockEditor/Generators/python';
import { defineSarvikBlocksToPython } from '../BlockEditor/Generators/python/Sarvik';
import type { Generate } from '../lines/types';
import { once } from './pass';
import { keepNamesFree, pythonRobot } from './pythonRobots';

/**
 * The callback reads declarations, a const defined further down, so it must not run before this
 * module has been evaluated. An earlier call would throw.
 */
export const setUpGenerators = once(() => {
  defineCommonBlocksToPython(sarvikApi);
  defineSarvikBlocksToPython();
  // Hands over the function instead of its result, so that the names can be read anew after
  // signatures have been taught.
  keepNamesFree(declarations);
});

/**
 * Python runs these from top to bottom, so robot has to exist before brain becomes a second name
 * for it.
 */
const declarations = (): string[] => [
  'robot = Robot()',
  'controller = Controller()',
  'timer = Timer()',
  'brain = robot',
  ...taughtSignatures().map(({ name, description }) => `${name} = ${description}`),
];

/** @public */
export const {
  headers: genSarvikHeaders,
  code: genSarvikUserCode,
  program: genSarvikCode,
  run: runSarvikCode,
  text,
} = pythonRobot({
  robot: 'sarvik',
  notBuilt: 'Not Sarvik',
  setUp: setUpGenerators,
  api: () => sarvikApi,
  declarations,
});

export const generate: Generate = (language) => runSarvikCode(language);
