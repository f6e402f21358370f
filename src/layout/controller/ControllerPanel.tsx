import type { ComponentType } from 'react';
import { DeviceConnectionState } from '../../HardwareInterface/types/HWEnums';
import { i18n } from '../../i18n';
import { currentTargetName, targetIsMiboOrKeldaOrTorra } from '../../targetPlatform';
import { useAppState } from '../../useAppState';
import { useStore } from '../../useStore';
import { BatteryIndicator } from '../robot/BatteryIndicator';
import { isBatteryLow } from '../robot/robotLink';
import type { DevicePanelProps } from './BrainInfoSnippet';
import { BrainInfoUI } from './BrainInfoUI';
import { CloudCompilerToggle } from './CloudCompilerToggle';
import { ControllerInfo } from './ControllerInfo';
import {
  brainNeedsUpdate,
  type ControllerState,
  controllerNeedsUpdate,
  controllerStore,
} from './controllerLink';
import { DevicePopover, type PanelWords } from './DevicePopover';
import { downloadStore } from './download';
import { programStore } from './programWatch';

const { Disconnected, Scanning, Connected } = DeviceConnectionState;

const leftRunning: PanelWords = ['controller.gone', 'warning', 'search'];

function controllerWords(state: ControllerState, isRunning: boolean, wasSent: boolean): PanelWords {
  const { connection, brainConnected, controllerConnected } = state;
  if (connection === Disconnected) return ['robot.find', 'calm', 'search'];
  if (state.updateStep) return ['robot.updating', 'busy', 'download'];
  if (connection === Scanning) return ['robot.searching', 'busy', 'search'];
  if (connection === Connected && controllerConnected && !brainConnected)
    return ['controller.noBrain', 'warning', 'controller'];
  if (!brainConnected) return ['robot.connecting', 'busy', 'link'];
  const icon = controllerConnected ? 'controller' : 'robot';
  if (isRunning) return ['robot.running', 'ready', icon];
  if (wasSent) return ['download.sent', 'ready', 'check'];
  if (brainNeedsUpdate(state) || controllerNeedsUpdate(state)) return ['Update Required', 'warning', icon];
  return ['robot.ready', 'ready', icon];
}

/** The controller in words and a picture. A press opens what is known of it; `Further` is a line's own part of that. */
export function ControllerPanel({
  Further,
}: {
  isShowing?: boolean;
  Further?: ComponentType<DevicePanelProps>;
}) {
  const state = useStore(controllerStore);
  const { isRunning, mayRun } = useStore(programStore);
  const { sentTo } = useStore(downloadStore);
  const { platform, brainData, brainConnected } = state;
  const { targetMode } = useAppState();
  if (!platform || targetMode === 'Virtual') return null;
  // People pull the cable on purpose, so that the robot can drive: this is no case for a dialog.
  const isLeftRunning = mayRun && !brainConnected && !state.updateStep;
  const [key, tone, icon] = isLeftRunning
    ? leftRunning
    : controllerWords(state, isRunning, sentTo !== undefined);
  const words = i18n.t(key, { robot: currentTargetName, slot: (sentTo ?? 0) + 1 });
  const battery = brainConnected && brainData && brainData.battery >= 0 && (
    <BatteryIndicator percent={brainData.battery} isLow={isBatteryLow(brainData)} />
  );
  return (
    <DevicePopover
      words={words}
      tone={tone}
      icon={icon}
      detail={battery}
      note={isLeftRunning ? i18n.t('controller.mayRun') : undefined}
    >
      {(leaveFor) => (
        <>
          {isLeftRunning && <p className="device_warning">{i18n.t('controller.howToStop')}</p>}
          <BrainInfoUI platform={platform} leaveFor={leaveFor} />
          {targetIsMiboOrKeldaOrTorra && <ControllerInfo leaveFor={leaveFor} />}
          {Further && <Further leaveFor={leaveFor} />}
          <CloudCompilerToggle />
        </>
      )}
    </DevicePopover>
  );
}
