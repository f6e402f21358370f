/** Shows what a Python program says, wherever it runs: its words, its marks on the blocks, and its error. */
import {
  type HighlightUpdate,
  type HostRunEnd,
  type PrintAction,
  type PythonError,
  PyWorkerHighlightState,
  PyWorkerPrintColorEnum,
} from '@pelmora/python-runtime';
import { BlockEditor } from '../BlockEditor/BlockEditorAccess';
import { getMainWorkspace } from '../BlockEditor/Core/registry';
import { newestLine, PRINTCONSOLECONTROLLER, printNotice, showConsole } from '../controls/console';
import { getErrorProcessor } from '../ErrorProcessor';
import { PythonErrorProcessor } from '../ErrorProcessor/PythonErrorProcessor';
import { atLine, explain, explainToBlocks } from '../ErrorProcessor/pythonMistakes';
import { showFindings } from '../ErrorProcessor/showFindings';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { highlightManager } from '../HighlightManager';
import { getLogger } from '../logger';
import type { TextKey } from '../textKeys';

const log = getLogger('PyWorkerVM');

export function showPrinted(actions: readonly PrintAction[]): void {
  const output = PRINTCONSOLECONTROLLER;
  for (const step of actions) {
    if (step.action === 'print') output.addText(step.text);
    else if (step.action === 'color') output.setConsoleTextColor(PyWorkerPrintColorEnum[step.color] ?? null);
    else if (step.action === 'newline') output.addNewLine();
    else if (step.action === 'clear') output.clearConsole();
    else log.warn('unknown print action', step.action);
  }
}

export function showHighlight({ id, state }: HighlightUpdate): void {
  if (state === PyWorkerHighlightState.active) highlightManager.activeHighlight(id);
  else if (state === PyWorkerHighlightState.queued) highlightManager.nextHighlight(id);
  else highlightManager.unhighlight(id);
}

/** The keys of the texts that tell why a run is over. */
export const endMessages: Partial<Record<HostRunEnd['reason'], TextKey>> = {
  watchdog: 'python.stuck',
  pythonFailed: 'python.failed',
};

/** For each line, the block whose mark came last before it. The marks themselves are nobody's. */
function blocksOfLines(code: string): (string | undefined)[] {
  let block: string | undefined;
  return code.split('\n').map((line) => {
    const begun = /^\s*highlight_block\('(.*)'\)$/.exec(line)?.[1];
    block = begun ?? block;
    return begun === undefined ? block : undefined;
  });
}

/** At its line or block, and in the console. That opens for what the program has printed before, or when nothing else shows it. */
export async function showError(error: PythonError, code: string, isOfBlocks: boolean): Promise<void> {
  // Nobody has seen the lines that blocks become.
  const said = [error.name, error.message].filter(Boolean).join(': ');
  const plain = isOfBlocks
    ? explainToBlocks(said, code, error.line).split('\n')
    : [atLine(explain(said, code, error.line))];
  // Those come last: below the program, the closed console shows no more than the last line.
  const ofPython = isOfBlocks ? plain.filter((line) => line === said) : error.traceback.split('\n');
  const words = [...ofPython, ...plain.filter((line) => line !== said)];
  const hasPrinted = newestLine() !== undefined;
  printNotice(words);
  // A controller has none, but its programs run here too, in a playground.
  const processor = (await getErrorProcessor()) ?? new PythonErrorProcessor();
  const finding = processor.process(error.traceback, isOfBlocks ? blocksOfLines(code) : undefined, code);
  const isSeen = !!finding && showFindings([finding]);
  if ((hasPrinted || !isSeen) && !isOfBlocks) showConsole(words);
}

/** What the blocks call each variable of the Python that has just been made from them. The monitor knows only those names. */
export const blockVariableNames = (): Map<string, string> =>
  new Map(
    getMainWorkspace()
      ?.getAllVariables()
      .map((each) => [BlockEditor.Python.getVariableName(each.getId()), each.getName()]),
  );

/** Tells the monitor the program's variables. `names` has what people call those that have another name in Python. */
export const showVariables = (values: Record<string, unknown>, names?: ReadonlyMap<string, string>): void =>
  GlobalEventSystem.fireEvent(
    'LumoraWindow.VariableValueUpdates',
    Object.entries(values).map(([inPython, value]) => {
      const name = names?.get(inPython) ?? inPython;
      return { name, label: name, value };
    }),
  );
