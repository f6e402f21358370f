import { BlockEditor } from '@pelmora/blockeditor-component';
import { RerozIonfigManager } from '@pelmora/robot-config';
import { appState } from '../AppInfo';
import { wrapped } from '../BlockEditor/Core/namesInUse';
import { getMainWorkspace } from '../BlockEditor/Core/registry';
import { GlobalEventSystem } from '../GlobalEventSystem';
import type { Finding } from './Finding';
import './findings.css';

const markClass = 'block_faulty';
/** Blocks have warnings of other kinds too, such as a missing device. */
const warningId = 'finding';

/** An error often opens the console, which takes room from the blocks. In milliseconds. */
const settlingTime = 250;

let unmark = () => {};

/** Another robot, or one with other devices, may have nothing against the program. */
function onOtherRobot(hear: () => void): () => void {
  const robot = () => {
    const { targetMode, targetGen, robotModel, hardwareTarget } = appState.getAppState();
    return [targetMode, targetGen, robotModel, hardwareTarget].join();
  };
  const before = robot();
  const onState = () => robot() !== before && hear();
  appState.registerEventListener(onState);
  RerozIonfigManager.addDeviceChangeListener(hear);
  return () => {
    appState.unregisterEventListener(onState);
    RerozIonfigManager.removeDeviceChangeListner(hear);
  };
}

/**
 * Marks stay until the next report, or until the program or its robot is changed. The first one is brought into view, with its
 * words. Answers whether there is one.
 */
function markBlocks(findings: readonly Finding[]): boolean {
  unmark();
  const workspace = getMainWorkspace();
  const faulty = findings.flatMap(({ blockId, type, blockMessage, message }) => {
    const block = blockId !== undefined && type === 'error' && workspace?.getBlockById(blockId);
    return block ? [{ block, words: blockMessage || message }] : [];
  });
  const [first] = faulty;
  if (!workspace || !first) return false;
  // Of several findings at one block the first is the cause of the others.
  for (const { block, words } of [...faulty].reverse()) {
    // What is missing is said there already.
    if (!block.getIcon(BlockEditor.warningIcon)?.getText().includes(wrapped(words)))
      block.setWarningText(wrapped(words), warningId);
    block.addClass(markClass);
  }
  const showing = setTimeout(() => {
    if (first.block.isDeadOrDying()) return;
    workspace.centerOnBlock(first.block.id, true);
    void first.block.getIcon(BlockEditor.warningIcon)?.setBubbleVisible(true);
  }, settlingTime);

  const onChange = ({ isUiEvent }: { isUiEvent: boolean }) => {
    if (!isUiEvent) unmark();
  };
  workspace.addChangeListener(onChange);
  const stopWatching = onOtherRobot(() => unmark());
  unmark = () => {
    unmark = () => {};
    clearTimeout(showing);
    stopWatching();
    workspace.removeChangeListener(onChange);
    for (const { block } of faulty.filter(({ block }) => !block.isDeadOrDying())) {
      block.setWarningText(null, warningId);
      block.removeClass(markClass);
    }
  };
  return true;
}

/**
 * Shows the findings in place of the earlier ones: at their blocks, or at their lines in the code editor, which also lists them.
 * Answers whether people see any of them there.
 */
export function showFindings(findings: Finding[]): boolean {
  const isMarked = markBlocks(findings);
  GlobalEventSystem.fireEvent('Editor.ErrorReport', findings);
  return isMarked || (appState.getAppState().mode === 'Text' && findings.length > 0);
}
