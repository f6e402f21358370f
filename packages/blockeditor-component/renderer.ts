import { MultilineField } from './fields';
import { Blockly } from './library';

const { ConstantProvider, RenderInfo, Renderer } = Blockly.zelos;

/** A field of code, or the socket that takes nothing else. */
const holdsCode = ({ inputList }: Blockly.Block): boolean =>
  inputList.some(
    ({ fieldRow, connection }) =>
      fieldRow.some((field) => field instanceof MultilineField) ||
      connection?.getCheck()?.includes('InputString'),
  );

class EditorRenderInfo extends RenderInfo {
  /**
   * The library moves fields to the right of the notch. Python's indent has a meaning: a header must not stand right of the
   * lines under it, nor one branch's right of another's.
   */
  protected override adjustXPosition_(): void {
    if (!holdsCode(this.block_)) super.adjustXPosition_();
  }
}

const styles = new WeakMap<object, Blockly.Theme.BlockStyle>();

/** Most kinds of blocks share their colours, and the palette is drawn for itself. The library would work them out for each. */
class EditorConstants extends ConstantProvider {
  protected override validatedBlockStyle_(
    given: Partial<Blockly.Theme.BlockStyle>,
  ): Blockly.Theme.BlockStyle {
    const style = styles.get(given) ?? super.validatedBlockStyle_(given);
    styles.set(given, style);
    return style;
  }
}

class EditorRenderer extends Renderer {
  protected override makeConstants_(): EditorConstants {
    return new EditorConstants();
  }

  protected override makeRenderInfo_(block: Blockly.BlockSvg): EditorRenderInfo {
    return new EditorRenderInfo(this, block);
  }
}

/** The library's own, but for the places of code. */
export const renderer = 'Zelos';
Blockly.registry.register(Blockly.registry.Type.RENDERER, renderer, EditorRenderer, true);
