/** Questions about the whole program in the current main workspace. */
import type { Blockly } from '@pelmora/blockeditor-component';
import { currentLine } from '../../lines';
import { BlockEditor } from '../BlockEditorAccess';
import { commonTypeOf } from '../Blocks/aliases';
import { getMainWorkspace, programBlocks } from './registry';

/** The part of a type that all lines share: "dibbit_control_break" and "pg_control_break" are one kind of block. */
const withoutPrefix = (type: string): string => type.slice(type.indexOf('_') + 1);

const validLoops = new Set([
  'control_forever',
  'control_repeat',
  'control_while',
  'control_repeat_until',
  // The loops of the common blocks, which have no line's prefix.
  'forever',
  'repeat',
  'while',
  'repeat_until',
]);

/** A frame of Python is a loop by what its first header says. */
const isLoop = (block: Blockly.Block): boolean =>
  block.type.startsWith('mixed_c')
    ? /^\s*(for|while)\b/.test(block.getFieldValue('INPUT') ?? block.getFieldValue('INPUT1'))
    : validLoops.has(withoutPrefix(block.type));

/** Whether a loop surrounds the block, however deep inside it the block stands. */
export function checkSurroundParent(block: Blockly.Block): boolean {
  const outer = block.getSurroundParent();
  return !!outer && (isLoop(outer) || checkSurroundParent(outer));
}

/** Whether the break stands where there is a loop to leave. In a loose stack it never runs, so there it is no fault. */
export const checkBreakValidity = (block: Blockly.Block): boolean =>
  !block.getRootBlock().isHatBlock() || checkSurroundParent(block);

export const validBreaks = (): boolean =>
  programBlocks()
    .filter(({ type }) => type.endsWith('control_break'))
    .every(checkBreakValidity);

const mixedModeTypes = new Set([
  'mixed_singleline',
  'mixed_multiline_command',
  'mixed_c',
  'mixed_c_expandable',
  'mixed_output_boolean',
  'mixed_output_number',
  'mixed_singleline_text',
  'mixed_definition',
  'pg_mixed_output_boolean',
  'pg_mixed_output_number',
]);

const stringOperatorTypes = new Set(
  ['join', 'find', 'length', 'contains', 'convert'].map((name) => `operator_${name}`),
);

export const hasMixedModeBlocks = (): boolean => programBlocks().some(({ type }) => mixedModeTypes.has(type));
export const hasOperatorBlocks = (): boolean =>
  programBlocks().some(({ type }) => stringOperatorTypes.has(commonTypeOf(type)));

export const variableExists = (id: string): boolean => !!getMainWorkspace()?.getVariableById(id);

const countOf = (isWanted: (type: string) => boolean, countDisabled: boolean): number =>
  programBlocks().filter((block) => isWanted(block.type) && (countDisabled || block.isEnabled())).length;

/** Whether the program has more than `most` blocks of the type. */
export const hasMultipleOfBlock = (type: string, most: number, countDisabled: boolean): boolean =>
  countOf((each) => each === type, countDisabled) > most;

export const hasMultipleWhenStarteds = (most: number, countDisabled: boolean): boolean =>
  countOf((type) => type.endsWith('_when_started'), countDisabled) > most;

/** Small blocks inside others, such as a typed number, show no mark of their own. */
export const isActiveHighlightable = (block: Blockly.Block): boolean =>
  !block.isShadow() && !block.outputConnection;

/** Names that the line's generated programs use themselves, in any of their languages. */
export function reservedWords(): string[] {
  const { JavaScript, Python, CPP } = BlockEditor;
  const { keepsPrograms, robots } = currentLine;
  const first = keepsPrograms ? CPP : JavaScript;
  return (robots.brain.text ? [first, Python] : [first]).flatMap(({ RESERVED_WORDS_ }) =>
    RESERVED_WORDS_.split(','),
  );
}

/** Those that no hand has switched off. */
const stepsOf = (script: Blockly.Block): Blockly.Block[] =>
  BlockEditor.isSwitchedOff(script)
    ? []
    : script
        .getDescendants(false)
        .filter((block) => block.previousConnection && !BlockEditor.isSwitchedOff(block));

/** Loose blocks and uncalled My Blocks never run, so they don't count. Incomplete blocks do: a run says what they lack. */
export function hasAttachedBlocks(type?: string): boolean {
  const tops: Blockly.Block[] = getMainWorkspace()?.getTopBlocks(false) ?? [];
  const running = new Set(
    tops.filter((top) => !top.previousConnection && top.type !== 'procedures_definition'),
  );
  // A My Block that is called on the way joins them.
  for (const script of running)
    for (const step of stepsOf(script)) {
      if (step.type === (type ?? step.type)) return true;
      const called = BlockEditor.Procedures.definitionOf(step);
      if (called) running.add(called);
    }
  return false;
}
