/** Joins Start, Step and Stop to the runner that the product line names for the open project. */
import { type AppStateRecord, appState } from '../../AppInfo';
import { blockEditorPort } from '../../controls/blockEditor';
import { MODALCONTROL } from '../../controls/dialogs';
import { inTurn } from '../../controls/dialogs/inTurn';
import { tellMissing } from '../../controls/missingFiles';
import { downloadPort, runControlPort } from '../../controls/toolbar';
import { menuStore, SaveStatusMessages, topMenuStore } from '../../controls/topMenu';
import { projectManager } from '../../FileSys/ProjectManager';
import { whenProjectIsThere } from '../../FileSys/projectOperations';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { i18n } from '../../i18n';
import { robotFor } from '../../lines';
import { getLogger } from '../../logger';
import type { TextKey } from '../../textKeys';
import { letStandIn } from '../../widget/dialogs/focus';
import { saveProjectAs } from '../projectActions';
import { endFirstSteps } from './newcomer';
import { playLabel } from './playLabel';
import { createRunControl, isPlaying } from './runControl';

const log = getLogger('runs');

/** These are told when something that a run needs could not be fetched. */
const isOfFiles = (messageKey: TextKey) => ['python.failed', 'run.loadFailed'].includes(messageKey);

/** The messages name the button that starts a program as it is labelled. */
function tell(messageKey: TextKey): void | Promise<void> {
  const message = i18n.t(messageKey, { play: i18n.t(playLabel) });
  return isOfFiles(messageKey) ? tellMissing(message) : MODALCONTROL.alert(message);
}

let firstProject = Promise.resolve();

/** A press of Start or Download while a project is loading is meant for that project. Answers whether it has come. */
export async function whenProgramIsThere(): Promise<boolean> {
  await firstProject;
  return whenProjectIsThere();
}

export const runControl = createRunControl({
  whenProgramIsThere,
  // Don't ask while the project is being saved, or when a download has just asked.
  hasUnsavedChanges: () =>
    projectManager.hasUnsavedWork &&
    topMenuStore.get().saveStatus !== SaveStatusMessages.saving &&
    !downloadPort.current?.wasSent(),
  askToSave: (signal) =>
    new Promise((resolve) => {
      const dialog = MODALCONTROL.showBlockEditorConfirm(
        i18n.t('Would you like to save your project'),
        (save: boolean, showAgain: boolean) => resolve({ save, showAgain }),
        () => resolve(undefined),
      );
      signal.addEventListener('abort', () => MODALCONTROL.close(dialog));
    }),
  save: saveProjectAs,
  explain(error) {
    log.error('the program could not run:', error);
    void tell('run.loadFailed');
  },
  // A program ends at any moment. Somebody may be naming a block of their own just then, and finishes that first.
  explainEnd: (messageKey) => void inTurn(() => tell(messageKey)),
});

/** The top bar's buttons but for its menus, and the panel that moves the arm: there, Enter in a field does so, too. */
const setsOff = '.topmenu button:not(.topmenu_menus *), .teach_pendant *';

/**
 * The next key could set the robot off again, or take back one more block, also once a question is answered. Everywhere else people
 * keep their place, and go on typing.
 */
function takeKeyboard(): void {
  const stop = document.querySelector<HTMLElement>('.always_in_reach button');
  if (!stop) return;
  if (document.activeElement?.matches(setsOff)) stop.focus();
  letStandIn(stop, document.querySelectorAll(setsOff));
}

/** For the button and its keys. Stop can be pressed over an open menu, which would then take the next press on Start. */
export function pressStop(): void {
  runControl.stop();
  menuStore.set({ openMenu: '' });
  takeKeyboard();
}

/** A controller may also run what somebody else has put there. */
function noteFirstRun(): void {
  const hasProgram = appState.getAppState().mode === 'Text' || blockEditorPort.current?.hasAttachedBlocks();
  if (isPlaying(runControl.store.get().phase) && hasProgram) endFirstSteps();
}

/**
 * Called once. A press of Start before the first project is there is meant for that one. Without one, runners are
 * loaded after the first screen.
 */
export function followRuns(first: Promise<void>, firstScreen?: Promise<void>): void {
  const { stop, isIdle, giveWay } = runControl;
  const chooseRunner = (state: AppStateRecord) =>
    void runControl
      .choose(robotFor(state).runner?.(state).load, firstScreen)
      .catch((error: unknown) => log.info('the runner cannot be loaded before it is needed', error));
  runControlPort.connect(runControl);
  runControl.store.subscribe(noteFirstRun);
  // What lies in the workspace runs without a project, too.
  firstProject = first
    .catch(() => {})
    .then(() => GlobalEventSystem.on('ProjectManager.ProjectLoad', giveWay));
  globalThis.addEventListener?.('pagehide', () => !isIdle() && stop());
  appState.registerEventListener(chooseRunner);
  chooseRunner(appState.getAppState());
}
