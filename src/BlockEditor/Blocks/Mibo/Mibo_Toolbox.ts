/** The Mibo palette. It grows with the robot, and the second generation has more than the first. */

import { words } from '@pelmora/basics';
import { isVirtualMode } from '../../../AppInfo';
import { Mibo_ConfigData as config } from '../../ConfigData/Mibo_ConfigData';
import { PG_ConfigData } from '../../ConfigData/PG_ConfigData';
import { mixedModeCategory } from '../Common/mixedModeBlocks';
import { category, drivetrainHasGyro, filled, when } from '../Controllers/categories';
import { hasAny } from '../Controllers/dropdowns';
import { offerOf } from '../Controllers/startValues';
import { sectionOf, toolboxPieces } from '../Controllers/toolboxPieces';
import { type Category, type Entry, SEPARATOR, toolboxText } from '../toolbox';
import { isFirstGeneration } from './Mibo_Dropdowns';

/**
 * Each helper is bound to the `mibo` key once, at load. `offer` takes the entries themselves,
 * while `section` takes a label first and gives back a function, so `brain`, `touchLEDs` and their
 * neighbours have to be called where a palette is put together.
 */
const offer = offerOf('mibo');
const section = sectionOf('mibo');
const pieces = toolboxPieces('mibo', 'Mibo');

/**
 * Both lists serve `getGyroBlocks` and the virtual palette, so a block added here turns up in
 * both. The setters come first in either place, but only `getGyroBlocks` puts a separator between
 * them and the readers.
 */
const gyroSetters = ['sensing_set_gyro_heading', 'sensing_set_gyro_rotation'];
const gyroReaders = ['sensing_heading_of_gyro', 'sensing_rotation_of_gyro'];

/** The second generation has an inertial sensor built in. */
export const getGyroBlocks = (firstGen: boolean, hasGyro: boolean): Entry[] =>
  when(
    hasGyro || !firstGen,
    offer(
      { label: 'sub_category_gyro_sensing' },
      ...when(hasGyro, ['sensing_calibrate_gyro']),
      ...when(!firstGen, ['sensing_inertial_calibrate']),
      ...[...gyroSetters, SEPARATOR, ...gyroReaders],
      ...when(hasGyro, ['sensing_rate_of_gyro']),
    ),
  );

const brain = section(
  'sub_category_brain_sensing',
  ...words('sensing_brain_button_pressed events_when_brain_button sensing_battery_level'),
);

const touchLEDs = section(
  'sensing_sub_category_touchled',
  ...words('sensing_pressing_touchled events_when_touchled'),
  SEPARATOR,
  ...words('looks_set_touchled_color looks_set_touchled_fade looks_set_touchled_brightness'),
);

const colorSensors = section(
  'sensing_sub_category_color',
  ...words(`sensing_object_is_near operator_color_detects_color sensing_color_of sensing_brightness_of
    sensing_hue_of looks_set_color_sensor_brightness`),
);

const pneumatics = section(
  'sub_category_pneumatics',
  'motion_pneumatics_cylinder',
  'motion_pneumatics_compressor',
);

/**
 * Generation and gyro are read once at the start, so one palette can't mix two answers. A
 * second-generation robot with no gyro added still gets the gyro section, with
 * `sensing_inertial_calibrate` but without `sensing_calibrate_gyro` or `sensing_rate_of_gyro`. A
 * first-generation robot without a gyro gets none of it.
 */
function physicalCategories(): Category[] {
  const firstGen = isFirstGeneration();
  // The arrow is needed to pass `true`; the other option getters go to `hasAny` as they are.
  const hasGyro = hasAny(() => config.getGyroOptions(true));
  // Three kinds of device can give a colour, yet `sensing_color_value` should appear once. It
  // therefore hangs on this combined test and follows the three device sections instead of being
  // part of each.
  const knowsColors = hasAny(
    config.getTouchLEDOptions,
    config.getColorOptions,
    config.getOpticalSensorOptions,
  );
  // `when` is an ordinary function, so its arguments are worked out before its condition counts.
  // `pieces.drivetrain()` and `drivetrainHasGyro()` run even for a robot without a drivetrain, and
  // whatever is put in these places must cope with the device being absent.
  return [
    category.drivetrain(
      when(
        config.hasDrivetrain(),
        pieces.drivetrain({ hasGyro: drivetrainHasGyro() }),
        offer('sensing_drive_current'),
      ),
    ),
    category.motion(
      when(config.hasMotor() || config.hasMotorGroup(), pieces.motors(), offer('sensing_current_of_motor')),
      when(config.hasPneumatic(), pneumatics()),
    ),
    category.controller(when(config.hasController(), pieces.controller())),
    category.screen(
      pieces.screenText(),
      offer('sensing_cursor_row', 'sensing_cursor_column'),
      pieces.screenShapes(),
      // The first generation's screen has one font and one colour.
      when(!firstGen, pieces.screenStyles()),
    ),
    category.sensing(
      when(hasAny(config.getBumperOptions), pieces.bumperSensing()),
      when(hasAny(config.getTouchLEDOptions), touchLEDs()),
      when(hasAny(config.getColorOptions), colorSensors()),
      when(hasAny(config.getOpticalSensorOptions), pieces.opticalSensing()),
      when(knowsColors, offer(SEPARATOR, 'sensing_color_value')),
      when(hasAny(config.getDistanceOptions), pieces.distanceSensorSensing()),
      when(hasAny(config.getSonarOptions), pieces.rangeFinderSensing()),
      brain(),
      getGyroBlocks(firstGen, hasGyro),
      when(
        !firstGen,
        offer('sensing_inertial_acceleration', 'sensing_inertial_gyrorate', 'sensing_inertial_orientation'),
      ),
      when(hasGyro, offer('events_gyro_changed')),
    ),
    category.vision(when(config.hasVisionSensor(), pieces.visionSensing())),
    category.aiVision(when(config.hasAIVisionSensor(), pieces.aiVisionSensing())),
    category.console(when(!firstGen, pieces.console())),
  ];
}

/**
 * The drivetrain, brain and gyro blocks are offered without a device check, and the rest of
 * sensing depends on the simulated devices.
 */
function virtualCategories(): Category[] {
  // Taken off its object and called bare, so `hasDeviceOfType` can't rely on `this`.
  const has = PG_ConfigData.hasDeviceOfType;
  return [
    category.drivetrain(pieces.drivetrain({ hasGyro: true, isVirtual: true })),
    category.motion(when(has('motor'), pieces.motors({ isVirtual: true }))),
    category.screen(
      offer('screen_print', 'screen_cursor_next_row', 'screen_clear_all_rows', 'screen_set_print_precision'),
    ),
    category.sensing(
      pieces.brainSensingTallyrun(),
      offer({ label: 'sub_category_gyro_sensing' }, ...gyroSetters, ...gyroReaders),
      when(has('bumper'), pieces.bumperSensingTallyrun()),
      when(has('optical'), pieces.opticalSensingTallyrun()),
      when(has('distance'), pieces.distanceSensorSensingTallyrun()),
    ),
  ];
}

/**
 * The mode is asked on each call, so the text follows a switch between virtual and physical.
 * Conditions can leave a category without entries, which is why the joined list passes through
 * `filled` before it becomes text.
 */
export const createToolbox = (): string =>
  toolboxText(
    filled([
      ...(isVirtualMode() ? virtualCategories() : physicalCategories()),
      ...pieces.logic(),
      ...mixedModeCategory(),
    ]),
  );
