import { defineBlocks, row, value } from '../defineBlocks';

/** A note for people, in the program. */
export function createCommentBlock(): void {
  defineBlocks(null, [
    { ...row.statement('other_comment', value('COMMENT')), textKey: 'com_comment', style: 'comment_blocks' },
  ]);
}
