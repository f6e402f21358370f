/**
 * A program as XML. The library writes only variables that a block uses, and no sizes; here every variable is kept with
 * its size, through saving, loading and rebuilding.
 */
import { parseProgramText, withoutForbiddenCharacters } from '@pelmora/program-text';
import { withoutEvents } from './events';
import { Blockly } from './library';
import { type EditorVariable, fitToVariables } from './variables';

const { Xml } = Blockly;
const xmlTools = Blockly.utils.xml;

const sizeAttributes = { arrayLength: 'arraylength', arrayWidth: 'arraywidth' } as const;

function variablesToDom(variables: EditorVariable[]): Element {
  const element = Xml.variablesToDom(variables);
  variables.forEach((variable, index) => {
    for (const [member, attribute] of Object.entries(sizeAttributes)) {
      const size = variable[member as keyof typeof sizeAttributes];
      if (size !== undefined) element.children[index]?.setAttribute(attribute, String(size));
    }
  });
  return element;
}

function* partsOf(workspace: Blockly.Workspace, skipId = false): Generator<Node> {
  const variables = workspace.getAllVariables();
  if (variables.length) yield variablesToDom(variables);
  for (const comment of workspace.getTopComments()) yield Xml.saveWorkspaceComment(comment, skipId);
  for (const block of workspace.getTopBlocks(true)) yield Xml.blockToDomWithXY(block, skipId);
}

export function workspaceToDom(workspace: Blockly.Workspace, skipId = false): Element {
  const program = xmlTools.createElement('xml');
  program.append(...partsOf(workspace, skipId));
  return program;
}

const childrenNamed = (element: Element, name: string) =>
  [...element.children].filter((child) => child.nodeName.toLowerCase() === name);

/**
 * Makes the variables that the program names. Where the workspace has one of the same name and type under another id, the
 * program's blocks get that one: the library would give up instead.
 */
function adoptVariables(program: Element, workspace: Blockly.Workspace): void {
  const map = workspace.getVariableMap();
  const replaced = new Map<string, string>();
  for (const element of childrenNamed(program, 'variables').flatMap((list) =>
    childrenNamed(list, 'variable'),
  )) {
    const name = element.textContent?.trim();
    const id = element.getAttribute('id') ?? undefined;
    const type = element.getAttribute('type') ?? '';
    if (!name) {
      element.remove();
      continue;
    }
    const known = (id && map.getVariableById(id)) || map.getVariable(name, type);
    const variable = (known ?? map.createVariable(name, type, id)) as EditorVariable;
    if (!known) {
      variable.setSize({
        arrayLength: sizeOf(element, sizeAttributes.arrayLength),
        arrayWidth: sizeOf(element, sizeAttributes.arrayWidth),
      });
    }
    if (id && variable.getId() !== id) replaced.set(id, variable.getId());
    element.remove();
  }
  if (!replaced.size) return;
  for (const field of program.getElementsByTagName('field')) {
    const id = replaced.get(field.getAttribute('id') ?? '');
    if (id) field.setAttribute('id', id);
  }
}

/** Older files write the attribute in mixed case. */
const sizeOf = (element: Element, attribute: string): number | undefined => {
  const found = [...element.attributes].find((each) => each.name.toLowerCase() === attribute);
  return found ? Number(found.value) : undefined;
};

/** The library lays notes in their places a moment later. A program that is read before that would have lost them. */
function placeNotes(program: Element, workspace: Blockly.Workspace): void {
  for (const note of program.getElementsByTagName('comment')) {
    const [x = NaN, y = NaN, width = NaN] = ['x', 'y', 'w'].map((name) =>
      Number(note.getAttribute(name) ?? NaN),
    );
    if (Number.isNaN(x + y + width)) continue;
    const start = workspace.RTL ? workspace.getWidth() - x - width : x;
    const block = workspace.getBlockById(note.parentElement?.id ?? '');
    block?.getIcon(Blockly.icons.CommentIcon.TYPE)?.setBubbleLocation(new Blockly.utils.Coordinate(start, y));
  }
}

/** Makes the program's blocks in the workspace and answers the ids of its top blocks in order. Takes the element apart. */
export function domToWorkspace(program: Element, workspace: Blockly.Workspace): string[] {
  adoptVariables(program, workspace);
  const ids = Xml.domToWorkspace(program, workspace);
  placeNotes(program, workspace);
  withoutEvents(() => fitToVariables(workspace.getAllBlocks(false)));
  return ids;
}

