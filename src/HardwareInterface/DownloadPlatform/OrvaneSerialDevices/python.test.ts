import { loadPythonRuntime } from '@pelmora/python-runtime';
import { expect, test } from 'vitest';
import { outcome, until } from '../../../../tests/clock';
import { runPythonOn } from '../../../../tests/controllers/python';
import { plugIn } from './testDevice';

const code = `from orvane import *
motor = Motor(Ports.PORT1)
motor.spin(FORWARD)
print("Hello,", input("Name? "))
print(missing)
`;

test('a Python program goes down the cable, and its question, its answer and its error come back', async () => {
  const python = await loadPythonRuntime();
  const { device, brain, heard } = plugIn();
  const calls = runPythonOn(brain, undefined, async () => python);
  await outcome(device.openConnection());
  await outcome(device.openConnectionUserPort());
  const info = { name: 'Hello', slot: 0, language: 'python' } as const;
  await outcome(device.downloadProgram(new TextEncoder().encode(code), info));
  await outcome(device.play(0));
  await until(() => heard.output.endsWith('Name? '));
  await outcome(device.writeDataUserPort(new TextEncoder().encode('Zoë\r')));
  await until(() => /Hello, Zoë\r\nTraceback.*line 5.*NameError/s.test(heard.output));
  expect(calls).toContain('Motor.spin(FORWARD)');
  expect(await outcome(device.isProjectRunning())).toBe(false);
});
