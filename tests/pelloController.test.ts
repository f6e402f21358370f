/*
 * Runs the robot controller, the remote control session and the JavaScript runner against a
 * simulated robot and checks what reaches it. Commands pass from the controller over the simulated
 * link into robot.log, where entries in brackets stand for something other than a plain command.
 * Time moves only through pass, so each test starts a call, advances the clock and then looks.
 * connectPello hands over a robot that has yet to be set up and calibrated, whereas readyPello
 * gives one that takes commands straight away. Dialogs are read from the shared MODALCONTROL,
 * which has to be emptied between tests.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { appState } from '../src/AppInfo';
import { MODALCONTROL } from '../src/controls/dialogs';
import { GlobalEventSystem } from '../src/GlobalEventSystem';
import { DeviceConnectionState } from '../src/HardwareInterface/types/HWEnums';
import { i18n } from '../src/i18n';
import { loadPelloRunner } from '../src/jsinterpreter';
import { ArrowDirections, createRemoteSession } from '../src/layout/remoteControl/remoteSession';
import { pass } from './clock';
import { addDevice } from './robots/configured';
import { arm, connectPello, readyPello, trundle } from './robots/connectedPello';

// Has to take effect before the imports are loaded, because modules may read the product line at
// that moment.
vi.hoisted(() => {
  Object.assign(import.meta.env, { VITE_PRODUCT_LINE: 'pello' });
});

const shown = () => MODALCONTROL.store.get().dialog?.message;
/**
 * Makes a promise's state readable without awaiting it, since awaiting would block the test that
 * has to move the clock. The state goes from 'waiting' to 'done' or to the error's message. A
 * rejection counts as handled this way.
 */
const settled = (call: Promise<unknown>) => {
  const state = { now: 'waiting' };
  call.then(
    () => Object.assign(state, { now: 'done' }),
    ({ message }: Error) => Object.assign(state, { now: message }),
  );
  return state;
};

// Closes twice: ten seconds let pending timers fire, and an alert that one of them opens must not
// show up in the next test.
afterEach(async () => {
  MODALCONTROL.close();
  await pass(10_000);
  MODALCONTROL.close();
  vi.useRealTimers();
});

describe('a robot that connects', () => {
  test('gets its ports, has its pause and is calibrated before a program begins', async () => {
    const { robot, controller } = await connectPello(trundle);
    const ready = settled(controller.whenReadyForProgram());
    await pass(3000);
    expect(robot.log).toEqual(['(port 1 wheel)', '(port 2 bumper)', '(port 3 magnet)', '(port 4 wheel)']);
    const [first, second] = robot.received;
    // The link needs a pause between messages; at least 25 ms must lie between the first two.
    expect(second!.time - first!.time).toBeGreaterThanOrEqual(25);
    expect([shown(), ready.now]).toEqual([i18n.t('Calibrating Pello'), 'waiting']);
    await pass(5000);
    // Skips the four port lines. Calibration comes after them and ends with the heading set to 0;
    // only then is the robot ready.
    expect(robot.log.slice(4)).toEqual(['CAL_GYRO', 'SET_HEADING 0']);
    expect([shown(), ready.now]).toEqual([undefined, 'done']);
  });

  test('whose calibration hangs is given up after seven seconds', async () => {
    const { robot } = await connectPello(trundle);
    // Set before calibration begins, and far longer than the limit. The two looks, at 6.9 and 7.5
    // seconds after connecting, enclose the moment of giving up.
    robot.gyroTime = 60_000;
    await pass(6900);
    expect(shown()).toBe(i18n.t('Calibrating Pello'));
    await pass(600);
    expect(shown()).toBe(i18n.t('Pello Failed calibrating'));
  });

  test('is missed at once when it goes while it calibrates', async () => {
    const { robot } = await connectPello(trundle);
    await pass(3500);
    expect(shown()).toBe(i18n.t('Calibrating Pello'));
    robot.dropLink();
    await pass(100);
    expect(shown()).toBe(i18n.t('pello.lostInCalibration'));
  });

  // The light command was queued before the motor was added, so it comes first in the log. A
  // change sends all four ports, empty ones too. Renaming the motor adds no line, which the exact
  // comparison proves.
  test('gets each change of the configuration, in turn with the commands, but no new name', async () => {
    const { robot, controller } = await readyPello([]);
    const light = settled(controller.setSensorLed(100));
    const motor = addDevice('Motor', [3]);
    await pass(500);
    motor.name = 'lift';
    await pass(5000);
    expect(light.now).toBe('done');
    expect(robot.log).toEqual([
      'SET_SENSOR_LED 100',
      '(port 1 empty)',
      '(port 2 empty)',
      '(port 3 motor)',
      '(port 4 empty)',
    ]);
  });
});

