/**
 * Random programs of the common blocks that must print the same wherever they run. They keep clear of what the languages
 * are meant to do differently:
 *
 * - A remainder has the divisor's sign in Python and in the block machine, and the dividend's in C++ and JavaScript.
 * - Python rounds a half to the even neighbour, C++ away from zero, the others upwards.
 * - Python tells 2 from 2.0: only whole numbers that never met a division become words, or places in a list.
 * - The block machine rounds the number of a repeat and the others cut it; it also keeps only the whole part when a whole
 *   list is set, keeps only numbers in lists, and compares words without regard to capitals.
 * - Dividing by zero, a root of a negative number and a place outside a list end a Python program.
 */
import {
  block,
  type Content,
  change,
  comment,
  compare,
  get,
  join,
  math,
  myBlock,
  numbered,
  print,
  program,
  repeat,
  scalar,
  set,
  setList,
  started,
  type Variable,
  type Xml,
} from './blocks';

/** Names that a language or a robot has taken, or that no language allows. */
const wholes = ['for', 'brain', '2 go'].map(scalar);
const reals = ['größe', 'y1'].map(scalar);
const word = scalar('print');
const flag: Variable = { name: 'is it?', type: 'boolean' };
const LIST: Variable = { name: 'list', type: 'list', size: [4] };
const ARRAY: Variable = { name: 'index', type: 'array2d', size: [2, 3] };

const words = ['apple', 'pea', 'a "b" c', 'back\\slash', "it's", '100%d', '{DATA}', '$&'];
const inner = myBlock('show', { amount: 'n', 'is on': 'b' });
const outer = myBlock('show', { amount: 'n', label: 'n' });

const fn = (OPERATOR: string, NUM: Content) => block('operator_function', { NUM }, { OPERATOR });
const remainder = (NUM1: Content, NUM2: number) =>
  block('mibo_operator_remainder', { NUM1: fn('abs', NUM1), NUM2 });

class Writer {
  readonly counters: Variable[] = [];
  /** What the My Block that is being written adds. */
  scope: { whole?: Xml; truth?: Xml; text?: Xml; calls: (() => Xml)[] } = { calls: [] };

  constructor(private state: number) {}

  /** From 0 up to the count, without it. */
  below(count: number): number {
    this.state = (Math.imul(this.state, 1664525) + 1013904223) >>> 0;
    return Math.floor((this.state / 2 ** 32) * count);
  }

  pick<Item>(items: readonly Item[]): Item {
    return items[this.below(items.length)] as Item;
  }

  /** At depth 0 only a leaf. */
  private either<Made>(depth: number, leaves: (() => Made)[], branches: (() => Made)[]): Made {
    return this.pick(depth > 0 && this.below(4) ? branches : leaves)();
  }

  place(count: number, depth: number): Content {
    return depth > 0 && this.below(2)
      ? math(remainder(this.whole(depth - 1), count), '+', 1)
      : 1 + this.below(count);
  }

  whole(depth: number): Content {
    const next = () => this.whole(depth - 1);
    return this.either<Content>(
      depth,
      [() => this.below(19) - 6, () => get(this.pick(wholes)), () => this.scope.whole ?? 3],
      [
        () => math(next(), this.pick(['+', '-']), next()),
        () => math(next(), '-', next()),
        () => math(next(), '*', next()),
        () => fn(this.pick(['abs', 'negate']), next()),
        () => fn(this.pick(['floor', 'ceiling']), this.real(depth - 1)),
        () => block('mibo_operator_round', { NUM: math(this.real(depth - 1), '+', 0.0137), DECIMAL: 0 }),
        () => remainder(next(), 1 + this.below(7)),
        () => block('data_itemoflist', { INDEX: this.place(4, depth) }, { LIST }),
        () =>
          block('data_itemof2dlist', { ROW: this.place(2, depth), COLUMN: this.place(3, depth) }, { ARRAY }),
        () => block('data_lengthoflist', {}, { LIST }),
        () => block('data_lengthof2dlistdimension', {}, { ARRAY, DIRECTION: this.pick(['rows', 'columns']) }),
        () => block('operator_length', { STRING: this.text(depth - 1) }),
      ],
    );
  }

