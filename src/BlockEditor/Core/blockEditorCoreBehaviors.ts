import { isForArm, isVirtualRobot } from '../../AppInfo';
import { currentLine } from '../../lines';
import { getLogger } from '../../logger';
import { BlockEditor } from '../BlockEditorAccess';

const log = getLogger('blockEditorCoreBehaviors');

/** The Python statement that starts a main function: each start hat of the program has one, counted from 0. */
export function addMainFunctions(func: string, index: number): string {
  log.debug('main function', func);
  const { python } = currentLine.robots.brain;
  if (python) return `${python.startThread}(${func})`;
  if (isVirtualRobot()) return `lumora_thread(${func})`;
  if (index === 0) return `${func}()`;
  const starter = isForArm() ? 'wendal_thread' : 'Thread';
  return `ws${index + 1} = ${starter}( ${func} )`;
}

/** Called once when the program starts, before there is a workspace. */
export function blockEditorCoreBehaviors(): void {
  BlockEditor.Python.addMainFunctions = addMainFunctions;
}
