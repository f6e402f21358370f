/*
 * Exercises the arm's driver against a simulated arm whose faults, pace and cable the tests
 * control, from single moves through Stop and the reply handling to the choice of a port. A test
 * usually sets up the trouble first, then calls the driver, lets time run with `pass` or
 * `outcome`, and compares the driver's view with what the arm logged or did. The trouble has to be
 * set before the command that it should hit is sent. Status requests do not show in the arm's
 * command log, so the expected lists hold only deliberate commands.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { outcome, pass } from '../../../tests/clock';
import type { StandInArm } from '../../../tests/controllers/arm';
import { setUpDesk } from '../../../tests/controllers/connected';
import { armOnDesk, connectedArm } from '../../../tests/controllers/connectedArm';
import { appState } from '../../AppInfo';
import { ArmJoint, EndEffectorType } from './Arm';
import type { ArmPrivatePM } from './ArmPrivatePM';
import { CommandFailedError } from './errors';
import { SignalTower } from './SignalTower';
import { WendalConnectionState, WendalSerialPort } from './WendalSerialPort';

afterEach(() => void vi.useRealTimers());

/**
 * Turns a failure into its name and a success into 'none', so that both can be compared as values.
 * Wrapping the work at once also gives it a handler before time runs; a rejection during `pass`
 * would otherwise count as unhandled.
 */
const failureOf = (work: Promise<unknown>) =>
  work.then(
    () => 'none',
    (error: Error) => error.name,
  );
const names = (arm: StandInArm) => arm.commands.map(({ name }) => name);

