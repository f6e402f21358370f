/*
 * Runs the small robot's controller against a simulated robot from `connectRobot` and compares
 * what the robot was sent, and how it moved, with what the calls promised. Tests start operations,
 * move time on with `pass` or wait through `outcome`, then read `robot.log`, `robot.body` or the
 * controller's sensor values. Faults are set on the robot beforehand, as lost answers, refused
 * commands or a dropped link. The order of calls within a test matters, since most of them check
 * what one call does to another that is still queued or waiting.
 */
import { expect, test, vi } from 'vitest';
import { outcome, pass } from '../../../tests/clock';
import { connectRobot } from '../../../tests/robots/connected';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import type { SmallRobotStatus } from '../PelloDibbit/status';
import {
  orvaneAct,
  orvaneAxis,
  orvaneColorType,
  orvaneDibbitButtons,
  orvaneObstacles,
  orvaneSounds,
} from '../types/HWEnums';

/**
 * Notes how a promise ends without waiting for it, so a test can read `is` while a move is still
 * under way. As both outcomes are handled, a failing call does not surface as an unhandled
 * rejection.
 */
const settled = (promise: Promise<unknown>) => {
  const state = { is: 'pending' };
  promise.then(
    () => {
      state.is = 'done';
    },
    () => {
      state.is = 'failed';
    },
  );
  return state;
};

test('every operation writes its line, in the order of the calls', async () => {
  const { robot, controller } = await connectRobot();
  // Building the array makes all the calls at once, before any is awaited, so the order in the log
  // comes from the queue. Halves round upwards: 49.5 is written as 50 but -49.5 as -49, and -0.4
  // must come out as 0 without a sign.
  const calls: [Promise<void>, string | string[]][] = [
    [controller.setVelocity(49.5), 'SET_VELOCITY 50'],
    [controller.setTurnRate(20), 'SET_TURNRATE 20'],
    [controller.setHeading(90), 'RESET_HEADING 90'],
    [controller.setTimeout(2500), 'SET_TIMEOUT 2500'],
    [controller.resetPos(3), 'RESET_POS 3'],
    [controller.drive(-49.5), 'DRIVE -49'],
    [controller.drive(-0.4), 'DRIVE 0'],
    [controller.turn(-75), ['(clear port 4)', 'TURN -75']],
    [controller.driveStop(), 'DRIVE_STOP'],
    [controller.glow(6), 'GLOW 6'],
    [controller.playSound(orvaneSounds.DOORBELL), 'PLAY_SOUND 2'],
    [controller.setSensorLed(100), 'SET_SENSOR_LED 100'],
    [controller.setFloorLed(0), 'SET_FLOOR_LED 0'],
    [controller.driveFor(-10, 75), 'DRIVE_FOR -10 75'],
  ];
  await outcome(Promise.all(calls.map(([call]) => call)));
  // `flatMap` spreads the two entries that the one call of `turn` leaves in the log.
  expect(robot.log).toEqual(calls.flatMap(([, line]) => line));
});

test('a move ends when the robot has made it, not before', async () => {
  const { robot, controller } = await connectRobot();
  const { y } = robot.body;
  await outcome(controller.driveFor(100, 50));
  expect(robot.isMoving).toBe(false);
  expect(y - robot.body.y).toBeCloseTo(100, 0);
  await outcome(controller.turnFor(-90, 50));
  await pass(100);
  // The same direction in two forms: `absHeading` keeps the sign of the turn, while `heading` runs
  // from 0 round the circle, so -90 reads 360 - 90 = 270.
  expect(controller.sensorValues.drivetrain).toMatchObject({ absHeading: -90, heading: 270, isDone: true });
  await outcome(controller.turnTo(90, 50));
  expect(robot.heading).toBeCloseTo(90, 0);
  await outcome(controller.act(orvaneAct.HAPPY));
  expect(robot.mood).toBe('happy');
});

