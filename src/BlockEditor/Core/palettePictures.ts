import { appState } from '../../AppInfo';
import { robotFor } from '../../lines';
import { BlockEditor } from '../BlockEditorAccess';
import { branchIcons } from '../Blocks/Common/growing';
import { getMainWorkspace } from './registry';

/** The addresses of the pictures on the palette's blocks and on what these grow, in the editor's theme. */
export async function palettePictures(): Promise<string[]> {
  const blocks = await robotFor(appState.getAppState()).blocks?.();
  const editor = getMainWorkspace();
  if (!blocks || !editor) return [];
  const workspace = Object.assign(new BlockEditor.Workspace(), { getTheme: () => editor.getTheme() });
  try {
    const entries = [...BlockEditor.Xml.textToDom(blocks.toolbox()).querySelectorAll('block')];
    const shown = entries.map((entry) => workspace.newBlock(entry.getAttribute('type') ?? ''));
    return [...shown.flatMap(BlockEditor.picturesOf), ...Object.values(branchIcons)];
  } finally {
    workspace.dispose();
  }
}
