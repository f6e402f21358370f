/** What the arm's blocks do when a program runs live on it. */
import { MM_PER_INCH } from '@pelmora/basics';
import {
  type BlockArgs,
  type BlockUtility,
  Cast,
  type ExtensionBlock,
  type ExtensionInfo,
  type Runtime,
} from '@pelmora/blockvm';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { EndEffectorType } from '../../HardwareInterface/Wendal/Arm';
import { armInterface as arm } from '../../HardwareInterface/Wendal/armInterface';
import * as errors from '../../HardwareInterface/Wendal/errors';
import { TowerColor, TowerState } from '../../HardwareInterface/Wendal/SignalTower';
import { i18n } from '../../i18n';
import { getLogger } from '../../logger';
import type { TextKey } from '../../textKeys';
import { ExtensionBase, extensionRows, sharedBlocks } from './Extension';
import { waits } from './utils/readings';
import { BlockTypes } from './utils/types';

const log = getLogger('WendalBlocks');

const WHEN_BUTTON = 'wendal_events_when_signalTower_bumper_pressed';
const WHEN_STOPPED = 'wendal_events_when_control_stopped';
const hats = [
  'torra_events_when_started',
  'wendal_events_when_started',
  'torra_events_when_timer',
  WHEN_BUTTON,
  WHEN_STOPPED,
];

const { BOOLEAN, COMMAND, EVENT, REPORTER } = BlockTypes;
const rowsOf = extensionRows<WendalBlocks>('wendal_');

const blocks: ExtensionBlock[] = [
  ...hats.map((opcode) => ({ opcode, blockType: EVENT })),
  ...sharedBlocks('torra_'),
  ...rowsOf(COMMAND)({
    arm_move_to_position: 'armMoveToPosition',
    arm_move_for: 'armMoveInc',
    arm_move_end_effector_orientation_to: 'armTurnEndEffectorTo',
    arm_move_end_effector_orientation_inc: 'armTurnEndEffectorInc',
    arm_set_move_speed: 'armSetMoveSpeed',
    arm_set_control_stop: 'armSetControlStop',
    arm_set_magnet: 'armSetEndEffectorMagnet',
    arm_set_end_effector: 'armSetEndEffectorType',
    arm_set_pen_offset: 'armSetPenOffset',
    looks_signalTower_set_light: 'signalTowerSetLight',
    console_print: 'looksPrint',
    console_next_row_virtual: 'looksNextRow',
    console_clear_virtual: 'looksClear',
    console_set_print_precision_virtual: 'looksSetPrintPrecision',
  }),
  ...rowsOf(REPORTER)({
    sensing_arm_position: 'armSensingPosition',
    sensing_arm_orientation: 'armSensingOrientation',
  }),
  ...rowsOf(BOOLEAN)({
    sensing_arm_is_done: 'armSensingIsDone',
    sensing_arm_reach_to: 'armSensingCanArmReachTo',
    sensing_arm_reach_inc: 'armSensingCanArmReachInc',
    sensing_end_effector_reach_to: 'armSensingCanEndEffectorReachTo',
    sensing_end_effector_reach_inc: 'armSensingCanEndEffectorReachInc',
  }),
];

type Three = [number, number, number];

/**
 * Everything but 'mm' counts as inches, a block without a UNITS field included.
 */
const unitOf = ({ UNITS }: BlockArgs) => (UNITS === 'mm' ? 1 : MM_PER_INCH);
/**
 * X, Y and Z in millimetres, in the order in which the arm calls take them: 2 in becomes 50.8. The
 * cast is needed because `map` forgets the length, and the result is spread into fixed parameters.
 */
const placeOf = (args: BlockArgs) =>
  [args.X, args.Y, args.Z].map((each) => Cast.toNumber(each) * unitOf(args)) as Three;

/**
 * The order matters: the angles are spread into the arm's calls by position, so a change here
 * would send one angle as another.
 */
const angleNames = ['yaw', 'roll', 'pitch'] as const;
/** The block names one of the three angles; `other` answers the two others. */
const anglesOf = ({ AXIS, DISTANCE }: BlockArgs, other: (axis: (typeof angleNames)[number]) => number) =>
  angleNames.map((axis) => (axis === AXIS ? Cast.toNumber(DISTANCE) : other(axis))) as Three;
/**
 * For an absolute turn the two unnamed angles keep their present values. With yaw 10, roll 0 and
 * pitch 5, a block that sets roll to 30 gives [10, 30, 5].
 */
