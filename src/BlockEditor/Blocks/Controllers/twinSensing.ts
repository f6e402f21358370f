/** The sensing blocks of Kelda and Torra. */
import { controllerOptions } from '../controllerOptions';
import { type BlockRow, choice, dropdown, numberInput, row } from '../defineBlocks';
import { aiVisionRows, visionRows } from './cameras';
import { marksOf, type TwinSet } from './controllerSet';
import { controllerRows, movementRows, sensorRows } from './sensing';

/**
 * These helpers are bound once here, while each function below gets its set as an argument, so
 * nothing at module level depends on which robot is being built.
 */
const { statement, number, boolean } = row;

/**
 * One VALUE input serves the gyro heading, gyro rotation and shaft encoder statements, so renaming
 * it changes the input name of all three.
 */
const amount = numberInput('VALUE');

/**
 * Makes two parallel groups of rows from one list of measures: "current" gives
 * sensing_current_of_motor and sensing_drive_current. twinToolbox builds the same type names from
 * its own list, so a measure added or renamed here has to change there too.
 */
function effortRows(set: TwinSet): BlockRow[] {
  const motor = dropdown('MOTOR', set.lists.motorList);
  const measures = ['current', 'power', 'torque', 'efficiency', 'temperature'];
  // Only torque has a choice of units. For any other measure the spread adds nothing, so
  // sensing_power_of_motor carries MOTOR alone and sensing_drive_power has no fields.
  const unitsOf = (measure: string) =>
    measure === 'torque' ? [dropdown('UNITS', set.lists.torqueUnits)] : [];
  // The motor rows go in before the drivetrain rows as separate arguments, and movementRows
  // decides how they join its own.
  return movementRows(
    set,
    measures.map((measure) => number(`sensing_${measure}_of_motor`, motor, ...unitsOf(measure))),
    measures.map((measure) => number(`sensing_drive_${measure}`, ...unitsOf(measure))),
  );
}

/**
 * Rows for turning sensors, drawn from two device lists: the heading and rotation rows pick from
 * GYRO, the three inertial readings pick from INERTIAL.
 */
function gyroRows(set: TwinSet): BlockRow[] {
  // The wrapper comes from the set, so its effect can differ between the two robots. Here it goes
  // on the readings and not on the statements.
  const { monitored } = marksOf(set);
  const gyro = dropdown('GYRO', set.lists.gyroAndInertialList);
  const inertial = dropdown('INERTIAL', set.lists.inertialSensorList);
  // Serves acceleration and gyro rate. The orientation row also calls its field AXIS but fills it
  // from the set's principalAxisUnits, so the two must not be merged.
  const axis = choice('AXIS', controllerOptions.axis);
  return [
    statement('sensing_calibrate_gyro', gyro),
    statement('sensing_set_gyro_heading', gyro, amount),
    statement('sensing_set_gyro_rotation', gyro, amount),
    monitored(number('sensing_heading_of_gyro', gyro)),
    monitored(number('sensing_rotation_of_gyro', gyro)),
    monitored(number('sensing_inertial_acceleration', inertial, axis)),
    monitored(number('sensing_inertial_gyrorate', inertial, axis)),
    monitored(
      number('sensing_inertial_orientation', inertial, dropdown('AXIS', set.lists.principalAxisUnits)),
    ),
  ];
}

/**
 * Rows for the three-wire devices. The field name UNITS returns with four different option lists
 * (rotation, angular velocity, potentiometer and distance), which is why those fields are built
 * inside their rows and not shared.
 */
