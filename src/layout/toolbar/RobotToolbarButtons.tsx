import { robotToolbarStore } from '../../controls/toolbar';
import { topMenuStore } from '../../controls/topMenu';
import { i18n } from '../../i18n';
import { currentBrowser, WebBrowsers } from '../../platformInfo';
import { targetIsDibbitOrPello, targetIsMiboOrKelda, targetIsPlaygrounds } from '../../targetPlatform';
import { useStore } from '../../useStore';
import { ToolBarButton } from '../../widget/ToolBarButton';
import { enabledButtons } from './runControl';
import { runPhaseStore, runPresses } from './runPresses';

/** Lines that download first and then run say "Run"; where one press does all, it is "Start". */
const playLabel =
  targetIsPlaygrounds || targetIsDibbitOrPello || (targetIsMiboOrKelda && currentBrowser !== WebBrowsers.None)
    ? 'Start'
    : 'Run';

export function RobotToolbarButtons() {
  const { phase } = useStore(runPhaseStore);
  const { brainConnected } = useStore(robotToolbarStore);
  const { appMode } = useStore(topMenuStore);
  const enabled = enabledButtons(phase, { isConnected: brainConnected, canStep: appMode === 'Blocks' });
  return (
    <div className="robot_toolbar" role="toolbar" aria-label={i18n.t('Run the program')}>
      <ToolBarButton
        id="toolbar_play_button"
        domClassName="tool_play"
        icon="play"
        label={i18n.t(playLabel)}
        isActive={enabled.play}
        onClickCallback={runPresses.play}
      />
      <ToolBarButton
        domClassName="tool_pause tool_step"
        icon="step"
        label={i18n.t('Step')}
        isActive={enabled.step}
        onClickCallback={runPresses.step}
      />
      <ToolBarButton
        domClassName="tool_pause tool_stop"
        icon="stop"
        label={i18n.t('Stop')}
        isActive={enabled.stop}
        onClickCallback={runPresses.stop}
      />
    </div>
  );
}
