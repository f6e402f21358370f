/**
 * The main block workspaces: those that hold the user's program. One of them is current, and every part of the program that
 * needs the user's blocks asks for it. A dialog's workspace is never among them.
 */
import type { BlockEditorWorkspaceController, Blockly } from '@pelmora/blockeditor-component';

const controllers: BlockEditorWorkspaceController[] = [];
let current: BlockEditorWorkspaceController | undefined;

export const getCurrentMainController = (): BlockEditorWorkspaceController | undefined => current;

/** Enters a controller and makes it the current one. */
export function addMainController(controller: BlockEditorWorkspaceController): void {
  if (!controllers.includes(controller)) controllers.push(controller);
  current = controller;
}

/** When the current controller leaves, the one that was entered earliest takes over. */
export function removeMainController(controller: BlockEditorWorkspaceController): void {
  const index = controllers.indexOf(controller);
  if (index >= 0) controllers.splice(index, 1);
  if (current?.blockEditorWorkspaceID === controller.blockEditorWorkspaceID) current = controllers[0];
}

export const findControllerByWorkspaceID = (id: string): BlockEditorWorkspaceController | undefined =>
  controllers.find((controller) => controller.blockEditorWorkspaceID === id);

export const getMainWorkspace = (): Blockly.WorkspaceSvg | undefined => current?.blockEditorWorkspace;

/** Every block of the program, nested ones included; none without a main workspace. */
export const programBlocks = (): Blockly.BlockSvg[] => getMainWorkspace()?.getAllBlocks(false) ?? [];
