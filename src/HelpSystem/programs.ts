/**
 * Small programs for pictures, written as nested calls. A block comes with the values that it has in the palette; a program
 * names only what differs.
 */

import { appState } from '../AppInfo';
import { BlockEditor } from '../BlockEditor/BlockEditorAccess';
import { i18n } from '../i18n';
import { robotFor } from '../lines';

/**
 * A field's or typed value's text, a block in a socket, or the blocks inside a loop. A name with an "@" is a part of the
 * block's shape, such as its number of sockets.
 */
type Argument = string | number | BlockSpec | BlockSpec[];

export interface BlockSpec {
  type: string;
  args: Record<string, Argument>;
}

export const block = (type: string, args: BlockSpec['args'] = {}): BlockSpec => ({ type, args });

const { Xml } = BlockEditor;

/** The variables that the example programs use, one of each kind. */
const sampleVariables = [
  ['number', BlockEditor.SCALAR_VARIABLE_TYPE],
  ['truth', BlockEditor.BOOL_VARIABLE_TYPE],
  ['list', BlockEditor.LIST_VARIABLE_TYPE],
  ['table', BlockEditor.ARRAY2D_VARIABLE_TYPE],
] as const;

export interface Palette {
  /** What the palette offers, by block type. */
  entries: Map<string, Element>;
  /** An empty program that has the sample variables. */
  program: Element;
}

/** Reads the palette as it is now: in the present language, with blocks for one variable of each kind. */
export function readPalette(toolbox: string): Palette {
  const { addBlock: _, ...hooks } = BlockEditor.VariablesTyped;
  const workspace = new BlockEditor.Workspace();
  try {
    const found = [...Xml.textToDom(toolbox).querySelectorAll('block')];
    for (const [name, type] of sampleVariables) {
      const variable = workspace
        .getVariableMap()
        .createVariable(i18n.t(`help_variable_${name}`), type, `help_${name}`);
      const kind = type === BlockEditor.LIST_VARIABLE_TYPE ? { arrayLength: 3 } : {};
      Object.assign(variable, kind);
      for (const [slot, hook] of Object.entries(hooks)) {
        if (slotKinds[slot] === name) hook?.(found, variable as Parameters<typeof hook>[1]);
      }
    }
    const entries = new Map(found.map((element) => [element.getAttribute('type') ?? '', element]));
    return { entries, program: Xml.workspaceToDom(workspace) };
  } finally {
    workspace.dispose();
  }
}

let lastRead: { toolbox: string; palette: Palette } | undefined;

/** The palette of the open project's robot. It is read anew when its text has changed, as with a device or the language. */
export async function currentPalette(): Promise<Palette> {
  const blocks = await robotFor(appState.getAppState()).blocks?.();
  const toolbox = blocks?.toolbox() ?? '<xml></xml>';
  if (lastRead?.toolbox !== toolbox) lastRead = { toolbox, palette: readPalette(toolbox) };
  return lastRead.palette;
}

/** Which kind of variable each of the palette's hooks is for. */
const slotKinds: Record<string, (typeof sampleVariables)[number][0]> = {
  addBoolVariable: 'truth',
  addSetBoolVariableTo: 'truth',
  addDataVariable: 'number',
  addSetVariableTo: 'number',
  addChangeVariableBy: 'number',
  addReplaceItemOfList: 'list',
  addItemOfList: 'list',
  addLengthOfList: 'list',
  addSetListTo: 'list',
  addItemOf2DArray: 'table',
  addSetItemOf2DArray: 'table',
  addSet2DArrayTo: 'table',
  addLengthOf2DArray: 'table',
};

const child = (parent: Element, tag: string, name: string): Element => {
  const known = [...parent.children].find((each) => each.getAttribute('name') === name);
  if (known) return known;
  const made = Xml.createElement(tag);
  made.setAttribute('name', name);
  return parent.appendChild(made);
};

/** The blocks one below the other, as the first one's element. */
function stack(blocks: readonly BlockSpec[], palette: Palette): Element {
  const [first, ...rest] = blocks;
  if (!first) throw new Error('an empty place in an example');
  const element = blockElement(first, palette);
  if (rest.length) element.appendChild(Xml.createElement('next')).appendChild(stack(rest, palette));
  return element;
}

function blockElement({ type, args }: BlockSpec, palette: Palette): Element {
  const known = palette.entries.get(type);
  const element = known ? (known.cloneNode(true) as Element) : Xml.createElement('block');
  element.setAttribute('type', type);
  element.removeAttribute('id');
  for (const [name, argument] of Object.entries(args)) {
    if (name.startsWith('@')) {
      const shape = element.querySelector(':scope > mutation') ?? Xml.createElement('mutation');
      shape.setAttribute(name.slice(1), String(argument));
      element.prepend(shape);
    } else if (Array.isArray(argument))
      child(element, 'statement', name).appendChild(stack(argument, palette));
    else if (typeof argument === 'object') {
      child(element, 'value', name).appendChild(blockElement(argument, palette));
    } else {
      const place = child(element, 'field', name);
      const typedValue = place.querySelector(':scope > shadow > field');
      (typedValue ?? place).textContent = String(argument);
    }
  }
  return element;
}

/** Room between two scripts, so that they do not cover each other before they are tidied. */
const scriptDistance = 400;

/** The scripts as a program that the block editor can show. */
export function toProgram(scripts: readonly BlockSpec[][], palette: Palette): Element {
  const program = palette.program.cloneNode(true) as Element;
  scripts.forEach((blocks, index) => {
    const top = program.appendChild(stack(blocks, palette));
    top.setAttribute('x', '0');
    top.setAttribute('y', String(index * scriptDistance));
  });
  return program;
}
