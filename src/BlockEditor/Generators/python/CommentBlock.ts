/*
 * Writes comment blocks as Python comments: `# ` is put before each further line too, so none
 * becomes code.
 */
import { BlockEditor } from '../../BlockEditorAccess';
import { commentBlocks, commentLines, commentTextRow } from '../common';
import { defineGenerators, statement } from '../rows';

export function defineCommentBlocksToPython(): void {
  defineGenerators(BlockEditor.Python, [
    statement(commentBlocks, '# {COMMENT}', { COMMENT: (...slot) => commentLines(...slot).join('\n# ') }),
    commentTextRow(),
  ]);
}
