/** The robot on the demo's desk does what its programs say, takes its time for it, and hears what happens to it. */
import { readFileSync } from 'node:fs';
import { waitms } from '@pelmora/basics';
import { membersOf } from '@pelmora/robot-api';
import { beforeAll, expect, test, vi } from 'vitest';
import { VID } from '../../packages/device-link/protocol/values';
import { pass } from '../clock';
import type { Brain } from './brain';
import { createBrain } from './kinds';
import { apis, runPythonOn } from './python';
import { Rover } from './rover';
import { perform, rowOf } from './roverCalls';

// The clock stands still unless a test moves it on, so the robot's seconds cost next to no real
// ones. Date.now() is mocked as well, and the loop in run() and the robot's timers count by the
// same time.
beforeAll(() => void vi.useFakeTimers());

/** Answers the robot when the program has ended, or after these milliseconds. */
async function run(type: Brain['type'], code: string, time = 20_000, during = (_rover: Rover) => {}) {
  const brain = createBrain({ type });
  const rover = new Rover(1, brain);
  // Each of the two knows the other. The robot takes its brain when it is made, so the brain can
  // get its robot only afterwards, and it needs it before the program starts.
  brain.rover = rover;
  runPythonOn(brain);
  let output = '';
  brain.print = (text) => {
    output += text;
  };
  const image = new TextEncoder().encode(code);
  Object.defineProperty(brain, 'programs', {
    value: [{ slot: 0, name: 'test', image, isPython: true, description: {} }],
  });
  brain.volumes.put({ vid: VID.SYS, name: 'python_vm.bin', bytes: new Uint8Array(1) });
  // Slot 0 is the one program listed above. A start that is refused fails here, and not later as a
  // puzzling empty output.
  expect(brain.start(0)).toBe(true);
  // Python takes its time to load.
  while (brain.running && !rover.onNews) await new Promise(setImmediate);
  // The limit counts from the moment the program has loaded, in steps of 5 milliseconds: with a
  // time of 6000 that is up to 1200 steps. `during` runs before each of them, so it can watch the
  // robot and step in, but must bear being called over and over.
  for (const until = Date.now() + time; brain.running && Date.now() < until; await pass(5)) {
    during(rover);
    // Moving the mocked clock is not enough: the event loop needs a turn too, so that answers
    // between program and robot get through before the next step.
    await new Promise(setImmediate);
  }
  // Asked before stop(), as it tells whether the program ended by itself or merely ran out of
  // time.
  const isOver = !brain.running;
  brain.stop();
  return { rover, output, isOver };
}

/**
 * The text ends with a line break, so what follows starts at the left margin, as Python wants it.
 */
const kelda = `from orvane import *
brain = Brain()
left = Motor(Ports.PORT1, False)
right = Motor(Ports.PORT10, True)
wheels = DriveTrain(left, right, 319.19, 295, 130, MM, 1)
claw = Motor(Ports.PORT8, False)
bumper = Bumper(brain.three_wire_port.a)
`;

test('a controller drives, turns and spins, one after the other', async () => {
  const { rover, output, isOver } = await run(
    'Kelda',
    `${kelda}
wheels.set_drive_velocity(100, PERCENT)
wheels.drive_for(FORWARD, 100, MM)
wheels.turn_for(RIGHT, 90, DEGREES)
claw.spin_for(REVERSE, 60, DEGREES)
lift = MotorGroup(Motor(Ports.PORT2, False), Motor(Ports.PORT3, True))
lift.spin_for(FORWARD, 30, DEGREES)
brain.screen.print("Hello")
print(claw.position(DEGREES))
`,
  );
  // The robot starts at x 600 and y 700, looking up the mat, where y gets smaller. 100 mm ahead is
  // therefore 700 - 600, and x stays exactly as it was.
  const { x, y, heading } = rover.body;
  expect({ output, isOver, heading: Math.round(heading), way: Math.round(700 - y), x }).toEqual({
    output: '-60\r\n',
    isOver: true,
    heading: 90,
    way: 100,
    x: 600,
  });
  expect(rover.screen.rows).toEqual(['Hello']);
  // Motors are listed in the order of their first use. A group goes by the first port in its
  // description, so the one on ports 2 and 3 is "2". The wheels are missing, because driving moves
  // the body itself.
  expect([...rover.motors.keys()]).toEqual(['8', '2']);
});

