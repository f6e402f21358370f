/** Runs a Python program against the world of a playground, without a page and faster than real time. */
import { type PrintAction, type PythonRuntime, printedText, type RunEnd } from '@pelmora/python-runtime';
import { virtualDevices } from '@pelmora/robot-config';
import type { EngineMessage } from '../../packages/playground-engine/protocol';
import { scenes } from '../../packages/playground-engine/scenes';
import { stepTime } from '../../packages/playground-engine/world/geometry';
import { loadPhysics } from '../../packages/playground-engine/world/physics';
import { World } from '../../packages/playground-engine/world/World';
import { DefaultMaze } from '../../src/FileSys/ProjectData/PlaygroundLink';
import { getSceneRobot, getScenes } from '../../src/Playgrounds/LumoraPlaygroundData';
import type { RobotCall } from '../../src/SimWindow/page/SimInterpreterController';
import { robotModules } from '../../src/SimWindow/python';

export interface Played {
  world: World;
  end: RunEnd;
  output: string;
  messages: EngineMessage[];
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
  for (let step = 0; step < 100 && !readings; step++) world.step();
  return readings;
}

export async function play(
  python: PythonRuntime,
  sceneName: string,
  code: string,
  seconds = 120,
): Promise<Played> {
  await loadPhysics();
  const messages: EngineMessage[] = [];
  let output = '';
  let end: RunEnd | undefined;
  let commands = 0;
  const run = python.start(
    { code, modules: robotModules, virtualTime: 'driven', timeLimit: seconds },
    (message) => {
      if (message.command === 'PrintUpdate') output = printedText(message.actions as PrintAction[], output);
      if (message.command !== 'RerozIommand') return;
      commands += 1;
      const { device, instruction, param, port, id } = message as unknown as RobotCall;
      world.receive({ device, command: instruction, param, port: port ?? undefined, id });
    },
  );
  void run.ended.then((how) => {
    end = how;
  });
  const world: World = new World({
    scene: scenes[sceneName]!,
    devices: virtualDevices(getSceneRobot(sceneName)),
    tell(message) {
      if (message.kind === 'sensors') run.receive({ command: 'RobotSensorUpdate', data: message.data });
      else if (message.kind === 'feedback') run.receive({ command: 'WorldFeedback', data: message.data });
      else if (message.kind === 'commandStatus')
        run.receive({ command: 'RerozIommandStatus', id: message.id });
      else if (message.kind === 'requestStop') run.stop();
      else messages.push(message);
    },
  });
  world.receive({ type: 'playground', command: 'maze', data: DefaultMaze });
  world.receive({ device: 'program', command: 'start' });
  while (!end) {
    run.passTime(stepTime);
    // Commands that are finished at once cost no step of the world.
    for (let seen = -1, turns = 0; seen !== commands && turns < 8; turns++) {
      seen = commands;
      run.passTime(0);
    }
    world.step();
    await Promise.resolve();
  }
  world.receive({ device: 'program', command: 'stop' });
  return { world, end, output, messages };
}
