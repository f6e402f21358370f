/** Programs that hold every block of a line with every choice of its drop-downs, for those who generate or run blocks. */
import { BlockEditor, type Blockly, type OptionRow } from '../../src/BlockEditor/BlockEditorAccess';

const { Blocks, Xml } = BlockEditor;

/** The types that are registered under these prefixes, also those that no palette offers any more. */
export const registeredTypes = (...prefixes: string[]): string[] =>
  Object.keys(Blocks).filter((type) => prefixes.some((prefix) => type.startsWith(`${prefix}_`)));

export const paletteEntries = (toolbox: string): Element[] => [
  ...Xml.textToDom(toolbox).querySelectorAll('category > block'),
];

export const paletteTypes = (toolbox: string): string[] =>
  paletteEntries(toolbox).map((entry) => entry.getAttribute('type') ?? '');

/** What a program says that no list of its blocks offers. The block would keep it, and show it as it is written. */
export const unknownChoices = (workspace: Blockly.Workspace): string[] =>
  workspace.getAllBlocks(false).flatMap((block) =>
    [...block.getFields()].flatMap((field) => {
      const offered = 'getRows' in field && (field.getRows as () => OptionRow[])().map(([, value]) => value);
      const value = field.getValue();
      return offered && !offered.includes(value) ? `${block.type} ${field.name}=${value}` : [];
    }),
  );

/** What fills a socket that takes this kind of value. The first kind that the socket takes counts. */
const fillings: Record<string, Blockly.serialization.blocks.State> = {
  Number: { type: 'math_number', fields: { NUM: 2 } },
  NumberOnly: { type: 'math_positive_number_only', fields: { NUM: 2 } },
  Boolean: { type: 'bool_input' },
  ColorName: { type: 'mibo_sensing_color_value' },
};

/** A block with a value in every socket. */
export function filledBlock(workspace: Blockly.Workspace, type: string): Blockly.Block {
  const block = workspace.newBlock(type);
  block.initModel();
  for (const { name, connection } of block.inputList) {
    if (!connection || name.startsWith('SUBSTACK') || connection.targetBlock()) continue;
    const filling =
      name === 'COMMENT' ? { type: 'comment_text' } : fillings[connection.getCheck()?.[0] ?? 'Number'];
    if (filling) connection.setShadowState(filling);
  }
  return block;
}

/** The values that a field can be given by a click: a drop-down's rows, a switch's two states. */
function choicesOf(field: Blockly.Field): unknown[] {
  if (field.referencesVariables()) return [];
  if (typeof field.getValue() === 'boolean') return [false, true];
  return ((field as Blockly.FieldDropdown).getOptions?.(false) ?? []).map((row) => row[1]);
}

/** The block as it comes, and one more for each other choice in each of its fields. */
export function everyVariant(workspace: Blockly.Workspace, type: string): Blockly.Block[] {
  const first = filledBlock(workspace, type);
  const others = [...first.getFields()].flatMap((field) =>
    choicesOf(field)
      .filter((choice) => choice !== field.getValue())
      .map((choice) => {
        const block = filledBlock(workspace, type);
        block.setFieldValue(choice, field.name ?? '');
        return block;
      }),
  );
  return [first, ...others];
}

/** Blocks that only make sense in a place of their own, or that end a script. */
const standsApart = /_control_(break|stop_project)$/;

/**
 * Puts every variant of the types into the workspace as one program: statements below the start hat, each reporter in a
 * print block there, and each hat as a script of its own. Answers the variants.
 */
export function buildEveryBlock(
  workspace: Blockly.Workspace,
  types: string[],
  { startHat, print }: { startHat: string; print: string },
): Blockly.Block[] {
  return BlockEditor.Events.withoutEvents(() => {
    const variants = types
      .filter((type) => !standsApart.test(type))
      .flatMap((type) => everyVariant(workspace, type));
    let last = workspace.newBlock(startHat);
    let length = 0;
    for (const block of variants.filter((each) => !each.isHatBlock())) {
      const statement = block.outputConnection ? workspace.newBlock(print) : block;
      if (block.outputConnection) statement.getInput('DATA')?.connection?.connect(block.outputConnection);
      // The library walks a stack by recursion: a long one is cut into several scripts.
      if (++length % 200 === 0) last = workspace.newBlock(startHat);
      if (statement.previousConnection) last.nextConnection?.connect(statement.previousConnection);
      last = statement;
    }
    return variants;
  });
}
