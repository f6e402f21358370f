/*
 * Plays whole scenes through a world without a page, sending commands as a program would and
 * checking the messages told and the state of the round. The helper enter builds a world, starts
 * its program and hands back tools that share one list of messages and one counter of ids. Time
 * moves only when a test steps the world, sixty steps to the simulated second, so nothing depends
 * on the real clock. Laying a scene out again replaces the round, which is why tests read
 * world.round afresh after a start, a reset or a new configuration.
 */
import { beforeAll, describe, expect, test } from 'vitest';
import { mazeSide, signs, withSign } from '../maze';
import type { EngineMessage, Readings } from '../protocol';
import { scenes } from '../scenes';
import { contains, distanceBetween, reachOf } from './geometry';
import { loadPhysics } from './physics';
import { World } from './World';

// The physics load asynchronously, and a world builds its round in the constructor, so this must
// be over before the first enter.
beforeAll(loadPhysics);

/**
 * The same devices serve every scene. Tests refer to the ports, 2 for the intake and 4 for the
 * brain, and devices[3] is looked up by its place in this list.
 */
const devices = [
  { type: 'drivetrain', name: 'Drivetrain', port: 1 },
  { type: 'motor', name: 'IntakeMotor', port: 2 },
  { type: 'motor', name: 'ArmMotor', port: 3 },
  { type: 'ai', name: 'Dustrun', port: 4 },
];

/**
 * Each call builds a world of its own, so tests share no state. No seed is given, which leaves the
 * world at its default of 1.
 */
function enter(name: string) {
  const told: EngineMessage[] = [];
  const world = new World({ scene: scenes[name]!, devices, tell: (message) => told.push(message) });
  let ids = 0;
  // Nothing is stepped here: a motion that was sent has begun but not moved until the test lets
  // time pass. The id that comes back is what isAnswered looks for.
  const send = (device: string, command: string, param = {}, port?: number) => {
    world.receive({ device, command, param, port, id: ++ids });
    return ids;
  };
  // The answer of step is ignored, so the loop goes on even when all is at rest. pass(0.5) makes
  // 30 steps and pass(0) none.
  const pass = (seconds: number) => {
    for (let step = 0; step < seconds * 60; step++) world.step();
  };
  const isAnswered = (id: number) =>
    told.some((message) => message.kind === 'commandStatus' && message.id === id);
  /** Sends the command and waits for its end. */
  const does = (...command: Parameters<typeof send>) => {
    // The cap of 6000 steps is 100 simulated seconds. It ends the wait for a command that is not
    // answered, and leaves it to the test to notice.
    const id = send(...command);
    for (let step = 0; step < 6000 && !isAnswered(id); step++) world.step();
  };
  // Leaves out the kinds that come as a matter of routine, so that a test can compare the rest as
  // an exact sequence.
  const news = () => told.filter(({ kind }) => !/sensors|commandStatus|moment/.test(kind));
  const drive = (distance: number) => does('drivetrain', 'driveFor', { direction: 'forward', distance });
  // Every test therefore begins with a running program. A further start changes nothing until a
  // stop has been sent.
  send('program', 'start');
  return { world, send, pass, does, drive, isAnswered, news, told };
}

test.each(Object.values(scenes))('in $name the robot starts in the clear, wherever it may start', (scene) => {
  // A scene without activities still gets one round of the loop, with nothing added to its own
  // things.
  for (const activity of Object.values(scene.activities ?? { none: { things: [] } })) {
    const things = [...scene.things, ...activity.things].filter(({ isPassable }) => !isPassable);
    for (const place of Object.values(scene.places)) {
      const room = scene.robot.radius;
      // A round thing is in the way when the centres are closer than both radii together. A box is
      // widened by the robot's radius on each side instead, so that the place can be tested as a
      // point: with a radius of 75, a width of 100 becomes 250.
      const isInTheWay = (thing: (typeof things)[number]) =>
        'radius' in thing
          ? distanceBetween(thing, place) < reachOf(thing) + room
          : contains({ ...thing, width: thing.width + 2 * room, depth: thing.depth + 2 * room }, place);
      expect(things.filter(isInTheWay)).toEqual([]);
    }
  }
});

