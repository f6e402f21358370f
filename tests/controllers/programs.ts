/**
 * Makes a stand-in brain run what it is given. Python runs for real, on modules that check each call against the robot's
 * interface, so output, input and tracebacks are a real program's. Nobody builds machine code: a C++ program only says
 * that it runs, and repeats what is typed.
 */
import type { PrintAction, RobotMessage } from '../../packages/python-runtime/messages';
import { loadPythonRuntime, type PythonRun, type PythonRuntime } from '../../packages/python-runtime/runtime';
import { keldaApi } from '../../packages/robot-api/kelda';
import { miboApi } from '../../packages/robot-api/mibo';
import { torraApi } from '../../packages/robot-api/torra';
import { RECORDED_CALL, recordingModules } from '../../packages/robot-api/writers';
import type { Brain, ProgramRunner } from './brain';

const apis = { Kelda: keldaApi, Torra: torraApi, Mibo2: miboApi };

const asSent = (step: PrintAction): string =>
  step.action === 'print' ? step.text : { newline: '\r\n', clear: '\x1b[2J', color: '' }[step.action];

let runtime: Promise<PythonRuntime> | undefined;
const pythonFiles = () => globalThis.document && new URL('python/', document.baseURI).href;

const runCpp: ProgramRunner = ({ name }, { print }) => {
  print(`The C++ program "${name}" runs.\r\n`);
  return { input: (text) => print(`${text}\nIt has heard you.\r\n`) };
};

/** `hearCall` gets each call of the robot's library, such as "Motor.spin(FORWARD)". */
export function runPrograms(brain: Brain, hearCall: (call: string) => void = () => {}): void {
  const runPython: ProgramRunner = ({ image }, { print, end }) => {
    let run: PythonRun | undefined;
    let isStopped = false;
    const hear = ({ command, actions, call }: RobotMessage) => {
      if (command === 'PrintUpdate') print((actions as PrintAction[]).map(asSent).join(''));
      if (command !== RECORDED_CALL) return;
      hearCall(String(call));
      const [, sound] = /^play_pelmora_sound\(['"](.*)['"]\)$/.exec(String(call)) ?? [];
      if (sound) print(`PelmoraPlaySound:${sound}\r\n`);
    };
    runtime ??= loadPythonRuntime(pythonFiles());
    void runtime.then(async (python) => {
      if (isStopped) return;
      const modules = recordingModules(apis[brain.type as keyof typeof apis]);
      run = python.start({ code: new TextDecoder().decode(image), modules, canInput: true }, hear);
      const ended = await run.ended;
      if (ended.reason === 'error') print(`${ended.error.traceback.trimEnd().replaceAll('\n', '\r\n')}\r\n`);
      end();
    });
    return {
      input(text) {
        // The shell repeats what it is told.
        print(`${text}\n`);
        run?.receive({ command: 'Input', text: text.replace(/\r$/, '') });
      },
      stop() {
        isStopped = true;
        run?.stop();
      },
    };
  };
  brain.runner = (program, ...rest) => (program.isPython ? runPython : runCpp)(program, ...rest);
}
