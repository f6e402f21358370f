/**
 * What the File menu does, from the click to the end. Unsaved work is never dropped unasked. Each operation ends in an
 * outcome and never fails; call them inside the user's click, since they may open the browser's file dialogs.
 */
import { within } from '@pelmora/basics';
import { type AppMode, appState } from '../AppInfo';
import { speak } from '../controls/aside';
import { MODALCONTROL } from '../controls/dialogs';
import { accept, decline, despite } from '../controls/dialogs/buttons';
import { projectMediaPort } from '../controls/projectMedia';
import { simulatorPort, tallyrunPlaygrounds } from '../controls/simulator';
import { i18n } from '../i18n';
import { currentLine } from '../lines';
import { getLogger } from '../logger';
import type { TextKey } from '../textKeys';
import {
  ErrorFSChangedElsewhere,
  ErrorFSFileNotFound,
  ErrorFSOwnerUnknown,
  ErrorFSUserCanceledOperation,
} from './FileSystem/errors';
import { asFileName, type FileReference, isFileName } from './FileSystem/FileReference';
import { describeFailure, type Failure, type Task, tellFailure } from './failures';
import type { ProjectData } from './ProjectData/ProjectData';
import type { ProjectRecord } from './ProjectData/ProjectRecord';
import { writeArchive } from './ProjectData/projectFile';
import { FILE_FORMAT_VERSION, isBelow } from './ProjectData/versions';
import { projectManager } from './ProjectManager';
import type { SaveChoice } from './ProjectSaver';
import { dropRecentProject, nameWithTime, recentListStore } from './recentList';
import { longestWait, tellWhenSlow } from './slowDisk';

const log = getLogger('projectOperations');
log.setHistoryLogger('ProjectManager');

export type Outcome = { result: 'done' } | { result: 'cancelled' } | ({ result: 'failed' } & Failure);

/** Gives the person a word when the operation did not work. */
export function tellOutcome(outcome: Outcome): void {
  if (outcome.result === 'failed') tellFailure(outcome);
}

/** `action` answers false when the user has cancelled. */
async function attempt(task: Task, action: () => Promise<boolean>): Promise<Outcome> {
  try {
    return { result: (await action()) ? 'done' : 'cancelled' };
  } catch (error) {
    if (error instanceof ErrorFSUserCanceledOperation) return { result: 'cancelled' };
    log.warn(error);
    return {
      result: 'failed',
      ...describeFailure(error, task, projectManager.currentProject?.getFileExtension()),
    };
  }
}

type AnswerButton<Answer> = readonly [make: typeof accept, label: TextKey, answer: Answer];

/**
 * Asks about the open project. A question that goes away in another way than by a button counts as cancelled; it goes when another
 * project comes.
 */
function ask<Answer extends string>(
  message: TextKey,
  ...answers: AnswerButton<Answer>[]
): Promise<Answer | 'cancel'> {
  const { projectName: name, currentProject } = projectManager;
  const { fileReference, work } = currentProject ?? {};
  // Whose file it is, people tell by the time. What stays in the File menu stands there under another one.
  const isLeft = message === 'project.saveOrLeave';
  const use = work?.isOwnerUnknown && !isLeft ? fileReference?.use : undefined;
  let question: number;
  const leave = () => MODALCONTROL.close(question);
  projectManager.on('projectLoaded', leave);
  return new Promise<Answer | 'cancel'>((resolve) => {
    const cancel = () => resolve('cancel');
    question = MODALCONTROL.renderPrompt({
      message: i18n.t(message, { name: nameWithTime({ name, use }) }),
      buttons: [
        decline(i18n.t('Cancel'), cancel),
        ...answers.map(([make, label, answer]) => make(i18n.t(label), () => resolve(answer))),
      ],
      onGone: cancel,
    });
  }).finally(() => projectManager.off('projectLoaded', leave));
}

async function settleProject(): Promise<void> {
  // The project of before may still be on its way, with unsaved work of its own.
  await projectManager.lastIsBack;
  // The last step may just have been taken back.
  await projectManager.keepCopySoon();
  if (projectManager.hasUnsavedWork) await projectManager.saveQuietly();
}

