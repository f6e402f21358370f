import { BLOCKEDITOR_MODAL_CONTROL } from '../controls/dialogs';
import { DialogLayer } from './dialogs/DialogLayer';

/** The block editor's dialog host: its questions can stand beside a dialog of the main window. */
export const BlockEditorModals = () => <DialogLayer host={BLOCKEDITOR_MODAL_CONTROL} />;
