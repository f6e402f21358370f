/** How deep each line of C++ stands. */
import { remarks, strings } from './quoted';

/** One sign or word. A remark or a string is one piece, however many lines it has. */
const pieces = new RegExp(
  [
    `(?<remark>${remarks.cpp})`,
    String.raw`(?<command>^[ \t]*#(?:.*\\\n)*.*)`,
    strings.cpp,
    String.raw`\d[\w.']*|\w+|::|->|<<|&&|\|\||\+\+|--|\S`,
  ].join('|'),
  'gm',
);

/** The line below them belongs to them, also without braces. Every robot's header brings "repeat". */
const headers = /^(if|for|while|switch|catch|repeat)$/;
const beginnings = /^(if|else|for|while|do|switch|case)$/;
const labels = /^(case|default|public|private|protected)\b/;
const types = /^(class|struct|union|namespace|extern)$/;
/** What stands before a brace that holds statements. The others hold values. */
const beforeBlock = /^([)};]|const|override|noexcept|final|mutable|try)$/;
const goesOnAfter = /^([-+*/%=&|^?:,]|<<|&&|\|\||return)$/;
const goesOnWith = /^([-+?:.=]|<<|->|&&|\|\|)$/;

/** Where a line begins, and where it is to begin. */
interface Row {
  old: number;
  now: number;
}

/** A bracket that is still open, or a header whose one statement has not ended. */
interface Frame {
  kind: '{' | '(' | 'header';
  /** What is in it stands deeper than this line, and its end as deep. */
  row: Row;
  /** The word before it, such as "if". */
  word?: string;
  /** How much deeper than its line the next one stands, unless it has a place of its own. */
  deeper?: number;
  /** Its values are parted by commas. */
  isList?: boolean;
  /** Its values begin in its own line. */
  hangs?: boolean;
  /** How much deeper than the rest its labels have made what is below them. */
  belowLabels?: number;
  /** What has begun in it and not ended. */
  statement?: { row: Row; signs: number; isLabel: boolean; isType: boolean } | undefined;
}

class Layout {
  private readonly rows: Row[];
  private readonly stack: Frame[];
  /** The headers whose statement was the last to end, the innermost first: an "else" may follow. */
  private ended: Frame[] = [];
  /** The brackets that were open at each "#if". */
  private readonly branches: Frame[][] = [];
  private last = '';
  private beforeLast = '';
  private isAfterCapture = false;
  /** The last line that is no remark, and the remarks below it with the place that a statement would have there. */
  private above: Row = { old: 0, now: 0 };
  private remarks: { row: Row; inside: number }[] = [];

  constructor(
    private readonly lines: readonly string[],
    private readonly step: number,
  ) {
    this.rows = lines.map((line) => {
      const old = Math.max(0, line.search(/\S/));
      return { old, now: old };
    });
    this.stack = [{ kind: '{', row: { old: -step, now: -step } }];
  }

  indents(): string[] {
    const { lines, rows } = this;
    /** Lines that keep their place beside another one. */
    const moved: { row: Row; along: Row }[] = [];
    let [index, start] = [0, 0];
    let remark = { index: -2, column: 0 };
    for (const { 0: piece, index: at, groups } of lines.join('\n').matchAll(pieces)) {
      for (let { length } = lines[index]!; at > start + length; { length } = lines[index]!) {
        start += length + 1;
        index++;
      }
      const row = rows[index]!;
      const column = at - start;
      const isFirst = column === row.old;
      if (groups?.command) this.chooseBranch(piece);
      if (groups?.command) continue;
      if (!groups?.remark) {
        this.take(piece, index, column);
        continue;
      }
      if (isFirst && remark.index === index - 1 && remark.column === column)
        moved.push({ row, along: rows[index - 1]! });
      else if (isFirst) this.remarks.push({ row, inside: this.place('', index) });
      for (const more of piece.split('\n').slice(1).keys())
        moved.push({ row: rows[index + 1 + more]!, along: row });
      remark = { index, column };
    }
    for (const { row, inside } of this.remarks) row.now = inside;
    for (const { row, along } of moved) row.now = Math.max(0, row.old + along.now - along.old);
    return rows.map(({ now }) => ' '.repeat(now));
  }

  /** Of the branches of an "#if" each goes on from the same place, and only one has its braces. */
  private chooseBranch(command: string): void {
    const [, word] = /#\s*(if|el|endif)/.exec(command) ?? [];
    if (word === 'if') this.branches.push(this.stack.map((frame) => ({ ...frame })));
    const before = word === 'endif' ? this.branches.pop() : this.branches.at(-1);
    if (word === 'el' && before) this.stack.splice(0, Infinity, ...before.map((frame) => ({ ...frame })));
  }

  private get top(): Frame {
    return this.stack.at(-1)!;
  }

