/** How deep each line of C++ stands. */
import { beginsInText, goesOn, holdsStatements, readLines, type Token } from '@pelmora/statements';
import { indentOf } from './placeCommand';

/** The line below them belongs to them, also without braces. Every robot's header brings "repeat". */
const headers = /^(if|for|while|switch|catch|repeat)$/;
const beginnings = /^(if|else|for|while|do|switch|case)$/;
const labels = /^(case|default|public|private|protected)\b/;

/** Where a line begins, and where it is to begin. */
interface Row {
  old: number;
  now: number;
  /** Its first word or sign that is no remark. */
  first?: string;
  /** The blanks of a line that has nothing else, or goes on with a long text. They stay. */
  kept?: string | undefined;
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
  statement?: { row: Row; signs: number; isLabel: boolean } | undefined;
}

class Layout {
  private readonly lines;
  private readonly rows: Row[];
  private readonly stack: Frame[];
  /** The headers whose statement was the last to end, the innermost first: an "else" may follow. */
  private ended: Frame[] = [];
  /** The brackets that were open at each "#if". */
  private readonly branches: Frame[][] = [];
  private last = '';
  private beforeLast = '';
  private readonly code: Token[] = [];
  /** Where the last statement began, and the remarks below it with the place that a statement would have there. */
  private above: Row = { old: 0, now: 0 };
  private remarks: { row: Row; inside: number }[] = [];

  constructor(
    lines: readonly string[],
    private readonly step: number,
  ) {
    this.lines = readLines(lines, 'cpp');
    this.rows = lines.map((line, index) => {
      const row = this.lines[index]!;
      const indent = indentOf(line);
      const kept = beginsInText(row) || indent === line ? indent : undefined;
      return { old: indent.length, now: indent.length, first: row.code[0]?.text, kept };
    });
    this.stack = [{ kind: '{', row: { old: -step, now: -step } }];
  }

  indents(): string[] {
    const { rows } = this;
    /** Lines that keep their place beside another one. */
    const moved: { row: Row; along: Row }[] = [];
    let remark = { index: -2, column: 0 };
    for (const [index, { tokens }] of this.lines.entries())
      for (const [at, token] of tokens.entries()) {
        const row = rows[index]!;
        const { offset: column, text, type, isRest } = token;
        const isFirst = tokens.slice(0, at).every((each) => each.type === 'remark');
        if (isRest && type === 'remark' && !row.first) moved.push({ row, along: rows[index - 1]! });
        else if (isRest) continue;
        else if (type !== 'remark')
          this.take(token, index, isFirst, /^(remark)?$/.test(tokens[at + 1]?.type ?? ''));
        else if (text.startsWith('#')) this.chooseBranch(text);
        else {
          // A remark before code stands where that belongs.
          const isAlone = isFirst && !row.first;
          if (isAlone && remark.index === index - 1 && remark.column === column)
            moved.push({ row, along: rows[index - 1]! });
          else if (isAlone) this.remarks.push({ row, inside: this.place('', index) });
          remark = { index, column };
        }
      }
    for (const { row, inside } of this.remarks) row.now = inside;
    for (const { row, along } of moved) row.now = Math.max(0, row.old + along.now - along.old);
    return rows.map(({ now, kept }) => kept ?? ' '.repeat(now));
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

  private take(token: Token, index: number, isFirst: boolean, isLast: boolean): void {
    const { text: piece, offset: column } = token;
    const row = this.rows[index]!;
    // Where a semicolon was forgotten.
    if (beginnings.test(piece) && this.top.statement) this.endStatement();
    const owner = piece === 'else' ? this.resume('if') : piece === 'while' ? this.resume('do') : undefined;
    this.ended = [];
    if (isFirst) {
      row.now = owner?.row.now ?? this.place(piece, index);
      this.placeRemarks(piece, row);
    }
    const { top } = this;
    if (piece === '{') this.open(row, isLast);
    else if (piece === '}') this.close();
    else if (piece === ';') this.endStatement();
    else if (piece === ')' || piece === ']') this.closeBracket();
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
    this.code.push(token);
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
    if (statement) return beside(statement.row, goesOn(last, piece) ? 2 * step : 0);
    if (top.kind === 'header') return top.row.now + (piece === '{' ? 0 : step);
    if (piece === '{' && last === ':') return this.above.now;
    if (!labels.test(piece)) return top.row.now + step + (top.belowLabels ?? 0);

    // People have labels as deep as the brace's line, or a step deeper.
    const next = this.rows.find(
      ({ first }, at) => at > index && !!first && first !== '{' && !labels.test(first),
    );
    const isOut = row.old <= top.row.old && !!next && next.old > row.old;
    top.belowLabels ??= isOut ? 0 : step;
    return top.row.now + top.belowLabels;
  }

  /** Remarks stand as deep as what follows them. Those at the end of a block belong to what is above. */
  private placeRemarks(piece: string, next: Row): void {
    for (const { row, inside } of this.remarks) {
      const [isAsAbove, isAsNext] = [row.old === this.above.old, row.old === next.old];
      const isOfNext =
        piece === '}'
          ? isAsNext && !isAsAbove && this.above.now !== next.now
          : !labels.test(piece) || isAsNext || !isAsAbove;
      row.now = isOfNext ? next.now : inside;
    }
    this.remarks = [];
    this.above = this.stack.findLast(({ kind, isList }) => kind === '{' && !isList)?.statement?.row ?? next;
  }

  private goOn(piece: string, row: Row): void {
    const { top } = this;
    top.statement ??= { row, signs: 0, isLabel: labels.test(piece) };
    const { statement } = top;
    statement.signs++;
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

  /** Whether a brace that opens here holds statements. */
  private get isBlock(): boolean {
    return holdsStatements(this.code) ?? !this.top.isList;
  }

  private open(row: Row, isLast: boolean): void {
    const { top } = this;
    const { kind, statement } = top;
    const isList = !this.isBlock;
    const from = statement && !isList ? statement.row : kind === 'header' && !statement ? top.row : row;
    this.stack.push({ kind: '{', row: from, isList, hangs: isList && !isLast });
  }

  private close(): void {
    const at = this.stack.findLastIndex(({ kind }) => kind === '{');
    const isList = this.stack[at]!.isList;
    this.stack.length = Math.max(1, at);
    if (!isList) this.endStatement();
  }

  private closeBracket(): void {
    const { top } = this;
    if (top.kind !== '(') return;
    this.stack.pop();
    const { statement } = this.top;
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
