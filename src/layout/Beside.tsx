import { currentLine } from '../lines';
import { LoadedView } from './LoadedView';
import { TutorialVideoPortal } from './portals/TutorialVideoPortal';
import { RightPanel } from './RightPanel';

/** What people open beside the program. Each has an area of the window's grid, where it covers nothing. */
export const Beside = () => (
  <>
    <RightPanel />
    {currentLine.beside && <LoadedView view={currentLine.beside} isOverlay />}
    <TutorialVideoPortal />
  </>
);
