import { expect, test, vi } from 'vitest';
import { runPythonOn } from '../../../../tests/controllers/python';
import { plugIn } from './testDevice';

const code = `from orvane import *
motor = Motor(Ports.PORT1)
motor.spin(FORWARD)
print("Hello,", input("Name? "))
print(missing)
`;

test('a Python program goes down the cable, and its question, its answer and its error come back', async () => {
  const { device, brain, heard } = plugIn();
  vi.useRealTimers();
  const calls = runPythonOn(brain);
  await device.openConnection();
  await device.openConnectionUserPort();
  await device.downloadProgram(new TextEncoder().encode(code), {
    name: 'Hello',
    slot: 0,
    language: 'python',
  });
  await device.play(0);
  await vi.waitFor(() => expect(heard.output).toContain('Name? '), 25_000);
  await device.writeDataUserPort(new TextEncoder().encode('Zoë\r'));
  await vi.waitFor(() => expect(heard.output).toMatch(/Hello, Zoë\r\nTraceback.*line 5.*NameError/s), 5000);
  expect(calls).toContain('Motor.spin(FORWARD)');
  expect(await device.isProjectRunning()).toBe(false);
});
