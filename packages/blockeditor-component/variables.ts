/** Typed variables. A list knows its number of items, a 2-D list its rows and columns: they shape the blocks that set it. */

import { clamp } from '@pelmora/basics';
import { ARRAY2D_VARIABLE_TYPE, LIST_VARIABLE_TYPE } from './constants';
import { Blockly } from './library';

export interface VariableSize {
  /** Items of a list, or rows of a 2-D list. */
  arrayLength?: number;
  /** Columns of a 2-D list. */
  arrayWidth?: number;
}

/** Ten values fit into a block that still can be read. */
const DEFAULT_SIZE = 10;
/** A block with more inputs than this brings a tablet to its knees. */
const MOST_ITEMS = 100;

const asSize = (value: unknown, fallback: number): number => {
  const size = Math.round(Number(value));
  return value === null || value === undefined || !Number.isFinite(size)
    ? fallback
    : clamp(size, 1, MOST_ITEMS);
};

/** The sizes of all lists by their ids. Undo makes a deleted variable anew, and a copied block brings its own along. */
const lastSizes = new Map<string, VariableSize>();

export class EditorVariable extends Blockly.VariableModel implements VariableSize {
  arrayLength?: number;
  arrayWidth?: number;

  constructor(workspace: Blockly.Workspace, name: string, type?: string, id?: string) {
    super(workspace, name, type, id);
    this.setSize(lastSizes.get(this.getId()) ?? {});
  }

  setSize({ arrayLength, arrayWidth }: VariableSize): void {
    const type = this.getType();
    if (type === LIST_VARIABLE_TYPE || type === ARRAY2D_VARIABLE_TYPE) {
      this.arrayLength = asSize(arrayLength, type === LIST_VARIABLE_TYPE ? DEFAULT_SIZE : 2);
    }
    if (type === ARRAY2D_VARIABLE_TYPE) this.arrayWidth = asSize(arrayWidth, 2);
    if (this.arrayLength === undefined) return;
    lastSizes.set(this.getId(), { arrayLength: this.arrayLength, arrayWidth: this.arrayWidth });
  }
}

/** Gives the blocks that fill a whole list as many sockets as it has items, wherever they come from. */
export function fitToVariables(blocks: Blockly.Block[]): void {
  for (const block of blocks) (block as Blockly.Block & { fitToVariable?(): void }).fitToVariable?.();
}

Blockly.registry.register(
  Blockly.registry.Type.VARIABLE_MODEL,
  Blockly.registry.DEFAULT,
  EditorVariable,
  true,
);

declare module 'blockly/core' {
  interface Workspace {
    getAllVariables(): EditorVariable[];
    getVariableById(id: string): EditorVariable | null;
  }
}

const { prototype } = Blockly.Workspace;

prototype.getAllVariables = function () {
  return this.getVariableMap().getAllVariables() as EditorVariable[];
};
prototype.getVariableById = function (id) {
  return this.getVariableMap().getVariableById(id) as EditorVariable | null;
};
