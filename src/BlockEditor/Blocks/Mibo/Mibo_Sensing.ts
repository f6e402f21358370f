/*
 * Describes Mibo to the shared block helpers and registers its sensing blocks, along with the
 * touch LED and colour sensor settings. miboSet is made at load, and the camera variables and the
 * watch marks are derived from it at once. Small functions then build the rows for each kind of
 * device, and createSensingBlocks joins them with the shared rows. The set and two device
 * arguments are exported, so that the motion, event and looks blocks use the same ones.
 */
import { isVirtualMode } from '../../../AppInfo';
import { currentLine } from '../../../lines';
import { Mibo_ConfigData } from '../../ConfigData/Mibo_ConfigData';
import { aiVisionRows, cameraVariables, visionRows } from '../Controllers/cameras';
import {
  type ControllerSet,
  defineLineBlocks,
  marksOf,
  styled,
  watchVirtualRobot,
  withText,
} from '../Controllers/controllerSet';
import { controllerRows, controllerSwitchRow, movementRows, sensorRows } from '../Controllers/sensing';
import { controllerOptions, miboOptions } from '../controllerOptions';
import { type BlockRow, choice, dropdown, numberInput, row, value } from '../defineBlocks';
import { Mibo_Dropdowns as lists } from './Mibo_Dropdowns';

/**
 * Must stand above cameraVariables and marksOf, which read it while the module loads; a const
 * cannot be read before its own line has run. controllerField is empty, so Mibo's blocks carry no
 * controller drop-down.
 */
export const miboSet: ControllerSet = {
  prefix: 'mibo',
  lists,
  bumpers: lists.bumperList,
  controllerField: [],
  config: Mibo_ConfigData,
  watch: watchVirtualRobot,
  elementRefresh: { always: true, afterCreation: 10 },
};

/** @public */
export const { getVisionIndexVars, getAIVisionIndexVars, getVisionVars, getAIVisionVars } =
  cameraVariables(miboSet);

const { statement, number, boolean } = row;
/**
 * Wrappers for reporters, tied to miboSet. Each takes a row and gives one back, so they can be put
 * around colorReporter or withText.
 */
const { watched, monitored } = marksOf(miboSet);

/**
 * One VALUE input shared by the brightness, heading and rotation rows. Changing it changes all of
 * them.
 */
const amount = numberInput('VALUE');
/**
 * Shared with the event and looks blocks, so the field is named TOUCHLED on each block that uses
 * it.
 */
export const touchLED = dropdown('TOUCHLED', lists.touchLEDList);
export const colorSensor = dropdown('COLORSENSOR', lists.colorSensorList);

/** Fits only where a colour is asked for. */
const colorReporter = (each: BlockRow): BlockRow => ({ ...each, output: 'ColorName' });

/**
 * The colour is an input that takes a ColorName, the output type that colorReporter sets. The
 * looks blocks have another way to set the colour, with a drop-down in place of the input.
 */
const touchRows = (): BlockRow[] => [
  statement('looks_set_touchled_color', touchLED, value('COLOR', 'ColorName')),
  statement('looks_set_touchled_fade', touchLED, choice('setting', miboOptions.fade)),
  statement('looks_set_touchled_brightness', touchLED, amount),
  boolean('sensing_pressing_touchled', touchLED),
];

function gyroRows(): BlockRow[] {
  // Offers plugged-in gyros only, unless the robot is virtual. Calibration and rate use it, and
  // the built-in sensor has its own sensing_inertial rows below, which have no GYRO field.
  const gyro = dropdown('GYRO', (name) => lists.gyroList(name));
  // Adds the built-in sensor on the second generation. With one gyro plugged in, the heading block
  // then lists the built-in sensor first and the gyro after it, while the calibrate block lists
  // the gyro alone.
  const gyroOrBuiltIn = dropdown('GYRO', (name) => lists.gyroList(name, true));
  const axis = choice('AXIS', controllerOptions.axis);
  return [
    statement('sensing_calibrate_gyro', gyro, choice('setting', miboOptions.gyroCalibration)),
    statement('sensing_set_gyro_heading', gyroOrBuiltIn, amount),
    statement('sensing_set_gyro_rotation', gyroOrBuiltIn, amount),
    watched(number('sensing_heading_of_gyro', gyroOrBuiltIn)),
    watched(number('sensing_rotation_of_gyro', gyroOrBuiltIn)),
    monitored(number('sensing_rate_of_gyro', gyro)),
    statement('sensing_inertial_calibrate'),
    monitored(number('sensing_inertial_acceleration', axis)),
    monitored(number('sensing_inertial_gyrorate', axis)),
    monitored(number('sensing_inertial_orientation', choice('AXIS', controllerOptions.principalAxis))),
  ];
}