test('other lines go out while a move waits, and a newer move ends the older one', async () => {
  const { robot, controller } = await connectRobot();
  const untilCrash = settled(controller.driveUntil(orvaneObstacles.CRASH, 20));
  // The light gets through because `send` calls `postSend` as soon as the line is answered, which
  // frees the queue while `driveUntil` goes on waiting for its slot.
  await outcome(controller.glow(2));
  await pass(500);
  expect([robot.glow, untilCrash.is]).toEqual(['green', 'pending']);
  robot.crash();
  await pass(20);
  expect(untilCrash.is).toBe('done');

  const far = settled(controller.driveFor(400, 10));
  await pass(300);
  // The new move takes over the drivetrain's slot, and `send` resolves whoever waited there. The
  // older call therefore ends as done, not as failed.
  await outcome(controller.turnFor(45, 75));
  expect(far.is).toBe('done');
  const again = settled(controller.driveFor(400, 10));
  await pass(300);
  // `drive` itself waits for no report, but DRIVE is counted on the drivetrain's slot too, so it
  // also ends the waiting move.
  await outcome(controller.drive(10));
  expect(again.is).toBe('done');
});

test('a light whose answer gets lost is no missed part, and holds up neither the next line nor a stop', async () => {
  const { robot, controller } = await connectRobot();
  const missed = vi.fn();
  GlobalEventSystem.on('HWInterface.CommandRefused', missed);
  robot.answersToLose = 1;
  const lost = settled(controller.glow(2));
  const next = settled(controller.glow(3));
  // The second line has to wait until the link gives up on the first answer, which happens between
  // 2500 and 3500 ms. A light has no count to check, so its unknown answer is not treated as a
  // refusal and both calls end well.
  await pass(2500);
  expect([lost.is, next.is]).toEqual(['pending', 'pending']);
  await pass(1000);
  expect([lost.is, next.is, missed.mock.calls.length]).toEqual(['done', 'done', 0]);

  await outcome(controller.drive(50));
  robot.answersToLose = 1;
  void controller.glow(2).catch(() => {});
  await pass(100);
  // The stop goes straight to the link without taking a turn in `withLink`, so it need not wait
  // for the light's missing answer. END does take its turn, and follows later.
  const stopped = controller.stopScriptEngine().then(() => controller.end());
  await pass(50);
  expect(robot.isMoving).toBe(false);
  await outcome(stopped);
  expect(robot.log.slice(-3)).toEqual(['(stop)', 'END', '(clear port 4)']);
});

test('a move whose answer got lost is still waited for', async () => {
  const { robot, controller } = await connectRobot();
  robot.answersToLose = 1;
  // The answer is unknown, but the robot's reports have counted the move, so `send` goes on to
  // wait for its end. If it returned early, the turn would cut the drive of 400 short and `y`
  // would miss 300.
  await outcome(controller.driveFor(400, 20));
  await outcome(controller.turnFor(90, 75));
  expect(robot.body).toMatchObject({ x: 600, heading: expect.closeTo(90, 0), y: expect.closeTo(300, 0) });
});

test('a line that the robot refuses fails its call', async () => {
  const { robot, controller } = await connectRobot();
  const driving = controller.drive(10);
  await pass(10);
  robot.commandsToRefuse = 1;
  await expect(outcome(Promise.all([driving, controller.driveFor(10, 20)]))).rejects.toThrow('DRIVE_FOR 10');
  await expect(outcome(controller.playSound(77 as orvaneSounds))).rejects.toThrow('PLAY_SOUND 77');
  // A refused line must not block the queue: the error is caught there and the next entry is sent.
  await outcome(controller.playSound(orvaneSounds.HONK));
});

