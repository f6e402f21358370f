import { partPictures } from '@pelmora/blockeditor-component';
import { appState } from '../../AppInfo';
import { robotFor } from '../../lines';
import { idle } from '../../loadAhead';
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
    const pictures = [...Object.values(branchIcons), ...partPictures()];
    for (const type of new Set(entries.map((entry) => entry.getAttribute('type') ?? ''))) {
      // All blocks at once would keep a slow computer from answering for half a second.
      await idle();
      pictures.push(...BlockEditor.picturesOf(workspace.newBlock(type)));
    }
    return pictures;
  } finally {
    workspace.dispose();
  }
}
