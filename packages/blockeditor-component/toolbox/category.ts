/*
 * Replaces the library's palette categories with ones whose colours and signs come from the theme.
 * The icon starts as a disc with an empty path; the colouring step then passes the colour to the
 * stylesheet as a variable and fills in the strokes.
 */
import { Blockly } from '../library';

/** A palette category: a coloured disc with its picture, and the name below. */
class EditorCategory extends Blockly.ToolboxCategory {
  protected override createIconDom_(): Element {
    const disc = document.createElement('span');
    disc.className = 'block_category_disc';
    const picture = Blockly.utils.dom.createSvgElement('svg', { viewBox: '0 0 24 24' }, disc);
    Blockly.utils.dom.createSvgElement('path', {}, picture);
    return disc;
  }

  protected override addColourBorder_(colour: string): void {
    this.rowDiv_?.style.setProperty('--category-color', colour);
    const icon = this.styleOfTheme()?.icon;
    // Without an icon in the theme the strokes are emptied, so none stay from an earlier theme.
    this.iconDom_?.querySelector('path')?.setAttribute('d', icon ?? '');
  }

  private styleOfTheme(): { icon?: string } | undefined {
    const name = (this.toolboxItemDef_ as { categorystyle?: string }).categorystyle ?? '';
    return this.workspace_.getTheme().categoryStyles[name] as { icon?: string } | undefined;
  }

  /** The look of the chosen category is the stylesheet's affair. */
  override setSelected(isSelected: boolean): void {
    super.setSelected(isSelected);
    // An inline colour set by the library would win over the stylesheet.
    this.rowDiv_?.style.removeProperty('background-color');
  }
}

Blockly.registry.register(
  Blockly.registry.Type.TOOLBOX_ITEM,
  Blockly.ToolboxCategory.registrationName,
  EditorCategory,
  true,
);