test('a robot gives a move up at its time limit, drives back for a distance below 0, and is at 0 after a whole turn', async () => {
  const { rover, output } = await run(
    'Kelda',
    `${kelda}
wheels.set_timeout(0.5, SECONDS)
wheels.drive_for(FORWARD, 400, MM)
claw.set_timeout(500, MSEC)
claw.spin_for(FORWARD, 10, TURNS)
wheels.set_timeout(0, SECONDS)
brain.timer.clear()
wheels.drive_for(FORWARD, -50, MM)
print(brain.timer.time(SECONDS) > 0.3)
gyro = Inertial(Ports.PORT3)
for side in range(4):
    wheels.turn_for(RIGHT, 90, DEGREES)
print(gyro.heading(DEGREES))
`,
  );
  // "True" means that going back 50 mm took its time: a limit of 0 seconds did not end the move at
  // once. Four turns of 90 degrees make 360, which the program reads as 0.
  expect(output).toBe('True\r\n0\r\n');
  // Had the limit of half a second not worked, the robot would be 400 - 50 = 350 mm ahead.
  expect(700 - rover.body.y).toBeLessThan(100);
  // Ten turns would be 3600 degrees.
  expect(rover.motors.get('8')?.position).toBeLessThan(600);
});

test('a program goes on while its robot does, or while it listens; nothing runs that nobody has set off', async () => {
  let isBumped = false;
  const code = `${kelda}
def bumped():
    wheels.stop()
    print("bumped")
bumper.pressed(bumped)
def driver():
    print("driver")
def autonomous():
    print("autonomous")
competition = Competition(driver, autonomous)
wheels.drive(FORWARD)
`;
  // The bump comes once the robot is more than 20 mm from its start at 700. It then stops beyond
  // that line, so without the flag each further step would bump it again.
  const { rover, output, isOver } = await run('Kelda', code, 6000, (robot) => {
    const { body } = robot;
    if (body.y < 680 && !isBumped) {
      isBumped = true;
      robot.bump();
    }
  });
  // The program still has functions that wait for events, so it runs until the time is up. Only
  // the driver's function is called, and not the autonomous one.
  expect({ output, isOver, isBusy: rover.isBusy }).toEqual({
    output: 'driver\r\nbumped\r\n',
    isOver: false,
    isBusy: false,
  });
});

test('a program hears what its sensors notice, when it begins and when it is over', async () => {
  const code = `${kelda}
eye = Optical(Ports.PORT5)
bumper.pressed(lambda: print("pressed"))
bumper.released(lambda: print("released"))
eye.object_detected(lambda: print("detected"))
eye.object_lost(lambda: print("lost"))
wheels.set_drive_velocity(100, PERCENT)
wheels.drive_for(FORWARD, 800, MM)
wheels.drive_for(REVERSE, 400, MM)
`;
  const { output } = await run('Kelda', code, 8000);
  // The last, empty piece is what follows the final line break.
  expect(output.split('\r\n')).toEqual(['detected', 'pressed', 'released', 'lost', '']);
});

test('a robot on a busy computer tells once that it has come to the wall, and once that it has left it', async () => {
  const rover = new Rover();
  const heard: string[] = [];
  rover.begin();
  // This has to come after begin(), which puts the robot back and thereby forgets whoever was
  // listening. The filter leaves out what the same news says of other senses, such as the heading.
  rover.onNews = ({ events }) => heard.push(...events.filter((each) => each.startsWith('Bumper')));
  for (const [drive, late] of [
    [100, 3000],
    [-100, 300],
  ] as const) {
    rover.body.start({ drive, turn: 0 });
    // The clock jumps without any timer going off, as if the computer had been stuck for so long.
    // In the 200 milliseconds after it the robot looks at its senses several times, but only the
    // first look finds a change.
    vi.setSystemTime(Date.now() + late);
    await pass(200);
  }
  // Ends the look every 50 milliseconds, which would otherwise go on into the next tests.
  rover.rest();
  expect(heard).toEqual(['Bumper.pressed', 'Bumper.released']);
});

