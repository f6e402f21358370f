/** Programs of the camera robot. */
import { lines } from '../BlockEditor/Generators/frames';
import { defineCommonBlocksToPython } from '../BlockEditor/Generators/python';
import type { Generate } from '../lines/types';
import { targetIsSarvik } from '../targetPlatform';
import { once } from './pass';
import { pythonRobot } from './pythonRobots';

export const setUpGenerators = once(() => {
  defineCommonBlocksToPython();
});

const objects = ['robot = Robot()', 'controller = Controller()', 'timer = Timer()'];

export const {
  headers: genSarvikHeaders,
  code: genSarvikUserCode,
  program: genSarvikCode,
  run: runSarvikCode,
} = pythonRobot({
  isBuilt: targetIsSarvik,
  notBuilt: 'Not Sarvik',
  setUp: setUpGenerators,
  header: () => lines(['import math', 'import random', 'from orvane import *', '', ...objects, '']),
});

export const generate: Generate = (language) => runSarvikCode(language);