describe('moves', () => {
  test('the start state is reached from any state', async () => {
    const { arm, driver } = await connectedArm();
    // Every value differs from the start state, so none of the expectations below can hold by
    // accident.
    Object.assign(arm, { speed: 9, tool: 7, penOffset: 5, lights: [2, 1, 0, 1, 1] });
    Object.assign(arm.state, { magnet: true, controlStop: true });
    await pass(100);
    await outcome(driver.initializeArm());
    expect(arm).toMatchObject({
      speed: 50,
      tool: 1,
      penOffset: 0,
      lights: [0, 0, 1, 0, 0],
      place: [120, 0, 100],
    });
    expect(arm.state).toMatchObject({ magnet: false, controlStop: false });
  });

  test('one that waits ends at its goal; one that does not, while the arm still moves', async () => {
    const { arm, driver } = await connectedArm();
    await outcome(driver.moveTo(200.5, -30, 40));
    expect([driver.getX(), driver.getY(), driver.getZ(), driver.isDone()]).toEqual([200.5, -30, 40, true]);
    await outcome(driver.setEndEffectorType(EndEffectorType.PEN));
    await outcome(driver.moveInc(-50.5, 0, 0, false));
    expect([arm.isMoving, driver.isDone()]).toEqual([true, false]);
    // The story shows 200.5 rounded to 201, yet the second move ends at 150, which is 200.5 -
    // 50.5: the step is reckoned from the exact place.
    expect(arm.story).toEqual(['to 201 -30 40', 'line to 150 -30 40']);
  });

  test('a failed turn leaves the remembered orientation as it was', async () => {
    const { driver } = await connectedArm();
    await outcome(driver.moveEndEffectorTo(30));
    await outcome(driver.moveEndEffectorInc(5, 1));
    // The yaw went to 30 and then 35, the roll to 1. The refused call asks for yaw 0 and roll 120,
    // and neither may be remembered, or the next relative turn would start from a pose that the
    // arm never took.
    expect(await outcome(failureOf(driver.moveEndEffectorTo(0, 120)))).toBe('InvalidPoseTransition');
    expect([driver._yaw, driver._roll, driver.getYaw()]).toEqual([35, 1, 35]);
  });

  test('the reach that the driver knows is the one that the arm has', async () => {
    const { driver } = await connectedArm();
    const places = [
      [329, 0, 85],
      [331, 0, 85],
      [49, 0, 50],
      [100, 0, -1],
      [-100, 5, 50],
      [-100, 50, 0],
      [1e12, 0, 0],
    ] as const;
    for (const [x, y, z] of places) {
      // Taking off 150, 20 and 60 turns a place into a step from where the arm stands: 329, 0, 85
      // becomes 179, -20, 25. Both questions then concern the same place and must get the same
      // answer.
      expect(await outcome(driver.canArmReachInc(x - 150, y - 20, z - 60)), `${[x, y, z]}`).toBe(
        driver.canArmReachTo(x, y, z),
      );
    }
    // Agreement alone would also hold if both refused everything; exactly two reachable places
    // rule that out.
    expect(places.filter(([x, y, z]) => driver.canArmReachTo(x, y, z))).toHaveLength(2);
  });

  test('zeroing comes before the controlled stop, and neither lets a move out', async () => {
    const { arm, driver } = await connectedArm();
    await outcome(driver.setControlStop(true));
    await expect(driver.moveInc(1, 0, 0)).rejects.toThrow('Arm is in control stop mode.');
    arm.state.zeroNeeded = true;
    await pass(100);
    await expect(driver.moveTo(150, 0, 50)).rejects.toThrow('Arm must be zeroed to execute commands.');
    // Only the request for the controlled stop is in the log: both moves were refused before
    // anything was sent.
    expect(names(arm)).toEqual(['SET_CONTROL_STOP']);
  });

  test.each<[string, (arm: StandInArm, driver: ArmPrivatePM) => unknown, string]>([
    ['Stop', (_, driver) => driver.halt(), 'ArmHaltedError'],
    ['a crash', (arm) => arm.crash(), 'ControlStopError'],
    ['a pulled cable', (arm) => arm.unplug(), 'ArmNotConnectedError'],
    ['silence', (arm) => Object.assign(arm, { isSilent: true }), 'ArmTimeoutError'],
    ['manual movement', (_, driver) => driver.enableManualMovement(), 'CommandFailedError'],
  ])('%s ends the wait for a move', async (_, happen, failure) => {
    const { arm, driver } = await connectedArm();
    // The goal is far enough away that the move is still running after 300 ms, when the event of
    // the row strikes. Each event must end the wait with its own error, since a program reacts to
    // the name.
    const move = failureOf(driver.moveTo(300, 0, 100));
    await pass(300);
    happen(arm, driver);
    expect(await outcome(move)).toBe(failure);
  });

  test('Stop overtakes what waits, also behind a command that hangs, and is said again when it is lost', async () => {
    const { arm, driver } = await connectedArm();
    await outcome(driver.moveTo(300, 0, 100, false));
    // The silent SET_SPEED keeps the single place on the wire, so the move and the initialization
    // queue up behind it. The first HALT is lost as well.
    arm.armTrouble('SET_SPEED', 'silence');
    arm.armTrouble('HALT', 'silence');
    const queued = [driver.setSpeed(10), driver.moveTo(100, 100, 100), driver.initializeArm()].map(failureOf);
    await pass(20);
    const halted = driver.halt();
    // No time passes here, so HALT cannot have waited for the time limit of the hanging command.
    await pass(0);
    expect(names(arm)).toEqual(['MOVE_JOINT', 'SET_SPEED', 'HALT']);
    await outcome(halted);
    expect(await Promise.all(queued)).toEqual(Array(3).fill('ArmHaltedError'));
    // One repetition follows the lost HALT. Nothing else does, which shows that the queued move
    // and initialization never reached the arm, not even after Stop was done.
    expect(names(arm).slice(3)).toEqual(['HALT']);
  });

  // The last column says whether the driver can still tell that the arm moves on. It is false only
  // for the pulled cable: the failed Stop is announced there too, but `ignoresHalt` does not stay
  // true for an arm that is gone.
  test.each<[string, (arm: StandInArm) => unknown, isKnown?: boolean]>([
    ['refuses', (arm) => arm.armTrouble('HALT', 'failed', 4)],
    ['loses', (arm) => arm.armTrouble('HALT', 'silence', 4)],
    ['accepts and forgets', (arm) => arm.armTrouble('HALT', 'ok', 4)],
    ['is silent after', (arm) => Object.assign(arm, { isSilent: true })],
    ['is unplugged right after', (arm) => arm.unplug(), false],
  ])(
    'an arm that %s Stop is announced once, and counts as moving on until it stands',
    async (_, happen, isKnown = true) => {
      const { arm, driver } = await connectedArm();
      const notHalted = vi.fn();
      driver.on('notHalted', notHalted);
      // The move is still on its way when Stop is pressed, and a run presses it twice.
      arm.pace = 0.1;
      const move = failureOf(driver.moveTo(300, 0, 100));
      await pass(1);
      happen(arm);
      void driver.halt();
      await outcome(driver.halt());
      expect([await move, notHalted.mock.calls.length, driver.ignoresHalt()]).toEqual([
        'ArmHaltedError',
        1,
        isKnown,
      ]);
      // With its voice back, the arm can report that it stands, which ends `ignoresHalt` without a
      // second announcement. The unplugged arm is the one that is still moving at the end.
      arm.isSilent = false;
      await pass(4000);
      expect([arm.isMoving, driver.ignoresHalt(), notHalted.mock.calls.length]).toEqual([!isKnown, false, 1]);
    },
  );

  test('an arm that stands, or stops at the second word, is no news; a new move ends what was said of the last', async () => {
    const { arm, driver } = await connectedArm();
    const notHalted = vi.fn();
    driver.on('notHalted', notHalted);
    // The arm stands, so a lost HALT is not worth an announcement; nor is a Stop without a cable,
    // just below.
    arm.armTrouble('HALT', 'silence');
    await outcome(driver.halt());
    arm.unplug();
    await outcome(driver.halt());
    arm.plug();
    await outcome(driver.openKnownPort());
    arm.pace = 0.1;
    await outcome(driver.moveTo(300, 0, 100, false));
    // One refusal is made good by the repeated HALT: the arm stops and the count stays at 0.
    arm.armTrouble('HALT', 'failed');
    await outcome(driver.halt());
    expect([arm.isMoving, notHalted.mock.calls.length]).toEqual([false, 0]);
    await outcome(driver.moveTo(300, 0, 100, false));
    // Three refusals are enough for the announcement. The move that follows must clear
    // `ignoresHalt` although the arm is moving again, because this motion was asked for after
    // Stop.
    arm.armTrouble('HALT', 'failed', 3);
    await outcome(driver.halt());
    await outcome(driver.moveTo(150, 0, 100, false));
    expect([arm.isMoving, driver.ignoresHalt(), notHalted.mock.calls.length]).toEqual([true, false, 1]);
    await pass(2000);
    expect(arm.isMoving).toBe(true);
  });

  test('who keeps pressing Stop hears that the arm moves on, once for each press from then on', async () => {
    const { arm, driver } = await connectedArm();
    const notHalted = vi.fn();
    driver.on('notHalted', notHalted);
    arm.pace = 0.05;
    await outcome(driver.moveTo(300, 0, 100, false));
    // Far more refusals than six presses can use up, so no HALT succeeds during the loop.
    arm.armTrouble('HALT', 'failed', 1000);
    const told: unknown[] = [];
    for (let presses = 0; presses < 6; presses++) {
      void driver.halt();
      await pass(400);
      told.push([notHalted.mock.calls.length, driver.ignoresHalt()]);
    }
    // Presses are 400 ms apart and the first announcement falls between 800 and 1200 ms, in the
    // third round. Pressing again therefore does not put it off; a wait restarted by each press
    // would never end for someone who keeps pressing. From then on every press adds one.
    expect(told).toEqual([
      [0, false],
      [0, false],
      [1, true],
      [2, true],
      [3, true],
      [4, true],
    ]);
  });

  test('a move that begins while Stop is being said again is not stopped by it', async () => {
    const { arm, driver } = await connectedArm();
    arm.pace = 0.1;
    await outcome(driver.moveTo(300, 0, 100, false));
    arm.armTrouble('HALT', 'failed', 1000);
    void driver.halt();
    await pass(490);
    // The reply to the move takes 20 ms, so the move is still being accepted while the repetitions
    // of Stop are under way.
    arm.armTrouble('MOVE_JOINT', 20);
    await outcome(driver.moveTo(150, 0, 100, false));
    await pass(2000);
    // MOVE_JOINT stays the last entry for two seconds, so no late HALT hits the new move.
    expect(names(arm).slice(-2)).toEqual(['HALT', 'MOVE_JOINT']);
  });
});

