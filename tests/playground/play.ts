/** Runs a Python program against the world of a playground, without a page and faster than real time. */
import { type PrintAction, type PythonRuntime, printedText, type RunEnd } from '@pelmora/python-runtime';
import { virtualDevices } from '@pelmora/robot-config';
import type { DeviceCommand, EngineMessage } from '../../packages/playground-engine/protocol';
import { scenes } from '../../packages/playground-engine/scenes';
import { actionFor } from '../../packages/playground-engine/world/commands';
import { loadPhysics } from '../../packages/playground-engine/world/physics';
import { World } from '../../packages/playground-engine/world/World';
import { getSceneRobot, getScenes } from '../../src/Playgrounds/LumoraPlaygroundData';
import type { RobotCall } from '../../src/SimWindow/page/SimInterpreterController';
import { robotModules } from '../../src/SimWindow/python';

/**
 * What a test can judge after a run: the world as the program left it, how the program ended, the
 * printed text, and the messages that `play` has not passed on to the program.
 */
export interface Played {
  world: World;
  end: RunEnd;
  output: string;
  messages: EngineMessage[];
  /** What its robot did nothing for, wherever the program has asked for that. */
  undone: DeviceCommand[];
}

/** What the robot's devices read at the start of its first scene. */
export async function firstReadings(robotModel: string) {
  await loadPhysics();
  let readings: Extract<EngineMessage, { kind: 'sensors' }>['data'] | undefined;
  const world = new World({
    scene: scenes[getScenes(robotModel)[0]!]!,
    devices: virtualDevices(robotModel),
    tell(message) {
      if (message.kind === 'sensors') readings = message.data;
    },
  });
  world.receive({ device: 'program', command: 'start' });
  // The loop stops at the first sensor message. After 100 steps without one it gives up, and the
  // caller gets undefined.
  for (let step = 0; step < 100 && !readings; step++) world.step();
  return readings;
}

/**
 * Couples two parties: the program's commands go to the world, and the world's answers go back to
 * the program. `run` and `world` refer to each other in their callbacks, so no message may arrive
 * before both constants are set. The start command therefore comes after both.
 */
export async function play(
  python: PythonRuntime,
  sceneName: string,
  code: string,
  seconds = 120,
): Promise<Played> {
  await loadPhysics();
  const messages: EngineMessage[] = [];
  const undone: DeviceCommand[] = [];
  let output = '';
  const run = python.start(
    { code, modules: robotModules, virtualTime: 'host', timeLimit: seconds },
    (message) => {
      // The text so far goes in with the new actions and is replaced by the result, so `output`
      // holds the text as it stands now.
      if (message.command === 'PrintUpdate') output = printedText(message.actions as PrintAction[], output);
      else if (message.command === 'RerozIommand') {
        const { device, instruction, param, port, id } = message as unknown as RobotCall;
        const command = { device, command: instruction, param, port: port ?? undefined, id };
        // The question is put before the world receives the command, while the round is still in
        // the state in which the command was given.
        if (!actionFor(command, world.round)) undone.push(command);
        world.receive(command);
      } else if (message.command === 'MomentOver') {
        const { command, ...param } = message;
        world.receive({ device: 'program', command: 'momentOver', param });
        // The program has used up its moment, so the world steps in a tight loop until it needs
        // the program again or the round is over. No real time is waited for, which makes a run as
        // fast as its computation.
        while (world.round.isRunning && !world.isAwaitingProgram) world.step();
      }
    },
  );
  const world: World = new World({
    scene: scenes[sceneName]!,
    devices: virtualDevices(getSceneRobot(sceneName)),
    // Readings, feedback, finished commands and moments are translated into the messages that the
    // program's side knows. A stop request ends the run, and whatever is left is kept for the
    // tests, such as a score.
    tell(message) {
      if (message.kind === 'sensors') run.receive({ command: 'RobotSensorUpdate', data: message.data });
      else if (message.kind === 'feedback') run.receive({ command: 'WorldFeedback', data: message.data });
      else if (message.kind === 'commandStatus')
        run.receive({ command: 'RerozIommandStatus', id: message.id });
      else if (message.kind === 'moment')
        run.receive({ command: 'Moment', id: message.id, seconds: message.seconds });
      else if (message.kind === 'requestStop') run.stop();
      else messages.push(message);
    },
  });
  world.receive({ device: 'program', command: 'start' });
  const end = await run.ended;
  // The world is told of the end before it is handed out, however the program ended.
  world.receive({ device: 'program', command: 'stop' });
  return { world, end, output, messages, undone };
}
