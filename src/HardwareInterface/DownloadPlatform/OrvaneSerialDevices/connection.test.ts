import {
  NoAdminPortConnectedError,
  NoBrainConnectedError,
  WebSerialUnsupportedError,
} from '@pelmora/device-vocabulary';
import { describe, expect, test } from 'vitest';
import { outcome, pass } from '../../../../tests/clock';
import { StandInArm } from '../../../../tests/controllers/arm';
import { Brain } from '../../../../tests/controllers/brain';
import { textBytes } from '../../../../tests/controllers/wire';
import { OrvaneConnectionMethod } from '../../types/HWEnums';
import { OrvaneSerialDeviceConnectionStates as State } from '../../types/SerialDeviceEnums';
import { OrvaneSerialDeviceKelda } from './OrvaneSerialDeviceKelda';
import { OrvaneSerialDeviceWendal } from './OrvaneSerialDeviceWendal';
import { connect, plugIn, plugInto } from './testDevice';

const { Connecting, Connected, Disconnected } = State;
const bytes = (text: string) => new TextEncoder().encode(text);
const program = { name: 'Drive', slot: 0, language: 'cpp' } as const;

describe('a brain on its cable', () => {
  test.each(['Kelda', 'Torra', 'Mibo2'] as const)(
    '%s tells who it is, and is forgotten when unplugged',
    async (type) => {
      const { device, brain, states } = await connect({ type, name: 'Zoë', firmware: [1, 2, 3, 4] });
      expect(device.getRobotInfo()).toMatchObject({
        deviceType: type,
        name: 'Zoë',
        team: '4711',
        battery: 87,
        serial: 0x1234abcd,
        isBrainConnected: true,
        brainVersion: { major: 1, minor: 2, build: 3, beta: 4 },
      });
      await outcome(device.openConnectionUserPort());
      brain.unplug();
      await pass(10);
      expect(states).toEqual([Connecting, Connected, Disconnected]);
      expect(device.connectionStateUserPort).toBe(Disconnected);
      expect(device.getRobotInfo()).toMatchObject({ isBrainConnected: false, brainVersion: null });
      await expect(device.stop()).rejects.toThrow(NoBrainConnectedError);
    },
  );

  test('among the granted ports the admin port is found, though the user port comes first and talks', async () => {
    const { device, brain, states, heard } = plugIn({ granted: true, userPortFirst: true });
    const chatter = setInterval(() => brain.print('left: 12, right: 13\n'), 50);
    await outcome(device.openEstablishedConnection());
    clearInterval(chatter);
    expect(states).not.toContain(Disconnected);
    expect(device.deviceName).toBe('Robo');
    await pass(10);
    await outcome(device.openEstablishedConnectionUserPort());
    brain.print('hello');
    await pass(10);
    expect(heard.output).toBe('hello');
  });

  test("the workcell's arm, granted first, is taken neither for the brain nor for its console", async () => {
    const { device, brain, browser } = plugIn({ type: 'Torra', granted: true, unplugged: true });
    browser.attach(new StandInArm({}));
    brain.plug();
    await outcome(device.openEstablishedConnection());
    await outcome(device.openEstablishedConnectionUserPort());
    expect(browser.ports.filter((port) => port.writable).map(({ line }) => line)).toEqual([
      brain.admin,
      brain.user,
    ]);
  });

  test('with nothing granted, nothing chosen or the wrong port chosen, it ends as disconnected', async () => {
    const { device, browser, states } = plugIn({ userPortFirst: true });
    await outcome(device.openEstablishedConnection());
    browser.dismissals = 1;
    await expect(outcome(device.openConnection())).rejects.toThrow('No device selected');
    await outcome(device.openConnection());
    expect(states).toEqual([Disconnected, Disconnected, Connecting, Disconnected]);
    await expect(device.openConnectionUserPort()).rejects.toThrow(NoAdminPortConnectedError);
  });

  test('a user port that was never granted does not stay connecting', async () => {
    const { device } = await connect();
    await outcome(device.openEstablishedConnectionUserPort());
    expect(device.connectionStateUserPort).toBe(Disconnected);
  });

  test('it hears again after a read error, and can be closed and opened again', async () => {
    const { device, browser } = await connect();
    browser.ports[0]!.loseAByte();
    expect(await outcome(device.setBrainName('Ada'))).toBe('Ada');
    await outcome(device.closeConnection());
    await outcome(device.openEstablishedConnection());
    expect(device.isConnected).toBe(true);
  });

  test('a name that is refused answers the empty text and keeps the old one', async () => {
    const { device, brain } = await connect();
    brain.trouble('SYS_KV_SAVE', 'refuse');
    expect(await outcome(device.setBrainName('Ada'))).toBe('');
    brain.trouble('SYS_KV_LOAD', 'refuse');
    expect(await outcome(device.getBrainName())).toBeUndefined();
    expect(device.deviceName).toBe('Robo');
  });

  test('a late reply never answers the next request', async () => {
    const { device, brain } = await connect();
    brain.trouble('SYS_KV_LOAD', 1500);
    expect(await outcome(device.getBrainName())).toBeUndefined();
    expect(await outcome(device.getBrainTeamNumber())).toBe('4711');
    brain.trouble('SYS_KV_LOAD', 'silence');
    expect(await outcome(Promise.all([device.getBrainTeamNumber(), device.getBrainName()]))).toEqual([
      undefined,
      'Robo',
    ]);
  });

  test('a brain that misses the first question is asked once more, however its port was opened', async () => {
    for (const options of [{ desktop: true }, { granted: true }, {}]) {
      const { device, brain } = plugIn({ ...options, unplugged: true });
      brain.trouble('SYSTEM_VERSION', 'silence');
      brain.plug();
      if (!('desktop' in options)) {
        await outcome('granted' in options ? device.openEstablishedConnection() : device.openConnection());
      }
      await pass(1500);
      expect([options, device.isConnected]).toEqual([options, true]);
    }
  });

  test.each([
    ['SYS_FLAGS', ['', '0000', 0]],
    ['SYS_KV_LOAD', ['', '34', 2]],
    ['SYS_STATUS', ['Blue', '34', 0]],
  ] as const)('the next brain is not taken for the last one when its %s is lost', async (lost, known) => {
    const { device, brain, browser } = await connect({ name: 'Red', team: '12', serial: 1 });
    brain.unplug();
    await pass(10);
    const next = new Brain('Kelda', { name: 'Blue', team: '34', serial: 2 });
    next.trouble(lost, 'silence');
    browser.attach(next);
    await outcome(device.openConnection());
    const { name, team, serial } = device.getRobotInfo();
    expect([name, team, serial]).toEqual(known);
  });

  test('a host without serial ports refuses', async () => {
    await expect(new OrvaneSerialDeviceKelda(() => undefined).openConnection()).rejects.toThrow(
      WebSerialUnsupportedError,
    );
  });
});

