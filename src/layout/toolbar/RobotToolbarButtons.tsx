import { i18n } from '../../i18n';
import { currentBrowser, WebBrowsers } from '../../platformInfo';
import { targetIsDibbitOrPello, targetIsMiboOrKelda, targetIsPlaygrounds } from '../../targetPlatform';
import { ToolBarButton } from '../../widget/ToolBarButton';
import type { RunPhase } from './runControl';
import { enabledButtons } from './runControl';

/** Lines that download first and then run say "Run"; where one press does all, it is "Start". */
const playLabel =
  targetIsPlaygrounds || targetIsDibbitOrPello || (targetIsMiboOrKelda && currentBrowser !== WebBrowsers.None)
    ? 'Start'
    : 'Run';

interface RobotToolbarButtonsProps {
  phase: RunPhase;
  isConnected: boolean;
  canStep: boolean;
  onPlay: () => void;
  onStep: () => void;
  onStop: () => void;
}

export function RobotToolbarButtons({
  phase,
  onPlay,
  onStep,
  onStop,
  ...connection
}: RobotToolbarButtonsProps) {
  const enabled = enabledButtons(phase, connection);
  return (
    <div className="robot_toolbar" role="toolbar" aria-label={i18n.t('Run the program')}>
      <ToolBarButton
        id="toolbar_play_button"
        domClassName="tool_play"
        icon="play"
        label={i18n.t(playLabel)}
        isActive={enabled.play}
        onClickCallback={onPlay}
      />
      <ToolBarButton
        domClassName="tool_pause tool_step"
        icon="step"
        label={i18n.t('Step')}
        isActive={enabled.step}
        onClickCallback={onStep}
      />
      <ToolBarButton
        domClassName="tool_pause tool_stop"
        icon="stop"
        label={i18n.t('Stop')}
        isActive={enabled.stop}
        onClickCallback={onStop}
      />
    </div>
  );
}
