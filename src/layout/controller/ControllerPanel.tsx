/*
 * Puts the controller's state on a top bar button and fills the panel behind it.
 * `controllerWords()` supplies the text, tone and icon; `DevicePopover` draws them and hands back
 * `leaveFor`, which closes the panel before an action runs. That function is passed down to the
 * brain's section, the handheld's and `Further`. Where only connecting makes sense, a press starts
 * `connectBrain` instead of opening the panel.
 */
import type { ComponentType } from 'react';
import { topMenuStore } from '../../controls/topMenu';
import { DeviceConnectionState } from '../../HardwareInterface/types/HWEnums';
import { i18n } from '../../i18n';
import { currentLine } from '../../lines';
import { PlatformIsDesktop } from '../../platformInfo';
import { useAppState } from '../../useAppState';
import { useStore } from '../../useStore';
import { BatteryIndicator } from '../robot/BatteryIndicator';
import { isBatteryLow } from '../toolbar/robotWords';
import { runControl } from '../toolbar/runs';
import type { DevicePanelProps } from './BrainInfoSnippet';
import { BrainInfoUI } from './BrainInfoUI';
import { CloudCompilerToggle } from './CloudCompilerToggle';
import { ControllerInfo } from './ControllerInfo';
import { connectBrain } from './connect';
import { controllerStore } from './controllerLink';
import { controllerWords } from './controllerWords';
import { DevicePopover } from './DevicePopover';
import { programStore } from './programWatch';
import { slotStore } from './slotPrograms';

/** The controller in words and a picture. A press opens what is known of it; `Further` is a line's own part of that. */
export function ControllerPanel({
  Further,
}: {
  isShowing?: boolean;
  Further?: ComponentType<DevicePanelProps>;
}) {
  const { platform, brainData, brainConnected, connection } = useStore(controllerStore);
  // The values of these four stores are not used here. The subscriptions redraw the button, and
  // each redraw asks `controllerWords()` anew, which is given no state as an argument.
  useStore(runControl.store);
  useStore(programStore);
  useStore(slotStore);
  useStore(topMenuStore);
  const { targetMode } = useAppState();
  if (!platform || targetMode === 'Virtual') return null;
  const { key, params, tone, icon } = controllerWords();
  const isLeftRunning = key === 'controller.gone';
  // A negative level draws no battery, while 0 still does: the comparison gives true there, where
  // the bare number would count as false.
  const battery = brainConnected && brainData && brainData.battery >= 0 && (
    <BatteryIndicator percent={brainData.battery} isLow={isBatteryLow(brainData)} />
  );
  // These lines have one device, and its panel says nothing yet. The shell opens its ports by itself.
  const onlyConnects =
    connection === DeviceConnectionState.Disconnected &&
    !isLeftRunning &&
    !currentLine.handheld &&
    !PlatformIsDesktop;
  // The arrow around `connectBrain` passes no argument on, so nothing from the press can be taken
  // for its optional abort signal.
  return (
    <DevicePopover
      onPress={onlyConnects ? () => connectBrain() : undefined}
      words={i18n.t(key, params)}
      textKey={key}
      tone={tone}
      icon={icon}
      detail={battery}
      note={isLeftRunning ? i18n.t('controller.mayRun') : undefined}
    >
      {(leaveFor) => (
        <>
          {isLeftRunning && (
            <p className="device_warning">
              {i18n.t(currentLine.flies ? 'flight.howToLand' : 'controller.howToStop')}
            </p>
          )}
          <BrainInfoUI platform={platform} leaveFor={leaveFor} />
          {currentLine.handheld && platform.hasSerialPorts && <ControllerInfo leaveFor={leaveFor} />}
          {Further && <Further leaveFor={leaveFor} />}
          <CloudCompilerToggle />
        </>
      )}
    </DevicePopover>
  );
}
