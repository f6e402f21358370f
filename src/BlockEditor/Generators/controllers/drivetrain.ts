/** Driving, turning, and what a drivetrain reports. A program has at most one, under a fixed name. */

import { isVirtualMode } from '../../../AppInfo';
import { checkForDrivetrain, checkForGyro } from './devices';
import { does, group, reads } from './family';
import { isForVirtualRobot, KELDA, MIBO, type Place, robotModel, TWINS, type Word } from './place';

/** The middle-school robots of the simulator edition speak as virtual robots do, whatever the target. */
export const isMiboSimulatorStyle = (): boolean => isVirtualMode() || robotModel().startsWith('minster');

/**
 * Whether a reading of heading or rotation writes its unit. Kelda and Torra do so on a virtual
 * robot only, in either language.
 */
const namesItsUnit = (place: Place): boolean => {
  if (place.line !== 'mibo') return isForVirtualRobot(place);
  // Mibo's C++ names the unit in any case, its Python only in the simulator's style. Outside
  // virtual mode, with a model that does not begin with `minster`, C++ gets
  // `Drivetrain.heading(degrees)` and Python `drivetrain.heading()`.
  return !place.isPython || isMiboSimulatorStyle();
};

/**
 * Fills `{degrees}` in the two rows that read heading and rotation. The empty text leaves plain
 * empty parentheses, so one template serves both forms. The turns and setters have their unit
 * written in the template and do not depend on this.
 */
const degrees: Word = (place) => {
  if (!namesItsUnit(place)) return '';
  return place.isPython ? 'DEGREES' : 'degrees';
};

/**
 * No template has a `{gyro}` in it. The word is there for its check alone, which stops the block
 * when a physical drivetrain has no gyro.
 */
const needsGyro = { words: { gyro: checkForGyro } };

/**
 * Each row inherits the `drivetrain` word, so its block checks for a drivetrain although no
 * template mentions one. `group` puts outer words before inner ones: a block that also needs a
 * gyro reports a missing drivetrain first. The other columns are handed down in the same way.
 * `commented` reaches the nested rows too, so Mibo's Python ends each line of a statement with the
 * comment. A row's own `lines` limit where it is registered: power, torque, efficiency and
 * temperature not on Mibo, calibration on Kelda only.
 */
export const drivetrainRows = group({ words: { drivetrain: checkForDrivetrain }, commented: MIBO }, [
  does('drivetrain_drive', 'Drivetrain.drive({direction});', 'drivetrain.drive({direction})'),
  does(
    'drivetrain_drive_for',
    'Drivetrain.driveFor({direction}, {AMOUNT}, {distanceUnits}{wait});',
    'drivetrain.drive_for({direction}, {AMOUNT}, {distanceUnits}{wait})',
  ),
  does('drivetrain_turn', 'Drivetrain.turn({turn});', 'drivetrain.turn({turn})'),
  does(
    'drivetrain_turn_for',
    'Drivetrain.turnFor({turn}, {AMOUNT}, degrees{wait});',
    'drivetrain.turn_for({turn}, {AMOUNT}, DEGREES{wait})',
  ),
  does('motion_stop_driving', 'Drivetrain.stop();', 'drivetrain.stop()'),
  does(
    'drivetrain_set_drive_velocity',
    'Drivetrain.setDriveVelocity({VELOCITY}, {velocityUnits});',
    'drivetrain.set_drive_velocity({VELOCITY}, {velocityUnits})',
  ),
  does(
    'drivetrain_set_turn_velocity',
    'Drivetrain.setTurnVelocity({VELOCITY}, {velocityUnits});',
    'drivetrain.set_turn_velocity({VELOCITY}, {velocityUnits})',
  ),
  does(
    'drivetrain_set_drive_stopping',
    'Drivetrain.setStopping({stopping});',
    'drivetrain.set_stopping({stopping})',
  ),
  does(
    'drivetrain_set_drive_timeout',
    'Drivetrain.setTimeout({TIMEOUT}, {seconds});',
    'drivetrain.set_timeout({TIMEOUT}, SECONDS)',
  ),

  reads('sensing_drive_is_done', 'Drivetrain.isDone()', 'drivetrain.is_done()'),
  reads('sensing_drive_is_moving', 'Drivetrain.isMoving()', 'drivetrain.is_moving()'),
  reads(
    'sensing_drive_velocity',
    'Drivetrain.velocity({velocityUnits})',
    'drivetrain.velocity({velocityUnits})',
  ),
  reads('sensing_drive_current', 'Drivetrain.current({currentUnits})', 'drivetrain.current({currentUnits})'),
  ...group({ lines: TWINS }, [
    reads('sensing_drive_power', 'Drivetrain.power(watt)', 'drivetrain.power(PowerUnits.WATT)'),
    reads('sensing_drive_torque', 'Drivetrain.torque({torqueUnits})', 'drivetrain.torque({torqueUnits})'),
    reads('sensing_drive_efficiency', 'Drivetrain.efficiency(percent)', 'drivetrain.efficiency(PERCENT)'),
    reads('sensing_drive_temperature', 'Drivetrain.temperature(percent)', 'drivetrain.temperature(PERCENT)'),
  ]),

  ...group(needsGyro, [
    does(
      'drivetrain_turn_to_heading',
      'Drivetrain.turnToHeading({HEADING}, degrees{wait});',
      'drivetrain.turn_to_heading({HEADING}, DEGREES{wait})',
    ),
    does(
      'drivetrain_turn_to_rotation',
      'Drivetrain.turnToRotation({HEADING}, degrees{wait});',
      'drivetrain.turn_to_rotation({HEADING}, DEGREES{wait})',
    ),
    does(
      'drivetrain_set_drive_heading',
      'Drivetrain.setHeading({HEADING}, degrees);',
      'drivetrain.set_heading({HEADING}, DEGREES)',
    ),
    does(
      'drivetrain_set_drive_rotation',
      'Drivetrain.setRotation({HEADING}, degrees);',
      'drivetrain.set_rotation({HEADING}, DEGREES)',
    ),
    ...group({ words: { degrees } }, [
      reads('sensing_drive_heading', 'Drivetrain.heading({degrees})', 'drivetrain.heading({degrees})'),
      reads('sensing_drive_rotation', 'Drivetrain.rotation({degrees})', 'drivetrain.rotation({degrees})'),
    ]),
    // The function comes with the declarations. A virtual gyro never drifts: all that is left is to begin at zero.
    does(
      'sensing_calibrate_drivetrain',
      'calibrateDrivetrain();',
      (place) =>
        isForVirtualRobot(place)
          ? 'drivetrain.set_heading(0, DEGREES)\ndrivetrain.set_rotation(0, DEGREES)'
          : 'calibrate_drivetrain()',
      { lines: KELDA },
    ),
  ]),
]);
