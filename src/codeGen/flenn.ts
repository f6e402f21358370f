/** Programs of the drone. */
import { flennApi } from '@pelmora/robot-api/flenn';
import { defineCommonBlocksToPython } from '../BlockEditor/Generators/python';
import { defineFlennBlocksToPython } from '../BlockEditor/Generators/python/Flenn';
import type { Generate } from '../lines/types';
import { projectSlotSystems } from '../ProjectMedia/projectSlots';
import { once } from './pass';
import { keepNamesFree, pythonRobot } from './pythonRobots';

/**
 * Describes the drone to the shared Python robot builder, which returns the header, code, program
 * and run functions exported below. The set-up mentions declarations above the line that
 * initialises it; this works because the body waits for the first call.
 */
export const setUpGenerators = once(() => {
  defineCommonBlocksToPython(flennApi);
  defineFlennBlocksToPython();
  keepNamesFree(declarations);
});

/**
 * A function, so that a renamed slot shows in the next header: image2 called CAT gives CAT =
 * "src/images/image2.png".
 */
const declarations = (): string[] => [
  'drone = Drone()',
  'controller = Controller()',
  'timer = Timer()',
  'brain = controller',
  '',
  "# The project's pictures and sounds",
  ...projectSlotSystems.flatMap((system) =>
    system.slots.map((slot) => `${system.getDisplayName(slot)} = "${system.getPath(slot)}"`),
  ),
];

/** @public */
export const {
  headers: genFlennHeaders,
  code: genFlennUserCode,
  program: genFlennCode,
  run: runFlennCode,
  text,
} = pythonRobot({
  robot: 'flenn',
  notBuilt: 'Not Flenn',
  setUp: setUpGenerators,
  api: () => flennApi,
  declarations,
});

/**
 * Drops the highlight argument, so a program asked for here does not light its blocks.
 */
export const generate: Generate = (language) => runFlennCode(language);
