/** Runs in a page before the program does: the robot is `window.demoRobot`. */
import { type DemoRobot, type DemoRobotOptions, installDemoRobot } from './bluetooth';

declare global {
  interface Window {
    demoRobotOptions?: DemoRobotOptions;
    demoRobot: DemoRobot;
  }
}

window.demoRobot = installDemoRobot(window, window.demoRobotOptions);
