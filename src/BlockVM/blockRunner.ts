/** Start, Step and Stop for the blocks of the open project, run live on a robot. */

import { runBlocks } from '../codeGen/runEntry';
import { blockEditorPort } from '../controls/blockEditor';
import { hasAttachedBlocks } from '../controls/dialogs/emptyProgram';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { loadOnce } from '../lateFiles';
import type { RunListener, Runner } from '../lines/types';
import { loadAhead } from '../loadAhead';
import type { LiveLine } from './liveLine';
import type { VMControls } from './vm';

/** The way to a robot that takes its commands one by one. */
export interface LiveLink extends Pick<Runner, 'isReady' | 'connect'> {
  /** Calls the listener whenever `isReady` may answer otherwise. Answers the end. */
  subscribe(listener: () => void): () => void;
}

export function createBlockRunner(line: LiveLine, link: LiveLink): Runner {
  const listeners = new Set<RunListener>();
  const tell: RunListener = (...report) => {
    for (const hear of [...listeners]) hear(...report);
  };
  /** The machine comes with the first program, or ahead of it. Until then nothing runs that could be stopped. */
  let machine: typeof VMControls | undefined;
  const loadMachine = loadOnce(async () => {
    const { startBlockVM, VMControls, vmRunStore } = await import('./vm');
    startBlockVM(line);
    vmRunStore.subscribe(() => {
      const { isRunning, hasScripts } = vmRunStore.get();
      if (isRunning && !hasScripts) tell('finished');
    });
    VMControls.onRunEnded((end) => tell('stopped', 'messageKey' in end ? end.messageKey : undefined));
    machine = VMControls;
    return VMControls;
  });
  void loadAhead([loadMachine, line.load, async () => (await import('./vm')).loadClock()]);
  return {
    isReady: link.isReady,
    connect: link.connect,
    async prepare(signal) {
      if (!hasAttachedBlocks()) return false;
      const program = runBlocks(() => blockEditorPort.current?.getWorkspaceContents());
      if (program === undefined) return false;
      const { setVMCode } = await loadMachine();
      if (signal.aborted) return false;
      await setVMCode(program);
      return true;
    },
    start: () => machine?.startVM(),
    step: () => machine?.stepVM(),
    stop: () => machine?.stopVM(),
    onReport(hear) {
      listeners.add(hear);
      const ends = [
        () => listeners.delete(hear),
        GlobalEventSystem.subscribe('LumoraWindow.InterpreterPause', () => hear('paused')),
        link.subscribe(() => hear('changed')),
      ];
      return () => {
        for (const end of ends) end();
      };
    },
  };
}