describe('the channel', () => {
  // Each row spoils only the first of two commands that are queued together. Garbage costs
  // nothing, because the real reply is still found; the other troubles fail that command alone and
  // must leave the queue running.
  test.each([
    ['silence', 'ArmTimeoutError'],
    ['damaged', 'ArmTimeoutError'],
    ['garbage', 'none'],
    ['invalidPath', 'InvalidPathError'],
    ['failedToStart', 'CommandFailedToStartError'],
  ] as const)('%s gives %s, and the next command goes on', async (trouble, failure) => {
    const { arm, driver } = await connectedArm();
    arm.armTrouble('SET_SPEED', trouble);
    expect(await outcome(Promise.all([driver.setSpeed(10), driver.setSpeed(20)].map(failureOf)))).toEqual([
      failure,
      'none',
    ]);
    expect(arm.speed).toBe(20);
  });

  test('a late reply is not taken for that of the next command', async () => {
    const { arm, driver } = await connectedArm();
    arm.armTrouble('SET_SPEED', 2100);
    // The first reply comes after its time limit, when the next command has its turn. The speed of
    // 500 is invalid on purpose: if the late reply were taken for the second command's, that one
    // would end as a success instead of InvalidParameterError.
    const failures = await outcome(Promise.all([driver.setSpeed(10), driver.setSpeed(500)].map(failureOf)));
    expect(failures).toEqual(['ArmTimeoutError', 'InvalidParameterError']);
  });

  test('a failure carries the reason of the arm', async () => {
    const { arm, driver } = await connectedArm();
    arm.armTrouble('SET_MAGNET', 'failed');
    await expect(outcome(driver.setEndEffectorMagnet(true))).rejects.toEqual(
      new CommandFailedError('a hot motor'),
    );
  });

  test('after a disconnect no old status is trusted, and nobody waits', async () => {
    const { arm, driver } = await connectedArm();
    arm.unplug();
    await pass(10);
    // A status kept from before the unplugging would let this call begin, or wait for an answer
    // that cannot come.
    expect(await outcome(failureOf(driver.initializeArm()))).toBe('ArmNotConnectedError');
    arm.plug();
    expect(await outcome(driver.openKnownPort())).toBe(true);
    // Passes by finishing: the new connection brings a fresh status, and the same call now goes
    // through.
    await outcome(driver.initializeArm());
  });

  // Values go out as signed 16-bit numbers, high byte first. Volts are sent in thousandths with
  // the rest cut off: 1.2345 gives 1234, bytes 4 and 210, and -0.0015 gives -1, bytes 255 and 255.
  // Angles are sent in hundredths: 90 gives 9000, or 0x2328, and -45 gives -4500, or 0xee6c. A
  // linear speed of 0 still sends 5 and 45, not zeros.
  test.each<[string, (driver: ArmPrivatePM) => Promise<unknown>, number[]]>([
    ['JOINT_STOP', (driver) => driver._stopJoint(ArmJoint.J3), [2, 0]],
    [
      'VOLT_MOVE',
      (driver) => driver._setVolts(1.2345, 0, 0, 0, -0.0015),
      [4, 210, 0, 0, 0, 0, 0, 0, 255, 255],
    ],
    [
      'SET_POSITIONS',
      (driver) => driver._setPositions(90, -45, 0, 0, 0),
      [0x23, 0x28, 0xee, 0x6c, 0, 0, 0, 0, 0, 0],
    ],
    ['SET_PROF_VEL', (driver) => driver.setLinearMoveSpeed(0), [0, 5, 0, 45]],
    ['BOOTLOAD', (driver) => driver._reboot(true), [0xfa]],
    ['ENABLE_PROF', (driver) => driver.enableManualMovement(), [0]],
  ])('%s carries its values', async (name, send, payload) => {
    const { arm, driver } = await connectedArm();
    await outcome(send(driver));
    expect(arm.commands).toEqual([{ name, payload }]);
  });

  test('a value that does not fit is refused, not wrapped round', async () => {
    const { arm, driver } = await connectedArm();
    // 40 volts would be 40000 thousandths, above the 32767 that 16 signed bits hold; wrapped
    // round, it would become -25536, a strong push the other way. NaN has no place in a number
    // field either. Nothing may reach the arm in both cases.
    const failures = [driver._setVolts(40, 0, 0, 0, 0), driver.moveTo(Number.NaN, 0, 0)].map(failureOf);
    expect([await Promise.all(failures), arm.commands]).toEqual([Array(2).fill('InvalidParameterError'), []]);
  });

  test('one light leaves the others, and the shortest press on the tower is heard', async () => {
    const { arm, driver } = await connectedArm();
    await outcome(driver.SignalTower.setColor(SignalTower.ALL, SignalTower.ON));
    await outcome(driver.blinkRed());
    expect(arm.lights).toEqual([2, 1, 0, 1, 1]);
    const pressed = vi.fn();
    driver.SignalTower.pressed(pressed);
    // Down and up follow each other with no time between, so no status can show the button held;
    // the press has to be heard all the same.
    arm.pressTower(true);
    arm.pressTower(false);
    await pass(100);
    expect(pressed).toHaveBeenCalledOnce();
  });
});

