/** What a compiler, the linter or a running program has found wrong at one place of a program. */
export interface Finding {
  /** From 1; below that where the finding belongs to no line. */
  line: number;
  column: number;
  message: string;
  type: 'error' | 'warning';
  /** In a program that was made from blocks. */
  blockId?: string;
  /** What is said at the block in place of the message. */
  blockMessage?: string;
}
