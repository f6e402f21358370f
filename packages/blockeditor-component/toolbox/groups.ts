import { Blockly } from '../library';

/** The palette's column of categories. */
export class EditorToolbox extends Blockly.Toolbox {
  /** The library closes a category that is chosen again. Children click twice: a palette that has its own room stays open. */
  protected override onClick_(event: PointerEvent): void {
    const isOnOpen = event.target instanceof Element && event.target.id === this.getSelectedItem()?.getId();
    if (!isOnOpen || this.getFlyout()?.autoClose) super.onClick_(event);
  }
}

Blockly.registry.register(Blockly.registry.Type.TOOLBOX, Blockly.registry.DEFAULT, EditorToolbox, true);
