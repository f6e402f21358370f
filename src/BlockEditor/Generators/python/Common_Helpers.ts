/** Small pieces of text that the Python generators of all lines share. */
import { BlockEditor, type Blockly } from '../../BlockEditorAccess';

const { Python } = BlockEditor;

/** Milliseconds of the pause that ends each round of a loop: the other scripts get their turn. */
export const loopDelay = 5;

export const pauseLine = (): string => `${Python.INDENT}wait(${loopDelay}, MSEC)\n`;

/** What ends a loop's body. */
export function loopWaitStatement(bodyIsEmpty: boolean): string {
  if (Python.INCLUDE_LOOP_WAIT) return pauseLine();
  return bodyIsEmpty ? Python.PASS : '';
}

export const globalNames = ({ workspace }: Blockly.Block): string[] => [
  ...workspace.getAllVariables().map((variable) => Python.getVariableName(variable.getId())),
  ...Python.allDeveloperVariablesData(workspace).map(({ name }) => name),
];

/** Names every variable, used or not, so that whatever a function sets is set for the whole program. Its own parameters cannot be global. */
export function getGlobalsString(block: Blockly.Block, parameters: readonly string[] = []): string {
  const names = globalNames(block).filter((name) => !parameters.includes(name));
  return names.length ? `${Python.INDENT}global ${names.join(', ')}\n` : '';
}

/**
 * Halves the indentation, which `provideFunction_` doubles again. That folds depths that are no multiple of four into
 * their neighbours: such a text goes into the program by `provideFunctionText`.
 */
export const fixPythonFunctionIndents = (text: string): string =>
  Python.INDENT === '    ' ? text.replace(/^(?: {4})+/gm, (blanks) => blanks.slice(blanks.length / 2)) : text;

/** Adds a function to the program with every line as deep as it was written. */
export function provideFunctionText(key: string, text: string): void {
  if (/^(?: {4})* {1,3}\S/m.test(text)) Python.addDefinition(key, text);
  else Python.provideFunction_(key, [fixPythonFunctionIndents(text)]);
}

/** The functions that generators write for themselves, by name, each with the operation that adds it to the program. */
export const helperFunctions = new Map<string, () => string>();

/** Typed text may call them too: it may have been the block that needs one. */
export function ensureFunctionsInHeader(code: string): void {
  for (const [, name = ''] of code.matchAll(/(\w+)\(/g)) helperFunctions.get(name)?.();
}

export const lowerCaseFirstLetter = (text: string): string => text.charAt(0).toLowerCase() + text.slice(1);

const directions: Record<string, string> = { FWD: 'FORWARD', REV: 'REVERSE' };

/** The constants for a drop-down's word in capitals. */
export const convertDirection = (direction: string): string => directions[direction] ?? direction;
export const convertDistanceUnit = (unit: string): string => (unit === 'IN' ? 'INCHES' : unit);
