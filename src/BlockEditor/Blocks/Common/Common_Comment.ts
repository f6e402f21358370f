import { defineBlocks, row, value } from '../defineBlocks';

/** A note for people, in the program. Every line has it under a name of its own; some palettes borrow another line's. */
export function createCommentBlock(type: string): void {
  defineBlocks(null, [
    { ...row.statement(type, value('COMMENT')), textKey: 'com_comment', style: 'comment_blocks' },
  ]);
}
