import { Blockly } from '../library';
import { BlockMarks, type TracedProgram } from './blockMarks';
import { ProgramNames } from './names';
import { associative, type Order, type Orders } from './orders';
import type { Definition, DeveloperVariable, Handler, HandlerKind, ProgramParts } from './program';

type Block = Blockly.Block;

/** Statement: text ending in a line break. Value: its code and the order of its top operator. Hat: nothing. */
export type BlockToCode = (block: Block) => string | [code: string, order: number] | undefined;

export interface Language {
  name: 'cpp' | 'python' | 'js';
  orders: Orders;
  reservedWords: string;
  indent: string;
  /** What begins a comment that runs to the end of its line. */
  comment: string;
}

const signs: Record<string, string> = { '\n': '\\n', '\r': '\\r' };

/** Words as they may stand between quotes, alike in all three languages. */
export const escapeText = (text: string, quote = '"'): string =>
  text
    .replace(/[\\'"\n\r]/g, (sign) => signs[sign] ?? (sign === '\\' || sign === quote ? `\\${sign}` : sign))
    .replace(/[^\t\P{Cc}]|[\u2028\u2029]/gu, ' ');

/**
 * Writes programs in one language. A block type's generator function is a member of this object under the type's name:
 * `Python.control_wait = (block) => ...`. Hats hand their scripts to the `add...Function` operations, and the `frame`
 * makes a program of all that was collected. Settings stay in force until somebody writes them again.
 */
export class Generator {
  INDENT: string;
  /** Stands where a body must not be empty. */
  PASS = '';
  /** Lines before and after every statement; "%1" stands for the block's id. */
  STATEMENT_PREFIX: string | null = null;
  STATEMENT_SUFFIX: string | null = null;
  /** Whether statements name their block in a comment. */
  SHOW_BLOCK_IDS = false;
  readonly FUNCTION_NAME_PLACEHOLDER_ = '{function name}';
  readonly NAME_TYPE: string = Blockly.Names.NameType.VARIABLE;
  readonly DEVELOPER_VARIABLE_TYPE: string = Blockly.Names.NameType.DEVELOPER_VARIABLE;
  /** The names of variables and functions in the program. It is a new object in each pass. */
  variableDB_ = new ProgramNames();

  frame: (program: ProgramParts) => string = () => '';
  /** The common block that a line's type stands for. Its generator serves where the type has none of its own. */
  commonTypeOf: (type: string) => string | undefined = () => undefined;
  /** Names that are not free just now, such as those of the configured devices. */
  takenNames: (workspace: Blockly.Workspace) => Iterable<string> = () => [];

  /** Names what a program defines besides its variables. */
  nameFirst: (workspace: Blockly.Workspace) => void = () => {};

  private handlers: Handler[] = [];
  private definitions = new Map<string, Definition & { name: string }>();
  private developerVariables = new Map<string, DeveloperVariable>();
  private marks?: BlockMarks;
  private readonly reserved: Set<string>;
  private readonly orders: Record<Order, number>;
  private readonly unwrapped: Set<string>;

  constructor(
    readonly language: Language,
    alsoAssociative: typeof associative = [],
  ) {
    this.INDENT = language.indent;
    this.reserved = new Set(language.reservedWords.split(','));
    this.orders = Object.fromEntries(
      Object.entries(language.orders).map(([name, order]) => [name.replace('ORDER_', ''), order]),
    ) as Record<Order, number>;
    this.unwrapped = new Set(
      [...associative, ...alsoAssociative].map((pair) => pair.map((name) => this.order(name)).join()),
    );
  }

  order(name: Order): number {
    return this.orders[name];
  }

  /** One text with commas. */
  get RESERVED_WORDS_(): string {
    return [...this.reserved].join(',');
  }

  addReservedWords(words: Iterable<string>): void {
    for (const word of words) this.reserved.add(word);
  }

  /** What is registered for a block type or its common block. `ending` asks for a twin, such as "_conditions". */
  generatorFor<Result = ReturnType<BlockToCode>>(type: string, ending = '') {
    const members = this as unknown as Record<string, ((block: Block) => Result) | undefined>;
    return members[type + ending] ?? members[(this.commonTypeOf(type) ?? type) + ending];
  }

  /** Begins a pass. Names are given before any code is written, so that none depends on which block is written first. */
  init(workspace: Blockly.Workspace): void {
    this.handlers = [];
    this.definitions = new Map();
    this.developerVariables = new Map();
    this.variableDB_ = this.freshNames(workspace);
    for (const block of workspace.getAllBlocks(false)) {
      if (!block.getDeveloperVariables) continue;
      const declared: (string | DeveloperVariable)[] = block.getDeveloperVariables();
      for (const each of declared) this.declareVariable(typeof each === 'string' ? { name: each } : each);
    }
    for (const variable of workspace.getAllVariables()) this.getVariableName(variable.getId());
    this.nameFirst(workspace);
  }

  private freshNames(workspace: Blockly.Workspace): ProgramNames {
    return new ProgramNames(this.reserved, this.takenNames(workspace), workspace);
  }

  /** The whole program. Stacks without a hat never run, so they are not written. */
  workspaceToCode(workspace: Blockly.Workspace): string {
    this.init(workspace);
    for (const block of workspace.getTopBlocks(true)) {
      if (block.isHatBlock() && block.isEnabled() && !block.isInsertionMarker()) this.generate(block);
    }
    return this.frame({
      workspace,
      variables: workspace
        .getAllVariables()
        .map((variable) => ({ name: this.getVariableName(variable.getId()), variable })),
      developerVariables: this.allDeveloperVariablesData(),
      definitions: [...this.definitions.values()],
      handlers: this.handlers,
    });
  }

  /** Has a program written, and tells which block wrote which of its lines. */
  traceBlocks(write: () => string | undefined): TracedProgram | undefined {
    const marks = new BlockMarks();
    this.marks = marks;
    try {
      const text = write();
      return text === undefined ? undefined : marks.takeOut(text);
    } finally {
      this.marks = undefined;
    }
  }

  private generate(block: Block): ReturnType<BlockToCode> {
    const generate = this.generatorFor(block.type);
    if (!generate) throw new Error(`The block "${block.type}" cannot be written in ${this.language.name}.`);
    return generate(block);
  }

  /** A value's code and order, or the lines of the stack that begins with the block. */
  blockToCode(first: Block | null, thisOnly = false): string | [code: string, order: number] {
    let lines = '';
    // A loop, not a recursion: a stack can be thousands of blocks long.
    for (let block = first; block; block = thisOnly ? null : block.getNextBlock()) {
      if (!block.isEnabled() || block.isInsertionMarker()) continue;
      const code = this.generate(block);
      if (Array.isArray(code)) return code;
      if (code === undefined) break;
      const marked = this.marks?.around(code, block.id) ?? code;
      lines +=
        this.lineFor(this.STATEMENT_PREFIX, block) + marked + this.lineFor(this.STATEMENT_SUFFIX, block);
    }
    return lines;
  }

  /** The code of a value input, in parentheses where it needs them; empty when nothing is plugged in. */
  valueToCode(block: Block, name: string, outer: number): string {
    const value = this.blockToCode(block.getInputTargetBlock(name)?.whatCounts() ?? null);
    return Array.isArray(value) ? this.enclose(value, outer) : '';
  }

  enclose([code, inner]: [code: string, order: number], outer: number): string {
    const level = Math.floor(outer);
    if (!code || Math.floor(inner) < level) return code;
    const isPlain = inner === outer && (outer === this.order('ATOMIC') || outer === this.order('NONE'));
    return isPlain || this.unwrapped.has(`${outer},${inner}`) ? code : `(${code})`;
  }

  /** The stack in a statement input, one level deeper; empty when there is none. */
  statementToCode(block: Block, name: string): string {
    return this.eventStackToCode(block.getInputTargetBlock(name));
  }

  /** The stack from the block on, one level deep; empty when there is none. */
  eventStackToCode(block: Block | null): string {
    const code = this.blockToCode(block);
    return typeof code === 'string' && code ? this.prefixLines(code, this.INDENT) : '';
  }

  /** The body itself where it does something, else with the line that does nothing. Comments alone are no body. */
  orPass(body: string): string {
    return /^[ \t]*[^\s#\ufdd0\ufdd1]/m.test(body) ? body : body + this.PASS;
  }

  /** The script under a hat, led by the line that lights the hat up. */
  scriptUnder(hat: Block): string {
    const script = this.orPass(this.eventStackToCode(hat.getNextBlock()));
    return this.indented(this.STATEMENT_PREFIX, hat) + script;
  }

  prefixLines(text: string, prefix: string): string {
    const end = text.endsWith('\n') ? '\n' : '';
    const lines = text.slice(0, text.length - end.length).split('\n');
    return prefix + lines.join(`\n${prefix}`) + end;
  }

  /** A loop is lit while it decides, and not while its blocks run. */
  addLoopTrap(body: string, block: Block): string {
    return this.indented(this.STATEMENT_SUFFIX, block) + body + this.indented(this.STATEMENT_PREFIX, block);
  }

  injectId(text: string, block: Block): string {
    return text.replaceAll('%1', () => `'${escapeText(block.id, "'")}'`);
  }

  private lineFor(text: string | null, block: Block): string {
    return text ? this.injectId(text, block) : '';
  }

  private indented(text: string | null, block: Block): string {
    return text ? this.prefixLines(this.injectId(text, block), this.INDENT) : '';
  }

  /** What ends a statement's first line. */
  switchComment(block: Block): string {
    return this.SHOW_BLOCK_IDS ? `  ${this.language.comment} "${escapeText(block.id)}"` : '';
  }

  isNumber(text: string): boolean {
    return /^\s*-?\d+(\.\d+)?\s*$/.test(text);
  }

  getVariableName(nameOrId: string): string {
    return this.variableDB_.getName(nameOrId, this.NAME_TYPE);
  }

  /** Has the program declare the variable, and answers its name there. */
  declareVariable(variable: DeveloperVariable): string {
    const name = this.variableDB_.getName(variable.name, this.DEVELOPER_VARIABLE_TYPE);
    if (!this.developerVariables.has(name)) this.developerVariables.set(name, { ...variable, name });
    return name;
  }

  /** Those of the present pass, each once. */
  allDeveloperVariablesData(_workspace?: Blockly.Workspace): DeveloperVariable[] {
    return [...this.developerVariables.values()];
  }

  /** Keeps a top-level definition, once in a pass, and answers its name. Two leading blanks become one `INDENT`. */
  provideFunction_(desiredName: string, lines: readonly string[], isHelper = false): string {
    const known = this.definitions.get(desiredName);
    if (known) return known.name;
    const name = this.variableDB_.getDistinctName(desiredName);
    const text = lines
      .join('\n')
      .replaceAll(this.FUNCTION_NAME_PLACEHOLDER_, name)
      .replace(/^(?: {2})+/gm, (blanks) => this.INDENT.repeat(blanks.length / 2));
    this.addDefinition(desiredName, text, { name, isHelper });
    return name;
  }

  /** A function that generators need for themselves. */
  provideHelper(desiredName: string, lines: readonly string[]): string {
    return this.provideFunction_(desiredName, lines, true);
  }

  /** Keeps a top-level definition exactly as it is written. */
  addDefinition(key: string, text: string, { name = key, isHelper = false } = {}): void {
    this.definitions.set(key, { name, text: `${text.trimEnd()}\n`, isHelper });
  }

  /** A handler's name is a seed: two equal hats, or a name with a dot, still make two valid functions. */
  private addHandler(kind: HandlerKind, block: Block, seed: string, body: string, more?: Partial<Handler>) {
    this.handlers.push({ kind, block, name: this.variableDB_.getDistinctName(seed), body, ...more });
  }

  addWhenStartedFunction(block: Block, body: string): void {
    const number = this.handlers.filter(({ kind }) => kind === 'started').length + 1;
    const seed = this.language.name === 'python' ? 'when_started' : 'whenStarted';
    this.addHandler('started', block, seed + number, body);
  }

  addSystemEventFunction(block: Block, name: string, body: string, event: string): void {
    this.addHandler('system', block, `on_${name}`, body, { event });
  }

  addSystemEventArgumentFunction(
    block: Block,
    name: string,
    body: string,
    event: string,
    argument: string | number,
  ): void {
    this.addHandler('system', block, `on_${name}`, body, { event, argument: String(argument) });
  }

  addUserEventFunction(block: Block, name: string, body: string, message: string): void {
    this.addHandler('user', block, `on_${name}`, body, { event: message });
  }

  addAutonEventFunction(block: Block, name: string, body: string, _runsAs = 'task'): void {
    this.addHandler('auton', block, `on_${name}`, body);
  }

  addDriverEventFunction(block: Block, name: string, body: string, _runsAs = 'task'): void {
    this.addHandler('driver', block, `on_${name}`, body);
  }

  /** The names of all variables in the program, in the order of the workspace. A pass under way is not disturbed. */
  namesOfVariables(workspace: Blockly.Workspace): string[] {
    const names = this.freshNames(workspace);
    return workspace.getAllVariables().map((variable) => names.getName(variable.getId(), this.NAME_TYPE));
  }
}
