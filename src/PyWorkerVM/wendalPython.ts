/** The arm's one Python. */
import type { LiveLink } from '../BlockVM/blockRunner';
import type { Runner } from '../lines/types';
import { VMPythonInterpreterController } from './PyWorkerVMController';
import { createPythonRunner, type PythonSource } from './pythonRunner';
import { wendalRobot } from './wendalRobot';

/**
 * All runners made here drive this one controller, so a run started through one is what the others
 * find running.
 */
const python = new VMPythonInterpreterController(wendalRobot);

export const armPythonRunner = (link: LiveLink, source: PythonSource): Runner =>
  createPythonRunner(python, link, source);