test('stop reaches the robot within 50 ms while four scripts loop, and none of them drives on', async () => {
  const { robot, controller } = await connectRobot();
  let isRunning = true;
  const scripts = [controller.drive, controller.glow, controller.setVelocity, controller.turn].map(
    async (operation) => {
      // The methods were taken off the controller, so `call` gives them back their `this`.
      // Failures are swallowed to keep each loop going until `isRunning` is false.
      while (isRunning) await operation.call(controller, 3).catch(() => {});
    },
  );
  await pass(1000);
  const pressed = Date.now();
  isRunning = false;
  const stopping = (async () => {
    await controller.stopScriptEngine();
    controller.clearMessageQueue();
    await controller.end();
    await controller.setFloorLed(0);
    await controller.stopScriptEngine();
  })();
  await outcome(Promise.all([...scripts, stopping]));
  await pass(100);
  const after = robot.received.filter(({ time }) => time > pressed).map(({ text }) => text);
  const stop = robot.received.find(({ time, text }) => time >= pressed && text === '(stop)');
  // If no stop arrived at all, infinity stands in for its time and the comparison fails.
  expect((stop?.time ?? Number.POSITIVE_INFINITY) - pressed).toBeLessThan(50);
  // Compares everything from the stop onwards, so a single line left over from one of the four
  // loops would fail the test.
  expect(after.slice(after.indexOf('(stop)'))).toEqual([
    '(stop)',
    'END',
    '(clear port 4)',
    'SET_FLOOR_LED 0',
    '(stop)',
  ]);
  expect(robot.isMoving).toBe(false);
});

test('a move that still waits behind an earlier stop does not begin after the next one', async () => {
  const { robot, controller } = await connectRobot({ latency: 40 });
  void controller.stopScriptEngine();
  const move = settled(controller.drive(50));
  // The move has been called but not yet written, because with this latency the first stop is
  // still under way. The second stop must then drop it, which is why no DRIVE appears in the log.
  await pass(10);
  void controller.stopScriptEngine();
  await outcome(controller.glow(2));
  expect(robot.log).toEqual(['(stop)', '(stop)', 'GLOW 2']);
  // Either ending will do, but the call has to settle, or a script awaiting it would hang.
  expect(move.is).not.toBe('pending');
});

test('a clear ends queued calls unwritten, fails waiting ones, and lets the next call through', async () => {
  const { robot, controller } = await connectRobot();
  const waiting = controller.driveUntil(orvaneObstacles.LINE, 10);
  const failure = waiting.catch((error) => ['failed with', error]);
  await pass(200);
  const written = settled(controller.glow(2));
  const queued = [settled(controller.glow(3)), settled(controller.turn(50))];
  // Long enough for GLOW 2 to be written while the two calls after it are still queued, so the
  // clear meets a waiting, a written and two queued calls.
  await pass(1);
  GlobalEventSystem.fireEvent('JSInterpreterEvents.RunStart');
  await outcome(controller.glow(6));
  // The waiting call is rejected with what `cancellation` returns, which is undefined here.
  expect(await failure).toEqual(['failed with', undefined]);
  expect([written.is, ...queued.map(({ is }) => is)]).toEqual(['done', 'done', 'done']);
  expect(robot.log).toEqual(['DRIVE_UNTIL 7 10', 'GLOW 2', 'GLOW 6']);
});

test('losing the robot in the middle of a move fails the move; the robot comes back and works', async () => {
  const { robot, hardware, controller } = await connectRobot();
  const move = settled(controller.driveFor(500, 20));
  await pass(500);
  robot.dropLink(2000);
  await pass(10);
  expect([move.is, hardware.isBrainConnected(), robot.isMoving]).toEqual(['failed', false, false]);
  await expect(outcome(controller.glow(2))).rejects.toMatchObject({ name: 'NoBrainConnectedError' });
  // Outlasts the 2000 ms without a link and leaves time to connect again.
  await pass(4000);
  expect(hardware.isBrainConnected()).toBe(true);
  await outcome(controller.driveFor(50, 50));
});

