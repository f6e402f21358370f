import { ActionTypes, Dispatcher } from '../../flux';
import { createDeviceDialogs } from './devices';
import { createDownloadChecks } from './downloadChecks';
import { createFirmwareDialogs } from './firmware';
import { createDialogHost } from './host';
import { createMediaDialogs } from './media';
import { createMessageDialogs } from './messages';
import { createMyBlocksDialog } from './myBlocks';
import { createNotices } from './notices';
import { createProgressDialogs } from './progress';
import { createProjectDialogs } from './projects';
import { createBlockEditorQuestions, createProgramQuestions, createPrompts } from './prompts';
import { createShareNotices } from './sharing';

export * from './bodies';
export { armUpdaterPort, type UpdatableRobot } from './firmware';
export * from './host';

const host = createDialogHost();
const progress = createProgressDialogs(host);

/** The one dialog host of the main window: shows one dialog at a time, for every part of the program. */
export const MODALCONTROL = {
  ...host,
  ...createMessageDialogs(host),
  ...createPrompts(host),
  ...createProgramQuestions(host),
  ...createDownloadChecks(host),
  ...createDeviceDialogs(host),
  ...progress,
  ...createFirmwareDialogs(host, progress),
  ...createMediaDialogs(host),
  ...createShareNotices(host),
  ...createProjectDialogs(host),
  ...createMyBlocksDialog(host),
  ...createNotices(host),
};

// What goes wrong while a program is made is told on the action channel.
Dispatcher.register((action) => {
  if (action.type === ActionTypes.ShowAlertMessage) MODALCONTROL.alert(action.message);
});

const blockEditorHost = createDialogHost();

/** The block editor's own dialog host. A dialog of it can stand beside one of the main window. */
export const BLOCKEDITOR_MODAL_CONTROL = {
  ...blockEditorHost,
  ...createPrompts(blockEditorHost),
  ...createBlockEditorQuestions(blockEditorHost),
};
