// @vitest-environment jsdom
import { keldaApi } from '@pelmora/robot-api/kelda';
import { miboApiOf } from '@pelmora/robot-api/mibo';
import { torraApi } from '@pelmora/robot-api/torra';
import { RerozIonfigManager } from '@pelmora/robot-config';
import { expect, test, vi } from 'vitest';
import { cppErrors } from '../../tests/judges/cpp';
import { openProgram } from '../../tests/judges/openProgram';
import { ruffErrors } from '../../tests/judges/python';
import { addDevice, emptyRobot } from '../../tests/robots/configured';
import { Actions } from '../flux';
import { genKeldaCode, runKeldaCode } from './kelda';
import { genMiboCode } from './mibo';
import { genTorraCode } from './torra';

/**
 * Generates programs for configured robots of three product lines and hands them to the C++ and
 * Python judges. The table pairs each line's generator with the API its program is judged against,
 * which for Mibo is that of the second generation. The last test goes through Kelda's run entry
 * instead, which answers nothing and shows an alert when there is no program.
 */
const lines = {
  Kelda: { generate: genKeldaCode, api: keldaApi },
  Torra: { generate: genTorraCode, api: torraApi },
  Mibo: { generate: genMiboCode, api: miboApiOf('Second') },
};

/**
 * Gives each button pair the same device, so the robot needs one called Lift before its program is
 * generated.
 */
const everyPair = Object.fromEntries(
  ['left', 'right', 'upDown', 'xB', 'e', 'f', 'l3r3'].map((key) => [key, 'Lift']),
);

test.each([
  ['Kelda', 'Drivetrain4', 'gps', 'tank'],
  ['Kelda', 'Drivetrain2', 'threewire', 'arcadel'],
  ['Torra', 'Drivetrain4', 'none', 'arcader'],
  ['Torra', 'Drivetrain2', 'gps', 'splitRight'],
  ['Mibo', 'Drivetrain', 'smart', 'tank'],
] as const)(
  '%s: a %s with the gyro "%s", driven as "%s" and with all buttons in use, compiles',
  async (line, type, gyroType, drive) => {
    await emptyRobot(line);
    // Drivetrain4 takes five ports and the other types three. Lift then gets 6 and 7, so no two
    // devices share a port.
    addDevice(type, type === 'Drivetrain4' ? [1, 2, 3, 4, 5] : [1, 2, 5], { setting: { gyroType } });
    addDevice('MotorGroup', [6, 7], { name: 'Lift' });
    for (const name of line === 'Kelda' ? ['Controller1', 'Controller2'] : [undefined]) {
      addDevice('Controller', [], { name, setting: { drive, ...everyPair } });
    }
    openProgram();
    const { generate, api } = lines[line];
    const cpp = generate(false, 'cpp');
    expect(cpp).toContain(RerozIonfigManager.getRemoteControllerCode('cpp')?.start);
    // The two leading spaces match an indented call, not a definition at the margin. Without a
    // gyro the call must be absent.
    expect(cpp.includes('  calibrateDrivetrain();')).toBe(gyroType !== 'none');
    expect(await cppErrors(cpp, api)).toEqual([]);
    expect(ruffErrors(generate(false, 'python'), api)).toEqual([]);
  },
);

test('a device that a file left without a port is kept, and named when the program is asked for', async () => {
  await emptyRobot('Kelda');
  const lift = addDevice('Motor', [0], { name: 'Lift' });
  openProgram();
  const alert = vi.spyOn(Actions, 'showAlertMessage').mockImplementation(() => {});
  expect(runKeldaCode()).toBeUndefined();
  expect(alert.mock.calls[0]?.[0]).toContain('Lift');
  // Changes the device that the configuration already holds, so the next run sees port 3 without
  // opening the program again.
  lift.port = [3];
  expect(runKeldaCode()).toContain('PORT3');
});
