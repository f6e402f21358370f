/** The palette pieces that only Kelda and Torra have, and which configured devices bring them. */

import { words } from '@pelmora/basics';
import { textKey } from '../../../textKeys';
import type { threeWireFamily } from '../../ConfigData/families';
import { type Category, type Entry, SEPARATOR } from '../toolbox';
import { category, drivetrainHasGyro, when } from './categories';
import type { TwinSet } from './controllerSet';
import { type Devices, hasAny } from './dropdowns';
import { offerOf } from './startValues';
import { sectionOf, toolboxPieces } from './toolboxPieces';

/**
 * Adds the shared type prefix, so "gps_heading" becomes "sensing_gps_heading". The result must
 * equal a type that is defined among the sensing rows.
 */
const sensing = (...actions: string[]) => actions.map((each) => `sensing_${each}`);
/**
 * The same measures as in effortRows of twinSensing, in the same order. The palette names blocks
 * from this list, so an entry without a matching row there would point at a type that is not
 * defined.
 */
const efforts = ['current', 'power', 'torque', 'efficiency', 'temperature'];

/**
 * Collects the palette pieces by name. Most are functions that return entries, and twinCategories
 * decides where they go and which devices they need. The shared pieces are spread first, so a key
 * of the same name below would replace the shared one.
 */
export function twinPieces(prefix: TwinSet['prefix'], robotName: string) {
  const section = sectionOf(prefix);
  // Turns a device kind into its heading key: "light" gives three_wire_sub_category_light. The
  // entries follow under that heading.
  const threeWire = (kind: string, ...entries: Entry[]) =>
    section(textKey(`three_wire_sub_category_${kind}`), ...entries);
  // Kept apart because two pieces use it: the full GPS section, and the Tallyrun one that offers
  // just these two readings.
  const gps = sensing('gps_position', 'gps_heading');
  // The object sensor section differs by robot: its three sensing blocks are added just for torra,
  // while the event entry is listed for both.
  return {
    ...toolboxPieces(prefix, robotName),
    batterySensing: section(
      'sub_category_battery',
      ...sensing('battery_level', 'battery_voltage', 'battery_current'),
    ),
    gyroSensing: section(
      'sub_category_gyro_sensing',
      ...[...sensing('calibrate_gyro', 'set_gyro_heading', 'set_gyro_rotation'), SEPARATOR],
      ...sensing('heading_of_gyro', 'rotation_of_gyro'),
    ),
    // Has no heading of its own, unlike the sections around it. In twinCategories it comes
    // straight after the gyro section, which an inertial sensor also brings, so these readings
    // continue that section.
    inertialSensing: () =>
      offerOf(prefix)(...sensing('inertial_acceleration', 'inertial_gyrorate', 'inertial_orientation')),
    rotationSensing: section(
      'sensing_sub_category_rotation',
      ...sensing('rotation_set_position', 'rotation_angle', 'rotation_position', 'rotation_velocity'),
    ),
    gpsSensing: section(
      'gps sensing',
      ...[
        ...gps,
        ...sensing('gps_acceleration', 'gps_gyro_rate', 'gps_orientation', 'gps_signal_quality'),
        SEPARATOR,
      ],
      ...[...sensing('gps_calibrate', 'gps_set_location'), 'events_when_gps_heading_changed'],
    ),
    gpsSensingTallyrun: section('gps sensing', ...gps),
    limitSensing: threeWire('limit_switch', 'sensing_pressing_limit', 'events_when_limit'),
    lineTrackerSensing: threeWire('line_tracker', 'sensing_reflectivity_of'),
    lightSensing: threeWire('light', 'sensing_brightness_of'),
    potentiometerSensing: threeWire('potentiometer', 'sensing_angle_of'),
    accelerometerSensing: threeWire('accelerometer', 'sensing_acceleration_of'),
    encoderSensing: threeWire(
      'encoder',
      ...sensing('set_shaft_encoder_position', 'position_of_shaft_encoder', 'velocity_of_shaft_encoder'),
    ),
    objectSensing: threeWire(
      'object_sensor',
      ...when(
        prefix === 'torra',
        sensing('object_sensor_detects_object', 'object_sensor_reflectivity', 'object_sensor_set_threshold'),
      ),
      'events_object_sensor_object_changed',
    ),
    digitalInSensing: threeWire('digital_in', 'sensing_digital_in_signal'),
    digitalOutSensing: threeWire('digital_out', 'sensing_set_digital_out'),
    led: threeWire('led', 'looks_set_led'),
    motorControllers: threeWire(
      'motor_controller',
      ...words(`motion_spin_motor_controller motion_stop_motor_controller
        motion_set_motor_controller_velocity`),
    ),
    servos: threeWire('servo', 'motion_spin_servo'),
  };
}

