/** A program for the step-wise runner. */
import { BlockEditor } from '../BlockEditor/BlockEditorAccess';
import { defineBlocksToJavaScript } from '../BlockEditor/Generators/javascript';
import { once, userCode, withHighlight } from './pass';

/**
 * Turns the blocks into JavaScript that can call highlightBlock before each statement, once the
 * generators have been defined on first use.
 */
const setUp = once(defineBlocksToJavaScript);

export function javaScriptProgram(highlight: boolean): string {
  setUp();
  const { JavaScript } = BlockEditor;
  const code = withHighlight(JavaScript, highlight && { prefix: 'highlightBlock(%1);\n' }, () =>
    userCode(JavaScript),
  );
  // The closing highlight call is added by hand, since the statement prefix covers blocks only.
  return `var console_precision = 0; \n${code}${highlight ? '\nhighlightBlock("");\n' : ''}`;
}
