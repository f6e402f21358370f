/*
 * Draws the program area for the mode in the app state: the block workspace or the text editor,
 * with the robot's drive view in front when that tab is chosen. Parts such as the hint and the
 * palette button come from windowPartsStore and are left out until they are there. The buttons at
 * the side hand their display to RIGHT_PANEL_CONTROL and show while mainPanelStore says that no
 * side panel is active.
 */
import { useEffect } from 'react';
import { mainPanelStore, RIGHT_PANEL_CONTROL, SideDisplays } from '../controls/panels';
import { projectNameStore } from '../controls/projectName';
import { i18n } from '../i18n';
import { robotFor } from '../lines';
import type { View } from '../lines/types';
import { afterEditorWords } from '../texteditor/afterEditorWords';
import { useAppState } from '../useAppState';
import { useStore } from '../useStore';
import { classes } from '../widget/ButtonBase';
import { PanelGuard } from '../widget/PanelGuard';
import { Aside } from './Aside';
import { BlockWorkspace } from './BlockWorkspace';
import { LoadedView } from './LoadedView';
import { ProgramTabs } from './ProgramTabs';
import { SidePanelControlBtn } from './SidePanelControlBtn';
import { offeredDisplays } from './sideDisplays';
import { newcomerStore } from './toolbar/newcomer';
import { windowPartsStore } from './windowParts';

/**
 * One constant for good: LoadedView compares views by identity and derives its key from them, so a
 * function made anew at each drawing would mount the editor again and again.
 */
const textEditor: View = async () =>
  (await afterEditorWords(() => import('../texteditor/textEditor'))).loadTextEditor();

/** The program, and the buttons that open the side panel while it is closed. */
export function MainPanel() {
  const { sidePanelActive } = useStore(mainPanelStore);
  const { projectName } = useStore(projectNameStore);
  const state = useAppState();
  const { NextStepHint, PaletteButton } = useStore(windowPartsStore);
  const { isNew } = useStore(newcomerStore);
  const rtl = i18n.dir() === 'rtl';
  // Told after the drawing, because this component reads the same store and must not change it
  // while it draws.
  useEffect(() => mainPanelStore.set({ rtl }), [rtl]);
  const { drive } = robotFor(state).panels;
  // Both are needed: after a change to a robot without a drive view, tabMode may still say Drive,
  // and the code would be inert with no tabs to lead back.
  const isDriving = !!drive && state.tabMode === 'Drive';
  // While driving, the code stays mounted and is merely inert, so the workspace need not be built
  // again afterwards. A change of mode does take it down.
  return (
    <>
      {drive && <ProgramTabs />}
      <main className="main_panel" data-mode={state.mode} aria-label={i18n.t('Program')}>
        <div className="main_panel_code" inert={isDriving}>
          <PanelGuard>
            {state.mode === 'Blocks' && (
              <>
                <BlockWorkspace rtl={rtl} />
                {PaletteButton && <PaletteButton />}
                {/* The hint has its place from the start: the program is fitted into what is left. */}
                {isNew && !(projectName && NextStepHint) && <p className="next_step" />}
                {projectName ? (
                  NextStepHint && <NextStepHint />
                ) : (
                  // Blocks that somebody puts here before the project comes would go again.
                  <p className="empty_place is_loading is_cover">{i18n.t('Loading')}</p>
                )}
              </>
            )}
            {state.mode === 'Text' && <LoadedView view={textEditor} tellsOfLoading takesKeyboard />}
          </PanelGuard>
          <Aside />
        </div>
        {isDriving && (
          <div className="main_panel_drive" role="tabpanel" aria-label={i18n.t('pello.tab.Drive')}>
            <LoadedView view={drive} tellsOfLoading />
          </div>
        )}
        <div className="side_panel_buttons">
          {offeredDisplays(state).map(({ display, labelKey, icon }) => (
            <SidePanelControlBtn
              key={display}
              id={display === SideDisplays.Help ? 'top_help_button' : undefined}
              domClassName={classes(
                `side_${labelKey.toLowerCase()}`,
                display === SideDisplays.Monitor && 'blockEditorMonitor',
              )}
              isVisible={!sidePanelActive}
              icon={icon}
              label={i18n.t(labelKey)}
              onClickCallback={() => RIGHT_PANEL_CONTROL.choose(display)}
            />
          ))}
        </div>
      </main>
    </>
  );
}
