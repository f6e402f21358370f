/**
 * Random programs of the common blocks that must print the same wherever they run. What is left out is different on purpose:
 *
 * - Typed numbers and words go into a program as they stand. Python so takes a typed 2.5 to the even neighbour when it
 *   rounds, and C++ reads the 7 in a typed "7 up".
 * - The block machine rounds the number of a repeat, keeps whole numbers in a list that is set at once and only numbers in
 *   any list, finds letters in words without regard to capitals, and takes words in a range for words. Its lists answer 0
 *   at places that they lack.
 * - C++ prints digits that were joined to a word, and kept, like a number.
 * - Dividing by zero, a root of a negative number and a place outside a list end a Python program with a word why.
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
  SwitchedOff,
  scalar,
  set,
  setList,
  started,
  type Variable,
  type Xml,
} from './blocks';

/** Names that a language or a robot has taken, or that no language allows. */
const numbers = ['for', 'brain', '2 go', 'größe', 'y1'].map(scalar);
const word = scalar('print');
const flag: Variable = { name: 'is it?', type: 'boolean' };
const LIST: Variable = { name: 'list', type: 'list', size: [4] };
const ARRAY: Variable = { name: 'index', type: 'array2d', size: [2, 3] };

const words = [
  ...['apple', 'pea', 'a "b" c', 'back\\slash', "it's", '100%d', '{DATA}', '$&'],
  ...['Größe', 'größer', 'Ähre', 'سلام', '你好', '👍🏽 ok'],
];
const inner = myBlock('show', { amount: 'n', 'is on': 'b' });
const outer = myBlock('show', { amount: 'n', label: 'n' });

const fn = (OPERATOR: string, NUM: Content) => block('operator_function', { NUM }, { OPERATOR });
const remainder = (NUM1: Content, NUM2: number) => block('mibo_operator_remainder', { NUM1, NUM2 });
const round = (NUM: Content, DECIMAL: Content = 0) => block('mibo_operator_round', { NUM, DECIMAL });
const random = (FROM: Content, TO: Content) => block('mibo_operator_random', { FROM, TO });

const decimals = (count: number) => block('console_set_print_precision', {}, { PRECISION: String(count) });

class Writer {
  readonly counters: Variable[] = [];
  /** What the My Block that is being written adds. */
  scope: { number?: Xml; truth?: Xml; text?: Xml; calls: (() => Xml)[] } = { calls: [] };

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

  /** A place that was worked out may have a fraction, which does not count. */
  place(count: number, depth: number): Content {
    const place = 1 + this.below(count);
    const next = () => math(remainder(fn('floor', this.number(depth - 1)), count), '+', 1);
    return this.either<Content>(
      depth,
      [() => place],
      [next, () => math(2 * place, '/', 2), () => math(next(), '+', 0.75)],
    );
  }

  /** Every number that a variable keeps goes through this. */
  small(depth: number, divisor = 23): Xml {
    return remainder(this.number(depth), this.below(3) ? divisor : -divisor);
  }

  number(depth: number): Content {
    const next = () => this.number(depth - 1);
    return this.either<Content>(
      depth,
      [
        () => this.below(19) - 6,
        () => (this.below(80) - 30) / 8,
        () => get(this.pick(numbers)),
        () => get(word),
        () => this.scope.number ?? 3,
        () => this.scope.text ?? 4,
      ],
      [
        () => math(next(), this.pick(['+', '-', '*']), next()),
        () => math(next(), '/', math(fn('abs', next()), '+', 1)),
        () => math(next(), '/', 1 + this.below(5)),
        () => fn(this.pick(['abs', 'negate', 'floor', 'ceiling']), next()),
        () => fn('sqrt', fn('abs', next())),
        () => round(math(next(), '+', this.pick([0.5, 0.0137])), this.pick([0, 1, math(4, '/', 2)])),
        () => this.small(depth - 1, 1 + this.below(7)),
        () => new SwitchedOff(this.small(depth - 1), this.below(9)),
        () => block('data_itemoflist', { INDEX: this.place(4, depth) }, { LIST }),
        () =>
          block('data_itemof2dlist', { ROW: this.place(2, depth), COLUMN: this.place(3, depth) }, { ARRAY }),
        () => block('data_lengthoflist', {}, { LIST }),
        () => block('data_lengthof2dlistdimension', {}, { ARRAY, DIRECTION: this.pick(['rows', 'columns']) }),
        () => block('operator_length', { STRING: this.value(depth - 1) }),
        () => block('operator_convert', { VALUE: join(this.below(9), '.25 ') }, { TYPE: 'NUMBER' }),
        () => block('operator_convert', { VALUE: join(this.text(depth - 1), '!') }, { TYPE: 'NUMBER' }),
      ],
    );
  }

  precision(): Xml {
    return decimals(this.pick([0, 0, 1, 2, 3, 6]));
  }

  /** These differ in their last bits from library to library, so they are only printed. */
  curve(): Xml {
    const part = math(this.below(19) - 9, '/', 10);
    return this.pick([
      () => fn(this.pick(['sin', 'cos', 'atan']), this.number(1)),
      () => fn(this.pick(['asin', 'acos', 'tan', 'e ^', '10 ^']), part),
      () => fn(this.pick(['ln', 'log']), math(fn('abs', this.number(1)), '+', 1)),
      () => block('operator_function_atan2', { X: this.number(1), Y: 1 + this.below(9) }),
      () => block('mibo_operator_round', { NUM: math(this.number(1), '+', 0.00137), DECIMAL: 2 }),
    ])();
  }

