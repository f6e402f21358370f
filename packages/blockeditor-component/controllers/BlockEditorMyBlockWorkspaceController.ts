import { type DeclarationBlock, showDeclaration } from '../myBlocks';
import { BlockEditorWorkspaceBaseController } from './BlockEditorWorkspaceBaseController';

/** Drives the small workspace of the My Blocks dialog, which holds nothing but the block that is being made. */
export class BlockEditorMyBlockWorkspaceController extends BlockEditorWorkspaceBaseController {
  override getDummyToolbox(): undefined {
    return undefined;
  }

  /** Shows the block that the dialog was asked to edit, and answers it. */
  showDeclaration(data?: unknown): DeclarationBlock | undefined {
    return this.workspace && showDeclaration(this.workspace, data);
  }
}
