/*
 * Runs a program's motion blocks by turning them into calls on `sarvikController`. The `blocks`
 * table pairs opcodes with method names of the class, and `liveOpcodes` is derived from it. A
 * motion handler converts its raw fields with the small readers below, then sends its call through
 * `command`, which supplies the block id and absorbs a rejected promise. The two velocities are
 * the shared state: the set blocks write them and send nothing, and later moves read them.
 */
import { clamp, MM_PER_INCH } from '@pelmora/basics';
import { type BlockArgs, type BlockUtility, Cast, type ExtensionInfo, type Runtime } from '@pelmora/blockvm';
import { sarvikController } from '../../HardwareInterface/controllers/OrvaneSarvikController';
import { getLogger } from '../../logger';
import { directionAngles } from '../Blocks/CameraRobots/options';
import { ExtensionBase, extensionRows, sharedBlocks } from './Extension';
import { waits } from './utils/readings';
import { BlockTypes } from './utils/types';

const log = getLogger('SarvikBlocks');

const { COMMAND, EVENT, REPORTER } = BlockTypes;
const rowsOf = extensionRows<SarvikBlocks>('sarvik_');

/**
 * Two opcodes may share one handler: the direction and the angle variant of a move differ only in
 * the field they carry, and `angleOf` sorts that out.
 */
const blocks = [
  { opcode: 'sarvik_events_when_started', blockType: EVENT, text: 'when started' },
  { opcode: 'sarvik_logic_when_timer', blockType: EVENT, text: 'when timer' },
  ...sharedBlocks('sarvik_'),
  ...rowsOf(REPORTER)({ logic_get_time: 'sensingTimer' }),
  ...rowsOf(COMMAND)({
    logic_reset: 'sensingResetTimer',
    motion_move_direction: 'moveDirection',
    motion_move_at_angle: 'moveDirection',
    motion_move_direction_for: 'moveDirectionFor',
    motion_move_at_angle_for: 'moveDirectionFor',
    motion_turn_direction: 'turnDirection',
    motion_turn_direction_for: 'turnDirectionFor',
    motion_turn_to_heading: 'turnToHeading',
    motion_stop_all_movement: 'stopAllMovement',
    motion_set_move_velocity: 'setMoveVelocity',
    motion_set_turn_velocity: 'setTurnVelocity',
  }),
];

/** The blocks that this extension runs. All others need the robot's own Python. */
export const liveOpcodes = blocks.map(({ opcode }) => opcode);

const START_VELOCITY = 50;

/**
 * An unknown word is logged and gives 0, so the move still goes out, at angle 0.
 */
function getAngleFromDirection(direction: unknown): number {
  const angle = directionAngles[String(direction)];
  if (angle === undefined) log.error('unknown direction:', direction);
  return angle ?? 0;
}

/** "Infinity" is no word that the robot knows. */
const finite = (value: unknown): number => [Cast.toNumber(value)].find(Number.isFinite) ?? 0;
/**
 * ANGLE wins whenever the block has that field, even if it holds 0; DIRECTION is looked up only
 * without it.
 */
const angleOf = ({ ANGLE, DIRECTION }: BlockArgs) =>
  ANGLE === undefined ? getAngleFromDirection(DIRECTION) : finite(ANGLE);
const signOf = ({ DIRECTION }: BlockArgs) => (DIRECTION === 'left' ? -1 : 1);
/**
 * A velocity of 150 becomes 100 and -20 becomes 0, so direction never comes from the velocity
 * field.
 */
const percent = ({ VELOCITY }: BlockArgs) => clamp(finite(VELOCITY), 0, 100);

/** A command that fails, as all do at Stop, only ends its block. */
const command = ({ thread }: BlockUtility, call: (blockId: string) => Promise<void>): Promise<void> =>
  call(thread.stack.at(-1) ?? '').catch((reason: unknown) => log.warn('the command has ended:', reason));

/** The camera robot's moves, run live over Bluetooth. */
export class SarvikBlocks extends ExtensionBase {
  /**
   * Read when a move block starts, so a later change does not alter a command already sent.
   */
  driveVelocity = START_VELOCITY;
  turnVelocity = START_VELOCITY;

  constructor(runtime: Runtime) {
    super(runtime);
    this.buildPrimitives();
    this.followConnection();
    runtime.on('PROJECT_START', () => {
      sarvikController.programStart('start').catch((error: unknown) => log.warn('not started:', error));
    });
  }

  getInfo(): ExtensionInfo {
    return { id: 'sarvikBlocks', blocks };
  }

  override setExtensionDefaults(): void {
    super.setExtensionDefaults();
    this.driveVelocity = this.turnVelocity = START_VELOCITY;
  }

  moveDirection(args: BlockArgs, util: BlockUtility): Promise<void> {
    return command(util, (id) => sarvikController.drive(id, angleOf(args), this.driveVelocity));
  }

  moveDirectionFor(args: BlockArgs, util: BlockUtility): Promise<void> {
    // Goes out in whole millimetres: 10 in gives 254, and 0.5 in gives 12.7, rounded to 13.
    // Without DISTANCE the amount is taken from AMOUNT.
    const distance = Math.round(
      finite(args.DISTANCE ?? args.AMOUNT) * (args.UNITS === 'in' ? MM_PER_INCH : 1),
    );
    return command(util, (id) =>
      sarvikController.driveFor(
        id,
        distance,
        angleOf(args),
        0,
        this.driveVelocity,
        this.turnVelocity,
        waits(args),
      ),
    );
  }

  turnDirection(args: BlockArgs, util: BlockUtility): Promise<void> {
    // An open-ended turn has no angle to carry the side, so the sign goes on the velocity: left at
    // 50 is sent as -50.
    return command(util, (id) => sarvikController.turn(id, signOf(args) * this.turnVelocity));
  }

  turnDirectionFor(args: BlockArgs, util: BlockUtility): Promise<void> {
    // Here the sign goes on the angle and the velocity stays positive: left by 90 is sent as -90.
    const angle = signOf(args) * finite(args.DISTANCE);
    return command(util, (id) => sarvikController.turnFor(id, angle, this.turnVelocity, waits(args)));
  }

  turnToHeading(args: BlockArgs, util: BlockUtility): Promise<void> {
    return command(util, (id) =>
      sarvikController.turnTo(id, finite(args.HEADING), this.turnVelocity, waits(args)),
    );
  }

  stopAllMovement(_args: BlockArgs, util: BlockUtility): Promise<void> {
    return command(util, sarvikController.driveStop);
  }

  setMoveVelocity(args: BlockArgs): void {
    this.driveVelocity = percent(args);
  }

  setTurnVelocity(args: BlockArgs): void {
    this.turnVelocity = percent(args);
  }
}
