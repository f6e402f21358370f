/** A program for the step-wise runner. */
import { BlockEditor } from '../BlockEditor/BlockEditorAccess';
import { userCode, withHighlight } from './pass';

export function javaScriptProgram(highlight: boolean): string {
  const { JavaScript } = BlockEditor;
  const code = withHighlight(JavaScript, highlight && { prefix: 'highlightBlock(%1);\n' }, () =>
    userCode(JavaScript),
  );
  return `var console_precision = 0; \n${code}${highlight ? '\nhighlightBlock("");\n' : ''}`;
}