export function appendDomToWorkspace(program: Element, workspace: Blockly.WorkspaceSvg): string[] {
  adoptVariables(program, workspace);
  return Xml.appendDomToWorkspace(program, workspace);
}

/** A call of the library for each block below another; the browser has room for some thousands. */
const deepest = 500;

/** The library takes a stack down from its top, and runs out of room on a long one. It gets them in pieces. */
export function clearWorkspace(workspace: Blockly.Workspace): void {
  const depths = new Map<Blockly.Block | null, number>();
  for (const block of workspace.getAllBlocks(false)) {
    const depth = (depths.get(block.getParent()) ?? 0) + 1;
    depths.set(block, depth % deepest);
    if (depth === deepest) block.unplug();
  }
  workspace.clear();
}

/** A text that isn't a block program. */
export class ProgramTextError extends Error {
  override name = 'ProgramTextError';
}

export const textToProgram = (text: string): Element =>
  parseProgramText(text, ProgramTextError).documentElement;

const frame = '</xml>';

/** The text of what stands in the program's frame. */
function partToText(part: Node): string {
  const program = xmlTools.createElement('xml');
  program.append(part);
  const text = Xml.domToText(program);
  return withoutForbiddenCharacters(text.slice(text.indexOf('>') + 1, -frame.length));
}

export const stackToText = (block: Blockly.Block): string => partToText(Xml.blockToDomWithXY(block));

/** The program's text, piece by piece: each stack is one. */
export function* programPieces(workspace: Blockly.Workspace): Generator<string> {
  yield Xml.domToText(xmlTools.createElement('xml')).slice(0, -frame.length);
  for (const part of partsOf(workspace)) yield partToText(part);
  yield frame;
}

export const programToText = (workspace: Blockly.Workspace): string => [...programPieces(workspace)].join('');

/** Far above any real program. Larger ones would hold up the page for many seconds. */
const mostOf = { block: 20_000, shadow: 60_000, variable: 2000 };

/**
 * A value has lost its field when the block has none of that name, and another one got no value. Older files may also name
 * fields that a block has no more: those are no loss.
 */
function losesValue(element: Element, block: Blockly.Block): boolean {
  const named = childrenNamed(element, 'field').map((field) => field.getAttribute('name') ?? '');
  return (
    named.some((name) => !block.getField(name)) &&
    [...block.getFields()].some((field) => field.isSerializable() && !named.includes(field.name ?? ''))
  );
}

/**
 * The library leaves out what sits in a place that its block lacks, and all that follows there: the next save would make that
 * a loss. Answers false when no more than typed values are left out.
 */
function refuseLoss(program: Element[], made: Blockly.Workspace): boolean {
  let isWhole = true;
  for (const element of program) {
    const block = made.getBlockById(element.id);
    // A typed value gives way to the block that covers it, or is lost with its place.
    if (!block && element.nodeName.toLowerCase() === 'shadow') continue;
    if (!block) throw new ProgramTextError(`A block ${element.getAttribute('type')} has no place.`);
    if (losesValue(element, block)) isWhole = false;
    for (const place of [...childrenNamed(element, 'value'), ...childrenNamed(element, 'statement')]) {
      const name = place.getAttribute('name') ?? '';
      if (block.getInput(name)) continue;
      // Typed values count where the block's shape is stored with it, as the items of a list are.
      if (block.mutationToDom && place.textContent?.trim())
        throw new ProgramTextError(`The block ${block.type} has no place ${name}.`);
      isWhole = false;
    }
  }
  return isWhole;
}

/**
 * Makes every block of the program in a workspace without a view: fails where a real one would fail, or lose a block. Answers
 * false when typed values get lost.
 */
export function tryProgram(program: Element): boolean {
  for (const [name, most] of Object.entries(mostOf)) {
    if (program.getElementsByTagName(name).length > most)
      throw new ProgramTextError(`The program has more than ${most} of its ${name}s.`);
  }
  const copy = program.cloneNode(true) as Element;
  const blocks = [...copy.querySelectorAll('block, shadow')];
  blocks.forEach((block, index) => {
    block.id = `trial${index}`;
  });
  return withoutEvents(() => {
    const trial = new Blockly.Workspace();
    try {
      adoptVariables(copy, trial);
      Xml.domToWorkspace(copy, trial);
      return refuseLoss(blocks, trial);
    } finally {
      clearWorkspace(trial);
      trial.dispose();
    }
  });
}