test('each function that waits for the timer hears of its own time, and none of a program that is over', async () => {
  // The later one is asked for first, so it has number 0 and the early one number 1. After 300
  // milliseconds number 1 has to be called, and not simply the first in the row.
  const code = `${kelda}
brain.timer.event(lambda: print("late"), 900)
brain.timer.event(lambda: print("early"), 300)
`;
  const { rover, output } = await run('Kelda', code, 1800);
  expect(output).toBe('early\r\nlate\r\n');

  const heard: string[] = [];
  // Each beginning brings a new listener. An alarm remembers the listener of its own program and
  // keeps silent when another is there.
  const begin = () => {
    rover.begin();
    rover.onNews = ({ events }) => heard.push(...events);
  };
  begin();
  const call = { title: 'Timer.event', device: '', values: ['late', 100], keywords: {} };
  await rover.ask(call);
  // The program is over before its 100 milliseconds are. The alarm still goes off during the next
  // one, whose count starts at 0 again, so it would pass for that program's own.
  rover.rest();
  begin();
  await pass(200);
  rover.rest();
  expect(heard).toEqual([]);
});

test('of two buttons that a program listens to, each press is the next one', async () => {
  const code = `${kelda}
controller = Controller(PRIMARY)
def close():
    brain.screen.print("close ")
def open():
    brain.screen.print("open ")
controller.buttonR1.pressed(close)
controller.buttonR2.pressed(open)
brain.screen.print("ready ")
`;
  let presses = 0;
  const { rover } = await run('Kelda', code, 6000, (robot) => {
    // Each text ends with a space, so this counts the texts printed so far. "ready " makes 1 and
    // allows the first press, "ready close " makes 2 and allows the second. A press thus waits
    // until the one before has been answered.
    const words = robot.screen.rows.join('').split(' ').length - 1;
    if (presses === 3 || words !== presses + 1) return;
    presses++;
    robot.press();
  });
  // Presses 0, 1 and 2 are counted round the two functions: close, open, and close again.
  expect(rover.screen.rows).toEqual(['ready close open close ']);
});

test('the drone flies as its blocks say, and comes down when its program is over', async () => {
  const heights: number[] = [];
  const code = `from orvane import *
drone = Drone()
drone.take_off(climb_to=600, units=MM)
drone.turn_for(LEFT, 90)
drone.move_to(100, 100, 300, MM)
drone.move_for(angle=90, distance=100, units=MM)
drone.turn(RIGHT)
drone.land()
`;
  const { rover, isOver } = await run('FlennController', code, 20_000, ({ height }) => {
    heights.push(height.position);
  });
  await pass(2000);
  // From its start at 600, 700 the drone moves to 100 right and 100 ahead, which is 700, 600. It
  // looks left by then, so an angle of 90 to its right is straight up the mat and leads to 700,
  // 500. Its greatest height is that of the take-off.
  expect([
    isOver,
    Math.round(Math.max(...heights)),
    Math.round(rover.body.x),
    Math.round(rover.body.y),
    rover.height.position,
  ]).toEqual([true, 600, 700, 500, 0]);
});

/**
 * The path counts from the folder in which the tests are started. It is read as this module loads,
 * so if it is not found, none of the tests here run.
 */
const sarvikExamples = JSON.parse(
  readFileSync('webapp/public/static/sample_files/sampleFilesDataSarvik.json', 'utf8'),
).python as { name: string; file: { textContent: string } }[];

/** Each answer takes its time, as on a computer that is busy. */
const slowly = (rover: Rover) => {
  // run() calls this at every step. It always wraps the class's own method and not the one set
  // last, so the delays do not add up.
  rover.ask = async (call) => {
    await waitms(200);
    return Rover.prototype.ask.call(rover, call);
  };
};

test.each([
  ['', undefined],
  [', on a slow computer too', slowly],
])('the camera robot finds the ball, fetches it and kicks it away%s', async (_, during) => {
  const example = sarvikExamples.find(({ name }) => name === 'Find the ball and kick');
  const { rover, isOver } = await run('Sarvik', example!.file.textContent, 30_000, during);
  // Block 0 is the ball, and y shrinks away from the robot's start. Each robot has copies of the
  // blocks, so a ball kicked here lies in its old place for the next test.
  expect({ isOver, isKicked: rover.body.mat.blocks[0]!.y < 160 }).toEqual({ isOver: true, isKicked: true });
});

