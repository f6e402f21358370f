/** What this program adds to the library's blocks: its own descriptors, marks for menus, and a few plain operations. */
import { type BlockDescriptor, toLibraryForm } from './descriptor';
import { withoutEvents } from './events';
import { Blockly } from './library';

declare module 'blockly/core' {
  interface Input {
    /** See the descriptor's argument. */
    keepsWords?: boolean;
  }
  interface Block {
    /** The palette category that the descriptor names, one of `Categories`. */
    category?: string;
    checkboxInFlyout?: boolean;
    /** The value can be watched in the monitor. */
    canMonitor?: boolean;
    isVariableGetter?: boolean;
    canConvertBlock?: boolean;
    canConvertStack?: boolean;
    canConvertSubBlocks?: boolean;
    convertToOutput?: 'number' | 'boolean';
    isConvertDummy?: boolean;
    isCShape?: boolean;
    isEShape?: boolean;
    isCEShape?: boolean;
    readonly disabled: boolean;
    setEnabled(enabled: boolean): void;
    /** Draws the block as switched on or off. */
    updateBlockTreeStateColours(disabled: boolean): void;
    /** Lets screen readers hear the block as it is now. The library misses changes that are made without events. */
    describeAgain(): void;
    /** The value itself. While it is switched off: what was typed into its socket before it came, or nothing. */
    whatCounts(): Block | undefined;
    /** Whether the block starts a script. */
    isHatBlock(): boolean;
    /**
     * The block as a sentence. `correct` may put each field's text into better words. With `maxLength` it ends before the
     * blocks that stand inside.
     */
    toStringCustom(correct?: FieldTextCorrector, maxLength?: number, emptyToken?: string): string;
  }
}

/** Gets a field's text and the field, and answers what to say. */
export type FieldTextCorrector = (text: string, field: Blockly.Field) => string;

/** A block as its `init` sees it: `jsonInit` takes this program's descriptors. */
export type EditorBlock = Omit<Blockly.Block, 'jsonInit'> & { jsonInit(descriptor: BlockDescriptor): void };

export interface BlockDefinition {
  /** Runs once for every new block of the type, in the workspace and in the palette alike. */
  init(this: EditorBlock): void;
  getDeveloperVariables?(this: EditorBlock): unknown[];
}

const prototype = Blockly.Block.prototype;
const libraryInit = prototype.jsonInit;

prototype.jsonInit = function (this: Blockly.Block, descriptor: BlockDescriptor) {
  if (descriptor.category) this.category = descriptor.category;
  if (descriptor.checkboxInFlyout) this.checkboxInFlyout = true;
  libraryInit.call(this, toLibraryForm(this, descriptor));
  for (const argument of descriptor.args0 ?? []) {
    const input = argument.type === 'input_value' && argument.keepsWords && this.getInput(argument.name);
    if (input) input.keepsWords = true;
  }
};

Object.defineProperty(prototype, 'disabled', {
  configurable: true,
  get(this: Blockly.Block) {
    return !this.isEnabled();
  },
});

prototype.setEnabled = function (enabled) {
  this.setDisabledReason(!enabled, Blockly.constants.MANUALLY_DISABLED);
};

prototype.updateBlockTreeStateColours = function () {
  // The library knows the state by itself, and also that blocks inside one that is off don't run.
  if (this instanceof Blockly.BlockSvg) this.updateDisabled();
};

prototype.describeAgain = function () {
  (this as { recomputeAriaContext?(): void }).recomputeAriaContext?.();
  // A value is read out as a part of the block that holds it.
  if (this.outputConnection) this.getParent()?.describeAgain();
};

prototype.whatCounts = function () {
  if (this.isEnabled()) return this;
  const socket = this.outputConnection?.targetConnection;
  const typed = socket?.getShadowDom();
  if (!socket || !typed) return undefined;
  // An unregistered workspace, which is garbage once nobody reads the value any more.
  const nowhere = new Blockly.Workspace();
  Blockly.common.unregisterWorkspace(nowhere);
  const behind = withoutEvents(() => Blockly.Xml.domToBlock(typed, nowhere));
  behind.id = this.id;
  behind.workspace = this.workspace;
  behind.getParent = () => this.getParent();
  if (behind.outputConnection) behind.outputConnection.targetConnection = socket;
  return behind;
};

prototype.isHatBlock = function () {
  return !this.outputConnection && !this.previousConnection && !!this.nextConnection;
};

prototype.toStringCustom = function (correct = (text) => text, maxLength, emptyToken = '') {
  const words: string[] = [];
  for (const input of this.inputList) {
    // It only repeats what the others say.
    if (input.name === Blockly.constants.COLLAPSED_INPUT_NAME) continue;
    for (const field of input.fieldRow) {
      // Pictures on a block, such as a loop's arrow or a button, are no part of the sentence. A sign is.
      if (!(field instanceof Blockly.FieldImage) || field.getText() === '÷')
        words.push(correct(field.getText(), field));
    }
    if (maxLength && input.type === Blockly.inputs.inputTypes.STATEMENT) break;
    const inside: string[] = [];
    // A slot can hold several blocks. All are read out, with a pause between them.
    for (let inner = input.connection?.targetBlock(); inner; inner = inner.getNextBlock()) {
      inside.push(inner.toStringCustom(correct, undefined, emptyToken));
    }
    if (input.connection) words.push(inside.join(', ') || emptyToken);
  }
  const sentence = words.filter((word) => word.trim()).join(' ');
  return maxLength && sentence.length > maxLength ? `${sentence.slice(0, maxLength - 1)}…` : sentence;
};
