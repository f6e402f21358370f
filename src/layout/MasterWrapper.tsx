import { drivesRobot } from '../lines';
import { useLanguage } from '../useLanguage';
import { useStore } from '../useStore';
import { classes } from '../widget/ButtonBase';
import { PanelGuard } from '../widget/PanelGuard';
import { MainPanel } from './MainPanel';
import { RobotToolbarButtons } from './toolbar/RobotToolbarButtons';
import { windowPartsStore } from './windowParts';

/**
 * The whole main window: the top bar, under it a grid in which the program with its console and all that is open beside it have
 * an area each. A change of language draws all of it again, open menus included.
 */
export function MasterWrapper() {
  useLanguage();
  const { TopMenu, RobotPanels, ConsoleDock, Beside, Overlays } = useStore(windowPartsStore);
  return (
    <div id="master_wrapper" className="flex_column noselect">
      {/* The project at its start, the robot and the run at its end. */}
      <header className="topmenu">
        {TopMenu && <TopMenu />}
        <div className={classes('topmenu_robot', !drivesRobot && 'has_many_buttons')}>
          {RobotPanels && <RobotPanels />}
          <RobotToolbarButtons />
        </div>
      </header>
      <div className="app_body">
        <div className="app_body_program">
          <MainPanel />
          {ConsoleDock ? (
            <PanelGuard>
              <ConsoleDock />
            </PanelGuard>
          ) : (
            <section className="console_dock" />
          )}
        </div>
        {Beside && <Beside />}
      </div>
      {Overlays && <Overlays />}
    </div>
  );
}