test('after the stop the robot stands, what waited is answered, and a late command is refused', () => {
  const { world, send, pass, isAnswered } = enter('OpenGrid');
  // Half a second is too short for 900 mm, so the stop meets a motion that is still under way.
  const long = send('drivetrain', 'driveFor', { direction: 'forward', distance: 900 });
  pass(0.5);
  send('program', 'stop');
  // Taken after the stop and before the late command, so the difference below shows whether either
  // of them still moves the robot.
  const { y } = world.round.robot;
  const late = send('drivetrain', 'drive', { direction: 'forward' });
  pass(2);
  expect([isAnswered(long), isAnswered(late), Math.round(world.round.robot.y - y)]).toEqual([true, true, 0]);
  expect(world.step()).toBe(false);
});

test.each([
  ['RENDAL26', 0],
  ['OpenGrid', 2],
])('while a stepped program waits in %s, %i seconds pass in two', (scene, passed) => {
  const { world, send, pass } = enter(scene);
  pass(1);
  send('program', 'hold');
  // Read after the hold, so the second that ran before it does not count.
  const { time } = world.round;
  pass(2);
  expect(world.round.time - time).toBeCloseTo(passed);
  send('program', 'goOn');
  pass(1);
  // Once the program goes on, the clock runs in both scenes, and the one second adds to what
  // passed during the hold.
  expect(world.round.time - time).toBeCloseTo(passed + 1);
});

test('a new motion takes the place of the one under way, and an unknown command holds nobody up', () => {
  const { send, isAnswered } = enter('OpenGrid');
  const first = send('drivetrain', 'driveFor', { direction: 'forward', distance: 900 });
  const second = send('drivetrain', 'turnFor', { direction: 'left', degrees: 90 });
  // All four commands are sent before the first is looked up, and no step is made. The turn is
  // thus the one left open, the drive having been answered when the turn replaced it. The name
  // constructor stands for what every object inherits, which must not pass as a command.
  expect([first, second, send('drivetrain', 'constructor'), send('kite', 'fly')].map(isAnswered)).toEqual([
    true,
    false,
    true,
    true,
  ]);
});

test('walls hold at full speed, and a box is pushed', () => {
  const { world, does, drive } = enter('OpenGrid');
  does('drivetrain', 'driveSpeed', { speed: 100 });
  does('drivetrain', 'turnToHeading', { heading: 45 });
  drive(4000);
  const { robot, physics } = world.round;
  // A piece keeps the thing it was made from, with the position of the layout, so the box can be
  // found by where it stood at first.
  const box = physics.pieces.find(({ thing }) => thing.x === 700 && thing.y === 700);
  expect(Math.max(robot.x, robot.y)).toBeLessThan(1000 - 75 + 2);
  // Compares where the box is now with where it was laid out; more than 150 mm apart means it was
  // really pushed.
  expect(distanceBetween(box!, box!.thing)).toBeGreaterThan(150);
});

