/** The construction kit's one Python, and its two kinds of program. */
import type { LiveLink } from '../BlockVM/blockRunner';
import { projectManager } from '../FileSys/ProjectManager';
import type { Runner } from '../lines/types';
import { VMPythonInterpreterController } from './PyWorkerVMController';
import { pelloRobot } from './pelloRobot';
import { createPythonRunner } from './pythonRunner';

/**
 * Both runners below share this controller, so its worker, its run state and its variable names
 * belong to whichever runner used them last.
 */
const python = new VMPythonInterpreterController(pelloRobot);

export const pythonTextRunner = (link: LiveLink): Runner =>
  createPythonRunner(python, link, {
    // Without a current project this gives undefined, and the runner's prepare then answers false.
    read: () => projectManager.currentProject?.getShareFileContentString(),
  });

export const pythonBlocksRunner = (link: LiveLink, generate: () => string | undefined): Runner =>
  createPythonRunner(python, link, { read: generate, isOfBlocks: true });
