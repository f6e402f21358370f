/** Makes a program for the step-wise runner of what the blocks wrote. The runner's language has neither `let` nor arrows. */
import type { EditorVariable, ProgramParts } from '@pelmora/blockeditor-component';
import { BlockEditor } from '../../BlockEditorAccess';
import { upTo } from '../common';
import { attachments, lines, ofKind, paragraphs } from '../frames';

const times = (count: number | undefined, item: string) =>
  `[${upTo(count)
    .map(() => item)
    .join(', ')}]`;

function firstValue(variable: EditorVariable): string {
  const values: Record<string, string> = {
    [BlockEditor.BOOL_VARIABLE_TYPE]: 'false',
    [BlockEditor.LIST_VARIABLE_TYPE]: times(variable.arrayLength, '0'),
    [BlockEditor.ARRAY2D_VARIABLE_TYPE]: times(variable.arrayLength, times(variable.arrayWidth, '0')),
    [BlockEditor.BROADCAST_MESSAGE_VARIABLE_TYPE]: 'newMessage()',
  };
  return values[variable.getType()] ?? '0';
}

export function javaScriptFrame({ variables, definitions, handlers }: ProgramParts): string {
  const attached = handlers.map((each) =>
    each.kind === 'user' ? { ...each, event: `${each.event}.received` } : each,
  );
  // The first script is called last, since it may never return.
  const [first, ...others] = ofKind(handlers, 'started');
  const calls = [...attachments(attached), ...others.map(({ name }) => `startScript(${name})`)];
  return paragraphs([
    lines(variables.map(({ name, variable }) => `var ${name} = ${firstValue(variable)};`)),
    ...definitions.map(({ text }) => text),
    ...handlers.map(({ name, body }) => `function ${name}() {\n${body}}\n`),
    lines([...calls, ...(first ? [`${first.name}()`] : [])].map((call) => `${call};`)),
  ]);
}
