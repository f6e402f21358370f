import { expect, it } from 'vitest';
import { NoBrainConnectedError } from '../../types/HWErrors';
import { LiveChannel } from './LiveChannel';

function connect() {
  const robot = { isThere: true, heard: [] as number[][] };
  const channel = new LiveChannel({
    isConnected: () => robot.isThere,
    async write(bytes) {
      if (!robot.isThere) throw new Error('out of reach');
      robot.heard.push([...bytes]);
    },
  });
  return { robot, channel };
}

it.each([
  ['its acknowledgement', [0x51, 0, 0, 0], true],
  ['a refusal', [0x51, 0, 0, 1], false],
  ['the acknowledgement of another request', [0x21, 0, 0, 0], false],
])('a port is configured with the usual limits, and %s ends the wait', async (_, report, isTaken) => {
  const { robot, channel } = connect();
  const answer = channel.setConfigForPort(1, 2, 3);
  channel.receive(Uint8Array.from(report));
  expect([await answer, robot.heard]).toEqual([isTaken, [[0x51, 0, 0, 1, 2, 3, 66, 0xee, 2]]]);
});

it('ports that are configured in one breath each get their own answer', async () => {
  const { channel } = connect();
  const answers = [1, 2].map((port) => channel.setConfigForPort(port, 2, 3));
  for (const acknowledgement of [0, 1]) channel.receive(Uint8Array.of(0x51, 0, 0, acknowledgement));
  expect(await Promise.all(answers)).toEqual([true, false]);
});

it('without a robot requests are refused, and controller values fail on their way', async () => {
  const { robot, channel } = connect();
  robot.isThere = false;
  await expect(channel.clearPortEvents(1)).rejects.toThrow(NoBrainConnectedError);
  await expect(channel.setEyeSensorMode(1)).rejects.toThrow(NoBrainConnectedError);
  await expect(channel.sendControllerValues(0, 0, 0, 0, [])).rejects.toThrow(
    'error sending command to device',
  );
});
