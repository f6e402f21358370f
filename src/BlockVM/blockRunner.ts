/** Start, Step and Stop for the blocks of the open project, run live on a robot. */
import { after } from '@pelmora/blockvm';
import { blockEditorPort } from '../controls/blockEditor';
import { MODALCONTROL } from '../controls/dialogs';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { i18n } from '../i18n';
import type { Runner } from '../lines/types';
import { loadAhead } from '../loadAhead';
import type { LiveLine } from './liveLine';
import { setLiveLine, VMControls, vmRunStore } from './vm';

/** The way to a robot that takes its commands one by one. */
export interface LiveLink extends Pick<Runner, 'isReady' | 'connect'> {
  /** Calls the listener whenever `isReady` may answer otherwise. Answers the end. */
  subscribe(listener: () => void): () => void;
}

export function createBlockRunner(line: LiveLine, link: LiveLink): Runner {
  setLiveLine(line);
  // What keeps time for running programs comes as a file of its own, too.
  void loadAhead([line.load, () => after(0, () => {})]);
  return {
    isReady: link.isReady,
    connect: link.connect,
    async prepare() {
      const program = blockEditorPort.current?.getWorkspaceContents();
      if (program === undefined) return false;
      if (!blockEditorPort.current?.hasAttachedBlocks()) {
        MODALCONTROL.alert(i18n.t('run.nothingAttached'));
        return false;
      }
      await VMControls.setVMCode(program);
      return true;
    },
    start: VMControls.startVM,
    step: VMControls.stepVM,
    stop: VMControls.stopVM,
    onReport(hear) {
      const ends = [
        GlobalEventSystem.subscribe('LumoraWindow.InterpreterPause', () => hear('paused')),
        vmRunStore.subscribe(() => {
          const { isRunning, hasScripts } = vmRunStore.get();
          if (isRunning && !hasScripts) hear('finished');
        }),
        VMControls.onRunEnded((end) => hear('stopped', 'messageKey' in end ? end.messageKey : undefined)),
        link.subscribe(() => hear('changed')),
      ];
      return () => {
        for (const end of ends) end();
      };
    },
  };
}