  real(depth: number): Content {
    const next = () => this.real(depth - 1);
    const length = () => block('operator_length', { STRING: this.pick(words) });
    return this.either<Content>(
      depth,
      [() => (this.below(80) - 30) / 8, () => get(this.pick(reals)), () => this.whole(0)],
      [
        () => math(next(), this.pick(['+', '-', '*']), next()),
        () => math(next(), '/', math(fn('abs', next()), '+', 1)),
        () => math(this.whole(depth - 1), '/', 1 + this.below(5)),
        () => math(length(), '/', length()),
        () => fn('negate', next()),
        () => fn('sqrt', fn('abs', next())),
        () => block('operator_convert', { VALUE: join(this.below(9), '.25 ') }, { TYPE: 'NUMBER' }),
      ],
    );
  }

  /** These differ in their last bits from library to library, so they are only printed. */
  curve(): Xml {
    const part = math(this.below(19) - 9, '/', 10);
    return this.pick([
      () => fn(this.pick(['sin', 'cos', 'atan']), this.real(1)),
      () => fn(this.pick(['asin', 'acos', 'tan', 'e ^', '10 ^']), part),
      () => fn(this.pick(['ln', 'log']), math(fn('abs', this.real(1)), '+', 1)),
      () => block('operator_function_atan2', { X: this.real(1), Y: 1 + this.below(9) }),
      () => block('mibo_operator_round', { NUM: math(this.real(1), '+', 0.00137), DECIMAL: 2 }),
    ])();
  }

  text(depth: number): Content {
    const count = () => remainder(this.whole(depth - 1), 50);
    return this.either<Content>(
      depth,
      [() => this.pick(words), () => get(word), () => this.scope.text ?? 'kiwi'],
      [
        () => join(this.text(depth - 1), this.text(depth - 1)),
        () => join(this.text(depth - 1), count()),
        () =>
          block('operator_find', { INDEX: this.place(3, depth), STRING: join(this.text(depth - 1), 'xyz') }),
        () => join('n', block('operator_convert', { VALUE: count() }, { TYPE: 'TEXT' })),
      ],
    );
  }

  truth(depth: number): Xml {
    const next = () => this.truth(depth - 1);
    const sign = () => this.pick(['<', '<=', '>', '>=']);
    const number = () => this.whole(depth - 1);
    return this.either(
      depth,
      [() => get(flag), () => this.scope.truth ?? compare(this.whole(0), '<', 4)],
      [
        () => compare(number(), this.pick([sign(), '==']), number()),
        () => compare(this.real(depth - 1), sign(), this.real(depth - 1)),
        () => compare(this.text(depth - 1), '==', this.text(0)),
        () =>
          block(
            'operator_range',
            { NUM1: number(), NUM2: number(), NUM3: number() },
            { COMPARISON1: sign(), COMPARISON2: sign() },
          ),
        () =>
          block(
            'operator_logic',
            { OPERAND1: next(), OPERAND2: next() },
            { CHECK: this.pick(['and', 'or']) },
          ),
        () => block('operator_not', { OPERAND: next() }),
        () =>
          block('operator_contains', { STRING1: this.text(depth - 1), STRING2: this.pick(['a', 'pe', 'z']) }),
      ],
    );
  }

  /** Loops that count for themselves, and so come to an end. */
  private loop(depth: number): Xml[] {
    const counter = scalar(`round ${this.counters.length}`);
    this.counters.push(counter);
    const isDone = compare(get(counter), '>=', 1 + this.below(3));
    const SUBSTACK = [change(counter, 1), ...this.statements(2, depth - 1)];
    const leave = block('control_if', { CONDITION: isDone, SUBSTACK: [block('control_break')] });
    return [
      set(counter, 0),
      this.pick([
        block('control_repeat_until', { CONDITION: isDone, SUBSTACK }),
        block('control_while', { CONDITION: block('operator_not', { OPERAND: isDone }), SUBSTACK }),
        block('control_forever', { SUBSTACK: [...SUBSTACK, leave] }),
        repeat(9, leave, ...SUBSTACK),
      ]),
    ];
  }

