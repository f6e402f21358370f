/** Runs in a page before the program does: the controller is `window.desk.brain`. */
import { installDesk } from '.';

window.desk = installDesk(window, window.deskOptions);
