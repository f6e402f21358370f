/** The steps that every line's program generator takes around one pass over the blocks. */
import type { Generator } from '@pelmora/blockeditor-component';
import { BlockEditor, setTargetLang } from '../BlockEditor/BlockEditorAccess';
import {
  getCurrentMainController,
  getMainWorkspace,
  validBreaks,
} from '../BlockEditor/BlockEditorController';
import { InvalidBlockEditorCodeError } from '../codeGenErrors';
import { markersOf } from '../FileSys/ProjectData/generatedRegion';
import { i18n } from '../i18n';
import type { TextSupport } from '../lines/types';
import { refuseDuplicateVariables } from './duplicateVariables';

/** Does its work at the first call only. */
export function once(work: () => void): () => void {
  let isDone = false;
  return () => {
    if (!isDone) work();
    isDone = true;
  };
}

/** Throws for a program that no language can hold. */
export function checkProgram(): void {
  refuseDuplicateVariables();
  if (!validBreaks()) throw new InvalidBlockEditorCodeError(i18n.t('Break outside a loop'));
}

/** The lines that light a running block up and put it out again; "%1" stands for the block's id. */
export interface Highlight {
  prefix: string;
  suffix?: string;
}

/** The lines are in force for this program only: the code view and converted blocks never show them. */
export function withHighlight<Text>(generator: Generator, lines: Highlight | false, write: () => Text): Text {
  generator.STATEMENT_PREFIX = lines ? lines.prefix : null;
  generator.STATEMENT_SUFFIX = lines ? (lines.suffix ?? null) : null;
  try {
    return write();
  } finally {
    generator.STATEMENT_PREFIX = null;
    generator.STATEMENT_SUFFIX = null;
  }
}

/** What the blocks in the editor make, without the line's header. */
export function userCode(generator: Generator): string {
  const workspace = getMainWorkspace();
  if (!workspace) throw new InvalidBlockEditorCodeError(i18n.t('Error_No_Program'));
  setTargetLang(generator.language.name);
  return generator.workspaceToCode(workspace);
}

/** For a robot whose programs are Python only. */
export const pythonText = (robot: Omit<TextSupport, 'blocks'>): TextSupport => ({
  ...robot,
  blocks() {
    robot.setUp();
    checkProgram();
    return userCode(BlockEditor.Python);
  },
});

/** The code itself, unless there is none. */
export function refuseEmpty(code: string): string {
  if (code) return code;
  const hasOrphans = getCurrentMainController()?.hasOrphanBlocks();
  throw new InvalidBlockEditorCodeError(
    hasOrphans ? i18n.t('Only orphan blocks in program') : i18n.t('Error_No_Program'),
  );
}

/** The lines between which a text project keeps what the configuration wrote. */
export const inRegion = (text: string): string =>
  `${markersOf('python').start}\n${text}${markersOf('python').end}\n`;

/** What stands around each statement of a Python program that lights its blocks. */
export const blockLights = { prefix: 'highlight_block(%1)\n', suffix: 'unhighlight_block(%1)\n' };
