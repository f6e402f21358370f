/** The descriptions of all eight product lines, and the one that this build serves. */
import { capitalised } from '@pelmora/basics';
import type { AppStateRecord } from '../AppInfo';
import type { LineId, ProductLine, Robot, View } from './types';

// Gathered by their place and not by name: this is the one edge of the house that points up.
const files = import.meta.glob<ProductLine>(['./*.ts', '!./{index,types,*.test}.ts'], {
  eager: true,
  import: 'default',
});

export const allLines = Object.fromEntries(
  Object.entries(files).map(([path, line]) => [path.slice('./'.length, -'.ts'.length), line]),
) as Record<LineId, ProductLine>;

export const currentLine: ProductLine = allLines[import.meta.env.VITE_PRODUCT_LINE as LineId];

const { id } = currentLine.robots.brain;
/** As projects and the tables of devices name the robot. */
export const robotName = capitalised(id);

/** The page itself drives the robot, over Bluetooth: it has no programs of its own. */
export const drivesRobot = !currentLine.keepsPrograms && !currentLine.virtualOnly;

/** Programs can be built without a robot: there is a compiler for its C++, and a linter. */
export const compiles = currentLine.robots.brain.kinds.includes('cpp');

export const robotsOf = ({ robots }: ProductLine): Robot[] => Object.values(robots);

/** The robot that a project of this hardware target is for. */
export const robotFor = ({ hardwareTarget }: { hardwareTarget: 'brain' | 'arm' }): Robot =>
  currentLine.robots[hardwareTarget] ?? currentLine.robots.brain;

/** Where people say what their robot is made of. A virtual one comes with its devices. */
export const devicesPanelFor = (state: AppStateRecord): View | undefined =>
  state.targetMode === 'Virtual' ? undefined : robotFor(state).panels.devices;
