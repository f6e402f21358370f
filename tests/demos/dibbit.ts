/** `npm start`: a demo robot takes the place of a real one. */
import { installDemoRobot } from '../robots/bluetooth';
import { showSmallRobot } from './smallRobot';

const robot = installDemoRobot(window, { name: 'Demo robot' });
window.demoRobot = robot;

let lastSound = { name: '', until: 0 };
robot.onSound = (name) => {
  lastSound = { name, until: Date.now() + 1500 };
};

showSmallRobot(robot, {
  light: () => robot.glow,
  doings: () => [robot.mood !== 'calm' && robot.mood, Date.now() < lastSound.until && `♪ ${lastSound.name}`],
  buttons: (['left', 'up', 'right', 'sound'] as const).map((name) => ({
    says: name,
    press: (isDown) => (isDown ? robot.press(name) : robot.release()),
  })),
});