/** Done when the open project may give way: all of it is in a file, or the user does not need it any more. */
async function leaveProject(): Promise<Outcome> {
  await tellWhenSlow(within(longestWait, settleProject(), () => {}));
  if (!projectManager.hasUnsavedWork) return { result: 'done' };
  // Who is asked again has not decided yet, though the project of the first answer may still be on its way.
  projectManager.dropChanges(false);
  const { isOthers, currentProject } = projectManager;
  // Whose file it is, a Save asks where nothing is lost without one.
  const mayBeOthers = !isOthers && projectManager.isSaveEnabled() && currentProject?.work.isOwnerUnknown;
  const answer = await ask(
    isOthers ? 'project.saveOrLeave' : mayBeOthers ? 'project.saveOrCopy' : 'project.saveFirst',
    [isOthers ? decline : despite, "Don't save", 'drop'],
    ...(mayBeOthers ? [[decline, 'Save a copy', 'copy'] as const] : []),
    [accept, 'Save', 'save'],
  );
  // That was the question whose file it is, too.
  if (answer === 'save') return attempt('save', () => saveOrAsk({ isOurs: mayBeOthers }));
  if (answer === 'copy') return attempt('save', saveCopy);
  if (answer === 'drop') projectManager.dropChanges();
  return { result: answer === 'drop' ? 'done' : 'cancelled' };
}

/** In milliseconds. */
const longestWrite = 3000;

/** Where the browser cannot keep the project, people save it first, or stay. */
export async function loadPageAgain(): Promise<void> {
  await projectManager.keepCopySoon();
  // While a file is being written, the browser would ask whether to leave.
  await within(longestWrite, projectManager.saveQuietly(), () => false);
  if (projectManager.comesBack || (await saveProject()).result === 'done') location.reload();
}

/** "Maze" becomes "Maze 2": the file dialog shall not propose the very file that is to be spared. */
function nameOfCopy(name: string): string {
  const [, base = name, number = '1'] = /^(.*\S) (\d+)$/.exec(name) ?? [];
  return `${base} ${Number(number) + 1}`;
}

const saveCopy = (): Promise<boolean> => projectManager.saveProjectAs(nameOfCopy(projectManager.projectName));

async function saveOrAsk(choice?: SaveChoice): Promise<boolean> {
  const { currentProject } = projectManager;
  try {
    return await projectManager.saveProject(choice);
  } catch (error) {
    // A file of an earlier visit may have gone home on a stick.
    if (error instanceof ErrorFSFileNotFound && choice?.isOurs) return projectManager.saveProjectAs();
    const isChanged = error instanceof ErrorFSChangedElsewhere;
    if (!isChanged && !(error instanceof ErrorFSOwnerUnknown)) throw error;
    // Another project has come, and the question about this one comes too late.
    if (projectManager.currentProject !== currentProject) return false;
    // Nobody has made anything here since, so what was made elsewhere is what people want to see.
    if (isChanged && !projectManager.isDirty) return projectManager.openOwnFile(confirmFile).then(() => true);
    const answer = await (isChanged
      ? ask('project.changedElsewhere', [despite, 'Replace it', 'file'], [accept, 'Save a copy', 'copy'])
      : ask('project.whose', [decline, 'project.notMine', 'copy'], [accept, 'project.mine', 'file']));
    if (answer === 'cancel') return false;
    if (answer === 'file') return saveOrAsk({ isOurs: true, replace: isChanged });
    return saveCopy();
  }
}

let arrival: Promise<Outcome> | undefined;

/** Waits for the project that is being opened. Answers false only when that failed. */
export const whenProjectIsThere = async (): Promise<boolean> => (await arrival)?.result !== 'failed';

function replaceProject(load: () => Promise<unknown>): Promise<Outcome> {
  const open = async () => {
    await load();
    speak(i18n.t('project.isOpen', { name: projectManager.projectName }));
    return true;
  };
  const replaced = leaveProject().then((left) => (left.result === 'done' ? attempt('open', open) : left));
  arrival = replaced;
  void replaced.then(() => {
    if (arrival === replaced) arrival = undefined;
  });
  return replaced;
}

/** In the simulator edition a new project begins with the choice of its playground, unless its robot model is given. */
export async function newProject(
  mode: AppMode = 'Blocks',
  lang: string | null = null,
  model?: string,
  hardwareTarget = appState.getAppState().hardwareTarget,
): Promise<Outcome> {
  const chooser = currentLine.virtualOnly && !model ? simulatorPort.current : undefined;
  const robotModel = chooser ? await chooser.promptPlaygroundSelection(mode) : model;
  if (chooser && !robotModel) return { result: 'cancelled' };
  const outcome = await replaceProject(() =>
    projectManager.loadStandard(mode, lang, hardwareTarget, robotModel),
  );
  if (outcome.result !== 'done') simulatorPort.current?.forgetPlaygroundSelection();
  return outcome;
}