describe('the desktop shell', () => {
  test('connects both ports by itself, also of a device that is not the first of the filters', async () => {
    const { device, brain, handheld, heard, states } = plugIn({ type: 'Torra', desktop: true, handheld: {} });
    await pass(500);
    expect([device.deviceType, device.connectionStateUserPort]).toEqual(['TorraController', Connected]);
    brain.print('hi');
    await pass(20);
    expect(heard.output).toBe('hi');
    handheld!.unplug();
    await pass(20);
    expect(states).toEqual([Connecting, Connected, Disconnected]);
  });

  test('a brain that fell silent is found again with its cable still in', async () => {
    const { device, brain } = plugIn({ desktop: true });
    await pass(500);
    brain.isHung = true;
    await outcome(Promise.all([1, 2, 3].map(() => device.isProjectRunning())));
    await pass(50);
    expect(device.isConnected).toBe(false);
    brain.isHung = false;
    await outcome(device.openEstablishedConnection());
    await outcome(device.openEstablishedConnectionUserPort());
    expect([device.deviceName, device.connectionStateUserPort]).toEqual(['Robo', Connected]);
  });

  test('a second brain waits until the first is gone', async () => {
    const { device, brain, desktop } = plugIn({ desktop: true });
    desktop.attach(new Brain('Kelda', { name: 'Second' }));
    await pass(500);
    expect(device.deviceName).toBe('Robo');
    brain.unplug();
    await pass(500);
    expect([device.isConnected, device.deviceName, device.connectionStateUserPort]).toEqual([
      true,
      'Second',
      Connected,
    ]);
  });
});

