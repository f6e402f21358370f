import type { ComponentType } from 'react';
import { SCENEPORTALCONTROL } from '../../controls/scenes';
import { sendGAEvent } from '../../GA';
import { DeviceConnectionState } from '../../HardwareInterface/types/HWEnums';
import { i18n } from '../../i18n';
import { simWindowController } from '../../SimWindow/SimWindowController';
import { useAppState } from '../../useAppState';
import { useStore } from '../../useStore';
import { ToolBarButton, ToolBarDivider } from '../../widget/ToolBarButton';
import { robotWords } from '../toolbar/robotWords';
import { runControl } from '../toolbar/runs';
import './playground.css';

/** Nobody connects a virtual robot, so it has no button that says how it is. Those who cannot see it hear that all the same. */
function SpokenState() {
  const { phase } = useStore(runControl.store);
  const { key, params } = robotWords({ connection: DeviceConnectionState.Connected }, phase);
  return (
    <p className="only_spoken" role="status">
      {i18n.t(key, params)}
    </p>
  );
}

function PlaygroundButtons() {
  const { mode, targetMode } = useAppState();
  if (targetMode !== 'Virtual') return null;
  return (
    <div className="playground_buttons">
      <ToolBarButton
        id="toolbar_select_playground_button"
        domClassName="tool_learn"
        icon="examples"
        label={i18n.t('Select Playground')}
        onClickCallback={() => {
          sendGAEvent('Select Playground', 'Toolbar Actions', 1, 'Manual');
          SCENEPORTALCONTROL.showScene('playgrounds', mode);
        }}
      />
      <ToolBarButton
        id="toolbar_open_playground_button"
        domClassName="tool_playground"
        icon="playground"
        label={i18n.t('Open Playground')}
        onClickCallback={() => simWindowController.openSimulator()}
      />
      <ToolBarDivider />
      <SpokenState />
    </div>
  );
}

/** The top bar's part for a line with playgrounds: the line's own buttons, if any, and these. */
export const besidePlaygroundButtons =
  (Own?: ComponentType<{ isShowing: boolean }>) =>
  ({ isShowing }: { isShowing: boolean }) => (
    <>
      {Own && <Own isShowing={isShowing} />}
      <PlaygroundButtons />
    </>
  );
