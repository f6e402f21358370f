/** Names of the inputs that hold a branch: "SUBSTACK", "SUBSTACK2" and so on. */
export const BRANCH_INPUT_PREFIX = 'SUBSTACK';

/** The if / else-if / else block has up to seven conditions, each with a branch, and this one for "else". */
export const ELSE_BRANCH = 8;

/** Name of the input that holds a block's branch of that number, counted from 1. */
export function branchInputName(opcode: string, branchNumber = 1): string {
  if (opcode === 'control_if_elseif_else') {
    return `${BRANCH_INPUT_PREFIX}${branchNumber === ELSE_BRANCH ? '_ELSE' : branchNumber || 1}`;
  }
  return branchNumber > 1 ? `${BRANCH_INPUT_PREFIX}${branchNumber}` : BRANCH_INPUT_PREFIX;
}
