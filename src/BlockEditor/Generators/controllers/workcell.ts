/** The workcell's six-axis arm and its signal tower. The arm takes millimetres. */
import { capitalised } from '@pelmora/basics';
import { fieldOf } from '../rows';
import { getSignalTower, getWendalArm } from './devices';
import { does, group, reads } from './family';
import type { Place, Word } from './place';
import { constant, oneOf } from './vocabulary';

const isInInches = ({ block }: Place) => fieldOf(block, 'UNITS') === 'in';

/**
 * The code is asked for at the order of a multiplication, so that a sum gets parentheses: `(a + b)
 * * 25.4`, where `a + b * 25.4` would convert only b. An empty input gives 0.
 */
const factor = ({ block, generator }: Place, name: string): string =>
  generator.valueToCode(block, name, generator.order('MULTIPLICATION')) || '0';

/**
 * The conversion is left to the finished program: an input of 2 in inches is written as `2 *
 * 25.4`, which is 50.8 millimetres.
 */
const length: Word = (place, name) => factor(place, name) + (isInInches(place) ? ' * 25.4' : '');
const coordinates: Word = (place) => ['X', 'Y', 'Z'].map((name) => length(place, name)).join(', ');

/**
 * The angles are passed to the arm in this order, so the list serves both to test an axis and to
 * place its argument.
 */
const axes = ['yaw', 'roll', 'pitch'];

/** The block names one of the three angles. An axis that the arm lacks makes all three 0. */
const angles =
  (other: (place: Place, axis: string) => string): Word =>
  (place) => {
    const chosen = fieldOf(place.block, 'AXIS');
    const amount = factor(place, 'DISTANCE');
    if (!axes.includes(chosen)) return '0, 0, 0';
    // With 30 for `pitch`, `anglesBy` gives `0, 0, 30`. In Python `anglesTo` fills the first two
    // from the arm instead: `arm.get_yaw(), arm.get_roll(), 30`, if the arm is called `arm`.
    return axes.map((axis) => (axis === chosen ? amount : other(place, axis))).join(', ');
  };

/**
 * In a relative move 0 leaves an angle as it is, so the arm need not be asked for the other two.
 */
const anglesBy = angles(() => '0');
/** Python keeps the two other angles as they are. */
const anglesTo = angles((place, axis) =>
  place.isPython ? `${getWendalArm(place, 'ARM')}.get_${axis}()` : '0',
);

/**
 * The axis `yaw` is read by `get_yaw` in Python and by `getYaw` in C++.
 */
const readerOf = (axis: string, { isPython }: Place) =>
  isPython ? `get_${axis}` : `get${capitalised(axis)}`;

/**
 * Only the first letter of the field names the axis here. Inches are divided where `length`
 * multiplies, so 50.8 from the arm becomes 2. `{ARM}` stays in the text for the row's words to
 * fill.
 */
const position = (place: Place) =>
  `{ARM}.${readerOf(fieldOf(place.block, 'AXIS').charAt(0), place)}()${isInInches(place) ? ' / 25.4' : ''}`;

const orientation = (place: Place) => `{ARM}.${readerOf(fieldOf(place.block, 'AXIS'), place)}()`;

/**
 * The words of a group also hold for the groups inside it, which is why `{ARM}` is given once for
 * all the nested rows.
 */
const armRows = [
  // These two read their coordinates before the arm.
  ...group({ words: { coordinates, ARM: getWendalArm } }, [
    does('arm_move_to_position', '{ARM}.moveTo({coordinates}{wait});', '{ARM}.move_to({coordinates}{wait})'),
    does('arm_move_for', '{ARM}.moveInc({coordinates}{wait});', '{ARM}.move_inc({coordinates}{wait})'),
  ]),
  ...group({ words: { ARM: getWendalArm } }, [
    ...group({ words: { angles: anglesTo } }, [
      does(
        'arm_move_end_effector_orientation_to',
        '{ARM}.moveEndEffectorTo({angles}{wait});',
        '{ARM}.move_end_effector_to({angles}{wait})',
      ),
      reads(
        'sensing_end_effector_reach_to',
        '{ARM}.canEndEffectorReachTo({angles})',
        '{ARM}.can_end_effector_reach_to({angles})',
      ),
    ]),
    ...group({ words: { angles: anglesBy } }, [
      does(
        'arm_move_end_effector_orientation_inc',
        '{ARM}.moveEndEffectorInc({angles}{wait});',
        '{ARM}.move_end_effector_inc({angles}{wait})',
      ),
      reads(
        'sensing_end_effector_reach_inc',
        '{ARM}.canEndEffectorReachInc({angles})',
        '{ARM}.can_end_effector_reach_inc({angles})',
      ),
    ]),
    ...group({ words: { coordinates } }, [
      reads(
        'sensing_arm_reach_to',
        '{ARM}.canArmReachTo({coordinates})',
        '{ARM}.can_arm_reach_to({coordinates})',
      ),
      reads(
        'sensing_arm_reach_inc',
        '{ARM}.canArmReachInc({coordinates})',
        '{ARM}.can_arm_reach_inc({coordinates})',
      ),
    ]),
    does('arm_set_move_speed', '{ARM}.setSpeed({SPEED});', '{ARM}.set_speed({SPEED})', {
      inputs: ['COMMA', 'MULTIPLICATIVE'],
    }),
    does('arm_set_control_stop', '{ARM}.setControlStop(true);', '{ARM}.set_control_stop(True)'),
    does('arm_set_magnet', '{ARM}.setEndEffectorMagnet({holds});', '{ARM}.set_end_effector_magnet({holds})', {
      words: { holds: oneOf('SET_MAGNET', { engaged: ['true', 'True'], released: ['false', 'False'] }) },
    }),
    does('arm_set_end_effector', '{ARM}.setEndEffectorType({tool});', '{ARM}.set_end_effector_type({tool})', {
      words: { tool: oneOf('END_EFFECTOR', { pen: ['pen', 'PEN'], magnet: ['magnet', 'MAGNET'] }) },
    }),
    does('arm_set_pen_offset', '{ARM}.setPenOffset({PEN_OFFSET});', '{ARM}.set_pen_offset({PEN_OFFSET})', {
      words: { PEN_OFFSET: length },
    }),
    reads('sensing_arm_position', position, position, {
      // With the division the code is no longer a bare call. The weaker order lets a surrounding
      // block add parentheses, as in `10 / (arm.get_x() / 25.4)`.
      order: (place) => (isInInches(place) ? 'MULTIPLICATION' : 'MEMBER'),
    }),
    reads('sensing_arm_orientation', orientation, orientation),
    reads('sensing_arm_is_done', '{ARM}.isDone()', '{ARM}.is_done()'),
  ]),
];

/**
 * Each pair in `pattern` holds the C++ word and then the Python one, so `blinking` is written as
 * `signaltower::blink` or `SignalTower.BLINK`.
 */
const towerRow = does(
  'looks_signalTower_set_light',
  '{TOWER}.setColor({light}, signaltower::{pattern});',
  '{TOWER}.set_color({light}, SignalTower.{pattern})',
  {
    words: {
      TOWER: getSignalTower,
      light: constant('SET_COLOR', 'signaltower::', 'SignalTower.'),
      pattern: oneOf('SET_LIGHT_PATTERN', {
        solid: ['on', 'ON'],
        blinking: ['blink', 'BLINK'],
        off: ['off', 'OFF'],
      }),
    },
  },
);

export const workcellRows = group({ prefix: 'wendal' }, [...armRows, towerRow]);