test('a robot that refuses to stop is let go, and so stops; then it comes back', async () => {
  const { robot, hardware, controller } = await connectRobot();
  await outcome(controller.drive(50));
  robot.commandsToRefuse = 1;
  // Resolves even though the robot refuses, since `stopScriptEngine` does not wait for the link's
  // answer. Only the state after a further 100 ms shows that the robot was let go.
  await controller.stopScriptEngine();
  await pass(100);
  expect([robot.isMoving, hardware.isBrainConnected()]).toEqual([false, false]);
  await pass(2000);
  await outcome(controller.glow(2));
});

test('the app going to the background stops the robot even when ending the run fails', async () => {
  const { robot, controller } = await connectRobot();
  await outcome(controller.drive(50));
  robot.commandsToRefuse = 1;
  GlobalEventSystem.fireEvent('NATIVE.appSuspend');
  await pass(200);
  // END is refused, and the stop must still be written after it.
  expect(robot.log).toEqual(['DRIVE 50', '(refused) END', '(stop)']);
  expect(robot.isMoving).toBe(false);
});

test('the sensor record follows the robot; a crash and a shake count once', async () => {
  const { robot, controller } = await connectRobot({ battery: 64 });
  const { sensorValues } = controller;
  const { imu, eye, gyroSensor } = sensorValues;
  robot.crash();
  robot.shake();
  await pass(300);
  expect([imu.crash, imu.shake]).toEqual([true, true]);
  await imu.clearCrashFlag();
  await outcome(controller.clearShake());
  await pass(300);
  expect([imu.crash, imu.shake]).toEqual([false, false]);

  robot.crash();
  await pass(20);
  const driving = controller.drive(10);
  // Nothing is awaited since the call, so `drive` has to clear the crash flag at once and not when
  // its line is written.
  expect(imu.crash).toBe(false);
  await outcome(driving);

  robot.press('sound');
  robot.body.forcedColor = 'green';
  robot.body.forcedLine = true;
  await pass(300);
  expect(sensorValues).toMatchObject({ button: orvaneDibbitButtons.SOUND, battery: 64, lineDetected: true });
  expect([eye.foundObject, eye.detectsGreen, eye.detectsColor(orvaneColorType.Red)]).toEqual([
    true,
    true,
    false,
  ]);
  expect(gyroSensor.getAcceleration(orvaneAxis.Z)).toBe(1);
  robot.release();
  robot.body.forcedColor = 'none';
  await pass(300);
  expect([sensorValues.button, eye.color, eye.foundObject]).toEqual([0, orvaneColorType.Off, false]);
});

// The robot counts its commands to 127, and then from 0 again.
test.each([0, 127])(
  'after %i moves, a report that is older than the next one does not end it',
  async (moves) => {
    const { controller } = await connectRobot();
    for (let move = 0; move < moves; move++) await outcome(controller.driveFor(move % 2 ? 5 : -5, 100));
    let stale: SmallRobotStatus | undefined;
    // Keeps the last report from before the next move, to be replayed later as one that arrives
    // late.
    const end = GlobalEventSystem.subscribe('HWInterface.PelloStatusUpdate', (status) => {
      stale = status;
    });
    await pass(200);
    end();
    await outcome(controller.driveFor(10, 50));
    const arrived = vi.fn();
    void controller.driveFor(300, 50).then(arrived);
    await pass(100);
    // The replayed report says done, but its count is one behind the count noted for the waiting
    // move. After 127 moves that is 127 against 0: (0 - 127 + 128) % 128 = 1, which is not above
    // 8, so `isNewer` rejects it.
    GlobalEventSystem.fireEvent('HWInterface.PelloStatusUpdate', stale!);
    await pass(5);
    expect(arrived).not.toHaveBeenCalled();
    // The genuine report must still end the move, so the stale one may not have spoilt the counts.
    await pass(20_000);
    expect(arrived).toHaveBeenCalled();
  },
);
