/** Keeps the robot configuration in step with the rest of the program, and tells the rest what happens in it. */
import {
  RCSettings,
  RerozIonfigManager,
  registerLineDevices,
  setLog,
  type TargetPlatform,
} from '@pelmora/robot-config';
import { type AppStateRecord, appState } from './AppInfo';
import { GlobalEventSystem } from './GlobalEventSystem';
import { currentLine, robotName } from './lines';
import { getLogger } from './logger';

/** Blocks take their names from the C++ declarations; only they can name the directions of motors and cylinders. */
export function RConAppStateChange({ mode, lang, targetGen }: AppStateRecord): void {
  const isBlocks = mode === 'Blocks';
  RCSettings.TARGET_LANGUAGE = isBlocks ? 'cpp' : (lang ?? 'cpp');
  RCSettings.MOTOR_DIRECTION_NAMES_ENABLED = isBlocks;
  RCSettings.PNEUMATIC_CYLINDER_NAMES_ENABLED = isBlocks;
  RCSettings.TARGET_MODE = mode;
  RCSettings.TARGET_GENERATION = targetGen;
}

/** Called once, before the first project is loaded. */
export async function linkRobotConfig(): Promise<void> {
  setLog(getLogger('RobotConfig'));
  RerozIonfigManager.on('DeviceDeleted', (...details) =>
    GlobalEventSystem.fireEvent('Monitor.ConfigDeviceDeleted', ...details),
  );
  RerozIonfigManager.on('DevicePortChanged', (...details) =>
    GlobalEventSystem.fireEvent('Monitor.ConfigDevicePortChanged', ...details),
  );
  GlobalEventSystem.on('RightPanel.DisableCPPConversion', (isDisabled: boolean) => {
    RCSettings.CHECK_UNSUPPORTED_BLOCKS_ENABLED = isDisabled;
  });
  // Virtual robots are configured by their playground.
  if (!currentLine.virtualOnly) appState.registerEventListener(RConAppStateChange);
  const devices = await currentLine.robots.brain.devices?.();
  if (devices) registerLineDevices(robotName as TargetPlatform, devices);
}
