/** The blocks of My Blocks: the hat that defines one, its signature in the hat, the call, and the inputs' reporters. */
import { inOneStep } from '../events';
import { Blockly } from '../library';
import { moveWithParent } from '../moveWithParent';
import { text } from '../texts';
import { CopyDragStrategy } from '../toolbox/flyoutBlocks';
import {
  fromMutation,
  type InputKind,
  inputsOf,
  type MyBlockInput,
  type Signature,
  toMutation,
  toProcCode,
  wordsOf,
} from './signature';

type Block = Blockly.Block;

const style = 'myblocks_blocks';
/** The hat's socket for the signature. */
export const signatureInput = 'PROTOTYPE';

export const argumentTypes: Record<InputKind, string> = {
  n: 'argument_reporter_string_number',
  b: 'argument_reporter_boolean',
};
const checks: Record<InputKind, string | string[]> = { n: ['Number', 'String', 'ColorName'], b: 'Boolean' };

/** A block that shows a signature: the prototype in the hat, or a call. */
export interface SignedBlock extends Block {
  signature: Signature;
  /** Undoable. What stood in inputs that are gone is laid beside the block. */
  changeSignature(signature: Signature): void;
}

export const isSigned = (block: Block | null | undefined): block is SignedBlock =>
  !!block && 'signature' in block;

/** Draws words and sockets. Sockets of inputs that stay keep what they hold. */
function draw(
  block: SignedBlock,
  addSocket: (block: SignedBlock, input: MyBlockInput) => Blockly.inputs.Input,
): void {
  const staying = new Set(inputsOf(block.signature).map(({ id }) => id));
  for (const { name, connection } of [...block.inputList]) {
    if (!connection || !staying.has(name)) block.removeInput(name, true);
  }
  block.signature.forEach((part, index) => {
    if (part.kind === 'label') block.appendDummyInput(`LABEL${index}`).appendField(part.text);
    else if (!block.getInput(part.id)) addSocket(block, part);
    block.moveInputBefore(part.kind === 'label' ? `LABEL${index}` : part.id, null);
  });
}

const signed = (addSocket: Parameters<typeof draw>[1], changed: (block: SignedBlock) => void = () => {}) => ({
  signature: [] as Signature,

  mutationToDom(this: SignedBlock): Element {
    return toMutation(this.signature);
  },

  domToMutation(this: SignedBlock, element: Element): void {
    this.signature = fromMutation(element);
    draw(this, addSocket);
  },

  changeSignature(this: SignedBlock, signature: Signature): void {
    const staying = new Set(inputsOf(signature).map(({ id }) => id));
    inOneStep(() => {
      for (const { id } of inputsOf(this.signature)) {
        const inner = this.getInputTargetBlock(id);
        if (staying.has(id) || !inner) continue;
        // A reporter of the signature itself goes with its input.
        if (this.type === 'procedures_prototype') inner.dispose(false);
        else if (!inner.isShadow()) inner.unplug();
      }
      const before = Blockly.Xml.domToText(toMutation(this.signature));
      this.signature = signature;
      draw(this, addSocket);
      const after = Blockly.Xml.domToText(toMutation(signature));
      Blockly.Events.fire(new Blockly.Events.BlockChange(this, 'mutation', null, before, after));
      changed(this);
    });
  },
});

const socket = (block: SignedBlock, { id, kind }: MyBlockInput) =>
  block.appendValueInput(id).setCheck(checks[kind]);

/** A call comes with a number to type over. When Redo makes it again it has the same id, by which Redo finds what was typed then. */
function callSocket(block: SignedBlock, input: MyBlockInput): Blockly.inputs.Input {
  const made = socket(block, input);
  if (input.kind === 'n')
    made.connection?.setShadowState({
      type: 'math_number_string',
      id: `${block.id}.${input.id}`,
      fields: { NUM: '1' },
    });
  return made;
}

/** An argument's reporter knows which My Block it belongs to. Its field is what the running program looks it up by. */
export interface ArgumentBlock extends Block {
  procedureDefId: string;
  argumentId: string;
}

export const isArgument = (block: Block): block is ArgumentBlock => 'argumentId' in block;

function argumentState(prototype: SignedBlock, { kind, id, name }: MyBlockInput) {
  const extraState = `<mutation procedureDefId="${prototype.id}" argumentId="${id}"></mutation>`;
  return { type: argumentTypes[kind], fields: { VALUE: name }, extraState };
}

/** Whether the reporter stands in the signature itself, from which people drag copies into the script. */
const isSource = (reporter: Block): boolean => reporter.getParent()?.type === 'procedures_prototype';

