import type { TouchEvent } from 'react';
import { sceneWindowStore } from '../../controls/scenes';
import { i18n } from '../../i18n';
import { robotFor } from '../../lines';
import { useAppState } from '../../useAppState';
import { useStore } from '../../useStore';
import { ToolBarButton } from '../../widget/ToolBarButton';
import { Coverable } from '../Coverable';
import { playLabel } from './playLabel';
import { enabledButtons } from './runControl';
import { pressStop, runControl } from './runs';

/** A tap while a list still rolls only halts the list: no click follows. The robot has to stop all the same. */
function stopByTouch(event: TouchEvent): void {
  event.preventDefault();
  pressStop();
}

export function RobotToolbarButtons() {
  const state = useAppState();
  const run = useStore(runControl.store);
  const enabled = enabledButtons(run.phase, run);
  const isCovered = useStore(sceneWindowStore).scene !== null;
  return (
    <div className="robot_toolbar" role="toolbar" aria-label={i18n.t('Run the program')}>
      <Coverable>
        <ToolBarButton
          id="toolbar_play_button"
          domClassName="tool_play"
          icon="play"
          label={i18n.t(playLabel)}
          isActive={enabled.play}
          onClickCallback={runControl.play}
        />
        {robotFor(state).runner?.(state).steps && (
          <ToolBarButton
            domClassName="tool_pause tool_step"
            icon="step"
            label={i18n.t('Step')}
            isActive={enabled.step}
            eachPress
            onClickCallback={runControl.step}
          />
        )}
      </Coverable>
      {/* Open menus leave what is marked so alive. */}
      <div
        className="always_in_reach"
        data-react-aria-top-layer
        inert={isCovered && !enabled.stop}
        onTouchEnd={enabled.stop ? stopByTouch : undefined}
      >
        <ToolBarButton
          domClassName="tool_pause tool_stop"
          icon="stop"
          label={i18n.t('Stop')}
          isActive={enabled.stop}
          eachPress="always"
          onClickCallback={pressStop}
        />
      </div>
    </div>
  );
}
