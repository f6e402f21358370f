/** `npm start -- pello`: a demo kit, with whatever the project says is on its ports. */
import { installDemoPello } from '../robots/pello';
import { showSmallRobot } from './smallRobot';
import { say } from './texts';

const robot = installDemoPello(window, { name: 'Demo Pello' });
window.demoPello = robot;

showSmallRobot(robot, {
  light() {
    const power = robot.ports.find(({ kind }) => kind === 'bumper')?.light ?? 0;
    return power > 0 ? 'green' : power < 0 ? 'red' : 'off';
  },
  doings: () =>
    robot.ports.map(({ kind, position, isHolding }, index) => {
      if (kind === 'motor') return `${say('motor')} ${index + 1}: ${Math.round(position)}°`;
      return kind === 'magnet' && isHolding && say('holds');
    }),
  buttons: [{ says: 'press', press: (isDown) => robot.pressBumper(isDown) }],
});