/** What a line adds to the categories that both have; `middle` stands between the motors and the controller. */
interface Additions {
  /**
   * Shown after the shared drivetrain blocks, and only when a drivetrain is configured.
   */
  drivetrain?: Entry[];
  /**
   * Required, and added whether or not a motor is configured.
   */
  motion: Entry[];
  /**
   * Whole categories and not entries. They are inserted as they are, with no device check here.
   */
  middle: Category[];
  /**
   * Shown only when a controller is configured.
   */
  controller?: Entry[];
  /**
   * Follows the shared text, shape and style pieces of the screen, with no device check.
   */
  screen?: Entry[];
  /**
   * The whole content of the sound category. Left out, that category has no entries.
   */
  sound?: Entry[];
  /**
   * Stands in the sensing category after all device sections and before the battery section.
   */
  brain?: Entry[];
}

/**
 * The getters and checks of the three-wire family, plus the GPS getter that is added here because
 * the sensor table below needs it.
 */
type Config = typeof threeWireFamily & { getGPSOptions: Devices };

/** The categories of a real robot, before those of the logic group. Some may be empty. */
export function twinCategories(
  prefix: TwinSet['prefix'],
  pieces: ReturnType<typeof twinPieces>,
  config: Config,
  own: Additions,
): Category[] {
  // Lists blocks without a heading, for the effort readings that continue the drivetrain and motor
  // entries.
  const offer = offerOf(prefix);
  // Pairs each sensor piece with the device kinds that bring it, and the order of the rows is the
  // order in the palette. A row may name several kinds: with an inertial sensor and no gyro, the
  // gyro section and the inertial readings both appear. A new sensor needs a piece in twinPieces
  // and a row here.
  const sensors: [piece: () => Entry[], ...kinds: Devices[]][] = [
    [pieces.gyroSensing, config.getGyroOptions, config.getInertialSensorOptions],
    [pieces.inertialSensing, config.getInertialSensorOptions],
    [pieces.distanceSensorSensing, config.getDistanceOptions],
    [pieces.opticalSensing, config.getOpticalSensorOptions],
    [pieces.rotationSensing, config.getRotationOptions],
    [pieces.gpsSensing, config.getGPSOptions],
    [pieces.bumperSensing, config.getBumperSwitchOptions],
    [pieces.limitSensing, config.getLimitSwitchOptions],
    [pieces.rangeFinderSensing, config.getRangeFinderOptions],
    [pieces.lineTrackerSensing, config.getLineTrackerOptions],
    [pieces.lightSensing, config.getLightSensorOptions],
    [pieces.potentiometerSensing, config.getPotentiometerOptions],
    [pieces.accelerometerSensing, config.getAccelerometerOptions],
    [pieces.encoderSensing, config.getEncoderOptions],
    [pieces.objectSensing, config.getObjectSensorOptions],
    [pieces.digitalInSensing, config.getDigitalInOptions],
    [pieces.digitalOutSensing, config.getDigitalOutOptions],
    [pieces.led, config.getLEDOptions],
  ];
  // Every piece is called before when() looks at its condition, since arguments are evaluated
  // first. A piece must therefore be able to build its entries even with no such device
  // configured; the condition only decides whether they are kept. The screen, battery and console
  // pieces have no condition.
  return [
    category.drivetrain(
      when(
        config.hasDrivetrain(),
        pieces.drivetrain({ hasGyro: drivetrainHasGyro() }),
        offer(...efforts.map((each) => `sensing_drive_${each}`)),
        own.drivetrain ?? [],
      ),
    ),
    category.motion(
      when(
        config.hasMotor() || config.hasMotorGroup(),
        pieces.motors(),
        offer(...efforts.map((each) => `sensing_${each}_of_motor`)),
      ),
      own.motion,
      when(hasAny(config.getMotorVellOptions), pieces.motorControllers()),
      when(hasAny(config.getServoOptions), pieces.servos()),
    ),
    ...own.middle,
    category.controller(when(config.hasController(), pieces.controller(), own.controller ?? [])),
    category.screen(pieces.screenText(), pieces.screenShapes(), pieces.screenStyles(), own.screen ?? []),
    category.sound(own.sound ?? []),
    category.sensing(
      ...sensors.map(([piece, ...kinds]) => when(hasAny(...kinds), piece())),
      own.brain ?? [],
      pieces.batterySensing(),
    ),
    category.vision(when(config.hasVisionSensor(), pieces.visionSensing())),
    category.aiVision(when(config.hasAIVisionSensor(), pieces.aiVisionSensing())),
    category.console(pieces.console()),
  ];
}