/** Gives every input of the signature its reporter. */
export function fillPrototype(prototype: SignedBlock): void {
  for (const input of inputsOf(prototype.signature)) {
    const connection = prototype.getInput(input.id)?.connection;
    let reporter = connection?.targetBlock();
    if (!reporter && connection) {
      reporter = Blockly.serialization.blocks.append(argumentState(prototype, input), prototype.workspace, {
        recordUndo: true,
      });
      if (reporter.outputConnection) connection.connect(reporter.outputConnection);
    }
    reporter?.setFieldValue(input.name, 'VALUE');
  }
}

/** A reporter in the signature stays there: dragging it takes a copy. */
class ArgumentDragStrategy extends CopyDragStrategy {
  protected override getTargetBlock(): Blockly.BlockSvg {
    return isSource(this.block) ? super.getTargetBlock() : this.block;
  }
}

/** The sockets of a signature belong to its own reporters: whatever is let go over them must not take their place. */
class SignatureGuard extends Blockly.ConnectionChecker {
  override doDragChecks(
    ...[dragged, socket, distance]: Parameters<Blockly.ConnectionChecker['doDragChecks']>
  ): boolean {
    const belongsToSignature = socket.getSourceBlock().type === 'procedures_prototype';
    return !belongsToSignature && super.doDragChecks(dragged, socket, distance);
  }
}

Blockly.registry.register(
  Blockly.registry.Type.CONNECTION_CHECKER,
  Blockly.registry.DEFAULT,
  SignatureGuard,
  true,
);

const argumentReporter = (output: string | string[]) => ({
  procedureDefId: '',
  argumentId: '',

  init(this: Block) {
    this.jsonInit({
      message0: '%1',
      args0: [{ type: 'field_label_serializable', name: 'VALUE', text: '' }],
      style,
      output,
    });
    if (this instanceof Blockly.BlockSvg) this.setDragStrategy(new ArgumentDragStrategy(this));
  },

  isDeletable(this: Block): boolean {
    return !isSource(this) && Blockly.Block.prototype.isDeletable.call(this);
  },

  mutationToDom(this: ArgumentBlock): Element {
    const element = Blockly.utils.xml.createElement('mutation');
    element.setAttribute('procedureDefId', this.procedureDefId);
    element.setAttribute('argumentId', this.argumentId);
    return element;
  },

  domToMutation(this: ArgumentBlock, element: Element): void {
    this.procedureDefId = element.getAttribute('procedureDefId') ?? '';
    this.argumentId = element.getAttribute('argumentId') ?? '';
  },
});

Object.assign(Blockly.Blocks, {
  procedures_definition: {
    init(this: Block) {
      this.jsonInit({
        message0: text('my_block_define', { block: '%1' }),
        args0: [{ type: 'input_value', name: signatureInput, check: 'MY_BLOCK_SIGNATURE' }],
        style: `${style}_hat`,
        inputsInline: true,
        extensions: ['shape_hat'],
        category: 'event',
      });
    },
  },

  procedures_prototype: {
    ...signed(socket, fillPrototype),
    init(this: SignedBlock) {
      this.jsonInit({ style, inputsInline: true, output: 'MY_BLOCK_SIGNATURE' });
      this.signature = [];
      // Generators read the inputs under these names.
      Object.defineProperties(this, {
        argumentIds_: { get: () => inputsOf(this.signature).map(({ id }) => id) },
        displayNames_: { get: () => inputsOf(this.signature).map(({ name }) => name) },
      });
      moveWithParent(this);
    },
    /** It goes with its hat. */
    isDeletable: () => false,
    /** The function's name in generated programs. */
    getFuncName(this: SignedBlock): string {
      return wordsOf(this.signature);
    },
  },

  procedures_call: {
    ...signed(callSocket),
    init(this: SignedBlock) {
      this.jsonInit({ style, inputsInline: true, extensions: ['shape_statement'] });
      this.signature = [];
    },
  },

  [argumentTypes.n]: argumentReporter(['Number', 'String']),
  [argumentTypes.b]: argumentReporter('Boolean'),
});

export const prototypesIn = (workspace: Blockly.Workspace): SignedBlock[] =>
  workspace
    .getBlocksByType('procedures_definition', true)
    .map((hat) => hat.getInputTargetBlock(signatureInput))
    .filter(isSigned);

export const findPrototype = (workspace: Blockly.Workspace, procCode: string): SignedBlock | undefined =>
  prototypesIn(workspace).find(({ signature }) => toProcCode(signature) === procCode);
