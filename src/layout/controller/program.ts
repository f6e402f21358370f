/** The open project as the program that a controller gets. */
import { crc32 } from '@pelmora/device-link';
import { RerozIonfigManager } from '@pelmora/robot-config';
import { appState, isForFirstGeneration } from '../../AppInfo';
import { hasMixedModeBlocks } from '../../BlockEditor/Core/programChecks';
import { TOPMENU_FUNCS, topMenuStore } from '../../controls/topMenu';
import { buildCleanCode } from '../../ErrorProcessor/buildCleanCode';
import type { BlockIds } from '../../ErrorProcessor/lineMapping';
import { projectManager } from '../../FileSys/ProjectManager';
import { miboKind } from '../../HardwareInterface/DownloadPlatform/Mibo/MiboInterface';
import type { DownloadLanguage } from '../../HardwareInterface/types/Download';
import { currentLine, robotFor } from '../../lines';
import { getLogger } from '../../logger';
import { controllerStore } from './controllerLink';

const log = getLogger('program');

export interface Program {
  code: string;
  /** As `readOpenText` answers it. */
  text?: string;
  /** Empty for a text project. */
  blockIds: BlockIds;
  language: DownloadLanguage;
  name: string;
  slot: number;
  hasController: boolean;
}

/** How many programs the controller holds that the project is for. */
export const slotCount = (): number =>
  (currentLine.generations ? miboKind(!isForFirstGeneration()) : controllerStore.get().platform?.kind)
    ?.slots ?? 1;

/** Counted from 0. A project may come with a slot that this controller does not have. */
export const currentSlot = (): number => Math.max(0, Math.min(topMenuStore.get().slot, slotCount() - 1));

export function chooseSlot(slot: number): void {
  const project = projectManager.currentProject;
  if (project && project.slot !== slot) {
    project.slot = slot;
    project.keepChoice();
  }
  TOPMENU_FUNCS.updateSlotNumber(slot);
}

/** The languages in which the controller takes the project's blocks. */
export const blockLanguages = (): DownloadLanguage[] =>
  (['python', 'cpp'] as const).filter(
    (language) =>
      robotFor(appState.getAppState()).kinds.includes(language) &&
      (language === 'cpp' || !isForFirstGeneration()),
  );

export function currentLanguage(): DownloadLanguage {
  const project = projectManager.currentProject;
  if (project?.mode === 'Text') return project.textLanguage;
  if (hasMixedModeBlocks() && blockLanguages().includes('python')) return 'python';
  return blockLanguages().includes('cpp') ? (project?.getDownloadLangauge() ?? 'cpp') : 'python';
}

/** The sticks of a configured controller drive the robot, also when no block does anything. */
export const drivesByHand = (): boolean =>
  Boolean(RerozIonfigManager.getRemoteControllerCode(currentLanguage())?.task);

/** Nothing when the blocks make no program; then the reason has been shown. */
export async function readProgram(): Promise<Program | undefined> {
  const project = projectManager.currentProject;
  if (!project) return undefined;
  const language = currentLanguage();
  const generate =
    project.mode === 'Blocks' ? await robotFor(appState.getAppState()).generate?.() : undefined;
  const program =
    project.mode === 'Text'
      ? { code: await project.getShareFileContentString(), blockIds: [] }
      : generate && buildCleanCode(generate, language);
  const hasController = RerozIonfigManager.isControllerConfigured();
  const text = await readOpenText();
  return (
    program && { ...program, text, language, name: project.projectName, slot: currentSlot(), hasController }
  );
}

/** All that Download would send just now, as one text to compare with others; nothing while the blocks make no program. */
export async function readOpenText(): Promise<string | undefined> {
  const project = projectManager.currentProject;
  const support = await robotFor(appState.getAppState()).text?.();
  if (!project || project !== projectManager.currentProject || !support) return undefined;
  const language = currentLanguage();
  const files = controllerStore.get().platform?.filesBeside() ?? [];
  const names = files.map(({ path, data }) => `${path} ${crc32(data)}`);
  if (project.mode === 'Text')
    return [language, await project.getShareFileContentString(), ...names].join('\n');
  try {
    return [language, support.header(language), support.blocks(language), ...names].join('\n');
  } catch (error) {
    log.debug('the blocks make no program:', error);
    return undefined;
  }
}
