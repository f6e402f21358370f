import { mainPanelStore, RIGHT_PANEL_CONTROL, SideDisplays } from '../controls/panels';
import { i18n } from '../i18n';
import { useStore } from '../useStore';
import { SidePanelControlBtn } from './SidePanelControlBtn';
import { offeredDisplays } from './sideDisplays';

/** The program, and the buttons that open the side panel while it is closed. */
export function MainPanel() {
  const { sidePanelActive } = useStore(mainPanelStore);
  return (
    <main className="main_panel" aria-label={i18n.t('Program')}>
      <div className="main_panel_workspace" />
      <div className="side_panel_buttons">
        {offeredDisplays.map(({ display, labelKey, icon, name }) => (
          <SidePanelControlBtn
            key={name}
            id={display === SideDisplays.Help ? 'top_help_button' : undefined}
            isVisible={!sidePanelActive}
            icon={icon}
            label={i18n.t(labelKey)}
            onClickCallback={() => RIGHT_PANEL_CONTROL.choose(display)}
          />
        ))}
      </div>
    </main>
  );
}
