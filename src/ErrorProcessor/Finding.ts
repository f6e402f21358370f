/** What a compiler, the linter or a running program has found wrong at one place of a program. */
export interface Finding {
  /** From 1; below that where the finding belongs to no line. */
  line: number;
  column: number;
  message: string;
  type: 'error' | 'warning';
  /** In a program that was made from blocks. */
  blockId?: string;
  /** Which of its block's lines it is, counted from 0. A block may hold many that somebody typed. */
  blockLine?: number;
  /** What is said at the block in place of the message. */
  blockMessage?: string;
}
