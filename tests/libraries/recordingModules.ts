import type { RobotApi } from '../../packages/robot-api/types';
import recorder from './recorder.py?raw';

/** The `command` of the message that tells of a call. Its `call` reads like "Motor.spin(FORWARD)". */
export const RECORDED_CALL = 'RecordedCall';

/**
 * The Python modules of an interface, by name, for the Python runtime. They check each call against the interface and
 * report it; every function that is handed to them runs once.
 */
export function recordingModules(api: RobotApi): Record<string, string> {
  const [first = 'robot', ...others] = api.modules;
  const library = { ...api, members: api.members.filter(({ isInHeader }) => !isInHeader) };
  return {
    ...Object.fromEntries(others.map((name) => [name, `from ${first} import *\n`])),
    [first]: `${recorder}\n_define(${JSON.stringify(JSON.stringify(library))})\n`,
  };
}