describe('the link', () => {
  test('among the known ports, the one that takes commands is found; a brain and the admin port stay free', async () => {
    const { driver, browser, arm } = await armOnDesk({ granted: true, userPortFirst: false });
    expect(await outcome(driver.openKnownPort())).toBe(true);
    // A port has a `writable` only while it is open. The single true means that one port is left
    // open and that it is the arm's user port, though it was not the first in the list.
    expect(browser.ports.filter(({ writable }) => writable).map(({ line }) => line === arm.user)).toEqual([
      true,
    ]);
  });

  test('a brain is told from an arm', async () => {
    const { driver, arm } = await armOnDesk();
    arm.unplug();
    expect([await outcome(driver.openChosenPort()), driver.isConnected()]).toEqual(['brain', false]);
  });

  test('is reported only while the project is for the arm', async () => {
    const { driver, arm } = await connectedArm();
    const states: number[] = [];
    driver.on('connectionStateChange', (state) => states.push(state));
    // The target visits the arm without any time passing, which must not be reported as a
    // connection although the link is up.
    for (const hardwareTarget of ['brain', 'arm', 'brain'] as const)
      await appState.setAppState({ hardwareTarget });
    await pass(600);
    // `splice` also empties the list, so the next expectation sees only what comes later.
    expect(states.splice(0)).toEqual([0, 0]);
    await appState.setAppState({ hardwareTarget: 'arm' });
    await pass(600);
    await appState.setAppState({ hardwareTarget: 'brain' });
    arm.unplug();
    await pass(10);
    // The 2 comes from the longer stay on the arm and the 0 from leaving it. Pulling the cable
    // afterwards adds nothing, as the project is for the brain by then.
    expect(states).toEqual([2, 0]);
  });

  test('the port over the packaged library carries bytes both ways, and closes before it opens again', async () => {
    const { arm } = setUpDesk({ type: 'Torra', arm: {}, userPortFirst: true });
    const port = new WendalSerialPort();
    expect(port.isConnected).toBe(false);
    await port.loaded;
    const [states, received]: [string[], number[]] = [[], []];
    port.on('connectionStateChange', (state) => states.push(WendalConnectionState[state]));
    port.on('RXData', (bytes) => received.push(...bytes));
    await outcome(port.openConnection());
    // Opening an open port closes it first, hence the Disconnected between the two pairs of
    // states. Both listeners are registered once and must survive this.
    await outcome(port.openConnection());
    expect(states).toEqual(['Connecting', 'Connected', 'Disconnected', 'Connecting', 'Connected']);
    port.writeData((await import('./protocol')).encodeCommand(0x88));
    await pass(10);
    expect([names(arm!), received.length]).toEqual([['TEST_FUNC'], 12]);
  });

  test('the port over the packaged library tells of a brain that was chosen for the arm, and lets it go', async () => {
    setUpDesk({ type: 'Torra' });
    const port = new WendalSerialPort();
    await port.loaded;
    const onBrain = vi.fn();
    port.on('brainDetected', onBrain);
    await outcome(port.openConnection());
    // The brain is announced once, and the port is not kept open, so it stays free for whoever
    // talks to the brain.
    expect([onBrain.mock.calls.length, port.isConnected]).toEqual([1, false]);
  });
});
