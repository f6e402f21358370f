/** Lets a stand-in brain run its Python programs for real, against modules that check each call and do nothing else. */
import type { HostRunEnd, PrintAction, PythonProgram, RobotMessage } from '@pelmora/python-runtime';
import type { RobotApi } from '@pelmora/robot-api';
import { flennApi } from '@pelmora/robot-api/flenn';
import { keldaApi } from '@pelmora/robot-api/kelda';
import { miboApi } from '@pelmora/robot-api/mibo';
import { sarvikApi } from '@pelmora/robot-api/sarvik';
import { torraApi } from '@pelmora/robot-api/torra';
import { fetchPythonFiles } from '../../packages/python-runtime/browser';
import { loadPythonRuntime, type PythonRun } from '../../packages/python-runtime/runtime';
import { recordingModules } from '../libraries/recordingModules';
import type { Brain } from './brain';
import type { LibraryCall } from './rover';
import roverModule from './rover.py?raw';

/**
 * Gives the brain a runner that executes Python programs, and leaves other programs, and brains
 * without an interface here, to the runner that was there before. The messages of a running
 * program pass through one callback: output goes to the link, library calls go into the returned
 * list and to the brain, and a request for input releases a typed line. Programs share one Python
 * runtime, which the first start loads.
 */
export const apis: Partial<Record<Brain['type'], RobotApi>> = {
  Kelda: keldaApi,
  Torra: torraApi,
  Mibo2: miboApi,
  Sarvik: sarvikApi,
  FlennController: flennApi,
};

export interface Python {
  start(
    program: PythonProgram,
    hear: (message: RobotMessage) => void,
  ): Pick<PythonRun, 'receive' | 'stop'> & { ended: Promise<HostRunEnd> };
}

let runtime: Promise<Python> | undefined;
const loadHere = async (): Promise<Python> => loadPythonRuntime(await fetchPythonFiles());

/** A terminal's lines end with a return and a line feed. */
function textOf(action: PrintAction): string {
  // A line feed that already has its return is matched together with it, so it does not get a
  // second one.
  if (action.action === 'print') return action.text.replace(/\r?\n/g, '\r\n');
  return { newline: '\r\n', clear: '\x1b[2J', color: '' }[action.action];
}

/** Answers the list into which the programs' calls of the robot's library are written, such as "Motor.spin(FORWARD)". */
export function runPythonOn(brain: Brain, api = apis[brain.type], load = loadHere): string[] {
  const calls: string[] = [];
  const runOthers = brain.runner;
  brain.runner = (program, link) => {
    if (!program.isPython || !api) return runOthers(program, link);
    let run: ReturnType<Python['start']> | undefined;
    let isStopped = false;
    let typed = '';
    let isInputWanted = false;

    /** What is typed waits until the program asks for a line. */
    function passInput(): void {
      // The split gives the first line and all that follows its return: "a\rb\r" becomes "a" and
      // "b\r". Without a return there is no second part, while an empty one still means a finished
      // line.
      const [line, rest] = typed.split(/\r\n?(.*)/s);
      if (!isInputWanted || rest === undefined) return;
      [typed, isInputWanted] = [rest, false];
      // The shell repeats what it is told.
      link.print(`${line}\r\n`);
      run?.receive({ command: 'Input', text: line });
    }

    async function answer(message: LibraryCall & RobotMessage): Promise<void> {
      const { command, uuid } = message;
      // The answer carries the uuid of the call it belongs to; without a rover it is null, so the
      // call still gets one.
      run?.receive({ command, uuid, answer: (await brain.rover?.ask(message)) ?? null });
    }

    async function start(api: RobotApi): Promise<void> {
      runtime ??= load();
      const python = await runtime;
      // A stop may come while the runtime loads. There is no run to stop yet, so the flag keeps
      // the program from starting.
      if (isStopped) return;
      const code = new TextDecoder().decode(program.image);
      const { rover } = brain;
      const modules = recordingModules(api);
      if (rover) modules[api.modules[0]!] += roverModule;
      run = python.start({ code, modules, canInput: true }, (message) => {
        if (message.command === 'PrintUpdate')
          link.print((message.actions as PrintAction[]).map(textOf).join(''));
        if (message.command === 'RecordedCall') {
          calls.push(message.call as string);
          brain.hearCall(message.call as string);
          if (message.uuid) void answer(message as unknown as LibraryCall & RobotMessage);
        }
        // The request stays noted until a whole line is there, whatever other messages come
        // meanwhile.
        isInputWanted ||= message.command === 'InputWanted';
        passInput();
      });
      // Each start takes over the news, so it goes to the program started last.
      if (rover) rover.onNews = (news) => run?.receive({ command: 'RobotNews', ...news });
      const end = await run.ended;
      if (end.reason === 'error')
        link.print(textOf({ action: 'print', text: `${end.error.traceback.trimEnd()}\n` }));
      if (end.reason === 'pythonFailed')
        link.print(
          textOf({ action: 'print', text: 'This robot could not load Python. Start the program again.\n' }),
        );
      link.end();
    }

    // Not awaited: the caller gets input and stop at once, and what is typed during loading is
    // kept for later.
    void start(api);
    return {
      input(text) {
        typed += text;
        passInput();
      },
      stop() {
        isStopped = true;
        run?.stop();
      },
    };
  };
  return calls;
}
