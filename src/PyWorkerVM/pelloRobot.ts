/** The construction kit under a Python program. */
import type { RobotMessage } from '@pelmora/python-runtime';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { pelloController } from '../HardwareInterface/controllers/OrvanePelloController';
import { pelloInstructions } from '../HardwareInterface/controllers/pelloInstructions';
import { pelloUnits } from '../HardwareInterface/controllers/pelloUnits';
import { CommandRefusedError } from '../HardwareInterface/types/HWErrors';
import type { PythonRobot } from './PyWorkerVMController';
import { type CommandReply, failureRecord } from './PyWorkerVMMessages';
import pello from './pello.py?raw';

const own = <Value>(table: Record<string, Value> | undefined, key: unknown): Value | undefined =>
  table && typeof key === 'string' && Object.hasOwn(table, key) ? table[key] : undefined;

const instructionNames = Object.fromEntries(
  Object.entries(pelloInstructions).map(([family, table]) => [family, Object.keys(table)]),
);

/**
 * A command that the robot failed at still counts as completed: the failure tells the rest. Without one that it refused the
 * program goes on, as a program of blocks does, and the window says that a part was missed.
 */
async function handle({
  command,
  uuid,
  instruction,
  param,
}: RobotMessage): Promise<CommandReply | undefined> {
  const entry = own(own(pelloInstructions, command), instruction);
  if (!entry) return undefined;
  const reply = { command: 'CommandResult', uuid, completed: true } as const;
  try {
    const value = await entry.callback(param);
    return value
      ? { ...reply, command: 'CommandResultWithValue', value, error_name: null }
      : { ...reply, error_name: '' };
  } catch (failure) {
    return { ...reply, error_name: failure instanceof CommandRefusedError ? '' : failureRecord(failure) };
  }
}

export const pelloRobot: PythonRobot = {
  modules: {
    pello,
    pello_instructions: `INSTRUCTIONS = ${JSON.stringify(instructionNames)}\nUNITS = ${JSON.stringify(pelloUnits)}`,
  },
  handle,
  takeStatus(isRunStart) {
    const { sensorValues } = pelloController;
    if (isRunStart) void sensorValues.imu.clearCrashFlag();
    const status = sensorValues.getPyWorkerStatus();
    // From here on the program's own module remembers the crash.
    void sensorValues.imu.clearCrashFlag();
    return status;
  },
  follow: (onStatus) => GlobalEventSystem.subscribe('HWInterface.PelloStatusUpdate', onStatus),
  stop: () => pelloController.stopPello(),
  outlivesProgram: true,
};