const anglesTo = (args: BlockArgs) => anglesOf(args, (axis) => arm._status[axis]);
/**
 * For a turn by an amount the unnamed angles change by 0, so roll by 30 gives [0, 30, 0].
 */
const anglesBy = (args: BlockArgs) => anglesOf(args, () => 0);

/**
 * Words missing here fall back to `TowerState.OFF` in `signalTowerSetLight`.
 */
const patterns: Record<string, TowerState> = { solid: TowerState.ON, blinking: TowerState.BLINK };

/** What is said at the block, as the key of a text, and whether the run ends there. */
type Verdict = [key: TextKey, endsRun: boolean];

/**
 * Shared by blocks after whose failure the program may go on, such as the reach questions.
 */
const invalidPosition: Verdict = ['Invalid position', false];

/** After a move that was not made, the next blocks would work at the wrong place. */
function handleWendalError(error: unknown): Verdict | undefined {
  // Errors other than the two tested here give no verdict: `attempt` logs them, but nothing is
  // said at the block and the run goes on.
  if (error instanceof errors.InvalidPositionError) return ['Unreachable destination', true];
  return error instanceof errors.InvalidPathError ? ['Invalid path', true] : undefined;
}

/**
 * Only announces the failure. `endsRun` travels with the event, and ending the run is left to
 * whoever listens.
 */
function reportErrorToBlock(blockId: string, [key, endsRun]: Verdict): void {
  GlobalEventSystem.fireEvent('Arm.BlockFailed', { blockId, message: i18n.t(key), endsRun });
}

/** The block finishes, however the arm answers. */
async function attempt<Answer>(
  util: BlockUtility,
  verdict: Verdict | typeof handleWendalError,
  ask: () => Answer,
): Promise<Awaited<Answer> | undefined> {
  // Read now: when the answer comes, `util` belongs to another script.
  const blockId = util.thread.peekStack();
  try {
    // The `await` must stay: a bare `return ask()` would hand a rejected promise past the `catch`.
    // Calling `ask` inside the `try` also catches what it throws at once, before any promise
    // exists.
    return await ask();
  } catch (error) {
    // Stop and a pulled cable are no fault of the block.
    if (error instanceof errors.ArmHaltedError || error instanceof errors.ArmNotConnectedError)
      return undefined;
    log.warn('the arm has not done it:', error);
    // A fixed verdict applies to whatever error is left at this point; a function picks one by the
    // kind of error.
    const said = typeof verdict === 'function' ? verdict(error) : verdict;
    if (said && blockId) reportErrorToBlock(blockId, said);
    return undefined;
  }
}

/**
 * Most handlers only convert fields and hand a closure to `attempt`, which owns all error
 * handling. What varies is the verdict: moves use `handleWendalError`, which can end the run,
 * while settings and questions bring a fixed one. A failed question therefore answers `undefined`,
 * not `false`.
 */
export class WendalBlocks extends ExtensionBase {
  constructor(runtime: Runtime) {
    super(runtime);
    this.setExtensionDefaults();
    this.buildPrimitives();
    // Readiness is read afresh from the arm on each connection change and again at project start,
    // so it does not depend on having seen an earlier event.
    const follow = () => this.setReady(arm.isConnected());
    arm.on('connectionStateChange', follow);
    runtime.on('PROJECT_START', follow);
    // Builds a listener for one hat. `isStarted` is checked when the event arrives, not when the
    // listener is made, so a press outside a run starts nothing. The prefix must match the `id` in
    // `getInfo`.
    const start = (hat: string) => () => void (runtime.isStarted && runtime.startHats(`wendalBlocks_${hat}`));
    arm.SignalTower.pressed(start(WHEN_BUTTON));
    arm.on('controlStopped', start(WHEN_STOPPED));
  }

  getInfo(): ExtensionInfo {
    return { id: 'wendalBlocks', name: 'Wendal', blocks };
  }

  // Moves.

  armMoveToPosition(args: BlockArgs, util: BlockUtility) {
    return attempt(util, handleWendalError, () => arm.moveTo(...placeOf(args), waits(args)));
  }

  armMoveInc(args: BlockArgs, util: BlockUtility) {
    return attempt(util, handleWendalError, () => arm.moveInc(...placeOf(args), waits(args)));
  }

  armTurnEndEffectorTo(args: BlockArgs, util: BlockUtility) {
    return attempt(util, handleWendalError, () => arm.moveEndEffectorTo(...anglesTo(args), waits(args)));
  }

  armTurnEndEffectorInc(args: BlockArgs, util: BlockUtility) {
    return attempt(util, handleWendalError, () => arm.moveEndEffectorInc(...anglesBy(args), waits(args)));
  }

