import { type BlockArgs, type BlockUtility, VirtualMachine } from '@pelmora/blockvm';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { PRINTCONSOLECONTROLLER } from '../../controls/console';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { OrvaneDibbitPelloSensors } from '../../HardwareInterface/controllers/OrvaneDibbitPelloSensors';
import { DeviceConnectionState } from '../../HardwareInterface/types/HWEnums';
import { type DibbitRobot, OrvaneDibbitBlocks } from './OrvaneDibbitBlocks';

/** Notes what it is told, and does it at once. */
function noteTaker() {
  const lines: string[] = [];
  const sensorValues = new OrvaneDibbitPelloSensors();
  sensorValues.reset();
  const robot = new Proxy({ sensorValues } as unknown as DibbitRobot, {
    // A command notes its line during the call itself, before anyone awaits it, so commands that
    // the blocks send without waiting are noted too. The trim drops the blank that a command
    // without arguments, such as driveStop, would leave.
    get: (target, name) =>
      name === 'sensorValues'
        ? target.sensorValues
        : async (...args: unknown[]) => void lines.push(`${String(name)} ${args.join(' ')}`.trim()),
  });
  return { lines, robot, sensorValues };
}

let { lines, robot, sensorValues } = noteTaker();
let vm: VirtualMachine;
let dibbit: OrvaneDibbitBlocks;
/**
 * Looks dibbit up at the time of the call, so a test may put another one in its place. An opcode
 * without a primitive gives undefined instead of throwing.
 */
const run = (opcode: string, args: BlockArgs = {}) =>
  dibbit.primitives[`dibbit_${opcode}`]?.(args, { stackFrame: {} } as BlockUtility);

beforeEach(() => {
  ({ lines, robot, sensorValues } = noteTaker());
  vm = new VirtualMachine();
  dibbit = new OrvaneDibbitBlocks(vm.runtime, robot, Promise.resolve(DeviceConnectionState.Connected));
  PRINTCONSOLECONTROLLER.clearConsoleNow();
});

describe('moves, acts and lights', () => {
  // A step is 78 mm, so 2 steps are 156. Heading -30 wraps to 330, and 1 / 0 has no remainder by
  // 360 and ends as 0. Seconds become milliseconds, held between 0 and 1000000000.
  it.each([
    ['drivetrain_drive', { DIRECTION: 'rev' }, 'drive -75'],
    ['drivetrain_drive_for', { DIRECTION: 'fwd', AMOUNT: 2, UNITS: 'step' }, 'driveFor 156 75'],
    ['drivetrain_drive_for', { DIRECTION: 'rev', AMOUNT: '100', UNITS: 'mm' }, 'driveFor -100 75'],
    // 1 divided by 0: on and on, in a number that the robot can read.
    ['drivetrain_drive_for', { DIRECTION: 'rev', AMOUNT: 1 / 0, UNITS: 'step' }, 'driveFor -1000000000 75'],
    ['drivetrain_drive_until', { DIRECTION: 'fwd', OBSTACLES: 'line' }, 'driveUntil 7 75'],
    ['drivetrain_stop_driving', {}, 'driveStop'],
    ['drivetrain_turn', { TURNDIRECTION: 'left' }, 'turn -75'],
    ['drivetrain_turn_for', { TURNDIRECTION: 'left', AMOUNT: 90 }, 'turnFor -90 75'],
    ['drivetrain_set_drive_heading', { HEADING: -30 }, 'setHeading 330'],
    ['drivetrain_set_drive_heading', { HEADING: 1 / 0 }, 'setHeading 0'],
    ['drivetrain_set_drive_timeout', { TIMEOUT: 2.5 }, 'setTimeout 2500'],
    ['drivetrain_set_drive_timeout', { TIMEOUT: -3 }, 'setTimeout 0'],
    ['drivetrain_set_drive_timeout', { TIMEOUT: 1e21 }, 'setTimeout 1000000000'],
    ['looks_set_led_color', { COLOR: 'PURPLE' }, 'glow 6'],
    ['looks_set_led_color', { COLOR: 'off' }, 'glow 0'],
    ['act_act', { ACT: 'happy' }, 'act 3'],
    ['sounds_play_sound', { SOUND: 'doorbell' }, 'playSound 2'],
    ['sensing_eye_set_light_on', { MODE: 'on' }, 'setSensorLed 100'],
    ['sensing_eye_set_light_power', { POWER: 120 }, 'setSensorLed 100'],
  ])('%s with %j sends "%s"', async (opcode, args, line) => {
    await run(opcode, args);
    // The whole list is compared, so a second command, or one sent while the blocks were built,
    // would fail the row.
    expect(lines).toEqual([line]);
  });

  // Wanted heading, rotation now, rotation sent. Rotation counts whole turns: 710 is heading 350,
  // and 20 degrees more reach heading 10 at 730. From 0, heading 181 is nearer backwards, at -179,
  // while exactly half a turn goes to +180.
  it.each([
    [10, 710, 730],
    [0, -30, 0],
    [181, 0, -179],
    [180, 0, 180],
    [-90, 0, -90],
  ])('turns the shorter way to heading %i from %i', async (wanted, absHeading, target) => {
    sensorValues.drivetrain.absHeading = absHeading;
    await run('drivetrain_turn_to_heading', { HEADING: wanted });
    expect(lines).toEqual([`turnTo ${target} 75`]);
  });

  it('counts from a new heading before the robot has reported it', async () => {
    sensorValues.drivetrain.absHeading = 350;
    await run('drivetrain_set_drive_heading', { HEADING: 0 });
    // Counted from the old 350, this turn would go to 450.
    await run('drivetrain_turn_to_heading', { HEADING: 90 });
    expect(lines.at(-1)).toBe('turnTo 90 75');
  });

  it.each(['drive', 'turn'])(
    '%s and stop can be asked for before the robot has reported them',
    async (move) => {
      const names = ['is_moving', 'is_done', 'velocity'];
      const answers = () => names.map((name) => run(`sensing_drive_${name}`));
      await run(`drivetrain_${move}`, { DIRECTION: 'rev', TURNDIRECTION: 'left' });
      expect(answers()).toEqual([true, false, -75]);
      await run('drivetrain_stop_driving');
      expect(answers()).toEqual([false, true, 0]);
    },
  );

  it('take the velocity that the program has set, until the next run', async () => {
    run('drivetrain_set_drive_velocity', { VELOCITY: 20 });
    run('drivetrain_set_turn_velocity', { VELOCITY: 30 });
    await run('drivetrain_drive', { DIRECTION: 'rev' });
    await run('drivetrain_turn', { TURNDIRECTION: 'right' });
    vm.projectStart();
    await run('drivetrain_drive', { DIRECTION: 'fwd' });
    expect(lines).toEqual(['drive -20', 'turn 30', 'drive 75']);
  });

  it('give up long moves only in the run that asks for it', async () => {
    await run('drivetrain_set_drive_timeout', { TIMEOUT: 1 });
    vm.projectStart();
    // The second start sends nothing, because the first has already taken the timeout back.
    vm.projectStart();
    expect(lines).toEqual(['setTimeout 1000', 'setTimeout 0']);
  });

  it('do not wait for a robot that stands still at speed 0', async () => {
    run('drivetrain_set_drive_velocity', { VELOCITY: 0 });
    // -5 is held at 0, so neither velocity lets a move out.
    run('drivetrain_set_turn_velocity', { VELOCITY: -5 });
    await run('drivetrain_drive_for', { DIRECTION: 'fwd', AMOUNT: 1, UNITS: 'step' });
    await run('drivetrain_turn_for', { TURNDIRECTION: 'left', AMOUNT: 90 });
    await run('drivetrain_turn_to_heading', { HEADING: 90 });
    expect(lines).toEqual([]);
  });

  it('end their block also when the robot refuses', async () => {
    // The spread copies only sensorValues, the one key that the proxied object really has, so
    // drive is this robot's only command.
    robot = { ...robot, drive: () => Promise.reject(new Error('refused')) };
    dibbit = new OrvaneDibbitBlocks(vm.runtime, robot, Promise.resolve(undefined));
    await expect(run('drivetrain_drive', { DIRECTION: 'fwd' })).resolves.toBeUndefined();
  });
});

