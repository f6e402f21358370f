/** Turns blocks into blocks that hold their Python. Each conversion is one step to undo. The generators must be set up. */
import { BlockEditor, type Blockly, setTargetLang } from '../BlockEditorAccess';
import { entryText } from '../Blocks/toolbox';

type Block = Blockly.Block;

const { Python, Xml, Events } = BlockEditor;

/** What the generator of the block's type, or its twin, writes for this block alone. */
function generate<Result>(block: Block, ending = ''): Result {
  const write = Python.generatorFor<Result>(block.type, ending);
  if (!write) throw new Error(`Could not generate code from ${block.type}${ending}`);
  return write(block);
}

function beginPass({ workspace }: Block): void {
  setTargetLang('python');
  Python.init(workspace);
}

const convertBlockToCode = (block: Block): string => generate<string>(block).trimEnd();

function stackFrom(first: Block): Block[] {
  const stack: Block[] = [];
  for (let block: Block | null = first; block; block = block.getNextBlock()) stack.push(block);
  return stack;
}

/** The text of a block as a part of its stack. */
function convertContentBlockToCode(block: Block): string {
  try {
    return convertBlockToCode(block);
  } catch (cause) {
    throw new Error(`Could not generate code for content block ${block.id}`, { cause });
  }
}

/** Made whole, so that undo never meets a half-filled block. */
function createBlock(beside: Block, type: string, fields: Record<string, string>, branches?: number): Block {
  const element = Xml.textToDom(entryText({ block: type, fields }));
  element.removeAttribute('id');
  if (branches) element.prepend(Xml.textToDom(`<mutation branches="${branches}"></mutation>`));
  return Xml.domToBlock(element, beside.workspace);
}

interface Replacement {
  type: string;
  fields: Record<string, string>;
  /** The slots that take over the blocks in those of the old block, in order. */
  slots?: string[];
  /** The last of the blocks that go. */
  last?: Block;
  isDisabled?: boolean;
}

const slotsOf = (block: Block) => block.inputList.filter(({ name }) => name.startsWith('SUBSTACK'));

function replace(
  old: Block,
  { type, fields, slots = [], last = old, isDisabled = !old.isEnabled() }: Replacement,
): Block {
  return Events.inOneStep(() => {
    const socket = (old.outputConnection ?? old.previousConnection)?.targetConnection;
    const place = old.getRelativeToSurfaceXY();
    const inner = slots.map((_, index) => slotsOf(old)[index]?.connection?.targetConnection);
    const next = last.nextConnection?.targetConnection;
    for (const plug of [...inner, next]) plug?.disconnect();
    old.unplug(false);
    const notes = old.getDescendants(true).map((gone) => gone.getCommentText());
    old.dispose(false);

    const block = createBlock(old, type, fields, type === 'mixed_c_expandable' ? slots.length : undefined);
    const { x, y } = block.getRelativeToSurfaceXY();
    block.moveBy(place.x - x, place.y - y);
    const plug = block.outputConnection ?? block.previousConnection;
    if (plug) socket?.connect(plug);
    for (const [index, plug] of inner.entries())
      if (plug) block.getInput(slots[index] ?? '')?.connection?.connect(plug);
    if (next) block.nextConnection?.connect(next);
    if (isDisabled) block.setDisabledReason(true, 'MANUALLY_DISABLED');
    block.setCommentText(notes.filter(Boolean).join('\n') || null);
    return block;
  });
}

const command = (code: string) => ({ type: 'mixed_multiline_command', fields: { MULTILINE_INPUT: code } });

function single(block: Block): Replacement {
  return command(convertBlockToCode(block));
}

/** A block that is switched off among others that run becomes a comment: it is kept, and still does nothing. */
function stack(first: Block): Replacement {
  const blocks = stackFrom(first);
  const isDisabled = blocks.every((block) => !block.isEnabled());
  const texts = blocks.map((block) =>
    convertContentBlockToCode(block).replace(/^/gm, block.isEnabled() || isDisabled ? '' : '# '),
  );
  return { ...command(texts.filter(Boolean).join('\n')), last: blocks.at(-1), isDisabled };
}

const kindOf = (block: Block): string | undefined => block.outputConnection?.getCheck()?.[0];
const isPrinted = (block: Block): boolean => block.getParent()?.getInputTargetBlock('DATA') === block;

function output(block: Block): Replacement {
  const [code] = generate<[string, number]>(block);
  // A print block tells a colour by the block that gives it.
  const text = kindOf(block) === 'ColorName' && isPrinted(block) ? `convert_color_to_string(${code})` : code;
  const type = kindOf(block) === 'Boolean' ? 'mixed_output_boolean' : 'mixed_output_number';
  return { type, fields: { SINGLELINE_INPUT: text.trimEnd() } };
}

/** Whether the socket that holds the value takes the block that would stand for it. */
export function fitsAsCode(block: Block): boolean {
  const taken = block.outputConnection?.targetConnection?.getCheck();
  const given = kindOf(block) === 'Boolean' ? ['Boolean'] : ['Number', 'String'];
  return !taken || given.some((kind) => taken.includes(kind));
}

function oneSlot(block: Block): Replacement {
  const [header = ''] = convertBlockToCode(block).split('\n');
  return { type: 'mixed_c', fields: { INPUT: header }, slots: ['SUBSTACK'] };
}

function severalSlots(block: Block): Replacement {
  const headers = generate<string[]>(block, '_conditions');
  return {
    type: 'mixed_c_expandable',
    fields: Object.fromEntries(headers.map((header, index) => [`INPUT${index + 1}`, header])),
    slots: headers.map((_, index) => `SUBSTACK${index + 1}`),
  };
}

const conversions = { single, stack, output, oneSlot, severalSlots };
export type Conversion = keyof typeof conversions;

/** Answers the new block. Throws, and changes nothing, where the block has no Python. */
export function convert(block: Block, how: Conversion): Block {
  beginPass(block);
  return replace(block, conversions[how](block));
}
