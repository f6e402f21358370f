import { GyroTypes } from '@pelmora/robot-config';
import { expect, test } from 'vitest';
import { addDevice, emptyRobot } from '../../../tests/robots/configured';
import { programInfo } from './programInfo';

test('the brain hears of each device at its own kind of port, and of each handheld controller by its part', async () => {
  await emptyRobot('Kelda');
  addDevice('Drivetrain2', [1, 6, 3], { name: 'Drivetrain', setting: { gyroType: GyroTypes.threewire } });
  addDevice('Motor', [3], { name: 'Claw' });
  addDevice('Controller', [], { setting: { id: 'partner' } });
  const { ports, triports, controller1, controller2 } = programInfo(0, 'Claw', 'cpp');
  expect(ports).toEqual([
    { port: 1, label: 'Drivetrain' },
    { port: 6, label: 'Drivetrain' },
    { port: 3, label: 'Claw' },
  ]);
  expect(triports).toEqual([{ port: 22, subport: 2, label: 'Drivetrain' }]);
  expect([controller1, controller2]).toMatchObject([undefined, { id: 'partner' }]);
});
