import { useMemo } from 'react';
import { MODALCONTROL } from '../controls/dialogs';
import { robotToolbarStore } from '../controls/toolbar';
import { topMenuStore } from '../controls/topMenu';
import { i18n } from '../i18n';
import { useStore } from '../useStore';
import { ButtonBase } from '../widget/ButtonBase';
import { DropdownMenu } from '../widget/DropdownMenu';
import { RobotPanel } from './robot/RobotPanel';
import { RobotToolbarButtons } from './toolbar/RobotToolbarButtons';
import { createLogoClicks } from './topMenu/logoClicks';
import { ProjectNameField } from './topMenu/ProjectNameField';
import { fileMenu, runControl, toolsMenu } from './wiring';

const Logo = () => {
  const handleClickIconHack = useMemo(() => createLogoClicks(MODALCONTROL.showDevMenu), []);
  return (
    // Not a button: nothing happens on a press that people would look for.
    // biome-ignore lint/a11y/useKeyWithClickEvents: the hidden menu is for support staff
    // biome-ignore lint/a11y/noStaticElementInteractions: as above
    <div className="topmenu_logo" onClick={handleClickIconHack}>
      <img src="./static/img/icon.svg" alt="Pelmora" draggable={false} />
    </div>
  );
};

export function TopMenu() {
  const { phase } = useStore(runControl.store);
  const { brainConnected } = useStore(robotToolbarStore);
  const { appMode } = useStore(topMenuStore);
  return (
    <header className="topmenu">
      <Logo />
      <nav className="topmenu_menus" aria-label={i18n.t('Menus')}>
        <DropdownMenu
          id="file_menu"
          label={i18n.t('File')}
          icon="file"
          options={fileMenu.getFileMenuOptions()}
        />
        <DropdownMenu
          id="tools_menu"
          label={i18n.t('Tools')}
          icon="tools"
          options={toolsMenu.getToolsMenuOptions()}
        />
      </nav>
      <ProjectNameField onRename={() => {}} />
      <div className="topmenu_undo">
        <ButtonBase icon="undo" spokenLabel={i18n.t('Undo')} isActive={false} />
        <ButtonBase icon="redo" spokenLabel={i18n.t('Redo')} isActive={false} />
      </div>
      <RobotPanel phase={phase} onConnect={() => {}} onDisconnect={() => {}} onUpdate={() => {}} />
      <RobotToolbarButtons
        phase={phase}
        isConnected={brainConnected}
        canStep={appMode === 'Blocks'}
        onPlay={() => void runControl.play()}
        onStep={() => void runControl.step()}
        onStop={runControl.stop}
      />
    </header>
  );
}