it('reports a crash once, and none from before the start', () => {
  sensorValues.imu.crash = true;
  expect([run('sensing_crash'), run('sensing_crash')]).toEqual([true, false]);
  sensorValues.imu.crash = true;
  vm.projectStart();
  expect(run('sensing_crash')).toBe(false);
});

it('answers 0 and false before the robot has reported', () => {
  sensorValues.drivetrain.absHeading = Number.NaN;
  sensorValues.drivetrain.velocity = Number.NaN;
  // Done and moving are both false: without a reading, one is not simply the opposite of the
  // other.
  expect(['is_done', 'is_moving', 'heading', 'velocity'].map((name) => run(`sensing_drive_${name}`))).toEqual(
    [false, false, 0, 0],
  );
});

describe('the console', () => {
  it.each([
    [undefined, undefined, 'undefined'],
    [3, undefined, '3.000000'],
    [Math.PI, '2', '3.14'],
    [2.5, '0', '3'],
    [true, undefined, 'TRUE'],
    ['007', undefined, '007'],
  ])('prints %j with precision %j as %s', (value, precision, text) => {
    // Replaces the precision of 2 that the constructor has set. With undefined, numbers get six
    // decimals.
    dibbit.printPrecision = precision;
    run('console_print', { DATA: value });
    expect(PRINTCONSOLECONTROLLER.consoleToString()).toBe(text);
  });

  it('gets a pause in a burst of new lines', () => {
    vi.useFakeTimers({ now: 1000 });
    dibbit = new OrvaneDibbitBlocks(vm.runtime, robot, Promise.resolve(undefined));
    vi.advanceTimersByTime(100);
    // The fake clock stands still during these 24 calls, so the pauses are only looked at, not
    // awaited.
    const pauses = Array.from({ length: 24 }, () => run('console_next_row'));
    vi.useRealTimers();
    expect(pauses.flatMap((pause, index) => (pause ? [index + 1] : []))).toEqual([12, 23]);
  });
});

it('tells the time in whole milliseconds, so that a text that holds it can be read', () => {
  const clock = vi.spyOn(performance, 'now').mockReturnValue(1000.1);
  run('sensing_reset_timer');
  // The difference is 6498.4984 ms, which must come out as 6.498 without its long tail.
  clock.mockReturnValue(7498.5984);
  const seconds = run('sensing_timer_value');
  clock.mockRestore();
  expect(String(seconds)).toBe('6.498');
});

it('is ready when the robot was there before, and while it stays', async () => {
  // The connection state arrives by a promise, so its handler needs a turn before isReady is
  // looked at.
  await Promise.resolve();
  expect(dibbit.isReady).toBe(true);
  GlobalEventSystem.fireEvent('HWInterface.ConnectionStateChange', DeviceConnectionState.Disconnected);
  expect(dibbit.isReady).toBe(false);
});
