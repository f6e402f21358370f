import { type DeclarationBlock, showDeclaration } from '../myBlocks';
import { BlockEditorWorkspaceBaseController } from './BlockEditorWorkspaceBaseController';

const inDialogClass = 'blocks_in_dialog';

/** Drives the small workspace of the My Blocks dialog, which holds nothing but the block that is being made. */
export class BlockEditorMyBlockWorkspaceController extends BlockEditorWorkspaceBaseController {
  override getDummyToolbox(): undefined {
    return undefined;
  }

  /**
   * The library draws menus and typed text beside the dialog, not in it. The mark keeps the dialog from taking the focus
   * away from them, the class lifts them above it.
   */
  override injectBlockEditor(container: HTMLElement, rtlEnabled: boolean): void {
    super.injectBlockEditor(container, rtlEnabled);
    document.body.classList.add(inDialogClass);
    for (const layer of document.querySelectorAll('.blocklyWidgetDiv, .blocklyDropDownDiv')) {
      layer.setAttribute('data-react-aria-top-layer', 'true');
    }
  }

  override disposeWorkspace(): void {
    super.disposeWorkspace();
    document.body.classList.remove(inDialogClass);
  }

  /** Shows the block that the dialog was asked to edit, and answers it. */
  showDeclaration(data?: unknown): DeclarationBlock | undefined {
    return this.workspace && showDeclaration(this.workspace, data);
  }
}
