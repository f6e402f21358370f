/** The part of a program that lets the handheld controllers drive the robot, as their settings say. */
import { capitalised } from '@pelmora/basics';
import { ofClass } from '../Manager/configuration';
import type { DeviceObject } from '../Manager/DeviceObject';
import type { RemoteControllerCode } from '../Manager/DeviceTypes';
import { getMotorDeviceByName } from '../Manager/names';
import type { TargetLanguage } from '../settings';
import { type ButtonPair, type ControllerLayout, flipKey } from './controllerLayout';
import { sideNames } from './drivetrain';

/** Sticks never rest at exactly 0: up to this many percent count as let go. */
const DEAD_BAND = 5;

/**
 * One arm of an if chain: a condition without its outer brackets and the statements to run when it
 * holds. `choose` writes the arms in order, so in the program an earlier arm wins over a later
 * one.
 */
type Branch = [condition: string, statements: string[]];

/**
 * An empty line stays empty and gets no trailing blanks. Nested calls add up: a Python statement
 * inside an `if` of the loop ends up 4 + 4 + 4 = 12 spaces deep.
 */
const indent = (lines: string[], by: string) => lines.map((line) => line && by + line);

/**
 * The code that builds controls takes its wording from this table or from `python`, so it needs no
 * language test of its own once the table is picked.
 */
const cpp = {
  enabled: 'RemoteControlCodeEnabled',
  true: 'true',
  false: 'false',
  and: '&&',
  or: '||',
  forward: 'spin(forward)',
  reverse: 'spin(reverse)',
  velocity: (value: string) => `setVelocity(${value}, percent)`,
  button: (name: string) => `Button${name}`,
  axis: (name: string) => `Axis${name}`,
  variable: (owner: string, word: string) => `${owner}${word}`,
  comment: (text: string) => `// ${text}`,
  declare: (type: string, name: string, value: string) => `${type} ${name} = ${value};`,
  statement: (text: string) => `${text};`,
  // Each arm after the first closes the one before it, which leaves a single brace for the end.
  choose: (branches: Branch[]) => [
    ...branches.flatMap(([condition, statements], index) => [
      `${index === 0 ? 'if' : '} else if'} (${condition}) {`,
      ...indent(statements, '  '),
    ]),
    '}',
  ],
  // The lines in `before` run once, ahead of the endless loop, so the flags declared there keep
  // their values from pass to pass.
  task: (before: string[], loop: string[]) => [
    'int remoteControlLoop() {',
    '  // The robot must stand still until then',
    '  waitUntil(isRobotReady);',
    ...indent([...before, 'while (true) {', ...indent([...loop, 'wait(20, msec);'], '  '), '}'], '  '),
    '  return 0;',
    '}',
  ],
  start: 'task remoteControlTask(remoteControlLoop);',
};

/**
 * Typed after `cpp`: a key added there has to be added here too, or the code no longer compiles.
 */
const python: typeof cpp = {
  enabled: 'remote_control_code_enabled',
  true: 'True',
  false: 'False',
  and: 'and',
  or: 'or',
  forward: 'spin(FORWARD)',
  reverse: 'spin(REVERSE)',
  velocity: (value) => `set_velocity(${value}, PERCENT)`,
  button: (name) => `button${name}`,
  axis: (name) => `axis${name}`,
  // The word has to begin with a capital, since that is what puts an underscore after the owner:
  // "controller_1" and "LeftSpeed" give "controller_1_left_speed".
  variable: (owner, word) => `${owner}${word.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`)}`,
  comment: (text) => `# ${text}`,
  declare: (_type, name, value) => `${name} = ${value}`,
  statement: (text) => text,
  choose: (branches) =>
    branches.flatMap(([condition, statements], index) => [
      `${index === 0 ? 'if' : 'elif'} ${condition}:`,
      ...indent(statements, '    '),
    ]),
  task: (before, loop) => [
    'def remote_control_loop():',
    ...indent([...before, 'while True:', ...indent([...loop, 'wait(20, MSEC)'], '    ')], '    '),
  ],
  start: 'remote_control_thread = Thread(remote_control_loop)',
};

/** The lines of one control, and the flag that remembers whether it is driving its motors. */
interface Control {
  /**
   * Starts with the controller's code name, so the controls of two controllers do not share a
   * flag.
   */
  flag: string;
  /**
   * Run on each pass of the loop. The flag's declaration must not be among them, or the flag would
   * be reset before it is read.
   */
  lines: string[];
}

type Axis = keyof ControllerLayout['axes'];

/** The stick direction that drives and the one that steers. In tank mode each stick drives its own side instead. */
const steering: Record<string, [drive: Axis, steer: Axis]> = {
  arcadel: ['leftY', 'leftX'],
  arcader: ['rightY', 'rightX'],
  split: ['leftY', 'rightX'],
  splitRight: ['rightY', 'leftX'],
};

