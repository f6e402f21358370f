/** Which playground the open project is in: following it, and changing it. */
import { VirtualRCManager } from '@pelmora/robot-config';
import { type AppMode, appState, isVirtualRobot } from '../AppInfo';
import { createBlockSet } from '../BlockEditor/blockSet';
import { disableMisfits } from '../BlockEditor/Core/playgroundBlocks';
import { blockEditorPort } from '../controls/blockEditor';
import { MODALCONTROL } from '../controls/dialogs';
import { accept } from '../controls/dialogs/buttons';
import { VariableMonitorController } from '../controls/monitor';
import { SCENEPORTALCONTROL, sceneWindowStore } from '../controls/scenes';
import { ROBOT_TOOLBAR_CONTROL } from '../controls/toolbar';
import { topMenuStore } from '../controls/topMenu';
import { compatibilityManager } from '../FileSys/CompatibilityManager';
import { projectManager } from '../FileSys/ProjectManager';
import { newProject, tellOutcome } from '../FileSys/projectOperations';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { i18n } from '../i18n';
import { currentLine } from '../lines';
import { getLogger } from '../logger';
import { simWindowController } from '../SimWindow/SimWindowController';
import {
  defaultScene,
  getSceneList,
  getSceneRobot,
  getScenes,
  type SceneSummary,
} from './LumoraPlaygroundData';

/**
 * Keeps project, robot model and simulator window on the same playground. Loading a project, or
 * changing the robot or target, leads to showSceneOfProject, which settles the scene and writes it
 * into the project. A choice in the playground list either changes the open project or waits in
 * wantedScene until the next project is loaded. Product lines that are virtual only go by the
 * project's playground and robot model, the others by its year.
 */
const log = getLogger('currentPlayground');

/**
 * A product line without a pattern for playgrounds offers none.
 */
export const offeredScenes = (): SceneSummary[] =>
  getSceneList().filter(({ name }) => currentLine.playgrounds?.test(name));

/**
 * Takes the last two characters as the year: a name that ends in 24 gives 2024. Other names give
 * no usable year.
 */
const yearOf = (scene: string) => `20${scene.slice(-2)}`;

/** Chosen for a project that is still to be made. */
let wantedScene: string | undefined;

/** The one that the project names if its robot is at home there, else the nearest thing. */
function sceneOfProject(): string {
  const project = projectManager.currentProject;
  if (!currentLine.virtualOnly) {
    const seasons = offeredScenes().map(({ name }) => name);
    // Without a playground of the project's year, the last one offered is taken.
    return seasons.find((name) => yearOf(name) === project?.tallyrunYear) ?? seasons.at(-1) ?? defaultScene;
  }
  const scenes = getScenes(appState.getAppState().robotModel ?? 'lumora');
  const wishes = [project?.playground, wantedScene];
  // The project's own playground goes before the waiting choice, but either must suit the robot.
  // With the model dustrun, a project that names PelloMars gets Dustrun.
  return wishes.find((name) => name && scenes.includes(name)) ?? scenes[0] ?? defaultScene;
}

/** Drop-downs, the palette and the monitor are those of the robot. */
function onRobotModelChange(model: string): void {
  // The model is set before the rebuilding, because blocks, palette and monitor are made for the
  // current robot.
  if (model !== VirtualRCManager.getCurrentModel()) VirtualRCManager.setCurrentModel(model);
  createBlockSet();
  blockEditorPort.current?.rebuildWorkspaceBlocks();
  blockEditorPort.current?.rebuildToolbox();
  VariableMonitorController.updateData();
}

/** Answers whether the playground is another one now. */
function showSceneOfProject(): boolean {
  const scene = sceneOfProject();
  const project = projectManager.currentProject;
  // Written even with a real robot connected, whereas the year below is stored for a virtual one
  // only.
  if (project && currentLine.virtualOnly) project.playground = scene;
  if (!isVirtualRobot()) {
    simWindowController.close();
    return false;
  }
  if (project && !currentLine.virtualOnly) project.tallyrunYear = yearOf(scene);
  if (getSceneRobot(scene) !== VirtualRCManager.getCurrentModel()) onRobotModelChange(getSceneRobot(scene));
  // False lets the caller tell the window about a new project in the same scene.
  if (scene === simWindowController.getSceneName()) return false;
  simWindowController.changeScene(scene);
  return true;
}

