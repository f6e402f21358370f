import type { SideDisplays } from '../controls/panels';

/** The panels and editors of the main window. */
export interface WindowEvents {
  'RightPanel.ChangePanel': [display: SideDisplays];
  /** Around every change of the camera robot's files. */
  'RightPanel.PauseSarvikScreenStream': [isPaused: boolean];
  /** Asks every owner of picture slots to write them to the log. */
  'DEV.logImageSlots': [];
  /** The small robot's battery reads so many percent until its link ends. */
  'DEV.setFakeBattery': [percent: number];
  'DEV.enableStreaming': [isEnabled: boolean];
  /** The sticks and buttons of the Drive tab go back to rest, whoever holds them. */
  'RemoteControl.LetGo': [];
  'RightPanel.OpenAIVisionConfig': [];
  'RightPanel.CloseAIVisionConfig': [];
  'RightPanel.DisableCPPConversion': [isDisabled: boolean];
  'HelpSystemManager.setAndOpenBlocksHelp': [workspaceId: string, blockId: string];
}
