/** What the open project's robot brings to program texts: its library, and the lines that its configuration writes. */
import { type RobotApi, robotApi } from '@pelmora/robot-api';
import { RerozIonfigManager, VirtualRerozIonfigManager } from '@pelmora/robot-config';
import { appState } from '../AppInfo';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { currentLine, robotFor, robotsOf } from '../lines';
import type { Robot, TextLanguage, TextSupport } from '../lines/types';
import { createStore } from '../store';

const supports = new Map<Robot, TextSupport | undefined>();
const noLibrary = robotApi([]);

/** Counts up whenever the library or the devices may be others than before. */
export const robotTextStore = createStore({ edition: 0 });
let known: { edition: number; api: RobotApi } | undefined;

/** Beside its devices, a header names the colours that a camera was taught and the project's pictures and sounds. */
const headerChanges = ['ProjectData.AIVisionConfigUpdate', 'ProjectImageAndSounds.Update'] as const;

const nextEdition = () => robotTextStore.set(({ edition }) => ({ edition: edition + 1 }));

function followRobot(): void {
  RerozIonfigManager.addDeviceChangeListener(nextEdition);
  VirtualRerozIonfigManager.addModelChangeListener(nextEdition);
  appState.registerEventListener(nextEdition);
  for (const change of headerChanges) GlobalEventSystem.on(change, nextEdition);
}

/** Fetches it for all robots of the line, so that nothing has to wait when the project changes. */
export async function loadRobotText(): Promise<void> {
  const robots = robotsOf(currentLine);
  const loaded = await Promise.all(robots.map((robot) => robot.text?.()));
  if (supports.size > 0) return;
  for (const [index, robot] of robots.entries()) supports.set(robot, loaded[index]);
  followRobot();
  nextEdition();
}

/** Nothing before `loadRobotText` has ended. */
export const currentText = (): TextSupport | undefined => supports.get(robotFor(appState.getAppState()));

export function currentApi(): RobotApi {
  const { edition } = robotTextStore.get();
  if (known?.edition !== edition) known = { edition, api: currentText()?.api() ?? noLibrary };
  return known.api;
}

/** Blocks have no language until the code viewer has chosen one. */
export const currentLanguage = (): TextLanguage => appState.getAppState().lang ?? 'python';

export const currentHeader = (language: TextLanguage): string => currentText()?.header(language) ?? '';
