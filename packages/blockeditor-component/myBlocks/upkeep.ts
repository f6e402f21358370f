/** Making and changing My Blocks, and keeping calls and reporters in step with their definition. */
import { inOneStep, withoutEvents } from '../events';
import { Blockly } from '../library';
import { tell } from '../stepsAloud';
import { putBelowScripts } from '../toolbox/takenByKeys';
import {
  type ArgumentBlock,
  argumentTypes,
  fillPrototype,
  findPrototype,
  isArgument,
  isSigned,
  prototypesIn,
  type SignedBlock,
  signatureInput,
} from './blocks';
import {
  fromMutation,
  inputsOf,
  type Signature,
  toMutation,
  toProcCode,
  withFreeNames,
  wordsOf,
} from './signature';

/** Gets the description of the block to begin with, and answers with another one, or with nothing to leave it as it is. */
export type AskForSignature = (data: Element, answer: (mutation?: Element | null) => void) => void;

const procCodesIn = (workspace: Blockly.Workspace, except?: SignedBlock): Set<string> =>
  new Set(
    prototypesIn(workspace)
      .filter((prototype) => prototype !== except)
      .map(({ signature }) => toProcCode(signature)),
  );

/** Puts the hat with its signature where it can be seen. */
function defineMyBlock(workspace: Blockly.WorkspaceSvg, signature: Signature): void {
  inOneStep(() => {
    const extraState = Blockly.Xml.domToText(toMutation(signature));
    const hat = Blockly.serialization.blocks.append(
      {
        type: 'procedures_definition',
        inputs: { [signatureInput]: { block: { type: 'procedures_prototype', extraState } } },
      },
      workspace,
      { recordUndo: true },
    ) as Blockly.BlockSvg;
    const prototype = hat.getInputTargetBlock(signatureInput);
    if (isSigned(prototype)) fillPrototype(prototype);
    const { left, top, width } = workspace.getMetricsManager().getViewMetrics(true);
    hat.moveBy(workspace.RTL ? left + width - 40 : left + 40, top + 40);
    putBelowScripts(hat);
    void Blockly.renderManagement
      .finishQueuedRenders()
      .then(() => workspace.scrollBoundsIntoView(hat.getBoundingRectangle(), 40));
  });
}

/** Changes a My Block everywhere: in its hat, in its script and in every call. */
function changeMyBlock(prototype: SignedBlock, signature: Signature): void {
  const { workspace } = prototype;
  const before = toProcCode(prototype.signature);
  const calls = workspace.getBlocksByType('procedures_call', false).filter(isSigned);
  inOneStep(() => {
    prototype.changeSignature(signature);
    for (const call of calls) if (toProcCode(call.signature) === before) call.changeSignature(signature);
  });
}

export function askForMyBlock(workspace: Blockly.WorkspaceSvg, prototype?: SignedBlock): void {
  const start: Signature = prototype?.signature ?? [];
  Procedures.externalProcedureDefCallback?.(toMutation(start), (mutation) => {
    const wanted = mutation ? fromMutation(mutation) : [];
    if (!wanted.length) return;
    const signature = withFreeNames(wanted, procCodesIn(workspace, prototype));
    if (prototype) changeMyBlock(prototype, signature);
    else {
      defineMyBlock(workspace, signature);
      tell('name', 'new', wordsOf(signature));
    }
  });
}

const prototypeAbove = (block: Blockly.Block): SignedBlock | undefined => {
  const inner = block.getRootBlock().getInputTargetBlock(signatureInput);
  return isSigned(inner) ? inner : undefined;
};

const reasonOutside = 'OUTSIDE_MY_BLOCK';
const reasonUndefined = 'MY_BLOCK_UNDEFINED';

export const Procedures = {
  externalProcedureDefCallback: undefined as AskForSignature | undefined,

  /** The hat of the My Block that this block calls. */
  definitionOf: (block: Blockly.Block): Blockly.Block | undefined =>
    isSigned(block) ? findPrototype(block.workspace, toProcCode(block.signature))?.getRootBlock() : undefined,

  /** The name on a block whose definition is not in the program. */
  undefinedName: (block: Blockly.Block): string | undefined =>
    isSigned(block) && block.type === 'procedures_call' && !Procedures.definitionOf(block)
      ? wordsOf(block.signature)
      : undefined,
};

/** A reporter takes the value of the My Block whose script it stands in. Anywhere else it has none, and shows it. */
function settleArgument(reporter: ArgumentBlock): void {
  const prototype = prototypeAbove(reporter);
  const inputs = prototype ? inputsOf(prototype.signature) : [];
  const name = reporter.getFieldValue('VALUE');
  const input =
    inputs.find(({ id }) => id === reporter.argumentId) ??
    inputs.find((each) => each.name === name && argumentTypes[each.kind] === reporter.type);
  if (prototype && input) {
    reporter.procedureDefId = prototype.id;
    reporter.argumentId = input.id;
    if (name !== input.name) reporter.setFieldValue(input.name, 'VALUE');
  }
  reporter.setDisabledReason(!input, reasonOutside);
}

/** Brings the reporters in the block, and in all that hangs on it, in step with the script they stand in. */
export function settleArguments(block: Blockly.Block): void {
  const reporters = block.getDescendants(false).filter(isArgument);
  if (reporters.length) withoutEvents(() => reporters.forEach(settleArgument));
}

/** A call whose definition is gone does nothing; it shows that until the definition is back. */
function settleCalls(workspace: Blockly.Workspace, defined: ReadonlySet<string>): void {
  withoutEvents(() => {
    for (const call of workspace.getBlocksByType('procedures_call').filter(isSigned)) {
      call.setDisabledReason(!defined.has(toProcCode(call.signature)), reasonUndefined);
    }
  });
}

/** A copied definition gets a name of its own, in the same undo step. */
function renameCopies(workspace: Blockly.Workspace, event: Blockly.Events.BlockCreate): void {
  const hats = (event.ids ?? [])
    .map((id) => workspace.getBlockById(id))
    .filter((block) => block?.type === 'procedures_definition');
  for (const hat of hats) {
    const prototype = hat?.getInputTargetBlock(signatureInput);
    if (!isSigned(prototype)) continue;
    const taken = procCodesIn(workspace, prototype);
    if (!taken.has(toProcCode(prototype.signature))) continue;
    Blockly.Events.setGroup(event.group);
    prototype.changeSignature(withFreeNames(prototype.signature, taken));
    Blockly.Events.setGroup(false);
  }
}

/** After every change, whoever made it: what calls and reporters show follows from the definitions, so undo need not know. */
export function watchMyBlocks(workspace: Blockly.WorkspaceSvg): void {
  let offered = '';
  workspace.addChangeListener((event) => {
    if (event.isUiEvent) return;
    if (event instanceof Blockly.Events.BlockCreate && event.recordUndo) renameCopies(workspace, event);
    const defined = procCodesIn(workspace);
    settleCalls(workspace, defined);
    for (const type of Object.values(argumentTypes)) workspace.getBlocksByType(type).forEach(settleArguments);
    const present = [...defined].join('\n');
    if (present !== offered) workspace.refreshToolboxSelection();
    offered = present;
  });
}
