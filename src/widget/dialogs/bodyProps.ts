import type { BodyOf, DialogView } from '../../controls/dialogs';

/** What each kind of dialog content gets: its data, and the ways out of the dialog. */
export interface BodyProps<View extends DialogView> {
  body: BodyOf<View>;
  /** Closes the dialog, then acts: for answers. */
  finish: (action?: () => void) => void;
  /** Closes the dialog without an answer: its caller hears that it is gone. */
  leave: () => void;
}