test('a move that is waited for ends with itself, not with the one before it that nobody waited for', async () => {
  const { robot, controller } = await readyPello(arm);
  // Ends long before the 360 degree spin on the same port. If its end were credited to the later
  // call, long would already be done after one second.
  void controller.spinFor(0, 1, false);
  const long = settled(controller.spinFor(0, 360, true));
  const other = settled(controller.spinTo(3, 90, true));
  await pass(1000);
  expect([long.now, other.now]).toEqual(['waiting', 'done']);
  await pass(1200);
  expect([long.now, Math.round(robot.ports[3]!.position)]).toEqual(['done', 90]);
});

test('Stop is on the link at once, fails every call, forgets time limits and lets the motors coast', async () => {
  const { robot, controller } = await readyPello(arm);
  void controller.setMotorTimeout(0, 9000);
  const waiting = settled(controller.spinFor(0, 3600, true));
  await pass(300);
  // Wrapped at once, so that their rejection by Stop is handled.
  const queued = [controller.spin(3, 10), controller.spin(3, 20)].map(settled);
  void controller.stopPello();
  // A mere 30 ms: the stop has to overtake the spins still in the queue.
  await pass(30);
  expect(robot.log).toContain('(stop)');
  await pass(500);
  expect([waiting.now, queued[1]?.now]).toEqual(
    Array(2).fill('Command cancelled due to queue being cleared'),
  );
  // The time limit of 9000 set earlier goes back to 0, and both motors get a stop of their own
  // with mode 2, which lets them coast.
  expect(robot.log.slice(robot.log.indexOf('(stop)'))).toEqual([
    ...['(stop)', 'END', 'SET_MOTOR_TIMEOUT 0 0', '(stop)', 'STOP_MOTOR 0 2', 'STOP_MOTOR 3 2'],
  ]);
});

test('an app that goes to the background stops the robot, also when its END is refused', async () => {
  const { robot, controller } = await readyPello(trundle);
  void controller.turn(25);
  await pass(200);
  // The next command is refused, which is the END sent on going to the background. The robot has
  // to stand still regardless.
  robot.commandsToRefuse = 1;
  GlobalEventSystem.fireEvent('NATIVE.appSuspend');
  await pass(300);
  expect(robot.isMoving).toBe(false);
});

