/**
 * The one place where the step-wise interpreter is imported. A program in it reaches what it is offered, and nothing of the
 * page: only numbers, texts and truth values cross, in both directions.
 */
import Interpreter, { type ProgramObject, type State } from 'js-interpreter';
import { getLogger } from '../logger';

const log = getLogger('Pelmora interpreter');

export type Plain = number | string | boolean | undefined;

/**
 * A function of the page that programs may call. Where it answers a promise, the calling script waits for it. A function of
 * the program arrives as its name.
 */
// biome-ignore lint/suspicious/noExplicitAny: each native says itself what it expects of a program
export type Native = (...values: any[]) => unknown;
export interface Natives {
  [name: string]: Native | Natives;
}

/** The interpreter cuts a call's arguments to this many. */
const MOST_ARGUMENTS = 8;
/** The interpreter itself would let a function call itself until the page's memory is full. */
const DEEPEST_STACK = 20_000;
/** A script that never waits gives up its turn after so many steps. */
const LONGEST_TURN = 10_000;

/** One line of control. Scripts share the program's variables, and take turns whenever one waits. */
export class Script {
  isWaiting = false;
  readonly ended: Promise<void>;
  end = () => {};
  onFailure = () => {};

  constructor(readonly stack: State[]) {
    this.ended = new Promise((resolve) => {
      this.end = resolve;
    });
  }
}

export interface SyntaxTree {
  type: string;
}

export class Sandbox {
  private readonly interpreter: Interpreter;
  /** The one whose turn it is comes first. */
  private scripts: Script[];
  private stepsInTurn = 0;

  /** Throws for a text that is no program. */
  constructor(program: string) {
    this.interpreter = new Interpreter(program);
    // A pattern can keep the page busy for hours, and no block writes one.
    this.interpreter.REGEXP_MODE = 0;
    this.scripts = [new Script(this.interpreter.stateStack)];
  }

  /** Gives the program functions, and objects of functions, under these global names. */
  offer(natives: Natives, owner: ProgramObject = this.interpreter.globalObject): ProgramObject {
    for (const [name, native] of Object.entries(natives)) {
      const value = typeof native === 'function' ? this.bind(name, native) : this.toProgram(native);
      this.interpreter.setProperty(owner, name, value);
    }
    return owner;
  }

  private toProgram(value: unknown): Plain | ProgramObject {
    if (value === null || typeof value === 'function') return undefined;
    if (typeof value !== 'object') return value as Plain;
    return this.offer(value as Natives, this.interpreter.createObjectProto(this.interpreter.OBJECT_PROTO));
  }

  private toPage(value: Plain | ProgramObject | null): Plain {
    if (typeof value !== 'object') return value;
    return value?.class === 'Function' ? String(value.properties.name) : String(value);
  }

  private bind(name: string, native: Native): ProgramObject {
    const call = (...given: unknown[]) => {
      const callBack = given.pop() as (value: Plain | ProgramObject) => void;
      const [script] = this.scripts;
      const result = native(...(given as Plain[]).map((value) => this.toPage(value)));
      if (!(result instanceof Promise) || !script) return callBack(this.toProgram(result));
      // Only this script waits, not the whole interpreter.
      this.interpreter.paused_ = false;
      script.isWaiting = true;
      void result
        .catch((error: unknown) => log.warn(`${name} failed; the program goes on`, error))
        .then((value) => {
          script.isWaiting = false;
          callBack(this.toProgram(value));
        });
    };
    return this.interpreter.createAsyncFunction(
      Object.defineProperty(call, 'length', { value: MOST_ARGUMENTS + 1 }),
    );
  }

  /** Statements as one block. Throws for a text that is none. */
  parse(code: string): SyntaxTree {
    const tree = this.interpreter.parse_(code, 'event');
    if (tree.type === 'Program') tree.type = 'BlockStatement';
    return tree;
  }

  /** Begins a further script with the statements. */
  start(node: SyntaxTree): Script {
    const { globalScope } = this.interpreter;
    const bottom = new Interpreter.State({ type: 'Program', body: [], end: 1 }, globalScope);
    const script = new Script([bottom, new Interpreter.State(node, globalScope)]);
    this.scripts.push(script);
    return script;
  }

  private takeTurn(): Script | undefined {
    const first = this.scripts[0];
    if (first && !first.isWaiting && this.stepsInTurn++ < LONGEST_TURN) return first;
    this.stepsInTurn = 0;
    const ready = this.scripts.findIndex((script, index) => index > 0 && !script.isWaiting);
    if (ready > 0) this.scripts.push(...this.scripts.splice(0, ready));
    return this.scripts[0]?.isWaiting ? undefined : this.scripts[0];
  }

  /** One small step. Answers whether there is more to do, also while all scripts wait; throws the program's own errors. */
  step(): boolean {
    const script = this.takeTurn();
    if (!script) return this.scripts.length > 0;
    this.interpreter.stateStack = script.stack;
    let goesOn = false;
    try {
      if (script.stack.length > DEEPEST_STACK) throw new RangeError('Maximum call stack size exceeded');
      goesOn = this.interpreter.step();
    } catch (error) {
      script.onFailure();
      throw error;
    } finally {
      this.interpreter.paused_ = false;
      if (!goesOn) {
        this.scripts = this.scripts.filter((each) => each !== script);
        script.end();
      }
    }
    return this.scripts.length > 0;
  }

  hasGlobal(name: string): boolean {
    return name in this.interpreter.globalObject.properties;
  }

  setGlobal(name: string, value: Plain): void {
    this.interpreter.setProperty(this.interpreter.globalObject, name, value);
  }

  /** A plain value, a list of them, or a list of such lists; nothing for anything else. */
  getGlobal(name: string): unknown {
    const read = (value: Plain | ProgramObject | null, depth: number): unknown => {
      if (typeof value !== 'object') return value;
      if (value?.class !== 'Array' || depth === 2) return undefined;
      const { properties } = value;
      const items = Array.from({ length: Number(properties.length) }, (_, index) =>
        read(properties[index], depth + 1),
      );
      return items.length > 0 && items[0] === undefined ? undefined : items;
    };
    return read(this.interpreter.globalObject.properties[name], 0);
  }
}
