/** The Python program of a virtual robot: in the simulator edition, and in a Kelda or Mibo project with that target. */
import { playgroundApi } from '@pelmora/robot-api/playground';
import { VirtualRCManager, VirtualRerozIonfigManager } from '@pelmora/robot-config';
import { BlockEditor } from '../BlockEditor/BlockEditorAccess';
import type { TextSupport } from '../lines/types';
import { generateColorToStringHelperFunc } from './colorNames';
import { pythonHeader } from './controllerTexts';
import { pythonText, userCode, withHighlight } from './pass';

/**
 * The language is ignored, as the program is Python in any case. The module's name comes from the
 * configuration; only "pelmora_halvard" adds a fourth import, for get_Task_func.
 */
export function genPGHeaders(_language: string | null = 'python'): string {
  const module = VirtualRerozIonfigManager.getVirtualRobotImport();
  const more = module === 'pelmora_halvard' ? ['from pelmora_halvard.events import get_Task_func'] : [];
  return pythonHeader(['import math', 'import random', `from ${module} import *`, ...more]);
}

/**
 * The constructors are joined with nothing between them, so each entry has to bring its own line
 * break.
 */
export const genPGConstructors = (): string =>
  VirtualRerozIonfigManager.getVirtualConstructorList().join('') + generateColorToStringHelperFunc('python');

/**
 * Without highlighting, withHighlight receives false in place of a prefix.
 */
export function genPGPythonUserCode(highlight = false): string {
  const { Python } = BlockEditor;
  return withHighlight(Python, highlight && { prefix: 'highlight_block(%1)\n' }, () => userCode(Python));
}

/**
 * Python needs this order: the constructors use the imports, and the user's code uses both.
 */
export const virtualProgram = (highlight: boolean): string =>
  genPGHeaders() + genPGConstructors() + genPGPythonUserCode(highlight);

/**
 * The caller brings its own setUp. The API and header are functions, so each call reads the
 * virtual robot and devices chosen at that time.
 */
export const virtualText = (setUp: () => void): TextSupport =>
  pythonText({
    setUp,
    api: () =>
      playgroundApi(VirtualRerozIonfigManager.getVirtualRobotImport(), VirtualRCManager.getDevices()),
    header: () => genPGHeaders() + genPGConstructors(),
  });
