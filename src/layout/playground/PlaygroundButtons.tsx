import type { ComponentType } from 'react';
import { SCENEPORTALCONTROL } from '../../controls/scenes';
import { sendGAEvent } from '../../GA';
import { i18n } from '../../i18n';
import { simWindowController } from '../../SimWindow/SimWindowController';
import { useAppState } from '../../useAppState';
import { ToolBarButton, ToolBarDivider } from '../../widget/ToolBarButton';
import './playground.css';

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
