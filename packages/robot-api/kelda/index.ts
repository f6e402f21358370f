/** The library of the competition controller. */
import { brain, handheld, screen, textScreen } from '../controllers/brain';
import { ofLargeControllers } from '../controllers/family';
import { command, device, event, SMART_PORT, unlisted } from '../controllers/members';
import { setStopping, spin, spinAtVoltage, stop } from '../controllers/motion';
import { threeWirePorts } from '../controllers/threeWire';
import { controllerIds, ports } from '../controllers/units';
import { apiClass, field, robotApi } from '../define';
import { competition } from '../programs';

/**
 * The handheld controller's field Screen names its type by this class's C++ spelling,
 * controller::lcd, so the two must change together. The instance is likewise reached through the
 * controller, as Controller1.Screen or controller_1.screen.
 */
const controllerScreen = apiClass(
  'controller::lcd|Controller.Lcd',
  'The screen of a handheld controller.',
  device('controller', 'Controller1.Screen|controller_1.screen', 'looks'),
  textScreen(),
);

/**
 * Spinning and stopping are rows from the motion module, so editing them there changes this class
 * too. setVelocity is written out here with a single number in percent and no parameter for the
 * unit.
 */
const motorKesh = apiClass(
  'motorkesh|MotorKesh',
  'A smaller motor on its Kesh motor controller.',
  device('motorkesh', 'Kesh1|kesh_1', 'motion', `${SMART_PORT}, reverse?: boolean`),
  [
    spin,
    spinAtVoltage,
    stop,
    command(
      'setVelocity',
      'velocity: number<percent> = 50',
      'Sets how fast the motor spins from now on, in percent.',
    ),
    setStopping,
  ],
);

/**
 * The library's own part comes last, so its classes and enumerations win over those of the shared
 * parts. Members are different: only the very same object is dropped as a duplicate, so two rows
 * of one name both stay, as overloads need. The bar after sec leaves the Python spelling empty,
 * which makes the constant C++ only.
 */
export const keldaApi = robotApi(['orvane'], ...ofLargeControllers, competition, {
  enums: [ports(21), controllerIds('primary', 'partner')],
  classes: [
    screen(event('pressed', 'when the screen is touched'), event('released', 'when the screen is let go')),
    ...brain(threeWirePorts),
    controllerScreen,
    ...handheld({
      names: ['Controller1', 'controller_1'],
      buttons: ['A', 'B', 'X', 'Y', 'Up', 'Down', 'Left', 'Right', 'L1', 'L2', 'R1', 'R2'],
      axes: ['1', '2', '3', '4'],
      constructors: ['id?: controllerType'],
      more: [
        field('Screen|screen', 'controller::lcd', 'The screen.'),
        command('rumble', 'pattern: text = "-.-."', 'Shakes the controller: a dash is long, a dot short.', {
          category: 'looks',
        }),
      ],
    }),
    motorKesh,
  ],
  members: [
    field('sec|', 'timeUnits', 'Seconds.', unlisted),
    command(
      'playPelmoraSound',
      'name: text = "game over"',
      "Plays one of the project's sounds on the computer.",
      {
        category: 'sound',
        isInHeader: true,
      },
    ),
  ],
});
