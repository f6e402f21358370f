import { Blockly } from '../library';

/** The palette's column of categories. */
export class EditorToolbox extends Blockly.Toolbox {
  /**
   * The library closes a category that is chosen again, and with a press beside them. Children click twice: a palette that has its own
   * room stays open.
   */
  protected override onClick_(event: PointerEvent): void {
    const item = event.target instanceof Element ? this.getToolboxItemById(event.target.id) : null;
    const opensOther = item && item !== this.getSelectedItem() && !Blockly.browserEvents.isRightButton(event);
    if (opensOther || this.getFlyout()?.autoClose) super.onClick_(event);
    // Else the library would wait for the end of this press, and hear no other one.
    else Blockly.Touch.clearTouchIdentifier();
  }

  /** The library moves the program by the width of the open category, and not to where the palette's column ends. */
  override handleToolboxItemResize(): void {
    super.handleToolboxItemResize();
    const { scrollX, scrollY } = this.workspace_;
    this.workspace_.scroll(scrollX, scrollY, false);
  }
}

Blockly.registry.register(Blockly.registry.Type.TOOLBOX, Blockly.registry.DEFAULT, EditorToolbox, true);
