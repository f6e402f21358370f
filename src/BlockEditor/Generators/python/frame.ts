/** Makes a Python program of what the blocks wrote: variables, functions, and the lines that set them going. */
import type { EditorVariable, Handler, ProgramParts } from '@pelmora/blockeditor-component';
import { BlockEditor } from '../../BlockEditorAccess';
import { attachments, headed, lines, ofKind, paragraphs } from '../frames';

const { Python } = BlockEditor;

function firstValue(variable: EditorVariable): string {
  const { arrayLength, arrayWidth } = variable;
  const values: Record<string, string> = {
    [BlockEditor.BOOL_VARIABLE_TYPE]: 'False',
    [BlockEditor.LIST_VARIABLE_TYPE]: `[0] * ${arrayLength}`,
    [BlockEditor.ARRAY2D_VARIABLE_TYPE]: `[[0] * ${arrayWidth} for _ in range(${arrayLength})]`,
    [BlockEditor.BROADCAST_MESSAGE_VARIABLE_TYPE]: 'Event()',
  };
  return values[variable.getType()] ?? '0';
}

/** One function for each period of a match: it runs the period's scripts side by side, and ends them with the period. */
function competition(handlers: Handler[]): string[] {
  if (ofKind(handlers, 'auton', 'driver').length === 0) return [];
  const period = (kind: 'auton' | 'driver', word: string) => {
    const name = Python.variableDB_.getDistinctName(`${word}_period`);
    const threads = ofKind(handlers, kind).map((handler) => `Thread(${handler.name})`);
    const text = lines([
      `def ${name}():`,
      `    scripts = [${threads.join(', ')}]`,
      `    while competition.is_${word}() and competition.is_enabled():`,
      '        wait(10, MSEC)',
      '    for script in scripts:',
      '        script.stop()',
    ]);
    return { name, text };
  };
  const [auton, driver] = [period('auton', 'autonomous'), period('driver', 'driver_control')];
  return [auton.text, driver.text, `competition = Competition(${driver.name}, ${auton.name})\n`];
}

/** The first script is started last: it may be called directly, and then never return. */
function starts(handlers: Handler[]): string {
  const [first, ...others] = ofKind(handlers, 'started').map(({ name }, index) =>
    Python.addMainFunctions(name, index),
  );
  if (!first) return '';
  return lines(first.endsWith('()') ? [...others, first] : [first, ...others]);
}

export function pythonFrame({ variables, developerVariables, definitions, handlers }: ProgramParts): string {
  if (handlers.length === 0 && definitions.length === 0) return '';
  const shown = definitions.filter(({ isHelper }) => !isHelper || Python.SHOW_HIDDEN_FUNCTIONS);
  return paragraphs([
    lines([
      ...developerVariables.map(({ name, initValue }) => `${name} = ${initValue ?? 0}`),
      ...variables.map(({ name, variable }) => `${name} = ${firstValue(variable)}`),
    ]),
    ...shown.map(({ text }) => text),
    ...handlers.map(({ name, body }) => `def ${name}():\n${body}`),
    ...competition(handlers),
    headed('# Run these functions when their events happen', attachments(handlers)),
    starts(handlers),
  ]);
}