  // Settings.

  armSetMoveSpeed({ SPEED }: BlockArgs, util: BlockUtility) {
    // The speed goes to the arm as typed, with no limit applied here; if the arm refuses it, the
    // block says so and the run goes on.
    return attempt(util, ['Invalid move speed', false], () => arm.setSpeed(Cast.toNumber(SPEED)));
  }

  armSetControlStop(_args: BlockArgs, util: BlockUtility) {
    return attempt(util, ["Can't set stop", false], () => arm.setControlStop(true));
  }

  armSetManualMovement(_args: BlockArgs, util: BlockUtility) {
    return attempt(util, ['Failed to set manual movement', false], () => arm.enableManualMovement());
  }

  armSpinEndEffector({ ANGLE }: BlockArgs, util: BlockUtility) {
    return attempt(util, invalidPosition, () => arm.spinEndEffectorAngleTo(Cast.toNumber(ANGLE), 100));
  }

  armSetEndEffectorMagnet({ SET_MAGNET }: BlockArgs, util: BlockUtility) {
    // Any choice other than 'ENGAGED' is passed on as `false`.
    return attempt(util, ['Invalid option', false], () => arm.setEndEffectorMagnet(SET_MAGNET === 'ENGAGED'));
  }

  armSetEndEffectorType({ END_EFFECTOR }: BlockArgs, util: BlockUtility) {
    // Every word but 'PEN' selects the magnet.
    const type = END_EFFECTOR === 'PEN' ? EndEffectorType.PEN : EndEffectorType.MAGNET;
    return attempt(util, invalidPosition, () => arm.setEndEffectorType(type));
  }

  armSetPenOffset(args: BlockArgs, util: BlockUtility) {
    // Unlike the other settings, a failure here ends the run. The offset is sent in millimetres,
    // so 1 in goes out as 25.4.
    return attempt(util, ['Invalid offset', true], () =>
      arm.setPenOffset(Cast.toNumber(args.PEN_OFFSET) * unitOf(args)),
    );
  }

  signalTowerSetLight({ SET_COLOR, SET_LIGHT_PATTERN }: BlockArgs, util: BlockUtility) {
    const color = TowerColor[String(SET_COLOR).toUpperCase() as keyof typeof TowerColor];
    const state = patterns[String(SET_LIGHT_PATTERN)] ?? TowerState.OFF;
    return attempt(util, ['Invalid option', false], () => arm.SignalTower.setColor(color, state));
  }

  // Sensing.

  armSensingCanArmReachTo(args: BlockArgs, util: BlockUtility) {
    return attempt(util, invalidPosition, () => arm.canArmReachTo(...placeOf(args)));
  }

  armSensingCanArmReachInc(args: BlockArgs, util: BlockUtility) {
    return attempt(util, invalidPosition, () => arm.canArmReachInc(...placeOf(args)));
  }

  armSensingCanEndEffectorReachTo(args: BlockArgs, util: BlockUtility) {
    // Uses the same angles as `armTurnEndEffectorTo`, so the question is about the very turn that
    // block would ask for from the present pose.
    return attempt(util, invalidPosition, () => arm.canEndEffectorReachTo(...anglesTo(args)));
  }

  armSensingCanEndEffectorReachInc(args: BlockArgs, util: BlockUtility) {
    return attempt(util, invalidPosition, () => arm.canEndEffectorReachInc(...anglesBy(args)));
  }

  armSensingPosition(args: BlockArgs): number {
    // The reverse of `placeOf`: the arm answers in millimetres and the result is divided, so 50.8
    // reads as 2 in inches. An unknown axis is logged and gives 0; the test is against `undefined`
    // because 0 is a real position.
    const millimetres = { xaxis: arm.getX(), yaxis: arm.getY(), zaxis: arm.getZ() }[String(args.AXIS)];
    if (millimetres === undefined) log.debug('Cannot find position');
    return (millimetres ?? 0) / unitOf(args);
  }

  armSensingOrientation({ AXIS }: BlockArgs): number {
    // Angles need no unit conversion. An unknown axis is logged and reads as 0.
    const degrees = { pitch: arm.getPitch(), roll: arm.getRoll(), yaw: arm.getYaw() }[String(AXIS)];
    if (degrees === undefined) log.debug('Cannot find position');
    return degrees ?? 0;
  }

  armSensingIsDone(): boolean {
    return arm.isDone();
  }

  signalTowerButtonPressed(): boolean {
    // The connection is tested first, so without an arm the answer is `false` and the tower is not
    // asked.
    return arm.isConnected() && arm.SignalTower.pressing();
  }
}
