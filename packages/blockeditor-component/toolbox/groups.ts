import { Blockly } from '../library';

/** The palette's column of categories. */
class EditorToolbox extends Blockly.Toolbox {
  /**
   * The library closes a category that is chosen again, and with a press outside them. Children click twice, and miss: a palette that
   * has its own room stays open and goes back to its first block, and a press outside the categories does nothing.
   */
  protected override onClick_(event: PointerEvent): void {
    const item = event.target instanceof Element ? this.getToolboxItemById(event.target.id) : null;
    const isPressed = item && !Blockly.browserEvents.isRightButton(event);
    const flyout = this.getFlyout();
    if (isPressed && (item !== this.getSelectedItem() || flyout?.autoClose)) super.onClick_(event);
    else {
      if (isPressed) flyout?.scrollToStart();
      // Else the library would wait for the end of this press, and hear no other one.
      Blockly.Touch.clearTouchIdentifier();
      // The keyboard stays where it is: with it the library closes the palette.
      if (!item) event.preventDefault();
    }
  }

  /** The library moves the program by the width of the open category, and not to where the palette's column ends. */
  override handleToolboxItemResize(): void {
    super.handleToolboxItemResize();
    const { scrollX, scrollY } = this.workspace_;
    this.workspace_.scroll(scrollX, scrollY, false);
  }
}

Blockly.registry.register(Blockly.registry.Type.TOOLBOX, Blockly.registry.DEFAULT, EditorToolbox, true);
