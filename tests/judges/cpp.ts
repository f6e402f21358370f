/** Has g++ judge generated C++, against the headers that are made from the robot's interface. */
import { execFile } from 'node:child_process';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { RobotApi } from '@pelmora/robot-api';
// Not through the folder's index: the browser tests' loader cannot read the Python file that it names.
import { cppHeaders } from '../libraries/cppHeader';

const execute = promisify(execFile);

/** Without the last two a missing return and a wrong format would pass. */
const flags = ['-std=gnu++11', '-I.', '-fmax-errors=20', '-Werror=return-type', '-Werror=format'];

async function inFolder<Result>(api: RobotApi, code: string, work: (cwd: string) => Promise<Result>) {
  const folder = await mkdtemp(join(tmpdir(), 'pelmora-cpp-'));
  try {
    const files = Object.entries({ ...cppHeaders(api), 'main.cpp': code });
    await Promise.all(files.map(([name, text]) => writeFile(join(folder, name), text)));
    return await work(folder);
  } finally {
    await rm(folder, { recursive: true });
  }
}

/** Whether the compiler takes the program, and all that it says. Fails without a verdict, as when g++ is not installed. */
export const checkCpp = (code: string, api: RobotApi): Promise<{ isSound: boolean; said: string }> =>
  inFolder(api, code, async (cwd) => {
    try {
      const { stderr } = await execute('g++', [...flags, '-fsyntax-only', 'main.cpp'], {
        cwd,
        maxBuffer: 2 ** 26,
      });
      return { isSound: true, said: stderr };
    } catch (error) {
      const said = String((error as { stderr?: string }).stderr);
      if (!/\berror\b/.test(said)) throw error;
      return { isSound: false, said };
    }
  });

/** The compiler's errors, each with its line of the program; none for a sound one. */
export async function cppErrors(code: string, api: RobotApi): Promise<string[]> {
  const { isSound, said } = await checkCpp(code, api);
  return isSound ? [] : (said.match(/.*\berror\b.*(\n +\d+ \|.*)?/g) ?? []);
}

/** Builds the program and runs it to its end. Handlers and threads do not run; a call reads like "motor.spinFor _ 90 _". */
export const runCpp = (code: string, api: RobotApi): Promise<{ output: string; calls: string[] }> =>
  inFolder(api, code, async (cwd) => {
    await execute('g++', [...flags, '-w', '-DRECORD_CALLS', '-o', 'program', 'main.cpp'], { cwd });
    const { stdout, stderr } = await execute(join(cwd, 'program'), { timeout: 300_000, maxBuffer: 2 ** 26 });
    return { output: stdout, calls: stderr.split('\n').filter(Boolean) };
  });
