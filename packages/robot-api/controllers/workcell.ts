/** The workcell: its six-axis arm and its signal tower. Lengths are millimetres, angles degrees. */
import { words } from '@pelmora/basics';
import { apiClass, enumeration, field, kindOf } from '../define';
import type { ApiMember } from '../types';
import { command, device, event, question, reading, unlisted, WAIT } from './members';
import { allBare, caps } from './units';

/**
 * moveTo and canArmReachTo both take this text, so the question and the move keep the same
 * parameters. Parsed, its first part becomes x of type number, unit millimetres, example 120. An
 * example does not make a parameter optional; only a question mark does.
 */
const PLACE = 'x: number<millimetres> = 120, y: number<millimetres> = 0, z: number<millimetres> = 100';
/**
 * Distances from where the tool is now, for moveInc and canArmReachInc. The example 0 is kept,
 * since the parser tests the text "0", which is not empty.
 */
const OFFSET = 'x: number<millimetres> = 0, y: number<millimetres> = 0, z: number<millimetres> = 0';
/**
 * Serves the absolute and the relative turns alike; only the command's name tells which is meant.
 * The order yaw, roll, pitch is the order of the arguments.
 */
const ANGLES = 'yaw: number<degrees> = 0, roll: number<degrees> = 0, pitch: number<degrees> = 0';

/** A program on the arm itself makes both without a port. */
const PORT = 'port?: portType';

/** The constants lie in the tower's class. */
const constants = (kind: string, help: string, names: string) => ({
  kind: kindOf(
    kind,
    help,
    words(names).map((name) => `signaltower::${name}|SignalTower.${name.toUpperCase()}`),
  ),
  fields: caps(...words(names)).map((name) => field(name, kind, help, { isStatic: true })),
});
/**
 * The kind goes into the enums and the fields into the tower's class, so a new word here reaches
 * both. For green the kind holds signaltower::green for C++ and SignalTower.GREEN for Python.
 * setColor refers to the kind by the text TowerLight.
 */
const lights = constants(
  'TowerLight',
  'A light of the tower, or all of them.',
  'green yellow red blue white all',
);
/**
 * These fields join the lights in one class, so the two lists must share no word. Both kinds have
 * an empty name, and robotApi keeps them apart by their kind alone.
 */
const states = constants('TowerState', 'What a light of the tower does.', 'on off blink');

/**
 * Rows that only some callers add; a list left out counts as empty.
 */
interface More {
  /**
   * Goes to the end of the arm's class, outside the group that is put under sensing.
   */
  arm?: ApiMember[];
  /**
   * Goes after the tower's own rows and before its constants.
   */
  tower?: ApiMember[];
}

/**
 * Builds one part for robotApi; the two names are passed on as the devices' instance names. The
 * arm's readings and questions are built as one list so that a single map can set their category
 * to sensing, overriding one they may already have.
 */
export const workcell = (armNames: string, towerNames: string, more: More = {}) => ({
  enums: [
    lights.kind,
    states.kind,
    enumeration('endEffectorType|EndEffectorType', 'The tools of the arm.', caps('magnet', 'pen'), allBare),
  ],
  classes: [
    apiClass('arm|Arm', 'The arm of the workcell.', device('wendal_arm', armNames, 'arm', PORT), [
      command('initializeArm', '', 'Brings the arm into its start position.', unlisted),
      command('moveTo', `${PLACE}, ${WAIT}`, 'Moves the tool to a place.'),
      command('moveInc', `${OFFSET}, ${WAIT}`, 'Moves the tool by so many millimetres.'),
      command('moveEndEffectorTo', `${ANGLES}, ${WAIT}`, 'Turns the tool to these angles.'),
      command('moveEndEffectorInc', `${ANGLES}, ${WAIT}`, 'Turns the tool by these angles.'),
      command('setSpeed', 'speed: number<percent> = 50', 'Sets how fast the arm moves, in percent.'),
      command('setControlStop', 'stopped: boolean', 'Stops the arm and lets it move no more.'),
      command('setEndEffectorType', 'tool: endEffectorType', 'Says which tool is on the arm.'),
      command('setEndEffectorMagnet', 'engaged: boolean', 'Switches the magnet on or off.'),
      command(
        'setPenOffset',
        'offset: number<millimetres> = 0',
        'Says how far the pen sticks out of its holder.',
      ),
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
      ...(more.arm ?? []),
    ]),
    apiClass(
      'signaltower|SignalTower',
      'A tower of lights with a button on top.',
      device('signal_tower', towerNames, 'looks', PORT),
      [
        command(
          'setColor',
          'color: TowerLight, state: TowerState',
          'Switches a light on or off, or makes it blink.',
        ),
        { ...question('pressing', 'Whether the button is held down.'), category: 'sensing' },
        event('pressed', 'when the button is pressed'),
        ...(more.tower ?? []),
        ...lights.fields,
        ...states.fields,
      ],
    ),
  ],
});

/** A program on the arm has no screen: its brain prints on the console. */
export const armConsole = (isUnlisted: boolean) => {
  // One set of options for the three commands, so they are listed or unlisted together. The bar at
  // the start of each name keeps them out of C++.
  const placed = { category: 'console', isUnlisted };
  return [
    command('|print', '...values: any = "Hello", precision?: count', 'Prints texts and numbers.', placed),
    command('|new_line', '', 'Goes to the next row of the console.', placed),
    command('|clear_console', '', 'Clears the console.', placed),
  ];
};