/** Called once, before the first project. */
export function followPlayground(): void {
  let { robotModel, targetMode } = appState.getAppState();
  appState.registerEventListener((state) => {
    const [isOtherModel, isOtherTarget] = [state.robotModel !== robotModel, state.targetMode !== targetMode];
    // Remembered before anything is done, so a state change that the steps below set off is
    // compared with the new values.
    ({ robotModel, targetMode } = state);
    if (currentLine.virtualOnly && isOtherModel && robotModel) onRobotModelChange(robotModel);
    if (!currentLine.virtualOnly && isOtherTarget) showSceneOfProject();
  });
  GlobalEventSystem.on('ProjectManager.ProjectLoad', () => {
    if (!showSceneOfProject()) simWindowController.onProjectLoad();
    if (wantedScene) simWindowController.openSimulator();
    // Cleared only after showSceneOfProject has read it. If it stayed, the next project would open
    // the simulator too and could end up in this playground.
    wantedScene = undefined;
  });
}

/** Answers the robot model of the chosen playground. */
export const promptPlaygroundSelection = (mode: AppMode): Promise<string | undefined> =>
  new Promise((resolve) => {
    SCENEPORTALCONTROL.showScene('playgrounds', mode, true, (wasCancel) => {
      log.info('playground list was closed:', wasCancel);
      // Cancelling is answered with undefined, not with an error.
      resolve(wasCancel || !wantedScene ? undefined : getSceneRobot(wantedScene));
    });
  });

/**
 * For a project that is not made after all: the choice would otherwise pass to the next one
 * loaded.
 */
export function forgetPlaygroundSelection(): void {
  wantedScene = undefined;
}

/** The choice in the playground list. A robot with blocks of its own needs a project of its own. */
export async function choosePlayground(scene: string): Promise<void> {
  const model = getSceneRobot(scene);
  const { mode, lang } = appState.getAppState();
  const project = projectManager.currentProject;
  const isForNewProject = sceneWindowStore.get().useCancel;
  const needsNewProject = currentLine.virtualOnly && compatibilityManager.pgModelChangeNeedsNewProject(model);
  // Set before the list closes, since the callback of promptPlaygroundSelection reads it. A change
  // within the open project leaves nothing waiting.
  wantedScene = isForNewProject || needsNewProject ? scene : undefined;
  SCENEPORTALCONTROL.closeScene();
  if (isForNewProject || !project) return;
  if (needsNewProject) {
    // Name and saved state belong to the old project, so they are read before newProject replaces
    // it.
    const { projectName: name } = projectManager;
    const isSaved = topMenuStore.get().work === 'inFile';
    const outcome = await newProject(mode, lang, model);
    tellOutcome(outcome);
    // Who has unsaved work was asked about it. Here the program would be gone without a word.
    if (isSaved && outcome.result === 'done') MODALCONTROL.alert(i18n.t('simulator.newProject', { name }));
    return;
  }
  if (scene !== simWindowController.getSceneName()) {
    ROBOT_TOOLBAR_CONTROL.stopProject();
    // Has to come before the new model is set: afterwards the models would be equal and no block
    // would be looked at.
    const misfits =
      currentLine.virtualOnly && mode === 'Blocks' && model !== VirtualRCManager.getCurrentModel()
        ? disableMisfits(model)
        : [];
    Object.assign(project, currentLine.virtualOnly ? { playground: scene } : { tallyrunYear: yearOf(scene) });
    // sceneOfProject accepts only playgrounds of the robot in the app's state. Going from
    // VirtualDibbit to PelloMars without this step, the project would be put back to
    // VirtualDibbit.
    if (currentLine.virtualOnly) await appState.setAppState({ robotModel: model });
    showSceneOfProject();
    project.keepChoice();
    if (misfits.length > 0) {
      MODALCONTROL.renderPrompt({
        message: i18n.t('simulator.misfits'),
        body: { view: 'lines', lines: misfits },
        buttons: [accept(i18n.t('OK'), () => {})],
      });
    }
  }
  // Choosing the playground that is already there still brings up the simulator.
  simWindowController.openSimulator();
}