  private statement(depth: number): Xml | Xml[] {
    const small = () => remainder(this.whole(2), 23);
    const body = () => this.statements(this.below(3), depth - 1);
    const row = () =>
      block('data_2darrayrow', numbered('VALUE', [small(), 2, small()]), {}, { mutation: { columns: 3 } });
    return this.either<Xml | Xml[]>(
      this.below(3) ? 0 : depth,
      [
        () => print(this.whole(3)),
        () => print(this.real(3)),
        () => print(this.text(3)),
        () => print(this.truth(3)),
        () => print(this.curve()),
        () => set(this.pick(wholes), small()),
        () => change(this.pick(wholes), math(small(), '-', 11)),
        () => set(this.pick(reals), remainder(this.real(2), 16)),
        () => set(word, join(this.pick(words), small())),
        () => set(flag, this.truth(2)),
        () => block('data_replaceitemoflist', { INDEX: this.place(4, 2), ITEM: small() }, { LIST }),
        () =>
          block('data_replaceitemof2dlist', { ROW: this.place(2, 1), COLUMN: 3, VALUE: small() }, { ARRAY }),
        () =>
          setList(LIST, ...[4, 3, 2].map((INDEX) => block('data_itemoflist', { INDEX }, { LIST })), small()),
        () =>
          block('data_set2darrayto', numbered('ROW', [row(), row()]), { ARRAY }, { mutation: { rows: 2 } }),
        () => comment(this.pick(['ends in \\', 'two\nlines', '*/ """'])),
        ...this.scope.calls,
      ],
      [
        () => block('control_if', { CONDITION: this.truth(2), SUBSTACK: body() }),
        () => block('control_if_else', { CONDITION: this.truth(2), SUBSTACK: body(), SUBSTACK2: body() }),
        () =>
          block('control_if_elseif_else', {
            ...{ CONDITION1: this.truth(2), SUBSTACK1: body(), CONDITION2: this.truth(2), SUBSTACK2: body() },
            SUBSTACK_ELSE: body(),
          }),
        () => repeat(this.below(2) ? this.below(4) : remainder(this.whole(1), 4), ...body()),
        () => this.loop(depth),
      ],
    );
  }

  statements(count: number, depth: number): Xml[] {
    return Array.from({ length: count }, () => this.statement(depth)).flat();
  }
}

/** The same program for the same seed. Numbers are printed with six decimals, each value on a line of its own. */
export function randomProgram(seed: number): string {
  const writer = new Writer(Math.imul(seed, 2654435761));
  const callInner = () => inner.call(remainder(writer.whole(2), 30), writer.truth(2));
  const callOuter = () => outer.call(writer.whole(1), writer.text(1));

  writer.scope = { whole: inner.argument('amount'), truth: inner.argument('is on'), calls: [] };
  const innerScript = [inner.hat, ...writer.statements(3, 1)];
  writer.scope = { whole: outer.argument('amount'), text: outer.argument('label'), calls: [callInner] };
  const outerScript = [outer.hat, ...writer.statements(3, 1), callInner()];
  writer.scope = { calls: [callInner, callOuter] };
  const main = [
    started,
    block('console_set_print_precision', {}, { PRECISION: '6' }),
    set(word, 'start'),
    ...writer.statements(25, 2),
    callOuter(),
    ...[...wholes, ...reals, word, flag].map((variable) => print(get(variable))),
  ];
  return program(
    [...wholes, ...reals, word, flag, LIST, ARRAY, ...writer.counters],
    main,
    outerScript,
    innerScript,
  );
}