test.each([
  ['a program that turns to what it sees meets it, however slow the computer is', '', true],
  ['one that dawdles before it asks for the heading does not', 'wait(200, MSEC)', false],
])('%s', async (_, dawdle, isMet) => {
  // Say the picture is taken at a heading of 40 and shows the ball 10 degrees to the right: it is
  // at 50. If the robot has turned on to 60 when the second question arrives, adding 10 would give
  // 70. The robot therefore answers with the picture's heading, if the program itself let less
  // than 10 milliseconds pass. A wait of 200 loses that.
  const code = `from orvane import *
robot = Robot()
robot.turn(RIGHT)
while True:
    seen = robot.vision.get_data(SPORTS_BALL)[0]
    if seen.exists:
        ${dawdle}
        robot.turn_to(robot.inertial.get_heading() + seen.bearing)
        break
    wait(20, MSEC)
`;
  const { rover, isOver } = await run('Sarvik', code, 30_000, slowly);
  expect(isOver).toBe(true);
  expect(Math.abs(rover.placeOf(0)!.bearing) < 2).toBe(isMet);
});

test('a robot tells its own name and battery, and stands still while nobody holds the sticks', async () => {
  const code = `from orvane import *
robot = Robot()
controller = Controller()
print(robot.get_name(), robot.get_battery_level())
robot.move_with_vectors(controller.axis1.position(), 0, controller.axis2.position())
`;
  expect(await run('Sarvik', code)).toMatchObject({ output: 'Robo 87\r\n', isOver: true });
});

test.each(['system', 'system_high_res'])(
  'random numbers that begin with timer.%s are others in each run',
  async (clock) => {
    const code = `from orvane import *
import urandom
brain = Brain()
urandom.seed(int(brain.timer.${clock}()))
print(urandom.randint(1, 1000000))
`;
    // The second run starts only when the first is over, so the clock has moved on by then and
    // gives another seed.
    const [first, second] = [await run('Kelda', code), await run('Kelda', code)];
    // Makes sure that a number was printed, as two different error messages would also differ.
    expect(first.output).toMatch(/^\d+\r\n$/);
    expect(second.output).not.toBe(first.output);
  },
);

test('each of the six lights has its own colour', async () => {
  const code = `from orvane import *
robot = Robot()
robot.led.on(ALL_LEDS, BLUE)
robot.led.on(LED2, RED)
robot.led.off(LED6)
`;
  const { rover } = await run('Sarvik', code);
  // The lights stay in the order in which they were first lit, and a later change keeps their
  // place. They are still to be seen after the program, since only the next beginning clears them.
  expect([...rover.lights.values()].map(({ shown }) => shown)).toEqual([
    ...['blue', 'red', 'blue', 'blue', 'blue', 'transparent'],
  ]);
});

test('a friend who is not there does not answer', async () => {
  const code = `from orvane import *
robot = Robot()
robot.link.send("Hello")
print(robot.link.is_connected(), robot.link.is_message_available())
print(robot.link.receive())
`;
  const { output, isOver } = await run('Sarvik', code, 1500);
  // receive() waits for a message that never comes, so its print is missing and the program is
  // still running after 1500 milliseconds.
  expect({ output, isOver }).toEqual({ output: 'False False\r\n', isOver: false });
});

const onMat = {
  Torra: `from orvane import *
brain = Brain()
wheels = DriveTrain(Motor(Ports.PORT1, False), Motor(Ports.PORT10, True), 319.19, 295, 130, MM, 1)
tracker = Line(brain.three_wire_port.a)
wheels.set_drive_velocity(100, PERCENT)
`,
  FlennController: `from orvane import *
drone = Drone()
drone.set_climb_velocity(100)
drone.set_move_velocity(100)
`,
  Sarvik: `from orvane import *
robot = Robot()
`,
};

