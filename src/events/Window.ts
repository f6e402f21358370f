import type { SideDisplays } from '../controls/panels';

/** The panels and editors of the main window. */
export interface WindowEvents {
  'RightPanel.ChangePanel': [display: SideDisplays];
  'RightPanel.DisableCPPConversion': [isDisabled: boolean];
  'HelpSystemManager.setAndOpenBlocksHelp': [workspaceId: string, blockId: string];
}
