/** My Blocks become functions. Their names, their arguments' names and their calls are alike in all languages. */
import {
  type ArgumentBlock,
  inputsOf,
  isSigned,
  type MyBlockInput,
  prototypesIn,
  type SignedBlock,
  toProcCode,
  wordsOf,
} from '@pelmora/blockeditor-component';
import { getLogger } from '../../logger';
import type { Blockly } from '../BlockEditorAccess';
import { perPass } from './perPass';
import { type Block, custom, fieldOf, type Generator, type GeneratorRow, hatBody } from './rows';

const log = getLogger('Common_Procedures');

export const MYBLOCK_PREFIX = 'myblockfunction_';

const argumentReporters = ['argument_reporter_string_number', 'argument_reporter_boolean'];

/** The prototypes of the definitions that are switched on, by the text of their signature. */
export const funcLookup = perPass(
  (workspace: Blockly.Workspace) =>
    new Map(
      prototypesIn(workspace)
        .filter((prototype) => prototype.getParent()?.isEnabled())
        .map((prototype) => [toProcCode(prototype.signature), prototype]),
    ),
);

export const prototypeOf = (call: Block, generator: Generator): SignedBlock | undefined =>
  isSigned(call) ? funcLookup(generator, call.workspace).get(toProcCode(call.signature)) : undefined;

const baseName = ({ signature }: SignedBlock, { language }: Generator): string =>
  (language.name === 'python' ? '' : MYBLOCK_PREFIX) + wordsOf(signature);

/** Two My Blocks may have the same words and differ in their inputs only: each has a name space of its own. */
export const functionName = (prototype: SignedBlock, generator: Generator): string =>
  generator.variableDB_.getName(baseName(prototype, generator), prototype.id);

const parameterName = (prototype: SignedBlock, { id, name }: MyBlockInput, generator: Generator): string =>
  generator.variableDB_.getName(`${baseName(prototype, generator)}__${name}`, `${prototype.id} ${id}`);

/** Names them in the order of the workspace, whichever is asked for first. */
export function nameMyBlocks(workspace: Blockly.Workspace, generator: Generator): void {
  for (const prototype of prototypesIn(workspace)) {
    functionName(prototype, generator);
    for (const input of inputsOf(prototype.signature)) parameterName(prototype, input, generator);
  }
}

/** The input that an argument's reporter reads. Undefined outside the script of the My Block that has the input. */
export function inputBehind(reporter: Block): [SignedBlock, MyBlockInput] | undefined {
  const prototype = reporter.getRootBlock().getInputTargetBlock('PROTOTYPE');
  if (!isSigned(prototype)) return void log.warn('null proto block for:', reporter.id);
  const { argumentId, procedureDefId } = reporter as ArgumentBlock;
  const inputs = inputsOf(prototype.signature);
  const input =
    inputs.find(({ id }) => procedureDefId === prototype.id && id === argumentId) ??
    inputs.find(({ name }) => name === fieldOf(reporter, 'VALUE'));
  if (!input) return void log.warn('unable to find argument', argumentId);
  return [prototype, input];
}

export function getNameForArg(reporter: Block, generator: Generator): string | undefined {
  const found = inputBehind(reporter);
  return found && parameterName(...found, generator);
}

const dataTypes: Record<string, string> = { b: 'bool', n: 'double' };
export const argTypeToDataType = (kind: string): string | undefined => dataTypes[kind];

export interface Parameter extends MyBlockInput {
  prototype: SignedBlock;
  identifier: string;
}

interface FunctionForms {
  /** Adds the function to the program. */
  define(name: string, parameters: Parameter[], body: string, hat: Block): void;
  /** The code that a call gives for a parameter; empty for an empty input. */
  argument?(call: Block, parameter: Parameter): string;
  /** The value of a reporter, where that is more than the parameter's name. */
  reporter?(name: string, block: Block): [code: string, order: number];
  falsehood: string;
  endOfStatement: string;
}

export function myBlockRows(forms: FunctionForms): GeneratorRow[] {
  const parametersOf = (prototype: SignedBlock, generator: Generator): Parameter[] =>
    inputsOf(prototype.signature).map((input) => ({
      ...input,
      prototype,
      identifier: parameterName(prototype, input, generator),
    }));
  const nothing = (isTruth: boolean) => (isTruth ? forms.falsehood : '0');

  return [
    custom('procedures_definition', (hat, generator) => {
      const prototype = hat.getInputTargetBlock('PROTOTYPE');
      if (!isSigned(prototype)) return;
      const name = functionName(prototype, generator);
      forms.define(name, parametersOf(prototype, generator), hatBody(hat, generator), hat);
    }),

    // A call whose definition is gone or switched off does nothing, as when the blocks run live.
    custom('procedures_call', (call, generator) => {
      const prototype = prototypeOf(call, generator);
      if (!prototype) return '';
      const values = parametersOf(prototype, generator).map(
        (parameter) =>
          (forms.argument?.(call, parameter) ??
            generator.valueToCode(call, parameter.id, generator.order('NONE'))) ||
          nothing(parameter.kind === 'b'),
      );
      const text = `${functionName(prototype, generator)}(${values.join(', ')})`;
      return `${text}${forms.endOfStatement}${generator.switchComment(call)}\n`;
    }),

    custom(argumentReporters, (block, generator) => {
      const name = getNameForArg(block, generator);
      if (name && forms.reporter) return forms.reporter(name, block);
      return [name ?? nothing(block.type === 'argument_reporter_boolean'), generator.order('ATOMIC')];
    }),
  ];
}
