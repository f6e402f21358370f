/** The four-joint arm that is built from motors and potentiometers. It exists in C++ only. */
import { apiClass, enumeration } from '../define';
import { command, device, reading } from './members';

/**
 * Describes a robotic arm as one part with its own enum and class, ready to be put in a
 * controller's list. Constructor and command parameters are built as text, with `PLACE` for a
 * point in space and `each` for what repeats per joint. The arm's types lean on other parts:
 * `motor` from the motors, `pot` from the 3-wire devices and `axisType` from the units.
 */
const PLACE = 'x: number = 0, y: number = 0, z: number = 0';
/**
 * Numbers the joints from 1 to 4 and joins the pieces with commas. The constructor thus gets eight
 * parameters, 'motor1: motor, sensor1: pot, motor2: motor, ...', with each motor directly before
 * its own sensor.
 */
const each = (parameter: (joint: number) => string) => [1, 2, 3, 4].map(parameter).join(', ');

/**
 * Every name here ends in `|`, which leaves the Python half empty; a name without it would be
 * offered in Python as well. `getJointValue` counts joints from 1, in step with the numbers that
 * `each` writes.
 */
export const roboticArm = {
  enums: [enumeration('armAngle|', 'Which way the tool of the arm points.', ['down|', 'up|'])],
  classes: [
    apiClass(
      'RoboticArm|',
      'An arm with four joints.',
      device(
        'RoboticArm',
        'RoboticArm1|',
        'arm',
        each((joint) => `motor${joint}: motor, sensor${joint}: pot`),
      ),
      [
        command(
          'moveToPositionLinear|',
          `${PLACE}, angle?: number`,
          'Moves the tool to a place in a straight line.',
        ),
        command(
          'moveToPositionJoint|',
          `${PLACE}, angle?: number`,
          'Moves the tool to a place joint by joint.',
        ),
        command('setAngle|', 'angle: armAngle', 'Points the tool down or up.'),
        command('enterMasteringMode|', '', "Shows the joints' sensor values on the screen."),
        command(
          'setMasteringValues|',
          each((joint) => `joint${joint}: number = 0`),
          'Tells the arm the sensor values of its resting place.',
        ),
        command('setToolTipOffset|', PLACE, 'Says where the tip of the tool is, from the end of the arm.'),
        command('enableManualMovement|', '', 'Lets the arm be moved by hand.'),
        command('setLinearMoveSpeed|', 'speed: number = 5', 'Sets the speed of straight moves.'),
        command('setJointMoveSpeed|', 'speed: number = 50', 'Sets the speed of joint moves.'),
        command('emergencyStop|', '', 'Stops the arm at once.'),
        command('setOrigin|', '', 'Counts places from where the tool is now.'),
        command('setRelativePosition|', PLACE, 'Says at which place the tool is now.'),
        reading('getAxisPosition|', 'axis: axisType', 'Where the tool is along an axis.'),
        reading('getJointValue|', 'joint: count = 1', 'The sensor value of a joint.'),
      ],
    ),
  ],
};
