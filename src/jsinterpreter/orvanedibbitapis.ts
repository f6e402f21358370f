/** The floor robot's functions, for a program in the step-wise runner. */
import { type BlockUtility, VirtualMachine } from '@pelmora/blockvm';
import { buttons, numberOf } from '../BlockEditor/Extensions/dibbitWords';
import { OrvaneDibbitBlocks } from '../BlockEditor/Extensions/OrvaneDibbitBlocks';
import * as calls from '../BlockEditor/Generators/javascript/dibbitCalls';
import { orvaneDibbitController as robot } from '../HardwareInterface/controllers/OrvaneDibbitController';
import { logged, waitIf } from './controllerCalls';
import { timerNatives } from './natives';
import type { RunServices } from './robotInterface';
import type { Native, Natives, Sandbox } from './sandbox';

const withLog = logged('Interpreter Dibbit API link');

/** The controller's operations as they are: velocities in percent, distances in millimetres. */
const orvaneDibbitDrivetrain = (): Natives =>
  withLog({
    drive: (velocity: number) => robot.drive(velocity),
    // The move starts in either case, because the argument is evaluated before `waitIf` looks at
    // `wait`. That only decides whether the script gets the promise to wait for.
    driveFor: (amount: number, velocity: number, wait: unknown) =>
      waitIf(wait, robot.driveFor(amount, velocity)),
    // The program gives the velocity first, while the controller wants the obstacle distance
    // first, so the two change places here.
    driveUntil: (velocity: number, obstacle: number, wait: unknown) =>
      waitIf(wait, robot.driveUntil(obstacle, velocity)),
    turn: (velocity: number) => robot.turn(velocity),
    turnFor: (amount: number, velocity: number, wait: unknown) =>
      waitIf(wait, robot.turnFor(amount, velocity)),
    turnToHeading: (heading: number, velocity: number, wait: unknown) =>
      waitIf(wait, robot.turnTo(heading, velocity)),
    stop: () => robot.driveStop(),
    setDriveSpeed: (velocity: number) => robot.setVelocity(velocity),
    setTurnSpeed: (velocity: number) => robot.setTurnRate(velocity),
    // Programs count in seconds and the controller in milliseconds: 2.5 becomes 2500.
    setDriveTimeout: (seconds: number) => robot.setTimeout(seconds * 1000),
    setDriveHeading: (heading: number) => robot.setHeading(heading),
  });

const orvaneDibbitSensingBrain = (runner: RunServices): Natives =>
  withLog({ ...timerNatives(runner), pressed: (button: number) => robot.sensorValues.button === button });

let blocks: OrvaneDibbitBlocks | undefined;

/** What a block means is written once, for the block machine. This one never runs a program: it only lends its blocks. */
export function dibbitBlocks(): OrvaneDibbitBlocks {
  // Made at the first use and then kept, so the defaults set when a run begins and the calls of
  // the program meet in the same object.
  blocks ??= new OrvaneDibbitBlocks(new VirtualMachine().runtime);
  return blocks;
}

/** The objects `drivetrain` and `brain`, which the programs that are made of blocks call. */
function blockObjects(runner: RunServices): Natives {
  const objects: Record<string, Record<string, Native>> = { drivetrain: {}, brain: {} };
  const table = {
    ...calls.drivetrainCalls,
    ...calls.actionCalls,
    ...calls.soundCalls,
    ...calls.sensingCalls,
  };
  for (const [type, [call, ...names]] of Object.entries(table)) {
    // A call is written as "owner.member", and the names after it in the table are the block's
    // arguments in the order in which the program passes them.
    const [owner = '', member = ''] = call.split('.');
    const native: Native = (...values: number[]) => {
      // Where an argument has numbered words, the program's number picks the word: 1 takes the
      // entry under 1, and a missing value takes the one under 0. A number without an entry, or an
      // argument without such words, goes through as it came.
      const args = names.map((name, index) => [
        name,
        calls.numberedWords[name]?.[values[index] ?? 0] ?? values[index],
      ]);
      // Each call gets a new, empty stack frame, so nothing that a block notes there reaches the
      // next call.
      const util = { stackFrame: {} } as BlockUtility;
      // The block's answer is passed on, so a promise makes the calling script wait. A type
      // without a primitive answers undefined.
      return dibbitBlocks().primitives[`dibbit_${type}`]?.(Object.fromEntries(args), util);
    };
    // Spreading the earlier members keeps them; a plain assignment would leave each owner with
    // only its last function.
    objects[owner] = { ...objects[owner], [member]: native };
  }

  // The handler arrives as its name, since `Sandbox` turns a program's function into that, and the
  // event is queued as a call of it.
  function whenPressed(name: string, word: string): void {
    let wasDown = false;
    runner.watch(() => {
      const isDown = robot.sensorValues.button === numberOf(buttons, word);
      // Only the change from up to down counts. For the readings down, down, up, down, the handler
      // is queued at the first and the fourth.
      if (isDown && !wasDown) runner.addEventToQueue(`${name}();`);
      wasDown = isDown;
      // Answering true each time keeps the watch, and with it the run, alive until the run is
      // stopped.
      return true;
    });
  }

  const { reset: resetTimer, time } = timerNatives(runner);
  // These come after the spread, so they win over a block call of the same name in `brain`.
  return { ...objects, brain: { ...objects.brain, resetTimer, time, whenPressed } };
}

export function addOrvaneDibbitApis(interpreter: Sandbox, runner: RunServices): void {
  interpreter.offer({
    orvanedibbitapiDrivetrain: orvaneDibbitDrivetrain(),
    orvanedibbitapiBrain: orvaneDibbitSensingBrain(runner),
    ...blockObjects(runner),
  });
}
