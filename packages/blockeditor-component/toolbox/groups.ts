import { Blockly } from '../library';

/** The palette's column of categories. */
class EditorToolbox extends Blockly.Toolbox {
  private isOpenPressed = false;

  /** The click comes only once the finger has not scrolled the categories. */
  protected override attachEvents_(container: HTMLDivElement, contents: HTMLDivElement): void {
    super.attachEvents_(container, contents);
    container.addEventListener('click', () => {
      if (!this.isOpenPressed || !this.getFlyout()?.autoClose) return;
      Blockly.getFocusManager().focusNode(this);
      this.clearSelection();
    });
  }

  /**
   * The library closes a category that is pressed again, and with a press outside them. Children press twice, and miss: the palette
   * goes back to its first block, and only one over the program closes. A press outside the categories does nothing.
   */
  protected override onClick_(event: PointerEvent): void {
    const item = event.target instanceof Element ? this.getToolboxItemById(event.target.id) : null;
    const isPressed = item && !Blockly.browserEvents.isRightButton(event);
    this.isOpenPressed = Boolean(isPressed) && item === this.getSelectedItem();
    if (isPressed && !this.isOpenPressed) super.onClick_(event);
    else {
      if (isPressed) {
        Blockly.hideChaff(true);
        this.getFlyout()?.scrollToStart();
      }
      // Else the library would wait for the end of this press, and hear no other one.
      Blockly.Touch.clearTouchIdentifier();
      // The keyboard stays where it is: with it the library closes the palette.
      if (!item) event.preventDefault();
    }
  }

  /**
   * The keyboard goes to the program as something comes down there, and the palette would close. What comes next decides that. It goes
   * to a dialog, too, such as that of “Make a block”: whoever comes back wants what was made, and not the category's first block.
   */
  override autoHide(onlyClosePopups: boolean): void {
    const gesture = this.workspace_.currentGesture_;
    const isBehindDialog = this.HtmlDiv?.inert;
    if (!isBehindDialog && (!gesture || gesture.hasStarted())) super.autoHide(onlyClosePopups);
  }

  /** The library moves the program by the width of the open category, and not to where the palette's column ends. */
  override handleToolboxItemResize(): void {
    super.handleToolboxItemResize();
    const { scrollX, scrollY } = this.workspace_;
    this.workspace_.scroll(scrollX, scrollY, false);
  }
}

Blockly.registry.register(Blockly.registry.Type.TOOLBOX, Blockly.registry.DEFAULT, EditorToolbox, true);
