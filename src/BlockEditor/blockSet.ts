/** The blocks and palettes of the product line's robots. */
import { appState } from '../AppInfo';
import { currentLine, robotFor, robotsOf } from '../lines';
import type { BlockSet, Robot } from '../lines/types';

const sets = new Map<Robot, BlockSet | undefined>();

/** Before the first project, so that making blocks and palettes never has to wait. */
export async function loadBlockSets(): Promise<void> {
  await Promise.all(robotsOf(currentLine).map(async (robot) => sets.set(robot, await robot.blocks?.())));
}

/** That of the robot which the open project is for. */
export const currentBlockSet = (): BlockSet | undefined => sets.get(robotFor(appState.getAppState()));

/** Runs before the first workspace is made, and again when the palette's layout changes. It replaces what was there. */
export function createBlockSet(): void {
  currentBlockSet()?.create();
}
