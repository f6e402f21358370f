import { MODALCONTROL } from '../controls/dialogs';
import { DialogLayer } from './dialogs/DialogLayer';

/** The dialog host of the main window. */
export const Modal = () => <DialogLayer host={MODALCONTROL} />;