/** Opens a text project with this source, for the robot of the open project. The file of the blocks stays as it is. */
export const convertToText = (textContent: string, textLanguage: 'cpp' | 'python'): Promise<Outcome> =>
  replaceProject(async () => {
    const { currentProject, projectName: name } = projectManager;
    const {
      workspace: _,
      monitorList: __,
      ...record
    } = JSON.parse(currentProject?.toText() ?? '{}') as ProjectRecord;
    const text = JSON.stringify({ ...record, mode: 'Text', textContent, textLanguage });
    const media = (await projectMediaPort.current?.getFilledSlots()) ?? [];
    const archive = media.length > 0 ? await writeArchive(text, record.minVersion ?? '', media) : undefined;
    await projectManager.loadProjectData(text, null, archive, { name, work: 'unsaved' });
  });

/** A project of a game from before the oldest playground would run in the newest one, so the user is asked first. */
async function confirmGame({
  target,
  tallyrunYear,
}: Pick<ProjectData, 'target' | 'tallyrunYear'>): Promise<boolean> {
  const isOlder = (scene: string) => Number(tallyrunYear) < Number(`20${scene.slice(-2)}`);
  if (target !== 'Virtual' || !tallyrunYear || !tallyrunPlaygrounds.every(isOlder)) return true;
  return new Promise((resolve) => MODALCONTROL.showOldTallyrunGameProjectPrompt(resolve));
}

/** Once it is saved here, a file of an older layout is lost to the older programs that a school may still have. */
async function confirmConversion({ fileFormat }: ProjectData): Promise<boolean> {
  if (!isBelow(fileFormat, FILE_FORMAT_VERSION)) return true;
  return new Promise((resolve) => {
    MODALCONTROL.showVersionConversion(i18n.t('project.older'), (answer) => resolve(answer === 'continue'));
  });
}

const confirmFile = async (project: ProjectData): Promise<boolean> =>
  (await confirmConversion(project)) && confirmGame(project);

/** The file is chosen first: browsers open their dialog only right after a click. */
export async function openProject(): Promise<Outcome> {
  let file: FileReference | undefined;
  const choice = await attempt('open', async () => {
    file = await projectManager.chooseProjectFile();
    return true;
  });
  const chosen = file;
  return chosen ? replaceProject(() => projectManager.openProject(chosen, confirmFile)) : choice;
}

/** Reads the open project's file again, which may have been changed elsewhere. */
export const openOwnFile = (): Promise<Outcome> =>
  replaceProject(() => projectManager.openOwnFile(confirmFile));

/** Opens an entry of `recentListStore`. One whose file is gone is taken from the list. */
export async function openRecentProject(index: number): Promise<Outcome> {
  // A save of the project before changes the list.
  const project = recentListStore.get().projects[index];
  if (!project) return { result: 'cancelled' };
  return replaceProject(async () => {
    try {
      await projectManager.openListed(project, confirmFile);
    } catch (error) {
      if (error instanceof ErrorFSFileNotFound) await dropRecentProject(project);
      throw error;
    }
  });
}

/** Takes an example as a project object, or as the base64 text of a project file. */
export function openExample(example: ProjectRecord | string, title = ''): Promise<Outcome> {
  const name = asFileName(title);
  return replaceProject(() =>
    typeof example === 'string'
      ? projectManager.loadExampleProjectBase64String(example, name)
      : projectManager.loadExampleProject(example, name),
  );
}

export const saveProject = (): Promise<Outcome> => attempt('save', saveOrAsk);

export const saveProjectAs = (name?: string): Promise<Outcome> =>
  attempt('save', () => projectManager.saveProjectAs(name));

/** Where the host cannot rename the project's file, a file of the new name is saved. */
export function renameProject(newName: string): Promise<Outcome> {
  const name = newName.trim();
  if (!isFileName(name)) return Promise.resolve({ result: 'failed', message: i18n.t('project.badName') });
  return attempt('save', () => projectManager.renameProject(name));
}
