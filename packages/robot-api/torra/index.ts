/** The library of the education controller, with the workcell that it can drive. */
import { brain, brainButton, brainButtons, handheld, screen } from '../controllers/brain';
import { ofLargeControllers } from '../controllers/family';
import { pneumatic } from '../controllers/motion';
import { threeWirePorts } from '../controllers/threeWire';
import { controllerIds, cylinders, ports } from '../controllers/units';
import { armConsole, workcell } from '../controllers/workcell';
import { robotApi } from '../define';

export const torraApi = robotApi(
  ['orvane', 'wendal'],
  ...ofLargeControllers,
  workcell('Arm1|arm1', 'SignalTower1|signal_tower_1'),
  {
    enums: [ports(10), cylinders(4), controllerIds('primary')],
    classes: [
      screen(),
      brainButton('Brain.buttonCheck|brain.buttonCheck'),
      // Print blocks that were copied from a program for the arm work here too.
      ...brain(threeWirePorts, ...brainButtons('Left', 'Right', 'Check'), ...armConsole(true)),
      ...handheld({
        names: ['Controller', 'controller'],
        buttons: ['A', 'B', 'Up', 'Down', 'L1', 'L2', 'L3', 'R1', 'R2', 'R3'],
        axes: ['1', '2', '3', '4'],
        constructors: ['id?: controllerType'],
      }),
      pneumatic,
    ],
  },
);
