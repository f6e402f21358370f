/** The workcell's arm under a Python program. */
import type { RobotMessage } from '@pelmora/python-runtime';
import { SAFE_POSITION } from '../HardwareInterface/Wendal/Arm';
import { armInterface as arm } from '../HardwareInterface/Wendal/armInterface';
import { log } from '../HardwareInterface/Wendal/log';
import type { PythonRobot } from './PyWorkerVMController';
import type { CommandReply } from './PyWorkerVMMessages';
import wendal from './wendal.py?raw';

type Handlers<Answer> = Record<string, (request: RobotMessage) => Answer | Promise<Answer>>;

/**
 * The fixed tuple lets callers spread it into the arm's first three parameters. Number makes NaN
 * of a missing coordinate and 0 of null.
 */
const place = ({ x, y, z }: RobotMessage) => [Number(x), Number(y), Number(z)] as const;
/**
 * The order is yaw, roll, pitch, as the arm's end effector methods are given them here; swapping
 * two would still compile.
 */
const angles = ({ yaw, roll, pitch }: RobotMessage) => [Number(yaw), Number(roll), Number(pitch)] as const;

/**
 * The keys are the command names that requests carry. Whatever a handler here answers is dropped:
 * the program only learns whether it completed.
 */
const commands: Handlers<void> = {
  InitializeArm: () => arm.initializeArm(),
  // The last argument is the wait flag, fixed to true here, whereas ArmMoveTo takes it from the
  // request.
  ArmMoveToSafePosition: () => arm.moveTo(...SAFE_POSITION, true),
  ArmMoveTo: (request) => arm.moveTo(...place(request), !!request.wait),
  ArmMoveInc: (request) => arm.moveInc(...place(request), !!request.wait),
  EndEffectorMoveTo: (request) => arm.moveEndEffectorTo(...angles(request), !!request.wait),
  EndEffectorMoveInc: (request) => arm.moveEndEffectorInc(...angles(request), !!request.wait),
  SetSpeed: ({ speed }) => arm.setSpeed(Number(speed)),
  ArmSetEndEffectorType: ({ endEffectorType }) => arm.setEndEffectorType(Number(endEffectorType)),
  ArmSetMagnet: ({ engaged }) => arm.setEndEffectorMagnet(!!engaged),
  PenOffset: ({ offset }) => arm.setPenOffset(Number(offset)),
  ArmSetControlledStop: ({ stopped }) => arm.setControlStop(!!stopped),
  ArmEnableManualMovement: () => arm.enableManualMovement(),
};

/**
 * Each answer goes back to the program as a value, '1' for true and '0' for false.
 */
const questions: Handlers<boolean> = {
  CanEndEffectorMoveTo: (request) => arm.canEndEffectorReachTo(...angles(request)),
  CanEndEffectorMoveInc: (request) => arm.canEndEffectorReachInc(...angles(request)),
  CanMoveTo: (request) => arm.canArmReachTo(...place(request)),
  CanMoveInc: (request) => arm.canArmReachInc(...place(request)),
};

/** These get no reply. */
const lights: Handlers<void> = {
  SignalTowerSetColor: ({ led, state }) => arm.SignalTower.setColor(Number(led), Number(state)),
  SignalTowerSetColors: ({ red, yellow, green, blue, white }) =>
    arm.SignalTower.setColors(Number(red), Number(yellow), Number(green), Number(blue), Number(white)),
};

/**
 * A Map finds only the names listed above, so a command called 'toString' gets undefined and not
 * an inherited function.
 */
const handlers = new Map(Object.entries({ ...commands, ...questions, ...lights }));

/**
 * A thrown value that is no Error gives '', the same text as success, so completed is what tells
 * the two apart.
 */
export const parseArmCommandError = (failure: unknown): string =>
  failure instanceof Error ? failure.name : '';

/**
 * Never rejects for a failing handler: the failure becomes a reply with completed false. An
 * unknown command gets no reply.
 */
async function handle(request: RobotMessage): Promise<CommandReply | undefined> {
  const { command: kind, uuid } = request;
  const handler = handlers.get(kind);
  if (!handler) return undefined;
  let outcome = { completed: true, error_name: '' };
  let value = '';
  try {
    // Commands and lights resolve to nothing and so give '0' too, but only questions put the value
    // into their reply.
    value = (await handler(request)) ? '1' : '0';
  } catch (failure) {
    log.warn(kind, 'has failed:', failure);
    outcome = { completed: false, error_name: parseArmCommandError(failure) };
  }
  // Checked after the handler has run, so a light that fails is still logged although the program
  // hears nothing.
  if (kind in lights) return undefined;
  return kind in questions
    ? { command: 'CommandResultWithValue', uuid, ...outcome, value }
    : { command: 'CommandResult', uuid, ...outcome };
}

export const wendalRobot: PythonRobot = {
  modules: { wendal },
  handle,
  // Ignores whether a run begins. The fields after the spread win over any of the same name in the
  // arm's own status.
  takeStatus: () => ({
    ...arm._status,
    is_connected: arm.isConnected(),
    is_done: arm.isDone(),
    is_control_stop_enabled: arm.isControlStopEnabled(),
    is_zero_needed: arm.isZeroNeeded(),
    signal_tower: {
      pressing: arm.SignalTower.pressing(),
      is_enabled: arm.SignalTower.isEnabled(),
      is_connected: arm.SignalTower.isConnected(),
    },
  }),
  // Two of the arm's events lead to a fresh status, and the other three become messages of their
  // own, sent without a status.
  follow(onStatus, send) {
    const ends = [
      arm.subscribe('armInformationUpdate', onStatus),
      arm.subscribe('commandCompleted', onStatus),
      arm.subscribe('controlStopped', () => send({ command: 'ArmControlStopped' })),
      arm.SignalTower.pressed(() => send({ command: 'SignalTowerPressed' })),
      arm.SignalTower.released(() => send({ command: 'SignalTowerReleased' })),
    ];
    // Has to end every subscription, or the next follow would report each event twice.
    return () => {
      for (const end of ends) end();
    };
  },
  // The controller keeps this promise, and the runner waits for it before it reads the next
  // program.
  stop: () => arm.halt(),
  outlivesProgram: true,
};
