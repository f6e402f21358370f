import { Blockly } from '../library';

/**
 * How tightly the operator at the top of a code text binds: the tightest first, in the order of C. Numbers of one whole
 * part bind alike.
 */
export const orders = {
  ORDER_ATOMIC: 0,
  ORDER_MEMBER: 1.1,
  ORDER_FUNCTION_CALL: 1.2,
  ORDER_LOGICAL_NOT: 3,
  ORDER_MULTIPLICATIVE: 5,
  ORDER_MULTIPLICATION: 5.1,
  ORDER_DIVISION: 5.2,
  ORDER_MODULUS: 5.3,
  ORDER_ADDITIVE: 6,
  ORDER_ADDITION: 6.1,
  ORDER_SUBTRACTION: 6.2,
  ORDER_RELATIONAL: 8,
  ORDER_EQUALITY: 9,
  ORDER_LOGICAL_AND: 13,
  ORDER_LOGICAL_OR: 14,
  ORDER_CONDITIONAL: 15,
  ORDER_ASSIGNMENT: 16,
  ORDER_COMMA: 17,
  ORDER_NONE: 99,
} as const;

/** Pairs that bind alike and mean the same without parentheses: a + (b + c), a && (b && c), a.b(). */
const associative: (keyof typeof orders)[][] = [
  ['ORDER_ADDITION', 'ORDER_ADDITION'],
  ['ORDER_MULTIPLICATION', 'ORDER_MULTIPLICATION'],
  ['ORDER_LOGICAL_AND', 'ORDER_LOGICAL_AND'],
  ['ORDER_LOGICAL_OR', 'ORDER_LOGICAL_OR'],
  ['ORDER_LOGICAL_NOT', 'ORDER_LOGICAL_NOT'],
  ['ORDER_MEMBER', 'ORDER_MEMBER'],
  ['ORDER_MEMBER', 'ORDER_FUNCTION_CALL'],
  ['ORDER_FUNCTION_CALL', 'ORDER_MEMBER'],
  ['ORDER_FUNCTION_CALL', 'ORDER_FUNCTION_CALL'],
];

/** Statement: text ending in a line break. Value: its code and the order of its top operator. Hat: nothing. */
export type BlockToCode = (block: Blockly.Block) => string | [code: string, order: number] | undefined;

/**
 * Writes programs in one language. A block type's generator function is a member of this object under the type's name:
 * `Python.control_wait = (block) => ...`.
 */
export class Generator extends Blockly.CodeGenerator {
  override ORDER_OVERRIDES = associative.map((pair) => pair.map((name) => orders[name]));
  override RESERVED_WORDS_: string;
  override nameDB_: Blockly.Names;
  /** The names of variables and functions in the program. */
  readonly variableDB_: Blockly.Names;
  /** Stands where a body must not be empty. */
  PASS = '';
  readonly NAME_TYPE = Blockly.Names.NameType.VARIABLE;
  readonly DEVELOPER_VARIABLE_TYPE = Blockly.Names.NameType.DEVELOPER_VARIABLE;

  constructor(name: string, reservedWords: string) {
    super(name);
    this.RESERVED_WORDS_ = reservedWords;
    this.variableDB_ = new Blockly.Names(reservedWords);
    this.nameDB_ = this.variableDB_;
    this.forBlock = new Proxy(Object.create(null), {
      get: (_target, type) => this.functionFor(String(type)),
    });
  }

  private functionFor(type: string) {
    const generate = (this as unknown as Record<string, BlockToCode | undefined>)[type];
    // The library takes null for a block that has handed its code on by itself.
    return generate && ((block: Blockly.Block) => generate.call(block, block) ?? null);
  }

  override init(workspace: Blockly.Workspace): void {
    super.init(workspace);
    this.variableDB_.reset();
    this.variableDB_.setVariableMap(workspace.getVariableMap());
    this.isInitialized = true;
  }

  /** Adds the code of the blocks that follow. */
  override scrub_(block: Blockly.Block, code: string, thisOnly?: boolean): string {
    const next = !thisOnly && block.getNextBlock();
    return next ? code + this.blockToCode(next) : code;
  }

  override finish(code: string): string {
    const functions = Object.values(this.definitions_);
    return [...functions, super.finish(code)].join('\n\n');
  }

  /** The names of all variables in the program, in the order of the workspace. */
  namesOfVariables(workspace: Blockly.Workspace): string[] {
    this.variableDB_.setVariableMap(workspace.getVariableMap());
    const names = workspace
      .getAllVariables()
      .map((variable) => this.variableDB_.getName(variable.getId(), this.NAME_TYPE));
    this.variableDB_.reset();
    return names;
  }
}
