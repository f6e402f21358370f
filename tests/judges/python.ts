/** Has Ruff, MicroPython's compiler and the page's own Python runtime judge generated Python. */
import { PositionEncoding, Workspace } from '@astral-sh/ruff-wasm-nodejs';
import {
  loadPythonRuntime,
  type PythonModules,
  printedText,
  type RobotMessage,
} from '@pelmora/python-runtime';
import { type RobotApi, topLevelNames } from '@pelmora/robot-api';
import { RECORDED_CALL, recordingModules } from '../libraries/recordingModules';

const highlighting = ['highlight_block', 'unhighlight_block', 'highlightBlock'];

/** Unknown names, missing `global` lines and functions that are defined twice. */
export function ruffErrors(code: string, api: RobotApi): string[] {
  const settings = {
    builtins: [...topLevelNames(api, 'python'), ...highlighting],
    lint: { select: ['F', 'E9', 'PLE'], ignore: ['F401', 'F403'] },
  };
  const ruff = new Workspace(settings, PositionEncoding.Utf16);
  const lines = code.split('\n');
  const found: { code: string | null; message: string; start_location: { row: number } }[] = ruff.check(code);
  ruff.free();
  // Ruff lets a second definition pass when the first was used in between.
  const defined: string[] = code.match(/^def \w+/gm) ?? [];
  return [
    ...found.map(
      ({ code, message, start_location: { row } }) => `${code} ${message}: ${lines[row - 1]?.trim()}`,
    ),
    ...defined.filter((name, index) => defined.indexOf(name) < index).map((name) => `twice: ${name}`),
  ];
}

interface MicroPython {
  globals: { set(name: string, value: string): void };
  runPython(code: string): void;
}

let microPython: Promise<MicroPython> | undefined;
const printedLines: string[] = [];

function loadMicroPython(): Promise<MicroPython> {
  // @ts-expect-error: the package has no types
  microPython ??= import('@micropython/micropython-webassembly-pyscript/micropython.mjs').then((module) =>
    module.loadMicroPython({ heapsize: 2 ** 24, stdout: (line: string) => printedLines.push(line) }),
  );
  return microPython as Promise<MicroPython>;
}

/** The lines that a program without a robot prints in a controller's Python. */
export async function runMicroPython(code: string): Promise<string[]> {
  const python = await loadMicroPython();
  printedLines.length = 0;
  python.runPython(code);
  return [...printedLines];
}

/** What a controller's Python would refuse to compile. */
export async function microPythonErrors(code: string): Promise<string[]> {
  const python = await loadMicroPython();
  python.globals.set('source', code);
  try {
    python.runPython('compile(source, "main.py", "exec")');
    return [];
  } catch (error) {
    return [String(error)];
  }
}

let runtime: ReturnType<typeof loadPythonRuntime> | undefined;

/**
 * Runs the program in virtual time against the recording modules; each handler runs once. A call reads like
 * "Motor.spin(FORWARD)". `error` is how the run failed, if it did.
 */
export async function runPython(code: string, api: RobotApi, modules: Record<string, string> = {}) {
  runtime ??= loadPythonRuntime();
  const { end, output, messages } = await (await runtime).run({
    code,
    modules: { ...recordingModules(api), ...modules },
  });
  const calls = (messages as { command: string; call?: string }[]).flatMap(({ command, call }) =>
    command === RECORDED_CALL && call ? call : [],
  );
  const failure = 'error' in end ? end.error : undefined;
  const error =
    failure && `${failure.name}: ${failure.message}: ${code.split('\n')[(failure.line ?? 0) - 1]?.trim()}`;
  return { output, calls, error, end };
}

/** The module that a robot's programs really import, and a robot that has done everything as soon as it is asked. */
export interface ModuleUnderTest {
  modules: PythonModules;
  status: RobotMessage;
  answer(message: RobotMessage): RobotMessage | undefined;
}

/** Runs each statement by itself after the header, and answers those that fail, with the reason. */
export async function refused(
  header: string,
  statements: readonly string[],
  { modules, status, answer }: ModuleUnderTest,
): Promise<string[]> {
  runtime ??= loadPythonRuntime();
  const tries = statements.map(
    (each) =>
      `try:\n${each.replace(/^/gm, '    ')}\nexcept Exception as error:\n    refusals.append([${JSON.stringify(each)}, repr(error)])`,
  );
  const code = [
    header,
    'refusals = []',
    ...tries,
    // Not before: a statement may empty the console.
    'print()\nfor refusal in refusals:\n    print(*refusal)',
    // Handlers that wait for a robot's event would keep the program alive.
    'import pelmora_runtime\npelmora_runtime.stop_program()',
  ].join('\n');
  let output = '';
  const run = (await runtime).start({ code, modules, virtualTime: true, timeLimit: 3600 }, (message) => {
    if (message.command === 'PrintUpdate') output = printedText(message.actions as never, output);
    const reply = answer(message);
    if (reply) run.receive(reply);
  });
  run.receive(status);
  const end = await run.ended;
  return [
    ...output.split('\n').filter((line) => /Error\(/.test(line)),
    ...(end.reason === 'error' ? [JSON.stringify(end)] : []),
  ];
}

/** All three verdicts; none for a sound program. */
export async function pythonErrors(code: string, api: RobotApi): Promise<string[]> {
  const { error } = await runPython(code, api);
  return [...ruffErrors(code, api), ...(await microPythonErrors(code)), ...(error ? [error] : [])];
}
