/** `npm start`: a demo robot takes the place of a real one. */
import { i18n } from '../../src/i18n';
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
  // In the words of the blocks that ask for it.
  doings: () => [
    robot.mood !== 'calm' && i18n.t(`blockeditor:dibbit_act_${robot.mood}`),
    Date.now() < lastSound.until && `♪ ${i18n.t(`blockeditor:com_sounds_${lastSound.name}`)}`,
  ],
  buttons: (['left', 'up', 'right', 'sound'] as const).map((name) => ({
    says: name,
    press: (isDown) => (isDown ? robot.press(name) : robot.release()),
  })),
});
