/** The workcell: its six-axis arm and its signal tower. Lengths are millimetres, angles degrees. */
import { apiClass, enumeration, field } from '../define';
import { command, device, event, question, reading, WAIT } from './members';
import { allBare, words } from './units';

const PLACE = 'x: number = 120, y: number = 0, z: number = 100';
const OFFSET = 'x: number = 0, y: number = 0, z: number = 0';
const ANGLES = 'yaw: number = 0, roll: number = 0, pitch: number = 0';

/** A program on the arm itself makes both without a port. */
const PORT = 'port?: portType';

const constants = (help: (word: string) => string, ...names: string[]) =>
  names.map((name) =>
    field(`${name}|${name.toUpperCase()}`, 'count', help(name), { isStatic: true, isHidden: true }),
  );

export const workcell = (armNames: string, towerNames: string) => {
  const [cppTower, pythonTower] = towerNames.split('|');
  return {
    enums: [
      enumeration(
        'endEffectorType|EndEffectorType',
        'The tools of the arm.',
        words('magnet', 'pen'),
        allBare,
      ),
    ],
    classes: [
      apiClass('arm|Arm', 'The arm of the workcell.', device('wendal_arm', armNames, 'arm', PORT), [
        command('initializeArm', '', 'Brings the arm into its start position.', { isHidden: true }),
        command('moveTo', `${PLACE}, ${WAIT}`, 'Moves the tool to a place.'),
        command('moveInc', `${OFFSET}, ${WAIT}`, 'Moves the tool by so many millimetres.'),
        command('moveEndEffectorTo', `${ANGLES}, ${WAIT}`, 'Turns the tool to these angles.'),
        command('moveEndEffectorInc', `${ANGLES}, ${WAIT}`, 'Turns the tool by these angles.'),
        command('setSpeed', 'speed: number = 50', 'Sets how fast the arm moves, in percent.'),
        command('setControlStop', 'stopped: boolean', 'Stops the arm and lets it move no more.'),
        command('setEndEffectorType', 'tool: endEffectorType', 'Says which tool is on the arm.'),
        command('setEndEffectorMagnet', 'engaged: boolean', 'Switches the magnet on or off.'),
        command('setPenOffset', 'offset: number = 0', 'Says how far the pen sticks out of its holder.'),
        ...[
          ...[...'XYZ'].map((axis) => reading(`get${axis}`, '', `Where the tool is along the ${axis} axis.`)),
          ...['Yaw', 'Roll', 'Pitch'].map((axis) =>
            reading(`get${axis}`, '', `The tool's ${axis.toLowerCase()}.`),
          ),
          question('isDone', 'Whether the arm has finished its move.'),
          question('canArmReachTo', 'Whether the tool can get to a place.', PLACE),
          question('canArmReachInc', 'Whether the tool can move by so many millimetres.', OFFSET),
          question('canEndEffectorReachTo', 'Whether the tool can turn to these angles.', ANGLES),
          question('canEndEffectorReachInc', 'Whether the tool can turn by these angles.', ANGLES),
        ].map((member) => ({ ...member, category: 'sensing' })),
        event('controlStopped', 'when the arm is stopped for safety'),
      ]),
      apiClass(
        'signaltower|SignalTower',
        'A tower of lights with a button on top.',
        device('signal_tower', towerNames, 'looks', PORT),
        [
          command(
            'setColor',
            'color: count, state: count',
            'Switches a light on or off, or makes it blink.',
            {
              signature: `${cppTower}.setColor(signaltower::green, signaltower::on);|${pythonTower}.set_color(SignalTower.GREEN, SignalTower.ON)`,
            },
          ),
          { ...question('pressing', 'Whether the button is held down.'), category: 'sensing' },
          event('pressed', 'when the button is pressed'),
          ...constants((color) => `The ${color} light.`, 'red', 'yellow', 'green', 'blue', 'white'),
          ...constants(() => 'All lights of the tower.', 'all'),
          ...constants((state) => `A light that is ${state}.`, 'on', 'off'),
          ...constants(() => 'A light that blinks.', 'blink'),
        ],
      ),
    ],
  };
};

/** A program on the arm has no screen: its brain prints on the console. */
export const armConsole = (isHidden: boolean) => {
  const placed = { category: 'console', isHidden };
  return [
    command('|print', '...values: any = "Hello", precision?: count', 'Prints texts and numbers.', placed),
    command('|new_line', '', 'Goes to the next row of the console.', placed),
    command('|clear_console', '', 'Clears the console.', placed),
  ];
};