describe('a handheld controller', () => {
  test('follows its link to the brain', async () => {
    const { device, handheld } = await connect({
      type: 'Mibo2',
      handheld: { link: 'noBrain', radio: [1, 0, 7, 0] },
    });
    const reports: unknown[] = [];
    device.on('deviceInfoUpdated', (info) => reports.push(info));
    expect(device.getRobotInfo()).toMatchObject({ isBrainConnected: false, radioVersion: { build: 7 } });
    handheld!.link = 'tethered';
    await pass(2500);
    expect(reports.at(-1)).toMatchObject({
      isBrainConnected: true,
      name: 'Robo',
      brainVersion: { minor: 1 },
      connectionType: OrvaneConnectionMethod.RC_Tethered,
    });
    handheld!.link = 'noBrain';
    await pass(2500);
    expect(reports.at(-1)).toMatchObject({ isBrainConnected: false, brainVersion: null });
  });

  test("Kelda's carries output and input in its polls, also after a failed request; Stop gets through at once", async () => {
    const { device, brain, handheld, heard } = await connect({ handheld: {} });
    await outcome(device.downloadProgram(bytes('image'), program));
    await expect(outcome(device.play(5))).rejects.toThrow();
    await outcome(device.play(0));
    const long = 'abcdefghij'.repeat(60);
    brain.print(long);
    await outcome(device.writeDataUserPort(bytes(long)));
    brain.print('!');
    await pass(300);
    expect([heard.output, brain.typed]).toEqual([`${long}!`, long]);

    handheld!.trouble('USER_READ', 30);
    await pass(100);
    const asked = Date.now();
    await outcome(device.stop());
    expect(Date.now() - asked).toBeLessThan(50);
    expect(brain.running).toBeUndefined();
  });

  test('a start that waits for a poll does not go out after a Stop', async () => {
    const { device, brain, handheld } = await connect({ handheld: {} });
    await outcome(device.downloadProgram(bytes('image'), program));
    handheld!.trouble('USER_READ', 500);
    await pass(150);
    await outcome(Promise.all([device.play(0), device.stop()]));
    expect(brain.running).toBeUndefined();
  });

  test('a brain before 1.0.6 is not asked for output', async () => {
    const { handheld } = await connect({ handheld: {}, firmware: [1, 0, 5, 0] });
    await pass(500);
    expect(handheld!.log).not.toContain('USER_READ');
  });
});

describe('the arm', () => {
  test.each([
    ['Wendal', ['1', '2'], 'ok'],
    ['Torra', ['brain', '0'], ''],
  ] as const)('%s on its user port', async (type, events, received) => {
    const { device, brain } = plugInto(OrvaneSerialDeviceWendal, { type, userPortFirst: true });
    const seen: string[] = [];
    let text = '';
    device.on('connectionStateChangeUser', (state) => seen.push(`${state}`));
    device.on('brainConnected', () => seen.push('brain'));
    device.onRXDataUser = (chunk) => {
      text += String.fromCharCode(...chunk);
    };
    await outcome(device.openConnectionUser());
    brain.user.say(textBytes('ok'));
    await pass(10);
    expect([seen, text]).toEqual([events, received]);
  });

  test('another product is closed again, and no grant means disconnected', async () => {
    const { device, browser } = plugInto(OrvaneSerialDeviceWendal, { type: 'Kelda' });
    await outcome(device.openEstablishedConnectionUser());
    expect(device.isConnectingUser).toBe(false);
    browser.serial.requestPort = async () => browser.ports[0]!;
    await outcome(device.openConnectionUser());
    expect([device.isConnectedUser, browser.ports[0]!.writable]).toEqual([false, null]);
  });
});