describe('a robot at a wall', () => {
  const atWall = (scene: string) => {
    const game = enter(scene);
    // The first stop ends the program that enter started, since a start is ignored while one runs.
    // The last stop closes the run before its outcome is read. The robot stays where the run left
    // it, so repeated runs add up.
    const run = (act: () => unknown) => {
      game.send('program', 'stop');
      game.send('program', 'start');
      act();
      game.send('program', 'stop');
      return game.world.frame().outcome?.title;
    };
    return { ...game, run };
  };

  test.each([
    ['OpenGrid', 5],
    ['PelloMars', 8],
    ['VirtualDibbit', 3],
  ])('in %s “drive forward 200 mm” gets somewhere %i times. Then something is in the way', (scene, times) => {
    const { world, drive, run } = atWall(scene);
    // For OpenGrid this makes seven runs: five that get somewhere, then two that are told they are
    // stuck.
    const told = Array.from({ length: times + 2 }, () => run(() => drive(200)));
    expect(told).toEqual([...Array(times).fill(undefined), 'engine.stuck', 'engine.stuck']);
    const { y } = world.round.robot;
    expect(run(() => drive(-200))).toBeUndefined();
    // A precision of -1 allows a difference of less than 5 mm. Backing away from the wall must
    // work in full and clear the message.
    expect(world.round.robot.y - y).toBeCloseTo(-200, -1);
  });

  test('who nudges a thing, and gets as far as the program says, hears nothing', () => {
    const { world, drive, run } = atWall('PelloMars');
    run(() => drive(860));
    expect(run(() => drive(30))).toBeUndefined();
    // The sample is found by its laid-out place, x = 0, and must now lie over 10 mm further along
    // y.
    const sample = world.round.physics.pieces.find(({ thing }) => thing.isMagnetic && thing.x === 0)!;
    expect(sample.y).toBeGreaterThan(sample.thing.y + 10);
  });

  test('it is told only of one that does nothing else, and of one without an end after some seconds', () => {
    const { world, does, send, drive, pass, run } = atWall('OpenGrid');
    const untilCrash = () => does('drivetrain', 'driveUntil', { direction: 'forward', event: 'crash' });
    const turn = (degrees: number) => does('drivetrain', 'turnFor', { direction: 'right', degrees });
    const seen = (seconds: number) => {
      pass(seconds);
      return world.frame().outcome?.title;
    };
    // The first run travels to the wall and ends there. The second already touches it when it
    // begins, which counts as a vain attempt.
    expect([run(untilCrash), run(untilCrash)]).toEqual([undefined, 'engine.stuck']);
    // Standing still at the wall is no attempt to drive, however long it lasts.
    expect(run(() => pass(5))).toBeUndefined();
    expect(run(() => [turn(30), drive(100), turn(-30)])).toBeUndefined();
    // The first drive is in vain, but the way back and forth after it is movement enough to keep
    // the run quiet.
    expect(run(() => [drive(200), drive(-100), drive(100)])).toBeUndefined();
    send('program', 'start');
    send('drivetrain', 'drive', { direction: 'forward' });
    // The motion has no end and the program is not stopped, so the message has to come while it
    // runs: not after one second, but after five in all.
    expect([seen(1), seen(4)]).toEqual([undefined, 'engine.stuck']);
    turn(180);
    // No time passes here; the turn alone must have taken the message away.
    expect(seen(0)).toBeUndefined();
  });
});

test('the same commands give the same world, and the robot is never reset behind a program', () => {
  const run = () => {
    const game = enter('Dustrun');
    game.drive(1800);
    game.pass(10);
    return game;
  };
  const game = run();
  expect(game.world.frame()).toEqual(run().world.frame());
  // Emptied in place, because the world goes on pushing into this very array.
  game.told.length = 0;
  game.world.control({ control: 'reset' });
  // The first ready message says false and the second true. The stop is requested between them
  // because the program is still running after its drive.
  expect(game.news().map(({ kind }) => kind)).toEqual(['requestReset', 'ready', 'requestStop', 'ready']);
});

describe('set-up', () => {
  test('a competition is ready only after its configuration; one for another scene counts as none', () => {
    const { world, news } = enter('HALVARD24');
    // The other scenes are told ready straight from the constructor; this one holds that back.
    expect(news()).toEqual([{ kind: 'loaded' }]);
    const configure = (playground_id: string) =>
      world.receive({
        type: 'simulator_action',
        action: 'starting_config',
        data: { playground_id, robot_starting_location: 'southWest' },
      });
    // The foreign configuration is treated as an empty one, which is what the world already has.
    // Nothing is laid out again, yet the scene becomes ready.
    configure('dibbit');
    expect([news().at(-1), world.round.robot.x]).toEqual([{ kind: 'ready', isReady: true }, 0]);
    configure('halvard24');
    expect(world.round.robot.x).toBe(-1000);
  });

  test('the maze has its walls before anybody sends one', () => {
    const { world, drive } = enter('BrickwindPlus');
    drive(1000);
    expect(world.round.robot.y).toBeLessThan(-500);
  });

  test('an edited maze is told to the project, moves the start, and a damaged one changes nothing', () => {
    const { world, news } = enter('BrickwindPlus');
    // The start sign is set twice, first at 20 and then at 18, and a single start position is
    // expected afterwards.
    const maze = withSign(withSign(signs.empty.repeat(mazeSide ** 2), 20, signs.start), 18, signs.start);
    world.control({ control: 'editMaze', maze });
    // This maze is refused before anything is laid out, so the last news is still the edit and the
    // robot keeps the start that the edit gave it.
    world.receive({ type: 'playground', command: 'maze', data: '7'.repeat(289) });
    expect(news().at(-1)).toEqual({ kind: 'projectData', maze });
    expect(world.round.robot).toMatchObject({ x: -875, y: 875 });
  });
});

