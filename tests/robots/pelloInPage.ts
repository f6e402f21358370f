/** Runs in a page before the program does: the construction kit is `window.demoPello`. */
import { type DemoPello, installDemoPello } from './pello';

declare global {
  interface Window {
    demoPello: DemoPello;
  }
}

window.demoPello = installDemoPello(window, window.demoRobotOptions);