/**
 * Where a row is spread, the keys after the spread win, so textKey and shape must stay below it.
 * The optical colour and the three colour values made with colorReporter fit only ColorName
 * inputs, while sensing_color_of decides its type as it goes.
 */
const colorRows = (): BlockRow[] => [
  watched(colorReporter(number('sensing_optical_color', dropdown('OPTICAL', lists.opticalList)))),
  watched(boolean('sensing_object_is_near', colorSensor)),
  watched(number('sensing_brightness_of', colorSensor)),
  watched(number('sensing_hue_of', colorSensor)),
  statement('looks_set_color_sensor_brightness', colorSensor, numberInput('LEVEL')),
  {
    ...watched(boolean('operator_color_detects_color', colorSensor, dropdown('color', lists.colorNames))),
    textKey: 'mibo_sensing_color_detects_color',
  },
  {
    ...watched(number('sensing_color_of', colorSensor)),
    // A virtual sensor answers a colour's name as a text.
    shape: () => (isVirtualMode() && !currentLine.virtualOnly ? 'plainText' : 'number'),
    // Must agree with shape above. On a physical robot the pair is 'number' and ColorName. In
    // virtual mode the output is undefined, and the shape is 'plainText', or still 'number' on a
    // line that is only virtual. Both are functions, so the mode is looked up when they are called
    // and not at registration.
    output: () => (isVirtualMode() ? undefined : 'ColorName'),
  },
  {
    ...colorReporter(withText('%1', number('sensing_color_value', dropdown('COLOR', lists.colorNames)))),
    shape: 'plainNumber',
  },
  monitored(colorReporter(withText('🎨 %1 3 color', number('sensing_color_3', colorSensor)))),
  monitored(colorReporter(withText('🎨 %1 12 color', number('sensing_color_12', colorSensor)))),
];

/**
 * Run again by createMiboBlocks at each registration. The rows are made anew, while touchLED,
 * colorSensor and amount are kept from load.
 */
export function createSensingBlocks(): void {
  const sonar = dropdown('SONAR', lists.sonarList);
  // The same UNITS argument serves both current reporters, for a single motor and for the whole
  // drive.
  const current = dropdown('UNITS', lists.currentUnits);
  // movementRows takes Mibo's extra reporters in two lists, motor current first and drive current
  // second, so their order matters. The touch, gyro and colour rows are inside the inertial_blocks
  // group and take its style, although many of them concern other devices. The camera rows stay
  // outside the styled groups.
  defineLineBlocks('mibo', 'sensing', [
    ...styled('controller_blocks', [...controllerRows(miboSet), controllerSwitchRow(miboSet)]),
    ...movementRows(
      miboSet,
      [number('sensing_current_of_motor', dropdown('MOTOR', lists.motorList), current)],
      [number('sensing_drive_current', current)],
    ),
    ...styled('inertial_blocks', [
      ...sensorRows(miboSet),
      boolean('sensing_brain_button_pressed', dropdown('BUTTON', lists.brainButtons)),
      watched(boolean('sensing_object_in_front', sonar)),
      watched(number('sensing_distance_from', sonar, dropdown('UNITS', lists.distanceUnits))),
      ...touchRows(),
      ...gyroRows(),
      ...colorRows(),
    ]),
    ...visionRows(miboSet),
    ...aiVisionRows(miboSet),
  ]);
  // The cursor reporters go to the screen section, while the blocks that move the cursor are
  // registered under console in createLooksBlocks.
  defineLineBlocks('mibo', 'screen', [number('sensing_cursor_column'), number('sensing_cursor_row')]);
}
