/** Programs of the drone. */
import { lines } from '../BlockEditor/Generators/frames';
import { defineCommonBlocksToPython } from '../BlockEditor/Generators/python';
import type { Generate } from '../lines/types';
import { targetIsFlenn } from '../targetPlatform';
import { once } from './pass';
import { pythonRobot } from './pythonRobots';

export const setUpGenerators = once(() => {
  defineCommonBlocksToPython();
});

const objects = ['drone = Drone()', 'controller = Controller()', 'timer = Timer()'];

export const {
  headers: genFlennHeaders,
  code: genFlennUserCode,
  program: genFlennCode,
  run: runFlennCode,
} = pythonRobot({
  isBuilt: targetIsFlenn,
  notBuilt: 'Not Flenn',
  setUp: setUpGenerators,
  header: () => lines(['import math', 'import random', 'from orvane import *', '', ...objects, '']),
});

export const generate: Generate = (language) => runFlennCode(language);
