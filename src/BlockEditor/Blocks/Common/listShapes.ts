/** Blocks that fill a whole list or table: they have one socket for each item, so their shape follows their variable. */
import { BlockEditor, type Blockly } from '../../BlockEditorAccess';
import { changeShape, restoreTypedValues, type ShapedBlock, setAside } from './shape';

/** A list's or table's variable: its number of items or rows and, in a table, of columns. */
export interface SizedVariable {
  arrayLength?: number;
  arrayWidth?: number;
}

interface CountedBlock extends ShapedBlock {
  /** Number of sockets. */
  count: number;
}

/** A block that fills the variable of its own field. */
export interface ListBlock extends CountedBlock {
  /** Gives the block as many sockets as its variable has items. */
  fitToVariable(id?: string | null): void;
}

/** A damaged file must not hang the page: no list is nearly as long. */
const mostSockets = 1000;

interface Sockets {
  /** The mutation's attribute that holds their number. */
  attribute: string;
  prefix: string;
  add: (block: Blockly.Block, name: string) => void;
}

/** Sockets that take any value and start with a typed 0. */
const itemSockets = (attribute: string): Sockets => ({
  attribute,
  prefix: 'VALUE',
  add(block, name) {
    const input = block.appendValueInput(name).setCheck(['Number', 'String', 'ColorName']);
    input.connection?.setShadowState({ type: 'math_number', fields: { NUM: 0 } });
  },
});

const items = itemSockets('items');
const columns = itemSockets('columns');
const rows: Sockets = {
  attribute: 'rows',
  prefix: 'ROW',
  add: (block, name) => void block.appendValueInput(name).setCheck('ARRAY_ROW'),
};

function setCount(block: CountedBlock, count: number, { prefix, add }: Sockets): void {
  while (block.count < count) add(block, `${prefix}${block.count++}`);
  while (block.count > count) block.removeInput(`${prefix}${--block.count}`, true);
}

/** As the user's own, undoable step. */
function fitTo(block: CountedBlock, count: number | undefined, sockets: Sockets): void {
  if (count === undefined || count === block.count) return;
  const going = Array.from(
    { length: Math.max(block.count - count, 0) },
    (_, index) => `${sockets.prefix}${count + index}`,
  );
  changeShape(block, going, () => setCount(block, count, sockets));
}

/** How many sockets the values beside a mutation fill, for files whose mutation does not say it in our words. */
const filledSockets = (mutation: Element | undefined, prefix: string): number =>
  [...(mutation?.parentElement?.children ?? [])].filter((each) =>
    each.getAttribute('name')?.startsWith(prefix),
  ).length;

/** What every block with numbered sockets keeps in its mutation: how many there are. */
const countedSockets = (sockets: Sockets) => ({
  mutationToDom(this: CountedBlock): Element {
    const element = BlockEditor.Xml.createElement('mutation');
    element.setAttribute(sockets.attribute, String(this.count));
    return element;
  },

  domToMutation(this: CountedBlock, element?: Element): void {
    const written = element?.getAttribute(sockets.attribute);
    const count = written ? Number.parseInt(written, 10) : filledSockets(element, sockets.prefix);
    if (count >= 0) setCount(this, Math.min(count, mostSockets), sockets);
    restoreTypedValues(this, element);
  },
});

const variableOf = (block: Blockly.Block, id: string | null): SizedVariable | null =>
  id === null ? null : block.workspace.getVariableById(id);

/** Every row is a block of its own, which only leaves together with its table. */
function fillRows(table: ListBlock, width: number): void {
  for (let index = 0; index < table.count; index += 1) {
    const socket = table.getInput(`ROW${index}`)?.connection;
    let row = socket?.targetBlock() as CountedBlock | null | undefined;
    if (socket && !row) {
      row = table.workspace.newBlock('data_2darrayrow') as CountedBlock;
      row.setDeletable(false);
      if (row.outputConnection) socket.connect(row.outputConnection);
      if ('initSvg' in row) (row as unknown as Blockly.BlockSvg).initSvg();
    }
    if (row) fitTo(row, width, columns);
  }
}

/** Rows that no longer fit go; the blocks in them stay beside the table. */
function dropRows(table: ListBlock, length: number): void {
  for (let index = length; index < table.count; index += 1) {
    const row = table.getInputTargetBlock(`ROW${index}`);
    for (const { name } of row?.inputList ?? []) if (row) setAside(row, name);
    row?.dispose(false);
  }
}

const fittingMixins = {
  data_set_list_contents_mutator: {
    field: 'LIST',
    sockets: items,
    adjust(block: ListBlock, variable: SizedVariable): void {
      fitTo(block, variable.arrayLength, items);
    },
  },
  data_set_2darray_contents_mutator: {
    field: 'ARRAY',
    sockets: rows,
    adjust(block: ListBlock, { arrayLength, arrayWidth }: SizedVariable): void {
      if (arrayLength === undefined || arrayWidth === undefined) return;
      dropRows(block, arrayLength);
      fitTo(block, arrayLength, rows);
      fillRows(block, arrayWidth);
    },
  },
};

/** The sockets of a new block in the palette, as the library reads them. */
export const listSockets = (length: number): string =>
  `<xml><mutation ${items.attribute}="${length}"/></xml>`;

export function tableSockets(length: number, width: number): string {
  const row = `<block type="data_2darrayrow" deletable="false"><mutation ${columns.attribute}="${width}"/></block>`;
  const sockets = Array.from({ length }, (_, index) => `<value name="${rows.prefix}${index}">${row}</value>`);
  return `<xml><mutation ${rows.attribute}="${length}"/>${sockets.join('')}</xml>`;
}

export function registerListMutators(): void {
  for (const [name, { field, sockets, adjust }] of Object.entries(fittingMixins)) {
    BlockEditor.Extensions.registerMutator(
      name,
      {
        ...countedSockets(sockets),
        fitToVariable(this: ListBlock, id = this.getFieldValue(field)): void {
          const variable = variableOf(this, id);
          if (variable) BlockEditor.Events.inOneStep(() => adjust(this, variable));
        },
      },
      function () {
        const block = this as ListBlock;
        block.count = 0;
        block.getField(field)?.setValidator((id: string) => {
          // Undo brings the old shape back by itself, step by step.
          if (BlockEditor.Events.getRecordUndo()) block.fitToVariable(id);
          return id;
        });
      },
    );
  }
  BlockEditor.Extensions.registerMutator(
    'data_set_2darrayrow_contents_mutator',
    countedSockets(columns),
    function () {
      (this as CountedBlock).count = 0;
      BlockEditor.moveWithParent(this);
    },
  );
}
