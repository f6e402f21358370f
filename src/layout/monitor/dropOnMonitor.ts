/** Blocks can be dragged onto the monitor, or onto its button while it is closed. */
import { addWatchTarget } from '@pelmora/blockeditor-component';
import { getMainWorkspace } from '../../BlockEditor/BlockEditorController';
import { onMainWorkspace } from '../../BlockEditor/Core/programListeners';
import { MODALCONTROL } from '../../controls/dialogs';
import { RIGHT_PANEL_CONTROL, SideDisplays } from '../../controls/panels';

const inSight = (places: string) =>
  [...document.querySelectorAll(places)].find((place) => place.getClientRects().length > 0);

/** The open monitor with its panel, else the button that opens it. */
const find = () => inSight('.monitor')?.closest('.right_panel') ?? inSight('.blockEditorMonitor');

function onDropped(isWatched: boolean): void {
  // The dropped block takes the keyboard when its drag has ended, and the panel would move the workspace under it.
  setTimeout(() => {
    if (isWatched) RIGHT_PANEL_CONTROL.open(SideDisplays.Monitor);
    else MODALCONTROL.showUnsupportedBlockForMonitor();
  });
}

function addToWorkspace(): void {
  const workspace = getMainWorkspace();
  if (workspace) addWatchTarget(workspace, { find, onDropped });
}

/** Called once. */
export function takeDropsOnMonitor(): void {
  onMainWorkspace(addToWorkspace);
}
