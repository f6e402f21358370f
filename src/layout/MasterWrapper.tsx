import { useLanguage } from '../useLanguage';
import { useStore } from '../useStore';
import { PanelGuard } from '../widget/PanelGuard';
import { Coverable } from './Coverable';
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
        <Coverable>{TopMenu && <TopMenu />}</Coverable>
        <div className="topmenu_robot">
          <Coverable>{RobotPanels && <RobotPanels />}</Coverable>
          <RobotToolbarButtons />
        </div>
      </header>
      <Coverable>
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
      </Coverable>
      {Overlays && <Overlays />}
    </div>
  );
}
