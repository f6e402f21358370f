/** Safari before 17.4 has no `checkVisibility`, by which the library looks at a note's buttons: no note could be made there, or opened. */
import { Blockly } from '../library';

Blockly.comments.CommentBarButton.prototype.isVisible = function () {
  return getComputedStyle(this.getFocusableElement()).display !== 'none';
};