function threeWireRows(set: TwinSet): BlockRow[] {
  const { lists } = set;
  const { watched, monitored } = marksOf(set);
  const encoder = dropdown('ENCODER', lists.encoderList);
  const sonar = dropdown('SONAR', lists.rangeFinderList);
  // Built ahead of the list because the same row is used either wrapped in watched or bare,
  // depending on the prefix.
  const reflectivity = number('sensing_reflectivity_of', dropdown('LINETRACKER', lists.lineTrackerList));
  const potentiometer = dropdown('POTENTIOMETER', lists.potentiometerList);
  const output = dropdown('DIGITALOUT', lists.digitalOutList);
  return [
    boolean('sensing_pressing_limit', dropdown('LIMIT', lists.limitList)),
    statement('sensing_set_shaft_encoder_position', encoder, amount),
    number('sensing_position_of_shaft_encoder', encoder, dropdown('UNITS', lists.rotationUnits)),
    number('sensing_velocity_of_shaft_encoder', encoder, dropdown('UNITS', lists.angularVelocityUnits)),
    // No virtual Torra has a line tracker.
    set.prefix === 'kelda' ? watched(reflectivity) : reflectivity,
    monitored(number('sensing_brightness_of', dropdown('LIGHTSENSOR', lists.lightSensorList))),
    number('sensing_angle_of', potentiometer, choice('UNITS', controllerOptions.potentiometerUnits)),
    monitored(number('sensing_acceleration_of', dropdown('ACCELERATION', lists.accelerometerList))),
    monitored(boolean('sensing_object_in_front', sonar)),
    monitored(number('sensing_distance_from', sonar, dropdown('UNITS', lists.distanceUnits))),
    boolean('sensing_digital_in_signal', dropdown('DIGITALIN', lists.digitalInList)),
    statement('sensing_set_digital_out', output, choice('STATE', set.digitalLevels)),
    statement('looks_set_led', dropdown('LED', lists.ledList), dropdown('STATE', lists.onOffOptions)),
  ];
}

/**
 * Rows for the rotation and GPS sensors. Both rotation readings with units use UNITS, but with
 * different lists: rotationUnits for the position, rotationVelocityUnits for the velocity.
 */
function positionRows(set: TwinSet): BlockRow[] {
  const { lists } = set;
  const { watched, monitored } = marksOf(set);
  const rotation = dropdown('ROTATION', lists.rotationList);
  const gps = dropdown('GPS', lists.gpsSensorList);
  // The arrow function fixes the second argument at 3. A builder is called with the field name and
  // may get a theme suffix after it, so passing positionAxisUnits directly could put that suffix
  // where the 3 belongs.
  const axis = dropdown('AXIS', (name) => lists.positionAxisUnits(name, 3));
  const length = dropdown('UNITS', lists.distanceUnits);
  return [
    statement('sensing_rotation_set_position', rotation, numberInput('POSITION')),
    watched(number('sensing_rotation_angle', rotation)),
    watched(number('sensing_rotation_position', rotation, dropdown('UNITS', lists.rotationUnits))),
    watched(number('sensing_rotation_velocity', rotation, dropdown('UNITS', lists.rotationVelocityUnits))),

    watched(number('sensing_gps_position', gps, dropdown('POSITION', lists.gpsSensorPosition), length)),
    watched(number('sensing_gps_heading', gps)),
    statement('sensing_gps_calibrate', gps),
    statement(
      'sensing_gps_set_location',
      gps,
      ...['X', 'Y'].map(numberInput),
      length,
      numberInput('DEGREES'),
    ),
    monitored(number('sensing_gps_acceleration', gps, axis)),
    monitored(number('sensing_gps_gyro_rate', gps, axis, dropdown('UNIT', lists.angularVelocityUnits))),
    monitored(number('sensing_gps_orientation', gps, dropdown('AXIS', lists.principalAxisUnits))),
    number('sensing_gps_signal_quality', gps),
  ];
}

/**
 * Gathers the full list of sensing rows for one robot. It is a function because the drop-down
 * lists, the prefix and the wrappers all come from the set, so each call builds fresh rows.
 */
export const twinSensingRows = (set: TwinSet): BlockRow[] => [
  number('sensing_battery_voltage'),
  number('sensing_battery_current'),
  ...controllerRows(set),
  ...effortRows(set),
  ...sensorRows(set),
  ...gyroRows(set),
  ...threeWireRows(set),
  ...positionRows(set),
  ...visionRows(set),
  ...aiVisionRows(set),
];
