/** Joins Start, Step and Stop to the program in the editor, the block VM and the robot. */
import { VMControls, vmRunStore } from '../../BlockVM/vm';
import { blockEditorPort } from '../../controls/blockEditor';
import { MODALCONTROL } from '../../controls/dialogs';
import { inTurn } from '../../controls/dialogs/inTurn';
import { ROBOT_TOOLBAR_CONTROL, robotToolbarStore } from '../../controls/toolbar';
import { SaveStatusMessages, topMenuStore } from '../../controls/topMenu';
import { projectManager } from '../../FileSys/ProjectManager';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { i18n } from '../../i18n';
import { getLogger } from '../../logger';
import { saveProjectAs } from '../projectActions';
import { connectRobot } from '../robot/connectRobot';
import { isReady, robotStore } from '../robot/robotLink';
import { createRunControl, type RunServices } from './runControl';
import { runPhaseStore, runPort } from './runPresses';

const log = getLogger('robotRun');

/** Who has given up the run meanwhile knows why nothing drives. */
const explainNoRobot = () => {
  if (runControl.store.get().phase === 'preparing') MODALCONTROL.alert(i18n.t('run.noRobot'));
};

/** A program ends at any moment. Somebody may be naming a block of their own just then, and finishes that first. */
const explainEnd = (messageKey: string) => void inTurn(() => MODALCONTROL.alert(i18n.t(messageKey)));
const explainLostRobot = () => explainEnd('run.robotLost');

const services: RunServices = {
  runner: VMControls,
  isConnected: isReady,
  connect: () => connectRobot(explainNoRobot),
  getProgram: () => blockEditorPort.current?.getWorkspaceContents(),
  // A project that is being written into its file needs no question.
  hasUnsavedChanges: () =>
    projectManager.isDirty && topMenuStore.get().saveStatus !== SaveStatusMessages.saving,
  askToSave: () =>
    new Promise((resolve) => {
      MODALCONTROL.showBlockEditorConfirm(
        i18n.t('Would you like to save your project'),
        (save: boolean, showAgain: boolean) => resolve({ save, showAgain }),
      );
    }),
  save: saveProjectAs,
  explain(error) {
    log.error('the program could not run:', error);
    MODALCONTROL.alert(i18n.t('run.loadFailed'));
  },
  explainLostRobot,
};
export const runControl = createRunControl(services, runPhaseStore);

/** Follows the reports of the running program and of the robot. */
export function followRuns(): void {
  const { store, stop, onPaused, onFinished, onStopped } = runControl;
  ROBOT_TOOLBAR_CONTROL.stopProject = stop;
  GlobalEventSystem.on('LumoraWindow.InterpreterPause', onPaused);
  GlobalEventSystem.on('ProjectManager.ProjectLoad', () => {
    // Whoever has pressed Start before there was a program means the first one.
    if (!runPort.current) runPort.connect(runControl);
    // The blocks on the screen are always the ones that run.
    else if (store.get().phase !== 'idle') stop();
  });
  vmRunStore.subscribe(() => {
    const { isRunning, hasScripts } = vmRunStore.get();
    if (isRunning && !hasScripts) onFinished();
  });
  VMControls.onRunEnded((end) => {
    onStopped();
    if ('messageKey' in end) explainEnd(end.messageKey);
  });
  store.subscribe(() => {
    const { phase } = store.get();
    if (phase === 'preparing') robotStore.set({ hasMissedPart: false });
    robotToolbarStore.set({ isPlaying: phase !== 'idle' && phase !== 'preparing' });
  });
  // The link first tries to get a lost robot back. Until then the program would run on without one.
  robotStore.subscribe(() => {
    if (isReady() || !robotToolbarStore.get().isPlaying) return;
    stop();
    explainLostRobot();
  });
}
