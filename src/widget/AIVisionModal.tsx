import { createDialogHost } from '../controls/dialogs';
import { DialogLayer } from './dialogs/DialogLayer';

/** The robot's camera is set up in a dialog that can stay open under a question of the main window. */
export const AI_VISION_MODAL_CONTROL = createDialogHost();

export const AIVisionModal = () => <DialogLayer host={AI_VISION_MODAL_CONTROL} />;
