/** Draws small programs as they would look in the editor: same colours, words and writing direction. */
import { BlockEditorWorkspaceBaseController, getPathToMedia } from '@pelmora/blockeditor-component';
import { appState } from '../AppInfo';
import { BlockEditor } from '../BlockEditor/BlockEditorAccess';
import { copyStack } from '../BlockEditor/Core/stackPictures';
import { chosenTheme } from '../BlockEditor/Core/themeChoice';
import { i18n } from '../i18n';
import { robotFor } from '../lines';
import { currentPalette, toProgram } from './programs';
import { pictureOf } from './shapedBlocks';

const scale = 0.7;

/** A workspace that only shows: it lives no longer than it takes to draw. */
class PictureController extends BlockEditorWorkspaceBaseController {
  override getInjectOptions(rtl: boolean) {
    return {
      ...super.getInjectOptions(rtl),
      toolbox: undefined,
      grid: undefined,
      move: { drag: false, wheel: false, scrollbars: false },
      zoom: { controls: false, wheel: false, startScale: 1 },
    };
  }
}

function draw(program: Element): SVGSVGElement[] {
  const place = document.createElement('div');
  place.className = 'block_picture_workshop';
  place.inert = true;
  document.body.appendChild(place);
  const controller = new PictureController(getPathToMedia(), 1, false, false, false, false);
  controller.theme = chosenTheme();
  try {
    controller.injectBlockEditor(place, i18n.dir() === 'rtl');
    const workspace = controller.blockEditorWorkspace;
    if (!workspace) return [];
    BlockEditor.Xml.domToWorkspace(program, workspace);
    return workspace.getTopBlocks(true).map((top) => {
      const picture = copyStack(top);
      const { width, height } = picture.viewBox.baseVal;
      picture.setAttribute('width', String(Math.round(width * scale)));
      picture.setAttribute('height', String(Math.round(height * scale)));
      picture.setAttribute('role', 'img');
      picture.setAttribute('aria-label', top.toStringCustom());
      return picture;
    });
  } finally {
    controller.disposeWorkspace();
    place.remove();
  }
}

/** A drawn block is thrown away, and with any block that goes, the library closes the menu that is open. So the menu has its time. */
async function menuClosed(): Promise<void> {
  while (document.querySelector('.blocklyContextMenu'))
    await new Promise((resolve) => setTimeout(resolve, 100));
}

/** The block, or the program that shows how it is used. */
export async function drawHelpPicture(type: string, isExample: boolean): Promise<SVGSVGElement[]> {
  const robot = robotFor(appState.getAppState());
  const [help, palette] = await Promise.all([robot.help(), currentPalette()]);
  await menuClosed();
  return draw(toProgram(isExample ? help.example(type, palette) : [[pictureOf(type)]], palette));
}
