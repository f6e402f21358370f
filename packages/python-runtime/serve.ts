/** The worker's side of the channel, apart from the worker itself so that it also runs without one. */
import {
  type HostMessage,
  InterpreterState,
  type PythonFiles,
  type PythonModules,
  type PythonProgram,
  type RobotMessage,
  type WorkerMessage,
} from './messages';
import type { PythonRun, PythonRuntime } from './runtime';

const KEEP_ALIVE_INTERVAL = 100;

/** Answers the function that takes the host's messages. Programs are only sent once Python is ready. */
export function servePython(
  post: (message: WorkerMessage | RobotMessage) => void,
  load: (files?: PythonFiles) => Promise<PythonRuntime>,
): (message: HostMessage | RobotMessage) => void {
  let runtime: PythonRuntime | undefined;
  // Never emptied once it is set: from then on readiness is told as PythonFailed, even with a
  // runtime loaded.
  let failure: string | undefined;
  let ownModules: PythonModules = {};
  let run: PythonRun | undefined;
  /** The newest message of each kind that is no reply: a program begins with the sensors as they are. */
  const latest = new Map<string, RobotMessage>();

  const tellState = (status: InterpreterState) => post({ command: 'InterpreterStatus', status });

  function tellReadiness(): void {
    if (failure !== undefined) post({ command: 'PythonFailed', reason: failure });
    else post({ command: 'PythonReady', isReady: !!runtime });
    if (runtime && !run && failure === undefined) tellState(InterpreterState.stopped);
  }

  function fail(error: unknown): void {
    failure = String(error);
    tellReadiness();
  }

  async function setUp(files: PythonFiles | undefined): Promise<void> {
    const loaded = await load(files);
    loaded.prepare(ownModules);
    // Set last: if `prepare` throws, RunProgram finds no runtime and does nothing, and the `catch`
    // after setUp tells of the failure.
    runtime = loaded;
    tellReadiness();
  }

  function hear(message: RobotMessage): void {
    if (message.command === 'Paused') tellState(InterpreterState.paused);
    else if (message.command === 'Resumed') tellState(InterpreterState.running);
    else post(message);
  }

  function start(python: PythonRuntime, program: PythonProgram): void {
    tellState(InterpreterState.loading);
    // A program's module replaces the one of the same name from Setup.
    const modules = { ...ownModules, ...program.modules };
    const started = python.start({ ...program, modules, hasListener: true }, hear);
    run = started;
    for (const message of latest.values()) started.receive(message);
    tellState(InterpreterState.running);
    // The beats need a free thread: while a turn of Python holds it, none is posted.
    const keepAlive = setInterval(() => post({ command: 'WatchdogUpdate' }), KEEP_ALIVE_INTERVAL);
    started.ended
      .then((end) => {
        // After Stop, or once a newer program has begun, `run` is no longer this one. So no
        // ProgramEnded follows StopDone or is taken for the end of the next program.
        if (run !== started) return;
        run = undefined;
        post({ command: 'ProgramEnded', end });
      })
      .finally(() => clearInterval(keepAlive));
    // Settles after `ended`. If another program has begun by then, `stopped` is not told, as it
    // would hide that one's `running`.
    void started.forgotten.then((isPythonWhole) => {
      if (!isPythonWhole) fail('the program has used it up');
      else if (!run) tellState(InterpreterState.stopped);
    });
  }

  return (received) => {
    const message = received as HostMessage;
    switch (message.command) {
      case 'Setup':
        ownModules = message.modules;
        setUp(message.files).catch(fail);
        break;
      case 'Promote':
        tellReadiness();
        break;
      case 'RunProgram':
        if (runtime) start(runtime, message.program);
        break;
      case 'StepInterpreter':
      case 'ResumeInterpreter':
        if (!run) break;
        // Told before the step, so that a Paused which comes of it is the last word.
        tellState(InterpreterState.running);
        if (message.command === 'StepInterpreter') run.step();
        else run.resume();
        break;
      case 'Heard':
        run?.receive(message);
        break;
      case 'StopInterpreter':
        // Takes a last turn at once, so what the program still had to say is posted ahead of
        // StopDone.
        run?.stop();
        run = undefined;
        post({ command: 'StopDone' });
        break;
      default: {
        const forRobot = received as RobotMessage;
        // A reply belongs to one question and a typed line to one program, so the next program
        // must not begin with them. Of two other messages with the same command, the newer
        // replaces the older.
        if (!('uuid' in forRobot || 'id' in forRobot) && forRobot.command !== 'Input') {
          latest.set(forRobot.command, forRobot);
        }
        run?.receive(forRobot);
      }
    }
  };
}