  private take(piece: string, index: number, column: number): void {
    const row = this.rows[index]!;
    const isLast = /^\s*(\/[/*]|$)/.test(this.lines[index]!.slice(column + 1));
    // Where a semicolon was forgotten.
    if (beginnings.test(piece) && this.top.statement) this.endStatement();
    const owner = piece === 'else' ? this.resume('if') : piece === 'while' ? this.resume('do') : undefined;
    this.ended = [];
    if (column === row.old) {
      row.now = owner?.row.now ?? this.place(piece, index);
      this.placeRemarks(piece, row);
    }
    const { top } = this;
    if (piece === '{') this.open(row, isLast);
    else if (piece === '}') this.close();
    else if (piece === ';') this.endStatement();
    else if (piece === ')' || piece === ']') this.closeBracket(piece);
    else if (piece === 'else' || piece === 'do') this.stack.push({ kind: 'header', row, word: piece });
    else {
      if (top.kind !== '(') this.goOn(piece, row);
      if (piece === '(' || piece === '[') {
        const word = this.last === 'constexpr' ? this.beforeLast : this.last;
        this.stack.push({ kind: '(', row, word, deeper: isLast ? this.step : column + 1 - row.old });
      }
    }
    // The "while" that ends a loop begins none.
    [this.beforeLast, this.last] = [this.last, owner && piece === 'while' ? '' : piece];
  }

  /** Where a line stands that begins with this. */
  private place(piece: string, index: number): number {
    const { top, step, last } = this;
    const { statement } = top;
    const row = this.rows[index]!;
    const beside = (from: Row, deeper: number) =>
      row.old > from.old ? row.old + from.now - from.old : from.now + deeper;

    if (piece === '}') return Math.max(0, this.stack.findLast(({ kind }) => kind === '{')!.row.now);
    if (top.kind === '(' || top.hangs)
      return beside(top.row, /^[)\]]$/.test(piece) ? 0 : (top.deeper ?? step));
    if (statement && piece === '{' && this.isBlock) return statement.row.now;
    if (statement)
      return beside(statement.row, goesOnAfter.test(last) || goesOnWith.test(piece) ? 2 * step : 0);
    if (top.kind === 'header') return top.row.now + (piece === '{' ? 0 : step);
    if (piece === '{' && last === ':') return this.above.now;
    if (!labels.test(piece)) return top.row.now + step + (top.belowLabels ?? 0);

    // People have labels as deep as the brace's line, or a step deeper.
    const next = this.rows.find(
      ({ old }, at) =>
        at > index && /^(?!(case|default|public|private|protected)\b)\S/.test(this.lines[at]!.slice(old)),
    );
    const isOut = row.old <= top.row.old && !!next && next.old > row.old;
    top.belowLabels ??= isOut ? 0 : step;
    return top.row.now + top.belowLabels;
  }

  /** Remarks stand as deep as what follows them. Those at the end of a block belong to what is above. */
  private placeRemarks(piece: string, next: Row): void {
    for (const { row, inside } of this.remarks) {
      const [isAsAbove, isAsNext] = [row.old === this.above.old, row.old === next.old];
      const isOfNext = piece === '}' ? isAsNext && !isAsAbove : !labels.test(piece) || isAsNext || !isAsAbove;
      row.now = isOfNext ? next.now : inside;
    }
    this.remarks = [];
    this.above = next;
  }

  private goOn(piece: string, row: Row): void {
    const { top } = this;
    top.statement ??= { row, signs: 0, isLabel: labels.test(piece), isType: false };
    const { statement } = top;
    statement.signs++;
    statement.isType ||= types.test(piece) && this.last !== 'enum';
    const isOver = piece === ':' ? statement.isLabel || statement.signs === 2 : piece === ',' && top.isList;
    if (isOver) top.statement = undefined;
  }

  private endStatement(): void {
    while (this.top.kind === '(') {
      if (this.top.word === 'for') return;
      this.stack.pop();
    }
    this.top.statement = undefined;
    while (this.top.kind === 'header') {
      this.ended.push(this.stack.pop()!);
      this.top.statement = undefined;
    }
  }

  /** Goes back to the header that a word belongs to. */
  private resume(word: string): Frame | undefined {
    const at = this.ended.findIndex((each) => each.word === word);
    if (at >= 0) this.stack.push(...this.ended.slice(at + 1).reverse());
    return this.ended[at];
  }

  /** Whether a brace that opens behind other signs holds statements. */
  private get isBlock(): boolean {
    const { last, beforeLast } = this;
    if (/^[=,(]$/.test(last)) return false;
    if (last === ']') return this.isAfterCapture;
    return beforeBlock.test(last) || beforeLast === '->' || !!this.top.statement?.isType;
  }

  private open(row: Row, isLast: boolean): void {
    const { top } = this;
    const { kind, statement } = top;
    const isList = kind === '(' || statement ? !this.isBlock : !!top.isList;
    const from = statement && !isList ? statement.row : kind === 'header' && !statement ? top.row : row;
    this.stack.push({ kind: '{', row: from, isList, hangs: isList && !isLast });
  }

  private close(): void {
    const at = this.stack.findLastIndex(({ kind }) => kind === '{');
    const isList = this.stack[at]!.isList;
    this.stack.length = Math.max(1, at);
    if (!isList) this.endStatement();
  }

  private closeBracket(piece: string): void {
    const { top } = this;
    if (top.kind !== '(') return;
    this.stack.pop();
    const { statement } = this.top;
    // Behind a name they hold the number of an item.
    this.isAfterCapture = piece === ']' && !/^[\w)\]]+$/.test(top.word ?? '');
    if (statement && headers.test(top.word ?? ''))
      this.stack.push({ kind: 'header', row: statement.row, word: top.word });
  }
}

/**
 * The blanks before each line of C++, as its braces, headers and labels have it. A line that goes on with the one above keeps its place
 * beside that; the lines of a long string stay as they are.
 */
export const cppIndents = (lines: readonly string[], step: number): string[] =>
  new Layout(lines, step).indents();