function controlsOf(controller: DeviceObject, layout: ControllerLayout, lang: TargetLanguage): Control[] {
  const say = lang === 'python' ? python : cpp;
  const name = controller.getCodeName(lang);
  const { setting } = controller;

  /** Motors are stopped once, when the control is let go: in between, the rest of the program may use them. */
  function control(flag: string, motors: string[], before: string[], branches: Branch[]): Control {
    // While the switch is off none of these branches can hold, so a control that was driving drops
    // to its let-go branch and its motors stop.
    const held = branches.map(
      ([condition, calls]): Branch => [
        `${say.enabled} ${say.and} ${condition}`,
        [...calls, `${flag} = ${say.true}`].map(say.statement),
      ],
    );
    const letGo = [...motors.map((motor) => `${motor}.stop()`), `${flag} = ${say.false}`].map(say.statement);
    // The flag is tested last. Put first, it would stop the motors on every second pass while the
    // control is still held.
    return { flag, lines: [...before, ...say.choose([...held, [flag, letGo]]), ''] };
  }

  function sticks(): Control[] {
    const position = (axis: Axis) => `${name}.${say.axis(layout.axes[axis])}.position()`;
    // For "tank", "none" or a missing setting there is no entry, and both names stay undefined.
    const [drive, steer] = steering[setting.drive ?? '']?.map(position) ?? [];
    // Without a drivetrain the two sides are not declared, so code that names them could not run.
    if (ofClass('smartdrive').length === 0 || (!drive && setting.drive !== 'tank')) return [];
    // With one drive and one steer direction the two are mixed: drive 50 and steer 20 give 70 on
    // the left and 30 on the right.
    const values = drive
      ? [`${drive} + ${steer}`, `${drive} - ${steer}`]
      : [position('leftY'), position('rightY')];
    // The positions are read once per pass into variables, so the test and the motor calls work
    // with the same values.
    const speeds = ['LeftSpeed', 'RightSpeed'].map((word) => say.variable(name, word));
    const sides = sideNames(lang);
    // One side beyond the dead band is enough to set both: 40 and 3 drive, while 5 and 5 count as
    // let go.
    const isPushed = speeds.map((speed) => `abs(${speed}) > ${DEAD_BAND}`).join(` ${say.or} `);
    // Sides and speeds are both ordered left, right, so one index pairs them. The direction is
    // always forward, and a negative speed turns it round.
    const calls = sides.flatMap((side, index) => [
      `${side}.${say.velocity(speeds[index]!)}`,
      `${side}.${say.forward}`,
    ]);
    const before = [
      say.comment('The joysticks drive the drivetrain'),
      ...speeds.map((speed, index) => say.declare('int', speed, values[index]!)),
    ];
    // The brackets hold the "or" together once the switch is joined on with "and". Without them
    // the right side could drive while the switch is off.
    return [control(say.variable(name, 'IsDriving'), sides, before, [[`(${isPushed})`, calls]])];
  }

  function buttons({ key, up, down }: ButtonPair): Control[] {
    const motor = getMotorDeviceByName(setting[key] ?? '')?.getCodeName(lang);
    if (!motor) return [];
    // A flipped pair swaps which button spins forward. The comment written into the program keeps
    // the order up, down.
    const [forward, reverse] = setting[flipKey(key)] === 'true' ? [down, up] : [up, down];
    const spin = (button: string, call: string): Branch => [
      `${name}.${say.button(button)}.pressing()`,
      [`${motor}.${call}`],
    ];
    const flag = say.variable(name, `Holds${capitalised(key)}`);
    const comment = say.comment(`${up} and ${down} spin ${motor}`);
    // With both buttons pressed the first branch wins, so the motor spins forward.
    return [control(flag, [motor], [comment], [spin(forward, say.forward), spin(reverse, say.reverse)])];
  }

  return [...sticks(), ...layout.pairs.flatMap(buttons)];
}

/** The switch is declared even where the controllers drive nothing, since a block can set it. */
export const remoteControllerCode =
  (layout: ControllerLayout) =>
  (controllers: DeviceObject[], lang: TargetLanguage): RemoteControllerCode => {
    const say = lang === 'python' ? python : cpp;
    const enabled = [
      say.comment('While this is on, the controller drives the robot as set in Devices'),
      say.declare('bool', say.enabled, say.true),
    ];
    const controls = controllers.flatMap((controller) => controlsOf(controller, layout, lang));
    // There is no loop to start here, so `start` is left out.
    if (controls.length === 0) return { task: enabled.join('\n') };
    // All controls of all controllers share one loop, and their flags begin as false, so nothing
    // is stopped before it has been driven.
    const loop = say.task(
      controls.map(({ flag }) => say.declare('bool', flag, say.false)),
      controls.flatMap(({ lines }) => lines),
    );
    return { task: [...enabled, '', ...loop].join('\n'), start: say.start };
  };