  text(depth: number): Content {
    return this.either<Content>(
      depth,
      [() => this.pick(words), () => get(word), () => this.scope.text ?? 'kiwi'],
      [
        () => join(this.text(depth - 1), this.value(depth - 1)),
        () => join(this.small(depth - 1, 50), this.text(depth - 1)),
        () => new SwitchedOff(this.words(depth - 1), this.pick(words)),
        () =>
          block('operator_find', { INDEX: this.place(3, depth), STRING: join(this.text(depth - 1), 'xyz') }),
        () => block('operator_find', { INDEX: 1, STRING: this.value(depth - 1) }),
        () => join('n', block('operator_convert', { VALUE: this.small(depth - 1) }, { TYPE: 'TEXT' })),
      ],
    );
  }

  beyondTheEnd(): Xml {
    return this.below(2)
      ? block('operator_find', { INDEX: 99, STRING: this.text(1) })
      : block('data_itemoflist', { INDEX: math(LIST.size?.[0] ?? 0, '+', 1) }, { LIST });
  }

  /** Words that no language takes for a number. */
  words(depth: number): Xml {
    return join(this.pick(words), this.value(depth));
  }

  value(depth: number): Content {
    return this.below(2) ? this.text(depth) : this.small(depth);
  }

  truth(depth: number): Xml {
    const next = () => (this.below(9) ? this.truth(depth - 1) : new SwitchedOff(this.truth(depth - 1)));
    const sign = () => this.pick(['<', '<=', '>', '>=']);
    const number = () => this.number(depth - 1);
    const value = () => this.value(depth - 1);
    return this.either(
      depth,
      [() => get(flag), () => this.scope.truth ?? compare(this.number(0), '<', 4)],
      [
        () => compare(number(), this.pick([sign(), '==']), number()),
        () => compare(value(), this.pick([sign(), '==']), value()),
        () =>
          block(
            'operator_range',
            { NUM1: this.small(depth - 1), NUM2: this.small(depth - 1), NUM3: this.small(depth - 1) },
            { COMPARISON1: sign(), COMPARISON2: sign() },
          ),
        () =>
          block(
            'operator_logic',
            { OPERAND1: next(), OPERAND2: next() },
            { CHECK: this.pick(['and', 'or']) },
          ),
        () => block('operator_not', { OPERAND: next() }),
        () => {
          const [low, high] = [this.below(9), this.pick([9 + this.below(9) / 2, 2e9])];
          const drawn = this.pick([random(high, low), random(low, math(high, '/', 1))]);
          return block(
            'operator_range',
            { NUM1: low, NUM2: drawn, NUM3: high },
            { COMPARISON1: '<=', COMPARISON2: '<=' },
          );
        },
        () =>
          block('operator_contains', {
            STRING1: this.text(depth - 1),
            STRING2: this.pick(['p', 'pe', 'z', 'ö', 'ل', '👍']),
          }),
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
    const small = () => this.small(2);
    const whole = () => fn('floor', small());
    const body = () => this.statements(this.below(3), depth - 1);
    const row = () =>
      block('data_2darrayrow', numbered('VALUE', [whole(), 2, whole()]), {}, { mutation: { columns: 3 } });
    return this.either<Xml | Xml[]>(
      this.below(3) ? 0 : depth,
      [
        () => print(this.number(3)),
        () => print(this.text(3)),
        () => print(this.truth(3)),
        () => block('console_print', { DATA: this.value(2) }),
        () => block('console_next_row'),
        () => block('console_set_font_color', {}, { COLOR: this.pick(['red', 'green', 'blue', 'black']) }),
        () => this.precision(),
        () => [decimals(6), print(this.curve()), this.precision()],
        () => set(this.pick(numbers), small()),
        () => change(this.pick([...numbers, word]), small()),
        () => set(this.pick([word, ...numbers]), this.words(2)),
        () => set(flag, this.truth(2)),
        () => block('data_replaceitemoflist', { INDEX: this.place(4, 2), ITEM: small() }, { LIST }),
        () =>
          block('data_replaceitemof2dlist', { ROW: this.place(2, 1), COLUMN: 3, VALUE: small() }, { ARRAY }),
        () =>
          setList(LIST, ...[4, 3, 2].map((INDEX) => block('data_itemoflist', { INDEX }, { LIST })), whole()),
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
        () => repeat(this.below(2) ? this.below(4) : remainder(fn('floor', this.number(1)), 4), ...body()),
        () => this.loop(depth),
      ],
    );
  }

  statements(count: number, depth: number): Xml[] {
    return Array.from({ length: count }, () => this.statement(depth)).flat();
  }
}

/** What a program prints before it reads a place that does not exist. */
export const LAST_WORDS = 'And now:';

/** The same program for the same seed. */
export function randomProgram(seed: number): string {
  const writer = new Writer(Math.imul(seed, 2654435761));
  const callInner = () => inner.call(writer.small(2, 30), writer.truth(2));
  const callOuter = () => outer.call(writer.small(1), writer.words(1));

  writer.scope = { number: inner.argument('amount'), truth: inner.argument('is on'), calls: [] };
  const innerScript = [inner.hat, ...writer.statements(3, 1)];
  writer.scope = { number: outer.argument('amount'), text: outer.argument('label'), calls: [callInner] };
  const outerScript = [outer.hat, ...writer.statements(3, 1), callInner()];
  writer.scope = { calls: [callInner, callOuter] };
  const main = [
    started,
    writer.precision(),
    set(word, 'start'),
    ...writer.statements(25, 2),
    callOuter(),
    ...[...numbers, word, flag].map((variable) => print(get(variable))),
    print(LAST_WORDS),
    print(writer.beyondTheEnd()),
  ];
  return program([...numbers, word, flag, LIST, ARRAY, ...writer.counters], main, outerScript, innerScript);
}