// Each row has its name, the kind of robot, the lines that follow that robot's opening in `onMat`,
// what they print, and what the robot says it could not do.
test.each([
  [
    'a drone on the ground stays there',
    'FlennController',
    `drone.move_for(0, 300, MM)
drone.climb_for(UP, 300, MM)
print(drone.is_landed(), drone.get_y_position(MM), drone.get_z_position(MM))`,
    'True 0 0',
    ['ground'],
  ],
  [
    'a drone on the ground cannot hover',
    'FlennController',
    `drone.hover()
print(drone.is_hovering())`,
    'False',
    ['ground'],
  ],
  [
    'a drone climbs until it is high enough, and lands',
    'FlennController',
    `drone.take_off(300, MM)
print(drone.is_landed(), drone.is_hovering())
drone.climb(UP)
while drone.get_z_position(MM) < 600:
    wait(20, MSEC)
drone.land(wait=False)
print(drone.is_landing())
while not drone.is_landed():
    wait(20, MSEC)
print(drone.get_z_position(MM), drone.range.get_distance(DOWNWARD_RANGE, MM))`,
    'False True\nTrue\n0 0',
    [],
  ],
  [
    'a drone knows its place, counted anew where the program says so',
    'FlennController',
    `drone.take_off(300, MM)
drone.move_for(90, 200, MM)
print(round(drone.get_x_position(MM)))
drone.set_xyz_position(x=0, units=MM)
drone.move_to(-100, 100, 300, MM)
print(round(drone.get_x_position(MM)), round(drone.get_y_position(MM)), round(drone.get_z_position(MM)))`,
    '200\n-100 100 300',
    [],
  ],
  [
    'a line tracker waits for the black line',
    'Torra',
    `wheels.drive_for(FORWARD, 320, MM)
print(tracker.reflectivity(PERCENT) > 40)
wheels.set_drive_velocity(20, PERCENT)
wheels.drive(FORWARD)
while tracker.reflectivity(PERCENT) > 40:
    wait(5, MSEC)
wheels.stop()
print(wheels.is_moving())`,
    'True\nFalse',
    [],
  ],
  [
    'a robot turns until it sees the tag that hangs on the wall',
    'Sarvik',
    `robot.turn_for(RIGHT, 90)
print(robot.vision.get_data(ALL_TAGS)[0].exists)
robot.turn(LEFT)
while not robot.vision.get_data(TAG1)[0].exists:
    wait(20, MSEC)
robot.stop_all_movement()
found = robot.vision.get_data(ALL_TAGS)[0]
print(found.id, found.matches(TAG1), found.matches(TAG4), robot.vision.get_data(TAG4)[0].exists)`,
    'False\n1 True False False',
    ['AprilTag 4'],
  ],
  [
    'a camera on its cable tells tags and cubes apart',
    'Torra',
    `camera = AiVision(Ports.PORT5, AiVision.ALL_TAGS, AiVision.ALL_AIOBJS)
print(*[each.id for each in camera.take_snapshot(AiVision.ALL_TAGS)])
cubes = camera.take_snapshot(AiVision.ALL_AIOBJS)
print(len(cubes), len([each for each in cubes if each.id == ClassroomElements.RED_CUBE]))`,
    '1\n3 1',
    [],
  ],
  [
    'a program ends where it says so',
    'Torra',
    `print("here")
brain.program_stop()
print("there")`,
    'here',
    [],
  ],
  [
    'what it has not, it does not make up, and says so',
    'Torra',
    `pot = Potentiometer(brain.three_wire_port.b)
print(pot.angle(DEGREES))`,
    '0',
    ['device.Potentiometer'],
  ],
] as const)('%s', async (_what, type, code, output, told) => {
  const { rover, ...end } = await run(type, `${onMat[type]}${code}\n`);
  expect(end).toEqual({ output: `${output.replaceAll('\n', '\r\n')}\r\n`, isOver: true });
  // Being kept on the ground is a flag of its own and not among the lacks, so it is added at the
  // end as "ground".
  expect([...rover.lacks, ...(rover.isKeptDown ? ['ground'] : [])]).toEqual(told);
});

test('a command that it does not know is named, too', () => {
  const rover = new Rover();
  perform(rover, { title: 'Brain.Lcd.draw_star', device: '', values: [], keywords: {} });
  expect([...rover.lacks]).toEqual(['draw_star()']);
});

test.each(Object.entries(apis))('%s: no question is answered with something made up', (_line, api) => {
  const questions = api.classes.flatMap((owner) =>
    membersOf(api, owner, 'python').flatMap((member) =>
      member.kind === 'function' && member.returns !== 'void'
        ? `${owner.name.python}.${member.name.python}`
        : [],
    ),
  );
  // If the list were empty by mistake, the check below would find nothing open and pass.
  expect(questions.length).toBeGreaterThan(20);
  // What was seen tells that itself.
  const open = questions.filter((title) => !rowOf(title) && title !== 'VisionObject.matches');
  // Comparing the list itself, and not its length, shows the names of the unanswered questions
  // when this fails.
  expect(open).toEqual([]);
});