describe('games', () => {
  test('Keepsmash ends when the robot falls off, and the next start plays it anew', () => {
    const { world, send, does, news } = enter('KeepsmashPlus');
    does('drivetrain', 'driveFor', { direction: 'reverse', distance: 900 });
    expect(world.round.outcome?.title).toBe('engine.fellOff');
    expect(news().map(({ kind }) => kind)).toEqual(['loaded', 'ready', 'requestStop', 'runFinished']);
    send('program', 'start');
    // The start lays the scene out again because the old round had an outcome. Both values are
    // read from the new round.
    expect([world.round.outcome, world.round.robot.y]).toEqual([null, -950]);
  });

  test('a Tallyrun element misses the high goal while the arm is down, and the clock ends the run', () => {
    const { world, send, does, drive, pass, news } = enter('RENDAL26');
    // Port 2 takes the element in. The arm motor on port 3 gets no command, so the arm stays down
    // when the intake is reversed.
    send('motor', 'spin', { direction: 'forward' }, 2);
    drive(1800);
    does('motor', 'spinFor', { direction: 'reverse', degrees: 90 }, 2);
    // Long enough for the clock to run out; no stop is sent, so the end comes from the rules.
    pass(60);
    expect(world.round.outcome?.title).toBe('engine.timeUp');
    expect(news().at(-1)).toMatchObject({
      kind: 'skillsScore',
      score: { program: 'RENDAL', gameYear: 2026, score: 0 },
    });
  });

  test('a program with a mistake that never began has no score', () => {
    const { world, send, pass } = enter('RENDAL26');
    // No step was made between start and stop, so there was no run to judge. The second attempt
    // gets six steps and does count.
    send('program', 'stop');
    expect(world.round.outcome).toBeNull();
    send('program', 'start');
    pass(0.1);
    send('program', 'stop');
    expect(world.round.outcome?.title).toBe('engine.runOver');
  });

  test('Dustrun: standby lets days pass, minerals charge, enemies attack and can be beaten, an empty battery ends it', () => {
    const { world, does, drive, pass, news } = enter('Dustrun');
    // A function, since the readings change with each command and have to be fetched anew.
    const brain = () => world.round.rules?.read?.(devices[3]!) as Readings['ai'];
    does('Dustrun', 'hibernate', { battery: 70 });
    // Simulated time stays under ten seconds although the battery has fallen to 70, so the standby
    // does not make the program wait for those days.
    expect([brain().battery, world.round.time < 10]).toEqual([70, true]);
    does('drivetrain', 'goTo', { object: 'minerals' });
    does('Dustrun', 'use');
    expect(brain()).toMatchObject({ battery: 100, exp: 2 });
    does('drivetrain', 'turnToHeading', { heading: 10 });
    drive(1800);
    pass(6);
    expect(news()).toContainEqual({ kind: 'feedback', data: { event: 'underAttack', port: 4 } });
    // Three goes bring the experience from 2 to 7.
    for (let times = 0; times < 3; times++) does('Dustrun', 'absorb');
    expect(brain().exp).toBe(7);
    pass(170);
    expect(world.round.outcome?.title).toBe('engine.batteryEmpty');
  });
});
