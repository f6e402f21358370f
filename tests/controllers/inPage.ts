/** Runs in a page before the program does: the controller is `window.desk.brain`, and it runs Python for real. */
import { installDesk } from '.';
import { runPythonOn } from './python';

declare global {
  interface Window {
    /** What the controller's programs have asked of the robot. */
    robotCalls: string[];
  }
}

window.desk = installDesk(window, window.deskOptions);
window.robotCalls = runPythonOn(window.desk.brain);
