import { i18n } from '../../i18n';
import { robotFor } from '../../lines';
import { useAppState } from '../../useAppState';
import { useStore } from '../../useStore';
import { classes } from '../../widget/ButtonBase';
import { ToolBarButton } from '../../widget/ToolBarButton';
import { playLabel } from './playLabel';
import { enabledButtons } from './runControl';
import { pressStop, runControl } from './runs';

export function RobotToolbarButtons() {
  const state = useAppState();
  const run = useStore(runControl.store);
  const enabled = enabledButtons(run.phase, run);

  return (
    <div className="robot_toolbar" role="toolbar" aria-label={i18n.t('Run the program')}>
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
      {/* What lies over the window, such as menus and dialogs, leaves what is marked so alive. */}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the button in it takes the clicks */}
      <div
        className={classes('always_in_reach', enabled.stop && 'is_wanted')}
        data-react-aria-top-layer
        // It stops the robot as a finger or the mouse comes down: a hasty hand has slipped off by the end of its press.
        onPointerDown={pressStop}
        // Whoever types goes on typing.
        onMouseDown={(event) => event.preventDefault()}
        // As a finger goes, it would press what lies there by then.
        onTouchEnd={(event) => event.preventDefault()}
      >
        <ToolBarButton
          domClassName="tool_pause tool_stop"
          icon="stop"
          label={i18n.t('Stop')}
          isActive={enabled.stop}
          // Nobody needs it then, and in a dialog it would be the first stop.
          tabIndex={enabled.stop ? undefined : -1}
          eachPress="always"
          onClickCallback={pressStop}
        />
      </div>
    </div>
  );
}