describe('the Drive tab', () => {
  // Does nothing until a session is open, so leave also works when drive failed early.
  let close = () => {};
  // The tab is switched before the robot connects, so the connection already happens under Drive.
  async function drive(latency?: number) {
    await appState.setAppState({ tabMode: 'Drive' });
    const { robot, controller } = await connectPello(trundle, { latency });
    const session = createRemoteSession(controller);
    close = session.open();
    return { robot, controller, session, phase: () => session.store.get().phase };
  }
  // Runs after each test here, and some tests call it themselves, so closing a session twice must
  // do no harm.
  const leave = () => {
    close();
    return appState.setAppState({ tabMode: 'Code' });
  };
  afterEach(leave);

  test('sends its own configuration, crosses the split sticks, and gives the robot back when it is left', async () => {
    const { robot, session, phase } = await drive();
    await pass(900);
    expect([phase(), robot.log]).toEqual(['configuring', []]);
    session.choose({ buttonId: 3, port2IsMotor: true });
    await pass(4500);
    session.moveStick('left', 0, 80);
    session.moveStick('right', -30, 0);
    session.controlPort2(ArrowDirections.Down);
    await pass(400);
    // The sideways value of the right stick lands in the first place and the upward value of the
    // left one in the last.
    expect([phase(), robot.sticks, robot.log.at(-1)]).toEqual(['driving', [-30, 0, 0, 80], 'SPIN 1 -17']);

    await leave();
    await pass(30);
    expect([robot.sticks, robot.isMoving, robot.ports[1]?.speed]).toEqual([[0, 0, 0, 0], false, 0]);
    await pass(500);
    // The layout chosen in the Drive tab made port 2 a motor. After leaving, the build's own
    // bumper is back there.
    expect(robot.ports[1]?.kind).toBe('bumper');
  });

  test.each([120, 200, 400])('obeys to the moment where a message takes %i ms', async (messageTime) => {
    // The latency is half the message time, so 400 gives 200.
    const { robot, controller, session } = await drive(messageTime / 2);
    await pass(12_000);
    const letGo = {
      release: () => session.moveStick('left', 0, 0),
      stop() {
        session.release();
        void controller.stopPello();
      },
    };
    // Makes eight rounds, two ways of letting go at four offsets each, so that the end falls at
    // different points between two messages.
    const rounds = [0, 50, 100, 150].flatMap((ms) => Object.values(letGo).map((end) => [end, ms] as const));
    for (const [end, ms] of rounds) {
      session.moveStick('left', 0, 100);
      await pass(10_000 + ms);
      expect(robot.isMoving).toBe(true);
      end();
      // A message under way cannot be called back, and the one that ends the move has to get there.
      await pass(Math.max(300, 1.5 * messageTime + 10));
      const { x, y } = robot.body;
      expect(robot.isMoving).toBe(false);
      await pass(5000);
      // Five seconds later the position must be exactly the same, so no late stick message may
      // have set the robot off again.
      expect([robot.isMoving, robot.body.x, robot.body.y]).toEqual([false, x, y]);
    }
  });

  test('stops the robot and its light when it is left while the sticks are on their way', async () => {
    const { robot, session } = await drive(100);
    await pass(12_000);
    session.moveStick('left', 0, 100);
    session.controlPort2(ArrowDirections.Up);
    // With every message as long as the pause between two of them, one is always under way.
    await pass(1000);
    expect(robot.isMoving).toBe(true);
    await leave();
    await pass(500);
    expect([robot.sticks, robot.isMoving, robot.ports[1]?.light]).toEqual([[0, 0, 0, 0], false, 0]);
  });

  test('moves nothing while the robot is told its new layout, when Stop is off', async () => {
    const { robot, session, phase } = await drive(200);
    await pass(12_000);
    session.choose({ buttonId: 1 });
    // Pushed while the layout is being sent. It must not be made up for later either: the robot
    // still stands when the phase is back to driving.
    session.moveStick('left', 0, 100);
    await pass(2000);
    expect([phase(), robot.isMoving]).toEqual(['configuring', false]);
    await pass(10_000);
    expect([phase(), robot.isMoving]).toEqual(['driving', false]);
  });

  test('holds a boost for its whole time, whatever the arrows say', async () => {
    const { robot, session } = await drive();
    await pass(5500);
    // Three arrows without a pause in between. Only the first may send anything, and a second
    // later the control is free again.
    for (const arrow of [ArrowDirections.Up, ArrowDirections.Neutral, ArrowDirections.Down])
      session.controlPort3(arrow);
    await pass(1000);
    expect(robot.log.filter((line) => line.startsWith('MAG'))).toEqual(['MAG_BOOST 2 500']);
    expect(session.store.get().port3Disabled).toBe(false);
  });

  test('lets go of the sticks when the app goes to the background', async () => {
    const { robot, session } = await drive();
    await pass(5500);
    session.moveStick('left', 0, 100);
    await pass(400);
    expect(robot.isMoving).toBe(true);
    GlobalEventSystem.fireEvent('NATIVE.appSuspend');
    await pass(1000);
    expect([robot.sticks, robot.isMoving]).toEqual([[0, 0, 0, 0], false]);
  });

  test('starts again when the robot is back', async () => {
    const { robot, session, phase } = await drive();
    await pass(5500);
    robot.dropLink(500);
    await pass(100);
    expect(phase()).toBe('off');
    await pass(10_000);
    session.moveStick('left', 0, 100);
    await pass(400);
    expect([phase(), robot.isMoving]).toEqual(['driving', true]);
  });

  test('calls a scheduled start off when an update begins', async () => {
    const { robot } = await drive();
    await pass(500);
    // Half a second in, the start is still only scheduled. With it called off, nothing at all
    // reaches the robot.
    GlobalEventSystem.fireEvent('HWInterface.ConnectionStateChange', DeviceConnectionState.UpdatingFirmware);
    await pass(6000);
    expect(robot.log).toEqual([]);
  });

  test.each([5, 7])(
    'says so when the robot refuses its message %i, shows no late alert, and can be tried again',
    async (refused) => {
      const { robot, controller, session, phase } = await drive();
      const { receive } = robot;
      let received = 0;
      // Counts messages and arms the refusal just before the chosen one is handled. The original
      // is called with the robot as this, since it was taken off its object.
      robot.receive = (message) => {
        received += 1;
        if (received === refused) robot.commandsToRefuse = 1;
        receive.call(robot, message);
      };
      // Long enough for an alert with a delay to appear, if there were one.
      await pass(25_000);
      expect([phase(), controller.remoteControlData.sendingConfig, shown()]).toEqual([
        'failed',
        false,
        undefined,
      ]);
      session.retry();
      await pass(10_000);
      expect(phase()).toBe('driving');
    },
  );
});

test('a JavaScript program drives the robot, and learns of a press that came while it was waiting', async () => {
  const { robot } = await readyPello(trundle);
  const runner = await loadPelloRunner();
  // The press is over long before wait(2) ends, yet pressed must still report it, once. The loop
  // therefore turns a single time and then goes on to the light.
  runner.setProgram(`wait(2);
    while (orvanepelloapiBumper.pressed(1)) orvanepelloapiDrivetrain.turnFor(90, 25, true);
    orvanepelloapiBumperLooks.setBumperState(1, 100);`);
  const before = robot.log.length;
  runner.run();
  robot.pressBumper();
  await pass(300);
  robot.pressBumper(false);
  await pass(8000);
  expect(robot.log.slice(before)).toEqual(['TURN_FOR 90 25', 'SET_SWITCH_LED 1 100']);
  expect(runner.isRunning).toBe(false);
});
