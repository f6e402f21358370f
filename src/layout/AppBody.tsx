import { PanelGuard } from '../widget/PanelGuard';
import { ConsoleDock } from './ConsoleDock';
import { MainPanel } from './MainPanel';
import { RightPanel } from './RightPanel';

/** Everything under the top bar: the program with the console below it, and the side panel beside them. */
export const AppBody = ({ isCovered }: { isCovered: boolean }) => (
  <div className="app_body" inert={isCovered}>
    <div className="app_body_program">
      <MainPanel />
      <PanelGuard>
        <ConsoleDock />
      </PanelGuard>
    </div>
    <RightPanel />
  </div>
);
