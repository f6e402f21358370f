/** Makes a C++ program of what the blocks wrote: variables, functions, and the `main` that sets them going. */
import type { Handler, ProgramParts } from '@pelmora/blockeditor-component';
import { BlockEditor } from '../../BlockEditorAccess';
import { upTo } from '../common';
import { attachments, headed, lines, ofKind, paragraphs } from '../frames';
import { holdsText } from '../valueKinds';

const { CPP } = BlockEditor;

function declaration({ name, variable }: ProgramParts['variables'][number]): string {
  const isText = holdsText(CPP, variable.getWorkspace(), variable.getId());
  const type = isText ? 'std::string' : 'double';
  const { arrayLength, arrayWidth } = variable;
  // Words begin empty where numbers begin at 0.
  const items = (count: number | undefined, item: string) =>
    isText
      ? `{${upTo(count)
          .map(() => item)
          .join(', ')}}`
      : '{}';
  // Every form is written out and the variable's type picks one. Numbers can use `{}`, which sets
  // all items to 0. Words are spelled out: a list of 2 becomes `std::string name[2] = {"0",
  // "0"};`.
  const declarations: Record<string, string> = {
    [BlockEditor.BOOL_VARIABLE_TYPE]: `bool ${name} = false;`,
    [BlockEditor.LIST_VARIABLE_TYPE]: `${type} ${name}[${arrayLength}] = ${items(arrayLength, '"0"')};`,
    [BlockEditor.ARRAY2D_VARIABLE_TYPE]: `${type} ${name}[${arrayLength}][${arrayWidth}] = ${items(arrayLength, items(arrayWidth, '"0"'))};`,
    [BlockEditor.BROADCAST_MESSAGE_VARIABLE_TYPE]: `event ${name} = event();`,
  };
  // A type without an entry above is a plain variable: `double name = 0;`, or `std::string name =
  // "0";` if it holds words.
  return declarations[variable.getType()] ?? `${type} ${name} = ${isText ? '"0"' : '0'};`;
}

const periods = [
  { kind: 'auton', member: 'autonomous', question: 'isAutonomous' },
  { kind: 'driver', member: 'drivercontrol', question: 'isDriverControl' },
] as const;

/** One function for each period of a match: it runs the period's scripts side by side, and ends them with the period. */
const competition = (handlers: Handler[]) =>
  periods.flatMap(({ kind, member, question }) => {
    // Each script gets a thread name of its own, needed twice: to start the thread and to
    // interrupt it.
    const scripts = ofKind(handlers, kind).map(({ name }) => ({
      name,
      thread: CPP.variableDB_.getDistinctName('script'),
    }));
    // Without scripts for the period, neither a function nor its attachment is written.
    if (scripts.length === 0) return [];
    const period = CPP.variableDB_.getDistinctName(`${member}Period`);
    // The loop looks every 10 milliseconds whether the period still runs. A script may loop
    // forever, so the threads are interrupted after it and not waited for.
    const text = lines([
      `void ${period}() {`,
      ...scripts.map(({ name, thread }) => `  thread ${thread} = thread(${name});`),
      `  while (Competition.${question}() && Competition.isEnabled()) {`,
      '    wait(10, msec);',
      '  }',
      ...scripts.map(({ thread }) => `  ${thread}.interrupt();`),
      '}',
    ]);
    // The two parts go to different places: the function stands before `main`, and the attachment
    // is called inside it.
    return { text, attachment: `Competition.${member}(${period})` };
  });

/** The first script is called last, since it may never return. */
function starts(handlers: Handler[]): string {
  const [first, ...others] = ofKind(handlers, 'started');
  // The numbers begin at 2 because the first script has no thread: scripts a, b and c give `ws2`
  // for b, `ws3` for c, and then the call `a();`.
  const threads = others.map(({ name }, index) => `thread ws${index + 2} = thread(${name});`);
  return first ? lines([...threads, `${first.name}();`]) : '';
}

/**
 * The lookahead matches only lines with something in them, so empty lines get no trailing spaces.
 */
const indented = (text: string): string => text.replace(/^(?=.)/gm, CPP.INDENT);

export function cppFrame({ variables, developerVariables, definitions, handlers }: ProgramParts): string {
  // Worked out once and used twice below: a second call would draw new distinct names, and `main`
  // would attach functions that do not exist.
  const match = competition(handlers);
  const attached = [...match.map(({ attachment }) => attachment), ...attachments(handlers)];
  // The order matters: calibration comes first, then the events are attached, and the scripts
  // start last. Whatever followed a first script that never returns would not be reached.
  const main = paragraphs([
    CPP.DRIVETRAIN_CALIBRATE && `${CPP.INDENT}${CPP.DRIVETRAIN_CALIBRATE}\n`,
    indented(
      headed(
        '// Run these functions when their events happen',
        attached.map((call) => `${call};`),
      ),
    ),
    indented(starts(handlers)),
  ]);
  // C++ wants a name declared before it is used, so variables come first, then helpers, the other
  // definitions, the scripts, the periods and `main`. The sort works on a copy and keeps the order
  // within helpers and within the rest, so a helper still follows those it calls.
  return paragraphs([
    lines([
      ...developerVariables.map(
        ({ name, type, initValue }) => `${type || 'int'} ${name} = ${initValue ?? 0};`,
      ),
      ...variables.map(declaration),
    ]),
    ...[...definitions].sort((a, b) => Number(b.isHelper) - Number(a.isHelper)).map(({ text }) => text),
    ...handlers.map(({ name, body }) => `void ${name}() {\n${body}}\n`),
    ...match.map(({ text }) => text),
    `int main() {\n${main}${CPP.INDENT}return 0;\n}\n`,
  ]);
}
